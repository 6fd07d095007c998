/*
 * Reads and writes the store that keeps thumbnails and bodies as records outside of their objects.
 * Reader goes from the file header to the indexes of schemas and records, and from there to the
 * data, which lies either beside the record or in segments of its own. Writer adds the segments in
 * an order where each is written after those whose entry numbers it needs. The index of segments
 * therefore comes last, and the file header is filled in after that.
 */
#include "kit/dwg/container/data_store.h"

// The store is a row of named segments. One indexes the segments, one the records, one the schemas. Offsets in a
// segment count from the end of its header, but for the two in the header itself.

namespace dwg {
namespace {

constexpr size_t kFileHeaderSize = 0x80;
constexpr size_t kSegmentHeaderSize = 48;
constexpr size_t kRecordHeaderSize = 20;
// A record of exactly this size still lies in the data segment; a larger one gets a segment of its
// own.
constexpr size_t kLargestInlineRecord = 0x40000;
// Stands where an inline record has its size, and says that a list of segments follows instead of
// the data.
constexpr uint32_t kBlobMark = 0xBB106BB1;

struct Schema {
    std::string_view name, property;
};

// Indexed by StoredRecord::Schema, so the order must match that enumeration.
constexpr Schema kDataSchemas[] = {{"AcDb_Thumbnail_Schema", "Thumbnail_Data"}, {"AcDb3DSolid_ASM_Data", "ASM_Data"}};
/// Each schema with data is marked with one of each of these.
constexpr Schema kMarkSchemas[] = {{"AcDbDs::TreatedAsObjectDataSchema", "AcDbDs::TreatedAsObjectData"},
                                   {"AcDbDs::LegacySchema", "AcDbDs::Legacy"},
                                   {"AcDbDs::IndexedPropertySchema", "AcDs:Indexable"},
                                   {"AcDbDs::HandleAttributeSchema", "AcDbDs::HandleAttribute"}};
constexpr size_t kMarks = std::size(kMarkSchemas);

class Reader {
public:
    // The budget limits all records together to the size of the store, since many index entries
    // could point to the same bytes.
    explicit Reader(ByteSpan store) : m_store(store), m_budget(store.size()) {}

    void read(std::vector<StoredRecord>& records) {
        const std::vector<std::string_view> names = schemaNames(segment(headerField(9)));
        ByteReader index(segment(headerField(10)), kSegmentHeaderSize);
        uint32_t count = index.u32();
        for (index.skip(4); count > 0; --count) {
            // The offset is that of the record's header in the data segment. Entry 0 names no
            // segment, and a schema number without a name can't be matched, so both are skipped.
            const auto [entry, offset, schema] = index.get<std::array<uint32_t, 3>>();
            if (entry == 0 || schema >= names.size())
                continue;
            for (auto known : {StoredRecord::Thumbnail, StoredRecord::Body})
                if (names[schema] == kDataSchemas[known].name)
                    records.push_back(record(segment(entry), offset, known));
        }
    }

private:
    uint32_t headerField(size_t number) const { return ByteReader(m_store, 4 * number).u32(); }

    ByteSpan segment(uint64_t entry) const {
        // An entry of the index is an address of 8 bytes and a size of 4. The size isn't used: the
        // span runs on to the end of the store, and the reads in it decide where to stop.
        return m_store.subspan(ByteReader(m_store, headerField(6) + kSegmentHeaderSize + 12 * entry).u64());
    }

    static std::vector<std::string_view> schemaNames(ByteSpan segment) {
        // The segment's header holds this offset at byte 32 in units of 16 bytes, counted from the
        // segment's start.
        ByteReader in(segment, uint64_t(ByteReader(segment, 32).u32()) * 16);
        // The limit keeps a damaged count from asking for a huge vector.
        std::vector<std::string_view> names(std::min(in.u32(), 256u));
        for (std::string_view& name : names) {
            const auto* start = reinterpret_cast<const char*>(segment.data() + in.position());
            // The names point into the store and are not copied. strnlen stops at the end of the
            // bytes if the closing zero is missing.
            name = {start, strnlen(start, in.left())};
            in.skip(name.size() + 1);
        }
        return names;
    }

    StoredRecord record(ByteSpan segment, uint32_t offset, StoredRecord::Schema schema) {
        // Passes over the first two numbers of the record's header, to its handle and then the
        // offset of its data.
        ByteReader header(segment, kSegmentHeaderSize + offset + 8);
        StoredRecord result{header.u64(), schema, {}};
        ByteReader in(segment, uint64_t(ByteReader(segment, 36).u32()) * 16 + header.u32());
        const uint32_t size = in.u32();
        if (size != kBlobMark) {
            add(result.data, in.take(size));
            return result;
        }
        const uint64_t total = in.u64();
        uint32_t pages = in.u32();
        // Five numbers stand before the list of pages. Each page is an entry number and a size,
        // and the size is skipped because the page's own segment repeats it.
        for (in.skip(20); pages > 0; --pages, in.skip(4)) {
            ByteReader page(this->segment(in.u32()), kSegmentHeaderSize + 24);
            add(result.data, page.take(page.u64()));
        }
        // Cuts off what goes beyond the stated total, but never grows the data when pages hold
        // less.
        result.data.resize(std::min<uint64_t>(total, result.data.size()));
        return result;
    }

