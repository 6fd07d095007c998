/*
 * Completes a grid whose outer lines were not drawn, and turns a grid with rotated texts upright.
 * `Side` reduces the four edges to one set of formulas with a sign for the direction, so one
 * search serves them all. `missingBorder` places a border by lines across that overrun the last
 * line, `endOfOpenCells` by texts that stand beyond it, and either place ends in `insertBorder`,
 * which writes straight into the builder's groups. Both searches rely on groups that hold at least
 * one piece and are sorted, rows from the top down and columns from the left.
 */
#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/grid.h"

#include <optional>

namespace {

constexpr double kAngleTolerance = 5; // degrees

struct Interval {
    Interval(double a, double b) : low(std::min(a, b)), high(std::max(a, b)) {}
    // Gaps up to `margin` still count: 0 to 2 and 2.05 to 3 touch with a margin of 0.1.
    bool touches(const Interval& other, double margin) const {
        return low <= other.high + margin && other.low <= high + margin;
    }

    double low, high;
};

/// One side of a table. `outward` is -1 for the lower and the left one.
struct Side {
    // The lines parallel to the side, its border among them. Being a reference, it can take a new
    // line even through a const Side.
    WfGridLines& alongIt;
    const WfGridLines& across;
    bool isRow, isFirst;
    int outward;

    double last() const { return (isFirst ? alongIt.front() : alongIt.back()).front().at; }
    // Above 0 when `place` lies further out than `reference`. On the left side, where `outward` is
    // -1, place 3 against reference 5 gives 2.
    double beyond(double place, double reference) const { return (place - reference) * outward; }
    double outermost(double a, double b) const { return beyond(a, b) > 0 ? a : b; }
    double innermost(double a, double b) const { return beyond(a, b) > 0 ? b : a; }
    Interval acrossIt(const OdGeExtents2d& rect) const {
        return isRow ? Interval(rect.minPoint().y, rect.maxPoint().y) : Interval(rect.minPoint().x, rect.maxPoint().x);
    }
    Interval besideIt(const OdGeExtents2d& rect) const {
        return isRow ? Interval(rect.minPoint().x, rect.maxPoint().x) : Interval(rect.minPoint().y, rect.maxPoint().y);
    }
};

// Stays HUGE_VAL with fewer than two groups, so that no overrun can exceed it. The difference is
// taken absolute because the places of rows descend.
double smallestSpacing(const WfGridLines& groups) {
    double spacing = HUGE_VAL;
    for (size_t i = 1; i < groups.size(); ++i)
        spacing = std::min(spacing, std::abs(groups[i].front().at - groups[i - 1].front().at));
    return spacing;
}

// The furthest end of any piece in the direction of `outward`. The group must hold a piece, as the
// first one gives the starting value.
double reachOf(const WfGridLine& group, int outward) {
    double reach = outward < 0 ? group.front().from : group.front().to;
    for (const WfGridSegment& segment : group)
        reach = outward < 0 ? std::min(reach, segment.from) : std::max(reach, segment.to);
    return reach;
}

/// Where a border is missing: at the end of the lines and texts that run beyond the last one.
std::optional<double> missingBorder(const Side& side, const WfTableTexts& texts) {
    constexpr double kTextMargin = 0.1;
    const double last = side.last();
    const double least = smallestSpacing(side.alongIt) / 4;
    std::optional<double> found;
    for (size_t i = 1; i < side.across.size(); ++i) {
        const double reach = reachOf(side.across[i], side.outward);
        if (side.beyond(reach, last) <= least)
            continue;
        found = side.outermost(found.value_or(reach), reach);
        const Interval open(last, reach);
        const Interval between(side.across[i - 1].front().at, side.across[i].front().at);
        // A text in the open strip between these two lines pushes the border out to its far edge,
        // so that the border doesn't cut through it. On the right side, with the last line at 100,
        // a reach of 105 and a text from 103 to 107, the border goes to 107.
        for (const WfTableText& text : texts) {
            const Interval place = side.acrossIt(text.rect);
            if (place.touches(open, kTextMargin) && side.besideIt(text.rect).touches(between, kTextMargin))
                found = side.outermost(*found, side.outward < 0 ? place.low : place.high);
        }
    }
    return found;
}

std::vector<double> reachesOf(const WfGridLines& groups, int outward) {
    std::vector<double> reaches;
    for (const WfGridLine& group : groups)
        reaches.push_back(reachOf(group, outward));
    return reaches;
}

/// How far most of them run. Of two, one may end early at a merged cell.
double commonReach(std::vector<double> reaches, int outward) {
    // The factor puts the furthest reach first, whichever way the side faces.
    std::sort(reaches.begin(), reaches.end(), [=](double a, double b) { return a * outward > b * outward; });
    // On the right side, reaches of 10, 10, 9 and 4 give index 2 and so 9, which three of the four
    // attain. The list must not be empty, since index 0 is read even then.
    return reaches[reaches.size() > 2 ? reaches.size() / 2 : 0];
}

/// Where the two lines across end that have a text between them beyond the last one; for a text in a corner there is
/// only one. Most of the others must run past that text, too: a title may stand between the borders of a sheet.
std::optional<double> endOfOpenCells(const Side& side, const WfTableTexts& texts) {
    const std::vector<double> reaches = reachesOf(side.across, side.outward);
    const double last = side.last(), furthest = commonReach(reaches, side.outward);
    // The usual span of the lines that run along the side. It bounds the texts in corners, which
    // have a line across on one hand only.
    const double low = commonReach(reachesOf(side.alongIt, -1), -1), high = commonReach(reachesOf(side.alongIt, 1), 1);
    std::optional<double> found;
    for (const WfTableText& text : texts) {
        const OdGePoint2d centre = text.rect.center();
        const double place = side.isRow ? centre.y : centre.x, along = side.isRow ? centre.x : centre.y;
        if (side.beyond(place, last) <= 0 || side.beyond(furthest, place) <= 0)
            continue;
        // Columns lie from the left, rows from the top down.
        const auto isBefore = [&](const WfGridLine& group) {
            return side.isRow ? group.front().at < along : group.front().at > along;
        };
        // The binary search needs `across` sorted the way `isBefore` compares. `after` then tells
        // how many lines come before the text.
        const auto next = std::partition_point(side.across.begin(), side.across.end(), isBefore);
        const size_t after = size_t(next - side.across.begin());
        const bool isInCorner = after == 0 || after == reaches.size();
        if (isInCorner && (along <= low || along >= high))
            continue;
        // The neighbour that ends first decides, as a border further out would not meet it. In a
        // corner both indices fall on the one outermost line: of four lines, `after` 0 gives 0 and
        // 0, and `after` 4 gives 3 and 3.
        const double reach =
            side.innermost(reaches[after == 0 ? 0 : after - 1], reaches[std::min(after, reaches.size() - 1)]);
        if (side.beyond(reach, place) > 0)
            found = side.outermost(found.value_or(reach), reach);
    }
    return found;
}

void insertBorder(const Side& side, double place) {
    // Rows begin with the highest, so the two places may come in descending order; Interval puts
    // them right.
    const Interval length(side.across.front().front().at, side.across.back().front().at);
    // The place lies beyond the last line, so adding it at that end keeps the groups sorted.
    side.alongIt.insert(side.isFirst ? side.alongIt.begin() : side.alongIt.end(),
                        {{length.low, length.high, place, place, place}});
}

bool addBorder(const Side& side, const WfTableTexts& texts) {
    if (side.alongIt.size() <= 2 || side.across.size() <= 1)
        return false;
    const std::optional<double> place = missingBorder(side, texts);
    if (place)
        insertBorder(side, *place);
    return place.has_value();
}

// Each step turns the vector clockwise by 90 degrees, (1, 0) becoming (0, -1), which undoes a
// counterclockwise text angle. Swapping coordinates needs no sine or cosine and so adds no
// rounding of theirs.
OdGePoint2d turnedBack(const OdGePoint2d& point, const OdGePoint2d& centre, int quarterTurns) {
    OdGeVector2d way = point - centre;
    for (int i = 0; i < quarterTurns; ++i)
        way = -way.perpVector();
    return centre + way;
}

} // namespace

