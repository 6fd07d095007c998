/*
 * Moves entity records by an affine matrix, and breaks circles and polylines into pieces that can
 * take an uneven stretch. The visitor picks the Mover overload for a record's kind. Flat kinds
 * first build a PlaneMap from their old normal, which carries coordinates and angles from the old
 * plane to the new one, while world points go through the matrix directly. What a kind can't hold
 * is refused before the record changes, and stretchableFormOf gives replacements for circles, arcs
 * and polylines. The vertices of a heavy polyline go through transformVertex, which needs the
 * polyline as it was before its own move.
 */
#include "kit/db/geometry/transform.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/records/all.h"
#include "kit/ge/line_seg.h"
#include "kit/ge/polygon.h"

#include <cstring>

namespace {

const OdGeTol kShapeTolerance(1e-9);

/// An affine map as the plane of an entity sees it: from the coordinates of the old plane to those of the new.
struct PlaneMap {
    PlaneMap(const OdGeMatrix3d& matrix, const OdGeVector3d& oldNormal) {
        const OdGeMatrix3d oldToWorld = matrix * OdGeMatrix3d::planeToWorld(oldNormal);
        const OdGeVector3d up = oldToWorld.getCsZAxis();
        // The cross product of the moved axes stays at right angles to the plane even when a shear
        // tilts the moved normal. If the plane collapses to a line, the old normal stands in.
        normal = oldToWorld.getCsXAxis().crossProduct(oldToWorld.getCsYAxis()).normalOr(oldNormal);
        // A mirror image keeps facing the viewer: its angles turn round, not its normal.
        mirrors = normal.dotProduct(up) < 0;
        // For a mirroring in x of a plane facing z, the axes become (-1, 0, 0) and (0, 1, 0),
        // whose cross product is (0, 0, -1), while the old normal still maps to +z. They disagree,
        // so the normal is turned back to +z.
        if (mirrors)
            normal = OdGeVector3d() - normal;
        if (normal.isEqualTo(OdGeVector3d::kZAxis, OdGeTol(1e-14)))
            normal = OdGeVector3d::kZAxis;
        // Old plane to world, then the matrix, then world to new plane. The new normal must be
        // final by now, as it decides the axes of the new plane.
        toNew = OdGeMatrix3d::worldToPlane(normal) * oldToWorld;
        // The stretch along the old x axis. It holds for all directions in the plane only when
        // isUniform is set; otherwise widths and the like take it as the nearest single number.
        scale = toNew.getCsXAxis().length();
        // The part of the moved normal that lies along the new one. The normal was turned to the
        // same side above, so this isn't negative and a thickness keeps its sign.
        heightScale = toNew.getCsZAxis().z;
        isUniform = matrix.isUniScaledInPlane(oldNormal, kShapeTolerance);
    }

    // The elevation matters for x and y too: under a shear that adds half of z to x, a point at
    // elevation 10 shifts by 5.
    OdGePoint2d point(const OdGePoint2d& old, double elevation) const {
        return (toNew * OdGePoint3d(old, elevation)).convert2d();
    }
    OdGeVector2d vector(const OdGeVector2d& old) const { return (toNew * OdGeVector3d(old)).convert2d(); }
    // Goes by the direction and not by adding a rotation, so mirrorings and stretches come out
    // right: mirrored in x, 30 degrees become 150.
    double angle(double old) const { return vector(OdGeVector2d::fromAngle(old)).angle(); }
    // The plane maps to a level plane, so the height of its origin is that of all its points.
    double elevation(double old) const { return (toNew * OdGePoint3d(0, 0, old)).z; }
    // A mirrored arc bends to the other side. Zero is left alone, since negating it would give -0.
    double bulge(double old) const { return mirrors && old != 0 ? -old : old; }

