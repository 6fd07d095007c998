#include "kit/ge/clipping.h"

#include "kit/ge/extents.h"
#include "kit/ge/polygon.h"

#include <clipper.hpp>
#include <utility>

namespace {

using Rings = std::vector<OdGePoint2dArray>;
constexpr int kMostWork = 30'000'000; // Less than a second.

OdGeExtents2d extentsOf(const Rings& rings) {
    OdGeExtents2d box;
    for (const OdGePoint2dArray& ring : rings)
        for (const OdGePoint2d& point : ring)
            box.addPoint(point);
    return box;
}

template <class Polygons> std::vector<OdGeExtents2d> sidesOf(const Polygons& polygons) {
    std::vector<OdGeExtents2d> boxes;
    for (const auto& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i) {
            boxes.emplace_back();
            for (const auto& [x, y] : {polygon[i], polygon[i + 1 < polygon.size() ? i + 1 : 0]})
                boxes.back().addPoint(OdGePoint2d(double(x), double(y)));
        }
    return boxes;
}

/// The library looks at all sides that have a height in common, and takes long for those that may meet. `work` is what
/// a caller may still have done.
bool isScribble(const ClipperLib::Paths& paths, int& work) {
    std::vector<OdGeExtents2d> boxes = sidesOf(paths);
    std::sort(boxes.begin(), boxes.end(), [](auto& a, auto& b) { return a.minPoint().y < b.minPoint().y; });
    for (auto box = boxes.begin(); box != boxes.end(); ++box)
        for (auto next = box + 1; next != boxes.end() && next->minPoint().y <= box->maxPoint().y; ++next)
            if ((work -= box->intersects(*next) ? 100 : 1) < 0)
                return true;
    return false;
}

/// Counter-clockwise around what `rings` enclose beside `cuts`, and clockwise around holes. So must the cuts run.
std::optional<Rings> clipped(const Rings& rings, ClipperLib::PolyFillType fill, int& work, const Rings& cuts = {}) {
    // The library counts in whole numbers, which are finer here than coordinates, and prefers what is high to what is
    // wide. What lies far outside comes nearer.
    constexpr double kEdge = 0x1p53;
    const OdGeExtents2d box = extentsOf(rings);
    const double scale = std::exp2(51 - std::logb(box.diagonal().length()));
    const bool isWide = box.diagonal().x > box.diagonal().y;
    ClipperLib::Clipper clipper;
    ClipperLib::Paths paths, around;
    bool hasArea = false;
    for (const Rings* part : {&rings, &cuts}) {
        for (const OdGePoint2dArray& ring : *part) {
            ClipperLib::Path& path = paths.emplace_back();
            for (const OdGePoint2d& point : ring) {
                const OdGeVector2d offset = (point - box.center()) * scale,
                                   place = isWide ? offset.perpVector() : offset;
                if (!std::isnan(place.x + place.y))
                    path.emplace_back(std::llround(std::clamp(place.x, -kEdge, kEdge)),
                                      std::llround(std::clamp(place.y, -kEdge, kEdge)));
            }
            hasArea |= clipper.AddPath(path, part == &rings ? ClipperLib::ptSubject : ClipperLib::ptClip, true);
        }
    }
    try {
        if (isScribble(paths, work) ||
            (!clipper.Execute(ClipperLib::ctDifference, around, fill, ClipperLib::pftPositive) && hasArea))
            return {};
    } catch (const ClipperLib::clipperException&) {
        return {};
    }
    Rings left(around.size());
    for (size_t i = 0; i < around.size(); ++i)
        for (const auto& [x, y] : around[i])
            left[i].push_back(box.center() + OdGeVector2d(double(isWide ? y : x), double(isWide ? -x : y)) / scale);
    return left;
}

double areaOf(const Rings& rings) {
    double area = 0;
    for (const OdGePoint2dArray& ring : rings)
        area += odSignedArea(ring);
    return area;
}

/// By halves, so that thousands from left to right soon become few. Those that would take too long are left out.
Rings united(Rings cuts, int& work) {
    if (cuts.size() < 2) {
        // Larger by a hair, which closes what rounding leaves open between neighbours.
        const OdGeExtents2d box = extentsOf(cuts);
        const double hair = 1e-12 * (1 + box.center().asVector().length() / box.diagonal().length());
        for (OdGePoint2dArray& cut : cuts)
            for (OdGePoint2d& point : cut)
                point += (point - box.center()) * hair;
        return clipped(cuts, ClipperLib::pftEvenOdd, work).value_or(cuts);
    }
    const auto middle = cuts.begin() + ptrdiff_t(cuts.size() / 2);
    const Rings left = united({cuts.begin(), middle}, work);
    Rings all = united({middle, cuts.end()}, work);
    const bool areApart = !extentsOf(left).intersects(extentsOf(all));
    all.insert(all.end(), left.begin(), left.end());
    return areApart ? all : clipped(all, ClipperLib::pftPositive, work).value_or(left);
}

} // namespace

