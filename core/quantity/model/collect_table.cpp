#include "core/quantity/model/collect_table.h"

#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"

namespace {

using Column = WfQuantityColumn;
using Key = QPair<WfLayoutHandle, QStringList>;

constexpr int kRegroupingDelayMs = 50;
constexpr int kManyRows = 100;

/// Numbers go by themselves, but for what computing leaves behind their last digits; all else by what the table shows.
QString keyPart(const Column& column, QVariant value) {
    const std::optional<double> number = column.isNumeric() ? numberOf(value) : std::nullopt;
    if (number)
        value = *number;
    const QString shown = column.format(value, kDisplayValue).toString().trimmed();
    if (!number || shown.isEmpty())
        return shown;
    // Coordinates far from the origin have few decimals, so equal radii differ by where they were measured.
    const int digits = column.role() >= Column::kCount ? 9 : 12;
    return QString::number(*number + 0.0, 'g', digits); // The sum takes the sign from a zero.
}

template <class ValueAt> Key keyOf(WfLayoutHandle layout, const std::vector<const Column*>& columns, ValueAt valueAt) {
    Key key{layout, {}};
    for (size_t index = 0; index < columns.size(); ++index)
        key.second << keyPart(*columns[index], valueAt(index));
    return key;
}

template <class Row> Key keyOf(const Row& row, const std::vector<const Column*>& columns) {
    return keyOf(row.layoutHandle(), columns, [&](size_t index) { return row.cellValue(*columns[index]); });
}

/// Two ways to compute a number may part in its last digits.
bool isNearlySame(const QVariant& a, const QVariant& b) {
    if (!isNumber(a) || !isNumber(b) || isSameValue(a, b))
        return isSameValue(a, b);
    const double first = a.toDouble(), second = b.toDouble();
    return std::abs(first - second) <= 1e-9 * std::min(std::abs(first), std::abs(second));
}

QVariant collectedValue(const Column& column, const std::vector<const WfQuantityDetailItem*>& items) {
    if (column.isSumable() && column.isNumeric()) {
        WfCellSum sum;
        for (const WfQuantityDetailItem* item : items)
            sum.add(item->cellValue(column));
        return sum.value();
    }
    const QVariant first = items.empty() ? QVariant() : items.front()->cellValue(column);
    const auto agrees = [&](const WfQuantityDetailItem* item) { return isNearlySame(item->cellValue(column), first); };
    return !isEmptyValue(first) && std::all_of(items.begin(), items.end(), agrees) ? first : QVariant();
}

} // namespace

const WfQuantityColumnManager& WfQuantityCollectItem::columnSet() const {
    return *m_table.columnManager();
}

void WfQuantityCollectItem::setLayoutHandle(WfLayoutHandle layout) {
    if (!m_inTable)
        m_layout = layout;
}

QVariantList WfQuantityCollectItem::groupValues() const {
    QVariantList values;
    for (const QString& code : m_table.groupFields())
        values << m_collected.value(code);
    return values;
}

void WfQuantityCollectItem::setGroupValues(const QVariantList& values) {
    for (int index = 0; index < values.size(); ++index)
        setValue(m_table.groupFields().value(index), values[index]);
}

void WfQuantityCollectItem::setManual(bool manual) {
    if (std::exchange(m_manual, manual) != manual && m_inTable)
        m_table.model()->markChanged();
}

QVariant WfQuantityCollectItem::plainValue(const Column& column) const {
    return columnSet().owns(column) ? m_values.value(column.code(), column.defaultValue())
                                    : m_collected.value(column.code());
}

QVariant WfQuantityCollectItem::value(const QString& code) const {
    const Column* column = columnSet().findColumn(code);
    return column ? cellValue(*column) : QVariant();
}

bool WfQuantityCollectItem::isEditableColumn(const Column* column) const {
    return column && columnSet().owns(*column) && column->dataType() != Column::kExpression;
}

void WfQuantityCollectItem::setValueWithFormula(const QString& code, const QString& formula, const QVariant& value) {
    const Column* column = columnSet().findColumn(code);
    if (column && m_table.groupFields().contains(code)) {
        const std::optional<double> number = column->isNumeric() ? numberOf(value) : std::nullopt;
        const QVariant typed = number ? QVariant(*number) : value;
        if (isSameValue(typed, m_collected.value(code)))
            return;
        m_collected.insert(code, typed);
        m_table.scheduleRegrouping();
    } else if (!isEditableColumn(column) || !store(*column, formula, value, {})) {
        return;
    }
    if (!m_inTable)
        return;
    m_table.model()->markChanged();
    emit m_table.sigCollectItemChanged(this);
}

