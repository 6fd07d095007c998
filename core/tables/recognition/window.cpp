/*
 * Reduces lines to what a window of four corners shows. A level window may first grow on its four
 * sides to keep cells that it shows for the greater part; an askew one is used as it is. Then each
 * line is clipped, and those that were shortened are dropped if they no longer connect others. The
 * growing must come first, since clipping loses where the lines really ended.
 */
#include "core/tables/recognition/window.h"

#include "core/drawing/box_index.h"
#include "core/tables/recognition/geometry.h"

#include <optional>

namespace {

// A quarter turn to the left, (3, 1) to (-1, 3). It just swaps and negates, so four turns give
// back the same numbers without rounding.
OdGePoint2d turned(const OdGePoint2d& point) {
    return {-point.y, point.x};
}

/// Its left end first.
std::optional<std::pair<OdGePoint2d, OdGePoint2d>> levelStroke(const WfTableLine& line) {
    // A stroke 100 long may rise by 5 and still count as level.
    constexpr double kMostSlope = 0.05;
    const OdGeVector2d way = line.p2 - line.p1;
    if (std::abs(way.y) > kMostSlope * std::abs(way.x))
        return std::nullopt;
    return way.x >= 0 ? std::pair(line.p1, line.p2) : std::pair(line.p2, line.p1);
}

bool isUprightStroke(const WfTableLine& line) {
    return levelStroke({turned(line.p1), turned(line.p2)}).has_value();
}

// The rightmost upright line that meets the window and does not lie beyond its right edge; minus
// infinity if there is none, which the caller tests for.
double lastColumnLine(const WfTableLines& lines, const OdGeExtents2d& window) {
    double last = -HUGE_VAL;
    for (const WfTableLine& line : lines) {
        const double x = std::max(line.p1.x, line.p2.x);
        if (x > last && isUprightStroke(line) && boxOf(line).intersects(window) && x <= window.maxPoint().x)
            last = x;
    }
    return last;
}

/// Where the window cuts the cells at its right side, it grows to where two of their lines end, and gets a border
/// there. A border right on the edge may not have been picked.
void keepRightCells(WfTableLines& lines, OdGeExtents2d& window) {
    // The part outside may be as wide as the part shown, no wider: with the last column line at 90
    // and the edge at 100, lines may end at up to 110.
    const double edge = window.maxPoint().x, last = lastColumnLine(lines, window), furthest = edge + (edge - last);
    const double same = widthOf(window) / 2000;
    // Without a column line there is no cell to complete, and with one on the edge nothing is cut.
    if (!std::isfinite(last) || edge - last <= same)
        return;
    std::vector<OdGePoint2d> ends;
    for (const WfTableLine& line : lines) {
        const auto stroke = levelStroke(line);
        // Takes level strokes that cross the whole cut cell, from the last column line or before
        // it to the edge or beyond.
        if (stroke && stroke->first.x <= last + same && stroke->second.x >= edge - same &&
            stroke->second.x <= furthest && boxOf(line).intersects(window))
            ends.push_back(stroke->second);
    }
    // Sorted from the right, so the first match is the furthest shared end. Ends at 108, 105 and
    // 105 on different heights give 105, as the one at 108 stands alone.
    std::sort(ends.begin(), ends.end(), [](const auto& a, const auto& b) { return a.x > b.x; });
    const auto areShared = [same](const auto& a, const auto& b) { return a.x - b.x <= same && a.y != b.y; };
    const auto shared = std::adjacent_find(ends.begin(), ends.end(), areShared);
    if (shared == ends.end())
        return;
    const double border = shared->x;
    OdGeExtents2d place;
    for (const OdGePoint2d& end : ends) {
        if (isWithin(end.x, border, same))
            place.addPoint({border, end.y});
    }
    lines.push_back({place.minPoint(), place.maxPoint()});
    // The window grows in width alone, and stays as it is if the border lies just inside the edge.
    window.addPoint({border, window.minPoint().y});
}

enum class Part { None, Some, Whole };

/// How much of a stroke is left. `side` is 1 when the corners run to the left, else -1.
Part clip(WfTableLine& line, const WfTableWindow& window, int side) {
    const OdGePoint2d start = line.p1;
    const OdGeVector2d way = line.p2 - start;
    // The part kept is held as fractions of the stroke, narrowed by one window edge after another.
    // A stroke from x = 0 to 10 in a window from 2 to 8 ends with 0.2 and 0.8.
    double from = 0, to = 1;
    for (size_t i = 0; i < window.size(); ++i) {
        const OdGeVector2d inwards = (window[(i + 1) % window.size()] - window[i]).perpVector() * side;
        const double distance = inwards.dotProduct(start - window[i]), change = inwards.dotProduct(way);
        // A stroke parallel to this edge lies outside it as a whole, or is not limited by it.
        if (change == 0 && distance < 0)
            return Part::None;
        if (change > 0)
            from = std::max(from, -distance / change);
        else if (change < 0)
            to = std::min(to, -distance / change);
    }
    if (from > 0)
        line.p1 = start + way * from;
    if (to < 1)
        line.p2 = start + way * to;
    // A stroke that merely touches a corner has no length left and counts as none.
    return from >= to ? Part::None : from > 0 || to < 1 ? Part::Some : Part::Whole;
}

/// Whether a stroke runs from one of those across it to another.
bool joinsOthers(size_t stroke, const WfTableLines& lines, const WfBoxIndex& index, const std::vector<bool>& isGone,
                 double margin) {
    const bool isLevel = levelStroke(lines[stroke]).has_value();
    // Slanting strokes are kept, as this test has no measure for them.
    if (!isLevel && !isUprightStroke(lines[stroke]))
        return true;
    const OdGeExtents2d place = grown(boxOf(lines[stroke]), margin);
    OdGeExtents2d touched;
    index.forEachNear(place, [&](size_t other) {
        const OdGeExtents2d box = boxOf(lines[other]);
        const bool isAcross = isLevel ? isUprightStroke(lines[other]) : levelStroke(lines[other]).has_value();
        if (!isGone[other] && isAcross && box.intersects(place))
            touched.addPoint(box.center());
    });
    // The strokes across must lie further apart than the margin along this one. A single one gives
    // a spread of 0, and two that nearly coincide count as one.
    return touched.isValidExtents() && (isLevel ? widthOf(touched) : heightOf(touched)) > margin;
}

/// Of what the window cuts, the edge of the paper and the lines that neighbours send in are no lines of the table.
void dropLooseEnds(WfTableLines& lines, const std::vector<bool>& isCut, double margin) {
    if (std::find(isCut.begin(), isCut.end(), true) == isCut.end())
        return;
    const WfBoxIndex index(lines, [](const WfTableLine& line) { return boxOf(line); });
    std::vector<bool> isGone(lines.size());
    // Repeated until nothing changes, because a dropped stroke may have been what held another.
    // Strokes that were not cut stay in any case.
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        for (size_t i = 0; i < lines.size(); ++i) {
            if (isCut[i] && !isGone[i] && !joinsOthers(i, lines, index, isGone, margin))
                isChanged = isGone[i] = true;
        }
    }
    removeMarked(lines, isGone);
}

} // namespace

