#pragma once

#include "core/quantity/model/cells.h"

#include <QItemSelection>
#include <QTimer>

/// What the models of the detail table and of a summary table share: a tree of rows over the visible columns of a
/// column set, and the reading and editing of their cells. The table must outlive it.
class WfQuantityBaseTreeModel : public QAbstractItemModel {
public:
    enum Role {
        kExportRole = Qt::UserRole + 1, ///< A double or a text.
        kIdRole,                        ///< Of the item or summary row; -1 for a group.
        kHighlightedRole,
    };

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return m_columns.size(); }
    bool hasChildren(const QModelIndex& parent = {}) const override { return rowCount(parent) > 0; }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    /// What the cell refuses is dropped. Views learn of a change from the table, so the answer is always false.
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;

    /// Within a column. Formulas stay formulas, and numbers keep the decimals that an editor doesn't show.
    void copyCell(const QModelIndex& source, const QModelIndex& target);

    const QList<WfQuantityColumn*>& columns() const { return m_columns; }
    WfQuantityColumnManager& columnSet() const { return m_columnSet; }
    /// Null for a group.
    WfQuantityCells* cellsAt(const QModelIndex& index) const { return rowOf(index).cells; }
    /// In column 0; invalid for what isn't shown.
    QModelIndex indexOf(const WfQuantityCells* cells) const;
    /// Also those that wait below another heading.
    virtual QItemSelection rowsOfGroups(const QItemSelection&) const { return {}; }
    /// Tells the user that there are only the rows of the shown layout.
    QString layoutNote() const;

protected:
    struct RowBaseItem {
        RowBaseItem* parent = nullptr;
        int position = 0;
        std::vector<std::unique_ptr<RowBaseItem>> children;
        WfQuantityCells* cells = nullptr;
        QStringList groupKey;                   ///< What its rows show in the grouping columns.
        mutable QHash<int, QVariant> groupSums; ///< By column, as far as they were asked for.
    };
    using Row = RowBaseItem;

    /// A subclass calls rebuild() at the end of its constructor; a change of columns or layout calls it again.
    explicit WfQuantityBaseTreeModel(WfQuantityColumnManager& columnSet);

    /// Fills the empty tree by appendRow().
    virtual void fill() = 0;
    virtual bool isEditable(const WfQuantityCells& cells, const WfQuantityColumn& column) const = 0;
    virtual void store(WfQuantityCells& cells, const WfQuantityColumn& column, const QString& formula,
                       const QVariant& value) = 0;

    void rebuild();
    WfLayoutHandle shownLayout() const { return m_layout; }
    Row& root() { return m_root; }
    const Row& rowOf(const QModelIndex& index) const;
    Row* findRow(const WfQuantityCells* cells) const { return m_rowOfCells.value(cells); }
    QModelIndex indexOfRowItem(const Row& row) const;

    /// Tells nobody: only inside fill().
    Row& appendRow(Row& parent, WfQuantityCells* cells, const QStringList& groupKey = {});
    Row& insertRowItem(Row& parent, int position, WfQuantityCells* cells, const QStringList& groupKey = {});
    /// Selection and editor go along. `position` is the one that it has afterwards.
    void moveRowItem(Row& row, Row& parent, int position);
    void removeRowItem(Row& row);
    void refreshRowItem(const Row& row);

private:
    std::unique_ptr<Row> createRow(WfQuantityCells* cells, const QStringList& groupKey);
    static Row& link(Row& parent, int position, std::unique_ptr<Row> row);
    static std::unique_ptr<Row> unlink(Row& row);
    static void renumber(Row& parent, int first);
    void forget(const Row& row);

    WfQuantityColumnManager& m_columnSet;
    QList<WfQuantityColumn*> m_columns;
    WfLayoutHandle m_layout;
    Row m_root;
    QHash<const WfQuantityCells*, Row*> m_rowOfCells;
    QTimer m_rebuildDue;
};
