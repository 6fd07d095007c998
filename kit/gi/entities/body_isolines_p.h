#pragma once

#include "kit/db/records/shapes.h"
#include "kit/gi/entities/body_shape_p.h"

/// Of a ModelerData::Wire. The round ones are given by three of their points.
enum WireType : uint8_t { kLineWire = 1, kCircleWire, kArcWire };

/// Lines along a round face, which nothing else would show from the side; none for others. DWG files may hold them, and
/// all other bodies get them here. `count` is their number around a whole cylinder.
std::vector<ModelerData::Wire> isolinesOf(const BodyShape& shape, const BodyShape::Face& face, int count);
