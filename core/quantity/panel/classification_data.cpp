#include "core/quantity/panel/classification_data.h"

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"

#include <QScopedValueRollback>

using Data = WfDrawToolbarData;

namespace {

constexpr char kClassifyFields[] = "ClassifyFields", kShowFields[] = "ShowFields",
               kValuesBefore[] = "ValuesBeforeClassify";

/// The fields whose current value is an option of the document.
bool isOption(const QString& code) {
    return code == "category" || code == "thick" || code == "_layernm";
}

/// A thickness may be a formula.
QVariant computed(const QVariant& value) {
    QString formula;
    QVariant number;
    const bool isFormula =
        value.toString().startsWith('=') && evaluateCellInput(nullptr, value.toString(), formula, number);
    return isFormula ? number : value;
}

} // namespace

Data::WfDrawToolbarData(WfQuantityModel& document) : QObject(&document), m_document(document) {
    connect(&document, &WfQuantityModel::sigLayoutChanged, this, &Data::sigTableDataChanged);
    connect(document.options(), &WfOptions::sigOptionChanged, this, [this](const QString& key) {
        if (!isOption(key))
            return;
        keepNewDefault(key);
        emit sigTableDataChanged();
    });
    connect(&document, &WfQuantityModel::sigCollectTableAdded, this, &Data::followTable);
    connect(&document, &WfQuantityModel::sigCollectTableRemoved, this, [this](const WfQuantityCollectTable* removed) {
        if (removed->groupFields() == classifyFields())
            store({"category"}, {});
    });
    for (int index = 0; index < document.collectTableCount(); ++index)
        followTable(document.collectTable(index));
    followColumns();
}

void Data::followTable(WfQuantityCollectTable* table) {
    const auto announce = [this, table] {
        if (table->groupFields() == classifyFields())
            emit sigTableDataChanged();
    };
    using Table = WfQuantityCollectTable;
    connect(table, &Table::sigCollectItemAdded, this, announce);
    connect(table, &Table::sigCollectItemRemoved, this, announce);
    connect(table, &Table::sigCollectItemChanged, this, announce);
    // Shown fields may be the table's own columns.
    using Set = WfQuantityColumnManager;
    connect(table->columnManager(), &Set::sigColumnCodeChanged, this,
            [this, table](const WfQuantityColumn* column, const QString& oldCode, const QString& newCode) {
                if (table->columnManager()->owns(*column) && table->groupFields() == classifyFields())
                    renameField(oldCode, newCode);
            });
    connect(table->columnManager(), &Set::sigColumnRemoved, this, [this, table](const WfQuantityColumn* column) {
        if (table->columnManager()->owns(*column) && table->groupFields() == classifyFields())
            dropField(column->code());
    });
}

void Data::followColumns() {
    const WfQuantityDetailTable* detail = m_document.detailTable();
    using Set = WfQuantityColumnManager;
    connect(detail->columnManager(), &Set::sigColumnCodeChanged, this,
            [this](const WfQuantityColumn*, const QString& oldCode, const QString& newCode) {
                renameField(oldCode, newCode);
            });
    connect(detail->columnManager(), &Set::sigColumnRemoved, this,
            [this](const WfQuantityColumn* column) { dropField(column->code()); });
    connect(detail->columnManager(), &Set::sigColumnChanged, this, &Data::sigTableDataChanged);
    connect(detail->columnManager(), &Set::sigColumnDefaultValueChanged, this,
            [this](const WfQuantityColumn* column) { keepNewDefault(column->code()); });
    connect(detail, &WfQuantityDetailTable::sigReload, this, [this](bool begin) {
        if (!begin)
            emit sigFieldsChanged();
    });
}