    OdGeMatrix3d toNew;
    OdGeVector3d normal;
    double scale, heightScale;
    bool mirrors, isUniform;
};

bool hasBulge(const std::vector<double>& bulges) {
    return std::any_of(bulges.begin(), bulges.end(), [](double bulge) { return bulge != 0; });
}

void setEllipse(EllipseData& ellipse, const OdGeEllipArc3d& curve) {
    // Both ends of a whole ellipse would normalize to the same angle and leave an empty arc, so it
    // gets 0 and 2 pi outright.
    const bool isWhole = curve.endAng() - curve.startAng() > Od2PI - 1e-12;
    ellipse.center = curve.center();
    ellipse.majorAxis = curve.majorVector();
    ellipse.normal = curve.normal();
    // An ellipse squashed flat keeps a sliver of width, and one without a major radius doesn't
    // divide by zero.
    ellipse.axisRatio = curve.majorRadius() > 0 ? std::clamp(curve.minorRadius() / curve.majorRadius(), 1e-6, 1.0) : 1;
    ellipse.startParameter = isWhole ? 0 : odNormalizeAngle(curve.startAng());
    ellipse.endParameter = isWhole ? Od2PI : odNormalizeAngle(curve.endAng());
}

// Expects a curve in the coordinates of the hatch plane, and drops its z. The direction is read
// from the side its normal faces, so a mirrored arc becomes clockwise without its angles being
// touched.
void setArc(HatchEdgeData& edge, const OdGeEllipArc3d& curve) {
    edge.type = HatchEdgeData::EllipticArc;
    edge.center = curve.center().convert2d();
    edge.radius = 0;
    edge.majorAxis = curve.majorVector().convert2d();
    edge.axisRatio = curve.majorRadius() > 0 ? curve.minorRadius() / curve.majorRadius() : 1;
    edge.counterClockwise = curve.normal().z > 0;
    edge.startAngle = curve.startAng();
    edge.endAngle = curve.endAng();
}

// Turns a polyline loop into separate edges, because an elliptic arc fits an edge but not a bulge.
void turnIntoEdges(HatchLoopData& loop) {
    for (size_t index = 0; index < loop.points.size(); ++index) {
        HatchEdgeData edge;
        // The modulo closes the loop: after the last point comes the first. There may be fewer
        // bulges than points, and a missing one means a straight edge.
        const OdGePoint2d start = loop.points[index], end = loop.points[(index + 1) % loop.points.size()];
        if (index < loop.bulges.size() && odIsArcSegment(start, end, loop.bulges[index])) {
            setArc(edge, OdGeEllipArc3d(OdGeCircArc2d(start, end, loop.bulges[index]).convert3d()));
        } else {
            edge.start = start;
            edge.end = end;
        }
        loop.edges.push_back(std::move(edge));
    }
    // The flag and the lists go together, or the loop would be described twice.
    loop.flags &= ~HatchLoopData::Polyline;
    loop.points.clear();
    loop.bulges.clear();
}

// Lines and splines move by their points, circular arcs stay circular if the map is uniform, and
// what remains becomes an elliptic arc. An edge that yields no curve is left as it is.
void moveEdge(HatchEdgeData& edge, const PlaneMap& map, double elevation) {
    const auto move = [&](OdGePoint2d& point) { point = map.point(point, elevation); };
    if (edge.type == HatchEdgeData::Line) {
        move(edge.start);
        move(edge.end);
    } else if (edge.type == HatchEdgeData::Spline) {
        HatchEdgeData::Nurbs& nurbs = edge.nurbs.ensure();
        std::for_each(nurbs.controlPoints.begin(), nurbs.controlPoints.end(), move);
        std::for_each(nurbs.fitPoints.begin(), nurbs.fitPoints.end(), move);
        nurbs.startTangent = map.vector(nurbs.startTangent);
        nurbs.endTangent = map.vector(nurbs.endTangent);
    } else if (edge.type == HatchEdgeData::CircularArc && map.isUniform) {
        // A uniform map keeps the sweep, so it is enough to map the start and add the sweep again.
        const double sweep = odSweepAngle(edge.startAngle, edge.endAngle);
        // The angles of a clockwise arc are stored with their sign turned, hence the minus here
        // and again below. A clockwise edge from 0 to 90 degrees, mirrored in x, starts at 180,
        // becomes counterclockwise and ends at 270.
        const double start = map.angle(edge.counterClockwise ? edge.startAngle : -edge.startAngle);
        move(edge.center);
        edge.radius *= map.scale;
        edge.counterClockwise ^= map.mirrors;
        edge.startAngle = odNormalizeAngle(edge.counterClockwise ? start : -start);
        edge.endAngle = edge.startAngle + sweep;
    } else if (const std::unique_ptr<OdGeCurve3d> curve = curveOf(edge)) {
        const auto* circular = dynamic_cast<const OdGeCircArc3d*>(curve.get());
        OdGeEllipArc3d arc = circular ? OdGeEllipArc3d(*circular) : static_cast<const OdGeEllipArc3d&>(*curve);
        // The curve of an edge lies at z = 0, so it is lifted to the hatch's elevation before it
        // is mapped.
        arc.transformBy(map.toNew * OdGeMatrix3d::translation({0, 0, elevation}));
        setArc(edge, arc);
    }
}

/// Moves each kind; false, before any change, when it can't hold the result.
class Mover {
public:
    explicit Mover(const OdGeMatrix3d& matrix) : m_matrix(matrix) {}

