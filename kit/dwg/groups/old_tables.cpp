/*
 * Describes the older form of a table, once as bits and once as groups, and converts it to and
 * from the newer Table. The old form keeps one flat list of cells, row by row, and states every
 * look as an override: a bit in `flags` and a value stored under that same bit. The lists of
 * fields tie each bit to its group code and kind, and serve both descriptions. Towards the old
 * form, the styles of table, column, row and cell are folded into each cell; towards the new one,
 * cell overrides become cell styles and spans become merged ranges.
 */
#include "kit/db/records/blocks.h"
#include "kit/dwg/groups/table_p.h"
#include "kit/dwg/io/group_bytes.h"

namespace dwg {
namespace {

using Field = Overrides::Field;

// Edge bits are shifted by the number of the edge, 0 for the top to 3 for the left. The weight of
// the bottom edge is thus 0x400 << 2, or 0x1000.
enum CellBit { Alignment = 1, NoFill = 2, Fill = 4, TextColor = 8, TextStyle = 0x10, TextHeight = 0x20 };
/// Of the top edge; those of the right, bottom and left edge follow.
enum EdgeBit { EdgeColor = 0x40, EdgeWeight = 0x400, EdgeVisibility = 0x4000 };
enum TableBit { NoTitle = 1, NoHeader = 2, HorizontalMargin = 8, VerticalMargin = 0x10 };

// The order of the list is the order of the values in the bits, so it must not be sorted or
// regrouped.
const std::vector<Field>& cellFields() {
    static const auto fields = [] {
        std::vector<Field> all = {{Alignment, Field::Short, 170},   {NoFill, Field::Flag, 283},
                                  {Fill, Field::Color, 63},         {TextColor, Field::Color, 64},
                                  {TextStyle, Field::TextStyle, 7}, {TextHeight, Field::Real, 140}};
        int edge = 0;
        // One digit per edge ends all three of its codes: the top has 69, 279 and 289, the right
        // 65, 275 and 285.
        for (int digit : {9, 5, 6, 8}) {
            all.push_back({EdgeColor << edge, Field::Color, 60 + digit});
            all.push_back({EdgeWeight << edge, Field::Short, 270 + digit});
            // Only the last of the three moves on to the next edge, so that they share one shift.
            all.push_back({EdgeVisibility << edge++, Field::Short, 280 + digit});
        }
        return all;
    }();
    return fields;
}

// Each further bit is twice the one before, so the order of the entries sets the bits as well:
// after the vertical margin's 0x10, the colours under 64 get 0x20, 0x40 and 0x80 for title, header
// and data, and the last height gets 0x400000.
const std::vector<Field>& tableFields() {
    static const auto fields = [] {
        std::vector<Field> all = {{NoTitle, Field::Flag, 280},
                                  {4, Field::Short, 70},
                                  {HorizontalMargin, Field::Real, 40},
                                  {VerticalMargin, Field::Real, 41}};
        // Each of these for the title, the header and the data.
        for (Field field : {Field{0, Field::Color, 64},
                            {0, Field::Flag, 283},
                            {0, Field::Color, 63},
                            {0, Field::Short, 170},
                            {0, Field::TextStyle, 7},
                            {0, Field::Real, 140}})
            for (int row = 0; row < 3; ++row)
                all.push_back({all.back().bit << 1, field.kind, field.code});
        return all;
    }();
    return fields;
}

// Runs the field with the stored value as its default and gives back what came out. Colours are
// stored as a whole number that holds their word, not as a colour.
OdResBuf::Value overrideValue(GroupIo& g, const Field& field, const OdResBuf& value) {
    switch (field.kind) {
    case Field::Flag: return int64_t(g.b(field.code, value.getBool()));
    case Field::Short: return int64_t(g.bs(field.code, value.getInt16()));
    case Field::Real: return g.bd(field.code, value.getDouble());
    case Field::Color: return int64_t(g.trueColor(field.code, colorOfWord(uint32_t(value.getInt64()))).color());
    default: return g.symbol(OdDbTableType::TextStyle, field.code, value.getObjectId());
    }
}

// The flags must be known first, as they alone say which values follow. A flag without a value
// gets an empty one here, which keeps the bits in step.
void overrideValues(GroupIo& g, Overrides& d, const std::vector<Field>& fields) {
    for (const Field& field : fields)
        if (d.flags & field.bit)
            d.values[field.bit].value() = overrideValue(g, field, d.values[field.bit]);
}

/// Groups come in any order.
void overrideGroups(GroupIo& g, Overrides& d, const std::vector<Field>& fields) {
    if (g.towardsGroups())
        return overrideValues(g, d, fields);
    // Title, header and data share a code, so a group goes to the first flagged field that has no
    // value yet. If only header and data are flagged, the first 64 is the header's.
    const auto isNext = [&](const Field& field) {
        return field.code == g.nextCode() && d.flags & field.bit && !d.values.count(field.bit);
    };
    // Each round fills one field, which isNext() then rules out, so the loop ends at the first
    // group that fits none.
    for (auto next = fields.begin(); (next = std::find_if(fields.begin(), fields.end(), isNext)) != fields.end();)
        d.values[next->bit].value() = overrideValue(g, *next, {});
}

void cellStart(GroupIo& g, OldTable::Cell& d) {
    d.type = g.bs(171, d.type);
    d.edges = g.rc(172, d.edges);
    d.covered = g.b(173, d.covered);
    d.autoFit = g.b(174, d.autoFit);
    d.columns = g.bl(175, d.columns);
    d.rows = g.bl(176, d.rows);
}

/// Before 2007 a cell has a text in place of a value.
void cellText(GroupIo& g, Value& value) {
    // A plain string is taken as it is; a number, a date or a formatted value is replaced by its
    // text as shown. The value is then rebuilt from the text alone and marked empty if there is
    // none.
    const bool isText = value.data.holds<OdString>() && value.format.isEmpty();
    const OdString text = g.text(1, isText ? value.data.getString() : value.shown);
    value = {text.isEmpty() ? Value::kEmpty : 0, Value::Text, 0, {1, text}, {}, text};
}

void cellAttributes(GroupIo& g, CellContent& d) {
    int index = 0;
    g.items(d.attributes, g.bs(179, int(d.attributes.size())), [&](CellContent::Attribute& attribute) {
        attribute.definition = g.id(SoftPointer, 331, attribute.definition);
        // Numbers the attributes from 1 in the bits; no group carries the number.
        g.bs(0, ++index);
        attribute.text = g.text(300, attribute.text);
    });
}

void cellBits(GroupIo& g, OldTable::Cell& d) {
    CellContent& content = d.content;
    cellStart(g, d);
    content.format.rotation = g.bd(0, content.format.rotation);
    content.object = g.id(HardPointer, 0, content.object);
    if (d.type == d.Block) {
        content.format.blockScale = g.bd(0, content.format.blockScale);
        // The flag stands in the bits in place of an empty list, so the count is there only if it
        // is set.
        if (g.b(0, !content.attributes.empty()))
            cellAttributes(g, content);
    } else if (!g.since(vR2007) && content.object.isNull()) {
        // Only a cell without an object has its text here; from 2007 on the value stands at the
        // end instead.
        cellText(g, content.value);
    }
    // Shared edges alone also set the flag, because their byte lies behind it together with the
    // override word.
    if (g.b(0, d.overrides.flags || d.sharedEdges)) {
        d.overrides.flags = g.bl(0, d.overrides.flags);
        d.sharedEdges = g.rc(0, d.sharedEdges);
        overrideValues(g, d.overrides, cellFields());
    }
    if (g.since(vR2007)) {
        g.bl(0);
        variantValue(g, content.value);
    }
}

void cellGroups(GroupIo& g, OldTable::Cell& d) {
    CellContent& content = d.content;
    cellStart(g, d);
    // Towards groups the version decides. Towards bits the groups themselves do, since they may
    // come from another version than the one being written: a 177 here means the form without a
    // value.
    const bool withValue = g.towardsGroups() ? g.since(vR2007) : g.nextCode() != 177;
    // Group 177 has 16 bits, and the mask removes the sign that bs() extends. Only 91 has room for
    // the visibility of the bottom and left edges, 0x10000 and 0x20000.
    d.overrides.flags = withValue ? g.bl(91, d.overrides.flags) : g.bs(177, d.overrides.flags) & 0xFFFF;
    d.sharedEdges = g.rc(178, d.sharedEdges);
    content.format.rotation = g.bd(145, content.format.rotation);
    if (d.type == d.Block) {
        content.object = g.id(HardPointer, 340, content.object);
        content.format.blockScale = g.bd(144, content.format.blockScale);
        // Towards groups the object tells that the cell has a 344; towards bits the object is
        // still unset, so the next code tells it.
        cellAttributes(g, content);
    } else if (!content.object.isNull() || g.nextCode() == 344) {
        content.object = g.id(HardPointer, 344, content.object);
    } else if (!withValue) {
        cellText(g, content.value);
    }
    overrideGroups(g, d.overrides, cellFields());
    if (withValue) {
        g.bl(92);
        g.mark(301, "CELL_VALUE");
        variantValue(g, content.value);
    }
}

void sizes(GroupIo& g, int code, std::vector<double>& list, int count) {
    g.items(list, count, [&](double& size) { size = g.bd(code, size); });
}

// Such overrides have no place in OldTable. Giving up with Damage keeps them from being dropped
// silently and the fields behind them from being read out of step.
void refuseBorders(bool overridden) {
    if (overridden)
        throw Damage("a table overrides the borders of its style");
}

/// The two forms of each override of a cell: `flag` in the word `word` of the new one says that `value` counts.
template <class Visit> void forEachOverride(CellStyle& style, Visit visit) {
    // Visits the fields by reference, so that one list serves both directions: addOverrides()
    // reads through it and styleOf() writes.
    ContentFormat& format = style.format;
    visit(Alignment, style.overrides, OwnAlignment, format.alignment);
    visit(Fill, style.overrides, OwnBackground, style.background);
    visit(TextColor, style.overrides, OwnColor, format.color);
    visit(TextStyle, style.overrides, OwnTextStyle, format.textStyle);
    visit(TextHeight, style.overrides, OwnTextHeight, format.textHeight);
    for (int edge = 0; edge < 4; ++edge) {
        // May add a border that the style didn't have, which is why addOverrides() works on a copy
        // and styleOf() clears up afterwards.
        CellBorder& border = style.border(1 << edge);
        visit(EdgeColor << edge, border.overrides, border.OwnColor, border.color);
        visit(EdgeWeight << edge, border.overrides, border.OwnWeight, border.weight);
        visit(EdgeVisibility << edge, border.overrides, border.OwnVisibility, border.invisible);
    }
}

void addOverrides(CellStyle style, OldTable::Cell& cell) {
    Overrides& old = cell.overrides;
    // The flags of the format and those of the style are tested as one word below.
    style.overrides |= style.format.overrides;
    forEachOverride(style, [&](int bit, int word, int flag, auto& value) {
        using T = std::decay_t<decltype(value)>;
        // What this style leaves open keeps the value of an earlier call, so callers go from the
        // most general style to the most particular.
        if (!(word & flag))
            return;
        old.flags |= bit;
        if constexpr (std::is_same_v<T, OdCmColor>)
            old.values[bit].value() = int64_t(value.color());
        else
            old.values[bit].value() = std::conditional_t<std::is_integral_v<T>, int64_t, T>(value);
    });
    // The old form says with a flag of its own whether the background is empty, so a filled
    // background must state a 0 to undo a wider style.
    if (style.overrides & OwnBackground) {
        old.flags |= NoFill;
        old.values[NoFill].value() = int64_t(style.background.isNone());
    }
    // Each division moves one group of edge bits down to the lowest four. The weight of the bottom
    // edge, 0x1000, divided by 0x400 gives 4, and the mask drops the bits of the other groups.
    cell.edges = (old.flags / EdgeColor | old.flags / EdgeWeight | old.flags / EdgeVisibility) & 15;
}

// The reverse of addOverrides(): a stored value, not the flag, makes a field count as overridden.
CellStyle styleOf(const Overrides& old) {
    CellStyle style;
    forEachOverride(style, [&](int bit, int& word, int flag, auto& value) {
        using T = std::decay_t<decltype(value)>;
        const auto found = old.values.find(bit);
        if (found == old.values.end())
            return;
        word |= flag;
        style.hasData = true;
        if constexpr (std::is_same_v<T, OdCmColor>)
            value = colorOfWord(uint32_t(found->second.getInt64()));
        else if constexpr (std::is_same_v<T, OdDbObjectId>)
            value = found->second.getObjectId();
        else
            value = std::is_integral_v<T> ? T(found->second.getInt32()) : T(found->second.getDouble());
    });
    // Comes after the visit, so that an empty background wins over a fill colour stored beside it.
    if (const auto noFill = old.values.find(NoFill); noFill != old.values.end() && noFill->second.getBool())
        style.background = OdCmEntityColor::kNone;
    auto& borders = style.borders;
    // The visit asked for all four borders; those that got no value go again.
    borders.erase(std::remove_if(borders.begin(), borders.end(), [](auto& one) { return !one.overrides; }),
                  borders.end());
    return style;
}

OldTable::Cell oldCell(const Table& table, const Table::Row& row, size_t column) {
    OldTable::Cell cell;
    cell.content.value.flags = Value::kEmpty;
    // The old form has no looks of rows and columns, so each cell gets theirs.
    for (const CellStyle* style : {&table.style, &table.columns[column].style, &row.style})
        addOverrides(*style, cell);
    const Table::Cell& source = row.cells[column];
    // The cell's own style comes after table, column and row and so wins: a height of 5 from the
    // table and 7 from the cell gives 7.
    addOverrides(source.style, cell);
    if (source.contents.empty())
        return cell;
    // The old form has room for one content, so any further ones are lost.
    cell.content = source.contents.front();
    cell.type = cell.content.type == CellContent::OfBlock ? cell.Block : cell.Text;
    // The format of the content comes last of all, wrapped in a style that has nothing else set.
    CellStyle ofContent;
    ofContent.format = cell.content.format;
    addOverrides(ofContent, cell);
    return cell;
}

// A content is a block by the cell's type, and otherwise a field if it has an object and a plain
// value if not.
Table::Cell newCell(const OldTable::Cell& old) {
    constexpr int kOwnRotation = 4, kOwnBlockScale = 8;
    Table::Cell cell{{old.content}, styleOf(old.overrides)};
    CellContent& content = cell.contents.front();
    content.type = old.type == old.Block     ? content.OfBlock
                   : content.object.isNull() ? content.OfValue
                                             : content.OfField;
    // The old form doesn't flag these two: a rotation counts as set unless it is 0, and the scale
    // counts for each block.
    content.format.overrides =
        (content.format.rotation != 0 ? kOwnRotation : 0) | (old.type == old.Block ? kOwnBlockScale : 0);
    content.hasFormat = content.format.overrides;
    return cell;
}

} // namespace

void oldTableBits(GroupIo& g, OldTable& d) {
    d.flags = g.bs(0, d.flags);
    d.direction = g.point(0, d.direction);
    // Columns come before rows here, while the groups have it the other way round.
    const int columns = g.bl(0, int(d.widths.size()));
    const int rows = g.bl(0, int(d.heights.size()));
    sizes(g, 0, d.widths, columns);
    sizes(g, 0, d.heights, rows);
    d.tableStyle = g.id(HardPointer, 0, d.tableStyle);
    // Multiplied in 64 bits, so that two large counts can't overflow before repeat() checks the
    // product.
    g.items(d.cells, int64_t(rows) * columns, [&](OldTable::Cell& cell) { cellBits(g, cell); });
    if (g.b(0, d.overrides.flags)) {
        d.overrides.flags = g.bl(0, d.overrides.flags);
        overrideValues(g, d.overrides, tableFields());
    }
    for (int i = 0; i < 3; ++i)
        refuseBorders(g.b(0));
}

void oldTableGroups(GroupIo& g, OldTable& d) {
    g.subclass("AcDbTable");
    // A later 280 is the title's override; only one that stands directly behind the subclass is
    // taken here. Older versions may have it too when it comes from groups.
    if (g.since(vR2010) || g.nextCode() == 280)
        g.rc(280);
    d.tableStyle = g.id(HardPointer, 342, d.tableStyle);
    // The block belongs to the record and not to OldTable. While only trying, the record is empty
    // and the id is null, but the group is still taken.
    const auto* table = g.record().as<TableData>();
    g.id(HardPointer, 343, table ? table->block : OdDbObjectId());
    d.direction = g.point(11, d.direction);
    d.flags = g.bl(90, d.flags);
    const int rows = g.bl(91, int(d.heights.size()));
    const int columns = g.bl(92, int(d.widths.size()));
    d.overrides.flags = g.bl(93, d.overrides.flags);
    for (int code : {94, 95, 96})
        refuseBorders(g.bl(code));
    overrideGroups(g, d.overrides, tableFields());
    // Towards groups nextCode() is 0, so this group is accepted but never made.
    if (g.nextCode() == 281)
        g.b(281); // says again that there is no header
    sizes(g, 141, d.heights, rows);
    sizes(g, 142, d.widths, columns);
    g.items(d.cells, int64_t(rows) * columns, [&](OldTable::Cell& cell) { cellGroups(g, cell); });
}

OldTable toOldForm(const Table& table) {
    OldTable old{table.flags, table.direction, table.tableStyle};
    for (const TableLine& column : table.columns)
        old.widths.push_back(column.size);
    for (const Table::Row& row : table.rows) {
        // The flat list finds a cell as row * width + column, which holds only if each row is
        // complete.
        if (row.cells.size() != table.columns.size())
            throw Damage("a row of a table has a wrong number of cells");
        old.heights.push_back(row.size);
        for (size_t column = 0; column < row.cells.size(); ++column)
            old.cells.push_back(oldCell(table, row, column));
    }
    const auto width = int(old.widths.size()), height = int(old.heights.size());
    for (const auto& [top, left, bottom, right] : table.merged) {
        // Checked before any cell is touched, because the loops below index the list without a
        // check.
        if (top < 0 || left < 0 || top > bottom || left > right || bottom >= height || right >= width)
            throw Damage("merged cells lie outside their table");
        for (int row = top; row <= bottom; ++row)
            for (int column = left; column <= right; ++column)
                if (std::exchange(old.cells[size_t(row * width + column)].covered, true))
                    throw Damage("merged cells overlap");
        // The top left cell stands for the range, so it is uncovered again and gets the size: a
        // range over columns 0 to 2 of one row gives 3 columns and 1 row there, with the other two
        // cells covered.
        OldTable::Cell& first = old.cells[size_t(top * width + left)];
        std::tie(first.covered, first.columns, first.rows) = std::tuple(false, right - left + 1, bottom - top + 1);
    }
    if (table.style.hasMargins)
        old.overrides = {
            HorizontalMargin | VerticalMargin,
            {{HorizontalMargin, {40, table.style.margins[1]}}, {VerticalMargin, {41, table.style.margins[0]}}}};
    return old;
}

Table toNewForm(const OldTable& old) {
    constexpr int kTitleSuppressed = 0x20;
    Table table{old.flags, old.direction, old.tableStyle};
    for (double width : old.widths)
        table.columns.push_back({{CellStyle::OfColumn}, 0, width});
    // Runs along with the rows and columns and isn't checked, so the list must hold a cell for
    // each pair of them.
    auto cell = old.cells.begin();
    for (double height : old.heights) {
        const auto number = int(table.rows.size());
        Table::Row& row = table.rows.emplace_back();
        // Row 0 gets the title's id and the rows after it the next ones, up to Data for all the
        // rest. Without a title the count starts one further on.
        const int styleId =
            std::min<int>(CellStyle::Data, CellStyle::Title + number + bool(old.flags & kTitleSuppressed));
        static_cast<TableLine&>(row) = {{CellStyle::OfRow}, styleId, height};
        for (int column = 0; column < int(old.widths.size()); ++column, ++cell) {
            row.cells.push_back(newCell(*cell));
            // Spans of 0 become 1, and those that reach too far are cut at the edge: in a table of
            // 4 rows, a span of 5 from row 2 becomes 2. This keeps the ranges within what
            // toOldForm() accepts.
            const int rows = std::clamp(cell->rows, 1, int(old.heights.size()) - number);
            const int columns = std::clamp(cell->columns, 1, int(old.widths.size()) - column);
            // Covered cells lie within the range of another, and a single cell is no range.
            if (!cell->covered && rows * int64_t(columns) > 1)
                table.merged.push_back({number, column, number + rows - 1, column + columns - 1});
        }
    }
    return table;
}

} // namespace dwg
