#include "core/quantity/panel/column_list_widget.h"

#include "core/widgets/dpi_adaptation.h"

#include <QApplication>
#include <QHeaderView>
#include <QPainter>
#include <QScopedValueRollback>
#include <QTableWidget>
#include <QVBoxLayout>

void Check_Delegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
    constexpr int kGap = 3;
    QStyledItemDelegate::initStyleOption(option, index);
    const QStyle* style = option->widget ? option->widget->style() : QApplication::style();
    const int width = style->subElementRect(QStyle::SE_ItemViewItemCheckIndicator, option, option->widget).width();
    option->rect.setRect(option->rect.center().x() - width / 2 - kGap, option->rect.top(), width + kGap,
                         option->rect.height());
    option->state &= ~QStyle::State_HasFocus;
}

void Check_Delegate::paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const {
    // The base class paints its narrow strip only.
    QStyleOptionViewItem cell = option;
    cell.state &= ~QStyle::State_HasFocus;
    const QStyle* style = option.widget ? option.widget->style() : QApplication::style();
    style->drawPrimitive(QStyle::PE_PanelItemViewItem, &cell, painter, option.widget);
    QStyledItemDelegate::paint(painter, option, index);
}

WfQuantityColumnListWidget::WfQuantityColumnListWidget(QWidget* parent)
    : QFrame(parent), m_table(new QTableWidget(0, 3)) {
    m_table->setHorizontalHeaderLabels({tr("序号"), tr("列显示名称"), tr("显示")});
    m_table->verticalHeader()->hide();
    m_table->setItemDelegateForColumn(kCheck, new Check_Delegate(m_table));
    m_table->setSelectionBehavior(QAbstractItemView::SelectRows);
    m_table->setSelectionMode(QAbstractItemView::SingleSelection);
    m_table->horizontalHeader()->setSectionResizeMode(kTitle, QHeaderView::Stretch);
    const double letter = m_table->fontMetrics().horizontalAdvance('X') * dpiScale(this);
    for (const Part part : {kNumber, kCheck})
        m_table->setColumnWidth(part, std::max(int(letter * 5), m_table->horizontalHeader()->sectionSizeHint(part)));

    connect(m_table, &QTableWidget::currentCellChanged, this,
            [this](int row, int column) { emit currentCellChanged(row, column); });
    connect(m_table, &QTableWidget::cellChanged, this, [this](int row, int column) {
        if (!m_isUpdating && column == kCheck)
            emit cellChanged(row, column);
    });
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_table);
}

int WfQuantityColumnListWidget::rowCount() const {
    return m_table->rowCount();
}

void WfQuantityColumnListWidget::clear() {
    m_table->setRowCount(0);
}

void WfQuantityColumnListWidget::addRow(const QString& code, const QString& title, bool isChecked) {
    const QScopedValueRollback updating(m_isUpdating, true);
    const int row = rowCount();
    m_table->insertRow(row);
    for (const Part part : {kNumber, kTitle, kCheck}) {
        auto* cell = new QTableWidgetItem;
        cell->setFlags(cell->flags() & ~Qt::ItemIsEditable);
        cell->setTextAlignment(Qt::AlignCenter);
        m_table->setItem(row, part, cell);
    }
    m_table->item(row, kNumber)->setText(QString::number(row + 1));
    setColumn(row, code, title);
    setChecked(row, isChecked);
}

void WfQuantityColumnListWidget::removeRow(int row) {
    const int column = m_table->currentColumn();
    m_table->removeRow(row);
    if (rowCount() > 0)
        m_table->setCurrentCell(std::min(row, rowCount() - 1), std::max(column, 0));
}

bool WfQuantityColumnListWidget::moveRow(bool up) {
    const int row = currentRow(), partner = up ? row - 1 : row + 1;
    if (row < 0 || partner < 0 || partner >= rowCount())
        return false;
    const QScopedValueRollback updating(m_isUpdating, true);
    const QString code = columnCode(row), title = m_table->item(row, kTitle)->text();
    const bool wasChecked = isChecked(row);
    setColumn(row, columnCode(partner), m_table->item(partner, kTitle)->text());
    setChecked(row, isChecked(partner));
    setColumn(partner, code, title);
    setChecked(partner, wasChecked);
    m_table->setCurrentCell(partner, m_table->currentColumn());
    return true;
}

int WfQuantityColumnListWidget::currentRow() const {
    return m_table->currentRow();
}

QString WfQuantityColumnListWidget::columnCode(int row) const {
    const QTableWidgetItem* cell = m_table->item(row, kNumber);
    return cell ? cell->data(Qt::UserRole).toString() : QString();
}

void WfQuantityColumnListWidget::setColumn(int row, const QString& code, const QString& title) {
    const QScopedValueRollback updating(m_isUpdating, true);
    m_table->item(row, kNumber)->setData(Qt::UserRole, code);
    m_table->item(row, kTitle)->setText(title);
}

bool WfQuantityColumnListWidget::isChecked(int row) const {
    return m_table->item(row, kCheck)->checkState() == Qt::Checked;
}

void WfQuantityColumnListWidget::setChecked(int row, bool isChecked) {
    const QScopedValueRollback updating(m_isUpdating, true);
    m_table->item(row, kCheck)->setCheckState(isChecked ? Qt::Checked : Qt::Unchecked);
}

QStringList WfQuantityColumnListWidget::columnCodes() const {
    QStringList codes;
    for (int row = 0; row < rowCount(); ++row)
        codes << columnCode(row);
    return codes;
}

QStringList WfQuantityColumnListWidget::checkedColumns() const {
    QStringList codes;
    for (int row = 0; row < rowCount(); ++row)
        if (isChecked(row))
            codes << columnCode(row);
    return codes;
}

void WfQuantityColumnListWidget::setPartVisible(Part part, bool visible) {
    m_table->setColumnHidden(part, !visible);
}
