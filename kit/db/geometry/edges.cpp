/*
 * Breaks entities and hatch loops into curves and hands them to a visitor one at a time.
 * forEachEdge chooses a helper by the entity's type; what has to be drawn first is exploded by
 * visitPicture, which sends the pieces through forEachEdge again. Curves are built for the call
 * and gone after it, so a visitor must copy what it wants to keep.
 */
#include "kit/db/geometry/edges.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/dimensions.h"
#include "kit/ge/polygon.h"

namespace {

using Visitor = OdDbEdgeVisitor;

void visitChain(OdSpan<const OdGePoint3d> points, bool closed, const Visitor& visit) {
    for (size_t index = 1; index < points.size(); ++index)
        visit(OdGeLineSeg3d(points[index - 1], points[index]));
    // Two points give one line even when closed, since the way back would repeat it. A last point
    // equal to the first has closed the chain already, and another line would have no length.
    if (closed && points.size() > 2 && points[0] != points[points.size() - 1])
        visit(OdGeLineSeg3d(points[points.size() - 1], points[0]));
}

void visitPolyline(const PolylineData& polyline, const Visitor& visit) {
    const OdGeMatrix3d toWorld = OdGeMatrix3d::planeToWorld(polyline.normal);
    const auto vertex = [&](size_t index) {
        // The modulo leads the closing segment home: with four points, index 4 is vertex 0 again.
        return toWorld * OdGePoint3d(polyline.points[index % polyline.points.size()], polyline.elevation);
    };
    // Contours have tens of thousands of straight pieces, which shall cost no allocation.
    for (size_t index = 0, count = segmentCount(polyline); index < count; ++index) {
        if (polyline.bulgeAt(index) == 0)
            visit(OdGeLineSeg3d(vertex(index), vertex(index + 1)));
        else
            visit(*segmentOf(polyline, index));
    }
}

void visitQuadrangle(const QuadrangleData& solid, const Visitor& visit) {
    OdGePoint3dArray outline;
    for (const OdGePoint2d& corner : solid.outline())
        outline.push_back(planePointToWorld(OdGePoint3d(corner, solid.elevation), solid.normal));
    visitChain(outline, true, visit);
}

void visitFace(const FaceData& face, const Visitor& visit) {
    for (size_t corner = 0; corner < 4; ++corner) {
        // Bit n hides the edge from corner n to the next. A value of 5 hides the first and third
        // edges and leaves the second and fourth.
        if (!(face.invisibleEdges & 1 << corner))
            visit(OdGeLineSeg3d(face.corners[corner], face.corners[(corner + 1) % 4]));
    }
}

/// Empty when the face names a point that the mesh lacks.
OdGePoint3dArray cornersOf(const FaceRecordData& face, const OdGePoint3dArray& points) {
    OdGePoint3dArray corners;
    for (const int16_t corner : face.corners) {
        // Numbers count from 1, and 0 ends the list early. The sign is dropped, so 1, -2, 3, 0
        // gives the first three points.
        const size_t number = size_t(std::abs(corner));
        if (number == 0)
            break;
        if (number > points.size())
            return {};
        if (corners.empty() || corners.back() != points[number - 1])
            corners.push_back(points[number - 1]);
    }
    return corners;
}

void visitPolyFaceMesh(const PolyFaceMeshData& mesh, const Visitor& visit) {
    OdGePoint3dArray points;
    // Points and faces share one list. A face can name only points that stand before it; otherwise
    // cornersOf returns nothing and no edge is visited. An edge between two faces is visited for
    // each of them.
    for (const OdDbObjectId id : mesh.vertices) {
        if (const auto* vertex = id.data<VertexData>())
            points.push_back(vertex->position);
        else if (const auto* face = id.data<FaceRecordData>())
            visitChain(cornersOf(*face, points), true, visit);
    }
}

void visitHatch(const HatchData& hatch, const Visitor& visit) {
    // The right-hand matrix acts first: edges are raised by the elevation within the plane's own
    // axes, then turned into the world.
    const OdGeMatrix3d toWorld =
        OdGeMatrix3d::planeToWorld(hatch.normal) * OdGeMatrix3d::translation({0, 0, hatch.elevation});
    const Visitor lift = [&](const OdGeCurve3d& edge) { visit(*transformedCurve(edge, toWorld)); };
    // Where the plane is that of the world, the visitor is passed on directly, which saves a
    // transformed copy of each edge.
    for (const HatchLoopData& loop : hatch.loops)
        forEachEdge(loop, toWorld.isIdentity() ? visit : lift);
}

void visitPicture(const EntityData& entity, const OdDbDatabase* database, const Visitor& visit,
                  const OdDbLayerCheck& isShown) {
    // The service may be unset, and then such entities have no edges.
    const auto explode = odDbGraphicsServices().explode;
    if (!explode)
        return;
    for (const RecordPtr& record : explode(entity, database)) {
        const auto& piece = *record->as<EntityData>();
        // A piece of the entity's own kind is skipped, as exploding it again might never end.
        // Without an isShown, pieces on all layers pass.
        if (piece.kind != entity.kind && (!isShown || isShown(piece.layer)))
            forEachEdge(piece, database, visit);
    }
}

void visitCurve(const OdGeCurve3d& curve, const Visitor& visit) {
    if (curve.type() != OdGe::kCompositeCrv3d)
        return visit(curve);
    // Calls itself for each piece, so composites within composites come apart too.
    for (const auto& piece : static_cast<const OdGeCompositeCurve3d&>(curve).pieces())
        visitCurve(*piece, visit);
}

} // namespace