void Data::renameField(const QString& oldCode, const QString& newCode) {
    WfOptions& options = *m_document.options();
    for (const char* key : {kClassifyFields, kShowFields}) {
        QStringList fields = options.value(key).toStringList();
        std::replace(fields.begin(), fields.end(), oldCode, newCode);
        options.setValue(key, fields);
    }
    QVariantMap before = options.value(kValuesBefore).toMap();
    if (const QVariant value = before.take(oldCode); value.isValid())
        before.insert(newCode, value);
    options.setValue(kValuesBefore, before);
    emit sigFieldsChanged();
}

void Data::dropField(const QString& code) {
    QStringList classify = classifyFields(), show = showFields();
    show.removeAll(code);
    if (classify.removeAll(code) && classify.isEmpty())
        classify << "category";
    store(classify, show);
}

/// The panel's own values go with their field.
void Data::keepNewDefault(const QString& code) {
    if (m_isStoring || m_document.detailTable()->isReloading() || !classifyFields().contains(code))
        return;
    WfOptions& options = *m_document.options();
    QVariantMap before = options.value(kValuesBefore).toMap();
    before.remove(code);
    if (const QVariant value = currentValue(code); !isEmptyValue(value))
        before.insert(code, value);
    options.setValue(kValuesBefore, before);
}

void Data::store(const QStringList& classifyFields, const QStringList& showFields) {
    WfOptions& options = *m_document.options();
    const QStringList old = this->classifyFields();
    QVariantMap before = options.value(kValuesBefore).toMap();
    for (const QString& code : old)
        if (!classifyFields.contains(code))
            setCurrentValue(code, before.take(code));
    options.setValue(kClassifyFields, classifyFields);
    options.setValue(kShowFields, showFields);
    for (const QString& code : classifyFields)
        if (const QVariant value = currentValue(code); !old.contains(code) && !isEmptyValue(value))
            before.insert(code, value);
    options.setValue(kValuesBefore, before);
    emit sigFieldsChanged();
}

QStringList Data::classifyFields() const {
    return m_document.options()->value(kClassifyFields).toStringList();
}

QStringList Data::showFields() const {
    return m_document.options()->value(kShowFields).toStringList();
}

WfQuantityColumnManager& Data::columns() const {
    return table() ? *table()->columnManager() : *m_document.detailTable()->columnManager();
}

void Data::setFields(const QStringList& classifyFields, const QStringList& showFields) {
    if (classifyFields.isEmpty())
        return;
    if (!m_document.findCollectTable(classifyFields))
        m_document.addCollectTable()->setGroupFields(classifyFields);
    store(classifyFields, showFields);
}

QVariant Data::currentValue(const QString& code) const {
    if (isOption(code))
        return m_document.options()->value(code);
    if (classifyFields().contains(code)) {
        const WfQuantityColumn* column = m_document.detailTable()->columnManager()->findColumn(code);
        return column && !column->isBuiltIn() ? column->defaultValues().value({}) : QVariant();
    }
    if (!table() || !showFields().contains(code))
        return {};
    QVariantList key;
    for (const QString& field : classifyFields())
        key << computed(currentValue(field));
    const WfQuantityCollectItem* row = table()->findRow(key, m_document.currentLayout());
    return row ? row->value(code) : QVariant();
}

void Data::setCurrentValue(const QString& code, const QVariant& value) {
    const QScopedValueRollback storing(m_isStoring, true);
    if (isOption(code)) {
        if (isEmptyValue(value))
            m_document.options()->remove(code);
        else
            m_document.options()->setValue(code, value);
        return;
    }
    WfQuantityColumn* column = m_document.detailTable()->columnManager()->findColumn(code);
    if (column && !column->isBuiltIn() && classifyFields().contains(code))
        column->setDefaultValue(value);
}

QStringList Data::fieldValues(const QString& code) const {
    QStringList values{currentValue(code).toString()};
    const WfQuantityColumn* column = table() ? table()->columnManager()->findColumn(code) : nullptr;
    if (column)
        for (const WfQuantityCollectItem* row : table()->rows(m_document.currentLayout()))
            values << row->cellValue(*column).toString();
    values.sort();
    values.removeDuplicates();
    values.removeAll({});
    return values;
}
