/*
 * Deals with the texts that name things: the title block of a sheet and the titles above its
 * tables. buildCornerTable makes a table of the title block, and cornerTableName picks a name from
 * such cells, first by place and then by wording. addTitleRow works on a finished table: it takes
 * the texts above it out of the frame, puts them into a new row, merges cells where a title needs
 * the room, and sets the row before the other cells.
 */
#include "core/tables/recognition/titles.h"

#include "core/tables/recognition/cells.h"
#include "core/tables/recognition/debug_images.h"
#include "core/tables/recognition/frame_content.h"
#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/grid.h"

namespace {

/// The first cell with a text, from the front or from the back.
template <class Iterator, class Test> QString firstText(Iterator begin, Iterator end, Test test) {
    // The place is tested first, so the text is put together just for cells that qualify. With
    // reverse iterators the last such cell wins.
    const auto found = std::find_if(begin, end, [&](const auto& cell) { return test(cell) && !cell.text().isEmpty(); });
    return found == end ? QString() : found->text();
}

bool containsAny(const QString& text, const QStringList& words) {
    return std::any_of(words.begin(), words.end(), [&](const QString& word) { return text.contains(word); });
}

/// The place of the name in the title blocks that are in use.
QString nameByPlace(const WfTableCells& cells) {
    const int columns = tableColumnCount(cells);
    const QStringList labels = {"工程名称", "项目名称"}; // not translated
    // Columns count from 0, so this reads the third one. The column count decides before the row
    // count: a block of 4 columns and 5 rows is searched by column, and if that column is empty
    // the result is empty and the wording decides.
    if (columns == 4 || columns == 5 || (columns == 7 && containsAny(tableCellText(cells, 0, 3), labels)))
        return firstText(cells.rbegin(), cells.rend(), [](const auto& cell) { return cell.column == 2; });
    if (tableRowCount(cells) == 5)
        return firstText(cells.begin(), cells.end(), [](const auto& cell) { return cell.row == 2; });
    return {};
}

/// A text that names a kind of drawing, else the longest that ends like one.
QString nameByWords(const WfTableCells& cells) {
    const QStringList kinds = {"施工图", "竣工图", "配线图", "配线表",  // not translated
                               "联锁表", "竣工表", "布置图", "排列表"}; // not translated
    const QStringList endings = {"表", "图"};                           // not translated
    QString longest;
    for (const WfTableCell& cell : cells) {
        const QString text = cell.text();
        // A kind of drawing wins at once, even over a longer candidate from an earlier cell.
        if (containsAny(text, kinds))
            return text;
        // Strictly longer, so of two candidates of equal length the earlier cell stays.
        if (text.size() > longest.size() && containsAny(text, endings))
            longest = text;
    }
    return longest;
}

// Searches a band over the table that is 1.5 times as high as the lowest cell of the first row.
// With an upper edge at 100 and a lowest cell of 8, it runs from 100 to 112. This needs the first
// row as recognised, so it must run before the title row is added.
WfTableTexts takeTitleTexts(WfTableFrame& frame, const WfTableData& table, double tolerance) {
    constexpr double kRowsAbove = 1.5;
    // The table's own height is the upper limit, and serves alone if no cell is in row 0.
    double height = heightOf(table.rect);
    for (const WfTableCell& cell : table.cells) {
        if (cell.row == 0)
            height = std::min(height, heightOf(cell.rect));
    }
    const double edge = table.rect.maxPoint().y;
    const OdGeExtents2d band({table.rect.minPoint().x, edge}, {table.rect.maxPoint().x, edge + height * kRowsAbove});
    WfTableTexts titles;
    moveItems(frame.texts, titles, [&](const WfTableText& text) { return rectsTouch(text.rect, band, tolerance); });
    std::stable_sort(titles.begin(), titles.end(),
                     [](const auto& a, const auto& b) { return a.rect.minPoint().x < b.rect.minPoint().x; });
    return titles;
}

// Tries three rules, each over the whole row before the next: the cell that holds most of the
// text, the first that shares more than a quarter of its width, and the nearest one. A text from
// 10 to 30 must share more than 5. The row must not be empty, as the result is dereferenced.
WfTableCell& cellForTitle(WfTableCells& row, const OdGeExtents2d& text) {
    const auto takes = [&](const WfTableCell& cell) {
        return cell.containsText(text, WfTableIdentifyOptions::kMostlyInside);
    };
    const auto shares = [&](const WfTableCell& cell) {
        return overlapLength(text.minPoint().x, text.maxPoint().x, cell.rect.minPoint().x, cell.rect.maxPoint().x) >
               widthOf(text) / 4;
    };
    // The 0.0 makes the gap nothing where text and cell overlap, since both differences are then
    // negative.
    const auto gapTo = [&](const WfTableCell& cell) {
        return std::max({0.0, cell.rect.minPoint().x - text.maxPoint().x, text.minPoint().x - cell.rect.maxPoint().x});
    };
    auto found = std::find_if(row.begin(), row.end(), takes);
    if (found == row.end())
        found = std::find_if(row.begin(), row.end(), shares);
    if (found == row.end())
        found =
            std::min_element(row.begin(), row.end(), [&](const auto& a, const auto& b) { return gapTo(a) < gapTo(b); });
    return *found;
}

// There must be a cell after i. Its span, box and texts are taken over before it is erased.
void mergeWithNext(WfTableCells& row, size_t i) {
    row[i].columnSpan += row[i + 1].columnSpan;
    row[i].rect.addExt(row[i + 1].rect);
    row[i].takeTextsFrom(row[i + 1]);
    row.erase(row.begin() + long(i) + 1);
}

/// Whether a title reaches into an empty cell beside its own.
bool reachesOver(const WfTableCell& a, const WfTableCell& b) {
    // Two filled or two empty neighbours stay apart, so titles with cells of their own are not
    // joined.
    if (a.textLines.empty() == b.textLines.empty())
        return false;
    const WfTableCell &full = a.textLines.empty() ? b : a, &empty = a.textLines.empty() ? a : b;
    return rectIntersectionSize(full.textsRect(), empty.rect).x > 0.1;
}

// A single title gets the full width of the table; several spread just into the empty cells that
// they reach.
void mergeTitleCells(WfTableCells& row, size_t titleCount) {
    if (titleCount == 1) {
        while (row.size() > 1)
            mergeWithNext(row, 0);
        return;
    }
    for (size_t i = 0; i + 1 < row.size();) {
        // After a merge i stays, so the grown cell is compared with its new neighbour and can take
        // in several empty cells in turn.
        if (reachesOver(row[i], row[i + 1]))
            mergeWithNext(row, i);
        else
            ++i;
    }
}

} // namespace

