// R13 to 2000: the sections follow each other, and the file header says where.

#include "kit/dwg/codec/checksums.h"
#include "kit/dwg/container/container_p.h"
#include "kit/dwg/container/object_map.h"
#include "kit/dwg/container/section_frame.h"

namespace dwg {
namespace {

constexpr Sentinel kFileHeaderEnd = {0x95, 0xA0, 0x4E, 0x28, 0x99, 0x82, 0x1A, 0xE5,
                                     0x5E, 0x41, 0xE0, 0x5F, 0x9D, 0x3A, 0x4D, 0x00};
constexpr Sentinel kSecondHeader = {0xD4, 0x7B, 0x21, 0xCE, 0x28, 0x93, 0x9F, 0xBF,
                                    0x53, 0x24, 0x40, 0x09, 0x12, 0x3C, 0xAA, 0x01};

/// By the number of their record.
constexpr std::array kRecords = {Section::Header,       Section::Classes,  Section::Handles,
                                 Section::ObjFreeSpace, Section::Template, Section::AuxHeader};
// makeFileHeader appends the records without seeking to this place, so makeFileStart has to give
// exactly 0x15 bytes.
constexpr size_t kRecordsPlace = 0x15;
constexpr size_t kPaddingBeforeObjects = 0x200;

struct Extent {
    size_t address = 0;
    size_t size = 0;
};

/// The last section came with 2000.
uint8_t recordCount(const FileStart& start) {
    // Before 2000 the comparison counts as 1 and leaves 5 of 6 records. AuxHeader therefore has to
    // stay the last entry of kRecords.
    return uint8_t(kRecords.size() - (start.version < vR2000));
}

void readRecords(ByteSpan file, OpenFile& open) {
    ByteReader in(file, kRecordsPlace);
    // At most 16 records are read, so that a damaged count does not run on through the file. The
    // checksum below covers just what was read, from the first byte of the file on.
    for (uint32_t count = std::min(in.u32(), 16u); count > 0; --count) {
        const uint8_t number = in.u8();
        const uint32_t address = in.u32();
        const uint32_t size = in.u32();
        if (number < kRecords.size())
            open.sections[kRecords[number]] = file.subspan(address, size);
    }
    const uint16_t crc = crc16(file.subspan(0, in.position()));
    if (in.u16() != crc)
        open.damage.push_back("The file header has a wrong checksum.");
}

Bytes makeSecondHeader(const FileContents& contents, ByteSpan start, const PerSection<Extent>& extents,
                       size_t address) {
    BitWriter body;
    body.bl(uint32_t(address));
    body.raw(start.subspan(0, 13));
    body.bs(load<uint16_t>(&start[0x11]));
    body.rs(contents.start.codePage);
    body.bl(recordCount(contents.start));
    for (uint8_t number = 0; number < recordCount(contents.start); ++number) {
        body.rc(number);
        body.bl(uint32_t(extents[kRecords[number]].address));
        body.bl(uint32_t(extents[kRecords[number]].size));
    }
    body.bs(uint16_t(contents.rootHandles.size()));
    for (uint8_t number = 0; number < contents.rootHandles.size(); ++number) {
        const uint64_t handle = contents.rootHandles[number];
        // A handle for which sizeOf gives 0 still gets one byte. The bytes go out from the
        // highest: with size 2, 0x1A2 becomes 0x01, 0xA2.
        unsigned size = std::max(BitWriter::sizeOf(handle), 1u);
        body.rc(uint8_t(size));
        body.rc(number);
        while (size--)
            body.rc(uint8_t(handle >> 8 * size));
    }

    const size_t endSize = contents.start.version > vR13 ? 8 : 0;
    Bytes out(kSecondHeader.begin(), kSecondHeader.end());
    // The size counts itself, the body, the checksum and the closing bytes, but neither sentinel.
    // The checksum covers size and body, so it has to be taken before `out` grows by endSize.
    put<uint32_t>(out, 4 + body.bytes().size() + 2 + endSize);
    append(out, body.bytes());
    put<uint16_t>(out, crc16(ByteSpan(out).subspan(kSecondHeader.size())));
    out.resize(out.size() + endSize);
    append(out, inverted(kSecondHeader));
    return out;
}

Bytes makeFileHeader(Bytes out, const PerSection<Extent>& extents, uint8_t records) {
    put<uint32_t>(out, records);
    for (uint8_t number = 0; number < records; ++number) {
        put<uint8_t>(out, number);
        put<uint32_t>(out, extents[kRecords[number]].address, extents[kRecords[number]].size);
    }
    put<uint16_t>(out, crc16(out));
    append(out, kFileHeaderEnd);
    return out;
}

} // namespace

void openFlat(ByteSpan file, OpenFile& open) {
    // No record names the objects. The whole file stands for them, because writeFlat has
    // makeObjectMap add the address of the section to the offsets, which makes them count from the
    // start of the file.
    open.sections[Section::Objects] = file;
    readRecords(file, open);
    findFramedSections(file, open);
}

// Places the pieces first and sends them last, since the header at the front needs the extents of
// those behind it. `pieces` holds only views: what is made here, such as the map or the padding,
// has to stay alive in a named variable until the sink has had it.
void writeFlat(const FileContents& contents, const Sink& sink) {
    std::vector<ByteSpan> pieces;
    PerSection<Extent> extents{};
    const uint8_t records = recordCount(contents.start);
    // The first piece lies behind the file header: with six records at 21 + 4 + 54 + 2 + 16 = 97,
    // with five at 88.
    size_t address = kRecordsPlace + 4 + 9 * records + 2 + kFileHeaderEnd.size();
    const auto add = [&](ByteSpan piece) {
        pieces.push_back(piece);
        address += piece.size();
        return Extent{address - piece.size(), piece.size()};
    };
    const auto addSection = [&](Section section) { extents[section] = add(contents.sections[section]); };

    if (contents.start.version >= vR2000)
        addSection(Section::AuxHeader);
    const Bytes start = makeFileStart(contents.start, address);
    const Bytes preview = makePreview(contents.preview, address);
    add(preview);
    addSection(Section::Header);
    addSection(Section::Classes);
    const Bytes padding(kPaddingBeforeObjects);
    add(padding);
    addSection(Section::Objects);
    const Bytes map = makeObjectMap(contents.places, extents[Section::Objects].address);
    extents[Section::Handles] = add(map);
    const Bytes freeSpace = makeObjFreeSpace(contents, extents[Section::Objects].address);
    extents[Section::ObjFreeSpace] = add(freeSpace);
    // `address` is still the place of the second header itself here, which goes into its body; add
    // moves it on afterwards.
    const Bytes secondHeader = makeSecondHeader(contents, start, extents, address);
    add(secondHeader);
    addSection(Section::Template);

    sink(makeFileHeader(start, extents, records));
    for (ByteSpan piece : pieces)
        sink(piece);
}

} // namespace dwg
