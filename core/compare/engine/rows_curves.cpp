/*
 * Describes how each kind of curve is compared. `curveKinds` returns one entry per kind, which
 * joins the common rows with the rows of the kind and adds two functions: one gives a flat point
 * that stands for the curve's place, the other tells whether two curves match in their main
 * geometry. The functions in the rows take most values from the entity's record; area, and whether
 * a spline is closed or planar, come from the opened curve. Values that follow from other rows are
 * marked Derived. Circles and arcs share their centre and match functions through CircularData, as
 * construction lines and rays share theirs through InfiniteLineData.
 */
#include "core/compare/engine/kinds_p.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/geometry/geometry.h"
#include "kit/ge/polygon.h"

namespace WfDiffTr {

namespace {

// For what the record doesn't hold and the curve object has to work out.
OdSmartPtr<OdDbCurve> opened(const Subject& subject) {
    return subject.id.open<OdDbCurve>();
}

// A curve that can't tell its area counts as 0, and the sign is dropped.
double areaOf(const Subject& subject) {
    return std::abs(opened(subject)->getArea().value_or(0));
}

// The record keeps the centre in the plane of the normal. Under different normals equal stored
// centres can be different places, so rows, anchors and matches all use the world point.
template <class Data> OdGePoint3d centerOf(const Data& circle) {
    return planePointToWorld(circle.center, circle.normal);
}

// `point` may be a pointer to a member, a function or a lambda, since `std::invoke` takes them
// all. Both subjects must hold `Data` or a type derived from it.
template <class Data, class Point> bool haveNear(const Subject& a, const Subject& b, Point point) {
    return std::invoke(point, a.data<Data>()).isEqualTo(std::invoke(point, b.data<Data>()), kNearTolerance);
}

// An absolute tolerance, whatever the size of the numbers: radii that differ by 1e-11 are the
// same, by 1e-9 they are not.
bool isSameNumber(double a, double b) {
    return std::abs(a - b) <= 1e-10;
}

OdGePoint2d flat(const OdGePoint3d& point) {
    return point.convert2d();
}

// Reads only x and y, so it takes lists of 2D and of 3D points. An empty list gives a default
// point instead of reading past its end.
template <class List> OdGePoint2d firstOf(const List& points) {
    return points.empty() ? OdGePoint2d() : OdGePoint2d(points[0].x, points[0].y);
}

// Points and lines

PropertyRows pointRows() {
    return rowsOf<PointData>({
        {30, kGeometry, QT_TR_NOOP("位置坐标"), kAlways, &PointData::position},
        {31, kGeneral, QT_TR_NOOP("厚度"), "Thickness", &PointData::thickness},
    });
}

PropertyRows lineRows() {
    // The rows below capture it by value, because they are called after this function has
    // returned.
    const auto way = [](const LineData& line) { return line.end - line.start; };
    return rowsOf<LineData>({
        {5, kGeneral, QT_TR_NOOP("厚度"), "Thickness", &LineData::thickness},
        {16, kGeometry, QT_TR_NOOP("起点"), kAlways, &LineData::start},
        {17, kGeometry, QT_TR_NOOP("终点"), kAlways, &LineData::end},
        {18, kGeometry, QT_TR_NOOP("增量"), kAlways, way, Derived},
        {15, kGeometry, QT_TR_NOOP("长度"), kAlways, [way](const LineData& line) { return way(line).length(); },
         Derived},
        {13, kGeometry, QT_TR_NOOP("角度"), kAlways,
         // A line without length has no direction of its own.
         [way](const LineData& line) {
             // The length is taken in space but the angle in plan: a way of (1, 1, 5) gives the
             // angle of (1, 1), which is 45 degrees. A way of (0.0005, 0.0005, 0) is about 0.0007
             // long, below the limit, and gives 0, so that rounding noise doesn't show up as a
             // turn.
             const bool isPoint = way(line).length() < 0.001;
             return direction(isPoint ? 0 : way(line).convert2d().angle());
         },
         Derived},
    });
}

PropertyRows infiniteLineRows() {
    // The stored length of the direction has no meaning for an endless line: (2, 0, 0) and (1, 0,
    // 0) give the same value. The second point is built from this unit vector too, so it doesn't
    // depend on that length either.
    const auto unit = [](const InfiniteLineData& line) { return line.direction.normal(); };
    return rowsOf<InfiniteLineData>({
        {16, kGeometry, QT_TR_NOOP("基点坐标"), kAlways, &InfiniteLineData::basePoint},
        {17, kGeometry, QT_TR_NOOP("第二点坐标"), kAlways,
         [unit](const InfiniteLineData& line) { return line.basePoint + unit(line); }, Derived},
        {11, kGeometry, QT_TR_NOOP("方向矢量"), kAlways, unit},
    });
}

// The sense of the direction counts, so a line that points the opposite way is no match. For a ray
// that is the other half of the line.
bool matchInfiniteLines(const Subject& a, const Subject& b) {
    return haveNear<InfiniteLineData>(a, b, &InfiniteLineData::basePoint) &&
           haveNear<InfiniteLineData>(a, b, [](const InfiniteLineData& line) { return line.direction.normal(); });
}

// Circles, arcs and ellipses

PropertyRows circleRows() {
    // The radius decides diameter, circumference and area, hence their Derived mark: a radius of 3
    // gives 6, 18.85 and 28.27. Centre and normal stand for themselves.
    return rowsOf<CircleData>({
        {5, kGeneral, QT_TR_NOOP("厚度"), "Thickness", &CircleData::thickness},
        {21, kGeometry, QT_TR_NOOP("圆心"), kAlways, centerOf<CircleData>},
        {19, kGeometry, QT_TR_NOOP("半径"), kAlways, &CircleData::radius},
        {20, kGeometry, QT_TR_NOOP("直径"), kAlways, [](const CircleData& c) { return c.radius * 2; }, Derived},
        {15, kGeometry, QT_TR_NOOP("周长"), kAlways, [](const CircleData& c) { return c.radius * Od2PI; }, Derived},
        {12, kGeometry, QT_TR_NOOP("面积"), kAlways, [](const CircleData& c) { return OdPI * c.radius * c.radius; },
         Derived},
        {11, kGeometry, QT_TR_NOOP("法向量"), kAlways, &CircleData::normal},
    });
}

// Adds a full turn when the arc runs across the zero direction: from 350 to 10 degrees the
// difference is -340, so the sweep is 20. Equal angles give 0. Total angle, arc length and area
// all build on this.
double sweepOf(const ArcData& arc) {
    const double sweep = arc.endAngle - arc.startAngle;
    return sweep < 0 ? sweep + Od2PI : sweep;
}

PropertyRows arcRows() {
    // The area is that between the arc and its chord, not the sector up to the centre. With radius
    // 2 and a sweep of half a turn it is 4 * (pi - 0) / 2 = 6.28, half the disc. Start and end
    // point come from the curve that `arcOf` builds, whereas both angles are the stored ones.
    return rowsOf<ArcData>({
        {5, kGeneral, QT_TR_NOOP("厚度"), "Thickness", &ArcData::thickness},
        {16, kGeometry, QT_TR_NOOP("起点"), kAlways, [](const ArcData& arc) { return arcOf(arc).startPoint(); },
         Derived},
        {21, kGeometry, QT_TR_NOOP("圆心"), kAlways, centerOf<ArcData>},
        {17, kGeometry, QT_TR_NOOP("端点"), kAlways, [](const ArcData& arc) { return arcOf(arc).endPoint(); }, Derived},
        {19, kGeometry, QT_TR_NOOP("半径"), kAlways, &ArcData::radius},
        {22, kGeometry, QT_TR_NOOP("起点角度"), kAlways, [](const ArcData& arc) { return direction(arc.startAngle); }},
        {23, kGeometry, QT_TR_NOOP("端点角度"), kAlways, [](const ArcData& arc) { return direction(arc.endAngle); }},
        {24, kGeometry, QT_TR_NOOP("总角度"), kAlways, [](const ArcData& arc) { return odToDegrees(sweepOf(arc)); },
         Derived},
        {15, kGeometry, QT_TR_NOOP("弧长"), kAlways, [](const ArcData& arc) { return sweepOf(arc) * arc.radius; },
         Derived},
        {12, kGeometry, QT_TR_NOOP("面积"), kAlways,
         [](const ArcData& arc) { return arc.radius * arc.radius * (sweepOf(arc) - std::sin(sweepOf(arc))) / 2; },
         Derived},
        {11, kGeometry, QT_TR_NOOP("法向量"), kAlways, &ArcData::normal},
    });
}

// Reads CircularData, which is why the arcs can use it as well. The normal takes no part in the
// match; it has a row of its own.
bool matchCircles(const Subject& a, const Subject& b) {
    return haveNear<CircularData>(a, b, centerOf<CircularData>) &&
           isSameNumber(a.data<CircularData>().radius, b.data<CircularData>().radius);
}

// Compares the angles as they are stored, without normalizing them, so 0 and a full turn count as
// different.
bool matchArcs(const Subject& a, const Subject& b) {
    return matchCircles(a, b) && isSameNumber(a.data<ArcData>().startAngle, b.data<ArcData>().startAngle) &&
           isSameNumber(a.data<ArcData>().endAngle, b.data<ArcData>().endAngle);
}

PropertyRows ellipseRows() {
    // True angles from the major axis; the end lies above the start.
    const auto startAngle = [](const EllipseData& ellipse) {
        // The curve runs by a parameter, which equals the true angle only on the axes, so it has
        // to be converted. Normalizing first brings a negative start into the first turn: -90
        // degrees becomes 270.
        const OdGeEllipArc3d curve = ellipseOf(ellipse);
        return direction(curve.angleAtParam(odNormalizeAngle(curve.startAng())));
    };
    const auto endAngle = [](const EllipseData& ellipse) {
        const OdGeEllipArc3d curve = ellipseOf(ellipse);
        // Adding the length of the interval to the normalized start keeps the end from falling
        // below it. A start of 270 degrees and a length of 180 give 450, which the last step
        // brings back to 90.
        const double parameter = odNormalizeAngle(curve.startAng()) + curve.interval().length();
        const double degrees = odToDegrees(curve.angleAtParam(parameter));
        // Exactly 360 stays as it is: a full ellipse from 0 ends at 360, where `fmod` would turn
        // it into 0 and make the end look like the start.
        return WfDiffDirection{degrees > 360 ? std::fmod(degrees, 360) : degrees};
    };
    // No row holds the normal. This vector shows a tilt about the major axis, which the major axis
    // alone can't tell.
    const auto minorAxis = [](const EllipseData& ellipse) { return ellipseOf(ellipse).minorVector(); };
    // The ratio is used without its sign, for the row and for the minor radius alike: a major axis
    // of length 10 with a ratio of -0.5 gives a minor radius of 5. The area comes from the opened
    // curve, so its function needs the Subject and not only the record.
    return rowsOf<EllipseData>({
        {16, kGeometry, QT_TR_NOOP("起点"), kAlways,
         [](const EllipseData& ellipse) { return ellipseOf(ellipse).startPoint(); }, Derived},
        {21, kGeometry, QT_TR_NOOP("圆心"), kAlways, &EllipseData::center},
        {17, kGeometry, QT_TR_NOOP("端点"), kAlways,
         [](const EllipseData& ellipse) { return ellipseOf(ellipse).endPoint(); }, Derived},
        {27, kGeometry, QT_TR_NOOP("长轴半径"), kAlways,
         [](const EllipseData& ellipse) { return ellipse.majorAxis.length(); }, Derived},
        {28, kGeometry, QT_TR_NOOP("短轴半径"), kAlways,
         [](const EllipseData& ellipse) { return ellipse.majorAxis.length() * std::abs(ellipse.axisRatio); }, Derived},
        {29, kGeometry, QT_TR_NOOP("半径比例"), kAlways,
         [](const EllipseData& ellipse) { return std::abs(ellipse.axisRatio); }},
        {22, kGeometry, QT_TR_NOOP("起点角度"), kAlways, startAngle},
        {23, kGeometry, QT_TR_NOOP("端点角度"), kAlways, endAngle},
        {25, kGeometry, QT_TR_NOOP("长轴矢量"), kAlways, &EllipseData::majorAxis},
        {26, kGeometry, QT_TR_NOOP("短轴矢量"), kAlways, minorAxis},
        {12, kGeometry, QT_TR_NOOP("面积"), kAlways,
         [](const EllipseData&, const Subject& subject) { return areaOf(subject); }, Derived},
    });
}

// Polylines

PropertyRows polylineRows() {
    // The widths have one value for each vertex, in the order of the points, while thickness,
    // elevation and global width have one for the whole polyline. The length takes the bulges and
    // the closing segment into account, so it isn't just the sum of the distances between the
    // points.
    return rowsOf<PolylineData>({
        {5, kGeneral, QT_TR_NOOP("厚度"), "Thickness", &PolylineData::thickness},
        {86, kGeometry, QT_TR_NOOP("顶点坐标"), kAlways, &PolylineData::points},
        {88, kGeometry, QT_TR_NOOP("起点宽度"), "StartWidth",
         [](const PolylineData& p) {
             // The inner function refers to the polyline's own data instead of copying it, so it
             // mustn't be called once that data is gone. The same holds for the end widths and the
             // bulges below.
             return Numbers{p.points.size(), [&p](size_t i) { return p.widthsAt(i).start; }};
         }},
        {89, kGeometry, QT_TR_NOOP("终点宽度"), "EndWidth",
         [](const PolylineData& p) {
             return Numbers{p.points.size(), [&p](size_t i) { return p.widthsAt(i).end; }};
         }},
        {90, kGeometry, QT_TR_NOOP("全局宽度"), "GlobalWidth", &PolylineData::constantWidth},
        {14, kGeometry, QT_TR_NOOP("标高"), "Elevation", &PolylineData::elevation},
        {12, kGeometry, QT_TR_NOOP("面积"), kAlways,
         [](const PolylineData&, const Subject& subject) { return areaOf(subject); }, Derived},
        {15, kGeometry, QT_TR_NOOP("长度"), kAlways,
         [](const PolylineData& p) { return odPolylineLength(p.points, p.bulges, p.closed); }, Derived},
        {85, kGeometry, QT_TR_NOOP("闭合"), kAlways, &PolylineData::closed},
        {91, kGeometry, QT_TR_NOOP("线型生成"), "LineTypeGen",
         [](const PolylineData& p) { return Word{p.linetypeRunsThrough ? QT_TR_NOOP("启用") : QT_TR_NOOP("禁用")}; }},
        // How far the middle of each segment lies off its chord. Without it an arc could swing to the other side.
        {kHiddenGeometry, kGeometry, "", kAlways,
         [](const PolylineData& p) {
             // One number for each segment, not for each vertex. As a distance it can be compared
             // by a tolerance for lengths, which a bare bulge can't: the same bulge bends a long
             // segment much further than a short one.
             return Numbers{segmentCount(p), [&p](size_t i) {
                                const double bulge = p.bulgeAt(i);
                                // The modulo leads the closing segment back to the first point:
                                // with 4 points, segment 3 runs from point 3 to point 0.
                                const OdGeVector2d chord = p.points[(i + 1) % p.points.size()] - p.points[i];
                                // A half circle has a bulge of 1, so over a chord of 10 its middle
                                // lies 5 away, which is its radius. A bulge of -1 gives -5, and
                                // this sign tells the two sides apart. Straight segments skip the
                                // length.
                                return bulge == 0 ? 0 : bulge * chord.length() / 2;
                            }};
         },
         Hidden},
        {kHiddenNormal, kGeometry, "", kAlways, &PolylineData::normal, Hidden},
    });
}

// With both ends given, `std::equal` also demands the same number of points, so a missing vertex
// is no match. The order counts too: the same outline begun at another vertex doesn't match.
// Bulges, widths and elevation are left to the rows.
bool matchPolylines(const Subject& a, const Subject& b) {
    const std::vector<OdGePoint2d>&first = a.data<PolylineData>().points, &second = b.data<PolylineData>().points;
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
                      [](auto& p, auto& q) { return p.isEqualTo(q, kNearTolerance); });
}

/// All of them, whatever their type.
std::vector<OdGePoint3d> verticesOf(const Polyline3dData& polyline) {
    std::vector<OdGePoint3d> points;
    for (const OdDbObjectId id : polyline.vertices) {
        // An id without a readable vertex is passed over, so the result may be shorter than the
        // list of ids. The others keep their order.
        if (const auto* vertex = id.data<VertexData>())
            points.push_back(vertex->position);
    }
    return points;
}

PropertyRows polyline3dRows() {
    return rowsOf<Polyline3dData>({
        {87, kGeometry, QT_TR_NOOP("顶点"), kAlways, verticesOf, Hidden | ShownIfAdded},
        {93, kGeometry, QT_TR_NOOP("拟合/平滑"), kAlways,
         [](const Polyline3dData& polyline) {
             // The curve type is only looked at once the flag says that the polyline is smoothed.
             // Whatever isn't 5 then reads as cubic.
             return Word{!(polyline.flags & Polyline3dData::SplineFit) ? QT_TR_NOOP("无")
                         : polyline.curveType == 5                     ? QT_TR_NOOP("二次")
                                                                       : QT_TR_NOOP("三次")};
         }},
        {85, kGeometry, QT_TR_NOOP("闭合"), kAlways,
         [](const Polyline3dData& polyline) { return bool(polyline.flags & Polyline3dData::Closed); }},
    });
}

// Splines and helixes

const char* parameterizationText(int parameterization) {
    // Numbers without an entry share one word, so two unknown ones read alike.
    switch (parameterization) {
    case 0: return QT_TR_NOOP("弦");
    case 1: return QT_TR_NOOP("弦长平方根");
    case 2: return QT_TR_NOOP("归一化");
    case 15: return QT_TR_NOOP("自定义");
    default: return QT_TR_NOOP("未定义");
    }
}

// The fit points themselves decide the type of a spline, not a flag. Rows, anchor and match all
// ask here, so that they agree on it.
bool hasFitPoints(const SplineData& spline) {
    return !spline.fitPoints.empty();
}

/// A value that only splines of one type have: those through fit points, or those with control points.
template <bool fitted, class Getter> auto onlyIf(Getter getter) {
    // Applied to a pointer to a member, the getter yields a reference, which an optional can't
    // hold; `decay_t` makes it a plain value, so lists are copied.
    return [getter](const SplineData& spline) {
        using Value = std::decay_t<decltype(std::invoke(getter, spline))>;
        // For a spline with 5 fit points the row for their number gives 5, and the row for the
        // number of control points gives nothing. The getter isn't called for the wrong type.
        return hasFitPoints(spline) == fitted ? std::optional<Value>(std::invoke(getter, spline)) : std::nullopt;
    };
}

/// In hundredths of the whole length, so that the common tolerance means a thousandth.
std::vector<double> scaledKnots(const SplineData& spline) {
    std::vector<double> knots = spline.knots;
    // Without knots there is neither a first nor a last one to read.
    const double start = knots.empty() ? 0 : knots.front(), length = knots.empty() ? 0 : knots.back() - start;
    // Only the proportions remain: 10, 10, 12, 14, 14 and 0, 0, 2, 4, 4 both become 0, 0, 50, 100,
    // 100. Knots that are all equal have no length to divide by and become 0.
    for (double& knot : knots)
        knot = length > 0 ? (knot - start) / length * 100 : 0;
    return knots;
}

PropertyRows splineRows() {
    // The rows for fit points and those for control points exclude each other through `onlyIf`, so
    // a spline that changed its type loses the values of one group and gains those of the other.
    // Whether it is closed is read twice: the row with a label asks the opened curve, the hidden
    // one takes the stored flags as 1 or 0.
    return rowsOf<SplineData>({
        {114, kGeometry, QT_TR_NOOP("方式"), kAlways,
         [](const SplineData& spline) {
             return Word{hasFitPoints(spline) ? QT_TR_NOOP("拟合") : QT_TR_NOOP("控制点")};
         }},
        {116, kGeometry, QT_TR_NOOP("拟合点数"), kAlways,
         onlyIf<true>([](const SplineData& spline) { return int(spline.fitPoints.size()); }), Derived},
        {115, kGeometry, QT_TR_NOOP("拟合点"), kAlways, onlyIf<true>(&SplineData::fitPoints), Hidden},
        {120, kGeometry, QT_TR_NOOP("节点参数化"), kAlways, onlyIf<true>([](const SplineData& spline) {
             return Word{parameterizationText(spline.knotParameterization)};
         })},
        {117, kGeometry, QT_TR_NOOP("拟合阶数"), kAlways, onlyIf<true>(&SplineData::degree)},
        {122, kGeometry, QT_TR_NOOP("控制点数"), kAlways,
         onlyIf<false>([](const SplineData& spline) { return int(spline.controlPoints.size()); }), Hidden | Derived},
        {123, kGeometry, QT_TR_NOOP("控制点坐标"), kAlways, onlyIf<false>(&SplineData::controlPoints), Hidden},
        {125, kGeometry, QT_TR_NOOP("权值"), kAlways, onlyIf<false>(&SplineData::weights), Hidden},
        {124, kGeometry, QT_TR_NOOP("阶数"), kAlways, onlyIf<false>(&SplineData::degree)},
        {kHiddenGeometry, kGeometry, "", kAlways, onlyIf<false>(scaledKnots), Hidden},
        {85, kGeometry, QT_TR_NOOP("闭合"), kAlways,
         [](const SplineData&, const Subject& subject) { return opened(subject)->isClosed(); }, Derived},
        {127, kGeometry, QT_TR_NOOP("平面"), kAlways,
         [](const SplineData&, const Subject& subject) { return opened(subject)->isPlanar(); }, Derived},
        {kHiddenGeometry, kGeometry, "", kAlways,
         [](const SplineData& spline) { return double(spline.closed || spline.periodic); }, Hidden | OnlyHashed},
        {118, kGeometry, QT_TR_NOOP("拟合起点切线"), kAlways, onlyIf<true>(&SplineData::startTangent)},
        {119, kGeometry, QT_TR_NOOP("拟合终点切线"), kAlways, onlyIf<true>(&SplineData::endTangent)},
        {121, kGeometry, QT_TR_NOOP("拟合公差"), kAlways, onlyIf<true>(&SplineData::fitTolerance)},
    });
}

// Takes the first point of the list that defines the spline, by the same test as the rows. A
// spline without points in that list gets the default point of `firstOf`.
OdGePoint2d splineAnchor(const Subject& subject) {
    const auto& spline = subject.data<SplineData>();
    return firstOf(hasFitPoints(spline) ? spline.fitPoints : spline.controlPoints);
}

PropertyRows helixRows() {
    // Any value besides 0 and 2 reads as turns.
    const auto constraintText = [](const HelixData& helix) {
        return Word{helix.constraint == 2   ? QT_TR_NOOP("高度")
                    : helix.constraint == 0 ? QT_TR_NOOP("圈高")
                                            : QT_TR_NOOP("圈")};
    };
    // Height, base radius and slope aren't read from the record directly but worked out by
    // `shapeOf`. The slope is normalized before it becomes a direction, so -10 degrees shows as
    // 350.
    return rowsOf<HelixData>({
        {221, kGeometry, QT_TR_NOOP("位置坐标"), kAlways, &HelixData::axisPoint},
        {222, kGeometry, QT_TR_NOOP("约束"), kAlways, constraintText},
        {223, kGeometry, QT_TR_NOOP("高度"), kAlways, [](const HelixData& helix) { return shapeOf(helix).height; }},
        {224, kGeometry, QT_TR_NOOP("圈"), kAlways, &HelixData::turns},
        {225, kGeometry, QT_TR_NOOP("圈高"), kAlways, &HelixData::turnHeight},
        {226, kGeometry, QT_TR_NOOP("底面半径"), kAlways,
         [](const HelixData& helix) { return shapeOf(helix).baseRadius; }},
        {227, kGeometry, QT_TR_NOOP("顶面半径"), kAlways, &HelixData::topRadius},
        {228, kGeometry, QT_TR_NOOP("扭曲"), kAlways,
         [](const HelixData& helix) {
             return Word{helix.counterClockwise ? QT_TR_NOOP("逆时针") : QT_TR_NOOP("顺时针")};
         }},
        {229, kGeometry, QT_TR_NOOP("圈斜度"), kAlways,
         [](const HelixData& helix) { return direction(odNormalizeAngle(shapeOf(helix).slope)); }},
    });
}

} // namespace

