/*
 * Gives the points by which an entity can be dragged, and turns dragged points back into its
 * geometry. Both directions rely on one order: midpoint, start and end for a line, centre first
 * for circles and arcs, and the vertices as stored for a light polyline. A move computes the
 * points afresh, shifts the chosen ones, and then either translates the whole entity or writes the
 * new points into its data.
 */
#include "kit/db/accessors/grip_points.h"

#include "kit/db/accessors/entity.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/snap_points.h"

// Except for polylines, grip 0 moves the whole entity.

namespace {

// Lays a new arc through grips 1 to 3, which are start, middle and end, in the arc's own plane. If
// no circle goes through them, the arc stays unchanged.
void reshape(ArcData& arc, const OdGePoint3dArray& grips) {
    const OdGeMatrix3d toPlane = OdGeMatrix3d::worldToPlane(arc.normal);
    const auto inPlane = [&](size_t grip) { return OdGePoint3d((toPlane * grips[grip]).convert2d(), arc.center.z); };
    const std::optional<OdGeCircArc3d> shape = OdGeCircArc3d::through(inPlane(1), inPlane(2), inPlane(3));
    if (!shape)
        return;
    const auto angleOf = [&](size_t grip) { return (inPlane(grip) - shape->center()).convert2d().angle(); };
    // Arcs run counterclockwise, so a clockwise order swaps the ends. With grips at 0, 90 and 180
    // degrees the arc runs from 0 to 180. If the middle one is dragged to 270, it runs from 180 to
    // 0.
    const bool isReversed = shape->normal().z < 0;
    arc.center = shape->center();
    arc.radius = shape->radius();
    arc.startAngle = angleOf(isReversed ? 3 : 1);
    arc.endAngle = angleOf(isReversed ? 1 : 3);
}

} // namespace

OdGePoint3dArray gripPointsOf(const OdDbEntity& entity) {
    const EntityData& data = entity.data();
    if (const auto* line = data.as<LineData>())
        return {odMidpoint(line->start, line->end), line->start, line->end};
    OdGePoint3dArray points;
    if (const auto* polyline = data.as<PolylineData>()) {
        for (const OdGePoint2d& vertex : polyline->points)
            points.push_back(planePointToWorld(OdGePoint3d(vertex, polyline->elevation), polyline->normal));
    } else if (const auto* round = data.as<CircularData>()) {
        const OdGeCircArc3d arc = arcOf(*round);
        // The fifth sample of a full circle falls on the first again and is removed below, which
        // leaves four.
        points = data.is<ArcData>() ? arc.getSamplePoints(3) : arc.getSamplePoints(5);
        if (data.is<CircleData>())
            points.pop_back();
        points.insert(points.begin(), arc.center());
    } else if (const std::optional<OdGePoint3d> insertion = insertionPointOf(data)) {
        points.push_back(*insertion);
    }
    return points;
}

void moveGripPointsAt(OdDbEntity& entity, const std::vector<size_t>& indexes, const OdGeVector3d& offset) {
    const OdGePoint3dArray before = gripPointsOf(entity);
    OdGePoint3dArray grips = before;
    for (const size_t index : indexes) {
        // Counted from the old position, so an index given twice moves its point once.
        if (index < grips.size())
            grips[index] = before[index] + offset;
    }
    const auto moved = std::mismatch(grips.begin(), grips.end(), before.begin()).first;
    // Ends before the entity is opened for editing if no point has changed.
    if (moved == grips.end())
        return;

    if (moved == grips.begin() && !entity.data().is<PolylineData>())
        return entity.transformBy(OdGeMatrix3d::translation(offset));
    const auto edit = entity.edit();
    if (auto* polyline = edit->as<PolylineData>()) {
        for (size_t index = 0; index < grips.size(); ++index) {
            // Vertices that were not moved are left alone, so they gain no rounding errors on the
            // way through the plane.
            if (grips[index] != before[index])
                polyline->points[index] = (OdGeMatrix3d::worldToPlane(polyline->normal) * grips[index]).convert2d();
        }
    } else if (auto* line = edit->as<LineData>()) {
        line->start = grips[1];
        line->end = grips[2];
    } else if (auto* arc = edit->as<ArcData>()) {
        // A point dragged onto the centre is ignored, as the radius would be zero. With radius 5,
        // a grip at (5, 0) dragged by (2, 0) gives 7.
        reshape(*arc, grips);
    } else if (auto* circle = edit->as<CircleData>(); circle && *moved != grips.front()) {
        circle->radius = moved->distanceTo(grips.front());
    }
}
