/*
 * Turns curves into paths and draws the simple entities: lines, arcs, ellipses, splines,
 * polylines, points and viewport frames. appendCurve picks the path call by curve type and hands
 * splines to appendSpline; pathOf and boundaryOf wrap the result as a new path. The draw overloads
 * pass shapes to the painter or its sink, and some add an extrusion along the normal when the
 * entity has a thickness.
 */
#include "kit/gi/entities/entities_p.h"

namespace {

/// What PDMODE asks for, in a square of side 1: the low bits choose a mark, 32 adds a circle and 64 a square.
std::vector<OdGiPath> makePointFigure(int mode) {
    // Marks without a case here, such as 1, leave the figure empty unless a circle or square is
    // added: 33 gives the circle alone.
    std::vector<OdGiPath> figure;
    const auto line = [&](double x0, double y0, double x1, double y1) {
        figure.emplace_back(std::array{OdGePoint3d(x0, y0, 0), OdGePoint3d(x1, y1, 0)});
    };
    // Makes each arm of the diagonal cross as long as those of the upright one, 1 from the middle.
    const double diagonal = std::sqrt(0.5);
    switch (mode & 7) {
    // A path that is started and not continued stands for a dot.
    case 0: figure.emplace_back().start({}); break;
    case 2:
        line(-1, 0, 1, 0);
        line(0, -1, 0, 1);
        break;
    case 3:
        line(-diagonal, -diagonal, diagonal, diagonal);
        line(-diagonal, diagonal, diagonal, -diagonal);
        break;
    case 4: line(0, 0, 0, 0.5); break;
    }
    if (mode & 32)
        figure.push_back(pathOf(OdGeCircArc3d({}, OdGeVector3d::kZAxis, 0.5)));
    if (mode & 64)
        figure.push_back(boundaryOf(std::array{OdGePoint2d(-0.5, -0.5), OdGePoint2d(0.5, 0.5)}));
    return figure;
}

// All 128 figures are made at the first call and kept, so the reference stays valid. The
// conversion to an unsigned number before the remainder keeps a negative mode within the array: -1
// gives figure 127.
const std::vector<OdGiPath>& pointFigure(int mode) {
    static const auto figures = [] {
        std::array<std::vector<OdGiPath>, 128> all;
        for (size_t i = 0; i < all.size(); ++i)
            all[i] = makePointFigure(int(i));
        return all;
    }();
    return figures[size_t(mode) % figures.size()];
}

} // namespace

// Adds one curve per knot span, so that no piece runs across a knot. Repeated knots and those at
// or before the start add nothing, because `to` has to exceed `from`. Knots 0 0 0 1 2 2 2 with the
// range 0 to 1.5 give the pieces 0 to 1 and 1 to 1.5.
void appendSpline(OdGiPath& path, const OdGeNurbCurve3d& spline, const OdGeInterval& range) {
    double from = range.lower;
    for (const double knot : spline.knots()) {
        const double to = std::min(knot, range.upper);
        if (to > from)
            path.addCurve([&](double t) { return spline.evalPoint(t); }, std::exchange(from, to), to);
    }
}

void appendCurve(OdGiPath& path, const OdGeCurve3d& curve) {
    switch (curve.type()) {
    case OdGe::kCircArc3d: {
        const auto& arc = static_cast<const OdGeCircArc3d&>(curve);
        // The arc is given by two perpendicular vectors of the radius' length; the angles count
        // from the first towards the second.
        const OdGeVector3d u = arc.refVec() * arc.radius();
        return path.addArc(arc.center(), u, arc.normal().crossProduct(u), arc.startAng(), arc.interval().length());
    }
    case OdGe::kEllipArc3d: {
        const auto& arc = static_cast<const OdGeEllipArc3d&>(curve);
        return path.addArc(arc.center(), arc.majorVector(), arc.minorVector(), arc.startAng(), arc.interval().length());
    }
    case OdGe::kNurbCurve3d: return appendSpline(path, static_cast<const OdGeNurbCurve3d&>(curve), curve.interval());
    default:
        // Other curves count as straight from start to end. The start is left out if the path
        // already ends in exactly that point, so that joined segments don't repeat it.
        if (path.empty() || path.points().back() != curve.startPoint())
            path.lineTo(curve.startPoint());
        path.lineTo(curve.endPoint());
    }
}