WfQuantityCollectTable::WfQuantityCollectTable(WfQuantityModel& model)
    : m_model(model), m_columns(std::make_unique<WfQuantityColumnManager>(*this)) {
    m_regrouping.setSingleShot(true);
    m_regrouping.setInterval(kRegroupingDelayMs);
    connect(&m_regrouping, &QTimer::timeout, this, &WfQuantityCollectTable::recompute);
    followDetailTable();

    connect(columnManager(), &WfQuantityColumnManager::sigColumnAboutToBeRenamed, this,
            [this](Column* column, const QString& code) {
                std::replace(m_groupFields.begin(), m_groupFields.end(), column->code(), code);
                for (WfQuantityCollectItem* row : allRows()) {
                    row->renameColumn(*column, code);
                    if (row->m_collected.contains(column->code()))
                        row->m_collected.insert(code, row->m_collected.take(column->code()));
                }
            });
    connect(columnManager(), &WfQuantityColumnManager::sigColumnRemoved, this, [this](Column* column) {
        for (WfQuantityCollectItem* row : allRows()) {
            row->dropColumn(column->code());
            row->m_collected.remove(column->code());
        }
        if (QStringList fields = m_groupFields; fields.removeAll(column->code()))
            setGroupFields(fields.isEmpty() ? QStringList{"subject"} : fields);
    });
}

WfQuantityCollectTable::~WfQuantityCollectTable() {
    qDeleteAll(allRows());
}

void WfQuantityCollectTable::followDetailTable() {
    const WfQuantityDetailTable* detail = m_model.detailTable();
    const auto regroupOn = [this](auto* sender, auto signal) {
        connect(sender, signal, this, &WfQuantityCollectTable::scheduleRegrouping);
    };
    regroupOn(detail, &WfQuantityDetailTable::sigDetailItemAdded);
    regroupOn(detail, &WfQuantityDetailTable::sigDetailItemRemoved);
    regroupOn(detail, &WfQuantityDetailTable::sigDetailItemChanged);
    regroupOn(detail->columnManager(), &WfQuantityColumnManager::sigColumnAdded);
    regroupOn(detail->columnManager(), &WfQuantityColumnManager::sigColumnRemoved);
    regroupOn(detail->columnManager(), &WfQuantityColumnManager::sigColumnChanged);
    connect(detail, &WfQuantityDetailTable::sigReload, this, [this](bool begin) {
        if (!begin)
            recompute();
    });
}

void WfQuantityCollectTable::scheduleRegrouping() {
    if (!m_regrouping.isActive())
        m_regrouping.start();
}

void WfQuantityCollectTable::setName(const QString& name) {
    if (std::exchange(m_name, name) == name)
        return;
    m_model.markChanged();
    emit m_model.sigCollectTableNameChanged(this);
}

void WfQuantityCollectTable::showGroupFields() {
    for (const QString& code : qAsConst(m_groupFields))
        m_columns->setColumnVisible(code, true);
    m_columns->setColumnOrder(m_groupFields);
    m_columns->setRowGroupColumns(m_groupFields);
}

void WfQuantityCollectTable::setGroupFields(const QStringList& codes) {
    QStringList fields;
    for (const QString& code : codes)
        if (m_columns->isDetailColumn(code) && !fields.contains(code))
            fields << code;
    if (fields == m_groupFields)
        return;
    m_groupFields = fields;
    showGroupFields();
    m_model.markChanged();
    emit sigTableGroupFieldsChanged();
    if (!m_model.detailTable()->isReloading())
        recompute();
}

QList<WfQuantityCollectItem*> WfQuantityCollectTable::allRows() const {
    QList<WfQuantityCollectItem*> all;
    for (const auto& ofLayout : m_rows)
        all << ofLayout;
    return all;
}

std::vector<const Column*> WfQuantityCollectTable::groupColumns() const {
    std::vector<const Column*> columns;
    for (const QString& code : m_groupFields)
        if (const Column* column = m_columns->findColumn(code))
            columns.push_back(column);
    return columns;
}

bool WfQuantityCollectTable::collect(WfQuantityCollectItem& row, const Items& items) const {
    bool changed = false;
    for (const Column* column : m_columns->columns()) {
        const bool isGroupField = m_groupFields.contains(column->code());
        if (m_columns->owns(*column) || (isGroupField && items.empty()))
            continue;
        const QVariant value = isGroupField ? items.front()->cellValue(*column) : collectedValue(*column, items);
        if (isSameValue(value, row.m_collected.value(column->code())))
            continue;
        row.m_collected.insert(column->code(), value);
        changed = true;
    }
    return changed;
}

