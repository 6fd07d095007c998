/*
 * Clears a sheet's lines of the strokes that draw symbols: leaders at circles and arcs, slashes in
 * tables, and arrows with what hangs on them. The steps share one field that marks strokes as
 * removed, so each step sees what earlier ones have left, and the frame's lines shrink at the very
 * end. Circles that are contents of tables must be sorted out first, because lines at the
 * remaining ones are taken for leaders. The lines have to come in sorted by their left ends.
 */
#include "core/drawing/box_index.h"
#include "core/tables/recognition/frame_content.h"
#include "core/tables/recognition/geometry.h"

#include <functional>
#include <map>
#include <optional>

namespace {

/// For arrows and circles, which are drawn by hand.
constexpr double kHandMade = 0.1;
/// So many circles above each other are a column.
constexpr int kColumnOfCircles = 5;

bool isSame(double a, double b) {
    return isWithin(a, b, kHandMade);
}
// The lean allowed is the same for long and short strokes, so a tiny one can be upright and level
// at once.
bool isUpright(const WfTableLine& line) {
    return isSame(line.p1.x, line.p2.x);
}
bool isLevel(const WfTableLine& line) {
    return isSame(line.p1.y, line.p2.y);
}

/// The lines of a sheet, from which strokes are taken together with all that hangs on them.
class StrokeField {
public:
    /// `lines` are sorted by their left ends.
    explicit StrokeField(WfTableLines& lines)
        : m_lines(lines), m_index(lines, [](const WfTableLine& line) { return boxOf(line); }),
          m_isRemoved(lines.size()) {}

    size_t size() const { return m_lines.size(); }
    // Also answers for a removed stroke, which callers use to follow it after they took it out.
    const WfTableLine& line(size_t i) const { return m_lines[i]; }
    bool isThere(size_t i) const { return !m_isRemoved[i]; }
    // Just a mark: positions have to stay as they are for the index and for the search by left
    // ends.
    void remove(size_t i) { m_isRemoved[i] = true; }

    std::vector<size_t> near(const OdGeExtents2d& box) const {
        std::vector<size_t> found = m_index.near(box);
        found.erase(std::remove_if(found.begin(), found.end(), [this](size_t i) { return m_isRemoved[i]; }),
                    found.end());
        return found;
    }

    /// What touches a line, what touches that, and so on.
    void removeConnected(const WfTableLine& start, double tolerance) {
        // `start` needn't be in the field, or may be removed already. A stroke is marked before it
        // is put on the list, and near() skips marked ones, so none is visited twice and the walk
        // comes to an end.
        std::vector<WfTableLine> toVisit{start};
        while (!toVisit.empty()) {
            // A copy, since pop_back() ends the life of the element.
            const WfTableLine line = toVisit.back();
            toVisit.pop_back();
            for (const size_t i : near(grown(boxOf(line), tolerance))) {
                if (!segmentsTouch(m_lines[i], line, tolerance, tolerance))
                    continue;
                remove(i);
                toVisit.push_back(m_lines[i]);
            }
        }
    }

    /// How many level lines run from the left to the right side of a rectangle.
    size_t countSpanning(const OdGeExtents2d& rect, double tolerance) const {
        // With a tolerance of 1 and a rectangle from x = 0 to 100, a line from 0.5 to 99.8 counts,
        // one from 0 to 60 doesn't. The upper and lower borders count too. The search by halves
        // works because the lines are sorted by p1.x, and it can stop at the first that starts too
        // far right.
        const double left = rect.minPoint().x, right = rect.maxPoint().x;
        const auto startsBefore = [&](const WfTableLine& line) { return line.p1.x < left - tolerance; };
        size_t count = 0;
        for (auto line = std::partition_point(m_lines.begin(), m_lines.end(), startsBefore);
             line != m_lines.end() && line->p1.x <= left + tolerance; ++line) {
            count += isWithin(line->p1.y, line->p2.y, tolerance) && line->p2.y >= rect.minPoint().y - tolerance &&
                     line->p1.y <= rect.maxPoint().y + tolerance && isWithin(line->p2.x, right, tolerance) &&
                     isThere(size_t(line - m_lines.begin()));
        }
        return count;
    }

