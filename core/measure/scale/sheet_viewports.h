#pragma once

#include "kit/ge/point.h"

#include <set>
#include <vector>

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
/// The same in the size that most of the drawing has: a viewport may show a detail that was drawn larger, as its
/// dimensions tell. With the drawing's unit this gives the scale to measure with.
double realReductionIn(int viewport, const IqView& view);
std::vector<double> realReductionsIn(const std::vector<int>& viewports, const IqView& view);