    /// What has no place of its own: face records, the ends of sequences and blocks, 3-D polylines and meshes.
    bool operator()(ObjectData&) const { return true; }

    bool operator()(LineData& line) const {
        move(line.start, line.end);
        moveExtrusion(line.normal, line.thickness);
        return true;
    }

    bool operator()(PointData& point) const {
        move(point.position);
        moveExtrusion(point.normal, point.thickness);
        return true;
    }

    // The centre is in the coordinates of the circle's plane, so it goes through the map and not
    // through the matrix. An uneven stretch would make an ellipse, which this record can't hold.
    bool operator()(CircularData& circle) const {
        const PlaneMap map(m_matrix, circle.normal);
        if (!map.isUniform)
            return false;
        circle.center = map.toNew * circle.center;
        circle.radius *= map.scale;
        takePlane(circle, map);
        if (auto* arc = circle.as<ArcData>()) {
            arc->startAngle = map.angle(arc->startAngle);
            arc->endAngle = map.angle(arc->endAngle);
            // Arcs run counterclockwise, and a mirroring reverses that. Mirrored in x, 0 to 90
            // degrees becomes 180 to 90, and the swap makes it 90 to 180.
            if (map.mirrors)
                std::swap(arc->startAngle, arc->endAngle);
        }
        return true;
    }

    // An ellipse stays one under any affine map, so nothing is refused here. Its axes may change,
    // though, as a shear leaves the old ones no longer at right angles.
    bool operator()(EllipseData& ellipse) const {
        OdGeEllipArc3d curve = ellipseOf(ellipse);
        curve.transformBy(m_matrix);
        setEllipse(ellipse, curve);
        return true;
    }

    bool operator()(InfiniteLineData& line) const {
        move(line.basePoint);
        turn(line.direction);
        return true;
    }

    bool operator()(PolylineData& polyline) const {
        const PlaneMap map(m_matrix, polyline.normal);
        // Stretched unevenly, a bulge would have to become part of an ellipse. Straight segments
        // can take any map.
        if (!map.isUniform && hasBulge(polyline.bulges))
            return false;
        for (OdGePoint2d& point : polyline.points)
            point = map.point(point, polyline.elevation);
        for (double& bulge : polyline.bulges)
            bulge = map.bulge(bulge);
        for (PolylineData::Widths& widths : polyline.widths)
            widths = {widths.start * map.scale, widths.end * map.scale};
        polyline.constantWidth *= map.scale;
        // Must come after the points, which were mapped with the old elevation.
        polyline.elevation = map.elevation(polyline.elevation);
        takePlane(polyline, map);
        return true;
    }

    // Changes only what the polyline itself holds; its vertices are moved by transformVertex.
    // Bulges are looked for in the polyline as it is drawn, since it has no list of its own here.
    bool operator()(Polyline2dData& polyline) const {
        const PlaneMap map(m_matrix, polyline.normal);
        if (!map.isUniform && hasBulge(lightPolylineOf(polyline).bulges))
            return false;
        polyline.startWidth *= map.scale;
        polyline.endWidth *= map.scale;
        polyline.elevation = map.elevation(polyline.elevation);
        takePlane(polyline, map);
        return true;
    }

    // Takes the position as a world point. A vertex in the plane of a heavy polyline needs
    // transformVertex instead.
    bool operator()(VertexData& vertex) const {
        move(vertex.position);
        return true;
    }

    bool operator()(SplineData& spline) const {
        // Another curve would run through the moved fit points, so the curve itself is moved.
        if (!spline.fitPoints.empty() && !m_matrix.isUniScaledOrtho()) {
            // Taken before anything moves: the control points of the old curve go through the
            // matrix below like those of any spline, and the knots stay.
            const OdGeNurbCurve3d curve = nurbsOf(spline);
            spline.degree = curve.degree();
            spline.knots = curve.knots();
            spline.controlPoints = curve.controlPoints();
            spline.fitPoints.clear();
            spline.startTangent = spline.endTangent = {};
        }
        move(spline.controlPoints, spline.fitPoints);
        turn(spline.startTangent, spline.endTangent);
        if (auto* helix = spline.as<HelixData>()) {
            move(helix->axisPoint, helix->startPoint);
            // Height and radius grow by what the matrix does along the axis and across it. Both
            // are measured on the old axis, so the axis turns after them.
            helix->turnHeight *= (m_matrix * helix->axisVector.normal()).length();
            helix->topRadius *= (m_matrix * helix->axisVector.perpVector()).length();
            turn(helix->axisVector);
            // A negative determinant means a mirroring, which makes a right-handed screw
            // left-handed.
            helix->counterClockwise ^= m_matrix.det() < 0;
        }
        return true;
    }

