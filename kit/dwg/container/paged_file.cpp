// 2004, and 2010 to 2018: a chain of pages. The page map says where each page lies, the section map which pages make
// up a section, and a header hidden behind the file start leads to both.

#include "kit/base/parallel.h"
#include "kit/dwg/codec/checksums.h"
#include "kit/dwg/codec/compression.h"
#include "kit/dwg/container/container_p.h"
#include "kit/dwg/container/object_map.h"

#include <atomic>
#include <map>

namespace dwg {
namespace {

constexpr size_t kHiddenHeaderPlace = 0x80;
constexpr size_t kHiddenHeaderSize = 0x6C;
constexpr size_t kFirstPage = 0x100;
constexpr size_t kPageSize = 0x7400;
constexpr size_t kAlignment = 0x20;
constexpr uint32_t kPageMapType = 0x41630E3B;
constexpr uint32_t kSectionMapType = 0x4163003B;
constexpr uint32_t kDataPageType = 0x4163043B;
constexpr uint32_t kCompressed = 2;
constexpr std::string_view kSignature("AcFssFcAJMB\0", 12);

// Computed at compile time, the same bytes serve as the mask of the hidden header and as the
// filling behind pages.
constexpr std::array<uint8_t, kFirstPage> fillerBytes() {
    std::array<uint8_t, kFirstPage> bytes{};
    uint32_t state = 1;
    for (uint8_t& byte : bytes)
        byte = uint8_t((state = nextRandom(state)) >> 16);
    return bytes;
}
constexpr auto kFiller = fillerBytes();

/// Hides or reveals the header.
Bytes toggled(ByteSpan header) {
    Bytes out(header.begin(), header.end());
    for (size_t i = 0; i < out.size(); ++i)
        out[i] ^= kFiller[i];
    return out;
}

struct PageHeader {
    uint32_t type = kDataPageType;
    uint32_t sectionId = 0;
    uint32_t storedSize = 0;
    uint32_t sizeInFile = 0;
    uint64_t start = 0;
    uint32_t headerSum = 0;
    uint32_t dataSum = 0;

    /// Hides or reveals the header of the page at `address`.
    PageHeader toggled(size_t address) const {
        auto words = load<std::array<uint32_t, 8>>(this);
        // The mask depends on the address, so a header can only be read at its own place: at 0x100
        // the mask is 0x4164526B. The same call a second time brings back the plain words.
        for (uint32_t& word : words)
            word ^= 0x4164536B ^ uint32_t(address);
        return load<PageHeader>(&words);
    }

    uint32_t sum() const {
        PageHeader plain = *this;
        // The sum cannot cover itself, so its field counts as zero. It continues from dataSum,
        // which therefore has to be set first.
        plain.headerSum = 0;
        return pageSum(load<std::array<uint8_t, 32>>(&plain), dataSum);
    }
};
static_assert(sizeof(PageHeader) == 32);

struct PageRef {
    size_t address;
    uint64_t start; ///< in the section
};

// The defaults are what findPages goes by, as page headers tell neither page size nor compression;
// readSection replaces them.
struct SectionLayout {
    uint64_t size = 0;
    size_t pageSize = kPageSize;
    bool compressed = true;
    std::vector<PageRef> pages;
};

// Fills the sections of `open`. readByMaps goes from the hidden header to the page map, then to
// the section map and on to the pages, and each step needs what the one before has found.
// readWithoutMaps gathers pages by their headers instead. Both hand a SectionLayout to join, which
// puts the section together.
class Reader {
public:
    Reader(ByteSpan file, OpenFile& open) : m_file(file), m_open(open) {}

    void readByMaps() {
        const Bytes header = hiddenHeader();
        // The header counts this address from the first page. The section map is known only by its
        // page id, so addressOf can find it only once the page map is read.
        readPageMap(systemPage(load<uint64_t>(&header[0x54]) + kFirstPage, kPageMapType));
        const Bytes sectionMap = systemPage(addressOf(load<uint32_t>(&header[0x5C])), kSectionMapType);
        ByteReader in(sectionMap);
        uint32_t count = in.u32();
        for (in.skip(16); count > 0; --count)
            readSection(in);
    }

