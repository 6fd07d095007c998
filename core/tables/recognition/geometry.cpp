/*
 * Decides whether intervals, rectangles and strokes touch, overlap or lie inside one another
 * although their coordinates differ slightly. The rectangle tests run one rule for x and y through
 * a pointer to the member. The stroke tests first sort strokes by direction, then exchange the
 * axes where a rule is written for the other one. Nothing is kept between calls.
 */
#include "core/tables/recognition/geometry.h"

namespace {

// The order counts: segmentsTouch puts the lower value first, and its last line relies on an
// upright stroke before a level one.
enum class Direction { Upright, Level, Slanted };

// Upright is tried first, so a stroke shorter than `straightness` both ways counts as upright.
Direction directionOf(const WfTableLine& line, double straightness) {
    if (isWithin(line.p1.x, line.p2.x, straightness))
        return Direction::Upright;
    return isWithin(line.p1.y, line.p2.y, straightness) ? Direction::Level : Direction::Slanted;
}

bool isBetween(double value, double a, double b, double margin = 0) {
    return value >= std::min(a, b) - margin && value <= std::max(a, b) + margin;
}

bool uprightsTouch(const WfTableLine& a, const WfTableLine& b, double distance) {
    return isWithin(a.p1.x, b.p1.x, distance) && std::max(a.p1.y, a.p2.y) >= std::min(b.p1.y, b.p2.y) - distance &&
           std::min(a.p1.y, a.p2.y) <= std::max(b.p1.y, b.p2.y) + distance;
}

/// Where the slanted stroke is as high as the level one.
bool slantedTouchesLevel(const WfTableLine& slanted, const WfTableLine& level) {
    // The slanted stroke is not level, so its rise is not 0. From (0, 0) to (4, 2) it meets the
    // height 1 at x = 1 / 2 * 4 = 2. That point must lie on both strokes, without a margin.
    const double x =
        slanted.p1.x + (level.p1.y - slanted.p1.y) / (slanted.p2.y - slanted.p1.y) * (slanted.p2.x - slanted.p1.x);
    return isBetween(x, slanted.p1.x, slanted.p2.x) && isBetween(x, level.p1.x, level.p2.x);
}

} // namespace

double middleOne(std::vector<double> sizes) {
    if (sizes.empty())
        return 0;
    // Of an even count this is the upper middle one: 3 out of 1, 2, 3 and 4.
    const auto middle = sizes.begin() + long(sizes.size() / 2);
    std::nth_element(sizes.begin(), middle, sizes.end());
    return *middle;
}

double overlapLength(double a, double b, double c, double d) {
    // For [0, 10], [12, 15] gives 10 - 12 = -2, the gap between them, and [-5, -1] gives 0.
    return c >= a || d >= a ? std::min(b, d) - std::max(a, c) : 0;
}

bool intervalProperlyInside(double a, double b, double c, double d, double tolerance) {
    // Where the starts agree, the end must fall short by more than the tolerance; otherwise it may
    // even run over by that much. In [0, 10] with a tolerance of 1, [0.5, 9.5] is not inside, but
    // [2, 10.5] is.
    if (isWithin(c, a, tolerance))
        return b - d > tolerance;
    return c > a && d - b <= tolerance;
}

bool intervalsOverlap(double start, double end, double a, double b, double tolerance) {
    // Touching is enough, except where the starts agree: then the second must reach beyond the
    // tolerance.
    if (isWithin(a, start, tolerance))
        return b > start + tolerance;
    return a < start ? b >= start - tolerance : a <= end + tolerance;
}

bool rectsTouch(const OdGeExtents2d& a, const OdGeExtents2d& b, double margin) {
    return grown(a, margin).intersects(b);
}

OdGeVector2d rectIntersectionSize(const OdGeExtents2d& a, const OdGeExtents2d& b) {
    const auto shared = [&](auto axis) {
        return std::max(0.0, std::min(a.maxPoint().*axis, b.maxPoint().*axis) -
                                 std::max(a.minPoint().*axis, b.minPoint().*axis));
    };
    return {shared(&OdGePoint2d::x), shared(&OdGePoint2d::y)};
}

