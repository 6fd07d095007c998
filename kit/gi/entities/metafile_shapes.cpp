/*
 * Cuts lines and polygons to a box, splits lines into dashes and turns ellipses into points. The
 * functions share no state, and each returns new points. Both clipping functions hand back their
 * input if it lies within the box. Otherwise a line may fall into several pieces, while a polygon
 * stays a single loop.
 */
#include "kit/gi/entities/metafile_shapes_p.h"

#include "kit/ge/angle.h"

#include <functional>

namespace {

/// The part of the way from `a` to `b` within the box, as fractions; empty when the first is not below the second.
std::pair<double, double> partWithin(const OdGePoint2d& a, const OdGePoint2d& b, const OdGeExtents2d& box) {
    double from = 0, to = 1;
    // Narrows the fractions by one axis. From x = 0 to 10 with a box from 2 to 6, they become 0.2
    // and 0.6.
    const auto cut = [&](double start, double way, double low, double high) {
        if (way == 0) {
            // A segment along this axis' borders can't be divided by its way. If it lies outside,
            // -1 keeps the result empty, since later cuts only lower `to`.
            if (start < low || start > high)
                to = -1;
            return;
        }
        const auto [enter, leave] = std::minmax({(low - start) / way, (high - start) / way});
        from = std::max(from, enter);
        to = std::min(to, leave);
    };
    cut(a.x, b.x - a.x, box.minPoint().x, box.maxPoint().x);
    cut(a.y, b.y - a.y, box.minPoint().y, box.maxPoint().y);
    return {from, to};
}

bool liesWithin(const OdGePoint2dArray& points, const OdGeExtents2d& box) {
    return std::all_of(points.begin(), points.end(), [&](const OdGePoint2d& point) { return box.contains(point); });
}

} // namespace

std::vector<OdGePoint2dArray> lineWithin(OdGePoint2dArray line, const OdGeExtents2d& box) {
    if (liesWithin(line, box))
        return {std::move(line)};
    std::vector<OdGePoint2dArray> pieces;
    bool continues = false;
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        const auto [from, to] = partWithin(line[i], line[i + 1], box);
        if (from < to) {
            // A new piece begins after a gap or where the segment enters the box. Otherwise the
            // last point is already there.
            if (!continues || from > 0)
                pieces.push_back({odLerp(line[i], line[i + 1], from)});
            pieces.back().push_back(odLerp(line[i], line[i + 1], to));
        }
        // The exact comparison works because `to` starts as 1 and changes only if a border cuts
        // the segment.
        continues = from < to && to == 1;
    }
    return pieces;
}

OdGePoint2dArray polygonWithin(OdGePoint2dArray polygon, const OdGeExtents2d& box) {
    if (liesWithin(polygon, box))
        return polygon;
    // What is above 0 lies on the inner side of one border.
    const std::function<double(const OdGePoint2d&)> depths[] = {
        [&](const OdGePoint2d& point) { return point.x - box.minPoint().x; },
        [&](const OdGePoint2d& point) { return box.maxPoint().x - point.x; },
        [&](const OdGePoint2d& point) { return point.y - box.minPoint().y; },
        [&](const OdGePoint2d& point) { return box.maxPoint().y - point.y; }};
    // Each border cuts what the one before it left.
    for (const auto& depth : depths) {
        OdGePoint2dArray kept;
        for (size_t i = 0; i < polygon.size(); ++i) {
            const OdGePoint2d &point = polygon[i], &next = polygon[(i + 1) % polygon.size()];
            const double here = depth(point), there = depth(next);
            if (here >= 0)
                kept.push_back(point);
            // The depths have different signs, so the divisor isn't 0. Depths of 3 and -1 put the
            // crossing at 3/4 of the way.
            if ((here < 0) != (there < 0))
                kept.push_back(odLerp(point, next, here / (here - there)));
        }
        polygon = std::move(kept);
    }
    return polygon;
}

std::vector<OdGePoint2dArray> dashesOf(const OdGePoint2dArray& line, OdSpan<const double> lengths) {
    constexpr size_t kMostDashes = 10'000;
    if (lengths.empty())
        return {line};
    std::vector<OdGePoint2dArray> dashes{{line.front()}};
    size_t index = 0;
    double left = lengths[0];
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        const double length = line[i].distanceTo(line[i + 1]);
        double at = 0;
        // `left` and `index` live on from segment to segment, so the pattern runs around corners.
        // Even indexes are dashes, odd ones gaps: {3, 3} on a length of 10 draws 0 to 3 and 6 to
        // 9.
        for (; length - at > left && dashes.size() < kMostDashes; left = lengths[index]) {
            at += left;
            const OdGePoint2d end = odLerp(line[i], line[i + 1], at / length);
            if (index % 2 == 0)
                dashes.back().push_back(end);
            else
                dashes.push_back({end});
            index = (index + 1) % lengths.size();
        }
        left -= length - at;
        if (index % 2 == 0)
            dashes.back().push_back(line[i + 1]);
    }
    return dashes;
}

OdGePoint2dArray ellipseIn(const OdGeExtents2d& box, double startAngle, double sweep) {
    const OdGePoint2d center = box.center();
    const OdGeVector2d half = box.diagonal() / 2;
    // Steps are at most 2 degrees, and the 1 avoids dividing by zero when there is no sweep.
    const int steps = 1 + int(std::abs(sweep) / Od2PI * 180);
    OdGePoint2dArray points;
    for (int step = 0; step <= steps; ++step) {
        const OdGeVector2d spoke = OdGeVector2d::fromAngle(startAngle + sweep * step / steps);
        points.push_back(center + OdGeVector2d(spoke.x * half.x, spoke.y * half.y));
    }
    return points;
}
