#pragma once

#include "core/quantity/model/polygon2d.h"

struct WfOutlineSide {
    WfCurveList curves; ///< At least one.
    bool isPicked;
    double shortest;                         ///< What is shorter is no curve.
    std::optional<OdGePoint3d> clicked = {}; ///< Where it was picked.
};

/// What the sides bound that go on one from the other and from the last to the first. Each begins at the end with that
/// number, see WfWayRound. Lines of a drawing run on beyond the corner where the next side meets them: from there the
/// outline would go to their end and back, so they are cut there. Others end before a corner that they make, and go on
/// to it. Nothing where all lies in one point.
std::optional<WfPolygon2d> outlineBetweenCorners(const std::vector<WfOutlineSide>& sides,
                                                 const std::vector<size_t>& beginnings);
