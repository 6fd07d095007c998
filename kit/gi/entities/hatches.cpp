#include "kit/db/extra_values.h"
#include "kit/ge/clipping.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/named_patterns_p.h"

namespace {

OdGiPath polylineOf(const HatchLoopData& loop) {
    OdGiPath path;
    path.start(OdGePoint3d(loop.points[0]));
    for (size_t i = 0; i < loop.points.size(); ++i)
        path.bulgeTo(OdGePoint3d(loop.points[(i + 1) % loop.points.size()]),
                     i < loop.bulges.size() ? loop.bulges[i] : 0, OdGeVector3d::kZAxis);
    path.close();
    return path;
}

OdGiPath pathThrough(const OdGePoint2dArray& polygon) {
    OdGiPath path;
    for (const OdGePoint2d& point : polygon)
        path.lineTo(OdGePoint3d(point));
    path.close();
    return path;
}

/// The outline of an area, and its islands if they are stored with it.
void appendPaths(const HatchLoopData& loop, std::vector<OdGiPath>& paths) {
    if (!loop.points.empty())
        paths.push_back(polylineOf(loop));
    for (const auto& edges : ringsOf(loop)) {
        OdGiPath& path = paths.emplace_back();
        for (const std::unique_ptr<OdGeCurve3d>& edge : edges)
            appendCurve(path, *edge);
        path.close();
    }
}

/// Only loops near a box that crosses one change. They lose their arcs.
void cutOutTexts(const std::vector<OdGePoint2dArray>& boxes, std::vector<OdGiPath>& loops) {
    constexpr double kSmooth = 1e-5;
    if (boxes.empty())
        return;
    std::vector<OdGePoint2dArray> polygons;
    for (const OdGiPath& loop : loops) {
        OdGePoint2dArray& polygon = polygons.emplace_back();
        for (const OdGePoint3d& point : loop.flattened(kSmooth * loop.extents().diagonal().length()))
            polygon.push_back(point.convert2d());
    }
    odCutOut(polygons, boxes);
    std::vector<OdGiPath> left;
    for (size_t i = 0; i < polygons.size(); ++i)
        if (!polygons[i].empty())
            left.push_back(i < loops.size() ? std::move(loops[i]) : pathThrough(polygons[i]));
    loops = std::move(left);
}

/// What the hatch fills by the even-odd rule.
std::vector<OdGiPath> loopsOf(const HatchData& hatch) {
    std::vector<OdGiPath> loops;
    for (const HatchLoopData* loop : filledLoopsOf(hatch))
        appendPaths(*loop, loops);
    const auto isEmpty = [](const OdGiPath& path) { return path.points().size() < 3; };
    loops.erase(std::remove_if(loops.begin(), loops.end(), isEmpty), loops.end());
    cutOutTexts(textBoxesOf(hatch), loops);
    return loops;
}

/// Some programs store a pattern by its name alone.
std::vector<OdGiPatternLines> standInFor(const HatchData& hatch, bool metric) {
    const double scale = hatch.patternScale > 0 ? hatch.patternScale : 1;
    const OdGeVector2d turn = OdGeVector2d::fromAngle(hatch.patternAngle);
    if (hatch.patternType == 0)
        return {{{}, turn, turn.perpVector() * scale, {}}};
    const double unit = metric && isPatternInInches(hatch.patternName) ? 25.4 : 1;
    const OdGeMatrix2d toHatch = OdGeMatrix2d::rotation(hatch.patternAngle) * OdGeMatrix2d::scaling(scale * unit);
    std::vector<OdGiPatternLines> families = patternNamed(hatch.patternName);
    for (OdGiPatternLines& family : families)
        family = {toHatch * family.base, toHatch * family.direction, toHatch * family.offset, family.dashes};
    return families;
}

/// Some programs write the same line for every pattern, neither turned nor scaled. Where lines were computed, they left
/// a seed.
bool isPlaceholder(const HatchData& hatch) {
    constexpr double kStep = 0.0883883476483184;
    constexpr OdGeTol kSame(1e-9, 1e-9);
    if (hatch.patternLines.size() != 1 || !hatch.seeds.empty())
        return false;
    const HatchData::PatternLine& line = hatch.patternLines[0];
    return line.dashes.empty() && line.origin == OdGePoint2d() && std::abs(line.angle - OdPI / 4) < 1e-9 &&
           line.offset.isEqualTo({-kStep, kStep}, kSame);
}

std::vector<OdGiPatternLines> patternOf(const HatchData& hatch, bool metric) {
    if (hatch.patternLines.empty() || isPlaceholder(hatch))
        return standInFor(hatch, metric);
    std::vector<OdGiPatternLines> families;
    for (const HatchData::PatternLine& line : hatch.patternLines)
        families.push_back({line.origin, OdGeVector2d::fromAngle(line.angle), line.offset, line.dashes});
    return families;
}

OdGiGradient gradientOf(const HatchData::Gradient& data) {
    using Shape = OdGiGradient::Shape;
    static constexpr std::pair<const char*, Shape> kShapes[] = {{"CYLINDER", Shape::Cylinder},
                                                                {"SPHERICAL", Shape::Spherical},
                                                                {"HEMISPHERICAL", Shape::Hemispherical},
                                                                {"CURVED", Shape::Curved}};
    OdGiGradient gradient;
    const QString name = data.name.toUpper();
    for (const auto& [suffix, shape] : kShapes)
        if (name.endsWith(suffix))
            gradient.shape = shape;
    const OdRgb first = data.stops.front().color.rgb();
    gradient.from = first;
    gradient.to = data.stops.size() == 1 ? odTinted(first, data.tint) : data.stops.back().color.rgb();
    if (name.startsWith("INV"))
        std::swap(gradient.from, gradient.to);
    gradient.angle = data.angle;
    gradient.shift = data.shift;
    return gradient;
}

/// The outlines in place of a fill.
void drawUnfilled(Painter& painter, std::vector<OdGiPath>& loops, const OdGeMatrix3d& plane, const OdGiStyle& look) {
    for (OdGiPath& loop : loops) {
        loop.transformBy(plane);
        painter.path(loop, look);
    }
}

/// Programs leave out a pattern that was scaled by mistake, so its author never saw it. They show one of 100,000
/// dashes, and none from 160,000 on.
bool isTooDense(OdSpan<const OdGiPatternLines> pattern, const OdGiRings& rings) {
    constexpr size_t kMostDashes = 130'000;
    return odgiHasMoreDashes(pattern, rings, kMostDashes);
}

void drawPattern(Painter& painter, const HatchData& hatch, OdSpan<const OdGiPath> loops, const OdGeMatrix3d& plane,
                 const OdGiStyle& look) {
    if (const OdCmEntityColor ground = patternBackgroundOf(hatch); !ground.isNone() && !painter.unfilled)
        painter.sink.hatch(painter.at, {"SOLID", plane, loops, {}, nullptr}, withColor(look, ground));
    const std::vector<OdGiPatternLines> pattern = patternOf(hatch, painter.vars().measurement);
    const OdGiRings rings = odgiRingsOf(loops);
    if (painter.options.regenType != kOdGiForExtents && isTooDense(pattern, rings))
        return;
    if (odgiShowsPattern(pattern, rings))
        painter.sink.hatch(painter.at, {hatch.patternName, plane, loops, pattern, nullptr}, look);
}

} // namespace

void draw(Painter& painter, const HatchData& hatch, const OdGiStyle& style) {
    if (!painter.vars().fillmode && painter.options.regenType == kOdGiStandardDisplay)
        return;
    std::vector<OdGiPath> loops = loopsOf(hatch);
    if (loops.empty())
        return;
    const OdGeMatrix3d plane =
        OdGeMatrix3d::planeToWorld(hatch.normal) * OdGeMatrix3d::translation({0, 0, hatch.elevation});
    const OdGiStyle look = withRole(undashed(style), OdGiRole::Hatch);
    const bool hasGradient = hatch.gradient->enabled && !hatch.gradient->stops.empty();
    if (!hatch.solidFill && !hasGradient)
        return drawPattern(painter, hatch, loops, plane, look);
    if (painter.unfilled)
        return drawUnfilled(painter, loops, plane, look);
    const OdGiGradient gradient = hasGradient ? gradientOf(*hatch.gradient) : OdGiGradient();
    painter.sink.hatch(painter.at, {hatch.patternName, plane, loops, {}, hasGradient ? &gradient : nullptr}, look);
}
