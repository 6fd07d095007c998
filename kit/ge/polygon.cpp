#include "kit/ge/polygon.h"

#include "kit/ge/circ_arc.h"
#include "kit/ge/extents.h"

namespace {

/// Calls `visit(start, end, bulge)` for each segment; the bulge of a straight one is 0.
template <class Visit>
void forEachSegment(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges, bool closed, Visit visit) {
    for (size_t i = 0; i + (closed ? 0 : 1) < vertices.size(); ++i) {
        const OdGePoint2d &start = vertices[i], &end = vertices[i + 1 < vertices.size() ? i + 1 : 0];
        visit(start, end, i < bulges.size() && odIsArcSegment(start, end, bulges[i]) ? bulges[i] : 0);
    }
}

double radiusOf(const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
    return start.distanceTo(end) * std::abs(1 / bulge + bulge) / 4;
}

/// The signed area between an arc and its chord.
double areaOverChord(const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
    const double sweep = odSweepOfBulge(bulge), radius = radiusOf(start, end, bulge);
    // For a flat arc the difference would lose its digits.
    const double excess =
        std::abs(sweep) < 0.01 ? sweep * sweep * sweep / 6 * (1 - sweep * sweep / 20) : sweep - std::sin(sweep);
    return radius * radius * excess / 2;
}

/// Positive when `point` lies left of the way from `start` to `end`. A point on that line counts as lying a hair
/// to the right of its place, and a still finer hair above, so that all tests of one point agree.
double sideOf(const OdGePoint2d& start, const OdGePoint2d& end, const OdGePoint2d& point) {
    const OdGeVector2d way = end - start;
    const double side = way.crossProduct(point - start);
    return side != 0 ? side : way.y != 0 ? -way.y : way.x;
}

bool liesBetweenArcAndChord(const OdGePoint2d& start, const OdGePoint2d& end, double bulge, const OdGePoint2d& point) {
    // From inside the circle the chord is seen under a greater angle than from the arc.
    const OdGeVector2d a = start - point, b = end - point;
    const bool isInCircle = a.dotProduct(b) - (1 / bulge - bulge) / 2 * a.crossProduct(b) < 0;
    return isInCircle && (sideOf(start, end, point) < 0) == (bulge > 0);
}

bool containsOrTouches(OdSpan<const OdGePoint2d> polygon, const OdGePoint2d& point, const OdGeTol& tol) {
    bool found = odPolygonContains(polygon, point);
    forEachSegment(polygon, {}, true, [&](const OdGePoint2d& start, const OdGePoint2d& end, double) {
        found = found || OdGeLineSeg2d(start, end).isOn(point, tol);
    });
    return found;
}

/// Between two places where an edge meets the border, it is wholly inside or wholly outside.
bool containsEdge(OdSpan<const OdGePoint2d> polygon, const OdGeLineSeg2d& edge, const OdGeTol& tol) {
    OdGeDoubleArray cuts{0, 1};
    forEachSegment(polygon, {}, true, [&](const OdGePoint2d& start, const OdGePoint2d& end, double) {
        if (const std::optional<OdGePoint2d> crossing = edge.intersectWith({start, end}, tol))
            cuts.push_back(edge.paramOf(*crossing));
    });
    std::sort(cuts.begin(), cuts.end());
    for (size_t i = 1; i < cuts.size(); ++i)
        if (!containsOrTouches(polygon, edge.evalPoint((cuts[i - 1] + cuts[i]) / 2), tol))
            return false;
    return true;
}

/// A point of the polygon's inside that lies close to its border, and so outside its islands.
OdGePoint2d pointJustInside(const OdGePoint2dArray& polygon) {
    size_t longest = 0;
    const auto side = [&](size_t index) { return polygon[(index + 1) % polygon.size()] - polygon[index]; };
    for (size_t index = 1; index < polygon.size(); ++index)
        if (side(index).lengthSqrd() > side(longest).lengthSqrd())
            longest = index;
    return polygon[longest] + side(longest) * 0.4771 +
           side(longest).perpVector() * std::copysign(1e-5, odSignedArea(polygon));
}

} // namespace

