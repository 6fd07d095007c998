#pragma once

#include "kit/ge/matrix.h"

#include <optional>

class OdDbDatabase;

/// From the world to the user coordinate system of the space that is shown; nothing when the two are the same, or the
/// system's axes don't span a plane.
std::optional<OdGeMatrix3d> worldToUserSystem(const OdDbDatabase& database);

/// Recognition looks for level and upright lines. What it doesn't find in the world may lie along the user's axes.
/// `identify` takes the map to the plane to look in, and answers whether it has found something.
template <class Identify> bool identifyInWorldOrUserSystem(const OdDbDatabase& database, Identify identify) {
    if (identify(OdGeMatrix3d()))
        return true;
    const std::optional<OdGeMatrix3d> toUser = worldToUserSystem(database);
    return toUser && identify(*toUser);
}