    // Must be the last call: afterwards the positions in the index and the marks no longer fit the
    // lines.
    void finish() { removeMarked(m_lines, m_isRemoved); }

private:
    WfTableLines& m_lines;
    WfBoxIndex m_index;
    std::vector<bool> m_isRemoved;
};

/// The rectangles of a sheet that more than `rows` lines cross from side to side.
std::vector<OdGeExtents2d> tablesAmong(const std::vector<OdGeExtents2d>& rects, const StrokeField& field, size_t rows,
                                       double tolerance) {
    // Both sides must be longer than this. As the borders count among the lines, 8 of them bound 7
    // rows, which is the least that passes with `rows` = 7.
    constexpr double kLeastSide = 20;
    std::vector<OdGeExtents2d> tables;
    for (const OdGeExtents2d& rect : rects) {
        if (widthOf(rect) > kLeastSide && heightOf(rect) > kLeastSide && field.countSpanning(rect, tolerance) > rows)
            tables.push_back(rect);
    }
    return tables;
}

/// A few circles in a table are contents of it, and no symbols.
void dropCirclesInTables(WfTableFrame& frame, const StrokeField& field, double tolerance) {
    constexpr long kMostContents = 10;
    for (const OdGeExtents2d& table : tablesAmong(frame.subRects, field, 7, tolerance)) {
        const auto isInside = [&](const WfTableArc& arc) { return arc.isCircle && table.contains(arc.start); };
        // The circles inside go to the end and the others keep their order. Ten or fewer are
        // erased; with eleven they all stay and are treated as symbols. What one table has dropped
        // no longer counts for the next.
        const auto first = std::stable_partition(frame.arcs.begin(), frame.arcs.end(), std::not_fn(isInside));
        if (frame.arcs.end() - first <= kMostContents)
            frame.arcs.erase(first, frame.arcs.end());
    }
}

/// Where circles stand in columns, they are contents of a table as well.
bool standInColumns(const std::vector<WfTableArc>& arcs, double tolerance) {
    // Keyed by the x of the circle that opened the column, which doesn't move when others join.
    std::map<double, int> columns;
    for (const WfTableArc& arc : arcs) {
        if (!arc.isCircle)
            continue;
        const double x = arc.start.x;
        // With a tolerance of 1, circles at 10, 10.4 and 9.5 make one column of three, and one at
        // 12 opens a second. Another at 11 is near enough to both and counts in each.
        auto column = columns.lower_bound(x - tolerance);
        if (column == columns.end() || column->first > x + tolerance)
            columns.emplace(x, 1);
        else
            for (; column != columns.end() && column->first <= x + tolerance; ++column)
                ++column->second;
    }
    const auto isLong = [](const auto& column) { return column.second >= kColumnOfCircles; };
    // One long column isn't enough, it takes two.
    return std::count_if(columns.begin(), columns.end(), isLong) > 1;
}

void dropSlashesInTables(const WfTableFrame& frame, StrokeField& field, double tolerance) {
    // Five crossing lines are enough here, fewer than for circles.
    for (const OdGeExtents2d& table : tablesAmong(frame.subRects, field, 4, tolerance)) {
        const OdGeExtents2d wider = grown(table, tolerance);
        for (const size_t i : field.near(wider)) {
            const WfTableLine& line = field.line(i);
            const OdGeExtents2d box = boxOf(line);
            // Both sides of the stroke's box must reach four tolerances. With a tolerance of 1, a
            // stroke 3 wide and 20 high is taken for a leaning border and stays.
            if (widthOf(box) >= 4 * tolerance && heightOf(box) >= 4 * tolerance && line.p1.x >= wider.minPoint().x &&
                line.p2.x <= wider.maxPoint().x && line.p2.y >= wider.minPoint().y && line.p1.y <= wider.maxPoint().y)
                field.remove(i);
        }
    }
}

// Inside takes away the stroke alone, Connected also what hangs on it.
enum class Touch { None, Inside, Connected };

/// A stroke through the centre that fits into the circle belongs to the symbol and leads nowhere.
Touch touchOf(const WfTableLine& line, const WfTableArc& arc, double tolerance) {
    // An arc that is no circle is met at its two ends; a line that crosses its bend doesn't count.
    if (!arc.isCircle)
        return lineEndNear(line, arc.start, tolerance) || lineEndNear(line, arc.end, tolerance) ? Touch::Connected
                                                                                                : Touch::None;
    const OdGePoint2d centre = arc.start;
    const double reach = arc.bulgeOrRadius + kHandMade;
    // With a radius of 5, a level stroke of length 10 around the centre is Inside. One of length
    // 14 is too long for that and its ends lie 7 away, but it passes through and so ends up as
    // Connected.
    if (line.p1.distanceTo(line.p2) <= 2 * arc.bulgeOrRadius + kHandMade &&
        pointsNear(odMidpoint(line.p1, line.p2), centre, kHandMade))
        return Touch::Inside;
    if (line.p1.distanceTo(centre) <= reach || line.p2.distanceTo(centre) <= reach)
        return Touch::Connected;
    const OdGeExtents2d wider = grown(boxOf(line), kHandMade);
    // Both ends lie outside the circle here. A level or upright line that crosses or just touches
    // it counts, a slanted one doesn't.
    const bool passes = std::abs(line.p1.x - line.p2.x) > std::abs(line.p1.y - line.p2.y)
                            ? isLevel(line) && centre.x >= wider.minPoint().x && centre.x <= wider.maxPoint().x &&
                                  std::abs(line.p1.y - centre.y) <= reach
                            : isUpright(line) && centre.y >= wider.minPoint().y && centre.y <= wider.maxPoint().y &&
                                  std::abs(line.p1.x - centre.x) <= reach;
    return passes ? Touch::Connected : Touch::None;
}

void removeArcSymbols(const WfTableFrame& frame, StrokeField& field, double tolerance) {
    WfTableLines leaders;
    for (const WfTableArc& arc : frame.arcs) {
        // The box of a circle starts as a mere point at its centre, so it has to grow by the
        // radius to find what meets the rim.
        const double reach = kHandMade + (arc.isCircle ? arc.bulgeOrRadius : tolerance);
        for (const size_t i : field.near(grown(boxOf(WfTableLine{arc.start, arc.end}), reach))) {
            const Touch touch = touchOf(field.line(i), arc, tolerance);
            if (touch == Touch::None)
                continue;
            field.remove(i);
            // Leaders are gathered first and followed after all arcs are done. Being removed
            // already doesn't keep them from being starting points.
            if (touch == Touch::Connected)
                leaders.push_back(field.line(i));
        }
    }
    for (const WfTableLine& leader : leaders)
        field.removeConnected(leader, tolerance);
}

/// Arrows that three strokes draw: a shaft and two barbs.
class OpenArrowSearch {
public:
    // Strokes run from left to right, so those of an arrow to the right all end at its tip, and
    // those of one to the left all start there. Hence one search for each end.
    OpenArrowSearch(StrokeField& field, bool atSecondEnd) : m_field(field), m_atSecondEnd(atSecondEnd) {}

