#pragma once

#include "kit/dwg/container/container.h"

namespace dwg {

struct ObjectMap {
    ObjectPlaces places; ///< by ascending handle, each handle once
    bool intact = false;
};

/// Takes the parts of the map whose checksums are right.
ObjectMap readObjectMap(ByteSpan section);

/// `base` is added to every offset.
Bytes makeObjectMap(const ObjectPlaces& places, uint64_t base);

/// Orders by handle; of several places of one handle, the last one given stays.
void sortPlaces(ObjectPlaces& places);

} // namespace dwg
