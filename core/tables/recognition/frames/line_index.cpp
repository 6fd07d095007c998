/*
 * Joins the loose lines of a drawing into level and upright ones and answers where they end. The
 * constructor does all the sorting and indexing; afterwards the object is only read, and the lines
 * it hands out point into its own lists. Rectangles are traced from one level line, along the
 * uprights at its ends, to a second level line that closes the far side. Each step needs a single
 * match; nothing is chosen between several candidates.
 */
#include "core/tables/recognition/frames/line_index.h"

#include "core/tables/recognition/grid.h"

#include <optional>

namespace {

template <class LineOf> WfTableLines linesOf(const WfGridLines& groups, LineOf lineOf) {
    WfTableLines lines;
    for (const WfGridLine& group : groups)
        std::transform(group.begin(), group.end(), std::back_inserter(lines), lineOf);
    return lines;
}

OdGeExtents2d around(const OdGePoint2d& point, double reach) {
    return grown({point, point}, reach);
}

std::vector<const WfTableLine*> linesNear(const WfTableLines& lines, const WfBoxIndex& index,
                                          const OdGeExtents2d& rect) {
    std::vector<const WfTableLine*> near;
    for (const size_t i : index.near(rect))
        near.push_back(&lines[i]);
    return near;
}

/// The ends of a level line and, on one side of it, the far ends of the two upright lines that stand at them.
struct Quadrangle {
    OdGePoint2d left, right, farLeft, farRight;

    /// Sides may lean by half a degree.
    std::optional<OdGeExtents2d> rect(double tolerance) const {
        // Longer sides may lean further, but the slack is never less than the tolerance. That for
        // the uprights and the far side starts from that of the level line, so it is at least as
        // large.
        const double slope = std::max(tolerance, kTableSlope * std::abs(farLeft.x - farRight.x));
        const double lean = std::max(slope, kTableSlope * std::abs(left.y - farLeft.y));
        if (!isWithin(left.y, right.y, slope) || !isWithin(left.x, farLeft.x, lean) ||
            !isWithin(right.x, farRight.x, lean) || !isWithin(farLeft.y, farRight.y, lean))
            return std::nullopt;
        OdGeExtents2d rect({left.x, left.y}, {left.x, left.y});
        rect.addPoint({right.x, farLeft.y});
        return rect;
    }
};

} // namespace

WfFrameLineIndex::WfFrameLineIndex(const WfTableLines& lines, double tolerance) : m_tolerance(tolerance) {
    WfTableGridBuilder grid;
    // The lines stay at their place in the drawing, as traced rectangles are later compared with
    // those of other entities.
    grid.build(lines, {}, tolerance, /*moveToOrigin*/ false, /*cleanUp*/ false);
    m_horizontals = linesOf(grid.horizontalGroups, lineOfHorizontal);
    std::stable_sort(m_horizontals.begin(), m_horizontals.end(),
                     [](const auto& a, const auto& b) { return a.p1.x < b.p1.x; });
    m_verticals = linesOf(grid.verticalGroups, [](const WfGridSegment& segment) {
        const WfTableLine upwards = lineOfVertical(segment);
        // Swapped so that p1 is the upper end; the searches for uprights rely on it.
        return WfTableLine{upwards.p2, upwards.p1};
    });
    std::stable_sort(m_verticals.begin(), m_verticals.end(),
                     [](const auto& a, const auto& b) { return a.p1.y < b.p1.y; });
    // These pointers refer to the elements of m_verticals, so that list must have its final order
    // by now and must not change later.
    for (const WfTableLine& line : m_verticals)
        m_byUpperEnd.push_back(&line);
    m_byLowerEnd = m_byUpperEnd;
    std::stable_sort(m_byLowerEnd.begin(), m_byLowerEnd.end(),
                     [](const auto* a, const auto* b) { return a->p2.y < b->p2.y; });

    const auto box = [](const WfTableLine& line) { return boxOf(line); };
    m_horizontalIndex = WfBoxIndex(m_horizontals, box);
    m_verticalIndex = WfBoxIndex(m_verticals, box);
}

WfFrameLineIndex::Ending WfFrameLineIndex::linesEndingAt(End end, const OdGePoint2d& point, double tolerance,
                                                         int retries) const {
    const WfTableLines& lines = end == End::Left ? m_horizontals : m_verticals;
    const WfBoxIndex& index = end == End::Left ? m_horizontalIndex : m_verticalIndex;
    Ending found;
    index.forEachNear(around(point, tolerance), [&](size_t i) {
        if (!pointsNear(end == End::Lower ? lines[i].p2 : lines[i].p1, point, tolerance))
            return;
        ++found.count;
        found.line = &lines[i];
    });
    // Only an empty result is tried again: a tolerance of 1 with one retry looks within 1 and then
    // within 2. Several lines are returned as they are, and the one given is then just the last
    // found.
    return found.count == 0 && retries > 0 ? linesEndingAt(end, point, 2 * tolerance, retries - 1) : found;
}