    bool operator()(MlineData& mline) const {
        const PlaneMap map(m_matrix, mline.normal);
        if (!map.isUniform)
            return false;
        move(mline.basePoint);
        // Undoes the turn back to the viewer that PlaneMap made. The normal then keeps its
        // handedness to the directions and miters, which are moved as plain world vectors.
        mline.normal = map.mirrors ? -map.normal : map.normal;
        mline.scale *= map.scale;
        for (MlineData::Vertex& vertex : mline.vertices) {
            move(vertex.position);
            turn(vertex.direction, vertex.miter);
            // Distances along the miters and the segments, which grow evenly as the map is
            // uniform.
            for (MlineData::Element& element : vertex.elements)
                for (auto* lengths : {&element.parameters, &element.fillParameters})
                    for (double& length : *lengths)
                        length *= map.scale;
        }
        return true;
    }

    bool operator()(QuadrangleData& solid) const {
        const PlaneMap map(m_matrix, solid.normal);
        for (OdGePoint2d& corner : solid.corners)
            corner = map.point(corner, solid.elevation);
        solid.elevation = map.elevation(solid.elevation);
        takePlane(solid, map);
        return true;
    }

    bool operator()(FaceData& face) const {
        for (OdGePoint3d& corner : face.corners)
            move(corner);
        return true;
    }

    bool operator()(SubDMeshData& mesh) const {
        move(mesh.vertices);
        return true;
    }

    bool operator()(ShapeData& shape) const {
        const PlaneMap map(m_matrix, shape.normal);
        move(shape.position);
        moveLettering(map, shape.rotation, shape.size, shape.widthFactor, shape.oblique);
        // The rotation that moveLettering gives has the letters running backwards after a
        // mirroring; a negative width says so, where a text has flags for it.
        if (map.mirrors)
            shape.widthFactor = -shape.widthFactor;
        takePlane(shape, map);
        return true;
    }

    bool operator()(TextData& text) const {
        const PlaneMap map(m_matrix, text.normal);
        text.position = map.point(text.position, text.elevation);
        // A left-justified text on its baseline hangs on its position, so its alignment point
        // stays untouched.
        if (text.horizontalMode != TextData::Left || text.verticalMode != TextData::Baseline)
            text.alignment = map.point(text.alignment, text.elevation);
        text.elevation = map.elevation(text.elevation);
        moveLettering(map, text.rotation, text.height, text.widthFactor, text.oblique);
        if (map.mirrors && (text.horizontalMode == TextData::Aligned || text.horizontalMode == TextData::Fit)) {
            // The rotation was given for letters that run backwards; half a turn makes it follow
            // the moved points again. The mirroring then shows as letters upside down instead of
            // backwards.
            text.rotation = odNormalizeAngle(text.rotation + OdPI); // The two points fix the direction.
            text.generation ^= TextData::MirroredInY;
        } else if (map.mirrors) {
            text.generation ^= TextData::MirroredInX;
        }
        takePlane(text, map);
        // An attribute of several lines carries a paragraph of its own, which has to go along.
        if (auto* tagged = text.as<TaggedTextData>(); tagged && tagged->multiline)
            (*this)(tagged->multiline.ensure());
        return true;
    }

    // Widths and heights grow separately, so an uneven stretch is taken without a refusal. The
    // factors come from the old frame, which moveFrame replaces in the same call.
    bool operator()(MTextData& text) const {
        move(text.location);
        const auto [wide, high] = moveFrame(text.direction, text.normal);
        text.width *= wide;
        text.actualWidth *= wide;
        text.textHeight *= high;
        text.height *= high;
        text.actualHeight *= high;
        if (text.columns) {
            MTextData::Columns& columns = text.columns.ensure();
            columns.width *= wide;
            columns.gutter *= wide;
            for (double& height : columns.heights)
                height *= high;
        }
        return true;
    }

    bool operator()(ToleranceData& frame) const {
        move(frame.location);
        moveFrame(frame.direction, frame.normal);
        return true;
    }

