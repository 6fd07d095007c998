/*
 * Chooses by version among the three file layouts, and holds what they share: the start of a file,
 * the preview, the table of sections and the sections that a container makes itself. openFile
 * looks for the preview separately and turns Damage from a layout's reader into a sentence, so the
 * caller keeps what was found until then. When writing, a section that holds file addresses can be
 * made only when its own place is known, which is why PagedSections hands sections out one at a
 * time.
 */
#include "kit/base/parallel.h"
#include "kit/dwg/container/container_p.h"
#include "kit/dwg/container/object_map.h"
#include "kit/dwg/container/section_frame.h"

namespace dwg {
namespace {

constexpr Sentinel kPreviewSentinel = {0x1F, 0x25, 0x6D, 0x07, 0xD4, 0x36, 0x28, 0x28,
                                       0x9D, 0x57, 0xCA, 0x3F, 0x9D, 0x44, 0x10, 0x2B};
constexpr size_t kPreviewAddressPlace = 0x0D;
constexpr size_t kSecurityFlagsPlace = 0x18;
constexpr uint8_t kPreviewHeaderKind = 1;
constexpr size_t kPreviewHeaderSize = 80;

// A drawing without its picture is still whole, so nothing here counts as damage.
Preview findPreview(ByteSpan file) {
    try {
        ByteReader in(file, ByteReader(file, kPreviewAddressPlace).u32());
        if (!startsWith(in.take(16), kPreviewSentinel))
            return {};
        in.skip(4);
        // An entry takes nine bytes: kind, file address and size. The first one of a known kind is
        // taken, so the blank header that makePreview lists first, with kind 1, is passed over.
        for (int count = in.u8(); count > 0; --count) {
            const uint8_t kind = in.u8();
            const uint32_t address = in.u32();
            const uint32_t size = in.u32();
            if (kind == Preview::Bitmap || kind == Preview::Metafile || kind == Preview::Png)
                return {Preview::Kind(kind), slice(file, address, size)};
        }
    } catch (const Damage&) {
    }
    return {};
}

} // namespace

const std::array<SectionTraits, size_t(Section::Count)> kSections = {{
    {Section::SummaryInfo, "AcDb:SummaryInfo", 0x717A060F, 0},
    {Section::Preview, "AcDb:Preview", 0x40AA0473, 0},
    {Section::VbaProject, "AcDb:VBAProject", 0x586E0544, 0},
    {Section::AppInfo, "AcDb:AppInfo", 0x3FA0043E, 0},
    {Section::DataStore, "AcDb:AcDsPrototype_1b", 0, 0xF800},
    {Section::RevHistory, "AcDb:RevHistory", 0x60A205B3, 0x1000},
    {Section::Objects, "AcDb:AcDbObjects", 0x674C05A9, 0xF800},
    {Section::ObjFreeSpace, "AcDb:ObjFreeSpace", 0x77E2061F, 0xF800},
    {Section::Template, "AcDb:Template", 0x4A1404CE, 0x400},
    {Section::Handles, "AcDb:Handles", 0x3F6E0450, 0xF800},
    {Section::Classes, "AcDb:Classes", 0x3F54045F, 0xF800},
    {Section::AuxHeader, "AcDb:AuxHeader", 0x54F0050A, 0x800},
    {Section::Header, "AcDb:Header", 0x32B803D9, 0x800},
}};

const SectionTraits* sectionNamed(std::string_view name) {
    for (const SectionTraits& traits : kSections)
        if (traits.name == name && traits.section != Section::Preview) // found by its address instead
            return &traits;
    return nullptr;
}

std::optional<FileStart> readFileStart(ByteSpan file) {
    // The flags at 0x18 are the last thing read below, so 28 bytes are enough for all of it.
    if (file.size() < kSecurityFlagsPlace + 4)
        return {};
    const auto version = versionOfTag({reinterpret_cast<const char*>(file.data()), 6});
    if (!version)
        return {};
    const bool encrypted = *version >= vR2004 && file[kSecurityFlagsPlace] & 1;
    // The clamp keeps the number from falling below the file's own version: a stored 0 becomes 1
    // and is then raised to `version`.
    const int savedBy = std::clamp<int>(file[0x11] | 1, *version, kDHL_CURRENT); // even numbers are beta releases
    return FileStart{*version, file[0x0B], load<uint16_t>(&file[0x13]), encrypted, DwgVersion(savedBy)};
}

FileStart newFileStart(DwgVersion version, uint16_t codePage) {
    // The maintenance releases whose layout we write, from R13 on.
    constexpr std::array<uint8_t, 8> kMaintenance = {0, 10, 6, 104, 50, 226, 125, 4};
    // Half the distance from R13 picks the entry. For a version outside of the table, at() throws
    // std::out_of_range, which is not Damage.
    return {version, kMaintenance.at(size_t(version - vR13) / 2), codePage, false, version};
}

OpenFile openFile(ByteSpan file, const FileStart& start) {
    OpenFile open;
    open.start = start;
    open.preview = findPreview(file);
    try {
        (start.version <= vR2000 ? openFlat : start.version == vR2007 ? openPaged2007 : openPaged)(file, open);
    } catch (const Damage& damage) {
        open.damage.push_back(std::string("The sections of the file can't be found: ") + damage.what() + ".");
    }
    return open;
}

void writeFile(const FileContents& contents, const Sink& sink) {
    const DwgVersion version = contents.start.version;
    (version <= vR2000 ? writeFlat : version == vR2007 ? writePaged2007 : writePaged)(contents, sink);
}

OdSpan<uint8_t> allocateSection(OpenFile& open, uint64_t size, size_t fileSize) {
    // The size comes from the file, so a damaged one could ask for any amount of memory. A file of
    // 1 MiB may have sections of up to 128 + 1 = 129 MiB.
    if (size > 128 * uint64_t(fileSize) + (1 << 20))
        throw Damage("a section is larger than the file allows");
    auto* data = static_cast<uint8_t*>(open.storage.allocate(size));
    // Fresh memory is slow to come, so all cores ask for it.
    constexpr size_t kBatch = 2 << 20;
    // The batches don't overlap, so the threads need no lock. 5 MiB make three batches, and the
    // last one clears only 1 MiB.
    odParallelFor(divideUp(size, kBatch), [&](size_t index, unsigned) {
        std::memset(data + index * kBatch, 0, std::min(kBatch, size - index * kBatch));
    });
    return {data, size};
}

void findFramedSections(ByteSpan bytes, OpenFile& open) {
    // A section that already starts with its sentinel stays as it is. Otherwise it is taken to run
    // from the sentinel to the end of `bytes`, because its size isn't known here.
    for (auto [section, sentinel] : {std::pair{Section::Header, kHeaderSentinel}, {Section::Classes, kClassesSentinel}})
        if (!startsWith(open.sections[section], sentinel))
            open.sections[section] = bytes.subspan(find(bytes, sentinel));
}

Bytes makeFileStart(const FileStart& start, size_t previewAddress) {
    Bytes out;
    append(out, bytesOf(versionTag(start.version)));
    // The five zeros behind the tag put the maintenance release at 0x0B, the preview's address at
    // 0x0D, the version at 0x11 and the code page at 0x13, where readFileStart and findPreview
    // look for them.
    put<uint8_t>(out, 0, 0, 0, 0, 0, start.maintenance, start.version <= vR2000 ? 1 : 3);
    put<uint32_t>(out, previewAddress);
    put<uint8_t>(out, start.version, start.maintenance);
    put<uint16_t>(out, start.codePage);
    return out;
}

Bytes makePagedFileStart(const FileStart& start, const PerSection<size_t>& addresses) {
    Bytes out = makeFileStart(start, addresses[Section::Preview]);
    // Fills 0x15 to 0x17, so that the first zero of the next line lands on the flags at 0x18 and
    // the file reads as not encrypted.
    put<uint8_t>(out, 0, start.version, start.maintenance);
    put<uint32_t>(out, 0, 0, addresses[Section::SummaryInfo], addresses[Section::VbaProject], 0x80,
                  addresses[Section::AppInfo]);
    out.resize(0x80);
    return out;
}

Bytes makePreview(const Preview& preview, size_t address) {
    // Without a picture the body is only a count of 0 entries.
    Bytes body{0};
    if (!preview.picture.empty()) {
        // Entries hold addresses in the file, not in the section. The data starts behind the
        // sentinel, the size, the count and two entries: for a section at 512 that is 512 + 16 + 4
        // + 1 + 18 = 551, and the picture follows the header at 631.
        const size_t dataAddress = address + kPreviewSentinel.size() + 4 + 1 + 2 * 9;
        body = {2, kPreviewHeaderKind};
        put<uint32_t>(body, dataAddress, kPreviewHeaderSize);
        put<uint8_t>(body, preview.kind);
        put<uint32_t>(body, dataAddress + kPreviewHeaderSize, preview.picture.size());
        body.resize(body.size() + kPreviewHeaderSize);
        append(body, preview.picture);
    }
    Bytes out(kPreviewSentinel.begin(), kPreviewSentinel.end());
    put<uint32_t>(out, body.size());
    append(out, body);
    append(out, inverted(kPreviewSentinel));
    return out;
}

Bytes makeObjFreeSpace(const FileContents& contents, size_t objectsAddress) {
    Bytes out;
    // From 2010 on the number of objects takes 64 bits, and the address of the objects is left
    // out.
    if (contents.start.version >= vR2010) {
        put<uint64_t>(out, 0, contents.places.size());
        put<uint32_t>(out, contents.updateDay, contents.updateMilliseconds);
        put<uint8_t>(out, 4);
        put<uint64_t>(out, 0x32, 0, 0x64, 0, 0x200, 0, 0xFFFFFFFF, 0);
    } else {
        put<uint32_t>(out, 0, contents.places.size(), contents.updateDay, contents.updateMilliseconds, objectsAddress);
        put<uint8_t>(out, 4);
        put<uint64_t>(out, 0x32, 0x64, 0x200, 0xFFFFFFFF);
    }
    return out;
}

// Keeps a reference to `contents`, which must outlive this object. The object map is made once,
// here.
PagedSections::PagedSections(const FileContents& contents)
    : m_contents(contents), m_map(makeObjectMap(contents.places, 0)) {}

ByteSpan PagedSections::at(Section section, size_t address) {
    // The sections made on request share m_small, so each of them overwrites the one before. Only
    // the preview depends on `address`.
    switch (section) {
    case Section::Handles: return m_map;
    case Section::Preview: return m_small = makePreview(m_contents.preview, address);
    case Section::ObjFreeSpace: return m_small = makeObjFreeSpace(m_contents, 0);
    case Section::RevHistory: return m_small = {0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0};
    default: return m_contents.sections[section];
    }
}

std::string damagedPages(size_t count, std::string_view section) {
    return "Damaged pages in " + std::string(section) + ": " + std::to_string(count) + ".";
}

std::string lostMaps(const Damage& reason) {
    return std::string("The sections had to be searched for: ") + reason.what() + ".";
}

} // namespace dwg
