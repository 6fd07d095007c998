// Table styles changed their form in DWG with 2010, while DXF kept the old one.

#include "kit/dwg/groups/cell_style_p.h"

namespace dwg {
namespace {

// Converts table styles between two layouts, the old one with three row styles and flat groups,
// and the newer one with named cell styles in nested brackets. Both work on the same TableStyle, a
// scratch object that one step fills and the other reads. The newer layout goes from namedStyle
// through cellStyle down to contentFormat and the borders, while the old one goes through
// oldRowStyle for each kind of row. The table picks the layout by version and by form.
void cellBorder(GroupIo& g, CellBorder& d) {
    // An edge of 0 means that no border data follows, not even the mark.
    if ((d.edge = g.bl(95, d.edge)) == 0)
        return;
    g.mark(302, "GRIDFORMAT");
    bracket(g, "GRIDFORMAT", [&] {
        d.overrides = g.bl(90, d.overrides);
        d.type = g.bl(91, d.type);
        d.color = g.trueColor(62, d.color);
        d.weight = g.bl(92, d.weight);
        // This id and the 0.045 below are exchanged without being kept in the border.
        g.id(HardPointer, 340);
        d.invisible = g.bl(93, d.invisible);
        g.bd(40, 0.045);
    });
}

struct NamedStyle : CellStyle {
    NamedStyle(int id = 0, const char* name = "") : CellStyle{OfTable, true}, id(id), name(name) { hasMargins = true; }
    int id;
    OdString name;
};

void namedStyle(GroupIo& g, NamedStyle& d) {
    enum { Label = 1, Data = 2 };
    g.mark(300, "CELLSTYLE");
    cellStyle(g, d);
    bracket(g, "CELLSTYLE", [&] {
        d.id = g.bl(90, d.id);
        // Title and header count as labels. Styles with higher ids, such as own ones from 101 on,
        // count as data.
        g.bl(91, d.id <= d.Header ? Label : Data);
        d.name = g.text(300, d.name);
    });
}

void cellStyleMap(GroupIo& g) {
    g.subclass("AcDbCellStyleMap");
    std::vector<NamedStyle> styles;
    g.list(90, styles, [&](NamedStyle& style) { namedStyle(g, style); });
}

struct TableStyle {
    OdString description;
    NamedStyle whole{CellStyle::WholeTable, "Table"};
    std::vector<NamedStyle> styles;

