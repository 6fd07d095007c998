#include "core/measure/stretches.h"

#include "core/drawing/box_index.h"
#include "kit/ge/matrix.h"
#include "kit/ge/polygon.h"

#include <map>
#include <utility>

namespace {

OdGePoint3d pointAt(const OdGeCurve3d& curve, double part) {
    const OdGeInterval range = curve.interval();
    return curve.evalPoint(range.lower + range.length() * part);
}

/// Tells which curves of a list may run along a given one. The boxes of slanting lines overlap wherever these lie, and
/// so do those of arcs around one centre. So lines are grouped by direction, and each group has boxes along its own;
/// arcs are known by their circles.
class NeighbourIndex {
public:
    explicit NeighbourIndex(const WfCurveList& curves) : m_curves(curves) {
        for (size_t index = 0; index < curves.size(); ++index) {
            const int direction = directionOf(*curves[index]);
            const auto [group, isNew] = m_groups.try_emplace(direction);
            if (isNew)
                group->second.axis = OdGeVector2d::fromAngle(angleOf(*curves[index]));
            group->second.members.push_back(index);
        }
        for (auto& [direction, group] : m_groups) {
            const auto boxAt = [&, axis = group.axis, isRound = direction == kRound](size_t index) {
                return isRound ? boxOfCircle(*m_curves[index]) : boxAlong(axis, *m_curves[index]);
            };
            group.index = WfBoxIndex(group.members, boxAt);
        }
    }

    /// Only those before it in the list, in their order.
    std::vector<size_t> before(size_t index) const {
        const OdGeCurve3d& curve = *m_curves[index];
        const int direction = directionOf(curve);
        std::vector<size_t> found;
        const auto search = [&](int among) {
            const auto group = m_groups.find(among);
            if (group == m_groups.end())
                return;
            OdGeExtents2d box = among == kRound ? boxOfCircle(curve) : boxAlong(group->second.axis, curve);
            box.inflate(kShortestLength);
            group->second.index.forEachNear(box, [&](size_t member) {
                if (group->second.members[member] < index)
                    found.push_back(group->second.members[member]);
            });
        };
        search(direction);
        // Short lines that run along each other may differ by a few degrees.
        if (direction != kRound) {
            search((direction + 1) % kDirections);
            search((direction + kDirections - 1) % kDirections);
        }
        std::sort(found.begin(), found.end());
        return found;
    }

private:
    static constexpr int kDirections = 64, kRound = -1;

    struct Group {
        OdGeVector2d axis;
        std::vector<size_t> members;
        WfBoxIndex index;
    };

    static double angleOf(const OdGeCurve3d& curve) {
        return (curve.endPoint() - curve.startPoint()).convert2d().angle();
    }

    /// An arc that nobody could tell from a line counts as one.
    static int directionOf(const OdGeCurve3d& curve) {
        const OdGePoint3d middle = odMidpoint(curve.startPoint(), curve.endPoint());
        if (dynamic_cast<const OdGeCircArc3d*>(&curve) && pointAt(curve, 0.5).distanceTo(middle) > kShortestLength)
            return kRound;
        return int(angleOf(curve) / OdPI * kDirections) % kDirections;
    }

    static OdGeExtents2d boxAlong(const OdGeVector2d& axis, const OdGeCurve3d& curve) {
        OdGeExtents2d box;
        for (const OdGePoint3d& end : {curve.startPoint(), curve.endPoint()}) {
            const OdGeVector2d place = end.convert2d().asVector();
            box.addPoint({axis.dotProduct(place), axis.crossProduct(place)});
        }
        return box;
    }

    /// Around one point for each circle, which says the less of it the shorter the arc is. The slanting axis keeps the
    /// circles of a row or a column apart.
    static OdGeExtents2d boxOfCircle(const OdGeCurve3d& curve) {
        const auto& arc = static_cast<const OdGeCircArc3d&>(curve);
        const OdGePoint2d place(std::cos(1) * arc.center().x + std::sin(1) * arc.center().y, arc.radius());
        const double turn = arc.interval().length();
        OdGeExtents2d box(place, place);
        box.inflate(kShortestLength * (1 + 64 / (turn * turn)));
        return box;
    }

    const WfCurveList& m_curves;
    std::map<int, Group> m_groups;
};

/// Tells what of a curve lies on none of those before it.
class CurvesInOrder {
public:
    explicit CurvesInOrder(const WfCurveList& curves) : m_curves(curves), m_neighbours(curves) {}