WfTableLines WfTableGridBuilder::addMissingBorders(const WfTableTexts& besideIt) {
    WfTableLines added;
    // Just one pair of sides is tried: bottom and top when most texts are turned, left and right
    // otherwise. The second search already sees a border that the first one added, also when it
    // measures the smallest spacing.
    if (dominantTextAngle() != 0) {
        if (addBorder({horizontalGroups, verticalGroups, true, false, -1}, besideIt))
            added.push_back(lineOfHorizontal(horizontalGroups.back().front()));
        if (addBorder({horizontalGroups, verticalGroups, true, true, 1}, besideIt))
            added.push_back(lineOfHorizontal(horizontalGroups.front().front()));
    } else {
        if (addBorder({verticalGroups, horizontalGroups, false, true, -1}, besideIt))
            added.push_back(lineOfVertical(verticalGroups.front().front()));
        if (addBorder({verticalGroups, horizontalGroups, false, false, 1}, besideIt))
            added.push_back(lineOfVertical(verticalGroups.back().front()));
    }
    std::for_each(added.begin(), added.end(), orientLine);
    return added;
}

void WfTableGridBuilder::closeOpenCells() {
    constexpr size_t kFewestLines = 3; // A mere cross isn't yet a table.
    if (horizontalGroups.empty() || verticalGroups.empty() ||
        horizontalGroups.size() + verticalGroups.size() < kFewestLines)
        return;
    const Side sides[] = {{verticalGroups, horizontalGroups, false, true, -1},
                          {verticalGroups, horizontalGroups, false, false, 1},
                          {horizontalGroups, verticalGroups, true, true, 1},
                          {horizontalGroups, verticalGroups, true, false, -1}};
    // All ends are found before a border is added, which would count as a line that ends early.
    std::optional<double> ends[std::size(sides)];
    for (size_t i = 0; i < std::size(sides); ++i)
        ends[i] = endOfOpenCells(sides[i], texts);
    // Counts rely on the order of `sides`: entries 0 and 1 add columns, 2 and 3 add rows. Two
    // drawn columns and one found end make three, enough for a border above or below.
    const size_t columnLines = verticalGroups.size() + ends[0].has_value() + ends[1].has_value();
    const size_t rowLines = horizontalGroups.size() + ends[2].has_value() + ends[3].has_value();
    constexpr size_t kFewestAcross = 3; // What stands over a single column may be its title.
    // Columns go in first, so a row border added after them reaches out to the new outermost
    // columns.
    for (size_t i = 0; i < std::size(sides); ++i) {
        if (ends[i] && (sides[i].isRow ? columnLines : rowLines) >= kFewestAcross)
            insertBorder(sides[i], *ends[i]);
    }
}

