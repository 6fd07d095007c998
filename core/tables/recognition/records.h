#pragma once

// What table recognition works on: plain values, with y upwards.

#include "kit/ge/extents.h"

#include <QString>

#include <vector>

/// A stroke. A level or slanted one runs from left to right, an upright one from its upper end down.
struct WfTableLine {
    OdGePoint2d p1, p2;
    double width = 0; ///< Of an arrowhead at its base.
    bool dashed = false;
};

struct WfTableText {
    OdGeExtents2d rect;
    QString text;
    double height = -1; ///< Of its letters; below 0 when it isn't known.
    double angle = 0;   ///< In degrees, from 0 to 360.
    bool isParagraph = false;
};

struct WfTableArc {
    OdGePoint2d start, end; ///< Both are the centre of a circle.
    double bulgeOrRadius = 0;
    bool isCircle = false;
};

using WfTableLines = std::vector<WfTableLine>;
using WfTableTexts = std::vector<WfTableText>;

/// One piece of what stands in a cell.
struct WfCellText {
    OdGeExtents2d rect;
    QString text;
};

struct WfTableCell {
    /// Puts a text into the line that it stands in, or into a new one.
    void addText(const OdGeExtents2d& rect, const QString& text);
    void takeTextsFrom(const WfTableCell& other);
    /// `mode` is a WfTableIdentifyOptions::TextInCellMode.
    bool containsText(const OdGeExtents2d& text, int mode) const;
    /// Pieces are joined by blanks, lines by line breaks.
    QString text() const;
    OdGeExtents2d textsRect() const;

    int row = 0, column = 0; ///< From the upper left corner.
    int rowSpan = 1, columnSpan = 1;
    bool rightOpen = false, bottomOpen = false; ///< No border was found there.
    bool topBorderFound = false, bottomBorderFound = false;
    OdGeExtents2d rect;
    std::vector<std::vector<WfCellText>> textLines; ///< From top to bottom, each from left to right; none is empty.
};

using WfTableCells = std::vector<WfTableCell>;

struct WfTableData {
    WfTableCells cells;
    std::vector<double> columnEdges; ///< Of all columns, also those in which no cell starts.
    OdGeExtents2d rect;              ///< Without a title row.
    QString name;
};

/// Of the cell that starts there; empty when none does.
QString tableCellText(const WfTableCells& cells, int row, int column);
/// 0 without cells. Spans don't count.
int tableColumnCount(const WfTableCells& cells);
int tableRowCount(const WfTableCells& cells);
bool tableHasText(const WfTableCells& cells);

/// In characters, for a spreadsheet; 0 where only merged cells lie. Empty for a table without texts.
std::vector<double> tableColumnWidths(const WfTableCells& cells);
/// The same in points.
std::vector<double> tableRowHeights(const WfTableCells& cells);
