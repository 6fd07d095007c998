#include "core/quantity/panel/quantity_workbook.h"

#include "core/quantity/model/model.h"
#include "core/quantity/panel/base_tree_model.h"
#include "core/services/product.h"
#include "core/spreadsheet/workbook.h"

namespace {

using Rows = WfQuantityBaseTreeModel;

constexpr Qt::Edges kAllEdges = Qt::LeftEdge | Qt::RightEdge | Qt::TopEdge | Qt::BottomEdge;
constexpr double kValueColumnWidth = 14, kLinkColumnWidth = 12;

QString numberFormat(const WfQuantityColumn& column) {
    if (!column.isNumeric())
        return "@";
    return column.decimals() > 0 ? "0." + QString(column.decimals(), '0') : "0";
}

class SheetWriter {
public:
    SheetWriter(const Rows& rows, WfWorkbook& book, bool withLinks)
        : m_rows(rows), m_book(book), m_withLinks(withLinks), m_linkColumn(rows.columns().size()),
          m_plain(book.addStyle({kAllEdges, {}, {}})), m_heading(book.addStyle({kAllEdges, Qt::AlignHCenter, {}})),
          m_link(book.addLinkStyle({kAllEdges, Qt::AlignHCenter, {}})) {
        for (const WfQuantityColumn* column : rows.columns())
            m_columnStyles << book.addStyle({kAllEdges, {}, numberFormat(*column)});
    }

    void writeTitle(const QString& drawing) {
        m_book.mergeCells({0, m_row, m_linkColumn + 1, 1}, m_plain);
        const QString note = m_rows.layoutNote().isEmpty() ? QString() : " (" + m_rows.layoutNote() + ')';
        m_book.writeText(m_row++, 0, WfTableTr::tr("本表格对应图纸：") + drawing + note, m_plain);
    }

    void writeHeader() {
        for (int position = 0; position < m_linkColumn; ++position) {
            const WfQuantityColumn& column = *m_rows.columns()[position];
            const QString unit = column.unit().isEmpty() ? QString() : '(' + column.unit() + ')';
            m_book.writeText(m_row, position, column.headerText() + unit, m_heading);
            m_book.setColumnWidth(position, kValueColumnWidth);
        }
        if (m_withLinks) {
            m_book.writeText(m_row, m_linkColumn, WfTableTr::tr("翎索"), m_heading);
            m_book.setColumnWidth(m_linkColumn, kLinkColumnWidth);
        }
        ++m_row;
    }

    void writeRows(const QModelIndex& parent = {}) {
        const int first = m_row;
        for (int row = 0; row < m_rows.rowCount(parent); ++row) {
            const QModelIndex index = m_rows.index(row, 0, parent);
            for (int position = 0; position < m_linkColumn; ++position)
                writeCell(m_rows.index(row, position, parent));
            if (m_withLinks)
                writeLink(index);
            ++m_row;
            if (index.isValid() && m_rows.hasChildren(index))
                writeRows(index);
        }
        if (parent.isValid())
            m_book.groupRows(first, m_row - 1);
    }

private:
    void writeCell(const QModelIndex& index) {
        const int position = index.column();
        const WfWorkbook::Style style = m_columnStyles[position];
        const QVariant value = index.data(Rows::kExportRole);
        if (!isNumber(value)) {
            m_book.writeText(m_row, position, value.toString(), style);
            return;
        }
        const WfQuantityCells* cells = m_rows.cellsAt(index);
        const QString typed = cells ? cells->formula(m_rows.columns()[position]->code()) : QString();
        if (const QString formula = typed.isEmpty() ? typed : spreadsheetFormula(typed); !formula.isEmpty())
            m_book.writeFormula(m_row, position, formula, value.toDouble(), style);
        else
            m_book.writeNumber(m_row, position, value.toDouble(), style);
    }

    void writeLink(const QModelIndex& index) {
        if (!m_rows.cellsAt(index)) {
            m_book.writeText(m_row, m_linkColumn, {}, m_plain);
            return;
        }
        const QString id = index.data(Rows::kIdRole).toString();
        const QString link = QString("%1://check/?cbid=%2").arg(Product::linkScheme, id);
        m_book.writeLink(m_row, m_linkColumn, link, WfTableTr::tr("反查ID：") + id, m_link);
    }

    const Rows& m_rows;
    WfWorkbook& m_book;
    bool m_withLinks;
    int m_linkColumn;
    WfWorkbook::Style m_plain, m_heading, m_link;
    QVector<WfWorkbook::Style> m_columnStyles;
    int m_row = 0;
};

} // namespace

bool writeQuantityWorkbook(const Rows& rows, const QString& path, const std::optional<QString>& linkedDrawing,
                           QString* error) {
    WfWorkbook book(rows.columnSet().model()->currentLayoutName());
    SheetWriter writer(rows, book, linkedDrawing.has_value());
    if (linkedDrawing)
        writer.writeTitle(*linkedDrawing);
    writer.writeHeader();
    writer.writeRows();
    return book.save(path, error);
}