double WfTableGridBuilder::dominantTextAngle() const {
    constexpr size_t kFewest = 5;
    if (texts.size() < kFewest)
        return 0;
    // More than half must agree, so no two angles can both qualify. Of 10 texts 6 are needed, of 9
    // texts 5. The result is the nominal angle, not a measured one.
    for (const double angle : {90.0, 180.0, 270.0}) {
        const auto stands = [angle](const WfTableText& text) { return std::abs(text.angle - angle) < kAngleTolerance; };
        if (size_t(std::count_if(texts.begin(), texts.end(), stands)) > texts.size() / 2)
            return angle;
    }
    return 0;
}

// False for fewer than five texts, however they stand, because the dominant angle is then 0.
bool WfTableGridBuilder::areAllTextsTurned() const {
    const double angle = dominantTextAngle();
    return angle != 0 && std::all_of(texts.begin(), texts.end(), [angle](const WfTableText& text) {
               return std::abs(text.angle - angle) < kAngleTolerance;
           });
}

// The pivot for turning. It takes the first piece of the top row for the width and the outer rows
// for the height, and falls back on the columns when there are no rows.
OdGePoint2d WfTableGridBuilder::centre() const {
    if (!horizontalGroups.empty()) {
        const WfGridSegment& top = horizontalGroups.front().front();
        return {(top.from + top.to) / 2, (top.at + horizontalGroups.back().front().at) / 2};
    }
    if (verticalGroups.empty())
        return {};
    const WfGridSegment& left = verticalGroups.front().front();
    return {(left.at + verticalGroups.back().front().at) / 2, (left.from + left.to) / 2};
}

// The texts keep their `angle`, so `dominantTextAngle` answers the same afterwards and a second
// call would turn the grid again.
void WfTableGridBuilder::straightenRotation() {
    const int quarterTurns = int(dominantTextAngle()) / 90;
    if (quarterTurns == 0)
        return;
    // Taken before anything moves, since `centre` reads the groups that are about to change. Lines
    // and texts must share this one pivot to stay together.
    const OdGePoint2d middle = centre();
    const bool swapsAxes = quarterTurns != 2;
    // Goes from a segment to a line with real end points, turns those, and stores them as a
    // segment of the direction they now have.
    const auto turn = [&](WfGridLines& groups, auto lineOf, auto segmentOf) {
        for (WfGridLine& group : groups) {
            for (WfGridSegment& segment : group) {
                const WfTableLine line = lineOf(segment);
                segment =
                    segmentOf({turnedBack(line.p1, middle, quarterTurns), turnedBack(line.p2, middle, quarterTurns)});
            }
        }
    };
    turn(horizontalGroups, lineOfHorizontal, swapsAxes ? verticalSegment : horizontalSegment);
    turn(verticalGroups, lineOfVertical, swapsAxes ? horizontalSegment : verticalSegment);
    if (swapsAxes)
        std::swap(horizontalGroups, verticalGroups);
    // Turning can reverse the order: after 180 degrees the former top row lies lowest. Code that
    // takes front() for the top or left line needs the groups sorted anew.
    sortGridLines(horizontalGroups, /*areRows*/ true);
    sortGridLines(verticalGroups, /*areRows*/ false);
    std::for_each(horizontalGroups.begin(), horizontalGroups.end(), sortSegments);
    std::for_each(verticalGroups.begin(), verticalGroups.end(), sortSegments);

    for (WfTableText& text : texts) {
        const OdGePoint2d corner = turnedBack(text.rect.minPoint(), middle, quarterTurns);
        const OdGePoint2d opposite = turnedBack(text.rect.maxPoint(), middle, quarterTurns);
        // Turned corners are no longer the lowest and highest ones, so the box is built again from
        // two opposite points.
        text.rect = {corner, corner};
        text.rect.addPoint(opposite);
    }
}
