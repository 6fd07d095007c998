#pragma once

#include "kit/dwg/codec/streams.h"
#include "kit/dwg/container/container.h"

// Around every object stand its size and a checksum; inside, its type and handle come first.

namespace dwg {

struct ObjectFrame {
    InStreams streams; ///< behind the handle; not yet split in R13 and R14, which tell the place later
    size_t start;      ///< the bit that sizes in the object count from
    uint16_t type;
    uint64_t handle;
    bool intact; ///< the checksum is right
};

/// Throws Damage.
ObjectFrame openObject(ByteSpan section, uint64_t offset, DwgVersion version);

/// Finds objects without the map, by their checksums.
ObjectPlaces searchObjects(ByteSpan section, DwgVersion version);

/// Starts an object in empty streams, and returns what closeObject() needs.
size_t beginObject(OutStreams& streams, uint16_t type, uint64_t handle, DwgVersion version);
/// To be called behind the extended data and the picture, where files up to R14 have the size.
void beginFields(OutStreams& streams, size_t& begun, DwgVersion version);
/// Joins the streams and appends the object to `out`.
void closeObject(OutStreams& streams, size_t begun, DwgVersion version, Bytes& out);

} // namespace dwg