    void add(Bytes& data, ByteSpan more) {
        if (more.size() > m_budget)
            throw Damage("records overlap");
        m_budget -= more.size();
        append(data, more);
    }

    ByteSpan m_store;
    size_t m_budget;
};

class Writer {
public:
    // Leaves room for the file header, whose fields are known only at the end. Only schemas that
    // have records are listed, and a schema's place in m_schemas is its number in the file.
    explicit Writer(const std::vector<StoredRecord>& records) : m_records(records), m_out(kFileHeaderSize) {
        for (auto schema : {StoredRecord::Thumbnail, StoredRecord::Body})
            if (std::any_of(records.begin(), records.end(), [&](auto& record) { return record.schema == schema; }))
                m_schemas.push_back(schema);
        m_index.resize(12); // entry 0 stays unused
    }

    Bytes write() {
        const uint32_t dataIndex = addDataIndex(addData());
        const uint32_t schemaIndex = addSchemas();
        const uint32_t search = addSearchIndex();
        const size_t indexAddress = m_out.size();
        // addSegment also enters this segment in m_index, so the body needs 12 bytes more than the
        // index has now. With no large records there are six entries before and seven after, which
        // is 84 bytes; they are copied in once complete.
        addSegment("segidx", Bytes(m_index.size() + 12));
        std::copy(m_index.begin(), m_index.end(), &m_out[indexAddress + kSegmentHeaderSize]);

        Bytes header;
        append(header, bytesOf("jard"));
        put<uint32_t>(header, kFileHeaderSize, 2, 2, 0, 1, indexAddress, 0, m_index.size() / 12, schemaIndex, dataIndex,
                      search, 0, m_out.size());
        std::copy(header.begin(), header.end(), m_out.begin());
        // Gives the buffer away, so a Writer can write only once.
        return std::move(m_out);
    }

private:
    // The name must have six characters, or the fields behind it move. Both offsets must be
    // multiples of 16, because they are stored divided by it.
    uint32_t addSegment(std::string_view name, ByteSpan body, size_t systemOffset = 0, size_t dataOffset = 0) {
        const auto entry = uint32_t(m_index.size() / 12);
        const size_t start = m_out.size();
        // A body of 84 bytes makes 48 + 84 = 132, rounded up to 256.
        const size_t size = roundUp(kSegmentHeaderSize + body.size(), 0x80);
        put<uint64_t>(m_index, start);
        put<uint32_t>(m_index, size);
        put<uint16_t>(m_out, 0xD5AC);
        append(m_out, bytesOf(name));
        put<uint32_t>(m_out, entry, name == "blob01", size, 0, 1, 0, systemOffset / 16, dataOffset / 16);
        m_out.resize(start + kSegmentHeaderSize, 0x55);
        append(m_out, body);
        m_out.resize(start + size, 0x70);
        return entry;
    }

    uint32_t addWithNames(std::string_view segment, Bytes body, const std::vector<std::string_view>& names) {
        // The names must start at a multiple of 16 for addSegment. The segment's header is 48
        // bytes long, so rounding up the body is enough.
        body.resize(roundUp(body.size(), 16), 0x73);
        const size_t offset = kSegmentHeaderSize + body.size();
        put<uint32_t>(body, names.size());
        for (std::string_view name : names) {
            append(body, bytesOf(name));
            body.push_back(0);
        }
        return addSegment(segment, body, offset);
    }

    uint32_t addData() {
        Bytes body, contents;
        for (const StoredRecord& record : m_records) {
            // Headers have a fixed size and lie together before all data, so addDataIndex can
            // place record 3 at 3 * 20 = 60. The data's offset counts from the start of
            // `contents`.
            put<uint32_t>(body, kRecordHeaderSize, 1);
            put<uint64_t>(body, record.handle);
            put<uint32_t>(body, contents.size());
            const size_t size = record.data.size();
            if (size <= kLargestInlineRecord) {
                put<uint32_t>(contents, size);
                append(contents, record.data);
                continue;
            }
            Bytes blob;
            put<uint64_t>(blob, size, 0);
            put<uint32_t>(blob, 0, 1);
            put<uint64_t>(blob, size);
            append(blob, record.data);
            // The blob's segment is added while this line is put together, so blobs get lower
            // entry numbers than the data segment.
            put<uint32_t>(contents, kBlobMark, size, 0, 1, 40, size, size, 0, 0, addSegment("blob01", blob), size);
        }
        body.resize(roundUp(body.size(), 16), 0x62);
        const size_t offset = kSegmentHeaderSize + body.size();
        append(body, contents);
        return addSegment("_data_", body, 0, offset);
    }

