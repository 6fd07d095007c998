#include "core/measure/picked_outline.h"

#include "core/measure/cut_curve_p.h"

#include <numeric>

namespace {

/// The last curve towards an end of a side, and how much of it is wanted: from its start to the click.
struct Tail {
    Tail(const WfOutlineSide& side, bool atEnd)
        : curve(atEnd ? *side.curves.back() : *side.curves.front()), isPicked(side.isPicked), shortest(side.shortest),
          wanted(side.shortest) {
        if (!atEnd)
            curve.turn();
        if (side.curves.size() == 1 && side.clicked)
            wanted = std::max(shortest, std::min(curve.placeOf(*side.clicked), curve.length()));
    }

    CutCurve curve;
    bool isPicked;
    double shortest, wanted;
};

/// How the outline goes on from an end of one side to an end of the next: straight across, or round a corner to which
/// both are cut or prolonged. Side `n` starts at end 2 * n and ends at 2 * n + 1.
struct Joint {
    size_t end, next;
    double missing = 0; ///< Lines that run on beyond their corner lack nothing, unless they were clicked there.
    double moved = 0;   ///< By how much the corner is away from both ends, or they from each other.
    std::optional<CurveCorner> corner = {};
};

using Ring = std::vector<Joint>;

/// Joins the ends of all sides to a ring.
class SideEnds {
public:
    explicit SideEnds(const std::vector<WfOutlineSide>& sides) {
        for (const WfOutlineSide& side : sides) {
            for (const bool atEnd : {false, true})
                m_tails.emplace_back(side, atEnd);
        }
    }

    /// Across the smallest gaps first; of equal ones across the one between sides that were picked sooner after each
    /// other. In the given order, only those that follow each other are joined. So are those that leave more than
    /// a hundred gaps, as contours do that were drawn twice, but not quite alike: to compare all their ends would take
    /// too long.
    Ring ring(bool inGivenOrder) const {
        constexpr size_t kOpen = std::numeric_limits<size_t>::max();
        constexpr int kMostOpen = 200;
        const size_t count = m_tails.size() / 2, mostApart = std::min(count / 2, inGivenOrder ? 1 : count);
        std::vector<size_t> nexts(m_tails.size(), kOpen), farEnds;
        for (size_t end = 0; end < m_tails.size(); ++end)
            farEnds.push_back(end ^ 1);
        const auto mayJoin = [&](size_t a, size_t b) {
            return nexts[a] == kOpen && nexts[b] == kOpen && farEnds[a] != b;
        };
        const auto join = [&](size_t a, size_t b) {
            nexts[a] = b;
            nexts[b] = a;
            const size_t from = farEnds[a], to = farEnds[b];
            farEnds[from] = to;
            farEnds[to] = from;
        };
        const auto visitOpenPairs = [&](const auto& visit) {
            for (size_t apart = 1; apart <= mostApart; ++apart) {
                for (size_t end = 0; end < m_tails.size(); ++end) {
                    const size_t start = (end / 2 + apart) % count * 2;
                    for (const size_t next : {start, start + 1}) {
                        if (mayJoin(end, next))
                            visit(end, next);
                    }
                }
            }
        };
        for (size_t start = 2; start < m_tails.size(); start += 2) {
            if (isDrawnOn(start - 1, start))
                join(start - 1, start);
        }
        visitOpenPairs([&](size_t end, size_t next) {
            if (meet(end, next))
                join(end, next);
        });
        if (!inGivenOrder && std::count(nexts.begin(), nexts.end(), kOpen) > kMostOpen)
            return ring(true);
        std::vector<Joint> gaps;
        visitOpenPairs([&](size_t end, size_t next) { gaps.push_back(joint(end, next)); });
        std::stable_sort(gaps.begin(), gaps.end(), [](const Joint& a, const Joint& b) {
            return a.missing + kHardly * a.moved < b.missing + kHardly * b.moved;
        });
        for (const Joint& gap : gaps) {
            if (mayJoin(gap.end, gap.next))
                join(gap.end, gap.next);
        }
        const auto open = size_t(std::find(nexts.begin(), nexts.end(), kOpen) - nexts.begin());
        join(open, farEnds[open]); // What is joined so far never closes by itself.
        std::vector<size_t> starts;
        for (size_t next = 0; starts.empty() || next != 0; next = nexts[next ^ 1])
            starts.push_back(next);
        if (!inGivenOrder || count > 3) // Three are in any order.
            turnStretches(starts, inGivenOrder ? 1 : count);
        Ring ring;
        for (size_t place = 0; place < count; ++place)
            ring.push_back(joint(starts[(place + count - 1) % count] ^ 1, starts[place]));
        leaveOpen(ring);
        return ring;
    }