bool odIsArcSegment(const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
    return std::abs(bulge) > 1e-9 && std::abs(bulge) < 1e15 && start != end;
}

double odSegmentLength(const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
    if (!odIsArcSegment(start, end, bulge))
        return start.distanceTo(end);
    return radiusOf(start, end, bulge) * std::abs(odSweepOfBulge(bulge));
}

OdGePoint2d odSegmentPoint(const OdGePoint2d& start, const OdGePoint2d& end, double bulge, double t) {
    if (!odIsArcSegment(start, end, bulge))
        return odLerp(start, end, t);
    const double half = odSweepOfBulge(bulge) / 2;
    return start + (end - start).rotateBy(half * (t - 1)) * (std::sin(half * t) * (1 / bulge + bulge) / 2);
}

OdGePoint2dArray odFlattened(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges, double deviation) {
    OdGePoint2dArray points;
    forEachSegment(vertices, bulges, true, [&](const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
        const int count =
            bulge == 0 ? 1 : odArcSegmentCount(radiusOf(start, end, bulge), odSweepOfBulge(bulge), deviation);
        for (int i = 0; i < count; ++i)
            points.push_back(odSegmentPoint(start, end, bulge, double(i) / count));
    });
    return points;
}

double odPolylineLength(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges, bool closed) {
    double length = 0;
    forEachSegment(vertices, bulges, closed, [&](const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
        length += odSegmentLength(start, end, bulge);
    });
    return length;
}

double odSignedArea(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges) {
    double area = 0;
    forEachSegment(vertices, bulges, true, [&](const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
        // From the first vertex, not the origin: products of site coordinates have no digits left for a room.
        area += (start - vertices[0]).crossProduct(end - vertices[0]) / 2;
        if (bulge != 0)
            area += areaOverChord(start, end, bulge);
    });
    return area;
}

bool odPolygonContains(OdSpan<const OdGePoint2d> vertices, const OdGePoint2d& point, OdSpan<const double> bulges) {
    bool isInside = false;
    forEachSegment(vertices, bulges, true, [&](const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
        if ((start.y > point.y) != (end.y > point.y) && (sideOf(start, end, point) > 0) == (end.y > start.y))
            isInside = !isInside;
        if (bulge != 0 && liesBetweenArcAndChord(start, end, bulge, point))
            isInside = !isInside;
    });
    return isInside;
}

bool odPolygonContainsPolygon(OdSpan<const OdGePoint2d> outer, OdSpan<const OdGePoint2d> inner, const OdGeTol& tol) {
    bool contains = !inner.empty();
    forEachSegment(inner, {}, true, [&](const OdGePoint2d& start, const OdGePoint2d& end, double) {
        contains = contains && containsEdge(outer, {start, end}, tol);
    });
    return contains;
}

std::vector<int> odNestingDepths(OdSpan<const OdGePoint2dArray> polygons) {
    std::vector<OdGeExtents2d> boxes;
    OdGeDoubleArray areas;
    OdGePoint2dArray inside;
    for (const OdGePoint2dArray& polygon : polygons) {
        OdGeExtents2d& box = boxes.emplace_back();
        for (const OdGePoint2d& point : polygon)
            box.addPoint(point);
        areas.push_back(std::abs(odSignedArea(polygon)));
        inside.push_back(polygon.empty() ? OdGePoint2d() : pointJustInside(polygon));
    }
    std::vector<int> depths(polygons.size());
    odAnyTouchingPair(boxes, [&](size_t outer, size_t inner) {
        if (areas[outer] < areas[inner])
            std::swap(outer, inner);
        depths[inner] += areas[outer] > areas[inner] && odPolygonContains(polygons[outer], inside[inner]);
        return false;
    });
    return depths;
}

OdGeVector3d odPolygonNormal(OdSpan<const OdGePoint3d> vertices) {
    OdGeVector3d sum;
    double size = 0;
    for (size_t i = 2; i < vertices.size(); ++i) {
        const OdGeVector3d a = vertices[i - 1] - vertices[0], b = vertices[i] - vertices[0];
        sum += a.crossProduct(b);
        size += a.length() * b.length();
    }
    return sum.length() > 1e-12 * size ? sum.normalOr({}) : OdGeVector3d();
}
