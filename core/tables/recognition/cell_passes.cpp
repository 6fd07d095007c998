/*
 * Reworks tables whose cells already hold their texts: splits columns, joins two numbers around a
 * slash, and makes room for a row on top. Cells carry their own row and column numbers, so a pass
 * that inserts a column or row renumbers the cells behind it.
 */
#include "core/tables/recognition/cells.h"

#include "core/tables/recognition/geometry.h"

#include <QStringList>

#include <optional>

namespace {

/// More than so many cells must hold two texts for a column to be split.
constexpr size_t kFewCells = 5;

bool holdsPieces(const WfTableCell& cell, size_t count) {
    return cell.textLines.size() == 1 && cell.textLines[0].size() == count;
}

/// Where the second texts of a column begin, when most of its cells hold two.
std::optional<double> secondTextsOf(const WfTableCells& cells, int column, double tolerance) {
    size_t cellCount = 0, textCount = 0, gapCount = 0;
    double left = HUGE_VAL;
    for (const WfTableCell& cell : cells) {
        if (cell.column != column)
            continue;
        ++cellCount;
        // Merged and empty cells have no say, so blanks don't outvote the gaps. Of 12 remaining
        // cells 6 with a gap are enough, of 13 they are not.
        if (cell.columnSpan > 1 || cell.textLines.empty())
            continue;
        ++textCount;
        if (!holdsPieces(cell, 2))
            continue;
        const OdGeExtents2d &first = cell.textLines[0][0].rect, &second = cell.textLines[0][1].rect;
        if (second.minPoint().x - first.maxPoint().x > tolerance + 1e-10) {
            ++gapCount;
            left = std::min(left, second.minPoint().x);
        }
    }
    const bool isSplit = cellCount > kFewCells && gapCount > kFewCells && 2 * gapCount >= textCount;
    return isSplit ? std::optional(left) : std::nullopt;
}

void splitColumn(WfTableData& table, int column, double x) {
    WfTableCells added;
    for (WfTableCell& cell : table.cells) {
        if (cell.column > column)
            ++cell.column;
        if (cell.column != column)
            continue;
        // A text of another shape can't be shared out, so its cell stays whole and spans both
        // halves.
        if (!cell.textLines.empty() && !holdsPieces(cell, 1) && !holdsPieces(cell, 2)) {
            cell.columnSpan = 2;
            continue;
        }
        WfTableCell right = cell;
        ++right.column;
        right.rect = {{x, cell.rect.minPoint().y}, cell.rect.maxPoint()};
        cell.rect = {cell.rect.minPoint(), {x, cell.rect.maxPoint().y}};
        if (holdsPieces(cell, 2)) {
            cell.textLines[0].pop_back();
            right.textLines[0].erase(right.textLines[0].begin());
        } else {
            right.textLines.clear();
        }
        // Kept aside, since growing `table.cells` inside the loop would invalidate its iterators.
        // The new cells end up behind the rest, no longer row by row.
        added.push_back(std::move(right));
    }
    std::move(added.begin(), added.end(), std::back_inserter(table.cells));
    // Edge `column` is the left side, so the new one follows it: edges 0, 10, 20 with column 0
    // split at 4 become 0, 4, 10, 20.
    table.columnEdges.insert(table.columnEdges.begin() + column + 1, x);
}

} // namespace

void splitTwoTextColumns(WfTableData& table, double tolerance) {
    for (int column = 0; column < tableColumnCount(table.cells); ++column) {
        // The extra increment steps over the new right half: after a split of column 2 the loop
        // goes on with 4, which was 3 before.
        if (const std::optional<double> x = secondTextsOf(table.cells, column, tolerance))
            splitColumn(table, column++, *x);
    }
}

void joinSlashTexts(WfTableCells& cells) {
    for (WfTableCell& cell : cells) {
        if (!holdsPieces(cell, 2))
            continue;
        auto& pieces = cell.textLines[0];
        const size_t slash = pieces[0].text == "/" ? 0 : 1;
        const OdGeExtents2d &rect = pieces[slash].rect, &other = pieces[1 - slash].rect;
        const QStringList words = pieces[1 - slash].text.split(' ', Qt::SkipEmptyParts);
        if (pieces[slash].text != "/" || words.size() != 2 ||
            !isWithin(rectIntersectionSize(rect, other).x, widthOf(rect), kTableSame))
            continue;
        // Written before the erase, which shifts this piece to 0 if the slash came first.
        pieces[1 - slash].text = words.join('/');
        pieces.erase(pieces.begin() + int(slash));
    }
}

// Needs column edges, since their count less one sizes the row. `table.rect` keeps its old top,
// from which the new cells rise.
WfTableCells prependTableRow(WfTableData& table, double top) {
    for (WfTableCell& cell : table.cells)
        ++cell.row;
    WfTableCells row(table.columnEdges.size() - 1);
    for (size_t i = 0; i < row.size(); ++i) {
        row[i].column = int(i);
        row[i].rect = {{table.columnEdges[i], table.rect.maxPoint().y}, {table.columnEdges[i + 1], top}};
    }
    return row;
}
