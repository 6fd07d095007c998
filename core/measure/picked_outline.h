#pragma once

#include "core/quantity/model/polygon2d.h"

struct WfOutlineSide {
    WfCurveList curves; ///< At least one.
    bool isPicked;
    double shortest;                         ///< What is shorter is no curve.
    std::optional<OdGePoint3d> clicked = {}; ///< Where it was picked.
};

/// What sides bound, in whatever order they were picked.
struct WfPickedOutline {
    /// Nothing where all lies in one point.
    std::optional<WfPolygon2d> polygon;
    /// Whether the last one has closed it. It may have gaps, but none in which a side seems to be missing yet.
    bool isClosed = false;
};

/// The way round is found from where the sides meet, or nearly do. It keeps the order in which they are given where
/// that leads round corners and across doors only.
WfPickedOutline outlineOfPicked(const std::vector<WfOutlineSide>& sides);
