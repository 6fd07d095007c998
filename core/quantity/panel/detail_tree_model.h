#pragma once

#include "core/quantity/panel/base_tree_model.h"

#include <QTimer>

class WfQuantityDetailItem;
class WfQuantityDetailTable;

/// The items of the shown layout, under group rows that sum them up. Rows come and go at once; changes, and with them
/// the move to another group, show on the next turn of the event loop. During a reload it is empty.
class WfQuantityDetailTableTreeModel : public WfQuantityBaseTreeModel {
public:
    explicit WfQuantityDetailTableTreeModel(WfQuantityDetailTable& table);

    QVariant data(const QModelIndex& index, int role) const override;
    /// Null for a group.
    WfQuantityDetailItem* itemAt(const QModelIndex& index) const;

    /// The columns are kept in the document.
    void setGrouping(const QVector<int>& positions, Qt::SortOrder order);
    /// Of those grouping columns that are visible.
    QVector<int> groupPositions() const;
    Qt::SortOrder groupOrder() const { return m_order; }

private:
    void fill() override;
    bool isEditable(const WfQuantityCells& cells, const WfQuantityColumn& column) const override;
    void store(WfQuantityCells& cells, const WfQuantityColumn& column, const QString& formula,
               const QVariant& value) override;

    QVariant groupData(const Row& group, int position, int mode) const;
    QString groupKey(const WfQuantityCells& item) const;
    bool comesBefore(const QString& key, const QString& other) const;
    /// Makes it when there is none.
    Row& groupOf(const QString& key);
    void refreshOrDrop(Row& group);
    void addItemRow(WfQuantityDetailItem* item);
    void removeItemRow(WfQuantityDetailItem* item);
    void noteChange(WfQuantityDetailItem* item);
    void showChanges();

    WfQuantityDetailTable& m_table;
    QList<const WfQuantityColumn*> m_groupColumns;
    Qt::SortOrder m_order = Qt::AscendingOrder;
    QSet<const WfQuantityCells*> m_changed;
    QTimer m_changesDue;
};
