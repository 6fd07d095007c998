#pragma once

#include "core/quantity/panel/base_tree_model.h"

#include <QTimer>

class WfQuantityDetailItem;
class WfQuantityDetailTable;

/// The items of the shown layout, under group rows that sum them up. Rows come and go at once; changes show on the next
/// turn of the event loop, which is when items find their groups. During a reload the model is empty.
class WfQuantityDetailTableTreeModel : public WfQuantityBaseTreeModel {
public:
    explicit WfQuantityDetailTableTreeModel(WfQuantityDetailTable& table);

    QVariant data(const QModelIndex& index, int role) const override;
    /// Null for a group.
    WfQuantityDetailItem* itemAt(const QModelIndex& index) const;
    QItemSelection rowsWhere(const std::function<bool(const WfQuantityCells& item)>& isWanted) const;
    QItemSelection rowsOfGroups(const QItemSelection& headings) const override;

    /// It is kept in the document.
    void setGrouping(const QVector<int>& positions, Qt::SortOrder order);
    /// Of those grouping columns that are visible.
    QVector<int> groupPositions() const;
    Qt::SortOrder groupOrder() const { return m_order; }
    /// While somebody types in the table, no row runs away to another group. New ones find theirs.
    void setHeld(bool held);
    /// Leads each changed item to its group.
    void regroup();

private:
    void fill() override;
    bool isEditable(const WfQuantityCells& cells, const WfQuantityColumn& column) const override;
    void store(WfQuantityCells& cells, const WfQuantityColumn& column, const QString& formula,
               const QVariant& value) override;

    QVariant groupData(const Row& group, int position, int mode) const;
    QStringList groupKey(const WfQuantityCells& item) const;
    bool comesBefore(const QStringList& key, const QStringList& other) const;
    /// Makes it when there is none.
    Row& groupOf(const QStringList& key);
    void refreshOrDrop(Row& group);
    void addItemRow(WfQuantityDetailItem* item);
    void removeItemRow(WfQuantityDetailItem* item);
    void noteChange(WfQuantityDetailItem* item);
    bool isMisplaced(const WfQuantityCells* item) const;
    void moveToGroup(Row& row);
    void regroupItems(const QSet<const WfQuantityCells*>& items);
    void showChanges();

    WfQuantityDetailTable& m_table;
    QList<const WfQuantityColumn*> m_groupColumns;
    Qt::SortOrder m_order = Qt::AscendingOrder;
    QSet<const WfQuantityCells*> m_changed;  ///< Since the last turn.
    QSet<const WfQuantityCells*> m_unsorted; ///< Changed since they were led to their groups.
    QSet<const WfQuantityCells*> m_new;      ///< Of m_changed.
    QTimer m_changesDue;
    bool m_isHeld = false;
};
