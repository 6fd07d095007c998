// 2007: pages and two maps as in 2004, but with another compression, 64-bit numbers, Reed-Solomon check bytes on every
// page, and a copy of the header and of each map.

#include "kit/base/parallel.h"
#include "kit/dwg/codec/checksums.h"
#include "kit/dwg/codec/compression.h"
#include "kit/dwg/codec/reed_solomon.h"
#include "kit/dwg/container/container_p.h"

#include <atomic>
#include <map>

namespace dwg {
namespace {

// After 0x80 bytes of file start comes the header page of 0x400 bytes, then from 0x480 on the
// other pages without gaps, and last the copy of the header page. Addresses inside the file header
// count from kFirstPage, not from the start of the file.
constexpr size_t kHeaderPagePlace = 0x80;
constexpr size_t kHeaderPageSize = 0x400;
constexpr size_t kHeaderWords = 3;
constexpr size_t kFirstPage = kHeaderPagePlace + kHeaderPageSize;
constexpr size_t kLargestPage = 0x20000;
constexpr size_t kAlignment = 0x20;
constexpr uint64_t kInterleaved = 4;

// Read and written as raw bytes, so the order and width of the fields are the format: 34 numbers
// of 8 bytes make the 0x110 asserted below. Defaults that the Writer doesn't change go into the
// file as they stand.
struct FileHeader {
    uint64_t headerSize = 0x70, fileSize = 0;
    uint64_t pageMapStoredCrc = 0, pageMapRepeats = 0, pageMapSeed = 0;
    uint64_t pageMapCopyAddress = 0, pageMapCopyId = 0, pageMapAddress = 0, pageMapId = 0;
    uint64_t headerCopyAddress = 0;
    uint64_t pageMapStoredSize = 0, pageMapSize = 0, pageCount = 0, highestPageId = 0;
    uint64_t constants1[2] = {0x20, 0x40};
    uint64_t pageMapCrc = 0;
    uint64_t constants2[3] = {0xF800, 4, 1};
    uint64_t sectionCount = 0, sectionMapCrc = 0, sectionMapStoredSize = 0, sectionMapCopyId = 0, sectionMapId = 0;
    uint64_t sectionMapSize = 0, sectionMapStoredCrc = 0, sectionMapRepeats = 0, sectionMapSeed = 0;
    uint64_t streamVersion = 0x60100, crcSeed = 0, encodedCrcSeed = 0, randomSeed = 0, crc = 0;

    ByteSpan bytes() const { return {reinterpret_cast<const uint8_t*>(this), sizeof *this}; }
    // The sum covers the header with its own crc field at zero, hence the cleared copy. When
    // writing, every other field has to be final before this is called.
    uint64_t checksum() const {
        FileHeader plain = *this;
        plain.crc = 0;
        return crc64Normal(plain.bytes(), crc64HeaderStart(sizeof plain));
    }
};
static_assert(sizeof(FileHeader) == 0x110);

// Copied to and from the section map as it stands. The name in 16-bit letters follows, nameSize
// counting its bytes, and then pageCount records of PageEntry.
struct SectionEntry {
    uint64_t size, pageSize, encrypted, hash, nameSize, unused, encoding, pageCount;
};

// `start` is an offset in the unpacked section. No flag marks a compressed page: it is one if
// storedSize is less than size.
struct PageEntry {
    uint64_t start, pageSize, id, size, storedSize, dataSum, storedCrc;
};

/// How a map is stored, as the file header tells.
struct MapForm {
    uint64_t size, storedSize, repeats, crc;
};

uint64_t pageCrc(ByteSpan bytes) {
    return crc64Mirrored(bytes, crc64PageStart(bytes.size()));
}

void expand(ByteSpan stored, bool compressed, OdSpan<uint8_t> out) {
    if (compressed)
        decompress2007(stored, out);
    else
        std::copy_n(stored.begin(), std::min(stored.size(), out.size()), out.begin());
}

// Packed bytes are taken just when they are strictly fewer, because the reader infers compression
// from the two sizes. Data of 100 bytes that packs to 100 must be stored plain, or it would be
// copied out without unpacking.
Bytes shorterForm(ByteSpan data) {
    Bytes packed = compress2007(data);
    return packed.size() < data.size() ? packed : Bytes(data.begin(), data.end());
}

class Reader {
public:
    Reader(ByteSpan file, OpenFile& open) : m_file(file), m_open(open) {}