WfTableData buildCornerTable(const WfTableFrame& frame, const WfTableIdentifyOptions& options) {
    constexpr double kTolerance = 1;
    if (!frame.cornerRect)
        return {};
    WfTableLines lines = frame.cornerLines;
    // The outline of the block is added to a copy of the lines, so that its outer cells have a
    // border even if none was drawn.
    for (const WfTableLine& edge : edgesOf(*frame.cornerRect))
        lines.push_back(edge);
    WfTableGridBuilder grid;
    grid.build(lines, frame.cornerTexts, kTolerance, /*moveToOrigin*/ false, /*cleanUp*/ true);
    WfDebugImage(options.debugFolder, QString("frame_%1_corner_lines").arg(frame.index), *frame.cornerRect)
        .drawLines(lines, Qt::green);
    grid.straightenRotation();
    return buildTableFromGrid(grid, options);
}

QString cornerTableName(const WfTableCells& cells) {
    QString name = nameByPlace(cells);
    if (name.isEmpty())
        name = nameByWords(cells);
    return name.remove('\n').trimmed();
}

void addTitleRow(WfTableFrame& frame, WfTableData& table, const WfTableIdentifyOptions& options) {
    const WfTableTexts titles = takeTitleTexts(frame, table, options.tolerance);
    if (titles.empty())
        return;
    // The new row reaches up to the highest title, and not below the table's upper edge.
    double top = table.rect.maxPoint().y;
    for (const WfTableText& title : titles)
        top = std::max(top, title.rect.maxPoint().y);
    WfTableCells row = prependTableRow(table, top);
    for (const WfTableText& title : titles)
        cellForTitle(row, title.rect).addText(title.rect, title.text);
    // Merging has to wait until the titles are placed, because it goes by which cells are empty.
    if (options.mergeCells)
        mergeTitleCells(row, titles.size());
    table.cells.insert(table.cells.begin(), std::make_move_iterator(row.begin()), std::make_move_iterator(row.end()));
}
