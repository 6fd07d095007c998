/*
 * Rids a recognised grid of lines that would spoil its cells: stray strokes, separate rectangles
 * and rules drawn double. The limits come from the drawing itself, from its longest lines, its
 * smallest cell and the middle height of its texts. `BoxSearch` only marks lines by their index,
 * and the builder removes them afterwards, so the groups must stay unchanged between the two.
 * Emptied groups are dropped with their pieces, because other steps read the first piece of a
 * group unasked.
 */
#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/grid.h"

#include <map>
#include <optional>

namespace {

double longestOf(const WfGridLines& groups) {
    double longest = 0;
    for (const WfGridLine& group : groups) {
        for (const WfGridSegment& segment : group)
            longest = std::max(longest, segment.length());
    }
    return longest;
}

/// Between the lines that hold a long piece; nothing when there are fewer than two.
std::optional<double> smallestCell(const WfGridLines& groups, double longest) {
    std::optional<double> smallest;
    const WfGridLine* last = nullptr;
    for (const WfGridLine& group : groups) {
        // Lines without a piece longer than a quarter of the longest are passed over, so they
        // don't split a cell. With long lines at 0 and 10 and a stray stroke at 3, the size is 10
        // and not 3.
        const auto isLong = [longest](const auto& segment) { return segment.length() > 0.25 * longest; };
        if (std::none_of(group.begin(), group.end(), isLong))
            continue;
        if (last) {
            const double size = std::abs(group.front().at - last->front().at);
            smallest = std::min(smallest.value_or(size), size);
        }
        last = &group;
    }
    return smallest;
}

void removeShorterThan(WfGridLines& groups, double limit) {
    const auto isShort = [limit](const WfGridSegment& segment) { return segment.length() < limit; };
    for (WfGridLine& group : groups)
        group.erase(std::remove_if(group.begin(), group.end(), isShort), group.end());
    // A group without pieces must not remain, as front() is called on groups without a check.
    groups.erase(std::remove_if(groups.begin(), groups.end(), [](const auto& group) { return group.empty(); }),
                 groups.end());
}

enum Junction { Apart, Touching, TopLeft, TopRight, BottomLeft, BottomRight };

/// How a vertical piece meets a horizontal one. Grid lines may end short of each other by `margin`.
Junction junctionOf(const WfGridSegment& row, const WfGridSegment& column, double margin) {
    // Corners are tested first and with a fixed tolerance, so two lines that meet in a corner are
    // not reported as Touching. Touching covers what is left: crossings, T-junctions and ends that
    // miss each other by up to `margin`.
    const auto same = [](double a, double b) { return isWithin(a, b, kTableSame); };
    const bool isAtLeft = same(column.at, row.from), isAtRight = !isAtLeft && same(column.at, row.to);
    if ((isAtLeft || isAtRight) && same(row.at, column.to))
        return isAtLeft ? TopLeft : TopRight;
    if ((isAtLeft || isAtRight) && same(row.at, column.from))
        return isAtLeft ? BottomLeft : BottomRight;
    const bool isBeside = column.at >= row.from - margin && column.at <= row.to + margin;
    return isBeside && row.at >= column.from - margin && row.at <= column.to + margin ? Touching : Apart;
}

/// Finds rectangles that four grid lines of one piece each draw and that no other line touches.
class BoxSearch {
public:
    BoxSearch(const WfGridLines& rows, const WfGridLines& columns, double tolerance)
        : m_rows(rows), m_columns(columns), m_margin(std::max(0.1, tolerance)), m_rowInBox(rows.size()),
          m_columnInBox(columns.size()) {
        for (const WfGridLine& column : columns) {
            // Pieces of one column may differ slightly in place, hence the range. Each column must
            // hold a piece, or the iterators point at nothing.
            const auto [low, high] = std::minmax_element(column.begin(), column.end(),
                                                         [](const auto& a, const auto& b) { return a.at < b.at; });
            m_columnPlaces.emplace_back(low->at, high->at);
        }
    }

