#pragma once

#include "kit/gs/paint/projection.h"

namespace gs {

/// Cuts paths into straight pieces on the device, as finely as this zoom needs. Outside of the window it takes short
/// cuts that stay outside, so the work is bounded at any zoom.
class Flattener {
public:
    Flattener(const Projection& projection, const OdGeExtents2d& window)
        : m_projection(projection), m_window{window.center(), window.diagonal() / 2} {}

    void addPath(const PathView& path, std::vector<OdGePoint2d>& points) const;
    void addRings(const Batch& batch, Range loops, OdGiRings& rings) const;
    /// Also tells for each point how far along the path it lies, in the path's own units.
    void addMeasuredPath(const PathView& path, std::vector<OdGePoint2d>& points, std::vector<double>& distances) const;

private:
    using Arc2d = OdGiArcSegment<OdGePoint2d, OdGeVector2d>;
    using Arc3d = OdGiArcSegment<OdGePoint3d, OdGeVector3d>;

    /// `reach` gets each point but the first, with the part of the way that lies behind it.
    template <class Reach> void follow(const Arc2d& arc, double from, double to, Reach& reach) const;
    template <class Reach> void follow(const Arc3d& arc, Reach reach) const;
    void addMeasured(const Arc3d& arc, int splits, std::vector<OdGePoint2d>& points,
                     std::vector<double>& distances) const;

    const Projection& m_projection;
    ScreenBox m_window;
};

} // namespace gs
