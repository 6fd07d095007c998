#pragma once

#include "kit/ge/line_seg.h"

#include <QString>

/// A horizontal or vertical dimension between two points.
struct WfLinearDimensionData {
    OdGePoint3d p1, p2, linePoint;
    double size = 0; ///< Of text and ticks.
    bool horizontal = true;

    double length() const { return std::abs(horizontal ? p2.x - p1.x : p2.y - p1.y); }
    /// Turns to the side that `linePoint` was pulled to, beyond a corner the one that it was pulled further to; where
    /// that says nothing, `previous` holds. Level points are always measured level, upright ones upright.
    void updateOrientation(bool first, bool previous);
    /// The dimension line, two extension lines, two ticks.
    std::vector<OdGeLineSeg3d> buildGeometry() const;
    /// The whole number of real units, and where it starts when each character is `size` times `widthFactor` wide.
    QString measurementText(double factor, OdGePoint3d& position, OdGeVector3d& direction,
                            double widthFactor = 1) const;

    bool operator==(const WfLinearDimensionData& other) const;
};
