#pragma once

#include "core/quantity/model/cells.h"

#include <QTimer>

class WfQuantityDetailItem;

/// A row of a summary table: the items of one layout that agree in the group fields. It keeps their sums as of the last
/// regrouping, and no pointer to them.
class WfQuantityCollectItem : public WfQuantityCells {
public:
    /// Use WfQuantityCollectTable::createRow().
    WfQuantityCollectItem(WfQuantityCollectTable& table, int id) : m_table(table), m_id(id) {}

    int id() const { return m_id; }
    WfQuantityCollectTable* table() const { return &m_table; }
    const WfQuantityColumnManager& columnSet() const override;
    WfLayoutHandle layoutHandle() const { return m_layout; }
    /// Only before it is added.
    void setLayoutHandle(WfLayoutHandle layout);
    QVariantList groupValues() const;
    void setGroupValues(const QVariantList& values);
    /// Made by hand, and so kept without items.
    bool isManual() const { return m_manual; }
    void setManual(bool manual);
    /// Regrouping can't make it again: the user has made it, or filled in some cell.
    bool isUsersWork() const { return m_manual || !m_values.isEmpty() || !m_formulas.isEmpty(); }

    QVariant value(const QString& code) const;
    /// Takes group fields, and the table's own columns of texts and numbers.
    void setValue(const QString& code, const QVariant& value) { setValueWithFormula(code, {}, value); }
    void setValueWithFormula(const QString& code, const QString& formula, const QVariant& value);
    bool isEditableColumn(const WfQuantityColumn* column) const;

private:
    friend class WfQuantityCollectTable;
    QVariant plainValue(const WfQuantityColumn& column) const override;

    WfQuantityCollectTable& m_table;
    int m_id;
    WfLayoutHandle m_layout = 0;
    bool m_manual = false, m_inTable = false;
    QVariantMap m_collected; ///< Of the detail table's columns, the group fields included.
};

/// Sums up the detail table by group fields, for each layout. It regroups shortly after a change.
class WfQuantityCollectTable : public QObject {
    Q_OBJECT

public:
    explicit WfQuantityCollectTable(WfQuantityModel& model);
    ~WfQuantityCollectTable() override;

    WfQuantityModel* model() const { return &m_model; }
    WfQuantityColumnManager* columnManager() const { return m_columns.get(); }
    const QString& name() const { return m_name; }
    void setName(const QString& name);
    /// Codes of the detail table's columns. Without any there are no rows.
    const QStringList& groupFields() const { return m_groupFields; }
    void setGroupFields(const QStringList& codes);

    void recompute();
    bool isReloading() const { return m_isReloading; }
    /// Only when a regrouping is due: before saving and exporting.
    void recomputeIfPending();

    std::unique_ptr<WfQuantityCollectItem> createRow();
    WfQuantityCollectItem* addRow(std::unique_ptr<WfQuantityCollectItem> row);
    WfQuantityCollectItem* addManualRow(const QVariantList& groupValues, WfLayoutHandle layout);
    void removeRow(WfQuantityCollectItem* row);
    void moveRow(WfQuantityCollectItem* row, int index);
    QList<WfQuantityCollectItem*> rows(WfLayoutHandle layout) const { return m_rows.value(layout); }
    /// Of all layouts.
    QList<WfQuantityCollectItem*> allRows() const;
    int rowCount(WfLayoutHandle layout) const { return rows(layout).size(); }
    WfQuantityCollectItem* row(int index, WfLayoutHandle layout) const { return rows(layout).value(index); }
    int rowIndex(WfQuantityCollectItem* row) const { return row ? rows(row->layoutHandle()).indexOf(row) : -1; }
    WfQuantityCollectItem* rowById(int id) const;
    /// Numbers agree to 12 digits, measured ones to 9, and other values when they show alike.
    WfQuantityCollectItem* findRow(const QVariantList& groupValues, WfLayoutHandle layout) const;
    /// Some item belongs to it.
    bool isAggregatedRow(const WfQuantityCollectItem* row) const;

signals:
    /// Around a regrouping that changes many rows. Views skip the signals in between, and rebuild at the end.
    void sigReload(bool begin);
    void sigCollectItemAdded(WfQuantityCollectItem* row);
    void sigCollectItemRemoved(WfQuantityCollectItem* row, int index);
    void sigCollectItemChanged(WfQuantityCollectItem* row);
    void sigCollectItemMoved(WfQuantityCollectItem* row);
    void sigTableGroupFieldsChanged();

private:
    friend class WfQuantityCollectItem;
    friend class WfQuantityFile;
    using Items = std::vector<const WfQuantityDetailItem*>;

    void followDetailTable();
    void scheduleRegrouping();
    std::vector<const WfQuantityColumn*> groupColumns() const;
    /// True when a value changed.
    bool collect(WfQuantityCollectItem& row, const Items& items) const;
    void showGroupFields();
    void setReloading(bool isReloading);

    WfQuantityModel& m_model;
    std::unique_ptr<WfQuantityColumnManager> m_columns;
    QString m_name;
    QStringList m_groupFields;
    QMap<WfLayoutHandle, QList<WfQuantityCollectItem*>> m_rows;
    int m_nextId = 1;
    bool m_isReloading = false;
    QTimer m_regrouping;
};
