#include "kit/gi/hatch_pattern.h"

#include <numeric>

namespace {

using Dash = std::function<void(const OdGePoint2d&, const OdGePoint2d&)>;

constexpr double kEndless = std::numeric_limits<double>::infinity();
/// Beyond it, counting doesn't get from one line to the next.
constexpr double kFurthestLine = 1e15;

/// Where line number `line` of a family meets an edge.
struct Crossing {
    double line;
    double along;

    bool operator<(const Crossing& other) const { return line != other.line ? line < other.line : along < other.along; }
};

/// The coordinates of a family: the numbers of its lines, and lengths along them.
class Lattice {
public:
    explicit Lattice(const OdGiPatternLines& family)
        : m_family(family), m_cell(family.direction.crossProduct(family.offset)) {}

    /// The area that belongs to a unit of length of a line.
    double cell() const { return std::abs(m_cell); }
    Crossing locate(const OdGePoint2d& point) const {
        const OdGeVector2d v = point - m_family.base;
        return {m_family.direction.crossProduct(v) / m_cell, v.crossProduct(m_family.offset) / m_cell};
    }
    /// How many pieces of the lines from `least` to `most` lie inside the rings; no end of them where lines can't be
    /// told apart. Lines that lie on each other are none.
    double countPieces(const OdGiRings& rings, double least = -kEndless, double most = kEndless) const {
        if (!(cell() > 0))
            return 0;
        double crossed = 0, furthest = 0;
        rings.forEachEdge([&](const OdGePoint2d& from, const OdGePoint2d& to) {
            const double a = std::clamp(locate(from).line, least, most), b = std::clamp(locate(to).line, least, most);
            crossed += std::abs(b - a);
            furthest = std::max({furthest, std::abs(a), std::abs(b)});
        });
        return furthest < kFurthestLine ? crossed / 2 : kEndless;
    }
    /// Of the lines from `least` to `most` with the rings: in pairs, between which a line is inside.
    std::vector<Crossing> crossings(const OdGiRings& rings, double least, double most) const {
        std::vector<Crossing> found;
        rings.forEachEdge([&](const OdGePoint2d& from, const OdGePoint2d& to) {
            Crossing a = locate(from), b = locate(to);
            if (b.line < a.line)
                std::swap(a, b);
            for (double line = std::ceil(std::max(a.line, least)); line < b.line && line <= most; ++line)
                found.push_back({line, a.along + (b.along - a.along) * (line - a.line) / (b.line - a.line)});
        });
        std::stable_sort(found.begin(), found.end());
        return found;
    }

private:
    const OdGiPatternLines& m_family;
    const double m_cell;
};

/// 0 for whole lines.
double periodOf(const OdGiPatternLines& family) {
    const double period = std::accumulate(family.dashes.begin(), family.dashes.end(), 0.0,
                                          [](double sum, double length) { return sum + std::abs(length); });
    return std::isfinite(period) ? period : 0;
}

double dashesPerLength(const OdGiPatternLines& family) {
    const auto isDash = [](double length) { return length > 0; };
    return double(std::count_if(family.dashes.begin(), family.dashes.end(), isDash)) / periodOf(family);
}

/// Those of one family inside the rings, or its lines if there are more than `enough` of them.
double countDashes(const OdGiPatternLines& family, const OdGiRings& rings, double enough) {
    const Lattice lattice(family);
    const double lines = lattice.countPieces(rings);
    if (!(periodOf(family) > 0) || !(lines <= enough))
        return lines;
    double inside = 0;
    const std::vector<Crossing> crossings = lattice.crossings(rings, -kEndless, kEndless);
    for (size_t i = 0; i + 1 < crossings.size(); i += 2)
        inside += crossings[i + 1].along - crossings[i].along;
    return inside * dashesPerLength(family);
}

/// Files may list any number of families and edges, each of which meets all of the others.
bool isExcessive(OdSpan<const OdGiPatternLines> pattern, const OdGiRings& rings) {
    return double(pattern.size()) * double(rings.points.size()) > 1e8;
}

void traceDashes(const OdGiPatternLines& family, double period, const OdGePoint2d& base, double from, double to,
                 const Dash& dash) {
    if (!(period > 0))
        return dash(base + family.direction * from, base + family.direction * to);
    // Counting from a near repeat keeps the steps below from being lost in a huge coordinate.
    const double skipped = from - std::fmod(from, period) - (from < 0 ? period : 0);
    const OdGePoint2d origin = base + family.direction * skipped;
    from -= skipped;
    to -= skipped;
    for (double at = 0; at <= to;) {
        for (const double length : family.dashes) {
            if (length >= 0 && at <= to && at + length >= from)
                dash(origin + family.direction * std::max(at, from),
                     origin + family.direction * std::min(at + length, to));
            at += std::abs(length);
        }
    }
}

} // namespace

void OdGiRings::clear() {
    points.clear();
    ends.clear();
}

void OdGiRings::endRing() {
    if (points.size() > (ends.empty() ? 0 : ends.back()))
        ends.push_back(points.size());
}