    void run() {
        // Rows that close a box from below, filed under the two columns they end at. A top row
        // with the same pair then completes the rectangle without a search through all pairs of
        // rows.
        std::map<Sides, std::vector<size_t>> bottoms;
        for (size_t i = 0; i < m_rows.size(); ++i) {
            if (const auto sides = cornersOf(i, BottomLeft, BottomRight))
                bottoms[*sides].push_back(i);
        }
        for (size_t i = 0; i < m_rows.size() && !bottoms.empty(); ++i) {
            const auto sides = m_rowInBox[i] ? std::nullopt : cornersOf(i, TopLeft, TopRight);
            const auto found = sides ? bottoms.find(*sides) : bottoms.end();
            // The first row filed for the pair serves as the bottom. The columns must also be free
            // of other rows, or the rectangle is part of a larger grid.
            if (found == bottoms.end() || found->second.front() == i || !areUntouched(*sides))
                continue;
            // Marked at once, because `cornersOf` and `areUntouched` pass over marked lines when
            // later boxes are examined.
            m_rowInBox[i] = m_rowInBox[found->second.front()] = true;
            m_columnInBox[sides->first] = m_columnInBox[sides->second] = true;
            bottoms.erase(found);
        }
    }

    const std::vector<bool>& rowsInBoxes() const { return m_rowInBox; }
    const std::vector<bool>& columnsInBoxes() const { return m_columnInBox; }

private:
    using Sides = std::pair<size_t, size_t>;

    /// The columns that end in the two corners of a row, unless one of those before them touches it elsewhere.
    std::optional<Sides> cornersOf(size_t row, Junction leftCorner, Junction rightCorner) const {
        // A row in several pieces can't be the single edge of a box.
        if (m_rows[row].size() != 1)
            return std::nullopt;
        std::optional<size_t> left, right;
        const WfGridSegment& whole = m_rows[row][0];
        for (size_t i = 0; i < m_columns.size(); ++i) {
            const WfGridLine& column = m_columns[i];
            const auto touches = [&](const auto& piece) { return junctionOf(whole, piece, m_margin) == Touching; };
            // Columns wholly to one side of the row are skipped before their pieces are compared
            // one by one.
            const bool isBeside = m_columnPlaces[i].first > whole.to + 1 || m_columnPlaces[i].second < whole.from - 1;
            if (isBeside || m_columnInBox[i])
                continue;
            // Ends the scan but keeps the corners found so far, so a touching column matters only
            // when it comes before the second corner.
            if (std::any_of(column.begin(), column.end(), touches))
                break;
            if (column.size() != 1)
                continue;
            const Junction junction = junctionOf(whole, column[0], m_margin);
            if (junction == leftCorner)
                left = i;
            else if (junction == rightCorner)
                right = i;
        }
        return left && right ? std::optional(Sides(*left, *right)) : std::nullopt;
    }

    bool areUntouched(const Sides& sides) const {
        for (size_t i = 0; i < m_rows.size(); ++i) {
            for (const size_t side : {sides.first, sides.second}) {
                // The two rows of the box itself meet these columns in corners, which don't count
                // as Touching.
                if (!m_rowInBox[i] && junctionOf(m_rows[i][0], m_columns[side][0], m_margin) == Touching)
                    return false;
            }
        }
        return true;
    }

