#include "core/drawing/plane_geometry.h"

#include "kit/ge/circ_arc.h"
#include "kit/ge/polygon.h"

#include <QPolygonF>

double signedPolygonArea(const QPolygonF& polygon) {
    OdGePoint2dArray vertices;
    for (const QPointF& point : polygon)
        vertices.emplace_back(point.x(), point.y());
    return odSignedArea(vertices);
}

double polygonArea(const QPolygonF& polygon) {
    return std::abs(signedPolygonArea(polygon));
}

OdGePoint3dArray curveMeetingPoints(const OdGeCurve3d& a, const OdGeCurve3d& b) {
    // The global tolerance would take segments that cross at a flat angle for parallel.
    const OdGeTol tolerance(1e-9);
    const auto* arc = dynamic_cast<const OdGeCircArc3d*>(&a);
    const auto* otherArc = dynamic_cast<const OdGeCircArc3d*>(&b);
    if (arc)
        return otherArc ? arc->intersectWith(*otherArc, tolerance)
                        : arc->intersectWith(static_cast<const OdGeLineSeg3d&>(b), tolerance);
    if (otherArc)
        return curveMeetingPoints(b, a);
    const auto point =
        static_cast<const OdGeLineSeg3d&>(a).intersectWith(static_cast<const OdGeLineSeg3d&>(b), tolerance);
    return point ? OdGePoint3dArray{*point} : OdGePoint3dArray();
}

bool curvesCrossInside(const OdGeCurve3d& a, const OdGeCurve3d& b) {
    const OdGePoint3dArray points = curveMeetingPoints(a, b);
    return std::any_of(points.begin(), points.end(), [&](const OdGePoint3d& point) {
        return !point.isEqualTo(a.startPoint()) && !point.isEqualTo(a.endPoint()) && !point.isEqualTo(b.startPoint()) &&
               !point.isEqualTo(b.endPoint());
    });
}

bool segmentsCrossInside(const OdGePoint2d& start1, const OdGePoint2d& end1, const OdGePoint2d& start2,
                         const OdGePoint2d& end2) {
    return curvesCrossInside(OdGeLineSeg2d(start1, end1).convert3d(), OdGeLineSeg2d(start2, end2).convert3d());
}

bool arcCrossesSegmentInside(const OdGePoint2d& segmentStart, const OdGePoint2d& segmentEnd,
                             const OdGePoint2d& arcStart, const OdGePoint2d& arcEnd, double bulge) {
    return curvesCrossInside(OdGeLineSeg2d(segmentStart, segmentEnd).convert3d(),
                             OdGeCircArc2d(arcStart, arcEnd, bulge).convert3d());
}

bool arcsCrossInside(const OdGePoint2d& start1, const OdGePoint2d& end1, double bulge1, const OdGePoint2d& start2,
                     const OdGePoint2d& end2, double bulge2) {
    return curvesCrossInside(OdGeCircArc2d(start1, end1, bulge1).convert3d(),
                             OdGeCircArc2d(start2, end2, bulge2).convert3d());
}
