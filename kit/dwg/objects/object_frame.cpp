/*
 * Reads and writes the frame around each object: size, type and handle in front and a checksum
 * behind. openObject() finds where the handles start and splits the streams, and searchObjects()
 * tries it at each byte that looks like a start. Writing takes beginObject(), beginFields() and
 * closeObject() in this order, with the place of the size handed along.
 */
#include "kit/dwg/objects/object_frame.h"

#include "kit/dwg/codec/checksums.h"
#include "kit/dwg/container/object_map.h"

namespace dwg {
namespace {

bool hasSizeInFront(DwgVersion version) {
    return version >= vR2000 && version <= vR2007;
}

/// A quick look, without exceptions, that rules out nearly all places where no object starts.
bool mayStartObject(ByteSpan section, size_t offset, DwgVersion version) {
    constexpr size_t kShortest = 4, kHighestType = 2000;
    const ByteSpan rest = section.subspan(offset);
    // The top bit of a size word announces another word, so a size of more than two words is
    // refused before it is decoded.
    if (rest.size() < kShortest + 6 || (rest[1] & 0x80 && rest[3] & 0x80))
        return false;
    BitReader in(rest);
    const uint64_t size = in.ms();
    uint64_t handleBits = 0;
    if (version >= vR2010) {
        const uint8_t* next = &rest[in.position() / 8];
        if (next[0] & next[1] & next[2] & next[3] & 0x80)
            return false;
        handleBits = in.mc();
    }
    if (size < kShortest || size + 2 > in.left() / 8 || handleBits > 8 * size)
        return false;
    const uint16_t type = version >= vR2010 ? in.ot() : in.bs();
    if (type == 0 || type > kHighestType || (hasSizeInFront(version) && in.rl() > 8 * size))
        return false;
    const uint8_t handleSize = in.rc(); // with code 0
    return handleSize >= 1 && handleSize <= 8 && in.rc() != 0;
}

} // namespace

ObjectFrame openObject(ByteSpan section, uint64_t offset, DwgVersion version) {
    if (offset >= section.size())
        throw Damage("it lies outside of the file");
    BitReader in(section, 8 * offset, 8 * section.size());
    const uint64_t size = in.ms();
    const uint64_t handleBits = version >= vR2010 ? in.mc() : 0;
    in.need(size + 2);
    const size_t start = in.position();
    const size_t end = start / 8 + size;
    in.setEnd(8 * end);

    const uint16_t type = version >= vR2010 ? in.ot() : in.bs();
    // At offset 100, with a two-byte size of 50 and one byte that gives 40 handle bits, start is
    // at byte 103, end is byte 153, and the handles begin at bit 1224 - 40 = 1184.
    const size_t handlesStart = hasSizeInFront(version) ? start + in.rl() : 8 * end - handleBits;
    const uint64_t handle = in.h().value;
    // The checksum covers the size in front too and lies behind the counted bytes. A mismatch
    // doesn't throw; the caller has to look at `intact`.
    const bool intact = crc16({&section[offset], end - offset}) == load<uint16_t>(&section[end]);
    ObjectFrame frame{{in, {}, {}}, start, type, handle, intact};
    if (version >= vR2000)
        frame.streams.split(handlesStart, version >= vR2007);
    return frame;
}

ObjectPlaces searchObjects(ByteSpan section, DwgVersion version) {
    ObjectPlaces places;
    // Made-up data could have us sum the whole section again at every byte.
    uint64_t budget = 64 * uint64_t(section.size());
    for (size_t offset = 0; offset < section.size(); ++offset) {
        if (!mayStartObject(section, offset, version))
            continue;
        const uint64_t size = BitReader(section.subspan(offset)).ms();
        // Only this candidate is passed over; smaller ones may still fit into what is left.
        if (size > budget)
            continue;
        budget -= size;
        try {
            const ObjectFrame frame = openObject(section, offset, version);
            if (!frame.intact)
                continue;
            places.push_back({frame.handle, offset});
            // The loop adds one more, which together skips the two bytes of the checksum: start
            // byte 103 and size 50 go on at 155.
            offset = frame.start / 8 + size + 1;
        } catch (const Damage&) {
            // no object after all
        }
    }
    sortPlaces(places);
    return places;
}

// From 2000 to 2007 the returned bit position is that of a placeholder, which closeObject() fills
// in. Up to R14 there is none yet, and beginFields() must replace the position with its own.
size_t beginObject(OutStreams& streams, uint16_t type, uint64_t handle, DwgVersion version) {
    BitWriter& data = streams.data;
    version >= vR2010 ? data.ot(type) : data.bs(type);
    const size_t sizePlace = data.position();
    if (hasSizeInFront(version))
        data.rl(0);
    data.h(0, handle);
    return sizePlace;
}

void beginFields(OutStreams& streams, size_t& begun, DwgVersion version) {
    if (version > vR14)
        return;
    begun = streams.data.position();
    streams.data.rl(0);
}

void closeObject(OutStreams& streams, size_t sizePlace, DwgVersion version, Bytes& out) {
    BitWriter& data = streams.data;
    // The strings must be in before handlesStart is taken, as they lie in front of the handles.
    if (version >= vR2007)
        appendStrings(data, streams.strings);
    const size_t handlesStart = data.position();
    if (version <= vR2007)
        data.patchRl(sizePlace, uint32_t(handlesStart));
    data.append(streams.handles);

    const size_t start = out.size();
    putMs(out, data.bytes().size());
    // Padding in the last byte counts as handle bits, because openObject() measures back from the
    // end of the bytes: 20 bytes with handles from bit 130 give 30.
    if (version >= vR2010)
        putMc(out, 8 * data.bytes().size() - handlesStart);
    append(out, data.bytes());
    put<uint16_t>(out, crc16(ByteSpan(out).subspan(start)));
    streams.clear();
}

} // namespace dwg
