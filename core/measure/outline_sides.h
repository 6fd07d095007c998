#pragma once

#include "core/quantity/model/polygon2d.h"

/// The bulge of a line segment or a circular arc as it is seen from above.
double planBulge(const OdGeCurve3d& curve);

struct WfOutlineSide {
    WfCurveList curves;
    bool isPicked;
    double shortest; ///< What is shorter is no curve.
};

/// The curves of an outline's sides, which go on one from the other and from the last to the first. Lines of a drawing
/// run on beyond the corner where the next side meets them: from there the outline would go to their end and back, so
/// they are cut there.
WfCurveList curvesBetweenCorners(std::vector<WfOutlineSide> sides);