    /// Data pages know their section's number and their place in it; what a section is shows in its first bytes.
    void readWithoutMaps() {
        for (const auto& [id, layout] : findPages()) {
            try {
                // Pages that were never compressed look damaged here; what is missing is told later.
                size_t damaged = 0;
                const ByteSpan data = join(layout, damaged);
                findFramedSections(data.subspan(0, kPageSize * 64), m_open);
                if (data.size() >= 4 && load<uint32_t>(data.data()) == kObjectsMark)
                    m_open.sections[Section::Objects] = data;
                else if (startsWith(data, bytesOf("jard")))
                    m_open.sections[Section::DataStore] = data;
            } catch (const Damage&) {
                // one section less to look at
            }
        }
    }

private:
    Bytes hiddenHeader() {
        // One copy lies behind the file start, the other fills the last 0x6C bytes of the file.
        // The checksum was taken with its own word at zero, so that word is cleared before the
        // comparison.
        for (size_t place : {kHiddenHeaderPlace, m_file.size() - kHiddenHeaderSize}) {
            Bytes header = toggled(slice(m_file, place, kHiddenHeaderSize));
            const auto crc = load<uint32_t>(&header[0x68]);
            store<uint32_t>(&header[0x68], 0);
            if (crc32(header) == crc)
                return header;
            m_open.damage.push_back("A file header has a wrong checksum.");
        }
        throw Damage("both file headers are damaged");
    }

    Bytes systemPage(uint64_t address, uint32_t type) const {
        ByteReader in(m_file, address);
        const ByteSpan header = in.take(20);
        const auto [foundType, size, storedSize, compression, sum] = load<std::array<uint32_t, 5>>(header.data());
        const ByteSpan stored = in.take(storedSize);
        Bytes unsummed(header.begin(), header.end());
        store<uint32_t>(&unsummed[16], 0);
        // A size beyond that of the file is refused before memory is taken for it. The sum runs
        // over the header, with its own field at zero, and on over the stored bytes.
        if (foundType != type || size > m_file.size() || pageSum(stored, pageSum(unsummed)) != sum)
            throw Damage("a map is damaged");
        if (compression != kCompressed)
            return {stored.begin(), stored.end()};
        Bytes data(size);
        decompress2004(stored, data);
        return data;
    }

    // The map holds sizes but no addresses; these add up from the first page. With sizes 0x400 and
    // 0x7420, the pages lie at 0x100 and 0x500, and the next at 0x7920. A gap moves the address on
    // too.
    void readPageMap(ByteSpan map) {
        size_t address = kFirstPage;
        for (ByteReader in(map); in.left() >= 8;) {
            const auto id = in.get<int32_t>();
            m_addresses[uint32_t(id)] = address;
            address += in.u32();
            if (id < 0)
                in.skip(16); // a gap, with its place in a tree of gaps
        }
    }

    // An unknown id leads to the end of the file, where no page header fits. unpack then reports
    // one damaged page, and the rest of the section is still read.
    size_t addressOf(uint32_t pageId) const {
        const auto found = m_addresses.find(pageId);
        return found == m_addresses.end() ? m_file.size() : found->second;
    }

    void readSection(ByteReader& in) {
        SectionLayout layout;
        layout.size = in.u64();
        uint32_t pageCount = in.u32();
        layout.pageSize = in.u32();
        in.skip(4);
        layout.compressed = in.u32() == kCompressed;
        in.skip(8);
        const auto* text = reinterpret_cast<const char*>(in.take(64).data());
        const std::string_view name(text, strnlen(text, 64));
        // Runs before the name is judged, since the next description begins only behind this list.
        for (; pageCount > 0; --pageCount) {
            const size_t address = addressOf(in.u32());
            in.skip(4);
            layout.pages.push_back({address, in.u64()});
        }
        const SectionTraits* traits = sectionNamed(name);
        if (!traits || !m_open.sections[traits->section].empty())
            return;
        size_t damaged = 0;
        m_open.sections[traits->section] = join(layout, damaged);
        if (damaged)
            m_open.damage.push_back(damagedPages(damaged, name));
    }

    // Unpacks the pages in parallel, each into its own stretch. They have to come by ascending
    // start: one that does not start before its successor gets size 0. Pages at 0 and 0x7400 in a
    // section of 0x8000 bytes get 0x7400 and 0xC00. Nothing is written where a page was left out,
    // so allocateSection has to give zeros.
    ByteSpan join(const SectionLayout& layout, size_t& damagedCount) {
        const OdSpan<uint8_t> data = allocateSection(m_open, layout.size, m_file.size());
        std::atomic<size_t> damaged = 0;
        odParallelFor(layout.pages.size(), [&](size_t index, unsigned) {
            const PageRef& page = layout.pages[index];
            // A page must not reach into the next one, which another thread fills.
            const uint64_t next = index + 1 < layout.pages.size() ? layout.pages[index + 1].start : layout.size;
            const size_t size = next > page.start ? std::min<uint64_t>(next - page.start, layout.pageSize) : 0;
            damaged += !unpack(page.address, layout.compressed, data.subspan(page.start, size));
        });
        damagedCount = damaged;
        return data;
    }

