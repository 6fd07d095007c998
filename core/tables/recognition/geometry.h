#pragma once

// The comparisons that the stages share. All tolerances are differences of coordinates.

#include "core/tables/recognition/records.h"

#include <algorithm>

/// What two numbers that were meant to be one may differ by.
inline constexpr double kTableSame = 1e-6;
/// How far a stroke may rise over its length and still count as level: half a degree.
inline constexpr double kTableSlope = 0.0087;

inline bool isWithin(double a, double b, double tolerance) {
    return std::abs(a - b) <= tolerance;
}

inline double widthOf(const OdGeExtents2d& rect) {
    return rect.diagonal().x;
}
inline double heightOf(const OdGeExtents2d& rect) {
    return rect.diagonal().y;
}
inline double areaOf(const OdGeExtents2d& rect) {
    return widthOf(rect) * heightOf(rect);
}

/// By size; 0 without any.
double middleOne(std::vector<double> sizes);

/// Of [a, b] and [c, d]: below 0 when the second lies beyond the first, 0 when it lies before it.
double overlapLength(double a, double b, double c, double d);
/// Whether [c, d] lies in [a, b] and is shorter.
bool intervalProperlyInside(double a, double b, double c, double d, double tolerance);
bool intervalsOverlap(double start, double end, double a, double b, double tolerance);

bool rectsTouch(const OdGeExtents2d& a, const OdGeExtents2d& b, double margin);
/// 0 on an axis on which they lie apart.
OdGeVector2d rectIntersectionSize(const OdGeExtents2d& a, const OdGeExtents2d& b);
bool rectsShareCorner(const OdGeExtents2d& a, const OdGeExtents2d& b, double tolerance);
bool rectProperlyInside(const OdGeExtents2d& outer, const OdGeExtents2d& inner, double tolerance);
/// By a share of its size, but at least by `margin`. What has no area stays as it is.
OdGeExtents2d growRect(const OdGeExtents2d& rect, double factor, double margin);
OdGeExtents2d grown(OdGeExtents2d rect, double margin);

/// For what is written for one axis and holds for both.
WfTableLine withAxesSwapped(const WfTableLine& line);
OdGeExtents2d boxOf(const WfTableLine& line);
OdGeExtents2d boxOf(const WfTableLines& lines);
bool pointsNear(const OdGePoint2d& a, const OdGePoint2d& b, double tolerance);
bool lineEndNear(const WfTableLine& line, const OdGePoint2d& point, double tolerance);
/// `straightness` is how far an upright or level stroke may lean.
bool segmentsTouch(const WfTableLine& a, const WfTableLine& b, double straightness, double distance);
/// Turns a stroke the way that WfTableLine says.
void orientLine(WfTableLine& line);
/// The left, right, lower and upper edge, turned that way.
WfTableLines edgesOf(const OdGeExtents2d& rect);

/// The others keep their order.
template <class Item> void removeMarked(std::vector<Item>& items, const std::vector<bool>& marks) {
    size_t kept = 0;
    for (size_t i = 0; i < items.size(); ++i) {
        if (!marks[i] && kept++ != i)
            items[kept - 1] = std::move(items[i]);
    }
    items.resize(kept);
}

/// Sorts by a first key and, where neighbours differ by no more than `tolerance` in it, by a second one. "Equal within
/// a tolerance" in one comparison would be no order, and std::sort may run off the end with it.
template <class Item, class First, class Second>
void sortInRuns(std::vector<Item>& items, double tolerance, First first, Second second) {
    std::stable_sort(items.begin(), items.end(), [&](const Item& a, const Item& b) { return first(a) < first(b); });
    for (auto begin = items.begin(); begin != items.end();) {
        auto end = begin + 1;
        while (end != items.end() && first(*end) - first(*(end - 1)) <= tolerance)
            ++end;
        std::stable_sort(begin, end, [&](const Item& a, const Item& b) { return second(a) < second(b); });
        begin = end;
    }
}

/// From the top down, and from left to right what is level within a tenth.
template <class Item, class Rect> void sortForReading(std::vector<Item>& items, Rect rectOf) {
    sortInRuns(
        items, 0.1, [&](const Item& item) { return -rectOf(item).maxPoint().y; },
        [&](const Item& item) { return rectOf(item).minPoint().x; });
}