    // Has to run before the other two read methods, since it fills m_pages and m_pagesInOrder, on
    // which they depend.
    void readPageMap() {
        m_header = either(kHeaderPagePlace, m_file.size() - kHeaderPageSize, [&](size_t at) { return header(at); });
        const MapForm form{m_header.pageMapSize, m_header.pageMapStoredSize, m_header.pageMapRepeats,
                           m_header.pageMapCrc};
        const Bytes map = either(kFirstPage + m_header.pageMapAddress, kFirstPage + m_header.pageMapCopyAddress,
                                 [&](size_t at) { return systemPage(m_file.subspan(at), form); });
        // The map gives a size and an id for each page but no place, so places are summed up:
        // sizes 0x400, 0x400 and 0x1000 put pages at 0x480, 0x880 and 0xC80. One wrong size shifts
        // all pages behind it. If an id occurs twice, m_pages keeps the later page, while
        // m_pagesInOrder has both.
        size_t address = kFirstPage;
        for (ByteReader in(map); in.left() >= 16;) {
            const uint64_t size = in.u64();
            m_pagesInOrder.push_back(m_pages[in.u64()] = m_file.subspan(address, size));
            address += size;
        }
    }

    void readSections() {
        const MapForm form{m_header.sectionMapSize, m_header.sectionMapStoredSize, m_header.sectionMapRepeats,
                           m_header.sectionMapCrc};
        // An id that the page map lacks yields an empty span; systemPage() then throws for any
        // stored size above zero, and either() turns to the copy.
        const Bytes map = either(m_header.sectionMapId, m_header.sectionMapCopyId,
                                 [&](uint64_t id) { return systemPage(m_pages[id], form); });
        for (ByteReader in(map); in.left() >= sizeof(SectionEntry);)
            readSection(in);
    }

    /// Pages don't say what they belong to. All that unpacks is put in a row, in which objects can be searched for.
    void readWithoutSectionMap() {
        const ReedSolomon& code = ReedSolomon::forDataPages();
        Bytes all, part(kLargestPage);
        for (ByteSpan page : m_pagesInOrder) {
            const size_t words = page.size() / ReedSolomon::kWordSize;
            const Bytes stored = code.deinterleave(page, words, words * code.dataSize());
            // The buffer serves all pages, and its trailing zeros are what marks the end of the
            // unpacked data below, so nothing of the page before may remain.
            std::fill(part.begin(), part.end(), 0);
            try {
                decompress2007(stored, part);
            } catch (const Damage&) {
                // to be expected: the stored size is unknown, and filler follows the data
            }
            const auto end = std::find_if(part.rbegin(), part.rend(), [](uint8_t byte) { return byte != 0; }).base();
            // Guesses whether the page was compressed. With 1000 stored bytes, unpacked data of
            // more than 500 bytes is taken, up to 64000; if less came out, the page probably was
            // plain, and its stored bytes are used instead.
            const size_t size = std::min(size_t(end - part.begin()), 64 * stored.size());
            append(all, size > stored.size() / 2 ? ByteSpan(part.data(), size) : ByteSpan(stored));
        }
        const OdSpan<uint8_t> data = allocateSection(m_open, all.size(), m_file.size());
        std::copy(all.begin(), all.end(), data.begin());
        m_open.sections[Section::Objects] = data;
        findFramedSections(data, m_open);
    }

private:
    // Runs `read` on the first place and, if that throws Damage, on the copy. The note is added
    // after the copy has been read, so if both fail there is no note and the second Damage goes to
    // the caller.
    template <class Read> std::invoke_result_t<Read, uint64_t> either(uint64_t first, uint64_t copy, Read read) {
        try {
            return read(first);
        } catch (const Damage&) {
            auto result = read(copy);
            m_open.damage.push_back("A header or map of the file is damaged; its copy was used.");
            return result;
        }
    }

