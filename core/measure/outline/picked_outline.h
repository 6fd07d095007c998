#pragma once

#include "core/quantity/model/polygon2d.h"

#include <functional>

/// The lines and arcs that may lead from one point to another, as on an open side: see followLine().
using WfLineGuide = std::function<WfCurveList(const OdGePoint3d&, const OdGePoint3d&)>;

struct WfOutlineSide {
    WfCurveList curves; ///< At least one.
    bool isPicked;
    double shortest;                         ///< What is shorter is no curve.
    std::optional<OdGePoint3d> clicked = {}; ///< Where it was picked.
    bool isDrawnOn = false;                  ///< It goes on by clicks on corners.
};

/// What sides bound, in whatever order they were picked: several outlines where nobody would go round all sides at
/// once, none where all lies in one point. `open` grows by what is left open, without end if a side is missing.
std::vector<WfPolygon2d> outlinesOfPicked(const std::vector<WfOutlineSide>& sides, double* open = nullptr,
                                          const WfLineGuide& follow = {});

/// Whoever picks the sides in order expects the last one to close an outline at its start, even if he has left out a
/// door.
bool isClosedByLast(const std::vector<WfOutlineSide>& sides);
