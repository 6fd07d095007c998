/*
 * Writes one worksheet as XML, with its column widths, row heights, merged areas and texts. The
 * constructor measures the grid, fits() compares it with the largest worksheet, and write() first
 * assigns cells to the slots of the grid and then goes through these row by row. Merged areas are
 * collected during the layout but written after the rows, where the format expects them.
 */
#include "core/spreadsheet/sheet_xml.h"

#include "core/spreadsheet/cell_text.h"

namespace {

// There is no digit for zero, hence the - 1: column 25 is "Z", 26 gives 26 / 26 - 1 = 0 and so
// "AA", and 701 is "ZZ".
QString columnName(int column) {
    const QString last(QChar('A' + column % 26));
    return column < 26 ? last : columnName(column / 26 - 1) + last;
}

QByteArray cellName(int row, int column) {
    return (columnName(column) + QString::number(row + 1)).toLatin1();
}

/// The cells of a sheet as a full grid, since a merged area shows the borders of all that it covers.
class SheetXml {
public:
    // Rows and columns count from 0, and spans must be at least 1: the slots are indexed without a
    // check against the size found here.
    SheetXml(const WfTextSheet& sheet, int style) : m_sheet(sheet), m_style(style) {
        for (const WfTextSheet::Cell& cell : sheet.cells) {
            m_rows = std::max(m_rows, cell.row + cell.rowSpan);
            m_columns = std::max(m_columns, cell.column + cell.columnSpan);
        }
    }

    // To be asked before write(), which allocates a slot for each place in the grid, used or not.
    bool fits() const { return m_rows <= 1'048'576 && m_columns <= 16'384; }

    QByteArray write(const QString& mainNamespace) {
        layOutCells();
        m_xml = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n<worksheet xmlns=\"" +
                mainNamespace.toHtmlEscaped().toUtf8() + "\">";
        writeColumns();
        m_xml += "<sheetData>";
        for (int row = 0; row < m_rows; ++row)
            writeRow(row);
        m_xml += "</sheetData>";
        if (!m_merges.isEmpty())
            m_xml += "<mergeCells count=\"" + QByteArray::number(m_merges.size()) + "\">" + m_merges.join() +
                     "</mergeCells>";
        return m_xml + "</worksheet>";
    }

private:
    enum Slot { kNothing = -2, kCovered = -1 }; // from 0 on: a cell that starts there

    int& slotAt(int row, int column) { return m_slots[size_t(row) * size_t(m_columns) + size_t(column)]; }

    void layOutCells() {
        m_slots.assign(size_t(m_rows) * size_t(m_columns), kNothing);
        for (size_t i = 0; i < m_sheet.cells.size(); ++i) {
            const WfTextSheet::Cell& cell = m_sheet.cells[i];
            // An area that meets a slot already in use isn't merged, but its cell still gets its
            // own slot below.
            if (cell.rowSpan * cell.columnSpan > 1 && isFree(cell))
                merge(cell);
            // Comes after merge(), which marks the first slot as covered, too. Of two cells that
            // start at the same place, the later one stays.
            slotAt(cell.row, cell.column) = int(i);
        }
    }

    /// Merged areas that overlap would spoil the workbook.
    bool isFree(const WfTextSheet::Cell& cell) {
        for (int row = cell.row; row < cell.row + cell.rowSpan; ++row) {
            for (int column = cell.column; column < cell.column + cell.columnSpan; ++column) {
                if (slotAt(row, column) != kNothing)
                    return false;
            }
        }
        return true;
    }

    void merge(const WfTextSheet::Cell& cell) {
        const int lastRow = cell.row + cell.rowSpan - 1, lastColumn = cell.column + cell.columnSpan - 1;
        // The slots of a row lie side by side, so one fill covers its part of the area. The end is
        // taken from the last slot's address, as the slot behind it may not exist.
        for (int row = cell.row; row <= lastRow; ++row)
            std::fill(&slotAt(row, cell.column), &slotAt(row, lastColumn) + 1, int(kCovered));
        m_merges << "<mergeCell ref=\"" + cellName(cell.row, cell.column) + ':' + cellName(lastRow, lastColumn) +
                        "\"/>";
    }

    void writeColumns() {
        QByteArray columns;
        // A width of zero or less leaves the column at the default. The format counts columns from
        // 1.
        for (size_t i = 0; i < m_sheet.columnWidths.size(); ++i) {
            const QByteArray number = QByteArray::number(qulonglong(i + 1));
            if (const double width = m_sheet.columnWidths[i]; width > 0)
                columns += "<col min=\"" + number + "\" max=\"" + number + "\" width=\"" + QByteArray::number(width) +
                           "\" customWidth=\"1\"/>";
        }
        if (!columns.isEmpty())
            m_xml += "<cols>" + columns + "</cols>";
    }

    void writeRow(int row) {
        m_xml += "<row r=\"" + QByteArray::number(row + 1) + '"';
        // The list of heights may be shorter than the grid; further rows keep the default height.
        if (const double height = size_t(row) < m_sheet.rowHeights.size() ? m_sheet.rowHeights[size_t(row)] : 0;
            height > 0)
            m_xml += " ht=\"" + QByteArray::number(height) + "\" customHeight=\"1\"";
        m_xml += '>';
        // Covered slots are written as empty cells, because they carry the style with the borders.
        // Slots with nothing in them are left out.
        for (int column = 0; column < m_columns; ++column) {
            if (const int slot = slotAt(row, column); slot != kNothing)
                writeCell(row, column, slot == kCovered ? QString() : m_sheet.cells[size_t(slot)].text);
        }
        m_xml += "</row>";
    }

    void writeCell(int row, int column, const QString& text) {
        m_xml += "<c r=\"" + cellName(row, column) + '"';
        if (m_style > 0)
            m_xml += " s=\"" + QByteArray::number(m_style) + '"';
        // The text stands in the cell itself, so no table of shared strings is needed. Without the
        // space attribute, blanks at its ends could get lost.
        if (text.isEmpty())
            m_xml += "/>";
        else
            m_xml += " t=\"inlineStr\"><is><t xml:space=\"preserve\">" + cellTextXml(text) + "</t></is></c>";
    }

    // Held by reference, so the sheet must outlive this object.
    const WfTextSheet& m_sheet;
    int m_style;
    int m_rows = 0, m_columns = 0;
    std::vector<int> m_slots;
    QByteArrayList m_merges;
    QByteArray m_xml;
};

} // namespace

// Answers nothing when the sheet is too large. A style of 0 or less writes no style attribute,
// which means the workbook's default format.
std::optional<QByteArray> sheetXml(const WfTextSheet& sheet, int style, const QString& mainNamespace) {
    SheetXml xml(sheet, style);
    return xml.fits() ? std::optional(xml.write(mainNamespace)) : std::nullopt;
}