    FileHeader header(size_t address) const {
        const ReedSolomon& code = ReedSolomon::forSystemPages();
        const Bytes block = code.deinterleave(m_file.subspan(address), kHeaderWords, kHeaderWords * code.dataSize());
        // Skips the two checksums and the key that headerPage() puts before the size. The check
        // that counts here is the crc inside the unpacked header.
        ByteReader in(block, 24);
        // The sign tells the form: 200 means 200 compressed bytes, -272 means 272 plain ones.
        // Widening to 64 bits before abs() keeps the lowest 32-bit number from overflowing.
        const auto size = int32_t(in.u64());
        FileHeader result;
        expand(in.take(size_t(std::abs(int64_t(size)))), size > 0,
               {reinterpret_cast<uint8_t*>(&result), sizeof result});
        if (result.crc != result.checksum())
            throw Damage("the file header is damaged");
        return result;
    }

    Bytes systemPage(ByteSpan page, const MapForm& form) const {
        const ReedSolomon& code = ReedSolomon::forSystemPages();
        // These numbers come from the file, so they are bounded before they set the size of a
        // buffer or are multiplied.
        if (form.size > m_file.size() || form.storedSize > page.size() || form.repeats > page.size())
            throw Damage("a map is cut off");
        // All repeats were interleaved together, so the words of all of them must be counted to
        // find the bytes of the first, which is the one that is kept.
        const size_t words = code.wordsFor(roundUp(form.storedSize, 8) * form.repeats);
        Bytes data(form.size);
        expand(code.deinterleave(page, words, form.storedSize), form.storedSize < form.size, data);
        if (pageCrc(data) != form.crc)
            throw Damage("a map is damaged");
        return data;
    }

    void readSection(ByteReader& in) {
        const auto entry = in.get<SectionEntry>();
        std::string name;
        for (ByteReader letters(in.take(entry.nameSize)); letters.left() >= 2;)
            if (const uint16_t letter = letters.u16())
                name += char(letter);
        // The page records are read even for a section that is then passed over, because the next
        // section's entry begins right behind them.
        std::vector<PageEntry> pages;
        while (pages.size() < entry.pageCount)
            pages.push_back(in.get<PageEntry>());

        const SectionTraits* traits = sectionNamed(name);
        // Sections of unknown name are passed over, and of two with the same name the first that
        // has data stays.
        if (!traits || !m_open.sections[traits->section].empty())
            return;
        const OdSpan<uint8_t> data = allocateSection(m_open, entry.size, m_file.size());
        // The threads share just this counter; the list of damage is extended after the loop, by
        // one thread.
        std::atomic<size_t> damaged = 0;
        odParallelFor(pages.size(), [&](size_t index, unsigned) {
            const PageEntry& page = pages[index];
            damaged += !unpack(page, entry.encoding, data.subspan(page.start, std::min(page.size, entry.size)));
        });
        if (damaged)
            m_open.damage.push_back(damagedPages(damaged, name));
        m_open.sections[traits->section] = data;
    }

    /// Leaves in `out` what can be made of the page, and tells whether it was whole.
    bool unpack(const PageEntry& entry, uint64_t encoding, OdSpan<uint8_t> out) const {
        const auto found = m_pages.find(entry.id);
        if (found == m_pages.end() || entry.storedSize > found->second.size())
            return false;
        try {
            const ReedSolomon& code = ReedSolomon::forDataPages();
            const bool compressed = entry.storedSize < entry.size;
            const size_t words = code.wordsFor(roundUp(entry.storedSize, 8));
            // In the other encoding the check bytes stand behind the data, so the first storedSize
            // bytes are the data itself and are taken without correction.
            if (encoding == kInterleaved)
                expand(code.deinterleave(found->second, words, entry.storedSize), compressed, out);
            else
                expand(found->second.subspan(0, entry.storedSize), compressed, out);
            // The sum is over the unpacked bytes, so it also finds errors made in unpacking.
            // storedCrc isn't compared.
            return pageSum2007(out) == entry.dataSum;
        } catch (const Damage&) {
            return false;
        }
    }

    ByteSpan m_file;
    OpenFile& m_open;
    FileHeader m_header;
    // These spans point into m_file, whose bytes must outlive the Reader.
    std::map<uint64_t, ByteSpan> m_pages; ///< by id
    std::vector<ByteSpan> m_pagesInOrder;
};

/// The filler and the keys of a file follow from a seed in its header.
class Random {
public:
    static constexpr uint64_t kSeed = 0x5772656E66656C21;

