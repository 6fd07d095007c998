#pragma once

#include "kit/ge/point.h"

#include <optional>

/// What `rings` enclose by the even-odd rule, however they cross each other and themselves. Nothing for a scribble that
/// would take unreasonably long.
std::optional<double> odFilledArea(const std::vector<OdGePoint2dArray>& rings);
/// What a polygon that crosses itself goes round more than once, or the other way. Infinite for such a scribble.
double odMiscountedArea(OdGePoint2dArray polygon);

/// Takes what lies in any of `cuts` away from what `rings` enclose by the even-odd rule. Only rings near a cut that
/// crosses one change: they become empty, and new ones are appended. What would take unreasonably long stays whole.
void odCutOut(std::vector<OdGePoint2dArray>& rings, std::vector<OdGePoint2dArray> cuts);
