/*
 * Describes how hatches and wipeouts are compared: each gets a table of property rows, a function
 * for its anchor point and a function that tells whether two of them match. The rows are getters
 * on the entity's data, and small adapters wrap them so that a fill without a value yields an
 * empty optional. Hatch loops, whether stored as polylines or as edges, are first turned into
 * lists of plane points, and the boundary row, the anchor and the matching all work on these.
 * fillKinds puts the common rows and the specific ones together.
 */
#include "core/compare/engine/kinds_p.h"
#include "kit/db/extra_values.h"
#include "kit/db/geometry/geometry.h"

namespace WfDiffTr {

namespace {

// QT_TR_NOOP only marks a literal for extraction. The constant keeps the untranslated source text,
// so it can serve as a group name in static tables.
constexpr const char* kPattern = QT_TR_NOOP("图案");
constexpr int kEdgeSamples = 24;

// Reads through the gradient pointer, so the pointer has to be set for plain hatches too; the
// enabled field makes the difference.
bool isGradient(const HatchData& hatch) {
    return hatch.gradient->enabled;
}

/// Values that only some fills have.
template <class Getter> auto ifGradient(Getter getter) {
    // The getter is captured by value because the returned lambda outlives this call. Value is
    // decayed since an optional cannot hold a reference, so a getter that returns one has its
    // result copied.
    return [getter](const HatchData& hatch) {
        using Value = std::decay_t<decltype(getter(*hatch.gradient))>;
        return isGradient(hatch) ? std::optional<Value>(getter(*hatch.gradient)) : std::nullopt;
    };
}
template <class Getter> auto unlessGradient(Getter getter) {
    // Solid fills pass here, unlike in ifLines: they still show a type and a pattern name.
    return [getter](const HatchData& hatch) {
        using Value = std::decay_t<decltype(std::invoke(getter, hatch))>;
        return isGradient(hatch) ? std::nullopt : std::optional<Value>(std::invoke(getter, hatch));
    };
}
template <class Getter> auto ifLines(Getter getter) {
    // Needs a hatch that is neither gradient nor solid. std::invoke lets the getter be a member
    // pointer such as &HatchData::patternScale as well as a function.
    return [getter](const HatchData& hatch) {
        using Value = std::decay_t<decltype(std::invoke(getter, hatch))>;
        return isGradient(hatch) || hatch.solidFill ? std::nullopt : std::optional<Value>(std::invoke(getter, hatch));
    };
}

std::optional<OdCmEntityColor> gradientColor(const HatchData& hatch, bool last) {
    const std::vector<HatchData::GradientStop>& stops = hatch.gradient->stops;
    // Only the outer stops are reported, so a change of a stop in between does not show in the
    // colour rows. With a single stop, both rows give the same colour.
    if (!isGradient(hatch) || stops.empty())
        return std::nullopt;
    return (last ? stops.back() : stops.front()).color.entityColor();
}

/// The vertices, and after each the middle of its segment, which tells an arc from its chord.
std::vector<OdGePoint2d> outlineOfPolyline(const HatchLoopData& loop) {
    std::vector<OdGePoint2d> outline;
    for (size_t i = 0; i < loop.points.size(); ++i) {
        // The modulo closes the loop: the segment after the last vertex leads back to the first. A
        // loop of n vertices thus gives 2n points.
        const OdGeVector2d half = (loop.points[(i + 1) % loop.points.size()] - loop.points[i]) / 2;
        // Vertices beyond the end of the bulge list count as starting straight segments.
        const double bulge = i < loop.bulges.size() ? loop.bulges[i] : 0;
        outline.push_back(loop.points[i]);
        // A bulge is the arc's height over half its chord, positive for a counterclockwise arc,
        // which lies to the right of its chord. From (0,0) to (2,0) with bulge 1, half is (1,0),
        // its perpendicular (0,1), and the point pushed is (1,-1), the middle of the half circle.
        // With bulge 0 it is the middle of the chord.
        outline.push_back(loop.points[i] + half - half.perpVector() * bulge);
    }
    return outline;
}

std::vector<OdGePoint2d> outlineOfEdges(const HatchLoopData& loop) {
    std::vector<OdGePoint2d> outline;
    for (const HatchEdgeData& edge : loop.edges) {
        const auto curve = curveOf(edge);
        // A line needs only its ends; other edges are sampled. Neighbouring edges each add their
        // own ends, so a shared corner can appear twice. An edge that is no line and has no curve
        // adds nothing.
        if (edge.type == HatchEdgeData::Line) {
            outline.insert(outline.end(), {edge.start, edge.end});
        } else if (curve) {
            for (const OdGePoint3d& point : curve->getSamplePoints(kEdgeSamples))
                outline.push_back(point.convert2d());
        }
    }
    return outline;
}

WfDiffPolygons boundaryOf(const HatchData& hatch) {
    WfDiffPolygons polygons;
    // One polygon for each loop, in stored order, even when it is empty, so that places in the
    // result agree with places in hatch.loops.
    for (const HatchLoopData& loop : hatch.loops)
        polygons.push_back(loop.flags & HatchLoopData::Polyline ? outlineOfPolyline(loop) : outlineOfEdges(loop));
    return polygons;
}

OdGePoint2d hatchAnchor(const Subject& subject) {
    const auto& loops = subject.data<HatchData>().loops;
    // Without loops, or with an empty first outline, the anchor is the origin. Otherwise it is the
    // first point of the first loop, so it depends on where the loop starts.
    if (loops.empty())
        return {};
    const std::vector<OdGePoint2d> outline =
        loops[0].flags & HatchLoopData::Polyline ? outlineOfPolyline(loops[0]) : outlineOfEdges(loops[0]);
    return outline.empty() ? OdGePoint2d() : outline[0];
}

bool matchHatches(const Subject& a, const Subject& b) {
    const auto isNear = [](const OdGePoint2d& p, const OdGePoint2d& q) { return p.isEqualTo(q, kNearTolerance); };
    const WfDiffPolygons first = boundaryOf(a.data<HatchData>()), second = boundaryOf(b.data<HatchData>());
    // The four-iterator form of std::equal also fails on different lengths. Loops and points are
    // compared by place: the same shape stored from another starting vertex does not match.
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
                      [&](auto& p, auto& q) { return std::equal(p.begin(), p.end(), q.begin(), q.end(), isNear); });
}

Word patternTypeText(const HatchData& hatch) {
    return {hatch.patternType == 0   ? QT_TR_NOOP("用户定义")
            : hatch.patternType == 1 ? QT_TR_NOOP("预定义")
                                     : QT_TR_NOOP("自定义")};
}

const char* islandStyleText(int style) {
    return style == 0 ? QT_TR_NOOP("普通") : style == 1 ? QT_TR_NOOP("外部") : QT_TR_NOOP("忽略");
}

PropertyRows hatchRows() {
    using Gradient = const HatchData::Gradient&;
    // For a gradient, the rows wrapped in unlessGradient and ifLines stay empty; for a solid fill,
    // only those in ifLines. The gradient counts as centred when its shift is within 1e-10 of
    // zero, which absorbs rounding. The area loses its sign.
    return rowsOf<HatchData>({
        {95, kPattern, QT_TR_NOOP("类型"), kAlways, unlessGradient(patternTypeText)},
        {96, kPattern, QT_TR_NOOP("图案名"), kAlways,
         unlessGradient([](const HatchData& hatch) { return &hatch.patternName; })},
        {109, kPattern, QT_TR_NOOP("渐变色名称"), kAlways, ifGradient([](Gradient gradient) { return gradient.name; })},
        {97, kPattern, QT_TR_NOOP("注释性"), "Annotative", isAnnotative},
        {98, kPattern, QT_TR_NOOP("注释性比例"), "AnnotativeScale", annotationScale},
        {99, kPattern, QT_TR_NOOP("角度"), "PatternAngle",
         ifLines([](const HatchData& hatch) { return direction(hatch.patternAngle); })},
        {101, kPattern, QT_TR_NOOP("比例"), "PatternScale", ifLines(&HatchData::patternScale)},
        {102, kPattern, QT_TR_NOOP("原点"), "PatternOriginal", patternOriginOf},
        {100, kPattern, QT_TR_NOOP("间距"), "PatternSpace", ifLines(&HatchData::patternScale)},
        {103, kPattern, QT_TR_NOOP("双向"), "PatternDouble", ifLines(&HatchData::patternDouble)},
        {104, kPattern, QT_TR_NOOP("关联"), "PatternAssociative", &HatchData::associative},
        {106, kPattern, QT_TR_NOOP("孤岛检测样式"), "PatternStyle",
         [](const HatchData& hatch) { return Word{islandStyleText(hatch.style)}; }},
        {105, kPattern, QT_TR_NOOP("背景色"), "PatternBackColor", ifLines(patternBackgroundOf)},
        {110, kPattern, QT_TR_NOOP("渐变色颜色1"), kAlways,
         [](const HatchData& hatch) { return gradientColor(hatch, false); }},
        {111, kPattern, QT_TR_NOOP("渐变色颜色2"), kAlways,
         [](const HatchData& hatch) { return gradientColor(hatch, true); }},
        {112, kPattern, QT_TR_NOOP("渐变色角度"), "GradientAngle",
         ifGradient([](Gradient gradient) { return direction(gradient.angle); })},
        {113, kPattern, QT_TR_NOOP("置中"), "GradientShift",
         ifGradient([](Gradient gradient) { return std::abs(gradient.shift) <= 1e-10; })},
        {14, kGeometry, QT_TR_NOOP("标高"), "Elevation", &HatchData::elevation},
        {12, kGeometry, QT_TR_NOOP("面积"), kAlways, [](const HatchData& hatch) { return std::abs(areaOf(hatch)); },
         Derived},
        {94, kGeometry, QT_TR_NOOP("边界"), kAlways, boundaryOf, Hidden | ShownIfAdded},
        {kHiddenNormal, kGeometry, "", kAlways, &HatchData::normal, Hidden},
    });
}

/// Without a sign.
double rotationOf(const RasterImageData& image) {
    // angleTo with one argument gives 0 to 180 degrees, so a u turned 30 degrees up and one turned
    // 30 degrees down both yield 30. The length of u has no influence.
    return odToDegrees(image.u.angleTo(OdGeVector3d::kXAxis));
}

PropertyRows wipeoutRows() {
    constexpr const char* kAdjustment = QT_TR_NOOP("图像调整");
    // Makes a getter for one bit of displayFlags. The conversion to bool makes the row a yes or no
    // instead of the bit's number.
    const auto hasFlag = [](int flag) {
        return [flag](const WipeoutData& wipeout) { return bool(wipeout.displayFlags & flag); };
    };
    // The vectors u and v span one pixel, so width and height are their lengths times the pixel
    // counts: a u of length 0.5 with size.x 200 gives 100.
    return rowsOf<WipeoutData>({
        {273, kAdjustment, QT_TR_NOOP("亮度"), "WipeoutBrightness", &WipeoutData::brightness},
        {274, kAdjustment, QT_TR_NOOP("对比度"), "WipeoutContrast", &WipeoutData::contrast},
        {275, kAdjustment, QT_TR_NOOP("淡入度"), "WipeoutFade", &WipeoutData::fade},
        {277, kGeometry, QT_TR_NOOP("顶点"), kAlways, outlineOf},
        {276, kGeometry, QT_TR_NOOP("位置"), kAlways, &WipeoutData::origin},
        {278, kGeometry, QT_TR_NOOP("旋转"), kAlways, rotationOf},
        {280, kGeometry, QT_TR_NOOP("宽度"), kAlways, [](const WipeoutData& w) { return w.u.length() * w.size.x; }},
        {279, kGeometry, QT_TR_NOOP("高度"), kAlways, [](const WipeoutData& w) { return w.v.length() * w.size.y; }},
        {281, kGeometry, QT_TR_NOOP("比例"), kAlways, [](const WipeoutData& w) { return w.size.x; }},
        {282, kOthers, QT_TR_NOOP("显示图像"), "WipeoutShowImage", hasFlag(WipeoutData::Show)},
        {283, kOthers, QT_TR_NOOP("显示裁剪"), "WipeoutShowClip", hasFlag(WipeoutData::Clip)},
        {284, kOthers, QT_TR_NOOP("背景透明度"), "WipeoutBackTransparent", hasFlag(WipeoutData::Transparent)},
    });
}

} // namespace

// Wipeouts accept any partner in the match function, so a difference in shape shows only through
// the rows. Hatches have to pass matchHatches.
std::vector<ComparedKind> fillKinds() {
    const PropertyRows common = commonRows(false, false);
    return {
        {OdDbKind::Hatch, "CmpHch", allRows(common, hatchRows()), hatchAnchor, matchHatches},
        {OdDbKind::Wipeout, "CmpWp", allRows(common, wipeoutRows()),
         [](const Subject& s) { return s.data<WipeoutData>().origin.convert2d(); },
         [](const Subject&, const Subject&) { return true; }},
    };
}

} // namespace WfDiffTr
