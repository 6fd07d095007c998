#pragma once

#include "kit/ge/point.h"
#include "tests/support/near.h"

/// A place as far from the origin as surveyed drawings lie.
inline constexpr OdGePoint3d kSite(1e7 + 0.1, -2e7 + 0.3, 0);

inline constexpr OdGeVector3d kX = OdGeVector3d::kXAxis, kY = OdGeVector3d::kYAxis, kZ = OdGeVector3d::kZAxis;
