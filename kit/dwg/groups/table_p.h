#pragma once

#include "kit/dwg/groups/cell_style_p.h"

// The cells of a table have two forms: the old one of DXF and of DWG up to 2007, and the richer one of DWG from 2010
// on. The picture of a table is a block, and depends on neither.

namespace dwg {

struct CellContent {
    enum Type { OfValue = 1, OfField = 2, OfBlock = 4 };
    struct Attribute {
        OdDbObjectId definition;
        OdString text;
    };
    int type = OfValue;
    Value value;
    OdDbObjectId object;
    std::vector<Attribute> attributes;
    bool hasFormat = false;
    ContentFormat format;
};

struct TableLine {
    CellStyle style;
    int styleId = 0;
    double size = 0; ///< the width of a column or the height of a row
};

struct Table {
    struct Cell {
        std::vector<CellContent> contents;
        CellStyle style;
    };
    struct Row : TableLine {
        std::vector<Cell> cells;
    };
    struct Range {
        int top = 0, left = 0, bottom = 0, right = 0;
    };
    int flags = 22;
    OdGePoint3d direction{1, 0, 0};
    OdDbObjectId tableStyle;
    std::vector<TableLine> columns;
    std::vector<Row> rows;
    CellStyle style{CellStyle::OfTableData};
    std::vector<Range> merged;
};

/// Values that the old form stores for each bit of a word of overrides, in the order of their bits in DWG.
struct Overrides {
    struct Field {
        enum Kind { Flag, Short, Real, Color, TextStyle };
        int bit;
        Kind kind;
        int code;
    };
    int flags = 0;
    std::map<int, OdResBuf> values; ///< by bit; colours as their word
};

struct OldTable {
    struct Cell {
        enum Type { Text = 1, Block = 2 };
        int type = Text, edges = 0;
        bool covered = false, autoFit = false;
        int columns = 1, rows = 1;
        int sharedEdges = 0;
        CellContent content; ///< with the rotation and the block's scale in its format
        Overrides overrides;
    };
    int flags = 22;
    OdGePoint3d direction{1, 0, 0};
    OdDbObjectId tableStyle;
    std::vector<double> widths, heights;
    std::vector<Cell> cells; ///< row by row
    Overrides overrides;
};

void oldTableBits(GroupIo& g, OldTable& table);
void oldTableGroups(GroupIo& g, OldTable& table);

OldTable toOldForm(const Table& table);
Table toNewForm(const OldTable& table);

} // namespace dwg
