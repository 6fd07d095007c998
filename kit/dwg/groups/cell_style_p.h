#pragma once

#include "kit/dwg/groups/descriptions_p.h"

// How a cell, a row, a column or a whole table looks, in the form of 2010.

namespace dwg {

/// Which values count.
enum CellOverrides {
    OwnAlignment = 0x10,
    OwnColor = 0x20,
    OwnTextStyle = 0x40,
    OwnTextHeight = 0x80,
    OwnBackground = 0x200
};

struct ContentFormat {
    int overrides = 0, flags = 0, valueType = Value::General, valueUnit = 0;
    OdString valueFormat;
    double rotation = 0, blockScale = 1;
    int alignment = 1;
    OdCmColor color = OdCmEntityColor::kByBlock;
    OdDbObjectId textStyle;
    double textHeight = 0.18;
};

struct CellBorder {
    enum Edge { Top = 1, Right = 2, Bottom = 4, Left = 8, InnerVertical = 0x10, InnerHorizontal = 0x20 };
    enum Overrides { OwnWeight = 2, OwnColor = 8, OwnVisibility = 0x10 };
    int edge = 0, overrides = 0, type = 1;
    OdCmColor color = OdCmEntityColor::kByBlock;
    int weight = kLnWtByBlock, invisible = 0;
};

struct CellStyle {
    enum Type { OfCell = 1, OfRow, OfColumn, OfTableData, OfTable };
    /// The numbers of the styles that every table style has.
    enum Id { Title = 1, Header, Data, WholeTable };
    int type = OfCell;
    bool hasData = false;
    int overrides = 0, mergeFlags = 0;
    OdCmColor background = OdCmEntityColor::kNone;
    ContentFormat format;
    bool hasMargins = false;
    std::array<double, 6> margins{0.06, 0.06, 0.06,
                                  0.06, 0.18, 0.18}; ///< vertical, horizontal, bottom, right, spacings
    std::vector<CellBorder> borders;

    /// Added if it is missing.
    CellBorder& border(int edge);
};

/// The groups between "NAME_BEGIN" and "NAME_END".
void bracket(GroupIo& g, const QByteArray& name, const GroupIo::Part& part);

void contentFormat(GroupIo& g, ContentFormat& format);
void cellStyle(GroupIo& g, CellStyle& style);

} // namespace dwg