OdGiPath pathOf(const OdGeCurve3d& curve) {
    OdGiPath path;
    appendCurve(path, curve);
    return path;
}

OdGiPath boundaryOf(OdSpan<const OdGePoint2d> points, const OdGeMatrix3d& transform) {
    // Two points are opposite corners: (0, 0) and (2, 1) become (0, 0), (2, 0), (2, 1), (0, 1).
    // This happens before the transform, so that a turned rectangle keeps its shape.
    if (points.size() == 2)
        return boundaryOf(std::array{points[0], OdGePoint2d(points[1].x, points[0].y), points[1],
                                     OdGePoint2d(points[0].x, points[1].y)},
                          transform);
    OdGiPath path;
    for (const OdGePoint2d& point : points)
        path.lineTo(transform * OdGePoint3d(point));
    path.close();
    return path;
}

void draw(Painter& painter, const LineData& line, const OdGiStyle& style) {
    painter.line(line.start, line.end, style);
    if (line.thickness != 0)
        painter.extrude(OdGiPath(std::array{line.start, line.end}), line.normal * line.thickness, style);
}

void draw(Painter& painter, const CircularData& circleOrArc, const OdGiStyle& style) {
    const OdGeCircArc3d arc = arcOf(circleOrArc);
    painter.sink.arc(painter.at, arc, style);
    if (circleOrArc.thickness != 0)
        painter.extrude(pathOf(arc), circleOrArc.normal * circleOrArc.thickness, style);
}

void draw(Painter& painter, const EllipseData& ellipse, const OdGiStyle& style) {
    painter.sink.ellipse(painter.at, ellipseOf(ellipse), style);
}

void draw(Painter& painter, const InfiniteLineData& line, const OdGiStyle& style) {
    // A direction of length 0 defines no line, and nothing is drawn.
    if (line.direction.lengthSqrd() > 0)
        painter.sink.infiniteLine(painter.at, line.basePoint, line.direction, line.is<XlineData>(), style);
}

void draw(Painter& painter, const SplineData& spline, const OdGiStyle& style) {
    // The scratch path is shared through the painter and may still hold an earlier curve.
    painter.scratch.clear();
    appendCurve(painter.scratch, nurbsOf(spline));
    painter.path(painter.scratch, style);
}

void draw(Painter& painter, const Polyline3dData& polyline, const OdGiStyle& style) {
    painter.polyline(OdGiPath(pointsOf(polyline), polyline.flags & VertexOwnerData::Closed).points(), style);
}

void draw(Painter& painter, const PointData& point, const OdGiStyle& style) {
    // The points that a dimension measures between stay dots.
    const auto* layer = point.layer.data<LayerData>();
    const bool isDot = layer && layer->name.iEquals(QStringLiteral("Defpoints"));
    const HeaderVars& vars = painter.vars();
    // A dot goes out as a polyline of a single point, without a figure or PDSIZE.
    if (isDot || vars.pdmode == 0)
        painter.polyline({&point.position, 1}, undashed(style));
    else
        painter.sink.point(painter.at, point.position, pointFigure(vars.pdmode), vars.pdsize, undashed(style));
    if (point.thickness != 0)
        painter.line(point.position, point.position + point.normal * point.thickness, style);
}

void draw(Painter& painter, const ViewportData& viewport, const OdGiStyle& style) {
    if (const auto* block = viewport.owner.data<BlockRecordData>()) {
        // The first viewport in the owner's list is the overall one, which gets no frame. It is
        // recognised by its address; without an owner block the test is left out.
        const auto overall = std::find_if(block->entities.begin(), block->entities.end(),
                                          [](OdDbObjectId id) { return id.data<ViewportData>(); });
        if (overall != block->entities.end() && overall->data<ViewportData>() == &viewport)
            return;
    }
    if (viewport.clipped && viewport.clipEntity.isValid())
        return; // The boundary is an entity of its own.
    const OdGeVector2d half(viewport.width / 2, viewport.height / 2);
    const OdGePoint2d center = viewport.center.convert2d();
    painter.path(boundaryOf(std::array{center - half, center + half}), undashed(style));
}