// Low sides are compared with low ones and high with high, so it must be the same corner of both.
bool rectsShareCorner(const OdGeExtents2d& a, const OdGeExtents2d& b, double tolerance) {
    const auto agrees = [&](auto axis) {
        return isWithin(a.minPoint().*axis, b.minPoint().*axis, tolerance) ||
               isWithin(a.maxPoint().*axis, b.maxPoint().*axis, tolerance);
    };
    return agrees(&OdGePoint2d::x) && agrees(&OdGePoint2d::y);
}

// The inner one must be shorter on both axes, so a strip across the full width is not inside.
bool rectProperlyInside(const OdGeExtents2d& outer, const OdGeExtents2d& inner, double tolerance) {
    const auto isInside = [&](auto axis) {
        return intervalProperlyInside(outer.minPoint().*axis, outer.maxPoint().*axis, inner.minPoint().*axis,
                                      inner.maxPoint().*axis, tolerance);
    };
    return isInside(&OdGePoint2d::x) && isInside(&OdGePoint2d::y);
}

OdGeExtents2d growRect(const OdGeExtents2d& rect, double factor, double margin) {
    const OdGeVector2d size = rect.diagonal();
    if (size.x == 0 || size.y == 0)
        return rect;
    // With a factor of 0.1 and a margin of 2, a rectangle of 50 by 10 gains 5 at the left and
    // right, but 2 above and below.
    const OdGeVector2d reach(std::max(margin, factor * size.x), std::max(margin, factor * size.y));
    return {rect.minPoint() - reach, rect.maxPoint() + reach};
}

OdGeExtents2d grown(OdGeExtents2d rect, double margin) {
    rect.inflate(margin);
    return rect;
}

WfTableLine withAxesSwapped(const WfTableLine& line) {
    return {{line.p1.y, line.p1.x}, {line.p2.y, line.p2.x}};
}

OdGeExtents2d boxOf(const WfTableLine& line) {
    OdGeExtents2d box(line.p1, line.p1);
    box.addPoint(line.p2);
    return box;
}

OdGeExtents2d boxOf(const WfTableLines& lines) {
    OdGeExtents2d box;
    for (const WfTableLine& line : lines)
        box.addExt(boxOf(line));
    return box;
}

bool pointsNear(const OdGePoint2d& a, const OdGePoint2d& b, double tolerance) {
    return isWithin(a.x, b.x, tolerance) && isWithin(a.y, b.y, tolerance);
}

bool lineEndNear(const WfTableLine& line, const OdGePoint2d& point, double tolerance) {
    return pointsNear(line.p1, point, tolerance) || pointsNear(line.p2, point, tolerance);
}

bool segmentsTouch(const WfTableLine& a, const WfTableLine& b, double straightness, double distance) {
    const Direction first = directionOf(a, straightness), second = directionOf(b, straightness);
    if (first > second)
        return segmentsTouch(b, a, straightness, distance);
    // Slanted strokes count only when both ends agree, drawn either way; crossing is not enough.
    if (first == second && first == Direction::Slanted)
        return (pointsNear(a.p1, b.p1, distance) && pointsNear(a.p2, b.p2, distance)) ||
               (pointsNear(a.p1, b.p2, distance) && pointsNear(a.p2, b.p1, distance));
    if (first == second)
        return first == Direction::Upright ? uprightsTouch(a, b, distance)
                                           : uprightsTouch(withAxesSwapped(a), withAxesSwapped(b), distance);
    if (second == Direction::Slanted)
        return first == Direction::Level ? slantedTouchesLevel(b, a)
                                         : slantedTouchesLevel(withAxesSwapped(b), withAxesSwapped(a));
    return isBetween(a.p1.x, b.p1.x, b.p2.x, distance) && isBetween(b.p1.y, a.p1.y, a.p2.y, distance);
}

// `p1` becomes the upper end of an upright stroke and the left end of any other.
void orientLine(WfTableLine& line) {
    const bool isUpright = isWithin(line.p1.x, line.p2.x, 0.1);
    if (isUpright ? line.p1.y < line.p2.y : line.p1.x > line.p2.x)
        std::swap(line.p1, line.p2);
}

WfTableLines edgesOf(const OdGeExtents2d& rect) {
    const OdGePoint2d low = rect.minPoint(), high = rect.maxPoint();
    return {{{low.x, high.y}, low}, {high, {high.x, low.y}}, {low, {high.x, low.y}}, {{low.x, high.y}, high}};
}
