#include "kit/db/extra_values.h"
#include "kit/ge/polygon.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/named_patterns_p.h"

namespace {

/// The outline of an area, and its islands if they are stored with it.
using Rings = std::vector<OdGiPath>;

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

Rings pathsOf(const HatchLoopData& loop) {
    Rings rings;
    if (!loop.points.empty())
        rings.push_back(polylineOf(loop));
    for (const auto& edges : ringsOf(loop)) {
        OdGiPath& path = rings.emplace_back();
        for (const std::unique_ptr<OdGeCurve3d>& edge : edges)
            appendCurve(path, *edge);
        path.close();
    }
    const auto isEmpty = [](const OdGiPath& path) { return path.points().size() < 3; };
    rings.erase(std::remove_if(rings.begin(), rings.end(), isEmpty), rings.end());
    return rings;
}

/// Keeps the areas that lie inside at most `deepest` others. The flags of the loops would tell, but few programs set
/// them.
void dropInnerAreas(std::vector<Rings>& areas, int deepest) {
    std::vector<OdGePoint2dArray> polygons;
    for (const Rings& area : areas) {
        OdGePoint2dArray& polygon = polygons.emplace_back();
        for (const OdGePoint3d& point : area.front().flattened())
            polygon.push_back(point.convert2d());
    }
    const std::vector<int> depths = odNestingDepths(polygons);
    std::vector<Rings> kept;
    for (size_t i = 0; i < areas.size(); ++i)
        if (depths[i] <= deepest)
            kept.push_back(std::move(areas[i]));
    areas = std::move(kept);
}

/// Cuts the box of a text out of what the loops enclose by the even-odd rule.
void cutOut(const OdGePoint2dArray& box, std::vector<OdGiPath>& loops) {
    constexpr double kAll = 1 - 1e-6, kNothing = 1e-6;
    const double area = std::abs(odSignedArea(box));
    const OdGeExtents2d around = pathThrough(box).extents().convert2d();
    bool isInside = false;
    for (size_t i = 0, count = loops.size(); i < count; ++i) {
        if (!around.intersects(loops[i].extents().convert2d()))
            continue;
        OdGePoint2dArray polygon;
        for (const OdGePoint3d& point : loops[i].flattened(1e-3 * std::sqrt(area)))
            polygon.push_back(point.convert2d());
        const OdGePoint2dArray common = odPolygonWithin(polygon, box);
        const double share = std::abs(odSignedArea(common)) / area;
        if (share > kAll)
            isInside = !isInside;
        else if (share > kNothing)
            loops.push_back(pathThrough(common));
    }
    if (isInside)
        loops.push_back(pathThrough(box));
}

/// Some programs store a pattern by its name alone.
std::vector<OdGiPatternLines> standInFor(const HatchData& hatch, bool metric) {
    const double scale = hatch.patternScale > 0 ? hatch.patternScale : 1;
    const OdGeVector2d turn = OdGeVector2d::fromAngle(hatch.patternAngle);
    if (hatch.patternType == 0)
        return {{{}, turn, turn.perpVector() * scale, {}}};
    const OdGeMatrix2d toHatch =
        OdGeMatrix2d::rotation(hatch.patternAngle) * OdGeMatrix2d::scaling(scale * (metric ? 25.4 : 1));
    std::vector<OdGiPatternLines> families = patternNamed(hatch.patternName);
    for (OdGiPatternLines& family : families)
        family = {toHatch * family.base, toHatch * family.direction, toHatch * family.offset, family.dashes};
    return families;
}

std::vector<OdGiPatternLines> patternOf(const HatchData& hatch, bool metric) {
    if (hatch.patternLines.empty())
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

} // namespace

void draw(Painter& painter, const HatchData& hatch, const OdGiStyle& style) {
    // Programs leave out a pattern that was scaled by mistake, so its author never saw it. They show one of 100,000
    // dashes, and none from 160,000 on.
    constexpr size_t kMostDashes = 130'000;
    if (!painter.vars().fillmode && painter.options.regenType == kOdGiStandardDisplay)
        return;
    std::vector<Rings> areas;
    for (const HatchLoopData& loop : hatch.loops)
        if (Rings rings = pathsOf(loop); !rings.empty() && !(loop.flags & HatchLoopData::TextBox))
            areas.push_back(std::move(rings));
    if (hatch.style != 0 && areas.size() > 1)
        dropInnerAreas(areas, hatch.style == 1 ? 1 : 0);
    std::vector<OdGiPath> loops;
    for (Rings& rings : areas)
        std::move(rings.begin(), rings.end(), std::back_inserter(loops));
    for (const OdGePoint2dArray& box : textBoxesOf(hatch))
        cutOut(box, loops);
    if (loops.empty())
        return;

    const OdGeMatrix3d plane =
        OdGeMatrix3d::planeToWorld(hatch.normal) * OdGeMatrix3d::translation({0, 0, hatch.elevation});
    const OdGiStyle look = withRole(undashed(style), OdGiRole::Hatch);
    std::optional<OdGiGradient> gradient;
    if (hatch.gradient->enabled && !hatch.gradient->stops.empty())
        gradient = gradientOf(*hatch.gradient);
    const bool filled = hatch.solidFill || gradient;
    if (filled && painter.unfilled) {
        for (OdGiPath& loop : loops) {
            loop.transformBy(plane);
            painter.path(loop, look);
        }
        return;
    }
    std::vector<OdGiPatternLines> pattern;
    if (!filled)
        pattern = patternOf(hatch, painter.vars().measurement);
    if (const OdCmEntityColor ground = patternBackgroundOf(hatch); !filled && !painter.unfilled && !ground.isNone())
        painter.sink.hatch(painter.at, {"SOLID", plane, loops, {}, nullptr}, withColor(look, ground));
    if (!pattern.empty() && painter.options.regenType == kOdGiStandardDisplay &&
        odgiHasMoreDashes(pattern, odgiRingsOf(loops), kMostDashes))
        return;
    painter.sink.hatch(painter.at, {hatch.patternName, plane, loops, pattern, gradient ? &*gradient : nullptr}, look);
}
