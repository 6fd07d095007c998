/*
 * Turns polylines, quadrangles and traces into points and lines of the plane. Flat entities are
 * first taken out of the plane of their normal, with the elevation as z, and then through
 * `toPlane`. The point order is kept, because the functions that make lines pick points and
 * corners by index.
 */
#include "core/tables/recognition/entity_shapes.h"

#include "core/tables/recognition/geometry.h"

namespace {

/// Corners 0 and 1 are one end of the band, 2 and 3 the other.
bool isUprightBand(const std::array<OdGePoint2d, 4>& p) {
    const auto same = [](double a, double b) { return isWithin(a, b, kTableSame); };
    if (!same(p[0].x, p[2].x) || !same(p[1].x, p[3].x))
        return false;
    // The ends slant by equal amounts in opposite ways, level ones by none, or one is level and
    // the other at 45 degrees. For (0, 0), (2, 0), (0, 10), (2, 12) the first end is level and the
    // second rises by 2 over a width of 2.
    return same(p[1].y - p[0].y, p[2].y - p[3].y) ||
           (same(p[0].y, p[1].y) && same(std::abs(p[2].x - p[3].x), std::abs(p[2].y - p[3].y))) ||
           (same(p[2].y, p[3].y) && same(std::abs(p[0].x - p[1].x), std::abs(p[0].y - p[1].y)));
}

} // namespace

WfPlanePoints verticesOf(const PolylineData& polyline, const OdGeMatrix3d& toPlane) {
    const OdGeMatrix3d map = toPlane * OdGeMatrix3d::planeToWorld(polyline.normal);
    WfPlanePoints points;
    points.reserve(polyline.points.size());
    for (const OdGePoint2d& point : polyline.points)
        points.push_back((map * OdGePoint3d(point, polyline.elevation)).convert2d());
    return points;
}

WfPlanePoints verticesOf(const Polyline3dData& polyline, const OdGeMatrix3d& toPlane) {
    WfPlanePoints points;
    for (const OdDbObjectId id : polyline.vertices) {
        if (const auto* vertex = id.data<Vertex3dData>())
            points.push_back((toPlane * vertex->position).convert2d());
    }
    // Repeating the first point lets appendSegments draw the closing piece without knowing of the
    // flag.
    if (polyline.flags & VertexOwnerData::Closed && points.size() > 1)
        points.push_back(points.front());
    return points;
}

std::array<OdGePoint2d, 4> cornersOf(const QuadrangleData& quadrangle, const OdGeMatrix3d& toPlane) {
    const OdGeMatrix3d map = toPlane * OdGeMatrix3d::planeToWorld(quadrangle.normal);
    std::array<OdGePoint2d, 4> corners;
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i] = (map * OdGePoint3d(quadrangle.corners[i], quadrangle.elevation)).convert2d();
    return corners;
}

std::optional<WfTableLine> centreLineOf(const TraceData& trace, const OdGeMatrix3d& toPlane) {
    const std::array<OdGePoint2d, 4> corners = cornersOf(trace, toPlane);
    std::array<OdGePoint2d, 4> swapped;
    std::transform(corners.begin(), corners.end(), swapped.begin(),
                   [](const auto& p) { return OdGePoint2d(p.y, p.x); });
    // With x and y exchanged, a level band passes the same test as an upright one.
    if (!isUprightBand(corners) && !isUprightBand(swapped))
        return std::nullopt;
    return WfTableLine{odMidpoint(corners[0], corners[1]), odMidpoint(corners[2], corners[3])};
}

void appendSegments(const WfPlanePoints& points, bool dashed, WfTableLines& lines) {
    for (size_t i = 1; i < points.size(); ++i)
        lines.push_back({points[i - 1], points[i], 0, dashed});
}

void appendStraightPieces(const PolylineData& polyline, const WfPlanePoints& points, bool dashed, WfTableLines& lines) {
    for (size_t i = 0; i < segmentCount(polyline); ++i) {
        // `points` must come from this polyline, as bulges and points share the index. The
        // remainder leads the closing piece back: in a closed square, 3 goes to 0.
        if (std::abs(polyline.bulgeAt(i)) <= 1e-10)
            lines.push_back({points[i], points[(i + 1) % points.size()], 0, dashed});
    }
}

void dropUnusable(WfTableLines& lines) {
    const auto isBad = [](const WfTableLine& line) { return !isUsable(line.p1) || !isUsable(line.p2); };
    lines.erase(std::remove_if(lines.begin(), lines.end(), isBad), lines.end());
}
