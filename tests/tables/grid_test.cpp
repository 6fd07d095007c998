/*
 * Checks how loose strokes become a grid and the grid a table. gridOf() builds the groups of level
 * and upright strokes; a test may then call addMissingBorders(), closeOpenCells() or
 * straightenRotation(), and buildTableFromGrid() finally makes the cells. Those calls change the
 * builder itself, so they belong between building the grid and making the cells. The tests compare
 * numbers of groups, pieces in a group, or the cell texts joined in reading order.
 */
#include "core/tables/recognition/cells.h"
#include "core/tables/recognition/grid.h"
#include "tests/tables/plain_data.h"

#include <QStringList>
#include <gtest/gtest.h>

namespace {

WfTableGridBuilder gridOf(const WfTableLines& lines, double tolerance, bool cleanUp = false,
                          const WfTableTexts& texts = {}) {
    // Nothing is moved to the origin, so positions in the grid can be compared with those drawn.
    WfTableGridBuilder grid;
    grid.build(lines, texts, tolerance, /*moveToOrigin*/ false, cleanUp);
    return grid;
}

// One number for each grid line, counting its separate pieces: {2} is one line in two pieces, {1,
// 1} is two lines of one piece each.
std::vector<size_t> sizesOf(const WfGridLines& groups) {
    std::vector<size_t> sizes;
    for (const WfGridLine& group : groups)
        sizes.push_back(group.size());
    return sizes;
}

using Sizes = std::vector<size_t>;

TEST(TableGrid, PiecesThatDriftOffAreOneLine) {
    const WfTableLines drifting{stroke(0, 0, 9, 0), stroke(10, 0.9, 19, 0.9), stroke(20, 1.8, 29, 1.8)};
    EXPECT_EQ(sizesOf(gridOf(drifting, 1).horizontalGroups), Sizes{2}); // the first two meet
    const WfTableLines apart{stroke(0, 0, 9, 0), stroke(10, 0.9, 19, 0.9), stroke(20, 2, 29, 2)};
    EXPECT_EQ(sizesOf(gridOf(apart, 1).horizontalGroups), (Sizes{1, 1}));
}

// The limit lies between 3 and 4 degrees off the axis. Of the four strokes, those at 3 and 87
// degrees are kept, and those at 4 and 86 are dropped.
TEST(TableGrid, OnlyLevelAndUprightStrokesCount) {
    const auto leaning = [](double degrees) {
        return stroke(0, 0, 100 * std::cos(degrees * OdPI / 180), 100 * std::sin(degrees * OdPI / 180));
    };
    const WfTableGridBuilder grid = gridOf({leaning(3), leaning(4), leaning(86), leaning(87)}, 0.1);
    EXPECT_EQ(sizesOf(grid.horizontalGroups), Sizes{1});
    EXPECT_EQ(sizesOf(grid.verticalGroups), Sizes{1});
}

// Each piece leans by 0.3, three times the tolerance, and the next leans back. As they meet end to
// end they have to stay one line.
TEST(TableGrid, PiecesThatLeanToAndFroAreOneLine) {
    const WfTableLines leaning{stroke(5, 0, 5.3, 8), stroke(5.3, 8, 5, 16), stroke(5, 16, 5.3, 24)};
    EXPECT_EQ(gridOf(leaning, 0.1).verticalGroups.size(), 1u);
}

// The sheet reaches a height of 160000 with 20000 rows, yet rows remain 8 apart. A merging
// distance that grew with the size of the table would swallow rows here.
TEST(TableGrid, RowsStayApartHoweverManyThereAre) {
    for (const size_t count : {10u, 2500u, 20000u}) {
        const WfTableLines lines = rules(0, 0, {30, 60}, std::vector<double>(count, 8));
        const WfTableGridBuilder grid = gridOf(lines, 0, /*cleanUp*/ true);
        EXPECT_EQ(grid.horizontalGroups.size(), count + 1);
        EXPECT_EQ(grid.verticalGroups.size(), 3u);
    }
}

// A gap of 0.0005 is within the tolerance of 0.001 and closes. One of 0.01 leaves two pieces, but
// they still share a grid line because they are at the same height.
TEST(TableGrid, PiecesJoinAcrossGapsWithinTheTolerance) {
    const struct {
        double gap;
        Sizes sizes;
    } cases[] = {{0, {1}}, {0.0005, {1}}, {0.01, {2}}};
    for (const auto& [gap, sizes] : cases)
        EXPECT_EQ(sizesOf(gridOf({stroke(0, 0, 50, 0), stroke(50 + gap, 0, 100, 0)}, 0.001).horizontalGroups), sizes);
}

// Both strokes lie at x = 0 and overlap. The shorter one is kept as a piece of its own at a length
// of 297 and absorbed at 290.
TEST(TableGrid, TheSideOfASheetStaysBesideALongerLine) {
    EXPECT_EQ(sizesOf(gridOf({stroke(0, 0, 0, 400), stroke(0, 50, 0, 347)}, 0.6).verticalGroups), Sizes{2});
    EXPECT_EQ(sizesOf(gridOf({stroke(0, 0, 0, 400), stroke(0, 50, 0, 340)}, 0.6).verticalGroups), Sizes{1});
}

TEST(TableGrid, CleaningTakesTicksAndLoneBoxesButNoDividerOfOneRow) {
    WfTableLines lines = rules(0, 0, {30, 30, 30}, std::vector<double>(25, 8));
    append(lines, {stroke(2, 4, 5, 4), stroke(4, 2, 4, 5)}); // ticks
    // The row reaches from 80 to 88, so the stroke falls short by 0.3 and 0.1, both within the
    // tolerance of 0.5. It is the fifth upright below, whereas the ticks add nothing.
    append(lines, {stroke(45, 80.3, 45, 87.9)});             // one row high, but for the tolerance
    const WfTableGridBuilder grid = gridOf(lines, 0.5, /*cleanUp*/ true);
    EXPECT_EQ(grid.horizontalGroups.size(), 26u);
    EXPECT_EQ(grid.verticalGroups.size(), 5u);

    // A box of its own, too large for a tick.
    WfTableLines boxed = rules(0, 0, {30, 30, 30}, {30, 30, 30});
    // The box stands free in the middle cell, 3 away from each side. Without cleaning its two
    // level sides make six lines out of four.
    append(boxed, {stroke(33, 33, 57, 33), stroke(33, 57, 57, 57), stroke(33, 33, 33, 57), stroke(57, 33, 57, 57)});
    EXPECT_EQ(gridOf(boxed, 0.5, false).horizontalGroups.size(), 6u);
    EXPECT_EQ(gridOf(boxed, 0.5, true).horizontalGroups.size(), 4u);
    EXPECT_EQ(gridOf(boxed, 0.5, true).verticalGroups.size(), 4u);
}

TEST(TableGrid, ADoubleRuleMakesNoBlankRowsAndColumns) {
    // Around the table, behind the first column and below the heading, which spans two columns.
    const auto read = [](double gap) {
        WfTableLines lines = rules(0, 0, {20, 20, 20}, {10, 10, 10});
        lines.erase(lines.begin() + 3);
        // The stroke at x = 40 ends at y = 20, below the heading, so "B" has the width from 20 to
        // 60 to itself. The others double a rule at a distance of gap.
        append(lines, {stroke(40, 0, 40, 20), stroke(-gap, -gap, 60 + gap, -gap), stroke(60 + gap, -gap, 60 + gap, 30),
                       stroke(-gap, -gap, -gap, 30), stroke(20 + gap, 0, 20 + gap, 30),
                       stroke(40 + gap, 0, 40 + gap, 20), stroke(0, 20 - gap, 60, 20 - gap)});
        WfTableTexts texts{textAt("A", 10, 25), textAt("B", 40 + gap / 2, 25)};
        for (int i = 0; i < 6; ++i)
            texts.push_back(textAt(QString(QChar('C' + i)), 10 + i % 3 * 20, 15 - i / 3 * 10));
        // The smallest text sets what counts as a double rule: with letters of 0.8, a gap of 0.9
        // is closed and one of 1.1 is not.
        texts.push_back(textAt("2", 15, 26, 0, 0.8)); // as in m²
        WfTableGridBuilder grid = gridOf(lines, 0, /*cleanUp*/ true, texts);
        EXPECT_TRUE(grid.addMissingBorders({}).empty()) << "nothing runs beyond the outermost line";
        QStringList cells;
        // Adds a plus for each further column that a cell spans, so that "B+" stands for two
        // columns.
        for (const WfTableCell& cell : buildTableFromGrid(grid, {}).cells)
            cells << cell.text() + QString(cell.columnSpan - 1, '+');
        return cells.join(' ');
    };
    EXPECT_EQ(read(0.9), "A 2 B+ C D E F G H");
    EXPECT_NE(read(1.1), read(0.9)) << "where small letters would fit between";
}

TEST(TableGrid, AFrameCloseAroundATableIsNoEmptyBox) {
    WfTableLines lines = rules(0, 0, {20, 20, 20}, {10, 10, 10});
    // The frame is 0.3 outside the table, within the tolerance of 0.6, so its sides merge with the
    // outer lines. Cleaning must not mistake it for a lone box, and four lines remain each way.
    append(lines, edgesOf(grown({{0, 0}, {60, 30}}, 0.3)));
    const WfTableGridBuilder grid = gridOf(lines, 0.6, /*cleanUp*/ true);
    EXPECT_EQ(grid.horizontalGroups.size(), 4u);
    EXPECT_EQ(grid.verticalGroups.size(), 4u);
}

/// Without one side, which the lines across run beyond by 10.
WfTableLines openTable(int side) {
    WfTableLines lines = rules(0, 0, {20, 20, 20}, {20, 20, 20});
    const OdGeExtents2d box({0, 0}, {60, 60});
    // The order is left, right, bottom, top. The tests rely on it when they take a side below 2
    // for an upright one.
    const WfTableLine edges[] = {stroke(0, 0, 0, 60), stroke(60, 0, 60, 60), stroke(0, 0, 60, 0),
                                 stroke(0, 60, 60, 60)};
    lines.erase(std::remove_if(lines.begin(), lines.end(),
                               [&](const WfTableLine& line) {
                                   // Compares both ends exactly, so it finds a side if rules()
                                   // draws it as one stroke from its lower or left end.
                                   return pointsNear(line.p1, edges[side].p1, 0) &&
                                          pointsNear(line.p2, edges[side].p2, 0);
                               }),
                lines.end());
    return lines;
}

TEST(TableGrid, AMissingSideIsAddedWhereLinesAndTextsEnd) {
    const WfTableTexts standing(5, textAt("ab", 30, 30, 90));
    // A text 1 beyond the open side calls for the border, which is set 3 beyond the place of the
    // lost side: -3 or 63. For the lower and upper sides the grid holds five standing texts, and
    // the text beyond stands as well.
    const struct {
        int side;
        WfTableTexts inGrid;
        WfTableText beyond;
        double at;
    } cases[] = {{0, {}, textAt("ab", -1, 30), -3},
                 {1, {}, textAt("ab", 61, 30), 63},
                 {2, standing, textAt("ab", 30, -1, 90), -3},
                 {3, standing, textAt("ab", 30, 61, 90), 63}};
    for (const auto& [side, inGrid, beyond, at] : cases) {
        SCOPED_TRACE(side);
        WfTableGridBuilder grid = gridOf(openTable(side), 0.6, false, inGrid);
        const WfTableLines added = grid.addMissingBorders({beyond});
        ASSERT_EQ(added.size(), 1u);
        EXPECT_EQ(side < 2 ? added[0].p1.x : added[0].p1.y, at);
        // Seven lines are left after a side is taken away, so eight means that the new one has
        // joined the grid.
        EXPECT_EQ(grid.horizontalGroups.size() + grid.verticalGroups.size(), 8u);
    }
    // A closed table with no text outside gets nothing added.
    EXPECT_TRUE(gridOf(rules(0, 0, {20, 20, 20}, {20, 20}), 0.6).addMissingBorders({}).empty());
}

TEST(TableGrid, OuterCellsWithoutASideAreClosedWhereTextsStandInThem) {
    // One place in the open outer cell of each side, in the order that openTable() uses.
    const OdGePoint2d outer[] = {{10, 30}, {50, 30}, {30, 10}, {30, 50}};
    for (int side = 0; side < 4; ++side) {
        SCOPED_TRACE(side);
        const auto lineCount = [&](const WfTableText& text) {
            WfTableGridBuilder grid = gridOf(openTable(side), 0.6, false, {text});
            grid.closeOpenCells();
            return grid.horizontalGroups.size() + grid.verticalGroups.size();
        };
        EXPECT_EQ(lineCount(textAt("ab", outer[side].x, outer[side].y)), 8u);
        // A text in the middle cell, which has its four sides, is no reason to close anything.
        EXPECT_EQ(lineCount(textAt("ab", 30, 30)), 7u);
    }

    // A title between the borders of the sheet on which the table stands.
    WfTableLines lines = rules(0, 0, {20, 20, 20}, {20, 20});
    // The uprights go on to y = 200 while the table ends at 40. The title at y = 50 stands between
    // them but in no cell, so there must be no fourth level line.
    append(lines, {stroke(0, 0, 0, 200), stroke(60, 0, 60, 200)});
    WfTableGridBuilder grid = gridOf(lines, 0.6, false, {textAt("title", 30, 50)});
    grid.closeOpenCells();
    EXPECT_EQ(grid.horizontalGroups.size(), 3u);
}

TEST(TableGrid, NoTextIsLostWhicheverOuterLinesAreMissing) {
    constexpr double kWidth = 20, kHeight = 10;
    const std::pair<int, int> sizes[] = {{2, 6}, {3, 6}, {6, 2}, {3, 2}, {3, 3}};
    for (const auto& [columns, rows] : sizes) {
        const double right = columns * kWidth, top = rows * kHeight;
        QString written;
        WfTableTexts texts;
        for (int i = 0; i < rows * columns; ++i) {
            written += QChar('A' + i);
            texts.push_back(
                textAt(written.right(1), (i % columns + 0.3) * kWidth, top - (i / columns + 0.5) * kHeight));
        }
        // The number is a set of four bits: 1 for the left side, 2 for the right, 4 for the bottom
        // and 8 for the top. All 16 combinations are tried, and at 15 just the inner lines are
        // left.
        for (int missing = 0; missing < 16; ++missing) {
            SCOPED_TRACE(testing::Message() << columns << " columns, missing " << missing);
            WfTableLines lines = rules(0, 0, std::vector(columns, kWidth), std::vector(rows, kHeight));
            const auto isMissing = [&](const WfTableLine& line) {
                // The middle tells a side from a line across: a level line has its middle at right
                // / 2, so x = 0 fits the left side alone. Exact comparison works because the
                // places are small whole numbers.
                const OdGePoint2d middle = boxOf(line).center();
                return (missing & 1 && middle.x == 0) || (missing & 2 && middle.x == right) ||
                       (missing & 4 && middle.y == 0) || (missing & 8 && middle.y == top);
            };
            lines.erase(std::remove_if(lines.begin(), lines.end(), isMissing), lines.end());
            WfTableGridBuilder grid = gridOf(lines, 0, true, texts);
            grid.closeOpenCells();
            const WfTableData table = buildTableFromGrid(grid, {});
            QString read;
            for (const WfTableCell& cell : table.cells)
                read += cell.text();
            EXPECT_EQ(read, written);
            // The letters alone could be complete even if columns had been split or merged, so
            // their number is checked too.
            EXPECT_EQ(tableColumnCount(table.cells), columns);
        }
    }
}

TEST(TableGrid, AnOpenRowMayHaveAMergedCell) {
    // Two level and two upright strokes without any outer line. The upright at x = 40 ends at y =
    // 20, so in the open top row "B" spans the second and third columns.
    const WfTableLines lines{stroke(0, 10, 60, 10), stroke(0, 20, 60, 20), stroke(20, 0, 20, 30),
                             stroke(40, 0, 40, 20)};
    WfTableTexts texts{textAt("A", 10, 25), textAt("B", 40, 25)};
    for (int i = 0; i < 6; ++i)
        texts.push_back(textAt(QString(QChar('C' + i)), 10 + i % 3 * 20, 15 - i / 3 * 10));
    WfTableGridBuilder grid = gridOf(lines, 0, true, texts);
    grid.closeOpenCells();
    QString read;
    for (const WfTableCell& cell : buildTableFromGrid(grid, {}).cells)
        read += cell.text() + (cell.columnSpan > 1 ? "+" : "");
    EXPECT_EQ(read, "AB+CDEFGH");
}

TEST(TableGrid, ATableOnItsSideIsReadUpright) {
    // What reads "a b c / d e f" after a turn of the head.
    for (const int turns : {1, 2, 3}) {
        SCOPED_TRACE(turns);
        // Each step is a quarter turn counterclockwise: after one, (10, 15) is at (-15, 10). The
        // texts get the same angle, which tells the grid how far it has to be turned back.
        const auto turned = [turns](OdGePoint2d p) {
            for (int i = 0; i < turns; ++i)
                p = {-p.y, p.x};
            return p;
        };
        WfTableLines lines = rules(0, 0, {20, 20, 20}, {10, 10});
        for (WfTableLine& line : lines)
            line = {turned(line.p1), turned(line.p2)};
        WfTableTexts texts;
        for (int i = 0; i < 6; ++i) {
            const OdGePoint2d place = turned({10.0 + i % 3 * 20, 15.0 - i / 3 * 10});
            texts.push_back(textAt(QString(QChar('a' + i)), place.x, place.y, turns * 90));
        }
        WfTableGridBuilder grid = gridOf(lines, 0.6, false, texts);
        // Has to come before the cells are made, as they are read in the directions of the grid.
        grid.straightenRotation();
        const WfTableData table = buildTableFromGrid(grid, {});
        QString read;
        for (const WfTableCell& cell : table.cells)
            read += cell.text();
        EXPECT_EQ(read, "abcdef");
        // Three columns show that the table was really turned upright; on its side it would have
        // two.
        EXPECT_EQ(tableColumnCount(table.cells), 3);
    }
}

} // namespace