void WfQuantityCollectTable::recompute() {
    const std::vector<const Column*> columns = groupColumns();
    QHash<Key, Items> groups;
    std::vector<Key> order;
    for (const WfQuantityDetailItem* item : columns.empty() ? WfQuantityItemList() : m_model.detailTable()->items()) {
        const Key key = keyOf(*item, columns);
        Items& items = groups[key];
        if (items.empty())
            order.push_back(key);
        items.push_back(item);
    }

    // What was typed stays with its group, and goes first where fewer group fields make two rows one.
    QList<WfQuantityCollectItem*> formerRows = allRows();
    std::stable_partition(formerRows.begin(), formerRows.end(), [](const auto* row) { return row->isUsersWork(); });
    std::vector<std::pair<WfQuantityCollectItem*, Items>> rows;
    for (WfQuantityCollectItem* row : formerRows)
        rows.emplace_back(row, groups.take(keyOf(*row, columns)));
    const auto isEmpty = [](const auto& row) { return row.second.empty(); };
    const auto emptyCount = std::count_if(rows.begin(), rows.end(), isEmpty);
    setReloading(groups.size() + emptyCount > kManyRows);

    for (const auto& [row, items] : rows) {
        if (items.empty() && !row->isUsersWork())
            removeRow(row);
        else if (collect(*row, items))
            emit sigCollectItemChanged(row);
    }
    for (const Key& key : order) {
        if (!groups.contains(key))
            continue;
        std::unique_ptr<WfQuantityCollectItem> row = createRow();
        row->m_layout = key.first;
        collect(*row, groups.value(key));
        addRow(std::move(row));
    }
    setReloading(false);
    m_regrouping.stop();
}

void WfQuantityCollectTable::setReloading(bool isReloading) {
    if (std::exchange(m_isReloading, isReloading) != isReloading)
        emit sigReload(isReloading);
}

void WfQuantityCollectTable::recomputeIfPending() {
    if (m_regrouping.isActive())
        recompute();
}

std::unique_ptr<WfQuantityCollectItem> WfQuantityCollectTable::createRow() {
    return std::make_unique<WfQuantityCollectItem>(*this, m_nextId++);
}

WfQuantityCollectItem* WfQuantityCollectTable::addRow(std::unique_ptr<WfQuantityCollectItem> owned) {
    WfQuantityCollectItem* row = owned.release();
    row->m_inTable = true;
    m_rows[row->m_layout] << row;
    m_model.markChanged();
    scheduleRegrouping();
    emit sigCollectItemAdded(row);
    return row;
}

WfQuantityCollectItem* WfQuantityCollectTable::addManualRow(const QVariantList& groupValues, WfLayoutHandle layout) {
    std::unique_ptr<WfQuantityCollectItem> row = createRow();
    row->setLayoutHandle(layout);
    row->setGroupValues(groupValues);
    row->setManual(true);
    return addRow(std::move(row));
}

void WfQuantityCollectTable::removeRow(WfQuantityCollectItem* row) {
    const int index = rowIndex(row);
    if (index < 0)
        return;
    const std::unique_ptr<WfQuantityCollectItem> owned(m_rows[row->m_layout].takeAt(index));
    row->m_inTable = false;
    m_model.markChanged();
    scheduleRegrouping();
    emit sigCollectItemRemoved(row, index);
}

void WfQuantityCollectTable::moveRow(WfQuantityCollectItem* row, int index) {
    const int from = rowIndex(row);
    if (from < 0 || index < 0 || index >= rowCount(row->m_layout) || index == from)
        return;
    m_rows[row->m_layout].move(from, index);
    m_model.markChanged();
    emit sigCollectItemMoved(row);
}

WfQuantityCollectItem* WfQuantityCollectTable::rowById(int id) const {
    for (WfQuantityCollectItem* row : allRows())
        if (row->id() == id)
            return row;
    return nullptr;
}

WfQuantityCollectItem* WfQuantityCollectTable::findRow(const QVariantList& groupValues, WfLayoutHandle layout) const {
    const std::vector<const Column*> columns = groupColumns();
    const Key wanted = keyOf(layout, columns, [&](size_t index) { return groupValues.value(int(index)); });
    for (WfQuantityCollectItem* row : rows(layout))
        if (keyOf(*row, columns) == wanted)
            return row;
    return nullptr;
}

bool WfQuantityCollectTable::isAggregatedRow(const WfQuantityCollectItem* row) const {
    const std::vector<const Column*> columns = groupColumns();
    const Key key = keyOf(*row, columns);
    const WfQuantityItemList& items = m_model.detailTable()->items();
    return std::any_of(items.begin(), items.end(),
                       [&](const WfQuantityDetailItem* item) { return keyOf(*item, columns) == key; });
}