    const WfGridLines &m_rows, &m_columns;
    const double m_margin;
    std::vector<std::pair<double, double>> m_columnPlaces; ///< From the first to the last piece.
    std::vector<bool> m_rowInBox, m_columnInBox;
};

/// Of the letters in a table, or 0 when no text tells it. A raised 2 is as small as no other text.
double middleHeight(const WfTableTexts& texts) {
    std::vector<double> heights;
    for (const WfTableText& text : texts) {
        if (text.height > 0)
            heights.push_back(text.height);
    }
    return middleOne(std::move(heights));
}

bool runsBeside(const WfGridLine& line, double place) {
    return std::any_of(line.begin(), line.end(),
                       [place](const WfGridSegment& piece) { return piece.from <= place && place <= piece.to; });
}

/// `places` are the centres of texts, along the lines and across.
bool haveTextBetween(const WfGridLine& a, const WfGridLine& b, const std::vector<OdGePoint2d>& places) {
    const auto [low, high] = std::minmax(a.front().at, b.front().at);
    // Structured bindings can't be captured by name before C++20, hence the copies.
    return std::any_of(places.begin(), places.end(), [&, low = low, high = high](const OdGePoint2d& place) {
        return place.y > low && place.y < high && (runsBeside(a, place.x) || runsBeside(b, place.x));
    });
}

void moveTo(double place, WfGridLine& line) {
    // All three places are set alike, so that joined pieces form one straight line.
    for (WfGridSegment& piece : line)
        piece.at = piece.atEnd = piece.firstAt = place;
}

/// Makes one of lines that lie closer than `distance`. Those around a table become the outermost, beyond which nothing
/// runs.
void joinCloseLines(WfGridLines& lines, double distance, const std::vector<OdGePoint2d>& textPlaces) {
    WfGridLines joined;
    for (WfGridLine& line : lines) {
        // Measured from the place of the joined line, which stays that of its first member, so a
        // chain can't creep. At distance 2, lines at 0, 1.5 and 3 give 0 and 3. A distance of 0
        // joins nothing, as every gap is at least 0.
        if (joined.empty() || std::abs(line.front().at - joined.back().front().at) >= distance ||
            haveTextBetween(joined.back(), line, textPlaces)) {
            joined.push_back(std::move(line));
            continue;
        }
        WfGridLine& whole = joined.back();
        // The last line of all keeps its own place, and other joined lines take that of their
        // first member. The comparison of addresses needs `lines` to stay in place until the loop
        // is done.
        const double place = &line == &lines.back() ? line.front().at : whole.front().at;
        whole.insert(whole.end(), line.begin(), line.end());
        moveTo(place, whole);
    }
    std::for_each(joined.begin(), joined.end(), sortSegments);
    lines = std::move(joined);
}

} // namespace

void WfTableGridBuilder::removeShortLines() {
    constexpr double kShare = 0.05;
    const double longestRow = longestOf(horizontalGroups), longestColumn = longestOf(verticalGroups);
    const std::optional<double> height = smallestCell(horizontalGroups, longestRow);
    const std::optional<double> width = smallestCell(verticalGroups, longestColumn);
    // Without a cell in both directions there is no measure for short. The comparisons with the
    // tolerance also keep the limits below from going under 0.
    if (!height || !width || *height <= tolerance || *width < tolerance || longestRow < tolerance ||
        longestColumn < tolerance)
        return;
    // A line across one cell may be short by the tolerance, and is no stray stroke.
    removeShorterThan(horizontalGroups, std::min(*width - tolerance, kShare * longestRow));
    // In a low table, up to three of the smallest rows high, 5% of the longest column would be too
    // little to catch strokes: with rows of 8 and columns of 24 the limit is 7.2 instead of 1.2.
    // With columns of 100 and a tolerance of 0.6 it is the smaller of 7.4 and 5. The tiny addend
    // absorbs rounding at exactly three rows.
    removeShorterThan(verticalGroups, longestColumn <= 3 * *height + 1e-10
                                          ? 0.9 * *height
                                          : std::min(*height - tolerance, kShare * longestColumn));
}

void WfTableGridBuilder::removeEmptyBoxes() {
    // A table of one cell is itself a rectangle of four lines and would be found, so small grids
    // are left alone. Texts play no part in the search; lines alone decide.
    if (horizontalGroups.size() <= 3 || verticalGroups.size() <= 3)
        return;
    BoxSearch search(horizontalGroups, verticalGroups, tolerance);
    search.run();
    removeMarked(horizontalGroups, search.rowsInBoxes());
    removeMarked(verticalGroups, search.columnsInBoxes());
}

void WfTableGridBuilder::joinDoubleRules() {
    // Half the height of ordinary letters: with texts 3 high, lines less than 1.5 apart become one
    // unless a text is centred between them.
    const double distance = middleHeight(texts) / 2;
    std::vector<OdGePoint2d> alongRows, alongColumns;
    for (const WfTableText& text : texts) {
        const OdGePoint2d centre = text.rect.center();
        alongRows.push_back(centre);
        alongColumns.push_back({centre.y, centre.x});
    }
    joinCloseLines(horizontalGroups, distance, alongRows);
    joinCloseLines(verticalGroups, distance, alongColumns);
}
