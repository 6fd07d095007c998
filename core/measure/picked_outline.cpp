#include "core/measure/picked_outline.h"

#include "core/measure/cut_curve_p.h"
#include "core/measure/stretches.h"
#include "core/measure/ways_round.h"

#include <numeric>

namespace {

/// The length of a way that only runs along a direction and square to it.
double squareLength(const OdGeVector2d& way, const OdGeVector2d& direction) {
    return (std::abs(way.dotProduct(direction)) + std::abs(way.crossProduct(direction))) / direction.length();
}

OdGeVector2d wayOf(const OdGeCurve3d& curve) {
    return (curve.endPoint() - curve.startPoint()).convert2d();
}

/// Or square to it.
bool runsAlong(const OdGeVector2d& way, const OdGeVector2d& direction) {
    constexpr double kNearly = 0.02;
    return std::min(std::abs(way.dotProduct(direction)), std::abs(way.crossProduct(direction))) <=
           kNearly * way.length() * direction.length();
}

/// The last curve towards an end of a side, and how much of it belongs to the outline for certain.
struct Tail {
    Tail(const WfOutlineSide& side, bool atEnd)
        : curve(atEnd ? *side.curves.back() : *side.curves.front()), shortest(side.shortest) {
        if (!atEnd)
            curve.turn();
        if (side.curves.size() == 1 && side.clicked)
            certain = std::clamp(curve.placeOf(*side.clicked), 0.0, curve.length());
    }

    CutCurve curve;
    double shortest, certain = 0;
};

/// The ends of all sides, by their numbers, and what lies between them.
class SideEnds {
public:
    explicit SideEnds(const std::vector<WfOutlineSide>& sides) {
        for (const WfOutlineSide& side : sides) {
            for (const bool atEnd : {false, true})
                m_tails.emplace_back(side, atEnd);
        }
    }

    bool meet(size_t a, size_t b) const { return distance(a, b) <= m_tails[a].shortest; }

    /// What an outline lacks that goes on from one to the other. Lines that run on beyond their corner lack nothing.
    double missing(size_t a, size_t b) const {
        const Tail &first = m_tails[a], &second = m_tails[b];
        double least = distance(a, b);
        for (const CurveCorner& corner : cornersOf(first.curve, second.curve, least)) {
            if (corner.onFirst >= first.certain && corner.onSecond >= second.certain)
                least = std::min(least, std::max(0.0, corner.onFirst - first.curve.length()) +
                                            std::max(0.0, corner.onSecond - second.curve.length()));
        }
        return least;
    }

    /// Whether what is missing there must be straight: in line with one of the sides, as at a door, or from one to
    /// another that is parallel. Elsewhere a corner may be missing.
    bool isStraightGap(size_t a, size_t b) const {
        const auto wayOf = [](const CutCurve& curve) { return curve.end() - curve.start(); };
        const auto areInLine = [](const OdGeVector2d& one, const OdGeVector2d& other) {
            constexpr double kNearly = 0.02;
            return std::abs(one.crossProduct(other)) <= kNearly * one.length() * other.length();
        };
        const OdGeVector2d gap = m_tails[b].curve.end() - m_tails[a].curve.end(), first = wayOf(m_tails[a].curve),
                           second = wayOf(m_tails[b].curve);
        return areInLine(gap, first) || areInLine(gap, second) || areInLine(first, second);
    }

    /// Sides are joined where just two of them end, and where one was drawn on from the other.
    std::vector<size_t> certainJoints(const std::vector<WfOutlineSide>& sides) const {
        std::vector<size_t> joints(m_tails.size(), kNoEnd);
        const auto join = [&](size_t a, size_t b) {
            joints[a] = b;
            joints[b] = a;
        };
        for (size_t side = 1; side < sides.size(); ++side) {
            if (!sides[side].isPicked)
                join(2 * side - 1, 2 * side);
        }
        std::vector<size_t> partners(m_tails.size(), kNoEnd);
        for (size_t end = 0; end < m_tails.size(); ++end) {
            if (joints[end] == kNoEnd)
                partners[end] = onlyPartner(end, joints);
        }
        for (size_t end = 0; end < m_tails.size(); ++end) {
            if (partners[end] != kNoEnd && partners[partners[end]] == end)
                join(end, partners[end]);
        }
        return joints;
    }

private:
    double distance(size_t a, size_t b) const { return m_tails[a].curve.end().distanceTo(m_tails[b].curve.end()); }