    /// Whoever picks the sides in order expects an outline to close at its start, even if he has left out a door.
    bool isClosedByLast(const Ring& ring, bool isInGivenOrder) const {
        const size_t last = ring.size() - 1;
        const bool mayHaveDoors = isInGivenOrder && last > 2; // Three are in any order.
        const auto isDoor = [&](size_t end, size_t next) {
            return mayHaveDoors && end / 2 != last && next / 2 != last && isStraightGap(end, next);
        };
        return last > 0 && std::all_of(ring.begin(), ring.end(), [&](const Joint& joint) {
                   return meet(joint.end, joint.next) || isDoor(joint.end, joint.next);
               });
    }

    /// Whether it goes from side to side round corners and across doors only, and past all clicks.
    bool isPlain(const Ring& ring) const {
        return std::all_of(ring.begin(), ring.end(), [&](const Joint& joint) {
            const Tail &first = m_tails[joint.end], &second = m_tails[joint.next];
            if (joint.corner)
                return joint.corner->onFirst >= first.wanted && joint.corner->onSecond >= second.wanted;
            const OdGeVector2d gap = across(joint.end, joint.next);
            return meet(joint.end, joint.next) || (areInLine(gap, wayOf(first)) && areInLine(gap, wayOf(second)));
        });
    }

private:
    static constexpr double kHardly = 0.02;

    static OdGeVector2d wayOf(const Tail& tail) { return tail.curve.end() - tail.curve.start(); }
    static bool areInLine(const OdGeVector2d& one, const OdGeVector2d& other) {
        return std::abs(one.crossProduct(other)) <= kHardly * one.length() * other.length();
    }
    OdGeVector2d across(size_t a, size_t b) const { return m_tails[b].curve.end() - m_tails[a].curve.end(); }
    bool meet(size_t a, size_t b) const {
        return across(a, b).length() <= std::max(m_tails[a].shortest, m_tails[b].shortest);
    }

    /// Where all others meet, a side that was left out, as the open one of a terrace, is likelier than a far corner.
    void leaveOpen(Ring& ring) const {
        constexpr double kFar = 2;
        const auto isGap = [&](const Joint& joint) { return !meet(joint.end, joint.next); };
        const auto gap = std::find_if(ring.begin(), ring.end(), isGap);
        if (gap != ring.end() && std::none_of(gap + 1, ring.end(), isGap) &&
            gap->missing > kFar * across(gap->end, gap->next).length())
            gap->corner.reset();
    }

    /// Whether a side was drawn on from the end of another. Where that lay on a third, it may lack its end by now.
    bool isDrawnOn(size_t a, size_t b) const {
        const size_t start = std::max(a, b);
        return start % 2 == 0 && std::min(a, b) + 1 == start && !m_tails[start].isPicked;
    }
    bool staysJoined(size_t a, size_t b) const { return meet(a, b) || isDrawnOn(a, b); }

