#include "kit/gi/hatch_pattern.h"

namespace {

using Dash = std::function<void(const OdGePoint2d&, const OdGePoint2d&)>;

/// Where line number `line` of a family meets an edge.
struct Crossing {
    double line;
    double along;

    bool operator<(const Crossing& other) const { return line != other.line ? line < other.line : along < other.along; }
};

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
    const double cell = family.direction.crossProduct(family.offset);
    const auto locate = [&](const OdGePoint2d& point) {
        const OdGeVector2d v = point - family.base;
        return Crossing{family.direction.crossProduct(v) / cell, v.crossProduct(family.offset) / cell};
    };

    const auto [least, most] =
        std::minmax({locate(low).line, locate(high).line, locate({low.x, high.y}).line, locate({high.x, low.y}).line});
    double period = 0;
    for (const double length : family.dashes)
        period += std::abs(length);
    const double dashesPerLine = period > 0 ? low.distanceTo(high) / family.direction.length() / period : 0;
    if (!((most - least + 1) * std::max(1.0, dashesPerLine) <= double(limit)) || !(std::abs(least) < 1e15))
        return false;

    std::vector<Crossing> crossings;
    rings.forEachEdge([&, least = least, most = most](const OdGePoint2d& from, const OdGePoint2d& to) {
        Crossing a = locate(from), b = locate(to);
        if (b.line < a.line)
            std::swap(a, b);
        for (double line = std::ceil(std::max(a.line, least)); line < b.line && line <= most; ++line)
            crossings.push_back({line, a.along + (b.along - a.along) * (line - a.line) / (b.line - a.line)});
    });
    std::stable_sort(crossings.begin(), crossings.end());

    for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
        const OdGePoint2d base = family.base + family.offset * crossings[i].line;
        double from = crossings[i].along, to = crossings[i + 1].along;
        if (from < to && odgiClipLine(base, family.direction, box, from, to))
            traceDashes(family, period, base, from, to, dash);
    }
    return true;
}
