/*
 * Keeps the texts of a cell in reading order and answers questions about a whole table of cells.
 * `addText` sorts each piece into its line as it arrives, so `text` merely joins what is there.
 * The table functions go through a flat list of cells, where a cell is known by the row and column
 * it starts at, and derive counts, widths and heights from it.
 */
#include "core/tables/recognition/records.h"

#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/options.h"

#include <QStringList>

#include <algorithm>

namespace {

bool standInOneLine(const OdGeExtents2d& a, const OdGeExtents2d& b) {
    const double shared = overlapLength(a.minPoint().y, a.maxPoint().y, b.minPoint().y, b.maxPoint().y);
    // Half of either height is enough, so a small raised piece joins its line: heights of 4 and 2
    // that share 1 pass by the second test.
    return shared >= 0.5 * heightOf(a) || shared >= 0.5 * heightOf(b);
}

template <class Of> int largest(const WfTableCells& cells, Of of) {
    int found = 0;
    for (const WfTableCell& cell : cells)
        found = std::max(found, of(cell));
    return found;
}

/// Below 0 without texts.
double averageCharWidth(const WfTableCells& cells) {
    double width = 0;
    int length = 0;
    for (const WfTableCell& cell : cells) {
        for (const auto& line : cell.textLines) {
            for (const WfCellText& piece : line) {
                width += widthOf(piece.rect);
                length += piece.text.size();
            }
        }
    }
    return length > 0 ? width / length : -1;
}

} // namespace

// A line is created with its first piece and none is taken out here, so front() is valid on each.
// Pieces may come in any order.
void WfTableCell::addText(const OdGeExtents2d& rect, const QString& text) {
    const auto holdsIt = [&](const auto& line) {
        return std::any_of(line.begin(), line.end(),
                           [&](const auto& piece) { return standInOneLine(piece.rect, rect); });
    };
    if (const auto line = std::find_if(textLines.begin(), textLines.end(), holdsIt); line != textLines.end()) {
        // Inserts before the first piece whose centre lies further right; with equal centres the
        // new piece comes after.
        const auto isRightOf = [&](const auto& piece) { return piece.rect.center().x > rect.center().x; };
        line->insert(std::find_if(line->begin(), line->end(), isRightOf), {rect, text});
        return;
    }
    // Lines run from the top down. The new one goes before the first whose leading piece is
    // centred below the lower edge of the text, or at the end.
    const auto isBelow = [&](const auto& line) { return line.front().rect.center().y < rect.minPoint().y; };
    textLines.insert(std::find_if(textLines.begin(), textLines.end(), isBelow), {{rect, text}});
}

// Goes through `addText`, so the pieces mix by position and aren't just appended. `other` must be
// a different cell, since inserting would upset the loop over its lines.
void WfTableCell::takeTextsFrom(const WfTableCell& other) {
    for (const auto& line : other.textLines) {
        for (const WfCellText& piece : line)
            addText(piece.rect, piece.text);
    }
}

bool WfTableCell::containsText(const OdGeExtents2d& text, int mode) const {
    const OdGeVector2d shared = rectIntersectionSize(rect, text);
    switch (mode) {
    case WfTableIdentifyOptions::kCentreInside: return rect.contains(text.center());
    case WfTableIdentifyOptions::kMostlyInside:
        // Width decides, while height needs just a trace: a text 10 wide and 3 high must share 5
        // of its width and more than 0.06 of its height. One that straddles a row border can
        // therefore pass for both cells.
        return shared.y > 0.02 * heightOf(text) && shared.x >= 0.5 * widthOf(text) && rect.intersects(text);
    default: return false;
    }
}

QString WfTableCell::text() const {
    QStringList lines;
    for (const auto& line : textLines) {
        QStringList pieces;
        for (const WfCellText& piece : line)
            pieces << piece.text;
        lines << pieces.join(' ');
    }
    return lines.join('\n');
}

OdGeExtents2d WfTableCell::textsRect() const {
    OdGeExtents2d box;
    for (const auto& line : textLines) {
        for (const WfCellText& piece : line)
            box.addExt(piece.rect);
    }
    return box;
}

QString tableCellText(const WfTableCells& cells, int row, int column) {
    // Only the starting place of a cell matches. Places that a merged cell merely covers give a
    // null string, as do those outside the table.
    const auto startsThere = [&](const WfTableCell& cell) { return cell.row == row && cell.column == column; };
    const auto found = std::find_if(cells.begin(), cells.end(), startsThere);
    return found == cells.end() ? QString() : found->text();
}

int tableColumnCount(const WfTableCells& cells) {
    // Counts by where cells start, without their spans; 0 without cells.
    return largest(cells, [](const WfTableCell& cell) { return cell.column + 1; });
}

int tableRowCount(const WfTableCells& cells) {
    return largest(cells, [](const WfTableCell& cell) { return cell.row + 1; });
}

bool tableHasText(const WfTableCells& cells) {
    return std::any_of(cells.begin(), cells.end(), [](const WfTableCell& cell) { return !cell.textLines.empty(); });
}

std::vector<double> tableColumnWidths(const WfTableCells& cells) {
    constexpr double kPerCharacter = 1.6, kWidest = 254;
    const double character = averageCharWidth(cells);
    if (character <= 0)
        return {};
    // Sized with the spans, so the list can be longer than `tableColumnCount` says. A column that
    // has only merged cells keeps a width of 0.
    std::vector<double> widths(largest(cells, [](const WfTableCell& cell) { return cell.column + cell.columnSpan; }));
    for (const WfTableCell& cell : cells) {
        if (cell.columnSpan == 1)
            widths[cell.column] = std::min(widthOf(cell.rect) / character * kPerCharacter, kWidest);
    }
    return widths;
}

std::vector<double> tableRowHeights(const WfTableCells& cells) {
    constexpr double kOfLowestRow = 18, kHighest = 409;
    double lowest = HUGE_VAL;
    for (const WfTableCell& cell : cells) {
        // Merged and empty cells are left out, so the measure is the lowest row that really holds
        // text.
        if (cell.rowSpan == 1 && !cell.textLines.empty())
            lowest = std::min(lowest, heightOf(cell.rect));
    }
    // Without such a cell there is no scale, and the empty list tells the caller so.
    if (lowest == HUGE_VAL || lowest <= 0)
        return {};
    std::vector<double> heights(largest(cells, [](const WfTableCell& cell) { return cell.row + cell.rowSpan; }));
    for (const WfTableCell& cell : cells) {
        // The lowest row with text gets 18 and the others follow in proportion: with 6 as the
        // lowest, a row of 12 gets 36. Rows that only merged cells cover stay at 0.
        if (cell.rowSpan == 1)
            heights[cell.row] = std::min(heightOf(cell.rect) / lowest * kOfLowestRow, kHighest);
    }
    return heights;
}
