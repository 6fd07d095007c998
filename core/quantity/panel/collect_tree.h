#pragma once

#include "core/quantity/panel/base_tree.h"
#include "core/quantity/panel/collect_tree_model.h"
#include "core/widgets/cell_click.h"

class WfQuantityCollectTableTreeDelegate;

/// Shows a summary table, which must outlive it.
class WfQuantityCollectTableTree : public WfQuantityBaseTree {
    Q_OBJECT

public:
    explicit WfQuantityCollectTableTree(WfQuantityCollectTable& table, QWidget* parent = nullptr);

    WfQuantityCollectTable& table() const { return m_table; }
    WfQuantityCollectTableTreeModel& rows() const { return m_rows; }
    /// Within its layout; the same cell stays the current one.
    void moveCurrentRow(bool up);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void showNewRows() override;
    /// The cell whose button is at the point, if any.
    QModelIndex buttonAt(const QPoint& point) const;
    void deleteRow(WfQuantityCollectItem* row);
    bool isGroupField(const QModelIndex& index) const;
    /// A cell for measured sums in a row that has none, so that one may expect to type them.
    bool isEmptySum(const QModelIndex& index) const;
    void explainSums();
    void changeGroupValues(int rowId);

    WfQuantityCollectTable& m_table;
    WfQuantityCollectTableTreeModel& m_rows;
    WfQuantityCollectTableTreeDelegate* m_delegate;
    WfCellClick m_buttonClick;
};
