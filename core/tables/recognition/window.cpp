#include "core/tables/recognition/window.h"

#include "core/tables/recognition/geometry.h"

#include <optional>

namespace {

OdGePoint2d turned(const OdGePoint2d& point) {
    return {-point.y, point.x};
}

/// Its left end first.
std::optional<std::pair<OdGePoint2d, OdGePoint2d>> levelStroke(const WfTableLine& line) {
    constexpr double kMostSlope = 0.05;
    const OdGeVector2d way = line.p2 - line.p1;
    if (std::abs(way.y) > kMostSlope * std::abs(way.x))
        return std::nullopt;
    return way.x >= 0 ? std::pair(line.p1, line.p2) : std::pair(line.p2, line.p1);
}

double lastColumnLine(const WfTableLines& lines, const OdGeExtents2d& window) {
    double last = -HUGE_VAL;
    for (const WfTableLine& line : lines) {
        const double x = std::max(line.p1.x, line.p2.x);
        if (x > last && levelStroke({turned(line.p1), turned(line.p2)}) && boxOf(line).intersects(window) &&
            x <= window.maxPoint().x)
            last = x;
    }
    return last;
}

/// Where the window cuts the cells at its right side, it grows to where two of their lines end, and gets a border
/// there. A border right on the edge may not have been picked.
void keepRightCells(WfTableLines& lines, OdGeExtents2d& window) {
    const double edge = window.maxPoint().x, last = lastColumnLine(lines, window), furthest = edge + (edge - last);
    const double same = widthOf(window) / 2000;
    if (!std::isfinite(last) || edge - last <= same)
        return;
    std::vector<OdGePoint2d> ends;
    for (const WfTableLine& line : lines) {
        const auto stroke = levelStroke(line);
        if (stroke && stroke->first.x <= last + same && stroke->second.x >= edge - same &&
            stroke->second.x <= furthest && boxOf(line).intersects(window))
            ends.push_back(stroke->second);
    }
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
    window.addPoint({border, window.minPoint().y});
}

/// False when nothing is left of it. `side` is 1 when the corners run to the left, else -1.
bool clip(WfTableLine& line, const WfTableWindow& window, int side) {
    const OdGePoint2d start = line.p1;
    const OdGeVector2d way = line.p2 - start;
    double from = 0, to = 1;
    for (size_t i = 0; i < window.size(); ++i) {
        const OdGeVector2d inwards = (window[(i + 1) % window.size()] - window[i]).perpVector() * side;
        const double distance = inwards.dotProduct(start - window[i]), change = inwards.dotProduct(way);
        if (change == 0 && distance < 0)
            return false;
        if (change > 0)
            from = std::max(from, -distance / change);
        else if (change < 0)
            to = std::min(to, -distance / change);
    }
    if (from > 0)
        line.p1 = start + way * from;
    if (to < 1)
        line.p2 = start + way * to;
    return from < to;
}

} // namespace

WfTableLines linesInWindow(WfTableLines lines, WfTableWindow window) {
    OdGeExtents2d box;
    for (const OdGePoint2d& corner : window)
        box.addPoint(corner);
    const double margin = 1e-6 * std::max(widthOf(box), heightOf(box));
    const bool isLevel = pointsNear(window[0], {window[1].x, window[3].y}, margin) ||
                         pointsNear(window[0], {window[3].x, window[1].y}, margin);
    if (isLevel) {
        box.inflate(margin);
        for (int side = 0; side < 4; ++side) {
            keepRightCells(lines, box);
            for (WfTableLine& line : lines)
                line.p1 = turned(line.p1), line.p2 = turned(line.p2);
            const OdGePoint2d corner = turned(box.minPoint());
            const OdGePoint2d opposite = turned(box.maxPoint());
            box = {corner, corner};
            box.addPoint(opposite);
        }
        const OdGePoint2d low = box.minPoint(), high = box.maxPoint();
        window = {low, {high.x, low.y}, high, {low.x, high.y}};
    }
    const int side = (window[1] - window[0]).crossProduct(window[2] - window[1]) < 0 ? -1 : 1;
    size_t kept = 0;
    for (WfTableLine line : lines) {
        if (clip(line, window, side))
            lines[kept++] = line;
    }
    lines.resize(kept);
    std::for_each(lines.begin(), lines.end(), orientLine);
    std::stable_sort(lines.begin(), lines.end(), [](const auto& a, const auto& b) { return a.p1.x < b.p1.x; });
    return lines;
}