    /// Where windows leave a short piece of each wall, its wrong end may be the nearer one, and the smallest gaps leave
    /// large ones. So stretches of the ring, of up to `longest` sides, are turned round as long as less is missing
    /// then.
    void turnStretches(std::vector<size_t>& starts, size_t longest) const {
        constexpr double kLess = 0.999;
        // The same both ways: else stretches might be turned round and back for ever.
        const auto missing = [&](size_t a, size_t b) { return joint(std::min(a, b), std::max(a, b)).missing; };
        for (size_t from = 1; from < starts.size(); ++from) {
            const size_t before = starts[from - 1] ^ 1, first = starts[from];
            const size_t farthest = staysJoined(before, first) ? from : std::min(starts.size(), from + longest);
            for (size_t to = from + 1; to <= farthest; ++to) {
                const size_t last = starts[to - 1] ^ 1, after = starts[to % starts.size()];
                if (staysJoined(last, after) || !(missing(before, last) + missing(first, after) <
                                                  kLess * (missing(before, first) + missing(last, after))))
                    continue;
                const auto begin = starts.begin() + int(from), end = starts.begin() + int(to);
                std::reverse(begin, end);
                std::for_each(begin, end, [](size_t& start) { start ^= 1; });
                from = 0;
                break;
            }
        }
    }

    /// Of lines that run on beyond the room on both sides, as grid lines and walls between several rooms do, the click
    /// tells which part bounds it. It may also lie beyond the corner, at a price; but two lines alone may meet at one
    /// corner and be open at the other. Where windows break both walls of a corner, it is missing, but not far away.
    Joint joint(size_t end, size_t next) const {
        if (meet(end, next))
            return {end, next};
        constexpr double kFarthest = 3;
        const Tail &first = m_tails[end], &second = m_tails[next];
        const OdGeVector2d gap = across(end, next);
        const double most = kFarthest * gap.length(), turn = gap.angle() - wayOf(first).angle();
        // Walls are seldom slanted: from one to the next it is as far as round a corner.
        Joint found{end, next, gap.length() * (std::abs(std::cos(turn)) + std::abs(std::sin(turn))), gap.length()};
        if (!first.isPicked || !second.isPicked || end / 2 == next / 2)
            return found;
        // A round wall that went on for as long as the gap is wide would only lead round to the other side.
        const auto mayEndAt = [&](const Tail& tail, double place) {
            return place >= (m_tails.size() > 4 ? -kHardly * tail.curve.length() : tail.wanted) &&
                   (!tail.curve.isRound() || place <= tail.curve.length() + gap.length());
        };
        // Beyond its end, or clicked and left out.
        const auto missingOf = [](const Tail& tail, double place) {
            return std::max({0.0, place - tail.curve.length(), tail.wanted - place});
        };
        for (const CurveCorner& corner : cornersOf(first.curve, second.curve, most)) {
            const double missing = missingOf(first, corner.onFirst) + missingOf(second, corner.onSecond),
                         moved = std::abs(corner.onFirst - first.curve.length()) +
                                 std::abs(corner.onSecond - second.curve.length());
            if (missing <= most && (!found.corner || moved < found.moved) && mayEndAt(first, corner.onFirst) &&
                mayEndAt(second, corner.onSecond))
                found = {end, next, missing, moved, corner};
        }
        return found;
    }

    /// Whether what is missing there must be straight: in line with one of the sides, as at a door, or from one to
    /// another that is parallel. Elsewhere a corner may be missing.
    bool isStraightGap(size_t a, size_t b) const {
        const OdGeVector2d gap = across(a, b), first = wayOf(m_tails[a]), second = wayOf(m_tails[b]);
        return areInLine(gap, first) || areInLine(gap, second) || areInLine(first, second);
    }

