#include "core/quantity/panel/collect_tree.h"

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/collect_row_dialog.h"
#include "core/quantity/panel/header_view.h"
#include "core/quantity/panel/tree_delegates.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_application.h"
#include "core/widgets/message_boxes.h"

#include <QMouseEvent>

WfQuantityCollectTableTree::WfQuantityCollectTableTree(WfQuantityCollectTable& table, QWidget* parent)
    : WfQuantityBaseTree(new WfQuantityCollectTableTreeModel(table), parent), m_table(table),
      m_rows(static_cast<WfQuantityCollectTableTreeModel&>(*model())),
      m_delegate(new WfQuantityCollectTableTreeDelegate(this)) {
    setObjectName("QtyCollectTable");
    setItemDelegate(m_delegate);
    setRootIsDecorated(false);
    headerView().setSectionsClickable(false);
    showNewRows();
}

void WfQuantityCollectTableTree::showNewRows() {
    QVector<int> positions;
    for (const QString& code : m_table.groupFields())
        positions << m_table.columnManager()->indexOfColumn(code);
    positions.removeAll(-1);
    headerView().setSortIndicators(positions, Qt::AscendingOrder);
    WfQuantityBaseTree::showNewRows();
}

void WfQuantityCollectTableTree::moveCurrentRow(bool up) {
    const QModelIndex current = currentIndex();
    WfQuantityCollectItem* row = m_rows.rowAt(current);
    if (!row)
        return;
    m_table.moveRow(row, m_table.rowIndex(row) + (up ? -1 : 1));
    setCurrentIndex(m_rows.indexOf(row).siblingAtColumn(current.column()));
}

QModelIndex WfQuantityCollectTableTree::buttonAt(const QPoint& point) const {
    const QModelIndex index = indexAt(point);
    const bool isOverButton = index.isValid() && index.column() == m_rows.columns().size() &&
                              m_delegate->buttonAt(point.x() - visualRect(index).left()) == 0;
    return isOverButton ? index : QModelIndex();
}

bool WfQuantityCollectTableTree::isGroupField(const QModelIndex& index) const {
    const WfQuantityColumn* column = index.isValid() ? m_rows.columns().value(index.column()) : nullptr;
    return column && m_table.groupFields().contains(column->code());
}

bool WfQuantityCollectTableTree::isEmptySum(const QModelIndex& index) const {
    const WfQuantityColumn* column = index.isValid() ? m_rows.columns().value(index.column()) : nullptr;
    const WfQuantityCollectItem* row = m_rows.rowAt(index);
    return column && row && column->isSumable() && !isGroupField(index) && !m_table.columnManager()->owns(*column) &&
           row->isManual() && !m_table.isAggregatedRow(row);
}

void WfQuantityCollectTableTree::explainSums() {
    // Later: this tree may die while the box stands.
    QTimer::singleShot(0, this, [] {
        showInformationMessage(WfQuantityCollectTableTree::tr(
            "此列汇总测量结果，不能直接填写。如需手工填写数量，请在测量结果表格中新增行。"));
    });
}

void WfQuantityCollectTableTree::keyPressEvent(QKeyEvent* event) {
    const QString text = event->text();
    if (!text.isEmpty() && text.front().isPrint() && isEmptySum(currentIndex()))
        explainSums();
    else
        WfQuantityBaseTree::keyPressEvent(event);
}

void WfQuantityCollectTableTree::mouseMoveEvent(QMouseEvent* event) {
    viewport()->setCursor(buttonAt(event->pos()).isValid() ? Qt::PointingHandCursor : Qt::ArrowCursor);
    WfQuantityBaseTree::mouseMoveEvent(event);
}

void WfQuantityCollectTableTree::mousePressEvent(QMouseEvent* event) {
    m_buttonClick.begin(event->button() == Qt::LeftButton ? buttonAt(event->pos()) : QModelIndex());
    WfQuantityBaseTree::mousePressEvent(event);
}

void WfQuantityCollectTableTree::mouseReleaseEvent(QMouseEvent* event) {
    WfQuantityBaseTree::mouseReleaseEvent(event);
    if (const QModelIndex button = buttonAt(event->pos()); m_buttonClick.endsIn(button))
        deleteRow(m_rows.rowAt(button));
}

void WfQuantityCollectTableTree::deleteRow(WfQuantityCollectItem* row) {
    if (!m_table.isAggregatedRow(row)) {
        m_table.removeRow(row);
        return;
    }
    // Later: this tree may die while the box stands.
    QTimer::singleShot(0, this, [] {
        showInformationMessage(
            WfQuantityCollectTableTree::tr("该行由图形明细聚合生成，无法直接删除，可删除对应图形明细后，再删除。"));
    });
}

void WfQuantityCollectTableTree::mouseDoubleClickEvent(QMouseEvent* event) {
    // The first click may have put another row under the hand.
    if (buttonAt(event->pos()).isValid())
        return;
    const QModelIndex index = indexAt(event->pos());
    if (isEmptySum(index))
        return explainSums();
    if (!isGroupField(index)) {
        WfQuantityBaseTree::mouseDoubleClickEvent(event);
        return;
    }
    const int id = m_rows.rowAt(index)->id();
    QTimer::singleShot(0, this, [this, id] { guarded([&] { changeGroupValues(id); }); });
}

void WfQuantityCollectTableTree::changeGroupValues(int rowId) {
    const QPointer<WfQuantityCollectTableTree> alive = this;
    const WfQuantityCollectItem* shown = m_table.rowById(rowId);
    if (!shown)
        return;
    WfAddQuantityCollectRowDialog dialog(m_table);
    dialog.setWindowTitle(tr("修改分类条件"));
    dialog.setValues(shown->groupValues());
    if (dialog.exec() != QDialog::Accepted || !alive)
        return;
    // Regrouping may have removed it meanwhile.
    WfQuantityCollectItem* row = m_table.rowById(rowId);
    if (row && row->isManual() && !m_table.isAggregatedRow(row))
        row->setGroupValues(dialog.values());
    else
        m_table.addManualRow(dialog.values(), m_table.model()->currentLayout());
}