    /// Takes out the strokes, and answers the shafts.
    WfTableLines run() {
        const std::vector<size_t> order = sortedStrokes();
        WfTableLines shafts;
        std::vector<size_t> last;
        for (const size_t i : order) {
            // Works as a stack of strokes not yet used. If b, c, d of the order a, b, c, d, e, f
            // make an arrow, they are taken off, and a is tried again with e and f.
            last.push_back(i);
            if (last.size() < 3)
                continue;
            const size_t first = last.size() - 3;
            // Three neighbours are enough, because sorting by tips brings strokes that meet in a
            // tip together.
            const auto shaft = shaftAmong(at(last[first]), at(last[first + 1]), at(last[first + 2]));
            if (!shaft)
                continue;
            shafts.push_back(*shaft);
            for (size_t k = first; k < last.size(); ++k)
                m_field.remove(last[k]);
            last.resize(first);
        }
        return shafts;
    }

private:
    const WfTableLine& at(size_t i) const { return m_field.line(i); }
    const OdGePoint2d& tip(const WfTableLine& line) const { return m_atSecondEnd ? line.p2 : line.p1; }
    const OdGePoint2d& tail(const WfTableLine& line) const { return m_atSecondEnd ? line.p1 : line.p2; }

    /// By their tips, without those that are drawn twice.
    std::vector<size_t> sortedStrokes() {
        std::vector<size_t> order;
        for (size_t i = 0; i < m_field.size(); ++i) {
            if (m_field.isThere(i))
                order.push_back(i);
        }
        const auto x = [this](size_t i) { return tip(at(i)).x; };
        sortInRuns(order, kTableSame, x, [this](size_t i) { return tip(at(i)).y; });
        std::vector<size_t> unique;
        for (const size_t i : order) {
            // Compared with the last stroke that was kept. A repeated one would push a barb out of
            // the three neighbours; it leaves the field even if no arrow is found.
            const bool isRepeated = !unique.empty() && pointsNear(at(i).p1, at(unique.back()).p1, kHandMade) &&
                                    pointsNear(at(i).p2, at(unique.back()).p2, kHandMade);
            if (isRepeated)
                m_field.remove(i);
            else
                unique.push_back(i);
        }
        return unique;
    }

    std::optional<WfTableLine> shaftAmong(const WfTableLine& a, const WfTableLine& b, const WfTableLine& c) const {
        // Three tips at one spot can only be an arrow. If they aren't, a step is not tried, as its
        // strokes meet at two different places.
        if (pointsNear(tip(b), tip(a), kHandMade) && pointsNear(tip(c), tip(a), kHandMade))
            return shaftOfArrow({&a, &b, &c});
        return isStep(a, b, c) ? std::optional(b) : std::nullopt;
    }

