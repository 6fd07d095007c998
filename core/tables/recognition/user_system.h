#pragma once

#include "kit/ge/matrix.h"

#include <optional>

class OdDbDatabase;

/// From the world to the user coordinate system of the space that is shown; nothing when its axes run like those of the
/// world, or span no plane.
std::optional<OdGeMatrix3d> worldToUserSystem(const OdDbDatabase& database);
