#pragma once

#include "kit/base/span.h"
#include "kit/ge/extents.h"

#include <optional>

/// Cuts convex polygons out of what rings enclose by the even-odd rule. The rings that come out have no edges but its
/// border, however the polygons overlap each other and the rings.
class OdRingCutter {
public:
    struct Ring {
        OdGePoint2dArray points;
        OdGeExtents2d box;
        std::optional<size_t> original; ///< Its place among those that were given, unless it is a new one.
    };

    explicit OdRingCutter(std::vector<OdGePoint2dArray> rings);
    /// Leaves the rings as they are when the polygon isn't convex.
    void cutOut(OdSpan<const OdGePoint2d> convex);

    std::vector<Ring> takeRings();

private:
    class Knife;
    class Weaver;
    bool isInside(const OdGePoint2d& point) const;

    std::vector<Ring> m_rings;
    double m_reach = 0; ///< The largest coordinate.
    size_t m_cuts = 0, m_work = 0;
};