    uint32_t addDataIndex(uint32_t dataEntry) {
        Bytes body;
        put<uint32_t>(body, m_records.size(), 0);
        // There are at most two schemas with data, so a record that isn't of the first belongs to
        // number 1.
        for (size_t i = 0; i < m_records.size(); ++i)
            put<uint32_t>(body, dataEntry, kRecordHeaderSize * i, m_records[i].schema == m_schemas.front() ? 0 : 1);
        return addSegment("datidx", body);
    }

    /// Returns the entry of their index.
    uint32_t addSchemas() {
        Bytes body;
        std::vector<std::string_view> names, properties;
        std::vector<size_t> offsets;
        const auto begin = [&](std::string_view name) {
            names.push_back(name);
            offsets.push_back(body.size());
        };
        const auto property = [&](uint32_t flags, std::string_view name, uint32_t type) {
            // The property's number is its place in `properties`, so it has to be written before
            // the name is added.
            put<uint32_t>(body, flags, properties.size(), type);
            properties.push_back(name);
        };

        // Four rows of 8 bytes for each schema with data. They must stand first in the body,
        // because the index below finds row i at 8 * i.
        for (size_t i = 0; i < m_schemas.size(); ++i)
            put<uint32_t>(body, 8, 1, 8, 1, 8, 1, 8, 0);
        for (size_t i = 0; i < m_schemas.size(); ++i) {
            begin(kDataSchemas[m_schemas[i]].name);
            put<uint16_t>(body, 2);
            // Rows are numbered across all schemas: the first schema uses 0 to 3, the second 4 to
            // 7.
            put<uint64_t>(body, kMarks * i, kMarks * i + 1);
            put<uint16_t>(body, 2);
            property(0, "AcDbDs::ID", 10);
            put<uint16_t>(body, 2);
            put<uint64_t>(body, kMarks * i + 2, kMarks * i + 3);
            property(0, kDataSchemas[m_schemas[i]].property, 15);
            put<uint16_t>(body, 0);
        }
        for (const Schema& mark : kMarkSchemas) {
            begin(mark.name);
            put<uint16_t>(body, 0, 1);
            if (&mark != &kMarkSchemas[kMarks - 1]) {
                property(0, mark.property, 1);
                put<uint16_t>(body, 0);
            } else {
                property(8, mark.property, 7);
                put<uint8_t>(body, 1, 0, 0, 0, 1, 0, 0);
            }
        }
        const uint32_t entry = addWithNames("schdat", body, properties);

        Bytes index;
        put<uint32_t>(index, names.size(), 0);
        for (size_t i = 0; i < names.size(); ++i)
            put<uint32_t>(index, i, entry, offsets[i]);
        put<uint32_t>(index, 0xAF10C, 0, kMarks * m_schemas.size(), 0);
        // The schemas of the marks are numbered behind those with data. With two of the latter,
        // row 5 lies at 40 and belongs to schema 2 + 5 % 4 = 3.
        for (size_t i = 0; i < kMarks * m_schemas.size(); ++i)
            put<uint32_t>(index, entry, 8 * i, m_schemas.size() + i % kMarks);
        return addWithNames("schidx", index, names);
    }

    uint32_t addSearchIndex() {
        Bytes body;
        put<uint32_t>(body, m_schemas.size());
        for (size_t number = 0; number < m_schemas.size(); ++number) {
            std::vector<std::pair<uint64_t, size_t>> rows; // handle, and the record's number within its schema
            for (const StoredRecord& record : m_records)
                if (record.schema == m_schemas[number])
                    rows.emplace_back(record.handle, rows.size());
            put<uint32_t>(body, number);
            put<uint64_t>(body, rows.size());
            for (const auto& row : rows)
                put<uint64_t>(body, row.second);
            put<uint32_t>(body, 1, 0, rows.size());
            // Sorting comes after the first list, which keeps the order of the records. For the
            // handles 0x30 and 0x10 that list is 0, 1, and the sorted one pairs 0x10 with 1 and
            // 0x30 with 0.
            std::sort(rows.begin(), rows.end());
            for (const auto& [handle, row] : rows)
                put<uint64_t>(body, handle, 1, row);
        }
        return addSegment("search", body);
    }

    const std::vector<StoredRecord>& m_records;
    std::vector<StoredRecord::Schema> m_schemas;
    Bytes m_out;
    Bytes m_index;
};

} // namespace

// Adds to `records` without clearing it. If Damage is thrown on the way, the records read before
// it stay there.
void readDataStore(ByteSpan section, std::vector<StoredRecord>& records) {
    if (!section.empty())
        Reader(section).read(records);
}

// Without records there is no store at all; Writer relies on this, as it takes the first schema
// without a check.
Bytes makeDataStore(const std::vector<StoredRecord>& records) {
    return records.empty() ? Bytes() : Writer(records).write();
}

} // namespace dwg