    // Two words come from the halves of the seed, and each later one from its predecessor by the
    // seeding step of the Mersenne Twister, modulo 2^32.
    Random() {
        m_table[0] = nextRandom(uint32_t(kSeed));
        m_table[1] = nextRandom(uint32_t(kSeed >> 32));
        for (uint32_t i = 2; i < m_table.size(); ++i)
            m_table[i] = (m_table[i - 1] >> 30 ^ m_table[i - 1]) * 0x6C078965 + i;
    }

    ByteSpan filler() const { return {reinterpret_cast<const uint8_t*>(m_table.data()), kFillerWords * 4}; }

    // Repeats the 512 bytes of filler from their beginning: 1300 missing bytes are made of 512,
    // 512 and 276. Bytes that already have the size stay as they are.
    void fill(Bytes& bytes, size_t size) const {
        while (bytes.size() < size)
            append(bytes, filler().subspan(0, size - bytes.size()));
    }

    // Takes two words, the first as the upper half, starting behind those used as filler. The
    // values depend on the order of the calls, so moving a call changes what the file holds. at()
    // throws once the table is used up, after 248 numbers.
    uint64_t next() {
        m_index += 2;
        return uint64_t(m_table.at(m_index - 2)) << 32 | m_table.at(m_index - 1);
    }

    /// Ten bits of a random number carry a value, and all values that we store are zero.
    uint64_t encodedZero() { return next() & 0xF7DF7DF7DF7DF7DF; }

private:
    static constexpr size_t kFillerWords = 0x80;
    std::array<uint32_t, 0x270> m_table;
    size_t m_index = kFillerWords;
};

uint64_t rotated(uint64_t value, uint64_t control) {
    // Five bits give a count from 0 to 31. Zero is handled apart, as shifting a 64-bit number by
    // 64 is undefined.
    const unsigned count = control & 0x1F;
    return count ? value << count | value >> (64 - count) : value;
}

/// Eight numbers, each rotated by the one before; a missing link stands for that one itself.
Bytes chain(uint64_t value, std::initializer_list<std::optional<uint64_t>> links) {
    Bytes out;
    put<uint64_t>(out, value);
    for (const auto& link : links)
        put<uint64_t>(out, value = rotated(link.value_or(value), value));
    return out;
}

class Writer {
public:
    explicit Writer(const FileContents& contents) : m_contents(contents), m_sections(contents) {}

    void write(const Sink& sink) {
        // Both page maps come first, so their size has to be known before all else.
        size_t dataPages = 0;
        for (const SectionTraits& traits : kSections)
            if (const ByteSpan data = m_sections.at(traits.section, 0); !data.empty())
                dataPages += divideUp(data.size(), pageSizeOf(traits, data));
        // Data pages get the ids from 3 on, as two pages stand before them. With 10 data pages
        // these are 3 to 12, the section maps 13 and 14, the page maps 17 and 18.
        m_header.sectionMapId = dataPages + 3;
        m_header.sectionMapCopyId = dataPages + 4;
        m_header.pageMapId = dataPages + 7;
        m_header.pageMapCopyId = m_header.highestPageId = dataPages + 8;
        // An entry takes 16 bytes, and four map pages join the data pages. The other five entries
        // are room to spare: 10 data pages reserve 304 bytes for a map of 224.
        const size_t pageMapSize = systemPageSize((dataPages + 4 + 5) * 16);
        // Empty pages hold the place, so that all later addresses are right; fillPageMap() puts in
        // the content when the map is complete.
        addPage(Bytes(pageMapSize), m_header.pageMapId);
        addPage(Bytes(pageMapSize), m_header.pageMapCopyId);

        for (const SectionTraits& traits : kSections)
            if (const ByteSpan data = m_sections.at(traits.section, m_address); !data.empty())
                addSection(traits, data);
        addSectionMap();
        fillPageMap();

        // Comes last because the header holds the sizes, checksums and addresses of all that was
        // added before. The same bytes serve as header and as copy.
        const Bytes header = headerPage();
        sink(makePagedFileStart(m_contents.start, m_addresses));
        sink(header);
        for (const Bytes& page : m_pages)
            sink(page);
        sink(header);
    }

private:
    static size_t pageSizeOf(const SectionTraits& traits, ByteSpan data) {
        // An uncompressed section gets one page for all its data: 300 bytes make a page size of
        // 384.
        return traits.compressed() ? traits.pageSize2007 : roundUp(data.size(), 0x80);
    }

