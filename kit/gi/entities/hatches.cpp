#include "kit/ge/polygon.h"
#include "kit/gi/entities/entities_p.h"

namespace {

OdGiPath pathOf(const HatchLoopData& loop) {
    OdGiPath path;
    for (const std::unique_ptr<OdGeCurve3d>& edge : edgesInOrder(loop))
        appendCurve(path, *edge);
    if (!loop.points.empty())
        path.start(OdGePoint3d(loop.points[0]));
    for (size_t i = 0; i < loop.points.size(); ++i)
        path.bulgeTo(OdGePoint3d(loop.points[(i + 1) % loop.points.size()]),
                     i < loop.bulges.size() ? loop.bulges[i] : 0, OdGeVector3d::kZAxis);
    path.close();
    return path;
}

/// Keeps the loops that lie inside at most `deepest` others. The flags of the loops would tell, but few programs set
/// them.
void dropInnerLoops(std::vector<OdGiPath>& loops, int deepest) {
    std::vector<OdGePoint2dArray> polygons;
    std::vector<OdGeExtents2d> boxes;
    for (const OdGiPath& loop : loops) {
        boxes.push_back(odgiPathExtents(loop.points(), loop.bends()).convert2d());
        polygons.emplace_back();
        for (const OdGePoint3d& point : loop.flattened())
            polygons.back().push_back(point.convert2d());
    }
    std::vector<OdGiPath> kept;
    for (size_t i = 0; i < loops.size(); ++i) {
        int depth = 0;
        for (size_t outer = 0; outer < loops.size() && depth <= deepest; ++outer)
            depth +=
                outer != i && boxes[outer].contains(boxes[i]) && odPolygonContains(polygons[outer], polygons[i][0]);
        if (depth <= deepest)
            kept.push_back(std::move(loops[i]));
    }
    loops = std::move(kept);
}

/// Some programs store a pattern by its name alone. Plain slanting lines stand for it, far apart where nobody else
/// knows the name: such patterns are mostly coarse.
OdGiPatternLines standInFor(const HatchData& hatch, bool metric) {
    constexpr double kFine = 0.125, kCoarse = 0.5;
    const bool isUserMade = hatch.patternType == 0;
    const double inches = hatch.patternName.startsWith("ANSI", Qt::CaseInsensitive) ? kFine : kCoarse;
    const double gap = (hatch.patternScale > 0 ? hatch.patternScale : 1) * (isUserMade ? 1
                                                                            : metric   ? 25.4 * inches
                                                                                       : inches);
    const OdGeVector2d direction = OdGeVector2d::fromAngle(hatch.patternAngle + (isUserMade ? 0 : OdPI / 4));
    return {{}, direction, direction.perpVector() * gap, {}};
}

std::vector<OdGiPatternLines> patternOf(const HatchData& hatch, bool metric) {
    if (hatch.patternLines.empty())
        return {standInFor(hatch, metric)};
    std::vector<OdGiPatternLines> families;
    for (const HatchData::PatternLine& line : hatch.patternLines)
        families.push_back({line.origin, OdGeVector2d::fromAngle(line.angle), line.offset, line.dashes});
    return families;
}

/// From black at 0 over the colour itself to white at 1.
OdRgb tinted(OdRgb color, double tint) {
    const double towards = tint < 0.5 ? 0 : 255, share = std::min(1.0, std::abs(2 * tint - 1));
    const auto channel = [&](int shift) { return uint8_t(odLerp(double(color >> shift & 255), towards, share)); };
    return odRgb(channel(16), channel(8), channel(0));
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
    gradient.to = data.stops.size() == 1 ? tinted(first, data.tint) : data.stops.back().color.rgb();
    if (name.startsWith("INV"))
        std::swap(gradient.from, gradient.to);
    gradient.angle = data.angle;
    gradient.shift = data.shift;
    return gradient;
}

} // namespace

void draw(Painter& painter, const HatchData& hatch, const OdGiStyle& style) {
    if (!painter.vars().fillmode && painter.options.regenType == kOdGiStandardDisplay)
        return;
    std::vector<OdGiPath> loops;
    for (const HatchLoopData& loop : hatch.loops)
        if (OdGiPath path = pathOf(loop); path.points().size() > 2)
            loops.push_back(std::move(path));
    if (hatch.style != 0 && loops.size() > 1)
        dropInnerLoops(loops, hatch.style == 1 ? 1 : 0);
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
    const std::vector<OdGiPatternLines> pattern =
        filled ? std::vector<OdGiPatternLines>() : patternOf(hatch, painter.vars().measurement);
    painter.sink.hatch(painter.at, {hatch.patternName, plane, loops, pattern, gradient ? &*gradient : nullptr}, look);
}