std::optional<double> odFilledArea(const std::vector<OdGePoint2dArray>& rings) {
    int work = kMostWork;
    const std::optional<Rings> around = clipped(rings, ClipperLib::pftEvenOdd, work);
    return around ? std::optional(areaOf(*around)) : std::nullopt;
}

double odMiscountedArea(OdGePoint2dArray polygon) {
    if (odSignedArea(polygon) < 0)
        std::reverse(polygon.begin(), polygon.end());
    int work = kMostWork;
    const std::optional<Rings> around = clipped({polygon}, ClipperLib::pftPositive, work),
                               otherWay = clipped({polygon}, ClipperLib::pftNegative, work);
    if (!around || !otherWay)
        return HUGE_VAL;
    const double against = areaOf(*otherWay); // As much is wrong, at least: it may go round that twice.
    return std::max(odSignedArea(polygon) - areaOf(*around) + 2 * against, against);
}

void odCutOut(std::vector<OdGePoint2dArray>& rings, std::vector<OdGePoint2dArray> cuts) {
    constexpr int kMost = 300'000'000; // A second. No drawing has nearly as many boxes and points.
    const auto leftOf = [](const OdGePoint2dArray& cut) { return extentsOf({cut}).minPoint().x; };
    std::sort(cuts.begin(), cuts.end(), [&](auto& a, auto& b) { return leftOf(a) < leftOf(b); });
    int work = kMostWork, workForBoxes = kMost;
    const Rings boxes = united(std::move(cuts), workForBoxes);
    const std::vector<OdGeExtents2d> sides = sidesOf(rings);
    if (boxes.empty() || sides.size() * boxes.size() > kMost)
        return;
    // Where no side is near, a cut is simply a further ring.
    Rings crossing, crossed, added;
    std::vector<OdGeExtents2d> reach;
    for (const OdGePoint2dArray& cut : boxes) {
        const OdGeExtents2d box = extentsOf({cut});
        const auto isNear = [&](const OdGeExtents2d& side) { return side.intersects(box); };
        const auto isAround = [&](const OdGePoint2dArray& ring) { return odPolygonContains(ring, cut[0]); };
        if (std::any_of(sides.begin(), sides.end(), isNear)) {
            crossing.push_back(cut);
            reach.push_back(box);
        } else if (std::count_if(rings.begin(), rings.end(), isAround) % 2 == 1) {
            added.push_back(cut);
        }
    }
    for (OdGePoint2dArray& ring : rings) {
        const OdGeExtents2d box = extentsOf({ring});
        if (std::any_of(reach.begin(), reach.end(), [&](auto& cut) { return cut.intersects(box); }))
            crossed.push_back(std::exchange(ring, {}));
    }
    rings.insert(rings.end(), added.begin(), added.end());
    const Rings left = clipped(crossed, ClipperLib::pftEvenOdd, work, crossing).value_or(crossed);
    rings.insert(rings.end(), left.begin(), left.end());
}
