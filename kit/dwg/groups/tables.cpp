// Tables and their styles. Both changed their form in DWG with 2010, while DXF kept the old one.

#include "kit/dwg/groups/descriptions_p.h"

namespace dwg {
namespace {

constexpr int kBorders = 6;

/// The groups between "NAME_BEGIN" and "NAME_END".
void bracket(GroupIo& g, const QByteArray& name, const GroupIo::Part& part) {
    g.mark(1, name + "_BEGIN");
    part();
    g.mark(309, name + "_END");
}

void contentFormat(GroupIo& g) {
    g.mark(300, "CONTENTFORMAT");
    bracket(g, "CONTENTFORMAT", [&] {
        for (int code : {90, 91, 92, 93})
            g.bl(code);
        g.text(300);
        g.bd(40);
        g.bd(140);
        g.bl(94);
        g.trueColor(62);
        g.id(HardPointer, 340);
        g.bd(144);
    });
}

void gridFormat(GroupIo& g) {
    if (g.bl(95) == 0)
        return;
    g.mark(302, "GRIDFORMAT");
    bracket(g, "GRIDFORMAT", [&] {
        g.bl(90);
        g.bl(91);
        g.trueColor(62);
        g.bl(92);
        g.id(HardPointer, 340);
        g.bl(93);
        g.bd(40);
    });
}

void cellStyle(GroupIo& g) {
    bracket(g, "TABLEFORMAT", [&] {
        g.bl(90);
        if (!g.bs(170))
            return;
        g.bl(91);
        g.bl(92);
        g.trueColor(62);
        g.bl(93);
        contentFormat(g);
        if (g.bs(171)) {
            g.mark(301, "MARGIN");
            bracket(g, "CELLMARGIN", [&] { g.repeat(6, [&] { g.bd(40); }); });
        }
        g.repeat(g.bl(94), [&] { gridFormat(g); });
    });
}

void namedCellStyle(GroupIo& g) {
    g.mark(300, "CELLSTYLE");
    cellStyle(g);
    bracket(g, "CELLSTYLE", [&] {
        g.bl(90);
        g.bl(91);
        g.text(300);
    });
}

void cellStyleMap(GroupIo& g) {
    g.subclass("AcDbCellStyleMap");
    g.repeat(g.bl(90), [&] { namedCellStyle(g); });
}

void newTableStyle(GroupIo& g) {
    g.rc(280);
    g.text(3);
    g.bl(90);
    g.bl(91);
    g.id(HardOwner, 360);
    namedCellStyle(g);
    g.repeat(g.bl(92), [&] {
        g.bl(93);
        namedCellStyle(g);
    });
}

void oldTableStyle(GroupIo& g) {
    g.subclass("AcDbTableStyle");
    g.onlyIf(false, [&] { g.rc(280); });
    g.text(3);
    g.bs(70);
    g.bs(71);
    g.bd(40);
    g.bd(41);
    g.b(280);
    g.b(281);
    g.repeat(3, [&] {
        g.symbol(OdDbTableType::TextStyle, 7);
        g.bd(140);
        g.bs(170);
        g.trueColor(62);
        g.trueColor(63);
        g.b(283);
        const auto format = g.aside({90, 91, 1});
        for (int i = 0; i < kBorders; ++i) {
            g.bs(274 + i);
            g.b(284 + i);
            g.trueColor(64 + i);
        }
        g.from(format, [&] {
            g.onlyIf(g.since(vR2007), [&] {
                g.bl(90, 512);
                g.bl(91);
                g.text(1);
            });
        });
    });
}

/// A table style of 2010 as far as the old groups can say it. One function has its groups, one its bits.
struct TableStyle {
    struct Border {
        int weight = kLnWtByBlock;
        bool visible = true;
        OdCmColor color = OdCmEntityColor::kByBlock;
    };
    struct Row {
        OdDbObjectId textStyle;
        double textHeight = 0.18;
        int alignment = 1, valueType = 512, valueUnit = 0;
        OdCmColor textColor = OdCmEntityColor::kByBlock, fill = OdCmEntityColor::kNone;
        OdString format;
        /// Top, inner horizontal, bottom, left, inner vertical, right.
        std::array<Border, kBorders> borders;
    };
    OdString description;
    bool flowsUp = false;
    double horizontalMargin = 0.06, verticalMargin = 0.06;
    Row data, title, header;
};

void styleGroups(GroupIo& g, TableStyle::Row& row) {
    const auto whole = [&](int code, int value) { return g.group(code, int64_t(value)).getInt32(); };
    row.textStyle = g.symbolGroup(OdDbTableType::TextStyle, 7, row.textStyle);
    row.textHeight = g.group(140, row.textHeight).getDouble();
    row.alignment = whole(170, row.alignment);
    row.textColor = g.colorGroups(62, row.textColor);
    const OdCmColor fill = g.colorGroups(63, row.fill.isNone() ? OdCmColor(OdCmEntityColor::fromIndex(7)) : row.fill);
    row.fill = whole(283, !row.fill.isNone()) ? fill : OdCmEntityColor::kNone;
    row.valueType = whole(90, row.valueType);
    row.valueUnit = whole(91, row.valueUnit);
    row.format = g.group(1, row.format).getString();
    for (int i = 0; i < kBorders; ++i) {
        TableStyle::Border& border = row.borders[size_t(i)];
        border = {whole(274 + i, border.weight), whole(284 + i, border.visible) != 0,
                  g.colorGroups(64 + i, border.color)};
    }
}

void styleGroups(GroupIo& g, TableStyle& style) {
    g.subclass("AcDbTableStyle");
    g.group(280, int64_t(0));
    style.description = g.group(3, style.description).getString();
    style.flowsUp = g.group(70, int64_t(style.flowsUp)).getBool();
    g.group(71, int64_t(0));
    style.horizontalMargin = g.group(40, style.horizontalMargin).getDouble();
    style.verticalMargin = g.group(41, style.verticalMargin).getDouble();
    g.group(280, int64_t(0));
    g.group(281, int64_t(0));
    for (TableStyle::Row* row : {&style.data, &style.title, &style.header})
        styleGroups(g, *row);
}

void borderBits(GroupIo& g, TableStyle::Row& row, int count) {
    // For each bit of the edge: top, right, bottom, left, inner vertical, inner horizontal.
    constexpr size_t places[kBorders] = {0, 5, 2, 3, 4, 1};
    int number = 0;
    g.repeat(g.bl(0, count), [&] {
        const int edge = g.bl(0, 1 << number++ % kBorders);
        if (edge == 0)
            return;
        TableStyle::Border& border = row.borders[places[__builtin_ctz(unsigned(edge)) % kBorders]];
        g.bl(0);
        g.bl(0, 1);
        border.color = g.trueColor(0, border.color);
        border.weight = g.bl(0, border.weight);
        g.id(HardPointer, 0);
        border.visible = !g.bl(0, !border.visible);
        g.bd(0, row.textHeight / 4);
    });
}

enum CellStyleId { Title = 1, Header, Data, WholeTable };

/// Returns the id that the bits give the style.
int styleBits(GroupIo& g, TableStyle& style, TableStyle::Row& row, CellStyleId id) {
    constexpr int mergeAll = 0x8000, flowsUp = 0x10000;
    constexpr const char* names[] = {"", "_TITLE", "_HEADER", "_DATA", "Table"};
    g.bl(0, 5);
    if (g.bs(0, 1)) {
        g.bl(0);
        const int flags = g.bl(0, id == Title ? mergeAll : id == WholeTable && style.flowsUp ? flowsUp : 0);
        row.fill = g.trueColor(0, row.fill);
        for (int constant : {1, 0, 0})
            g.bl(0, constant);
        row.valueType = g.bl(0, row.valueType);
        row.valueUnit = g.bl(0, row.valueUnit);
        row.format = g.text(0, row.format);
        g.bd(0);
        g.bd(0, 1);
        row.alignment = g.bl(0, row.alignment);
        row.textColor = g.trueColor(0, row.textColor);
        row.textStyle = g.id(HardPointer, 0, row.textStyle);
        row.textHeight = g.bd(0, row.textHeight);
        std::array margins{style.verticalMargin,   style.horizontalMargin, style.verticalMargin,
                           style.horizontalMargin, row.textHeight,         row.textHeight};
        if (g.bs(0, 1))
            for (double& margin : margins)
                margin = g.bd(0, margin);
        borderBits(g, row, id == WholeTable ? 0 : kBorders);
        if (id == WholeTable)
            std::tie(style.flowsUp, style.verticalMargin, style.horizontalMargin) =
                std::tuple(flags & flowsUp, margins[0], margins[1]);
    }
    const int found = g.bl(0, id);
    g.bl(0, id <= Header ? 1 : 2);
    g.text(0, names[id]);
    return found;
}

void styleBits(GroupIo& g, TableStyle& style) {
    constexpr int firstOwnStyle = 101;
    g.rc(0);
    style.description = g.text(0, style.description);
    g.bl(0);
    g.bl(0, firstOwnStyle);
    g.id(HardOwner, 0);
    TableStyle::Row whole;
    styleBits(g, style, whole, WholeTable);
    TableStyle::Row* rows[] = {&style.title, &style.header, &style.data};
    int number = 0;
    g.repeat(g.bl(0, std::size(rows)), [&] {
        const auto id = CellStyleId(number++ % 3 + 1);
        TableStyle::Row row = *rows[id - 1];
        g.bl(0, id);
        if (const int found = styleBits(g, style, row, id); found >= Title && found <= Data)
            *rows[found - 1] = row;
    });
}

void tableStyleAsOldGroups(GroupIo& g) {
    TableStyle style;
    if (!g.towardsGroups())
        styleGroups(g, style);
    styleBits(g, style);
    if (g.towardsGroups())
        styleGroups(g, style);
}

void customData(GroupIo& g) {
    g.bl(91);
    g.repeat(g.bl(90), [&] {
        g.text(300);
        variantValue(g);
    });
}

void contentGeometry(GroupIo& g) {
    g.point(10);
    g.point(11);
    for (int code : {43, 44, 45, 46})
        g.bd(code);
    g.bl(95);
}

void cellContent(GroupIo& g) {
    enum { Value = 1, Field = 2, Block = 4 };
    const int type = g.bl(90);
    if (type == Value)
        variantValue(g);
    else if (type == Field || type == Block)
        g.id(HardPointer, 340);
    g.repeat(g.bl(91), [&] {
        g.id(SoftPointer, 330);
        g.text(301);
        g.bl(92);
    });
    if (g.bs(170))
        contentFormat(g);
}

void cell(GroupIo& g) {
    g.bl(90);
    g.text(300);
    customData(g);
    if (g.bl(92)) {
        g.id(HardPointer, 340);
        for (int code : {93, 94, 96})
            g.bl(code);
    }
    g.repeat(g.bl(95), [&] { cellContent(g); });
    cellStyle(g);
    g.bl(90);
    if (!g.bl(91))
        return;
    g.bl(91);
    g.bd(40);
    g.bd(41);
    const bool hasContent = g.bl(92);
    g.id(SoftPointer, 330);
    if (hasContent)
        contentGeometry(g);
}

void rowOrColumn(GroupIo& g) {
    customData(g);
    cellStyle(g);
    g.bl(90);
    g.bd(40);
}

void tableContent(GroupIo& g) {
    g.text(1);
    g.text(300);
    g.repeat(g.bl(90), [&] {
        g.text(300);
        rowOrColumn(g);
    });
    g.repeat(g.bl(91), [&] {
        g.repeat(g.bl(90), [&] { cell(g); });
        rowOrColumn(g);
    });
    g.ids(HardOwner, 360, g.bl(92));
    cellStyle(g);
    g.repeat(g.bl(90), [&] {
        for (int code : {91, 92, 93, 94})
            g.bl(code);
    });
    g.id(HardPointer, 340);
}

void tableGeometry(GroupIo& g) {
    g.subclass("AcDbTableGeometry");
    g.bl(90);
    g.bl(91);
    g.repeat(g.bl(92), [&] {
        g.bl(93);
        g.bd(40);
        g.bd(41);
        g.id(SoftPointer, 330);
        g.repeat(g.bl(94), [&] { contentGeometry(g); });
    });
}

void newTable(GroupIo& g) {
    g.rc(280);
    g.id(SoftPointer, 330);
    g.bl(90);
    g.since(vR2013) ? void(g.bl(0)) : void(g.b(0, true));
    tableContent(g);
    g.bs(90);
    g.point(11);
    if (g.bl(90)) {
        g.bl(91);
        g.bl(92);
        g.bd(40);
        g.bl(93);
        g.bl(94);
        g.repeat(g.bl(95), [&] {
            g.point(10);
            g.bd(40);
            g.bl(96);
        });
    }
    g.repeat(g.bl(90), [&] {
        g.point(10);
        g.bl(91);
        g.bl(92);
    });
}

constexpr Description kClasses[] = {
    {"TABLESTYLE", oldTableStyle, Description::Groups, vR13, vR2007},
    {"TABLESTYLE", tableStyleAsOldGroups, Description::Groups, vR2010},
    {"TABLESTYLE", newTableStyle, Description::Values, vR2010},
    {"CELLSTYLEMAP", cellStyleMap},
    {"TABLEGEOMETRY", tableGeometry},
    {"TABLECONTENT", tableContent, Description::Values},
    {"ACAD_TABLE", newTable, Description::Values, vR2010},
};

} // namespace

OdSpan<const Description> tableClasses() {
    return kClasses;
}

} // namespace dwg