    size_t onlyPartner(size_t end, const std::vector<size_t>& joints) const {
        size_t found = kNoEnd;
        for (size_t other = 0; other < m_tails.size(); ++other) {
            if (other / 2 == end / 2 || joints[other] != kNoEnd || !meet(end, other))
                continue;
            if (found != kNoEnd)
                return kNoEnd;
            found = other;
        }
        return found;
    }

    std::vector<Tail> m_tails;
};

/// Whoever picks the sides in order expects an outline to close at its start, even if he has left out a door.
bool isClosedByLast(const std::vector<size_t>& beginnings, const SideEnds& ends) {
    const size_t count = beginnings.size(), last = count - 1;
    const bool isInGivenOrder = count > 3 && areInGivenOrder(beginnings); // Three are in any order.
    for (size_t place = 0; place < count; ++place) {
        const size_t end = beginnings[place] ^ 1, next = beginnings[(place + 1) % count];
        if (ends.meet(end, next))
            continue;
        if (!isInGivenOrder || end / 2 == last || next / 2 == last || !ends.isStraightGap(end, next))
            return false;
    }
    return true;
}

/// Along which, or square to which, most of them run.
std::optional<OdGeVector2d> directionOfWalls(const WfCurveList& curves) {
    constexpr double kMostly = 0.6;
    std::vector<OdGeVector2d> ways;
    for (const WfCurvePtr& curve : curves)
        ways.push_back(wayOf(*curve));
    const auto lengthAlong = [&](const OdGeVector2d& direction) {
        return std::accumulate(ways.begin(), ways.end(), 0.0, [&](double sum, const OdGeVector2d& way) {
            return sum + (runsAlong(way, direction) ? way.length() : 0);
        });
    };
    const double all = std::accumulate(ways.begin(), ways.end(), 0.0,
                                       [](double sum, const OdGeVector2d& way) { return sum + way.length(); });
    // A contour may have thousands of short ones.
    std::vector<OdGeVector2d> longest(std::min<size_t>(ways.size(), 16));
    std::partial_sort_copy(ways.begin(), ways.end(), longest.begin(), longest.end(),
                           [](const auto& a, const auto& b) { return a.length() > b.length(); });
    const auto found = std::find_if(longest.begin(), longest.end(), [&](const OdGeVector2d& way) {
        return !way.isZeroLength() && lengthAlong(way) >= kMostly * all;
    });
    return found == longest.end() ? std::nullopt : std::optional(*found);
}

/// How much longer an outline is than what of the sides lies on it. Between square walls, a corner is no longer than
/// the slanted line that cuts it.
double missingOn(WfPolygon2d outline, const std::vector<WfOutlineSide>& sides) {
    const double shortest = sides.front().shortest;
    std::vector<WfPolygon2d> lines;
    WfCurveList curves;
    for (const WfOutlineSide& side : sides) {
        for (const WfCurvePtr& curve : side.curves) {
            lines.push_back(*WfPolygon2d::fromCurve(*curve));
            curves.push_back(curve->copy());
        }
    }
    const auto lengthOf = [](const std::vector<WfPolygon2d>& all) {
        return std::accumulate(all.begin(), all.end(), 0.0,
                               [](double sum, const WfPolygon2d& line) { return sum + line.length(); });
    };
    outline.setClosed(true);
    const double beside = lengthOf(newStretches(outline.segmentCurves(), lines, shortest)),
                 missing = outline.length() - (lengthOf(lines) - beside);
    const std::optional<OdGeVector2d> walls = directionOfWalls(curves);
    if (!walls)
        return missing;
    double around = 0;
    for (const WfPolygon2d& gap : newStretches(std::move(curves), {outline}, shortest)) {
        for (const WfCurvePtr& curve : gap.segmentCurves())
            around += squareLength(wayOf(*curve), *walls) - wayOf(*curve).length();
    }
    return missing + around;
}

/// Whether a way takes in the joints that are certain.
bool hasAllJoints(const std::vector<size_t>& beginnings, const std::vector<size_t>& joints) {
    for (size_t place = 0; place < beginnings.size(); ++place) {
        const size_t end = beginnings[place] ^ 1, next = beginnings[(place + 1) % beginnings.size()];
        if ((joints[end] != kNoEnd || joints[next] != kNoEnd) && joints[end] != next)
            return false;
    }
    return true;
}

/// What the sides bound on one of the ways round them.
struct Candidate {
    WfPolygon2d polygon;
    double missing;
    bool isClosed;
};

bool areOfOneSize(const WfPolygon2d& a, const WfPolygon2d& b) {
    constexpr double kNearly = 0.005;
    return std::abs(a.area() - b.area()) <= kNearly * a.area();
}

/// Tries the ways round three sides or more.
class OutlineSearch {
public:
    explicit OutlineSearch(const std::vector<WfOutlineSide>& sides)
        : m_sides(sides), m_ends(sides), m_tolerance(double(sides.size()) * sides.front().shortest),
          m_joints(m_ends.certainJoints(sides)),
          m_ways(waysRound(m_joints, [this](size_t a, size_t b) { return m_ends.missing(a, b); })) {}

