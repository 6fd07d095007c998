/*
 * Gathers circles and single arcs from polylines, circles and hatches, mapped into the plane. An
 * entity gives at most one arc; unusable ones are dropped, the rest sorted so that equal starts
 * become neighbours, and two passes then join concentric circles and pairs of half circles. A
 * circle keeps its centre as both start and end, so that sorting and comparing can treat it like
 * an arc.
 */
#include "core/tables/recognition/entity_set.h"
#include "core/tables/recognition/entity_shapes.h"
#include "core/tables/recognition/geometry.h"

namespace {

WfTableArc circleAt(const OdGePoint2d& centre, double radius) {
    return {centre, centre, radius, true};
}

/// A single bent segment; closed with a half circle, it is a whole one.
std::optional<WfTableArc> arcOfPolyline(const PolylineData& polyline, const OdGeMatrix3d& toPlane) {
    const double bulge = polyline.bulgeAt(0);
    if (polyline.points.size() != 2 || bulge == 0)
        return std::nullopt;
    const WfPlanePoints ends = verticesOf(polyline, toPlane);
    // A bulge of 1 or -1 is a half circle, so the two points are the ends of a diameter: (0, 0)
    // and (4, 0) give the centre (2, 0) and the radius 2.
    if (polyline.closed && isWithin(std::abs(bulge), 1, 1e-10))
        return circleAt(odMidpoint(ends[0], ends[1]), ends[0].distanceTo(ends[1]) / 2);
    return WfTableArc{ends[0], ends[1], bulge, false};
}

WfTableArc circleInPlane(OdGePoint3d centre, double radius, const OdGeMatrix3d& toPlane) {
    const OdGePoint2d mapped = (toPlane * centre).convert2d();
    // The radius is measured between the mapped centre and a mapped point of the rim, which brings
    // in the scale of a block: 3 becomes 6 at twice the size.
    return circleAt(mapped, mapped.distanceTo((toPlane * (centre + OdGeVector3d(radius, 0, 0))).convert2d()));
}

std::optional<WfTableArc> circleOfHatch(const HatchData& hatch, const OdGeMatrix3d& toPlane) {
    if (hatch.loops.size() != 1 || hatch.loops[0].flags & HatchLoopData::Polyline || hatch.loops[0].edges.size() != 1)
        return std::nullopt;
    const HatchEdgeData& edge = hatch.loops[0].edges[0];
    if (edge.type != HatchEdgeData::CircularArc || !isWithin(edge.endAngle - edge.startAngle, 2 * OdPI, 1e-10))
        return std::nullopt;
    return circleInPlane(OdGePoint3d(edge.center, hatch.elevation), edge.radius,
                         toPlane * OdGeMatrix3d::planeToWorld(hatch.normal));
}

std::optional<WfTableArc> arcOf(const EntityData& entity, const OdGeMatrix3d& toPlane) {
    if (const auto* polyline = entity.as<PolylineData>())
        return arcOfPolyline(*polyline, toPlane);
    if (const auto* circle = entity.as<CircleData>())
        return circleInPlane(circle->center, circle->radius, toPlane * OdGeMatrix3d::planeToWorld(circle->normal));
    const auto* hatch = entity.as<HatchData>();
    return hatch ? circleOfHatch(*hatch, toPlane) : std::nullopt;
}

/// Joins neighbours of a sorted list: `join` puts the second into the first, or answers false.
void joinNeighbours(std::vector<WfTableArc>& arcs, bool (*join)(WfTableArc&, const WfTableArc&)) {
    std::vector<WfTableArc> joined;
    for (const WfTableArc& arc : arcs) {
        // An arc is held against the last one kept, which may itself be joined: radii 2, 5 and 3
        // about one centre end as one circle of 5.
        if (joined.empty() || !join(joined.back(), arc))
            joined.push_back(arc);
    }
    arcs = std::move(joined);
}

bool joinConcentric(WfTableArc& first, const WfTableArc& second) {
    if (!first.isCircle || !second.isCircle || !pointsNear(first.start, second.start, kTableSame))
        return false;
    first.bulgeOrRadius = std::max(first.bulgeOrRadius, second.bulgeOrRadius);
    return true;
}

bool joinHalves(WfTableArc& first, const WfTableArc& second) {
    // From the same start to the same end, bulges of 1 and -1 run round opposite sides and make
    // the whole circle.
    if (first.isCircle || second.isCircle || !pointsNear(first.start, second.start, kTableSame) ||
        !pointsNear(first.end, second.end, kTableSame) || std::abs(second.bulgeOrRadius) != 1 ||
        first.bulgeOrRadius != -second.bulgeOrRadius)
        return false;
    first = circleAt(odMidpoint(second.start, second.end), second.start.distanceTo(second.end) / 2);
    return true;
}

} // namespace

std::vector<WfTableArc> WfTableEntitySet::collectArcs() const {
    std::vector<WfTableArc> arcs;
    forEach([&](const EntityData& entity, OdDbObjectId, const OdGeMatrix3d& toPlane) {
        const std::optional<WfTableArc> arc = arcOf(entity, toPlane);
        // A NaN fails these comparisons too, and must not reach the sort, whose order it would
        // break.
        if (arc && isUsable(arc->start) && isUsable(arc->end) && isUsable({arc->bulgeOrRadius, 0}))
            arcs.push_back(*arc);
    });
    const auto x = [](const WfTableArc& arc) { return arc.start.x; };
    sortInRuns(arcs, kTableSame, x, [](const WfTableArc& arc) { return arc.start.y; });
    joinNeighbours(arcs, joinConcentric);
    joinNeighbours(arcs, joinHalves);
    return arcs;
}