void forEachEdge(const EntityData& entity, const OdDbDatabase* database, const Visitor& visit,
                 const OdDbLayerCheck& isShown) {
    // curveOf stands last as the catch-all, and an entity for which it gives nothing has no edges.
    // isShown goes to visitPicture alone; the layer of the entity itself isn't tested here.
    if (const auto* light = entity.as<PolylineData>())
        visitPolyline(*light, visit);
    else if (const auto* heavy = entity.as<Polyline2dData>())
        visitPolyline(lightPolylineOf(*heavy), visit);
    else if (const auto* solid = entity.as<QuadrangleData>())
        visitQuadrangle(*solid, visit);
    else if (const auto* face = entity.as<FaceData>())
        visitFace(*face, visit);
    else if (const auto* mesh = entity.as<PolyFaceMeshData>())
        visitPolyFaceMesh(*mesh, visit);
    else if (const auto* hatch = entity.as<HatchData>())
        visitHatch(*hatch, visit);
    else if (const auto* image = entity.as<RasterImageData>())
        visitChain(outlineOf(*image), true, visit);
    else if (entity.is<MlineData>() || entity.is<MLeaderData>() || entity.is<ModelerData>() ||
             entity.is<PolygonMeshData>() || entity.is<SubDMeshData>() || entity.is<ProxyEntityData>())
        visitPicture(entity, database, visit, isShown);
    else if (const auto curve = curveOf(entity))
        visitCurve(*curve, visit);
}

void forEachEdge(const HatchLoopData& loop, const Visitor& visit) {
    // Such a loop becomes a closed polyline that keeps the default normal and elevation. Its edges
    // thus stay in the hatch's plane, like those of the other loops, and visitHatch lifts them.
    if (loop.flags & HatchLoopData::Polyline) {
        PolylineData polyline;
        polyline.points = loop.points;
        polyline.bulges = loop.bulges;
        polyline.closed = true;
        return visitPolyline(polyline, visit);
    }
    for (const HatchEdgeData& edge : loop.edges) {
        if (const auto curve = curveOf(edge))
            visit(*curve);
    }
}

std::unique_ptr<OdGeCurve3d> transformedCurve(const OdGeCurve3d& edge, const OdGeMatrix3d& matrix) {
    if (matrix.isIdentity())
        return edge.copy();
    // Arcs are handled apart because a matrix that stretches or shears makes them elliptical,
    // which a circular arc can't hold.
    if (edge.type() != OdGe::kCircArc3d) {
        auto copy = edge.copy();
        copy->transformBy(matrix);
        return copy;
    }
    const auto& arc = static_cast<const OdGeCircArc3d&>(edge);
    const OdGePoint3d center = matrix * arc.center();
    const OdGeVector3d u = matrix * arc.refVec(), v = matrix * arc.normal().crossProduct(arc.refVec());
    // Squared lengths are compared, so the slack grows with the scale: enlarging by 1000 makes
    // u.lengthSqrd() 1e6 and the slack 1e-4.
    const double slack = 1e-10 * u.lengthSqrd();
    // Axes that are still equally long and perpendicular mean that the arc stays circular. The
    // normal is computed anew from u and v, so a mirroring matrix flips it, and the old start and
    // end angles still hold.
    if (std::abs(u.lengthSqrd() - v.lengthSqrd()) < slack && std::abs(u.dotProduct(v)) < slack)
        return std::make_unique<OdGeCircArc3d>(center, (u / u.length()).crossProduct(v / v.length()), u / u.length(),
                                               arc.radius() * u.length(), arc.startAng(), arc.endAng());
    // An arc of radius 3 in the XY plane that starts along X, stretched by 2 in X, gets the axes 6
    // and 3.
    return std::make_unique<OdGeEllipArc3d>(center, u * arc.radius(), v * arc.radius(), arc.startAng(), arc.endAng());
}
