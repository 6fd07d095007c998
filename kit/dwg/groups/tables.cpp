/*
 * Goes through tables group by group in the order in which they are stored, with one description
 * for both directions: a field is handed to `g`, and what comes back is assigned to it. Sections
 * in brackets nest from columns and rows over cells down to single contents. Calls without a field
 * pass over values that the records don't keep. The list at the end ties the functions to class
 * names and versions.
 */
#include "kit/dwg/groups/table_p.h"

namespace dwg {
namespace {

void customData(GroupIo& g) {
    g.bl(91);
    g.mark(301, "CUSTOMDATA");
    bracket(g, "DATAMAP", [&] {
        g.repeat(g.bl(90), [&] {
            g.text(300);
            g.mark(301, "DATAMAP_VALUE");
            variantValue(g);
        });
    });
}

void contentGeometry(GroupIo& g) {
    g.point(10);
    g.point(11);
    for (int code : {43, 44, 45, 46})
        g.bd(code);
    g.bl(95);
}

void cellContent(GroupIo& g, CellContent& d) {
    g.mark(302, "CONTENT");
    bracket(g, "CELLCONTENT", [&] {
        d.type = g.bl(90, d.type);
        // The type decides what follows: a value, a reference to a field or block, or nothing. So
        // it has to be assigned before this test.
        if (d.type == d.OfValue) {
            g.mark(300, "VALUE");
            variantValue(g, d.value);
        } else if (d.type == d.OfField || d.type == d.OfBlock) {
            d.object = g.id(HardPointer, 340, d.object);
        }
        int index = 0;
        g.list(91, d.attributes, [&](CellContent::Attribute& attribute) {
            attribute.definition = g.id(SoftPointer, 330, attribute.definition);
            attribute.text = g.text(301, attribute.text);
            // Numbers the attributes from 1; the number that comes back is dropped.
            g.bl(92, ++index);
        });
    });
    bracket(g, "FORMATTEDCELLCONTENT", [&] {
        if ((d.hasFormat = g.bs(170, d.hasFormat)))
            contentFormat(g, d.format);
    });
}

/// A cell, a row and a column have the same three parts.
void tablePart(GroupIo& g, const QByteArray& kind, CellStyle& style, const GroupIo::Part& data,
               const GroupIo::Part& layout) {
    // With the kind "CELL" the sections are LINKEDTABLEDATACELL, FORMATTEDTABLEDATACELL and
    // TABLECELL, and the mark inside the second is CELLTABLEFORMAT.
    bracket(g, "LINKEDTABLEDATA" + kind, data);
    bracket(g, "FORMATTEDTABLEDATA" + kind, [&] {
        g.mark(300, kind + "TABLEFORMAT");
        cellStyle(g, style);
    });
    bracket(g, "TABLE" + kind, layout);
}

void cellGeometry(GroupIo& g) {
    if (!g.bl(91))
        return;
    g.bl(91);
    g.bd(40);
    g.bd(41);
    g.id(SoftPointer, 330);
    // Here 92 says whether one geometry follows; tableGeometry() has a count in 94 instead and
    // repeats it.
    if (g.bl(92))
        contentGeometry(g);
}

void cell(GroupIo& g, Table::Cell& d) {
    const auto data = [&] {
        g.bl(90);
        g.text(300);
        customData(g);
        if (g.bl(92)) { // linked to a source of data
            g.id(HardPointer, 340);
            for (int code : {93, 94, 96})
                g.bl(code);
        }
        g.list(95, d.contents, [&](CellContent& content) { cellContent(g, content); });
    };
    g.mark(300, "CELL");
    tablePart(g, "CELL", d.style, data, [&] {
        g.bl(90);
        cellGeometry(g);
    });
}

void tableLine(GroupIo& g, const char* kind, TableLine& d, const GroupIo::Part& start) {
    const auto data = [&] {
        // Puts what differs ahead of the custom data: a text for a column, the cells for a row.
        start();
        customData(g);
    };
    tablePart(g, kind, d.style, data, [&] {
        d.styleId = g.bl(90, d.styleId);
        d.size = g.bd(40, d.size);
    });
}

OdDbObjectIdArray fieldsOf(const Table& table) {
    OdDbObjectIdArray fields;
    for (const Table::Row& row : table.rows)
        for (const Table::Cell& one : row.cells)
            for (const CellContent& content : one.contents)
                if (content.type == content.OfField)
                    fields.push_back(content.object);
    return fields;
}

void tableContent(GroupIo& g, Table& d) {
    g.subclass("AcDbLinkedData");
    g.text(1);
    g.text(300);
    g.subclass("AcDbLinkedTableData");
    g.list(90, d.columns, [&](TableLine& column) {
        g.mark(300, "COLUMN");
        tableLine(g, "COLUMN", column, [&] { g.text(300); });
    });
    g.list(91, d.rows, [&](Table::Row& row) {
        g.mark(301, "ROW");
        tableLine(g, "ROW", row, [&] { g.list(90, row.cells, [&](Table::Cell& one) { cell(g, one); }); });
    });
    // Gathered from the cells, so the rows must have been gone through before. The ids that come
    // back from the list aren't stored, as the cells hold their own references.
    OdDbObjectIdArray fields = fieldsOf(d);
    g.list(92, fields, [&](OdDbObjectId field) { g.id(HardOwner, 360, field); });
    g.subclass("AcDbFormattedTableData");
    g.mark(300, "TABLEFORMAT");
    cellStyle(g, d.style);
    g.list(90, d.merged, [&](Table::Range& range) {
        // Braces evaluate their elements from left to right, which keeps the groups in the order
        // 91 to 94.
        range = {g.bl(91, range.top), g.bl(92, range.left), g.bl(93, range.bottom), g.bl(94, range.right)};
    });
    g.subclass("AcDbTableContent");
    d.tableStyle = g.id(HardPointer, 340, d.tableStyle);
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

/// A long table may be broken into parts that stand side by side.
void tableParts(GroupIo& g, const Table& d) {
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
    g.repeat(g.bl(90, 1), [&] {
        g.point(10);
        g.bl(91);
        // The cast comes before the subtraction: 5 rows give 4, and a table without rows gives -1
        // instead of a huge unsigned number. The rows must be known by now, so tableContent() goes
        // first.
        g.bl(92, int(d.rows.size()) - 1);
    });
}

void newTable(GroupIo& g, Table& d) {
    g.rc(280);
    g.id(SoftPointer, 330);
    g.bl(90);
    g.since(vR2013) ? void(g.bl(0)) : void(g.b(0, true));
    tableContent(g, d);
    d.flags = g.bs(90, d.flags);
    d.direction = g.point(11, d.direction);
    tableParts(g, d);
}

void oldTable(GroupIo& g, OldTable& d) {
    g.inTwoSteps([&] { oldTableBits(g, d); }, [&] { oldTableGroups(g, d); });
}

void newTableWithOldGroups(GroupIo& g, Table& d) {
    OldTable old;
    // The third function joins the two steps: towards groups, the table is turned into the old
    // form; the other way, the table is made from what the groups left in `old`.
    g.inTwoSteps([&] { newTable(g, d); }, [&] { oldTableGroups(g, old); },
                 [&](bool towardsGroups) { towardsGroups ? void(old = toOldForm(d)) : void(d = toNewForm(old)); });
}

// From 2010 on ACAD_TABLE has two entries: the one for groups takes the detour over the old form,
// the one for values doesn't.
constexpr Description kClasses[] = {
    {"TABLEGEOMETRY", tableGeometry},
    {"TABLECONTENT", withScratch<tableContent, Table>},
    {"ACAD_TABLE", withScratch<oldTable, OldTable>, Description::Groups, vR13, vR2007},
    {"ACAD_TABLE", withScratch<newTableWithOldGroups, Table>, Description::Groups, vR2010},
    {"ACAD_TABLE", withScratch<newTable, Table>, Description::Values, vR2010},
};

} // namespace

OdSpan<const Description> tableClasses() {
    return kClasses;
}

} // namespace dwg
