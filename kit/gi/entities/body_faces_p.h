#pragma once

#include "kit/gi/entities/stored_body_p.h"

/// A piece of a face, flat or nearly so; loops after the first are holes.
struct BodyFace {
    const BodyRecord* record;
    std::vector<OdGiPath> loops;
};

/// What a stored body looks like from outside. Nothing if it has a face that can't be made, such as a free one that
/// isn't bounded by three or four sides: half a body would mislead.
std::vector<BodyFace> facesOf(const StoredBody& body);
