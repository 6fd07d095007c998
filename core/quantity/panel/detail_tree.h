#pragma once

#include "core/quantity/panel/base_tree.h"
#include "core/quantity/panel/detail_tree_model.h"

/// Shows a detail table, which must outlive it. Its selection is the table's, in both directions. Who selects the
/// heading of a group selects its rows.
class WfQuantityDetailTableTree : public WfQuantityBaseTree {
    Q_OBJECT

public:
    explicit WfQuantityDetailTableTree(WfQuantityDetailTable& table, QWidget* parent = nullptr);

    WfQuantityDetailTableTreeModel& rows() const { return *m_rows; }
    void scrollToItem(const WfQuantityDetailItem* item);
    QList<WfQuantityDetailItem*> itemsInSight() const;

signals:
    /// The user has changed the selection here, and the table has it.
    void sigSelectionMade();

protected:
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
    void drawBranches(QPainter* painter, const QRect& rect, const QModelIndex& index) const override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    void showNewRows() override;
    void syncSelectionFromTable();
    void centreOn(const QModelIndex& index);
    bool isOverFillHandle(const QPoint& point) const;
    void fillCells(const QModelIndex& source, const QModelIndex& target);

    WfQuantityDetailTable& m_table;
    WfQuantityDetailTableTreeModel* m_rows;
    bool m_isSyncing = false; ///< A selection is on its way to or from the table.
    QPersistentModelIndex m_fillSource;
    QPoint m_fillStart;
    bool m_isFilling = false; ///< The hand has gone further than it slips in a click.
};