WfTableLines linesInWindow(WfTableLines lines, WfTableWindow window) {
    OdGeExtents2d box;
    for (const OdGePoint2d& corner : window)
        box.addPoint(corner);
    const double margin = 1e-6 * std::max(widthOf(box), heightOf(box));
    // The two tests cover both orders of the corners: the second corner may follow the first along
    // x or along y.
    const bool isLevel = pointsNear(window[0], {window[1].x, window[3].y}, margin) ||
                         pointsNear(window[0], {window[3].x, window[1].y}, margin);
    if (isLevel) {
        // Keeps lines that lie exactly on the window's edge from being lost to rounding.
        box.inflate(margin);
        // keepRightCells knows the right side alone, so everything is turned under it; after four
        // turns lines and box are back in place.
        for (int side = 0; side < 4; ++side) {
            keepRightCells(lines, box);
            for (WfTableLine& line : lines)
                line.p1 = turned(line.p1), line.p2 = turned(line.p2);
            const OdGePoint2d corner = turned(box.minPoint());
            const OdGePoint2d opposite = turned(box.maxPoint());
            // A turn changes which corner is the lowest, so the box is built anew from both
            // points.
            box = {corner, corner};
            box.addPoint(opposite);
        }
        const OdGePoint2d low = box.minPoint(), high = box.maxPoint();
        window = {low, {high.x, low.y}, high, {low.x, high.y}};
    }
    const int side = (window[1] - window[0]).crossProduct(window[2] - window[1]) < 0 ? -1 : 1;
    WfTableLines shown;
    std::vector<bool> isCut;
    for (WfTableLine& line : lines) {
        const Part part = clip(line, window, side);
        if (part == Part::None)
            continue;
        shown.push_back(line);
        isCut.push_back(part == Part::Some);
    }
    dropLooseEnds(shown, isCut, std::max(widthOf(box), heightOf(box)) / 500);
    // The ends are put in order before the sort, which compares p1.
    std::for_each(shown.begin(), shown.end(), orientLine);
    std::stable_sort(shown.begin(), shown.end(), [](const auto& a, const auto& b) { return a.p1.x < b.p1.x; });
    return shown;
}