    WfPickedOutline run(const std::vector<size_t>& given) const {
        std::optional<Candidate> found = inGivenOrder(given);
        if (!found)
            found = inOtherOrder();
        if (found)
            return {found->polygon, true, found->isClosed};
        return {{}, false, !m_ways.empty() && isClosedByLast(m_ways.front().beginnings(), m_ends)};
    }

private:
    std::optional<Candidate> candidateOn(const std::vector<size_t>& beginnings) const {
        const std::optional<WfPolygon2d> polygon = outlineBetweenCorners(m_sides, beginnings);
        if (!polygon || polygon->isSelfIntersecting())
            return {};
        return Candidate{*polygon, missingOn(*polygon, m_sides), isClosedByLast(beginnings, m_ends)};
    }

    /// Nothing if another order is better. Who picks them in order may click far beyond the corners, which misleads the
    /// search: so the sides are also taken as they are given.
    std::optional<Candidate> inGivenOrder(const std::vector<size_t>& given) const {
        std::optional<Candidate> best = candidateOn(given);
        bool isSound = best && hasAllJoints(given, m_joints);
        double least = m_ways.empty() ? 0 : m_ways.front().missing;
        for (const WfWayRound& way : m_ways)
            least = std::min(least, way.missing);
        constexpr double kHardlyMore = 1.1;
        const double most = kHardlyMore * least + m_tolerance;
        bool isGood = best && best->missing <= most;
        for (const WfWayRound& way : m_ways) {
            if (!way.isInGivenOrder() || way.missing > most)
                break;
            isGood = true;
            const std::optional<Candidate> found = candidateOn(way.beginnings());
            if (found && (!isSound || found->missing + m_tolerance < best->missing)) {
                best = found;
                isSound = true;
            }
        }
        return isGood ? best : std::nullopt;
    }

    /// Nothing if there are several that bound different areas.
    std::optional<Candidate> inOtherOrder() const {
        std::optional<Candidate> best;
        for (const WfWayRound& way : m_ways) {
            const std::optional<Candidate> found = candidateOn(way.beginnings());
            if (best && found && !areOfOneSize(best->polygon, found->polygon))
                return {};
            if (!best)
                best = found;
        }
        return best;
    }

    const std::vector<WfOutlineSide>& m_sides;
    const SideEnds m_ends;
    const double m_tolerance;
    const std::vector<size_t> m_joints;
    const std::vector<WfWayRound> m_ways;
};

} // namespace

WfPickedOutline outlineOfPicked(const std::vector<WfOutlineSide>& sides) {
    std::vector<size_t> given;
    for (size_t side = 0; side < sides.size(); ++side)
        given.push_back(2 * side);
    if (sides.size() > 2)
        return OutlineSearch(sides).run(given);
    const SideEnds ends(sides);
    return {outlineBetweenCorners(sides, given), true, sides.size() == 2 && ends.meet(1, 2) && ends.meet(3, 0)};
}