    bool operator()(HatchData& hatch) const {
        const PlaneMap map(m_matrix, hatch.normal);
        for (HatchLoopData& loop : hatch.loops) {
            // After this the loop has no points or bulges left, and only the pass over the edges
            // below has work to do.
            if (!map.isUniform && hasBulge(loop.bulges))
                turnIntoEdges(loop);
            for (OdGePoint2d& point : loop.points)
                point = map.point(point, hatch.elevation);
            for (double& bulge : loop.bulges)
                bulge = map.bulge(bulge);
            for (HatchEdgeData& edge : loop.edges)
                moveEdge(edge, map, hatch.elevation);
        }
        for (HatchData::PatternLine& line : hatch.patternLines) {
            // Dashes grow by the stretch along their own line: doubled in x, those at 0 degrees
            // double and those at 90 stay. The old angle is needed for that, so it changes
            // afterwards.
            for (double& dash : line.dashes)
                dash *= map.vector(OdGeVector2d::fromAngle(line.angle)).length();
            line.angle = map.angle(line.angle);
            line.origin = map.point(line.origin, hatch.elevation);
            // An offset between lines is a vector; moved as a point it would pick up the
            // translation.
            line.offset = map.vector(line.offset);
        }
        for (OdGePoint2d& seed : hatch.seeds)
            seed = map.point(seed, hatch.elevation);
        if (!hatch.solidFill) {
            hatch.patternAngle = map.angle(hatch.patternAngle);
            hatch.patternScale *= map.scale;
        }
        if (hatch.gradient->enabled)
            hatch.gradient.ensure().angle = map.angle(hatch.gradient->angle);
        // Loops, seeds and pattern origins were mapped with the old elevation, so it changes last.
        hatch.elevation = map.elevation(hatch.elevation);
        hatch.normal = map.normal;
        return true;
    }

    bool operator()(BlockReferenceData& reference) const {
        const PlaneMap map(m_matrix, reference.normal);
        const OdGeScale3d old = reference.scale;
        if (!movePlacement(map, reference))
            return false;
        // Spacings follow the change of the scale, sign included: mirrored in x, a scale of 1
        // becomes -1 and a spacing of 10 becomes -10, so the columns run the other way. A scale of
        // zero gives no ratio.
        if (auto* grid = reference.as<MInsertBlockData>(); grid && old.x != 0 && old.y != 0) {
            grid->columnSpacing *= reference.scale.x / old.x;
            grid->rowSpacing *= reference.scale.y / old.y;
        }
        return true;
    }

    bool operator()(UnderlayData& underlay) const {
        return movePlacement(PlaneMap(m_matrix, underlay.normal), underlay);
    }

    bool operator()(RasterImageData& image) const {
        move(image.origin);
        // The edges are free vectors, so the image can take a stretch or a shear as well.
        image.u = m_matrix * image.u;
        image.v = m_matrix * image.v;
        return true;
    }

    bool operator()(Ole2FrameData& frame) const {
        constexpr int kCornersAt = 2;
        std::array<OdGePoint3d, 4> corners;
        // Contents too short for the four corners stay as they are, and the move still counts as
        // done.
        if (size_t(frame.contents.size()) < kCornersAt + sizeof corners)
            return true;
        // The corners lie two bytes into the contents, where doubles aren't aligned, so they are
        // copied out and back instead of being addressed in place.
        std::memcpy(corners.data(), frame.contents.constData() + kCornersAt, sizeof corners);
        move(corners[0], corners[1], corners[2], corners[3]);
        std::memcpy(frame.contents.data() + kCornersAt, corners.data(), sizeof corners);
        return true;
    }

    bool operator()(ViewportData& viewport) const {
        move(viewport.center);
        // The lengths of the matrix's axes: a rotation leaves them at 1 and so the size unchanged.
        viewport.width *= m_matrix.getCsXAxis().length();
        viewport.height *= m_matrix.getCsYAxis().length();
        return true;
    }

    bool operator()(ModelerData& body) const { return place(body.placement); }
    bool operator()(ProxyEntityData& proxy) const { return place(proxy.placement); }

    bool operator()(LeaderData& leader) const {
        move(leader.points);
        // Offsets are vectors: the translation doesn't touch them, but unlike directions they take
        // on the scale.
        leader.blockOffset = m_matrix * leader.blockOffset;
        leader.annotationOffset = m_matrix * leader.annotationOffset;
        const auto [wide, high] = moveFrame(leader.direction, leader.normal);
        leader.textWidth *= wide;
        leader.textHeight *= high;
        return true;
    }

    bool operator()(MLeaderData& leader) const {
        MLeaderContextData& context = leader.context;
        // The context is placed by two directions instead of a normal, so their cross product
        // serves; if they are parallel, the z axis does.
        const PlaneMap map(m_matrix,
                           context.baseDirection.crossProduct(context.baseVertical).normalOr(OdGeVector3d::kZAxis));
        if (!map.isUniform)
            return false;
        for (MLeaderRootData& root : context.roots) {
            move(root.lastPoint, root.breaks);
            turn(root.dogleg);
            root.landingDistance *= map.scale;
            for (MLeaderLineData& line : root.lines)
                move(line.points, line.breaks);
        }
        move(context.contentBase, context.basePoint);
        turn(context.baseDirection, context.baseVertical);
        for (double* size :
             {&context.scale, &context.textHeight, &context.arrowSize, &context.landingGap, &leader.look.scale})
            *size *= map.scale;
        if (context.text) {
            MLeaderTextData& text = context.text.ensure();
            move(text.location);
            moveFrame(text.direction, text.normal);
            text.rotation = map.angle(text.rotation);
            text.width *= map.scale;
            text.height *= map.scale;
        }
        if (context.block)
            moveContentBlock(context.block.ensure());
        return true;
    }

