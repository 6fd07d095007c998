/*
 * Turns the loose strokes of a table into sorted rows and columns of grid lines. The builder moves
 * strokes and texts by one offset, splits the strokes into level and upright pieces and drops the
 * slanted ones. Pieces are grouped by where their strokes begin, groups that drift into each other
 * are merged, and pieces that meet are joined. Upright strokes take the same path with their axes
 * exchanged. The tolerance must be set before grouping, and the optional clean-up comes after both
 * directions are finished.
 */
#include "core/tables/recognition/grid.h"

#include "core/tables/recognition/geometry.h"

#include <map>

namespace {

/// A sheet of this height has a border beside which shorter lines must not vanish.
constexpr double kSheetHeight = 297;

enum class LineDirection { Horizontal, Vertical, Other };

// The angle is folded into 0 to 90 degrees, so it does not matter which way a stroke was drawn.
// One without length gives 0 and counts as horizontal.
LineDirection directionOf(const WfTableLine& line) {
    constexpr double kMostDegrees = 3 + 1e-9;
    const OdGeVector2d way = line.p2 - line.p1;
    const double degrees = std::atan2(std::abs(way.y), std::abs(way.x)) * 180 / OdPI;
    if (degrees <= kMostDegrees)
        return LineDirection::Horizontal;
    return degrees >= 90 - kMostDegrees ? LineDirection::Vertical : LineDirection::Other;
}

/// A piece goes to the first group whose first piece lies near it. First pieces lie further apart than the tolerance,
/// so there are few to look at.
WfGridLines groupSegments(const std::vector<WfGridSegment>& segments, double tolerance) {
    WfGridLines groups;
    std::map<double, size_t> groupAt;
    for (const WfGridSegment& segment : segments) {
        size_t found = groups.size();
        // The map is ordered by place, so only keys within the tolerance are visited. With a
        // tolerance of 1, groups begun at 0 and then 1.5 both lie near 0.8, and the older one
        // takes it.
        for (auto near = groupAt.lower_bound(segment.firstAt - tolerance);
             near != groupAt.end() && near->first <= segment.firstAt + tolerance; ++near)
            found = std::min(found, near->second);
        if (found == groups.size()) {
            groups.emplace_back();
            groupAt.emplace(segment.firstAt, found);
        }
        groups[found].push_back(segment);
    }
    return groups;
}

std::vector<double> placesOf(const WfGridLine& group) {
    std::vector<double> places;
    for (const WfGridSegment& segment : group)
        places.push_back(segment.firstAt);
    std::sort(places.begin(), places.end());
    return places;
}

bool haveNearSegments(const WfGridLine& a, const WfGridLine& b, double tolerance) {
    const std::vector<double> first = placesOf(a), second = placesOf(b);
    // Both lists are sorted, so stepping on from the smaller place finds a near pair in a single
    // pass.
    for (auto i = first.begin(), j = second.begin(); i != first.end() && j != second.end(); *i < *j ? ++i : ++j) {
        if (isWithin(*i, *j, tolerance))
            return true;
    }
    return false;
}

/// Pieces that drift off step by step are one line. Goes from the last group to the first.
void mergeNeighbours(WfGridLines& groups, double tolerance) {
    WfGridLines merged;
    for (size_t i = groups.size(); i-- > 0;) {
        WfGridLine& group = groups[i];
        // A merged line keeps the front of the group it began with. Groups that begin more than 4
        // tolerances from there open a new line, however small the steps between.
        if (!merged.empty() && isWithin(merged.back().front().firstAt, group.front().firstAt, 4 * tolerance) &&
            haveNearSegments(merged.back(), group, tolerance))
            merged.back().insert(merged.back().end(), group.begin(), group.end());
        else
            merged.push_back(std::move(group));
    }
    std::reverse(merged.begin(), merged.end());
    groups = std::move(merged);
}

// With a tolerance of 0.2, a piece from 0 to 297 stays beside one from 0 to 420, while two pieces
// of 297 are joined.
bool staysBeside(const WfGridSegment& segment, const WfGridSegment& longer, double tolerance) {
    return isWithin(segment.to - segment.from, kSheetHeight, 1e-10) &&
           longer.to - longer.from > kSheetHeight + tolerance;
}

/// Makes one piece of those that overlap or meet. The group is sorted.
void joinSegments(WfGridLine& group, double tolerance, bool isVertical) {
    std::vector<bool> isJoined(group.size());
    for (size_t i = 0; i < group.size(); ++i) {
        if (isJoined[i])
            continue;
        WfGridSegment& whole = group[i];
        // `whole.to` grows as the loop runs, so a chain joins in one pass. With a tolerance of 1,
        // 0 to 10 and 10.5 to 20 become 0 to 20; a piece from 21.5 starts beyond 21 and ends the
        // search, which relies on the sorting.
        for (size_t j = i + 1; j < group.size() && group[j].from <= whole.to + tolerance; ++j) {
            const WfGridSegment& piece = group[j];
            if (isJoined[j] || !isWithin(piece.at, whole.at, tolerance))
                continue;
            // The far place changes only with a piece that ends clearly further, so a tilted line
            // keeps the place of the stroke that reaches there.
            if (piece.to > whole.to + tolerance) {
                whole.to = piece.to;
                whole.atEnd = piece.atEnd;
            }
            if (isVertical && staysBeside(piece, whole, tolerance))
                continue;
            whole.to = std::max(whole.to, piece.to);
            isJoined[j] = true;
        }
    }
    removeMarked(group, isJoined);
}

// Merging compares only neighbours, so the groups are sorted first. Sorting the pieces may change
// which one is the front, so it follows the steps that compare fronts.
void finishGroups(WfGridLines& groups, double tolerance, bool isVertical) {
    sortGridLines(groups, !isVertical, &WfGridSegment::firstAt);
    mergeNeighbours(groups, tolerance);
    sortGridLines(groups, !isVertical, &WfGridSegment::firstAt);
    for (WfGridLine& group : groups) {
        sortSegments(group);
        joinSegments(group, tolerance, isVertical);
    }
}

/// In a table of very many rows, 1/2000 of its size would be more than a row. How many lie over each other, and columns
/// beside each other, follows from the length of their lines.
double estimatedTolerance(const WfTableLines& lines) {
    if (lines.empty())
        return 0.001;
    constexpr double kShareOfCell = 0.25;
    const OdGeVector2d size = boxOf(lines).diagonal();
    double rowLines = 0, columnLines = 0;
    for (const WfTableLine& line : lines) {
        const OdGeVector2d way = line.p2 - line.p1;
        const LineDirection direction = directionOf(line);
        rowLines += direction == LineDirection::Horizontal ? std::abs(way.x) : 0;
        columnLines += direction == LineDirection::Vertical ? std::abs(way.y) : 0;
    }
    double tolerance = std::max(size.x, size.y) / 2000;
    // `rowLines / size.x` is about the number of rows. In a table 100 wide and 1000 high, 1000
    // full lines give 0.25 * 1000 * 100 / 100000 = 0.25, which replaces 1000 / 2000 = 0.5. Without
    // lines both ways there would be a division by 0.
    if (rowLines > 0 && columnLines > 0)
        tolerance = std::min(
            {tolerance, kShareOfCell * size.y * size.x / rowLines, kShareOfCell * size.x * size.y / columnLines});
    return tolerance;
}

} // namespace

