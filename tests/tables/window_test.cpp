#include "core/tables/recognition/cells.h"
#include "core/tables/recognition/grid.h"
#include "core/tables/recognition/window.h"
#include "tests/tables/plain_data.h"

#include <gtest/gtest.h>

namespace {

/// A block of two rows and three columns in the lower right corner of a sheet, whose border closes it. On the block
/// stands a list with other columns.
WfTableLines sheet() {
    WfTableLines lines = edgesOf({{0, 0}, {800, 500}});
    append(lines, edgesOf({{-10, -10}, {810, 510}}));
    append(lines, {stroke(740, 10, 800, 10), stroke(740, 20, 800, 20)});
    append(lines, {stroke(740, 0, 740, 20), stroke(760, 0, 760, 20), stroke(780, 0, 780, 20)});
    append(lines, {stroke(740, 100, 800, 100), stroke(740, 20, 740, 100), stroke(750, 20, 750, 100)});
    return lines;
}

TEST(TableWindow, CutsTheSheetOffAndKeepsOuterCellsThatItMostlyShows) {
    const struct {
        const char* name;
        OdGePoint2d low, high;
        size_t rows, columns;
    } cases[] = {
        {"around the block", {735, -3}, {803, 23}, 2, 3},
        {"around the corner of the paper", {735, -15}, {815, 23}, 2, 3},
        {"on its border", {740, 0}, {800, 20}, 2, 3},
        {"short of the sheet's border", {735, 4}, {793, 23}, 2, 3},
        {"without the last column", {735, -3}, {785, 23}, 2, 2},
        {"without the first row", {735, -3}, {803, 13}, 1, 3},
    };
    for (const auto& [name, low, high, rows, columns] : cases) {
        SCOPED_TRACE(name);
        WfTableGridBuilder grid;
        const WfTableWindow window{low, {low.x, high.y}, high, {high.x, low.y}};
        grid.build(linesInWindow(sheet(), window), {}, 0, /*moveToOrigin*/ true, /*cleanUp*/ true);
        const WfTableData table = buildTableFromGrid(grid, {});
        EXPECT_EQ(tableRowCount(table.cells), int(rows));
        EXPECT_EQ(tableColumnCount(table.cells), int(columns));
        EXPECT_EQ(table.cells.size(), rows * columns);
    }
}

TEST(TableWindow, MayStandAskew) {
    const WfTableLines lines =
        linesInWindow({stroke(-9, 0, 9, 0), stroke(-9, 6, 9, 6), stroke(-2, -1, -2, 1), stroke(2, -1, 2, 1)},
                      {{{5, 0}, {0, 5}, {-5, 0}, {0, -5}}});
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_TRUE(pointsNear(lines[0].p1, {-5, 0}, 1e-9) && pointsNear(lines[0].p2, {5, 0}, 1e-9));
}

} // namespace
