#pragma once

#include "core/quantity/panel/base_tree_model.h"

class WfQuantityCollectItem;
class WfQuantityCollectTable;

/// The rows that a summary table has for the shown layout, in its order, and a last column for their buttons.
class WfQuantityCollectTableTreeModel : public WfQuantityBaseTreeModel {
    Q_OBJECT

public:
    explicit WfQuantityCollectTableTreeModel(WfQuantityCollectTable& table);

    int columnCount(const QModelIndex& = {}) const override { return columns().size() + 1; }
    QVariant data(const QModelIndex& index, int role) const override;
    /// Group fields are blue, the table's own columns green.
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    WfQuantityCollectItem* rowAt(const QModelIndex& index) const;

private:
    void fill() override;
    bool isEditable(const WfQuantityCells& cells, const WfQuantityColumn& column) const override;
    void store(WfQuantityCells& cells, const WfQuantityColumn& column, const QString& formula,
               const QVariant& value) override;

    WfQuantityCollectTable& m_table;
};