OdGeExtents2d OdGiRings::extents() const {
    OdGeExtents2d box;
    for (const OdGePoint2d& point : points)
        box.addPoint(point);
    return box;
}

bool OdGiRings::contains(const OdGePoint2d& point) const {
    bool inside = false;
    forEachEdge([&](const OdGePoint2d& a, const OdGePoint2d& b) {
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            inside = !inside;
    });
    return inside;
}

OdGiRings odgiRingsOf(OdSpan<const OdGiPath> loops) {
    OdGiRings rings;
    for (const OdGiPath& loop : loops) {
        for (const OdGePoint3d& point : loop.flattened())
            rings.points.push_back(point.convert2d());
        rings.endRing();
    }
    return rings;
}

OdGeExtents2d odgiCommonPart(const OdGeExtents2d& a, const OdGeExtents2d& b) {
    return {{std::max(a.minPoint().x, b.minPoint().x), std::max(a.minPoint().y, b.minPoint().y)},
            {std::min(a.maxPoint().x, b.maxPoint().x), std::min(a.maxPoint().y, b.maxPoint().y)}};
}

bool odgiClipLine(const OdGePoint2d& base, const OdGeVector2d& direction, const OdGeExtents2d& box, double& from,
                  double& to) {
    const auto clip = [&](double start, double step, double low, double high) {
        if (step == 0)
            return start >= low && start <= high;
        const double a = (low - start) / step, b = (high - start) / step;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
        return from <= to && !std::isnan(a);
    };
    return clip(base.x, direction.x, box.minPoint().x, box.maxPoint().x) &&
           clip(base.y, direction.y, box.minPoint().y, box.maxPoint().y);
}

bool odgiTracePattern(const OdGiPatternLines& family, const OdGiRings& rings, const OdGeExtents2d& window, size_t limit,
                      const Dash& dash) {
    const OdGeExtents2d box = odgiCommonPart(rings.extents(), window);
    if (!box.isValidExtents())
        return true;
    const OdGePoint2d &low = box.minPoint(), &high = box.maxPoint();
    const Lattice lattice(family);
    const auto lineAt = [&](double x, double y) { return lattice.locate({x, y}).line; };
    const auto [least, most] =
        std::minmax({lineAt(low.x, low.y), lineAt(high.x, high.y), lineAt(low.x, high.y), lineAt(high.x, low.y)});
    const double period = periodOf(family), lines = most - least + 1;
    const double repeats = period > 0 ? low.distanceTo(high) / family.direction.length() / period : 0;
    // Each piece of a line costs a walk through the dashes, of which a file may list any number.
    constexpr double kUsualDashes = 12, kMostPieces = 4e6;
    const double effort = std::max(1.0, double(family.dashes.size()) / kUsualDashes);
    const auto isFeasible = [&](double pieces) { return pieces * effort <= std::min(kMostPieces, double(limit)); };
    if (!(lines * std::max(1.0, repeats) * effort <= double(limit)) || !(std::abs(least) < kFurthestLine))
        return false;
    if (!isFeasible(lines * double(rings.points.size())) && !isFeasible(lattice.countPieces(rings, least, most)))
        return false;

    const std::vector<Crossing> crossings = lattice.crossings(rings, least, most);
    for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
        const OdGePoint2d base = family.base + family.offset * crossings[i].line;
        double from = crossings[i].along, to = crossings[i + 1].along;
        if (from < to && odgiClipLine(base, family.direction, box, from, to))
            traceDashes(family, period, base, from, to, dash);
    }
    return true;
}

bool odgiHasMoreDashes(OdSpan<const OdGiPatternLines> pattern, const OdGiRings& rings, size_t limit) {
    if (isExcessive(pattern, rings))
        return true;
    // Hardly any pattern comes near the limit, which the box around the rings tells at once.
    const OdGeVector2d size = rings.extents().diagonal();
    double most = 0, count = 0;
    for (const OdGiPatternLines& family : pattern)
        most += periodOf(family) > 0 ? size.x * size.y / Lattice(family).cell() * dashesPerLength(family)
                                     : Lattice(family).countPieces(rings);
    if (!(most > double(limit)))
        return false;
    return std::any_of(pattern.begin(), pattern.end(), [&](const OdGiPatternLines& family) {
        count += countDashes(family, rings, double(limit));
        return count > double(limit);
    });
}

bool odgiShowsPattern(OdSpan<const OdGiPatternLines> pattern, const OdGiRings& rings) {
    constexpr double kMany = 100; // So many lines don't all have their gaps there.
    bool isShown = isExcessive(pattern, rings);
    const auto show = [&](const OdGePoint2d&, const OdGePoint2d&) { isShown = true; };
    for (const OdGiPatternLines& family : pattern) {
        if (isShown || !(Lattice(family).countPieces(rings) < kMany) ||
            !odgiTracePattern(family, rings, rings.extents(), size_t(100 * kMany), show))
            return true;
    }
    return isShown;
}