    /// The barbs mirror each other at the shaft.
    std::optional<WfTableLine> shaftOfArrow(std::array<const WfTableLine*, 3> strokes) const {
        // The preferred direction is tried on all three strokes before the other, so the order of
        // the strokes doesn't decide between a level and an upright one. Three slanted strokes
        // have no shaft.
        const auto preferred = m_atSecondEnd ? isUpright : isLevel, other = m_atSecondEnd ? isLevel : isUpright;
        const auto is = [](auto test) { return [test](const WfTableLine* line) { return test(*line); }; };
        auto shaft = std::find_if(strokes.begin(), strokes.end(), is(preferred));
        if (shaft == strokes.end())
            shaft = std::find_if(strokes.begin(), strokes.end(), is(other));
        if (shaft == strokes.end())
            return std::nullopt;
        // Brings the shaft to the front, so the two barbs follow at 1 and 2 wherever it stood.
        std::rotate(strokes.begin(), shaft, shaft + 1);
        const WfTableLine& line = *strokes[0];
        const OdGePoint2d first = tail(*strokes[1]), second = tail(*strokes[2]);
        const bool stands = m_atSecondEnd ? isUpright(line) : !isLevel(line);
        // For a level shaft with its tip at (10,0), barbs that start at (8,1) and (8,-1) fit: both
        // have x = 8, and their y add up to 0, twice that of the tip.
        const bool mirrors = stands ? isSame(first.y, second.y) && isSame(first.x + second.x, 2 * tip(line).x)
                                    : isSame(first.x, second.x) && isSame(first.y + second.y, 2 * tip(line).y);
        return mirrors ? std::optional(line) : std::nullopt;
    }

    /// Two slanted strokes at the ends of an upright one: the sign of a level that changes.
    bool isStep(const WfTableLine& a, const WfTableLine& b, const WfTableLine& c) const {
        // `a` must hang on the lower end of `b` and `c` on the upper one, with their tips on one
        // vertical. At second ends, b from (5,4) to (5,0), a from (3,-2) to (5,0) and c from (3,6)
        // to (5,4) fit, since both slanted strokes are 2 high. For first ends the figure is
        // mirrored.
        if (!isSame(tip(b).x, tip(a).x) || !isSame(tip(c).x, tip(a).x) || !isUpright(b))
            return false;
        if (m_atSecondEnd)
            return c.p1.y > c.p2.y + kHandMade && isSame(c.p2.y, b.p1.y) && isSame(b.p2.y, a.p2.y) &&
                   isSame(a.p2.y - a.p1.y, c.p1.y - c.p2.y);
        return a.p1.y > a.p2.y + kHandMade && isSame(b.p2.y, a.p1.y) && isSame(c.p1.y, b.p1.y) &&
               isSame(a.p1.y - a.p2.y, c.p2.y - c.p1.y);
    }

    StrokeField& m_field;
    bool m_atSecondEnd;
};

void removeOpenArrows(StrokeField& field) {
    constexpr size_t kManyLines = 100, kFewSlanted = 9;
    size_t count = 0, slanted = 0;
    for (size_t i = 0; i < field.size(); ++i) {
        count += field.isThere(i);
        slanted += field.isThere(i) && !isUpright(field.line(i)) && !isLevel(field.line(i));
    }
    // An arrow needs slanted barbs, so a sheet of 101 lines with 8 slanted ones isn't searched.
    // One of 100 lines is, however few of them are slanted.
    if (count > kManyLines && slanted < kFewSlanted)
        return;
    WfTableLines shafts = OpenArrowSearch(field, /*atSecondEnd*/ true).run();
    // Sees what the first search has left. A shaft with barbs at both ends is found once; the
    // barbs at its other end touch it and go with it in the walk below.
    const WfTableLines others = OpenArrowSearch(field, /*atSecondEnd*/ false).run();
    shafts.insert(shafts.end(), others.begin(), others.end());
    for (const WfTableLine& shaft : shafts)
        field.removeConnected(shaft, kHandMade);
}

} // namespace

void removeSymbols(WfTableFrame& frame, double tolerance) {
    StrokeField field(frame.lines);
    dropCirclesInTables(frame, field, tolerance);
    if (standInColumns(frame.arcs, tolerance))
        frame.arcs.clear();
    // Comes before anything is followed, so that no walk can pass over a slash to the lines of its
    // table.
    dropSlashesInTables(frame, field, tolerance);
    removeArcSymbols(frame, field, tolerance);
    removeOpenArrows(field);
    // Solid arrowheads are known beforehand and serve merely as places to start from.
    for (const WfTableLine& arrowhead : frame.arrowheads)
        field.removeConnected(arrowhead, tolerance);
    field.finish();
}