    /// As parts of the curve, from 0 to 1, in rising order.
    std::vector<OdGeInterval> freeParts(size_t index) const {
        const OdGeCurve3d& curve = *m_curves[index];
        const double length = curve.length();
        const std::vector<size_t> before = m_neighbours.before(index);
        if (before.empty() || length <= kShortestLength)
            return {{0, 1}};
        std::vector<OdGeInterval> parts;
        const OdGeDoubleArray cuts = cutsOf(curve, before, kShortestLength / length);
        for (size_t cut = 1; cut < cuts.size(); ++cut) {
            const OdGeInterval part{cuts[cut - 1], cuts[cut]};
            if (isCovered(curve, part, before, std::min(kShortestLength, part.length() * length / 100)))
                continue;
            if (!parts.empty() && parts.back().upper == part.lower)
                parts.back().upper = part.upper;
            else
                parts.push_back(part);
        }
        return parts;
    }

private:
    /// Between two of them the curve is covered wholly or not at all.
    OdGeDoubleArray cutsOf(const OdGeCurve3d& curve, const std::vector<size_t>& others, double leastStep) const {
        OdGeDoubleArray cuts{0, 1};
        for (const size_t other : others) {
            for (const OdGePoint3d& end : {m_curves[other]->startPoint(), m_curves[other]->endPoint()}) {
                const double part = (curve.closestParamTo(end) - curve.interval().lower) / curve.interval().length();
                if (part > leastStep && part < 1 - leastStep && pointAt(curve, part).distanceTo(end) <= kShortestLength)
                    cuts.push_back(part);
            }
        }
        std::sort(cuts.begin(), cuts.end());
        const auto isSame = [&](double a, double b) { return b - a <= leastStep; };
        cuts.erase(std::unique(cuts.begin(), cuts.end(), isSame), cuts.end());
        return cuts;
    }

    /// Different curves cross in two points at most, so three tell.
    bool isCovered(const OdGeCurve3d& curve, const OdGeInterval& part, const std::vector<size_t>& others,
                   double tolerance) const {
        OdGePoint3dArray points;
        for (const double step : {0.25, 0.5, 0.75})
            points.push_back(pointAt(curve, part.lower + part.length() * step));
        return std::any_of(others.begin(), others.end(), [&](size_t other) {
            return std::all_of(points.begin(), points.end(), [&](const OdGePoint3d& point) {
                return m_curves[other]->distanceTo(point) <= tolerance;
            });
        });
    }

    const WfCurveList& m_curves;
    const NeighbourIndex m_neighbours;
};

/// Puts the parts that are left of a polygon's segments together.
class Pieces {
public:
    Pieces(const WfPolygon2d& polygon, std::vector<WfPolygon2d>& pieces) : m_polygon(polygon), m_pieces(pieces) {}
    ~Pieces() { endPiece(); }

    void addSegment(size_t index, const std::vector<OdGeInterval>& parts) {
        const OdGePoint2dArray& vertices = m_polygon.vertices();
        const double bulge = m_polygon.bulge(index);
        const auto at = [&](double part) {
            return odSegmentPoint(vertices[index], vertices[(index + 1) % vertices.size()], bulge, part);
        };
        if (parts.empty())
            endPiece();
        for (const OdGeInterval& part : parts) {
            if (part.lower > 0)
                endPiece();
            if (m_points.empty())
                m_points.push_back(at(part.lower));
            m_points.push_back(at(part.upper));
            m_bulges.push_back(odBulgeOfSweep(odSweepOfBulge(bulge) * part.length()));
            if (part.upper < 1)
                endPiece();
        }
    }

private:
    void endPiece() {
        if (m_points.empty())
            return;
        m_bulges.push_back(0);
        const WfPolygon2d piece(std::exchange(m_points, {}), std::exchange(m_bulges, {}), m_polygon.normal(),
                                m_polygon.elevation(), false);
        if (piece.length() > kShortestLength)
            m_pieces.push_back(piece);
    }

    const WfPolygon2d& m_polygon;
    std::vector<WfPolygon2d>& m_pieces;
    OdGePoint2dArray m_points;
    OdGeDoubleArray m_bulges;
};

} // namespace

std::vector<WfPolygon2d> newStretches(WfCurveList known, const std::vector<WfPolygon2d>& added) {
    WfCurveList curves = std::move(known);
    size_t next = curves.size();
    for (const WfPolygon2d& polygon : added) {
        for (WfCurvePtr& segment : polygon.segmentCurves())
            curves.push_back(std::move(segment));
    }
    for (const WfCurvePtr& curve : curves)
        curve->transformBy(OdGeMatrix3d::translation({0, 0, -curve->startPoint().z}));

    const CurvesInOrder inOrder(curves);
    std::vector<WfPolygon2d> stretches;
    for (const WfPolygon2d& polygon : added) {
        std::vector<std::vector<OdGeInterval>> parts;
        for (int segment = 0; segment < polygon.segmentCount(); ++segment)
            parts.push_back(inOrder.freeParts(next++));
        const auto isWhole = [](const auto& ofSegment) {
            return ofSegment.size() == 1 && ofSegment.front().length() == 1;
        };
        if (polygon.length() <= kShortestLength)
            continue;
        if (std::all_of(parts.begin(), parts.end(), isWhole)) {
            stretches.push_back(polygon);
            continue;
        }
        Pieces pieces(polygon, stretches);
        for (size_t segment = 0; segment < parts.size(); ++segment)
            pieces.addSegment(segment, parts[segment]);
    }
    return stretches;
}
