#pragma once

#include "core/measure/outline_sides.h"

/// What sides bound, in whatever order they were picked.
struct WfPickedOutline {
    /// Nothing where all lies in one point.
    std::optional<WfPolygon2d> polygon;
    /// False where they may go round in several ways that bound different areas, or in none that doesn't cross itself.
    bool isCertain = true;
    /// Whether the last one has closed it. It may have gaps, but none in which a side seems to be missing yet.
    bool isClosed = false;
};

/// The way round is found from where the sides meet, or nearly do. The order in which they are given decides between
/// those that are as good.
WfPickedOutline outlineOfPicked(const std::vector<WfOutlineSide>& sides);