    /// Room for the data twice.
    static size_t systemPageSize(size_t size) {
        const size_t words = ReedSolomon::forSystemPages().wordsFor(2 * roundUp(size, 8));
        return std::max(kHeaderPageSize, roundUp(words * ReedSolomon::kWordSize, kAlignment));
    }

    // The order of calls is the order in the file, and m_address must grow with the map entry. A
    // page replaced later has to keep its size.
    void addPage(Bytes page, uint64_t id) {
        put<uint64_t>(m_pageMap, page.size(), id);
        m_address += page.size();
        m_pages.push_back(std::move(page));
    }

    Bytes dataPage(ByteSpan part, bool compressed, PageEntry& entry) const {
        const ReedSolomon& code = ReedSolomon::forDataPages();
        Bytes stored = compressed ? shorterForm(part) : Bytes(part.begin(), part.end());
        entry.size = part.size();
        entry.storedSize = stored.size();
        entry.dataSum = pageSum2007(part);
        entry.storedCrc = pageCrc(stored);
        // Padding comes after storedSize and storedCrc are set, so both describe the bytes without
        // it. The reader rounds storedSize up to 8 again to find the number of words.
        stored.resize(roundUp(stored.size(), 8));
        Bytes page = compressed ? code.interleave(stored, m_random.filler()) : code.follow(stored, m_random.filler());
        // A plain page takes the room of its full page size with check bytes, even if the data is
        // shorter; a compressed one just what it needs.
        const size_t size =
            compressed ? page.size() : entry.pageSize + code.checkSize() * code.wordsFor(entry.pageSize);
        m_random.fill(page, roundUp(size, kAlignment));
        return page;
    }

    void addSection(const SectionTraits& traits, ByteSpan data) {
        const size_t pageSize = pageSizeOf(traits, data);
        std::vector<Bytes> pages(divideUp(data.size(), pageSize));
        std::vector<PageEntry> entries(pages.size());
        odParallelFor(pages.size(), [&](size_t index, unsigned) {
            // The ids foresee the places that the pages get in the loop below, so no page may be
            // added in between. dataPage() fills in the four remaining fields.
            entries[index] = {index * pageSize, pageSize, m_pages.size() + index + 1};
            pages[index] = dataPage(data.subspan(index * pageSize, pageSize), traits.compressed(), entries[index]);
        });

        // Taken before the pages are added, so it is the address of the section's first page.
        m_addresses[traits.section] = m_address;
        ++m_header.sectionCount;
        put<SectionEntry>(m_sectionMap,
                          SectionEntry{data.size(), pageSize, 0, traits.hash2007, 2 * traits.name.size() + 2, 0,
                                       traits.compressed() ? kInterleaved : 1, pages.size()});
        for (char letter : traits.name)
            put<uint16_t>(m_sectionMap, letter);
        put<uint16_t>(m_sectionMap, 0);
        for (size_t index = 0; index < pages.size(); ++index) {
            put<PageEntry>(m_sectionMap, entries[index]);
            addPage(std::move(pages[index]), entries[index].id);
        }
    }

    /// `block` as often as it fits into a page of `size` bytes.
    Bytes repeatedPage(Bytes block, size_t size, uint64_t& repeats) const {
        const ReedSolomon& code = ReedSolomon::forSystemPages();
        block.resize(roundUp(block.size(), 8));
        // If the page had room for 1000 data bytes, a block of 300 would be padded to 304 and
        // stand there three times.
        repeats = size / ReedSolomon::kWordSize * code.dataSize() / block.size();
        Bytes data;
        for (size_t i = 0; i < repeats; ++i)
            append(data, block);
        Bytes page = code.interleave(data, m_random.filler());
        m_random.fill(page, size);
        return page;
    }

