#pragma once

#include "core/quantity/model/polygon2d.h"

/// In drawing units: nothing shorter is measured, and curves that run so near to each other are one line.
inline constexpr double kShortestLength = 0.001;

/// What of `added` lies neither on the `known` curves nor on what comes before it in the list, seen from above. So each
/// stretch of a drawing is left once, however it is cut into entities and wherever they begin. An outline that nothing
/// covers comes back as it is; of all others come the open pieces. Where the curves have other units than the drawing,
/// as on a sheet, `shortest` is given in these.
std::vector<WfPolygon2d> newStretches(WfCurveList known, const std::vector<WfPolygon2d>& added,
                                      double shortest = kShortestLength);

/// Whether both are one closed outline, wherever they begin and whichever way they run.
bool isSameOutline(const WfPolygon2d& a, const WfPolygon2d& b, double shortest);