    bool operator()(DimensionData& dimension) const {
        const PlaneMap map(m_matrix, dimension.normal);
        if (!map.isUniform)
            return false;
        // The visit brings back the actual kind of dimension, so that the overload of movePoints
        // for it is chosen. The condition keeps other records out, for which there is no overload.
        visitRecord(dimension, [&](auto& data) {
            if constexpr (std::is_base_of_v<DimensionData, std::decay_t<decltype(data)>>)
                movePoints(data, map);
        });
        // A text that the style places has no position worth moving, unless there is a block that
        // was drawn with it.
        if (isTextPlaced(dimension) || dimension.block.data<BlockRecordData>())
            dimension.textPosition = map.point(dimension.textPosition, dimension.elevation);
        // Comes after movePoints and the text position, which both read the old elevation.
        dimension.elevation = map.elevation(dimension.elevation);
        // This angle is stored with its sign turned: after a rotation by 30 degrees, 0 becomes
        // -30, that is 330.
        dimension.horizontalDirection = odNormalizeAngle(-map.angle(-dimension.horizontalDirection));
        dimension.normal = map.normal;
        // A uniform map changes lengths but not angles.
        if (!dimension.is<Angular2LineDimensionData>() && !dimension.is<Angular3PointDimensionData>())
            dimension.measurement *= map.scale;
        return true;
    }

private:
    void moveOne(OdGePoint3d& point) const { point = m_matrix * point; }
    void moveOne(MLeaderBreakData& gap) const { move(gap.start, gap.end); }
    template <class T> void moveOne(std::vector<T>& list) const {
        for (T& element : list)
            moveOne(element);
    }
    // Takes any mix of points, gaps and lists; a list is moved element by element through the
    // overload for what it holds.
    template <class... T> void move(T&... places) const { (moveOne(places), ...); }

    /// Directions keep their length.
    template <class... T> void turn(T&... directions) const {
        ((directions = (m_matrix * directions).normalOr(directions.normal()) * directions.length()), ...);
    }

    // The normal is the direction in which a line or point is extruded, so it moves like any
    // direction and needn't stay at right angles to anything. The factor is measured along the old
    // normal, before it turns.
    void moveExtrusion(OdGeVector3d& normal, double& thickness) const {
        thickness *= (m_matrix * normal.normal()).length();
        turn(normal);
    }

    template <class Data> static void takePlane(Data& data, const PlaneMap& map) {
        data.normal = map.normal;
        data.thickness *= map.heightScale;
    }

    /// Moves a frame that is given by two world directions; returns how much wider and higher it has become.
    std::pair<double, double> moveFrame(OdGeVector3d& direction, OdGeVector3d& normal) const {
        // The baseline and the upward direction of the frame, both as unit vectors before the
        // move, so that their lengths afterwards are the factors.
        const OdGeVector3d x = m_matrix * direction.normal(),
                           y = m_matrix * normal.normal().crossProduct(direction.normal());
        direction = x.normalOr(direction);
        // A mirroring turns the normal to the other side, and seen from there the frame reads as
        // before.
        normal = x.crossProduct(y).normalOr(normal);
        // Height counts at right angles to the new baseline. When a shear takes (0, 1) to (1, 1),
        // it stays 1 and doesn't become 1.41.
        return {x.length(), direction.crossProduct(y).length()};
    }

    /// After a mirroring the letters run backwards from the rotation that this gives; the caller says so.
    static void moveLettering(const PlaneMap& map, double& rotation, double& height, double& widthFactor,
                              double& oblique) {
        const OdGeVector2d along = OdGeVector2d::fromAngle(rotation);
        // The stem is the upstroke of a slanted letter. Its part across the new baseline gives the
        // height, and its part along it the new slant.
        const OdGeVector2d x = map.vector(along), stem = map.vector(along.perpVector() + along * std::tan(oblique));
        const double high = std::abs(x.normal().crossProduct(stem));
        rotation = (map.mirrors ? -x : x).angle();
        height *= high;
        // A uniform map keeps the proportions and the slant. Letters squashed flat have no height
        // to divide by.
        if (map.isUniform || high == 0)
            return;
        // The width factor is relative to the height: a level text doubled in x keeps its height
        // and doubles its factor.
        widthFactor *= x.length() / high;
        oblique = std::atan(x.normal().dotProduct(stem) / high);
    }