    /// Leaves in `out` what can be made of the page, and tells whether it was whole.
    bool unpack(size_t address, bool compressed, OdSpan<uint8_t> out) const {
        try {
            const PageHeader header = headerAt(address);
            const ByteSpan stored = m_file.subspan(address + sizeof header, header.storedSize);
            if (compressed)
                decompress2004(stored, out);
            else
                std::copy_n(stored.begin(), std::min(stored.size(), out.size()), out.begin());
            return header.type == kDataPageType && pageSum(stored) == header.dataSum;
        } catch (const Damage&) {
            return false;
        }
    }

    PageHeader headerAt(size_t address) const { return ByteReader(m_file, address).get<PageHeader>().toggled(address); }

    // Tries places 0x20 bytes apart, as Writer aligns its pages, and takes a header only if its
    // own sum fits. The inner map orders pages by start, as join needs them; of two with the same
    // start, the later in the file stays.
    std::map<uint32_t, SectionLayout> findPages() const {
        constexpr uint32_t kMostSections = 32;
        std::map<uint32_t, std::map<uint64_t, size_t>> addresses;
        for (size_t address = kFirstPage; address + sizeof(PageHeader) <= m_file.size(); address += kAlignment) {
            const PageHeader header = headerAt(address);
            if (header.type == kDataPageType && header.sectionId < kMostSections && header.headerSum == header.sum())
                addresses[header.sectionId][header.start] = address;
        }
        std::map<uint32_t, SectionLayout> layouts;
        for (const auto& [id, pages] : addresses) {
            for (const auto& [start, address] : pages)
                layouts[id].pages.push_back({address, start});
            // The true size is unknown, so the last page counts as full: with its start at 0xE800,
            // the size is 0x15C00.
            layouts[id].size = pages.rbegin()->first + kPageSize;
        }
        return layouts;
    }

    ByteSpan m_file;
    OpenFile& m_open;
    std::map<uint32_t, size_t> m_addresses; ///< by page id
};

// Gathers the pages in memory and sends them at the end, because the file start and the hidden
// header name addresses that are known only then. addPage moves m_address and m_pageMap on
// together. Nothing is reset, so write is good for one call.
class Writer {
public:
    explicit Writer(const FileContents& contents) : m_contents(contents), m_sections(contents) {
        // Counted ahead, since the ids in write go down from this number to 1. Whether a section
        // is empty must therefore not depend on the address, which is only 0 here.
        for (const SectionTraits& traits : kSections)
            m_sectionCount += !m_sections.at(traits.section, 0).empty();
    }

    void write(const Sink& sink) {
        // Sections are numbered from the end of the file.
        uint32_t id = m_sectionCount;
        for (const SectionTraits& traits : kSections)
            if (const ByteSpan data = m_sections.at(traits.section, m_address + sizeof(PageHeader)); !data.empty())
                addSection(traits, id--, data);
        const Bytes hidden = toggled(addMaps());

        // Start, hidden header and filler have to make up 0x100 bytes, since m_address began
        // there.
        sink(makePagedFileStart(m_contents.start, m_addresses));
        sink(hidden);
        sink(ByteSpan(kFiller).subspan(kHiddenHeaderPlace + kHiddenHeaderSize));
        for (const Bytes& piece : m_pieces)
            sink(piece);
        sink(hidden);
    }

private:
    static Bytes pack(ByteSpan part, size_t pageSize, bool compressed) {
        if (std::all_of(part.begin(), part.end(), [](uint8_t byte) { return byte == 0; }))
            return {};
        Bytes page(part.begin(), part.end());
        page.resize(pageSize);
        return compressed ? compress2004(page) : page;
    }

    void describe(uint64_t size, size_t pages, size_t pageSize, bool compressed, uint32_t id, std::string_view name) {
        put<uint64_t>(m_descriptions, size);
        put<uint32_t>(m_descriptions, pages, pageSize, 1, compressed ? kCompressed : 1, id, 0);
        append(m_descriptions, bytesOf(name));
        m_descriptions.resize(m_descriptions.size() + 64 - name.size());
    }

