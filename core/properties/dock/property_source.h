#pragma once

#include <QVariant>

#include <vector>

class WfQuantityColumn;
class WfQuantityDetailItem;
class WfQuantityDetailTable;

/// Where the fields of the property panel read and write: in one item, or in the defaults for a table's next item.
/// Made for one reload or edit and never kept, since the item may be deleted at any time.
class WfPropertySource {
public:
    explicit WfPropertySource(WfQuantityDetailItem& item);
    explicit WfPropertySource(WfQuantityDetailTable& table) : m_table(&table) {}

    /// Null for the defaults.
    WfQuantityDetailItem* item() const { return m_item; }
    WfQuantityDetailTable& table() const { return *m_table; }

    /// By a column's code or a style key; an item translates the latter with typeStyleKey(). A default is what the next
    /// item would get now.
    QVariant value(const QString& key) const;
    /// With its "="; empty when the value has none.
    QString formulaText(const QString& key) const;
    /// False, and nothing is written, for a formula that gives no number.
    bool setValue(const QString& key, const QVariant& value) const;

private:
    const WfQuantityColumn* column(const QString& key) const;
    void setDefault(const QString& key, const QString& formula, const QVariant& value) const;

    WfQuantityDetailTable* m_table;
    WfQuantityDetailItem* m_item = nullptr;
};

using WfPropertySources = std::vector<WfPropertySource>;

/// The key under which items of `type` keep what `key` means for another type: a line's colour is an area's fill.
QString typeStyleKey(int type, const QString& key);

/// Gives the next items of its type the item's style, layer and values.
void setItemStyleAsDefault(const WfQuantityDetailItem& item);