// A stroke from (10, 5.2) to (0, 5) becomes 0 to 10 with `at` 5 and `atEnd` 5.2, but `firstAt`
// stays 5.2, as `p1` is the end drawn first.
WfGridSegment horizontalSegment(const WfTableLine& line) {
    const auto [from, to] = line.p1.x <= line.p2.x ? std::pair(line.p1, line.p2) : std::pair(line.p2, line.p1);
    return {from.x, to.x, from.y, to.y, line.p1.y};
}

WfGridSegment verticalSegment(const WfTableLine& line) {
    return horizontalSegment(withAxesSwapped(line));
}

WfTableLine lineOfHorizontal(const WfGridSegment& segment) {
    return {{segment.from, segment.at}, {segment.to, segment.atEnd}};
}

// The line runs from the bottom up, the reverse of what orientLine gives.
WfTableLine lineOfVertical(const WfGridSegment& segment) {
    return withAxesSwapped(lineOfHorizontal(segment));
}

// Reads the front of each group, so none may be empty.
void sortGridLines(WfGridLines& groups, bool areRows, double WfGridSegment::*place) {
    std::stable_sort(groups.begin(), groups.end(), [=](const WfGridLine& a, const WfGridLine& b) {
        return areRows ? a.front().*place > b.front().*place : a.front().*place < b.front().*place;
    });
}

void sortSegments(WfGridLine& group) {
    std::stable_sort(group.begin(), group.end(), [](const auto& a, const auto& b) { return a.from < b.from; });
}

void WfTableGridBuilder::build(const WfTableLines& lines, const WfTableTexts& textsToPlace, double givenTolerance,
                               bool moveToOrigin, bool cleanUp) {
    texts = textsToPlace;
    tolerance = givenTolerance == 0 ? estimatedTolerance(lines) : givenTolerance;
    // Without lines there is no corner to move, so the offset stays 0. Slanted strokes still count
    // for the box, though they are dropped below.
    const OdGeVector2d offset = moveToOrigin && !lines.empty() ? boxOf(lines).minPoint().asVector() : OdGeVector2d();
    for (WfTableText& text : texts)
        text.rect = {text.rect.minPoint() - offset, text.rect.maxPoint() - offset};

    std::vector<WfGridSegment> horizontals, verticals;
    for (const WfTableLine& line : lines) {
        const WfTableLine moved{line.p1 - offset, line.p2 - offset};
        const LineDirection direction = directionOf(moved);
        if (direction == LineDirection::Horizontal)
            horizontals.push_back(horizontalSegment(moved));
        else if (direction == LineDirection::Vertical)
            verticals.push_back(verticalSegment(moved));
    }
    horizontalGroups = groupSegments(horizontals, tolerance);
    verticalGroups = groupSegments(verticals, tolerance);
    finishGroups(horizontalGroups, tolerance, /*isVertical*/ false);
    finishGroups(verticalGroups, tolerance, /*isVertical*/ true);
    if (cleanUp) {
        removeShortLines();
        removeEmptyBoxes();
        joinDoubleRules();
    }
}