    void addSection(const SectionTraits& traits, uint32_t id, ByteSpan data) {
        // An uncompressed section becomes a single page: 0x1234 bytes give a page size of 0x1280.
        const size_t pageSize = traits.compressed() ? kPageSize : roundUp(data.size(), 0x80);
        std::vector<Bytes> stored(divideUp(data.size(), pageSize));
        std::vector<uint32_t> sums(stored.size());
        // The vectors have their full size already, and each task writes only to its own index, so
        // no lock is needed.
        odParallelFor(stored.size(), [&](size_t index, unsigned) {
            stored[index] = pack(data.subspan(index * pageSize, pageSize), pageSize, traits.compressed());
            sums[index] = pageSum(stored[index]);
        });

        m_addresses[traits.section] = m_address + sizeof(PageHeader);
        const auto pages = std::count_if(stored.begin(), stored.end(), [](auto& page) { return !page.empty(); });
        describe(data.size(), size_t(pages), pageSize, traits.compressed(), id, traits.name);
        for (size_t index = 0; index < stored.size(); ++index) {
            if (stored[index].empty())
                continue; // a page of zeros is left out
            const auto size = uint32_t(stored[index].size());
            PageHeader header{kDataPageType,    id, size,       uint32_t(roundUp(sizeof header + size, kAlignment)),
                              index * pageSize, 0,  sums[index]};
            // The sum is taken from the plain header with dataSum in place, and only then is the
            // header masked. The id has to be raised before addPage, which writes m_lastId into
            // the page map.
            header.headerSum = header.sum();
            put<uint32_t>(m_descriptions, ++m_lastId, size);
            put<uint64_t>(m_descriptions, header.start);
            put<PageHeader>(m_pieces.emplace_back(), header.toggled(m_address));
            addPage(std::move(stored[index]), sizeof header);
        }
    }

    void addPage(Bytes bytes, size_t headerSize) {
        // A data page's header is as long as the alignment, so filling up the bytes alone keeps
        // the next page aligned: 0x1005 bytes get 0x1B of filler, and the page map says 0x1040.
        append(bytes, ByteSpan(kFiller).subspan(0, roundUp(bytes.size(), kAlignment) - bytes.size()));
        put<uint32_t>(m_pageMap, m_lastId, headerSize + bytes.size());
        m_address += headerSize + bytes.size();
        m_pieces.push_back(std::move(bytes));
    }

    static Bytes systemPage(uint32_t type, ByteSpan data) {
        const Bytes packed = compress2004(data);
        Bytes page;
        put<uint32_t>(page, type, data.size(), packed.size(), kCompressed, 0);
        store(&page[16], pageSum(packed, pageSum(page)));
        append(page, packed);
        put<uint32_t>(page, type, 0, 0, kCompressed, 0);
        return page;
    }

    /// Returns the header that leads to the maps.
    Bytes addMaps() {
        // The head of the section map and a description without name or pages have to come first,
        // so those gathered by addSection are set aside and put behind them.
        const Bytes named = std::exchange(m_descriptions, {});
        put<uint32_t>(m_descriptions, m_sectionCount + 1, kCompressed, kPageSize, 0, m_sectionCount + 1);
        describe(0, 0, kPageSize, true, 0, "");
        append(m_descriptions, named);
        const uint32_t sectionMapId = m_lastId += 3; // by custom, two ids stay unused
        addPage(systemPage(kSectionMapType, m_descriptions), 0);

        // The page map lists itself, with a size that is sure to be enough.
        const uint32_t pageMapId = sectionMapId + 1;
        // For 20 pages this is 160 + 1 + 8 + 48 = 217, rounded up to 224; the 8 is the entry still
        // to come. The size has to be settled before packing, since it is itself part of what is
        // packed.
        const size_t nominalSize = roundUp(m_pageMap.size() + m_pageMap.size() / 128 + 8 + 48, kAlignment);
        put<uint32_t>(m_pageMap, pageMapId, nominalSize);
        // Does not go through addPage: m_address has to stay at the start of the page map for the
        // header below.
        const Bytes& page = m_pieces.emplace_back(systemPage(kPageMapType, m_pageMap));

        // Reader finds its fields by offset: the address of the page map at 0x54, the id of the
        // section map at 0x5C, the checksum at 0x68. A field added or widened before them would
        // move these.
        Bytes header;
        append(header, bytesOf(kSignature));
        put<uint32_t>(header, 0, kHiddenHeaderSize, 4, 0, 0, 0, 1, pageMapId);
        put<uint64_t>(header, m_address + nominalSize - kFirstPage, m_address + page.size());
        put<uint32_t>(header, 0, m_pageMap.size() / 8, 0x20, 0x80, 0x40, pageMapId);
        put<uint64_t>(header, m_address - kFirstPage);
        put<uint32_t>(header, sectionMapId, pageMapId, 0, 0);
        store(&header[0x68], crc32(header));
        return header;
    }

    const FileContents& m_contents;
    PagedSections m_sections;
    uint32_t m_sectionCount = 0;
    std::vector<Bytes> m_pieces;
    size_t m_address = kFirstPage;
    uint32_t m_lastId = 0;
    Bytes m_pageMap;
    Bytes m_descriptions;
    PerSection<size_t> m_addresses{};
};

} // namespace

void openPaged(ByteSpan file, OpenFile& open) {
    Reader reader(file, open);
    try {
        reader.readByMaps();
    } catch (const Damage& damage) {
        open.damage.push_back(lostMaps(damage));
        reader.readWithoutMaps();
    }
}

void writePaged(const FileContents& contents, const Sink& sink) {
    Writer(contents).write(sink);
}

} // namespace dwg
