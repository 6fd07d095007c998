#include "kit/gi/entities/body_isolines_p.h"

#include <algorithm>
#include <cmath>

namespace {

enum Axis { U, V };

double& on(Axis axis, OdGePoint2d& place) {
    return axis == U ? place.x : place.y;
}

/// The rims of a round face in the parameters of its surface.
class RoundFace {
public:
    RoundFace(const BodyShape& shape, const BodyShape::Face& face, double deviation)
        : m_surface(*face.surface), m_isTurned(face.surface->facesInwards != face.isReversed) {
        for (const std::vector<BodyShape::Side>& rim : face.rims)
            addRim(shape, rim, deviation);
    }

    void addLines(std::vector<ModelerData::Wire>& wires, int count) const {
        addLinesAt(wires, U, count);
        if (m_surface.v.period > 0 || (m_surface.v.endsInPoint[0] && m_surface.v.endsInPoint[1]))
            addLinesAt(wires, V, count);
    }

private:
    using Interval = std::pair<double, double>;

    struct Side {
        OdGePoint2d from, to;
    };
    /// Of a line with a rim.
    struct Crossing {
        double place;
        bool opens; ///< The face lies behind it.
    };

    const BodySurface::Reach& reach(Axis axis) const { return axis == U ? m_surface.u : m_surface.v; }

    /// The next turn of a parameter that closes, nearest to `from`.
    double unwrapped(Axis axis, double from, double to) const {
        const double period = reach(axis).period;
        return period > 0 ? from + std::remainder(to - from, period) : to;
    }

    void addRim(const BodyShape& shape, const std::vector<BodyShape::Side>& rim, double deviation) {
        std::vector<OdGePoint2d> places;
        for (const BodyShape::Side& side : rim) {
            const BodyShape::Edge& edge = shape.edges()[side.edge];
            if (!edge.curve)
                continue; // The tip of a cone.
            std::vector<double> params = edge.curve->stepsBetween(edge.from, edge.to, deviation);
            if (side.isReversed)
                std::reverse(params.begin(), params.end());
            params.pop_back(); // The next side begins there.
            for (const double param : params)
                places.push_back(m_surface.placeOf(edge.curve->at(param)).value_or(OdGePoint2d(NAN, NAN)));
        }
        for (size_t i = 0; i < places.size(); ++i) {
            OdGePoint2d from = places[i], to = places[(i + 1) % places.size()];
            // Where all turns meet in a point, the rim leaves it as it came.
            from.x = std::isnan(from.x) ? to.x : from.x;
            to.x = std::isnan(to.x) ? from.x : to.x;
            to = {unwrapped(U, from.x, to.x), unwrapped(V, from.y, to.y)};
            if (std::isfinite(from.x + from.y + to.x + to.y))
                m_sides.push_back({from, to});
        }
    }

    /// Along the line on which a parameter has this value.
    std::vector<Crossing> crossingsAt(Axis fixed, double value) const {
        // Rims like to turn a corner just where a line lies, which would count twice or not at all.
        constexpr double kBeside = 1e-6;
        value += kBeside;
        const Axis free = fixed == U ? V : U;
        const double period = reach(fixed).period, turn = reach(free).period;
        std::vector<Crossing> crossings;
        for (Side side : m_sides) {
            const double from = on(fixed, side.from), to = on(fixed, side.to);
            const auto [low, high] = std::minmax(from, to);
            const double place = period > 0 ? value + period * std::ceil((low - value) / period) : value;
            if (!(place >= low && place < high))
                continue;
            double at = odLerp(on(free, side.from), on(free, side.to), (place - from) / (to - from));
            if (turn > 0)
                at -= turn * std::floor(at / turn);
            // With the face on its left, a rim that runs on in u has it above, and one that runs up in v, behind.
            crossings.push_back({at, ((to > from) == (fixed == U)) != m_isTurned});
        }
        std::sort(crossings.begin(), crossings.end(),
                  [](const Crossing& a, const Crossing& b) { return a.place < b.place; });
        return crossings;
    }

    /// The parts of that line that lie on the face; none where the rims don't tell.
    std::vector<Interval> partsAt(Axis fixed, double value) const {
        const BodySurface::Reach& reach = this->reach(fixed == U ? V : U);
        std::vector<Crossing> crossings = crossingsAt(fixed, value);
        if (crossings.empty())
            return {};
        if (reach.period > 0 && !crossings.front().opens) {
            crossings.push_back({crossings.front().place + reach.period, false});
            crossings.erase(crossings.begin());
        } else if (!crossings.front().opens) {
            crossings.insert(crossings.begin(), {reach.low, true});
        }
        if (crossings.back().opens)
            crossings.push_back({reach.high, false});
        std::vector<Interval> parts;
        for (size_t i = 0; i < crossings.size(); ++i) {
            if (crossings[i].opens != (i % 2 == 0) || !std::isfinite(crossings[i].place))
                return {};
            if (i % 2 == 1)
                parts.emplace_back(crossings[i - 1].place, crossings[i].place);
        }
        return parts;
    }

