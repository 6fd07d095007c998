#include "core/tables/recognition/cells.h"
#include "core/tables/recognition/grid.h"
#include "core/tables/recognition/titles.h"
#include "tests/tables/plain_data.h"

#include <QStringList>

#include <gtest/gtest.h>

namespace {

WfTableData tableOf(const WfTableLines& lines, const WfTableTexts& texts, const WfTableIdentifyOptions& options = {},
                    std::vector<size_t>* unplaced = nullptr) {
    WfTableGridBuilder grid;
    grid.build(lines, texts, 0.1, /*moveToOrigin*/ false, /*cleanUp*/ false);
    WfTableData table = buildTableFromGrid(grid, options, unplaced);
    table.rect = boxOf(lines);
    return table;
}

/// "row,column,rows,columns:text" of each cell.
QStringList described(const WfTableData& table) {
    QStringList cells;
    for (const WfTableCell& cell : table.cells)
        cells << QString("%1,%2,%3,%4:%5")
                     .arg(cell.row)
                     .arg(cell.column)
                     .arg(cell.rowSpan)
                     .arg(cell.columnSpan)
                     .arg(cell.text());
    return cells;
}

TEST(TableCells, BordersThatAreTooShortMergeCells) {
    WfTableLines lines{stroke(0, 0, 40, 0), stroke(0, 20, 40, 20), stroke(0, 0, 0, 20), stroke(40, 0, 40, 20)};
    append(lines, {stroke(0, 10, 20, 10), stroke(20, 0, 20, 14)}); // half a row line, two fifths of a column line above
    EXPECT_EQ(described(tableOf(lines, {})), (QStringList{"0,0,1,2:", "1,0,1,1:", "1,1,1,1:"}));
    lines.back() = stroke(20, 0, 20, 20);
    EXPECT_EQ(described(tableOf(lines, {})), (QStringList{"0,0,1,1:", "0,1,2,1:", "1,0,1,1:"}));
    WfTableIdentifyOptions apart;
    apart.mergeCells = false;
    EXPECT_EQ(tableOf(lines, {}, apart).cells.size(), 4u);
}

TEST(TableCells, TextsGoToLinesByHeightAndToPlacesBySide) {
    std::vector<size_t> unplaced;
    const WfTableTexts texts{textAt("c", 10, 4), textAt("b", 15, 11), textAt("a", 5, 11.5), textAt(".", 10, 10),
                             textAt("above", 10, 21)};
    const WfTableData table = tableOf(rules(0, 0, {20}, {20}), texts, {}, &unplaced);
    EXPECT_EQ(table.cells[0].text(), "a . b\nc");
    EXPECT_EQ(unplaced, std::vector<size_t>{4});
}

TEST(TableCells, ATextTallerThanItsRowStaysInIt) {
    for (const double off : {-1e-9, 0.0, 1e-9}) {
        const WfTableTexts texts{textAt("a", 10, 25, 0, 11), textAt("b", 10, 15, 0, 11),
                                 textAt("on the line", 60, 10 + off)};
        EXPECT_EQ(described(tableOf(rules(0, 0, {20, 80}, {10, 10, 10}), texts, vardellOrmTableOptions())),
                  (QStringList{"0,0,1,1:a", "0,1,1,1:", "1,0,1,1:b", "1,1,1,1:on the line", "2,0,1,1:", "2,1,1,1:"}));
    }
}

TEST(TableCells, AWindowOverAWholePlanIsNoTable) {
    const std::vector<double> many(1100, 1);
    EXPECT_TRUE(tableOf(rules(0, 0, many, many), {textAt("a", 5, 5)}).cells.empty());
}

TEST(TableCells, AColumnOfPairsIsSplit) {
    for (const int pairs : {5, 6}) {
        WfTableTexts texts{textAt("head", 20, 75)};
        for (int i = 0; i < pairs; ++i) {
            texts.push_back(textAt("a", 5, 5 + 10 * i));
            texts.push_back(textAt("b", 30, 5 + 10 * i));
        }
        WfTableIdentifyOptions apart;
        apart.mergeCells = false;
        WfTableData table = tableOf(rules(0, 0, {40, 20}, std::vector<double>(8, 10)), texts, apart);
        splitTwoTextColumns(table, 0.6);
        ASSERT_EQ(tableColumnCount(table.cells), pairs > 5 ? 3 : 2);
        EXPECT_EQ(table.columnEdges.size(), pairs > 5 ? 4u : 3u);
        EXPECT_EQ(tableCellText(table.cells, 7, 1), pairs > 5 ? "b" : "");
        EXPECT_EQ(tableCellText(table.cells, 0, 0), "head");
    }
}

TEST(TableCells, ASlashOverABlankJoinsTwoWords) {
    const struct {
        const char* text;
        double slashAt;
        const char* joined;
    } cases[] = {{"12 34", 10, "12/34"}, {"12 34 56", 10, "12 34 56 /"}, {"12 34", 16, "12 34 /"}};
    for (const auto& [text, slashAt, joined] : cases) {
        WfTableData table = tableOf(rules(0, 0, {40}, {10}), {textAt(text, 10, 5), textAt("/", slashAt, 5)});
        joinSlashTexts(table.cells);
        EXPECT_EQ(table.cells[0].text().size(), QString(joined).size()) << text;
        EXPECT_EQ(table.cells[0].text().contains("12/34"), QString(joined) == "12/34") << text;
    }
}

TEST(TableCells, SizesFollowTheTexts) {
    const WfTableData table =
        tableOf(rules(0, 0, {40, 400}, {10, 30, 300}), {textAt("ab", 20, 5), textAt("cd", 20, 25)});
    EXPECT_EQ(tableColumnWidths(table.cells), (std::vector<double>{32, 254}));
    EXPECT_EQ(tableRowHeights(table.cells), (std::vector<double>{409, 54, 18}));
    EXPECT_TRUE(tableColumnWidths(tableOf(rules(0, 0, {40}, {10}), {}).cells).empty());
}

TEST(TableCells, ATitleGoesOverAllColumnsAlsoWhereNoCellBegins) {
    WfTableLines lines = rules(0, 0, {20, 20, 20}, {10});
    lines.erase(lines.begin() + 3); // of the line after the second column, a stub is left
    append(lines, {stroke(40, 9, 40, 10)});
    const auto titled = [&](const WfTableTexts& titles) {
        WfTableFrame frame;
        frame.texts = titles;
        WfTableData table = tableOf(lines, {textAt("x", 10, 5)});
        addTitleRow(frame, table, vardellOrmTableOptions());
        return described(table).mid(0, table.cells.size() - 2);
    };
    EXPECT_EQ(titled({textAt("title", 30, 13)}), QStringList{"0,0,1,3:title"});
    EXPECT_EQ(titled({textAt("reaches over", 18, 13), textAt("own", 50, 13)}),
              (QStringList{"0,0,1,2:reaches over", "0,2,1,1:own"}));
    EXPECT_EQ(titled({textAt("own", 10, 13), textAt("ab", 62.5, 13)}),
              (QStringList{"0,0,1,1:own", "0,1,1,1:", "0,2,1,1:ab"}))
        << "beside the last column";
    EXPECT_EQ(titled({textAt("far above", 30, 28)}), QStringList());
}

} // namespace
