#include "core/quantity/panel/collect_tree_model.h"

#include "core/quantity/model/collect_table.h"

#include <QBrush>

using Model = WfQuantityCollectTableTreeModel;
using Table = WfQuantityCollectTable;

Model::WfQuantityCollectTableTreeModel(Table& table) : WfQuantityBaseTreeModel(*table.columnManager()), m_table(table) {
    connect(&table, &Table::sigCollectItemAdded, this, [this](WfQuantityCollectItem* item) {
        if (item->layoutHandle() == shownLayout() && !findRow(item) && !m_table.isReloading())
            insertRowItem(root(), m_table.rowIndex(item), item);
    });
    connect(&table, &Table::sigCollectItemRemoved, this, [this](WfQuantityCollectItem* item) {
        if (Row* row = findRow(item))
            removeRowItem(*row);
    });
    connect(&table, &Table::sigCollectItemChanged, this, [this](WfQuantityCollectItem* item) {
        if (const Row* row = findRow(item))
            refreshRowItem(*row);
    });
    connect(&table, &Table::sigCollectItemMoved, this, [this](WfQuantityCollectItem* item) {
        if (Row* row = findRow(item))
            moveRowItem(*row, root(), m_table.rowIndex(item));
    });
    connect(&table, &Table::sigTableGroupFieldsChanged, this, &Model::rebuild);
    connect(&table, &Table::sigReload, this, &Model::rebuild);
    rebuild();
}

WfQuantityCollectItem* Model::rowAt(const QModelIndex& index) const {
    return static_cast<WfQuantityCollectItem*>(cellsAt(index));
}

QVariant Model::data(const QModelIndex& index, int role) const {
    if (role == kIdRole && index.isValid())
        return rowAt(index)->id();
    return WfQuantityBaseTreeModel::data(index, role);
}

QVariant Model::headerData(int section, Qt::Orientation orientation, int role) const {
    if (role == Qt::DisplayRole && section == columns().size())
        return WfQuantityCollectTableTreeModel::tr("操作");
    if (const WfQuantityColumn* column = columns().value(section); column && role == Qt::ForegroundRole) {
        if (m_table.groupFields().contains(column->code()))
            return QBrush(Qt::blue);
        if (columnSet().owns(*column))
            return QBrush(Qt::darkGreen);
    }
    return WfQuantityBaseTreeModel::headerData(section, orientation, role);
}

void Model::fill() {
    if (m_table.isReloading())
        return;
    for (WfQuantityCollectItem* item : m_table.rows(shownLayout()))
        appendRow(root(), item);
}

bool Model::isEditable(const WfQuantityCells& cells, const WfQuantityColumn& column) const {
    return static_cast<const WfQuantityCollectItem&>(cells).isEditableColumn(&column);
}

void Model::store(WfQuantityCells& cells, const WfQuantityColumn& column, const QString& formula,
                  const QVariant& value) {
    static_cast<WfQuantityCollectItem&>(cells).setValueWithFormula(column.code(), formula, value);
}