    /// Added if it is missing.
    NamedStyle& style(CellStyle::Id id) {
        // Indexed by the id, so only ids from 0 to 3 may be asked for when the style is missing.
        constexpr const char* kNames[] = {"", "_TITLE", "_HEADER", "_DATA"};
        const auto found = std::find_if(styles.begin(), styles.end(), [id](auto& one) { return one.id == id; });
        // Adding a style can move the vector, so a reference from an earlier call must not be used
        // after one that may add.
        return found != styles.end() ? *found : styles.emplace_back(id, kNames[id]);
    }
};

void newStyle(GroupIo& g, TableStyle& d) {
    constexpr int kFirstOwnStyle = 101;
    g.rc(280);
    d.description = g.text(3, d.description);
    g.bl(90);
    g.bl(91, kFirstOwnStyle);
    g.id(HardOwner, 360);
    namedStyle(g, d.whole);
    g.list(92, d.styles, [&](NamedStyle& style) {
        // The id appears here and again inside namedStyle, whose value is the one that is kept.
        g.bl(93, style.id);
        namedStyle(g, style);
    });
}

void oldRowStyle(GroupIo& g, CellStyle& d) {
    ContentFormat& format = d.format;
    format.textStyle = g.symbol(OdDbTableType::TextStyle, 7, format.textStyle);
    format.textHeight = g.bd(140, format.textHeight);
    format.alignment = g.bs(170, format.alignment);
    format.color = g.trueColor(62, format.color);
    // Colour 7 stands in for a missing background, because group 63 needs a value in any case.
    // Flag 283 then decides whether the colour counts.
    const OdCmColor fill =
        g.trueColor(63, d.background.isNone() ? OdCmColor(OdCmEntityColor::fromIndex(7)) : d.background);
    d.background = g.b(283, !d.background.isNone()) ? fill : OdCmEntityColor::kNone;
    const auto values = g.aside({90, 91, 1});
    int index = 0;
    // The order of the edges sets their codes: the top edge has 274, 284 and 64, the inner
    // horizontal one 275, 285 and 65, and so on up to 279, 289 and 69 for the right one.
    for (int edge : {CellBorder::Top, CellBorder::InnerHorizontal, CellBorder::Bottom, CellBorder::Left,
                     CellBorder::InnerVertical, CellBorder::Right}) {
        CellBorder& border = d.border(edge);
        border.weight = g.bs(274 + index, border.weight);
        // The stored flag means visible, so it is inverted both ways.
        border.invisible = !g.b(284 + index, !border.invisible);
        border.color = g.trueColor(64 + index++, border.color);
    }
    g.from(values, [&] {
        g.onlyIf(g.since(vR2007), [&] {
            format.valueType = g.bl(90, format.valueType);
            format.valueUnit = g.bl(91, format.valueUnit);
            format.valueFormat = g.text(1, format.valueFormat);
        });
    });
}

void oldStyle(GroupIo& g, TableStyle& d) {
    constexpr int kMergeAll = 0x8000, kFlowsUp = 0x10000;
    g.subclass("AcDbTableStyle");
    g.onlyIf(g.since(vR2010), [&] { g.group(280, int64_t(0)); });
    d.description = g.text(3, d.description);
    // The old form keeps one bit of the merge flags: any value but 0 in group 70 becomes 0x10000,
    // and other flags of the whole table are dropped.
    d.whole.mergeFlags = g.bs(70, bool(d.whole.mergeFlags & kFlowsUp)) ? kFlowsUp : 0;
    g.bs(71);
    auto& margins = d.whole.margins;
    // One number serves two margins, so if they differ, margins 1 and 0 win over 3 and 2.
    margins[1] = margins[3] = g.bd(40, margins[1]);
    margins[0] = margins[2] = g.bd(41, margins[0]);
    g.b(280);
    g.b(281);
    // The old form has no field for merging a title row, so it is set here.
    d.style(CellStyle::Title).mergeFlags = kMergeAll;
    // Called just to add the header before the data style. New styles are thus listed as title,
    // header, data, although the loop below exchanges the data row first.
    d.style(CellStyle::Header);
    for (CellStyle::Id id : {CellStyle::Data, CellStyle::Title, CellStyle::Header}) {
        d.style(id).margins = margins;
        oldRowStyle(g, d.style(id));
    }
}

void newStyleWithOldGroups(GroupIo& g, TableStyle& d) {
    // Both steps share one TableStyle, so what the first one sets is there for the second.
    g.inTwoSteps([&] { newStyle(g, d); }, [&] { oldStyle(g, d); });
}

// Up to vR2007 the old layout serves alone. From vR2010 on the Groups form needs both layouts, and
// the Values form just the new one.
constexpr Description kClasses[] = {
    {"TABLESTYLE", withScratch<oldStyle, TableStyle>, Description::Groups, vR13, vR2007},
    {"TABLESTYLE", withScratch<newStyleWithOldGroups, TableStyle>, Description::Groups, vR2010},
    {"TABLESTYLE", withScratch<newStyle, TableStyle>, Description::Values, vR2010},
    {"CELLSTYLEMAP", cellStyleMap},
};

} // namespace

void bracket(GroupIo& g, const QByteArray& name, const GroupIo::Part& part) {
    g.mark(1, name + "_BEGIN");
    // A return inside the part leaves only the part, so the end mark still follows.
    part();
    g.mark(309, name + "_END");
}

CellBorder& CellStyle::border(int edge) {
    const auto found = std::find_if(borders.begin(), borders.end(), [edge](auto& one) { return one.edge == edge; });
    // The new border has just its edge set. Adding it can move the others, so references to them
    // must not be kept.
    return found != borders.end() ? *found : borders.emplace_back(CellBorder{edge});
}

void contentFormat(GroupIo& g, ContentFormat& d) {
    g.mark(300, "CONTENTFORMAT");
    bracket(g, "CONTENTFORMAT", [&] {
        d.overrides = g.bl(90, d.overrides);
        d.flags = g.bl(91, d.flags);
        d.valueType = g.bl(92, d.valueType);
        d.valueUnit = g.bl(93, d.valueUnit);
        d.valueFormat = g.text(300, d.valueFormat);
        d.rotation = g.bd(40, d.rotation);
        d.blockScale = g.bd(140, d.blockScale);
        d.alignment = g.bl(94, d.alignment);
        d.color = g.trueColor(62, d.color);
        d.textStyle = g.id(HardPointer, 340, d.textStyle);
        d.textHeight = g.bd(144, d.textHeight);
    });
}

void cellStyle(GroupIo& g, CellStyle& d) {
    bracket(g, "TABLEFORMAT", [&] {
        d.type = g.bl(90, d.type);
        // Without data the style ends here, with no format, margins or borders.
        if (!(d.hasData = g.bs(170, d.hasData)))
            return;
        d.overrides = g.bl(91, d.overrides);
        d.mergeFlags = g.bl(92, d.mergeFlags);
        d.background = g.trueColor(62, d.background);
        g.bl(93, 1);
        contentFormat(g, d.format);
        // The margins follow only if this flag is set, which NamedStyle does from the start.
        if ((d.hasMargins = g.bs(171, d.hasMargins))) {
            g.mark(301, "MARGIN");
            bracket(g, "CELLMARGIN", [&] {
                for (double& margin : d.margins)
                    margin = g.bd(40, margin);
            });
        }
        g.list(94, d.borders, [&](CellBorder& border) { cellBorder(g, border); });
    });
}

OdSpan<const Description> tableStyleClasses() {
    return kClasses;
}

} // namespace dwg