std::vector<ComparedKind> curveKinds() {
    // Ellipses, construction lines, rays, splines and helixes go without the material row. None of
    // the curves has the associative row.
    const PropertyRows plain = commonRows(false, false), withMaterial = commonRows(true, false);
    // An anchor must be taken from the data of its own kind, as `data` is asked for one fixed
    // type. Points always match, for beyond their position they have no geometry to test. For
    // ellipses and helixes only the centre or the axis point has to agree, and the rows tell the
    // rest.
    return {
        {OdDbKind::Point, "CmpPt", allRows(withMaterial, pointRows()),
         [](const Subject& s) { return flat(s.data<PointData>().position); },
         [](const Subject&, const Subject&) { return true; }},
        {OdDbKind::Line, "CmpLn", allRows(withMaterial, lineRows()),
         [](const Subject& s) { return flat(s.data<LineData>().start); },
         [](const Subject& a, const Subject& b) {
             // Start is held against start and end against end, so the same line drawn the other
             // way round is no match.
             return haveNear<LineData>(a, b, &LineData::start) && haveNear<LineData>(a, b, &LineData::end);
         }},
        {OdDbKind::Circle, "CmpCir", allRows(withMaterial, circleRows()),
         [](const Subject& s) { return flat(centerOf(s.data<CircularData>())); }, matchCircles},
        {OdDbKind::Arc, "CmpArc", allRows(withMaterial, arcRows()),
         [](const Subject& s) { return flat(centerOf(s.data<CircularData>())); }, matchArcs},
        {OdDbKind::Ellipse, "CmpElp", allRows(plain, ellipseRows()),
         [](const Subject& s) { return flat(s.data<EllipseData>().center); },
         [](const Subject& a, const Subject& b) { return haveNear<EllipseData>(a, b, &EllipseData::center); }},
        {OdDbKind::Xline, "CmpXln", allRows(plain, infiniteLineRows()),
         [](const Subject& s) { return flat(s.data<InfiniteLineData>().basePoint); }, matchInfiniteLines},
        {OdDbKind::Ray, "CmpRay", allRows(plain, infiniteLineRows()),
         [](const Subject& s) { return flat(s.data<InfiniteLineData>().basePoint); }, matchInfiniteLines},
        {OdDbKind::Polyline, "CmpPl", allRows(withMaterial, polylineRows()),
         [](const Subject& s) { return firstOf(s.data<PolylineData>().points); }, matchPolylines},
        {OdDbKind::Polyline3d, "CmpPl3", allRows(withMaterial, polyline3dRows()),
         [](const Subject& s) { return firstOf(verticesOf(s.data<Polyline3dData>())); },
         [](const Subject& a, const Subject& b) {
             // Collects the vertices of both anew on each call, since the record holds only their
             // ids.
             return areNear(verticesOf(a.data<Polyline3dData>()), verticesOf(b.data<Polyline3dData>()));
         }},
        {OdDbKind::Spline, "CmpSpl", allRows(plain, splineRows()), splineAnchor,
         [](const Subject& a, const Subject& b) {
             // The points aren't compared here. It only keeps a spline through fit points from
             // matching one with control points, as hardly any of their geometry rows could be
             // held against each other.
             return hasFitPoints(a.data<SplineData>()) == hasFitPoints(b.data<SplineData>());
         }},
        {OdDbKind::Helix, "CmpHlx", allRows(plain, helixRows()),
         [](const Subject& s) { return flat(s.data<HelixData>().axisPoint); },
         [](const Subject& a, const Subject& b) { return haveNear<HelixData>(a, b, &HelixData::axisPoint); }},
    };
}

} // namespace WfDiffTr
