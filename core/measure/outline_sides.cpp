#include "core/measure/outline_sides.h"

#include "core/drawing/plane_geometry.h"
#include "kit/ge/line_seg.h"
#include "kit/ge/polygon.h"

namespace {

/// A curve seen from above, and what its neighbours leave of it. Places are lengths from its start.
class CutCurve {
public:
    explicit CutCurve(const OdGeCurve3d& curve)
        : m_start(curve.startPoint().convert2d()), m_end(curve.endPoint().convert2d()), m_bulge(planBulge(curve)),
          m_length(odSegmentLength(m_start, m_end, m_bulge)), m_to(m_length) {}

    const OdGePoint2d& start() const { return m_start; }
    const OdGePoint2d& end() const { return m_end; }
    double length() const { return m_length; }
    double from() const { return m_from; }
    double to() const { return m_to; }
    void beginAt(double place) { m_from = std::clamp(place, 0.0, m_length); }
    void endAt(double place) { m_to = std::clamp(place, 0.0, m_length); }
    bool isChanged() const { return m_isTurned || m_from > 0 || m_to < m_length; }

    void turn() {
        std::swap(m_start, m_end);
        m_bulge = -m_bulge;
        m_isTurned = !m_isTurned;
    }

    /// It goes on by `reach` at both ends; an arc all the way round.
    WfCurvePtr prolonged(double reach) const {
        if (const std::optional<OdGeCircArc3d> arc = circularArc())
            return std::make_unique<OdGeCircArc3d>(arc->center(), arc->normal(), arc->radius());
        const OdGeVector2d way = (m_end - m_start) * (reach / m_length);
        return OdGeLineSeg2d(m_start - way, m_end + way).convert3d().copy();
    }

    /// Negative before the start.
    double placeOf(const OdGePoint3d& point) const {
        const std::optional<OdGeCircArc3d> arc = circularArc();
        if (!arc)
            return OdGeLineSeg2d(m_start, m_end).paramOf(point.convert2d()) * m_length;
        const double turn = arc->paramOf(point) - arc->startAng(), sweep = arc->interval().length();
        return (turn - sweep > Od2PI - turn ? turn - Od2PI : turn) * arc->radius();
    }

    /// It may run the other way now.
    WfCurvePtr rest() const {
        const auto at = [this](double place) { return odSegmentPoint(m_start, m_end, m_bulge, place / m_length); };
        const double bulge = odBulgeOfSweep(odSweepOfBulge(m_bulge) * (m_to - m_from) / m_length);
        return WfPolygon2d({at(m_from), at(m_to)}, {bulge, 0}, OdGeVector3d::kZAxis, 0, false).segmentCurve(0);
    }

private:
    std::optional<OdGeCircArc3d> circularArc() const {
        if (!odIsArcSegment(m_start, m_end, m_bulge))
            return {};
        return OdGeCircArc2d(m_start, m_end, m_bulge).convert3d();
    }