    /// All around where no rim is in the way.
    std::vector<Interval> wholeOrParts(Axis fixed, double value) const {
        const Axis free = fixed == U ? V : U;
        const BodySurface::Reach& across = reach(free);
        if (!crossingsAt(fixed, value).empty())
            return partsAt(fixed, value);
        const double low = across.period > 0 ? 0 : across.low, high = across.period > 0 ? across.period : across.high;
        if (!std::isfinite(low) || !std::isfinite(high))
            return {};
        const double period = reach(fixed).period;
        const auto holdsValue = [&](const Interval& part) {
            const double place = period > 0 ? value + period * std::ceil((part.first - value) / period) : value;
            return place >= part.first && place <= part.second;
        };
        if (m_sides.empty())
            return {{low, high}};
        // Where a line across it passes a rim, that tells on which side the face lies.
        const auto reachOf = [free](Side side) { return std::abs(on(free, side.to) - on(free, side.from)); };
        const Side& longest = *std::max_element(m_sides.begin(), m_sides.end(),
                                                [&](const Side& a, const Side& b) { return reachOf(a) < reachOf(b); });
        OdGePoint2d passed = odMidpoint(longest.from, longest.to);
        const std::vector<Interval> parts = partsAt(free, on(free, passed));
        return std::any_of(parts.begin(), parts.end(), holdsValue) ? std::vector<Interval>{{low, high}}
                                                                   : std::vector<Interval>();
    }

    /// Where the lines lie: at even turns around a whole face, evenly within a part of one.
    std::vector<double> valuesOn(Axis axis, int count) const {
        const BodySurface::Reach& reach = this->reach(axis);
        const double whole = reach.period > 0 ? reach.period : reach.high - reach.low;
        double low = 0, high = whole;
        bool isWhole = m_sides.empty();
        if (!isWhole) {
            const Axis other = axis == U ? V : U;
            OdGeExtents2d box;
            for (const Side& side : m_sides)
                box.addPoint(side.from);
            OdGePoint2d middle = odMidpoint(box.minPoint(), box.maxPoint());
            const std::vector<Interval> parts = partsAt(other, on(other, middle));
            isWhole = parts.empty();
            if (!isWhole) {
                low = parts.front().first;
                high = parts.back().second;
            }
        }
        std::vector<double> values;
        // From pole to pole, in as many steps as there are lines around.
        const int ofWhole = reach.period > 0 ? count : count - 1;
        const int lines = isWhole ? ofWhole : std::max(1, int(count * (high - low) / whole + 1e-6));
        for (int i = 0; i < lines; ++i)
            values.push_back(
                isWhole && reach.period > 0
                    ? whole * i / count
                    : odLerp(isWhole ? reach.low : low, isWhole ? reach.high : high, (i + 1.0) / (lines + 1)));
        return values;
    }

    void addLinesAt(std::vector<ModelerData::Wire>& wires, Axis fixed, int count) const {
        const BodySurface::Reach& along = reach(fixed == U ? V : U);
        const auto reachesTip = [&](const std::pair<double, Interval>& line) {
            return along.period == 0 && (line.second.first == along.low || line.second.second == along.high);
        };
        std::vector<std::pair<double, Interval>> lines;
        for (const double value : valuesOn(fixed, count))
            for (const Interval& part : wholeOrParts(fixed, value))
                lines.emplace_back(value, part);
        // The tip of a cone may lie far away. If the face has it, all lines run there.
        const bool hasTip = std::all_of(lines.begin(), lines.end(), reachesTip);
        for (const std::pair<double, Interval>& line : lines)
            if (hasTip || !reachesTip(line))
                addWire(wires, fixed, line.first, line.second);
    }

    void addWire(std::vector<ModelerData::Wire>& wires, Axis fixed, double value, const Interval& part) const {
        const auto at = [&](double share) {
            const double free = odLerp(part.first, part.second, share);
            return m_surface.at(fixed == U ? OdGePoint2d(value, free) : OdGePoint2d(free, value)).point;
        };
        const BodySurface::Reach& reach = this->reach(fixed == U ? V : U);
        const bool isStraight = fixed == U && reach.period == 0 && !(reach.endsInPoint[0] && reach.endsInPoint[1]);
        ModelerData::Wire& wire = wires.emplace_back();
        if (isStraight) {
            wire.type = kLineWire;
            wire.points = {at(0), at(1)};
        } else if (part.second - part.first >= reach.period * (1 - 1e-9) && reach.period > 0) {
            wire.type = kCircleWire;
            wire.points = {at(0), at(1.0 / 3), at(2.0 / 3)};
        } else {
            wire.type = kArcWire;
            wire.points = {at(0), at(0.5), at(1)};
        }
    }

    const BodySurface& m_surface;
    const bool m_isTurned;
    std::vector<Side> m_sides;
};

} // namespace

std::vector<ModelerData::Wire> isolinesOf(const BodyShape& shape, const BodyShape::Face& face, int count) {
    constexpr int kMost = 100;
    constexpr double kDeviation = 1e-3;
    const double deviation = kDeviation * shape.extents().diagonal().length();
    std::vector<ModelerData::Wire> lines;
    if (count > 0 && deviation > 0 && face.surface && face.surface->u.period > 0 && face.surface->placeOf({}))
        RoundFace(shape, face, deviation).addLines(lines, std::min(count, kMost));
    return lines;
}