std::vector<const WfTableLine*> WfFrameLineIndex::verticalsEndingAtHeight(End end, double y, double tolerance) const {
    const std::vector<const WfTableLine*>& lines = end == End::Upper ? m_byUpperEnd : m_byLowerEnd;
    const auto heightOf = [end](const WfTableLine* line) { return end == End::Upper ? line->p1.y : line->p2.y; };
    // Both limits count, and the sorted list allows two binary searches: a height of 10 with a
    // tolerance of 1 gives the ends from 9 to 11.
    const auto first = std::partition_point(lines.begin(), lines.end(),
                                            [&](const auto* line) { return heightOf(line) < y - tolerance; });
    const auto last =
        std::partition_point(first, lines.end(), [&](const auto* line) { return heightOf(line) <= y + tolerance; });
    return {first, last};
}

std::vector<const WfTableLine*> WfFrameLineIndex::horizontalsNear(const OdGeExtents2d& rect) const {
    return linesNear(m_horizontals, m_horizontalIndex, rect);
}

std::vector<const WfTableLine*> WfFrameLineIndex::verticalsNear(const OdGeExtents2d& rect) const {
    return linesNear(m_verticals, m_verticalIndex, rect);
}

/// Level lines that begin before the first point and end behind the second one.
WfFrameLineIndex::Ending WfFrameLineIndex::horizontalsAcross(const OdGePoint2d& from, const OdGePoint2d& to,
                                                             double tolerance) const {
    // From 10 to 110 with a tolerance of 1, a line has to begin at 11 or before and end at 109 or
    // beyond. Such a line passes the middle, so only lines near x = 60 are asked for.
    const double first = from.x + tolerance, last = to.x - tolerance;
    OdGeExtents2d inAll({(first + last) / 2, from.y}, {(first + last) / 2, from.y});
    Ending found;
    m_horizontalIndex.forEachNear(grown(inAll, tolerance), [&](size_t i) {
        const WfTableLine& line = m_horizontals[i];
        if (!isWithin(line.p1.y, from.y, tolerance) || line.p1.x > first || line.p2.x < last)
            return;
        ++found.count;
        found.line = &line;
    });
    return found;
}

const WfTableLine* WfFrameLineIndex::closingLine(const OdGePoint2d& from, const OdGePoint2d& to) const {
    const Ending atCorner = linesEndingAt(End::Left, from, m_tolerance);
    // A single line that starts at the corner decides alone: if it is too short there is no
    // rectangle, but it may run on past the far corner. Only if none starts there is a line sought
    // that passes both corners, with twice the tolerance.
    if (atCorner.isOne())
        return to.x <= atCorner.line->p2.x + m_tolerance ? atCorner.line : nullptr;
    const Ending across = atCorner.count == 0 ? horizontalsAcross(from, to, 2 * m_tolerance) : Ending();
    return across.isOne() ? across.line : nullptr;
}

std::vector<OdGeExtents2d> WfFrameLineIndex::tracedRects() const {
    std::vector<OdGeExtents2d> rects;
    std::vector<bool> isUsed(m_horizontals.size());
    for (size_t i = 0; i < m_horizontals.size(); ++i) {
        const WfTableLine& line = m_horizontals[i];
        if (isUsed[i])
            continue;
        // Two upright lines hang from the line, or else they stand on it.
        Ending left = linesEndingAt(End::Upper, line.p1, m_tolerance), right;
        const bool hangs = left.isOne() && (right = linesEndingAt(End::Upper, line.p2, m_tolerance, 1)).isOne();
        if (!hangs) {
            // The wider second look at the right is skipped if a single upright already hung at
            // the left.
            const int retries = left.isOne() ? 0 : 1;
            left = linesEndingAt(End::Lower, line.p1, m_tolerance);
            right = left.isOne() ? linesEndingAt(End::Lower, line.p2, m_tolerance, retries) : Ending();
        }
        if (!left.isOne() || !right.isOne())
            continue;
        const OdGePoint2d farLeft = hangs ? left.line->p2 : left.line->p1;
        const OdGePoint2d farRight = hangs ? right.line->p2 : right.line->p1;
        const WfTableLine* closing = closingLine(farLeft, farRight);
        const auto rect = closing ? Quadrangle{line.p1, line.p2, farLeft, farRight}.rect(m_tolerance) : std::nullopt;
        if (!rect)
            continue;
        rects.push_back(*rect);
        // The closing line is marked too, or the same rectangle could be traced again from its
        // other side. The subtraction gives its position because the pointer refers to
        // m_horizontals itself.
        isUsed[i] = isUsed[size_t(closing - m_horizontals.data())] = true;
    }
    return rects;
}