    OdGePoint2d m_start, m_end;
    double m_bulge, m_length, m_from = 0, m_to;
    bool m_isTurned = false;
};

/// The place on each of two curves.
struct Corner {
    double onFirst, onSecond;
};

/// Where they meet, or would if both went on by `reach`.
std::vector<Corner> cornersOf(const CutCurve& first, const CutCurve& second, double reach) {
    std::vector<Corner> corners;
    if (first.length() == 0 || second.length() == 0) // An upright line.
        return corners;
    const auto reaches = [reach](const CutCurve& curve, double place) {
        return place >= -reach && place <= curve.length() + reach;
    };
    for (const OdGePoint3d& point : curveMeetingPoints(*first.prolonged(reach), *second.prolonged(reach))) {
        const Corner corner{first.placeOf(point), second.placeOf(point)};
        if (reaches(first, corner.onFirst) && reaches(second, corner.onSecond))
            corners.push_back(corner);
    }
    return corners;
}

/// Has a curve run from the side before to the one after if it meets both, or nearly so: the ends of a long line say
/// little about that. False if it doesn't, or meets them in one place.
bool turnBetween(const CutCurve& before, CutCurve& curve, const CutCurve& after, double shortest) {
    constexpr double kNearly = 0.02;
    const auto reachTo = [&](const CutCurve& other) {
        return std::max(shortest, kNearly * std::min(curve.length(), other.length()));
    };
    const double reach = std::max(reachTo(before), reachTo(after));
    const std::vector<Corner> starts = cornersOf(before, curve, reachTo(before)),
                              ends = cornersOf(curve, after, reachTo(after));
    if (starts.size() != 1 || ends.size() != 1 || std::abs(starts[0].onSecond - ends[0].onFirst) <= reach)
        return false;
    if (starts[0].onSecond > ends[0].onFirst)
        curve.turn();
    return true;
}

/// Cuts two curves where they meet, if the way from the end of the first to the start of the second runs back along one
/// of them. The other may end a little short of the corner, or beyond it: by any length if `areBetweenCorners`.
void cutAtCorner(CutCurve& first, CutCurve& second, bool areBetweenCorners, double shortest) {
    constexpr double kLittle = 0.25;
    // They may meet elsewhere, too, as the lines that bound a long arc would meet its circle.
    if (first.end().distanceTo(second.start()) <= shortest)
        return;
    double least = std::numeric_limits<double>::max();
    for (const Corner& corner : cornersOf(first, second, kLittle * std::max(first.length(), second.length()))) {
        // Negative where a curve ends short of the corner.
        const double beyondFirst = first.length() - corner.onFirst, beyondSecond = corner.onSecond;
        const bool isFirstLong = beyondFirst > beyondSecond;
        const double back = std::max(beyondFirst, beyondSecond), aside = std::min(beyondFirst, beyondSecond),
                     longLength = (isFirstLong ? first : second).length(),
                     otherLength = (isFirstLong ? second : first).length(),
                     left = isFirstLong ? corner.onFirst - first.from() : second.to() - corner.onSecond;
        const bool runsBack = std::abs(aside) <= kLittle * std::min(back, otherLength);
        if (back <= shortest || back > longLength + shortest || std::abs(left) <= shortest || back >= least ||
            !(runsBack || (areBetweenCorners && aside >= 0 && aside <= otherLength)))
            continue;
        least = back;
        first.endAt(corner.onFirst);
        second.beginAt(corner.onSecond);
    }
}

} // namespace

double planBulge(const OdGeCurve3d& curve) {
    const auto* arc = dynamic_cast<const OdGeCircArc3d*>(&curve);
    return arc ? arcBulgeThrough(arc->startPoint().convert2d(), arcMidPoint(*arc).convert2d(),
                                 arc->endPoint().convert2d())
               : 0;
}

WfCurveList curvesBetweenCorners(std::vector<WfOutlineSide> sides) {
    const auto isEmpty = [](const WfOutlineSide& side) { return side.curves.empty(); };
    sides.erase(std::remove_if(sides.begin(), sides.end(), isEmpty), sides.end());
    std::vector<std::vector<CutCurve>> cuts;
    for (const WfOutlineSide& side : sides) {
        cuts.emplace_back();
        for (const WfCurvePtr& curve : side.curves)
            cuts.back().emplace_back(*curve);
    }
    const size_t count = sides.size();
    std::vector<bool> isBetweenCorners(count);
    const auto arePicked = [&](size_t side, size_t next) { return sides[side].isPicked && sides[next].isPicked; };
    for (size_t side = 0; count > 2 && side < count; ++side) {
        const size_t before = (side + count - 1) % count, after = (side + 1) % count;
        if (arePicked(before, side) && arePicked(side, after) && cuts[side].size() == 1)
            isBetweenCorners[side] =
                turnBetween(cuts[before].back(), cuts[side].front(), cuts[after].front(), sides[side].shortest);
    }
    for (size_t side = 0; count > 1 && side < count; ++side) {
        const size_t next = (side + 1) % count;
        if (arePicked(side, next))
            cutAtCorner(cuts[side].back(), cuts[next].front(), isBetweenCorners[side] && isBetweenCorners[next],
                        sides[next].shortest);
    }
    WfCurveList curves;
    for (size_t side = 0; side < sides.size(); ++side) {
        for (size_t index = 0; index < cuts[side].size(); ++index)
            curves.push_back(cuts[side][index].isChanged() ? cuts[side][index].rest()
                                                           : std::move(sides[side].curves[index]));
    }
    return curves;
}