    /// Position, rotation, scale and normal; false when the axes would no longer be at right angles.
    template <class Data>
    static bool movePlacement(const PlaneMap& map, Data& data, OdGePoint3d Data::*position = &Data::position) {
        const OdGeVector2d along = OdGeVector2d::fromAngle(data.rotation);
        const OdGeVector2d x = map.vector(along), y = map.vector(along.perpVector());
        // Doubled in x, a reference at 0 degrees keeps its right angles, but one at 45 degrees
        // becomes skewed, which rotation and scale can't express.
        if (std::abs(x.normal().dotProduct(y.normal())) > kShapeTolerance.equalVector())
            return false;
        data.*position = map.toNew * (data.*position);
        data.rotation = (map.mirrors ? -x : x).angle();
        // The rotation was taken from the reversed x axis after a mirroring, and the negative x
        // scale makes up for it.
        data.scale = {data.scale.x * x.length() * (map.mirrors ? -1 : 1), data.scale.y * y.length(),
                      data.scale.z * map.heightScale};
        data.normal = map.normal;
        return true;
    }

    void moveContentBlock(MLeaderBlockData& block) const {
        // The location is a world point, but movePlacement would map it as a point of the plane.
        // So it is worked out first and put back afterwards.
        const OdGePoint3d location = m_matrix * block.location;
        movePlacement(PlaneMap(m_matrix, block.normal), block, &MLeaderBlockData::location);
        block.location = location;
        // The stored matrix carries the same placement again and has to follow; its last row isn't
        // stored.
        const OdGeMatrix3d matrix = m_matrix * matrixOfRows(block.matrix);
        std::copy_n(&matrix.entry[0][0], 4, block.matrix.begin());
        std::copy_n(&matrix.entry[1][0], 4, block.matrix.begin() + 4);
        std::copy_n(&matrix.entry[2][0], 4, block.matrix.begin() + 8);
    }

    // The body itself stays untouched; only the matrix that places it is extended.
    bool place(std::vector<double>& rows) const {
        const OdGeMatrix3d matrix = m_matrix * matrixOfRows(rows);
        rows.clear();
        // For the identity nothing is written, and the empty list stands for it.
        for (int row = 0; row < 3 && !matrix.isIdentity(); ++row)
            rows.insert(rows.end(), matrix[row], matrix[row] + 4);
        return true;
    }

    void movePoints(LinearDimensionData& data, const PlaneMap& map) const {
        move(data.extension1, data.extension2, data.dimensionLine);
        // The angle is measured in the dimension's plane, unlike the points, which are in the
        // world.
        if (auto* rotated = data.as<RotatedDimensionData>())
            rotated->rotation = map.angle(rotated->rotation);
    }
    void movePoints(Angular2LineDimensionData& data, const PlaneMap& map) const {
        move(data.line1Start, data.line1End, data.line2Start, data.line2End);
        // Unlike the four ends of the lines, this point is in the dimension's plane and needs the
        // old elevation.
        data.arcPoint = map.point(data.arcPoint, data.elevation);
    }
    void movePoints(Angular3PointDimensionData& data, const PlaneMap&) const {
        move(data.arcPoint, data.extension1, data.extension2, data.center);
    }
    void movePoints(ArcDimensionData& data, const PlaneMap& map) const {
        move(data.arcPoint, data.extension1, data.extension2, data.center, data.leader1, data.leader2);
        data.startAngle = map.angle(data.startAngle);
        data.endAngle = map.angle(data.endAngle);
        // The arc runs counterclockwise, so a mirroring exchanges its ends.
        if (map.mirrors)
            std::swap(data.startAngle, data.endAngle);
    }
    void movePoints(RadialDimensionData& data, const PlaneMap&) const { move(data.center, data.chordPoint); }
    void movePoints(DiametricDimensionData& data, const PlaneMap&) const { move(data.chordPoint, data.farChordPoint); }
    void movePoints(RadialLargeDimensionData& data, const PlaneMap&) const {
        move(data.center, data.chordPoint, data.overrideCenter, data.jogPoint);
    }
    void movePoints(OrdinateDimensionData& data, const PlaneMap&) const {
        move(data.origin, data.feature, data.leaderEnd);
    }

    // Held by reference, so the matrix must outlive the Mover.
    const OdGeMatrix3d& m_matrix;
};

template <class Data> RecordPtr pieceOf(const EntityData& whole, Data piece) {
    copyProperties(whole, piece);
    return makeRecord(std::move(piece));
}

} // namespace