    std::vector<Tail> m_tails;
};

double missingIn(const Ring& ring) {
    return std::accumulate(ring.begin(), ring.end(), 0.0,
                           [](double sum, const Joint& joint) { return sum + joint.missing; });
}

/// The curves of all sides one after the other, each from corner to corner.
WfCurveList curvesAlong(const Ring& ring, const std::vector<WfOutlineSide>& sides) {
    WfCurveList curves;
    for (size_t place = 0; place < ring.size(); ++place) {
        const Joint &before = ring[place], &after = ring[(place + 1) % ring.size()];
        std::vector<CutCurve> cuts;
        for (const WfCurvePtr& curve : sides[before.next / 2].curves)
            cuts.emplace_back(*curve);
        if (before.next % 2 == 1) {
            std::reverse(cuts.begin(), cuts.end());
            std::for_each(cuts.begin(), cuts.end(), [](CutCurve& curve) { curve.turn(); });
        }
        if (before.corner)
            cuts.front().beginAt(cuts.front().length() - before.corner->onSecond);
        if (after.corner)
            cuts.back().endAt(after.corner->onFirst);
        for (const CutCurve& cut : cuts)
            curves.push_back(cut.rest());
    }
    return curves;
}

/// Without the corners at which it would run back over the side that it came on.
std::optional<WfPolygon2d> outlineOf(const WfCurveList& curves, double shortest) {
    OdGePoint2dArray points;
    OdGeDoubleArray bulges;
    const auto add = [&](const OdGePoint2d& point, double bulge) {
        points.push_back(point);
        bulges.push_back(bulge);
    };
    for (size_t index = 0; index < curves.size(); ++index) {
        const OdGePoint2d start = curves[index]->startPoint().convert2d(), end = curves[index]->endPoint().convert2d(),
                          next = curves[(index + 1) % curves.size()]->startPoint().convert2d();
        if (start.distanceTo(end) > shortest)
            add(start, planBulge(*curves[index]));
        if (end.distanceTo(next) > shortest)
            add(end, 0);
    }
    const auto runsBackAt = [&](size_t corner) {
        const size_t count = points.size(), before = (corner + count - 1) % count, after = (corner + 1) % count;
        const OdGeVector2d in = points[corner] - points[before], out = points[after] - points[corner];
        return bulges[before] == 0 && bulges[corner] == 0 && in.dotProduct(out) <= 0 &&
               std::abs(in.crossProduct(out)) <= shortest * std::max(in.length(), out.length());
    };
    for (size_t corner = 0, sound = 0; points.size() > 2 && sound < points.size();) {
        if (!runsBackAt(corner)) {
            corner = (corner + 1) % points.size();
            ++sound;
            continue;
        }
        points.erase(points.begin() + int(corner));
        bulges.erase(bulges.begin() + int(corner));
        corner = (corner + points.size() - 1) % points.size(); // Now it may run back at those beside it.
        sound = std::max<size_t>(sound, 2) - 2;
    }
    if (points.size() < 2)
        return {};
    return WfPolygon2d(std::move(points), std::move(bulges));
}

} // namespace

WfPickedOutline outlineOfPicked(const std::vector<WfOutlineSide>& sides) {
    if (sides.empty())
        return {};
    const double shortest = sides.front().shortest;
    const SideEnds ends(sides);
    const Ring given = ends.ring(true), best = ends.ring(false);
    const auto along = [&](const Ring& ring) {
        return WfPickedOutline{outlineOf(curvesAlong(ring, sides), shortest),
                               ends.isClosedByLast(ring, &ring == &given)};
    };
    const auto isCrossed = [](const WfPickedOutline& outline) {
        return outline.polygon && outline.polygon->isSelfIntersecting();
    };
    // It may go round twice, from piece to piece of the walls, where another meets everywhere.
    const bool isGivenGood = (ends.isPlain(given) && !ends.isClosedByLast(best, false)) ||
                             missingIn(given) <= missingIn(best) + double(sides.size()) * shortest;
    const WfPickedOutline found = along(isGivenGood ? given : best);
    if (!isGivenGood || !isCrossed(found))
        return found;
    const WfPickedOutline other = along(best);
    return isCrossed(other) ? found : other;
}
