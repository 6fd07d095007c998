#pragma once

#include "kit/ge/point.h"

#include <set>

class IqView;
class WfQuantityDetailItem;

// What the viewports of the shown sheet show of the drawing. They are named by their index in the view.

/// The one that shows something at the point; 0 or less where there is none.
int viewportUnder(const OdGePoint3d& point, const IqView& view);
/// Those in which parts of the item lie.
std::set<int> viewportsUnder(const WfQuantityDetailItem& item, const IqView& view);
/// Negative when there is none.
int largestViewport(const IqView& view);
/// Drawing units that a unit of the sheet stands for.
double reductionIn(int viewport, const IqView& view);
