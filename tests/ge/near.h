#pragma once

#include "kit/ge/point.h"

#include <gtest/gtest.h>

/// A place as far from the origin as surveyed drawings lie.
inline constexpr OdGePoint3d kSite(1e7 + 0.1, -2e7 + 0.3, 0);

template <class Point> testing::AssertionResult near(const Point& a, const Point& b, double tolerance = 1e-9) {
    if (a.isEqualTo(b, tolerance))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ") is " << (a - b).length() << " from (" << b.x
                                       << ", " << b.y << ")";
}
