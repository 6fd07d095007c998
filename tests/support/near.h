#pragma once

#include <gtest/gtest.h>

/// For points and vectors, of two or three dimensions.
template <class Point> testing::AssertionResult isNear(const Point& a, const Point& b, double tolerance = 1e-9) {
    const double distance = (a - b).length();
    if (distance <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "(" << a.x << ", " << a.y << ") is " << distance << " from (" << b.x << ", "
                                       << b.y << ")";
}
