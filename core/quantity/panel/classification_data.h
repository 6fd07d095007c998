#pragma once

#include "core/quantity/model/column_manager.h"
#include "core/quantity/model/model.h"

/// By what the classification panel groups a document's measurements, and what it shows of their sums. The fields are
/// the group fields of a summary table; their current values, which new items get, choose a row of it. All of it are
/// options and columns of the document, which owns this.
class WfDrawToolbarData : public QObject {
    Q_OBJECT

public:
    explicit WfDrawToolbarData(WfQuantityModel& document);

    WfQuantityModel& document() const { return m_document; }
    /// Of the summary table; without one, of the detail table.
    WfQuantityColumnManager& columns() const;

    QStringList classifyFields() const;
    QStringList showFields() const;
    /// Makes the summary table if there is none. Without classification fields nothing changes. A field that goes gives
    /// new items what it gave them before it came, or what somebody else has chosen for them since.
    void setFields(const QStringList& classifyFields, const QStringList& showFields);

    /// Of a classification field, or the sum that a shown field has in the current row. Invalid when there is none.
    QVariant currentValue(const QString& code) const;
    /// An empty value clears it.
    void setCurrentValue(const QString& code, const QVariant& value);
    /// Those in the shown layout and the current one, sorted.
    QStringList fieldValues(const QString& code) const;

signals:
    /// Any of the values may have changed.
    void sigTableDataChanged();
    /// The fields, or their columns.
    void sigFieldsChanged();

private:
    WfQuantityCollectTable* table() const { return m_document.findCollectTable(classifyFields()); }
    void store(const QStringList& classifyFields, const QStringList& showFields);
    void followTable(WfQuantityCollectTable* table);
    void followColumns();
    void renameField(const QString& oldCode, const QString& newCode);
    void dropField(const QString& code);
    void keepNewDefault(const QString& code);

    WfQuantityModel& m_document;
    bool m_isStoring = false;
};