    void addSectionMap() {
        ++m_header.sectionCount; // the nameless one
        put<SectionEntry>(m_sectionMap, SectionEntry{0, 0xF800, 0, 0, 0, 0, kInterleaved, 0});
        const Bytes stored = shorterForm(m_sectionMap);
        m_header.sectionMapSize = m_sectionMap.size();
        m_header.sectionMapCrc = pageCrc(m_sectionMap);
        m_header.sectionMapStoredSize = stored.size();
        m_header.sectionMapStoredCrc = pageCrc(stored);
        m_header.sectionMapSeed = m_random.encodedZero();
        const Bytes page = repeatedPage(stored, systemPageSize(m_sectionMap.size()), m_header.sectionMapRepeats);
        addPage(page, m_header.sectionMapId);
        addPage(page, m_header.sectionMapCopyId);
    }

    // Runs after addSectionMap(), when all pages have their entries. The new pages are exactly as
    // large as the empty ones they replace. pageMapAddress stays 0, as the first map stands at
    // kFirstPage, and the copy follows directly.
    void fillPageMap() {
        const Bytes stored = shorterForm(m_pageMap);
        m_header.pageMapSize = m_pageMap.size();
        m_header.pageMapCrc = pageCrc(m_pageMap);
        m_header.pageMapStoredSize = stored.size();
        m_header.pageMapStoredCrc = pageCrc(stored);
        m_header.pageMapSeed = m_random.encodedZero();
        m_header.pageMapCopyAddress = m_pages[0].size();
        m_header.pageCount = m_pages.size();
        m_pages[1] = m_pages[0] = repeatedPage(stored, m_pages[0].size(), m_header.pageMapRepeats);
    }

    // Makes five numbers, 40 bytes, for the end of the header page. The first checksum is a link
    // in the chain of the second, so their order is fixed.
    Bytes checkData() {
        const uint64_t a = m_random.next();
        const uint64_t b = m_random.next();
        const auto self = std::nullopt;
        const uint64_t normal = crc64Normal(chain(rotated(a, b), {self, b, self, a, self, self, self}), ~b);
        const uint64_t mirrored = crc64Mirrored(chain(rotated(a, b), {normal, b, normal, a, normal, b, self}), ~a);
        Bytes out;
        put<uint64_t>(out, normal, mirrored, a, b, m_random.encodedZero());
        return out;
    }

    Bytes headerPage() {
        const Bytes checks = checkData();
        m_header.fileSize = m_address + kHeaderPageSize;
        m_header.headerCopyAddress = m_address - kFirstPage;
        m_header.encodedCrcSeed = m_random.encodedZero();
        m_header.randomSeed = Random::kSeed;
        // All fields must be set by now, since the sum covers them.
        m_header.crc = m_header.checksum();
        const Bytes stored = shorterForm(m_header.bytes());

        const uint64_t key = m_random.next();
        Bytes keys, block;
        put<uint64_t>(keys, key, rotated(key, key));
        // Three numbers that header() skips, then the size, negated for a plain header: 0 - 272
        // wraps around, and its lower 32 bits read as -272.
        put<uint64_t>(block, crc64Normal(keys, crc64PageStart(keys.size())), key,
                      crc64Normal(stored, crc64HeaderStart(stored.size())),
                      stored.size() < sizeof m_header ? stored.size() : 0 - stored.size());
        append(block, stored);
        uint64_t repeats = 0;
        // 984 bytes for the repeated block and 40 for the checks make the 0x400 of the page.
        Bytes page = repeatedPage(block, kHeaderPageSize - checks.size(), repeats);
        append(page, checks);
        return page;
    }

    const FileContents& m_contents;
    PagedSections m_sections;
    Random m_random;
    FileHeader m_header;
    std::vector<Bytes> m_pages;
    size_t m_address = kFirstPage;
    Bytes m_pageMap;
    Bytes m_sectionMap;
    PerSection<size_t> m_addresses{};
};

} // namespace

void openPaged2007(ByteSpan file, OpenFile& open) {
    Reader reader(file, open);
    // Stands outside the try: without the page map there are no pages to search, so its Damage
    // goes to the caller.
    reader.readPageMap();
    try {
        reader.readSections();
    } catch (const Damage& damage) {
        open.damage.push_back(lostMaps(damage));
        reader.readWithoutSectionMap();
    }
}

void writePaged2007(const FileContents& contents, const Sink& sink) {
    Writer(contents).write(sink);
}

} // namespace dwg