// Mover decides whether the kind can hold the result. On failure the record is unchanged, and the
// caller may try its stretchable form.
OdResult transformRecord(EntityData& entity, const OdGeMatrix3d& matrix) {
    return visitRecord(entity, Mover(matrix)) ? eOk : eCannotScaleNonUniformly;
}

// The polyline must still have its old normal and elevation, so move the vertices before it. The
// height stays with the polyline; the vertex gets z = 0.
void transformVertex(Vertex2dData& vertex, const Polyline2dData& polyline, const OdGeMatrix3d& matrix) {
    const PlaneMap map(matrix, polyline.normal);
    vertex.position = OdGePoint3d(map.point(vertex.position.convert2d(), polyline.elevation));
    vertex.startWidth *= map.scale;
    vertex.endWidth *= map.scale;
    vertex.bulge = map.bulge(vertex.bulge);
    // Without the flag the number isn't a direction.
    if (vertex.flags & VertexData::HasTangent)
        vertex.tangent = map.angle(vertex.tangent);
}

// Gives ellipses and lines that any matrix can move, with the look of the original. Empty for
// kinds that aren't circles, arcs or polylines, and for polylines without segments.
std::vector<RecordPtr> stretchableFormOf(const EntityData& entity) {
    std::vector<RecordPtr> records;
    if (const auto* circle = entity.as<CircularData>()) {
        EllipseData ellipse;
        setEllipse(ellipse, OdGeEllipArc3d(arcOf(*circle)));
        records.push_back(pieceOf(entity, std::move(ellipse)));
    } else if (const auto* light = entity.as<PolylineData>()) {
        records = piecesOf(*light);
    } else if (const auto* heavy = entity.as<Polyline2dData>()) {
        records = piecesOf(lightPolylineOf(*heavy));
    }
    // Arcs out of a polyline would still refuse an uneven stretch, so each is replaced by its
    // ellipse.
    for (RecordPtr& record : records)
        if (const auto* arc = record->as<ArcData>())
            record = std::move(stretchableFormOf(*arc).front());
    return records;
}

std::vector<RecordPtr> piecesOf(const PolylineData& polyline) {
    std::vector<RecordPtr> pieces;
    for (size_t index = 0; index < segmentCount(polyline); ++index) {
        // The closing segment runs from the last point to the first.
        const OdGePoint2d start = polyline.points[index], end = polyline.points[(index + 1) % polyline.points.size()];
        const double bulge = polyline.bulgeAt(index);
        if (odIsArcSegment(start, end, bulge)) {
            const OdGeCircArc2d curve(start, end, bulge);
            ArcData arc;
            arc.center = OdGePoint3d(curve.center(), polyline.elevation);
            arc.radius = curve.radius();
            // Arcs run counterclockwise, while a negative bulge runs clockwise, so its ends are
            // exchanged. With a bulge of -1 from (0, 0) to (2, 0), the arc goes from 0 to 180
            // degrees around (1, 0).
            arc.startAngle = ((bulge > 0 ? start : end) - curve.center()).angle();
            arc.endAngle = ((bulge > 0 ? end : start) - curve.center()).angle();
            arc.normal = polyline.normal;
            arc.thickness = polyline.thickness;
            pieces.push_back(pieceOf(polyline, std::move(arc)));
        } else if (start != end) {
            LineData line;
            // Line ends are stored in the world, whereas the arc above keeps its centre in the
            // plane. Points that coincide leave no piece.
            line.start = planePointToWorld(OdGePoint3d(start, polyline.elevation), polyline.normal);
            line.end = planePointToWorld(OdGePoint3d(end, polyline.elevation), polyline.normal);
            line.normal = polyline.normal;
            line.thickness = polyline.thickness;
            pieces.push_back(pieceOf(polyline, std::move(line)));
        }
    }
    return pieces;
}

// Takes over the look only; geometry such as normal and thickness is up to the caller.
void copyProperties(const EntityData& from, EntityData& to) {
    to.layer = from.layer;
    to.color = from.color;
    to.linetype = from.linetype;
    to.linetypeScale = from.linetypeScale;
    to.lineWeight = from.lineWeight;
    to.transparency = from.transparency;
    to.invisible = from.invisible;
    // Extra data isn't created just to hold nothing. Where the target already has some, an empty
    // name is copied too, or its old colour name would remain beside the new colour.
    if (to.extra || !from.extra->colorName.isEmpty()) {
        to.extra.ensure().colorName = from.extra->colorName;
        to.extra.ensure().colorObject = from.extra->colorObject;
    }
}
