#include "core/measure/outline_sides.h"

#include "core/measure/cut_curve_p.h"
#include "core/measure/stretches.h"

namespace {

constexpr OdGeTol kSamePoint(kShortestLength);

/// Has a curve run from the side before to the one after if it meets both, or nearly so: the ends of a long line say
/// little about that. False if it doesn't, or meets them in one place.
bool turnBetween(const CutCurve& before, CutCurve& curve, const CutCurve& after, double shortest) {
    constexpr double kNearly = 0.02;
    const auto reachTo = [&](const CutCurve& other) {
        return std::max(shortest, kNearly * std::min(curve.length(), other.length()));
    };
    const double reach = std::max(reachTo(before), reachTo(after));
    const std::vector<CurveCorner> starts = cornersOf(before, curve, reachTo(before)),
                                   ends = cornersOf(curve, after, reachTo(after));
    if (starts.size() != 1 || ends.size() != 1 || std::abs(starts[0].onSecond - ends[0].onFirst) <= reach)
        return false;
    if (starts[0].onSecond > ends[0].onFirst)
        curve.turn();
    return true;
}

bool areSquare(const CutCurve& first, const CutCurve& second) {
    constexpr double kNearly = 0.02;
    const OdGeVector2d in = first.end() - first.start(), out = second.end() - second.start();
    return first.isStraight() && second.isStraight() &&
           std::abs(in.dotProduct(out)) <= kNearly * in.length() * out.length();
}

/// Has two curves end where they meet, if the way from the end of the first to the start of the second would run back
/// along one of them, or leave out a corner: where windows break the walls, say.
void joinAtCorner(CutCurve& first, CutCurve& second, bool areBetweenCorners, double shortest) {
    constexpr double kLittle = 0.25, kHardly = 0.1;
    const double gap = first.end().distanceTo(second.start());
    // They may meet elsewhere, too, as the lines that bound a long arc would meet its circle.
    if (gap <= shortest)
        return;
    const bool isSquare = areSquare(first, second);
    double least = std::numeric_limits<double>::max();
    for (const CurveCorner& corner : cornersOf(first, second, std::max({first.length(), second.length(), gap}))) {
        // Negative where a curve ends short of the corner.
        const double beyondFirst = first.length() - corner.onFirst, beyondSecond = corner.onSecond;
        const bool isFirstLong = beyondFirst > beyondSecond;
        const CutCurve &longer = isFirstLong ? first : second, &other = isFirstLong ? second : first;
        const double back = std::max(beyondFirst, beyondSecond), aside = std::min(beyondFirst, beyondSecond),
                     left = isFirstLong ? corner.onFirst - first.from() : second.to() - corner.onSecond;
        const auto isWithin = [](double share, const CutCurve& curve, double length) {
            return std::abs(length) <= share * curve.length();
        };
        // Between others than walls at a right angle, a slanted side may be missing.
        const auto reaches = [&](const CutCurve& curve, double missing) {
            return isSquare || isWithin(kHardly, curve, missing);
        };
        const bool isCrossed =
            isWithin(kLittle, other, aside) && (aside <= kLittle * back || isWithin(kLittle, longer, back));
        const bool isMet =
            aside < 0 ? reaches(other, aside) : isCrossed || (areBetweenCorners && aside <= other.length());
        const bool runsBack = back > shortest && back <= longer.length() + shortest && std::abs(left) > shortest;
        const bool isMissing = back <= shortest && first.isStraight() && second.isStraight() && reaches(longer, back);
        if (std::abs(back) >= least || !isMet || !(runsBack || isMissing))
            continue;
        least = std::abs(back);
        first.endAt(corner.onFirst);
        second.beginAt(corner.onSecond);
    }
}

/// Corners with the bulges of the segments that start there. A corner that is given twice keeps the later bulge.
class OutlineCorners {
public:
    void add(const OdGeCurve3d& curve) {
        add(curve.startPoint(), planBulge(curve));
        add(curve.endPoint(), 0);
    }

    std::optional<WfPolygon2d> polygon() && {
        if (m_points.size() > 1 && m_points.back().isEqualTo(m_points.front(), kSamePoint)) {
            m_points.pop_back();
            m_bulges.pop_back();
        }
        if (m_points.size() < 2)
            return {};
        return WfPolygon2d(std::move(m_points), std::move(m_bulges));
    }

private:
    void add(const OdGePoint3d& point, double bulge) {
        if (!m_points.empty() && m_points.back().isEqualTo(point.convert2d(), kSamePoint)) {
            m_bulges.back() = bulge;
            return;
        }
        m_points.push_back(point.convert2d());
        m_bulges.push_back(bulge);
    }

    OdGePoint2dArray m_points;
    OdGeDoubleArray m_bulges;
};

} // namespace

std::optional<WfPolygon2d> outlineBetweenCorners(const std::vector<WfOutlineSide>& sides,
                                                 const std::vector<size_t>& beginnings) {
    const size_t count = beginnings.size();
    const auto sideAt = [&](size_t place) -> const WfOutlineSide& { return sides[beginnings[place] / 2]; };
    const auto arePicked = [&](size_t place, size_t next) { return sideAt(place).isPicked && sideAt(next).isPicked; };
    std::vector<std::vector<CutCurve>> cuts;
    for (size_t place = 0; place < count; ++place) {
        std::vector<CutCurve>& cut = cuts.emplace_back();
        for (const WfCurvePtr& curve : sideAt(place).curves)
            cut.emplace_back(*curve);
        if (beginnings[place] % 2 == 0)
            continue;
        std::reverse(cut.begin(), cut.end());
        std::for_each(cut.begin(), cut.end(), [](CutCurve& curve) { curve.turn(); });
    }
    std::vector<bool> isBetweenCorners(count);
    for (size_t place = 0; count > 2 && place < count; ++place) {
        const size_t before = (place + count - 1) % count, after = (place + 1) % count;
        if (arePicked(before, place) && arePicked(place, after) && cuts[place].size() == 1)
            isBetweenCorners[place] =
                turnBetween(cuts[before].back(), cuts[place].front(), cuts[after].front(), sideAt(place).shortest);
    }
    for (size_t place = 0; count > 1 && place < count; ++place) {
        const size_t next = (place + 1) % count;
        if (arePicked(place, next))
            joinAtCorner(cuts[place].back(), cuts[next].front(), isBetweenCorners[place] && isBetweenCorners[next],
                         sideAt(next).shortest);
    }
    OutlineCorners corners;
    for (const std::vector<CutCurve>& cut : cuts) {
        for (const CutCurve& curve : cut)
            corners.add(*curve.rest());
    }
    return std::move(corners).polygon();
}
