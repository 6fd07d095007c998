/*
 * Turns the object map into a sorted list of handles and places, and back. readObjectMap walks the
 * parts and hands those with a right checksum to readPart; sortPlaces then orders the result.
 * makeObjectMap writes parts until the entries run out, and closePart fills in size and checksum
 * once a part is complete. The differences begin at zero in each part, so one can be read without
 * the part before it.
 */
#include "kit/dwg/container/object_map.h"

#include "kit/dwg/codec/bit_reader.h"
#include "kit/dwg/codec/bit_writer.h"
#include "kit/dwg/codec/checksums.h"

// The map comes in parts of some two thousand bytes: size, entries as differences, checksum. Size and checksum are
// the only big-endian numbers of the format.

namespace dwg {
namespace {

constexpr size_t kLongestPart = 2032;
constexpr size_t kLongestEntry = 20;

void readPart(ByteSpan entries, ObjectPlaces& places) {
    BitReader in(entries);
    ObjectPlace place{0, 0};
    while (in.left()) {
        place.handle += in.mc();
        place.offset += uint64_t(in.signedMc());
        if (place.handle != 0)
            places.push_back(place);
    }
}

// The size counts its own two bytes but not the checksum. A part without entries thus has size 2,
// which ends the map for readObjectMap.
void closePart(Bytes& out, size_t start) {
    store(&out[start], __builtin_bswap16(uint16_t(out.size() - start)));
    put<uint16_t>(out, __builtin_bswap16(crc16(ByteSpan(out).subspan(start))));
}

} // namespace

ObjectMap readObjectMap(ByteSpan section) {
    ObjectMap map{{}, true};
    map.places.reserve(section.size() / 2);
    try {
        for (ByteReader in(section);;) {
            const size_t start = in.position();
            const size_t size = __builtin_bswap16(in.u16());
            if (size == 2)
                break;
            const ByteSpan entries = in.take(size - 2);
            if (crc16(section.subspan(start, size)) == __builtin_bswap16(in.u16()))
                readPart(entries, map.places);
            else
                map.intact = false;
        }
    } catch (const Damage&) {
        map.intact = false;
    }
    sortPlaces(map.places);
    return map;
}

Bytes makeObjectMap(const ObjectPlaces& places, uint64_t base) {
    Bytes out;
    out.reserve(places.size() * 3 + 16);
    for (auto next = places.begin();;) {
        const size_t start = out.size();
        // Asked before the part is filled, so that an empty part still follows the last entries.
        // Without places, it is the only one.
        const bool last = next == places.end();
        put<uint16_t>(out, 0);
        for (ObjectPlace before{0, 0}; next != places.end() && out.size() - start + kLongestEntry <= kLongestPart;) {
            const ObjectPlace place{next->handle, next->offset + base};
            // Handles have to ascend, since their difference is written without a sign; offsets
            // may go back.
            putMc(out, place.handle - before.handle);
            putSignedMc(out, int64_t(place.offset - before.offset));
            before = place;
            ++next;
        }
        closePart(out, start);
        if (last)
            return out;
    }
}

void sortPlaces(ObjectPlaces& places) {
    const auto notAscending = [](const ObjectPlace& a, const ObjectPlace& b) { return a.handle >= b.handle; };
    if (std::adjacent_find(places.begin(), places.end(), notAscending) == places.end())
        return;
    // Reversing puts the last given first, and the stable sort keeps it ahead of its equals for
    // unique to spare: 5a, 3b, 5c becomes 5c, 3b, 5a, then 3b, 5c, 5a, and 5a goes.
    std::reverse(places.begin(), places.end());
    std::stable_sort(places.begin(), places.end(), [](auto& a, auto& b) { return a.handle < b.handle; });
    places.erase(std::unique(places.begin(), places.end(), [](auto& a, auto& b) { return a.handle == b.handle; }),
                 places.end());
}

} // namespace dwg
