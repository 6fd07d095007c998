/*
 * Reads and writes what the fields of the property panel show. When `m_item` is set, values go to
 * that item, under the key that typeStyleKey() finds for its type. When it is null, they go to
 * where new items get their defaults: a custom column's own default, or else the table's options.
 * setValue() works out a formula first and stores nothing if that fails. setItemStyleAsDefault()
 * uses a source made from the table to copy one item into the defaults.
 */
#include "core/properties/dock/property_source.h"

#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/analytics.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/options.h"

namespace {

using namespace WfItemType;

bool isFormula(const QVariant& value) {
    return value.userType() == QMetaType::QString && value.toString().startsWith('=');
}

/// One that was chosen for all of them goes before each one's own: they keep it, until they get another.
void giveToolsTheirOwnLayers(WfQuantityDetailTable& table) {
    WfOptions& options = *table.options();
    const QString common = options.value("_layernm").toString().trimmed();
    // An invalid common layer stops the loop before its first pass, so the tools keep the layers
    // they have.
    for (int type = 0; type < none && table.isValidMarkLayer(common); ++type) {
        if (exists(type))
            options.setValue(defaultLayerKey(type), common);
    }
    // If it stayed, the next call would copy it again, over the layer that setItemStyleAsDefault()
    // has stored for a single type.
    options.remove("_layernm");
}

QStringList keysOfDefaultStyle(int type) {
    switch (type) {
    // The width and label colour that an angle carries are the length tool's, and not the angle's to set.
    case angle: return {"_lncolor_", "_lntrans_", "_theight_", "_ttrans_"};
    case legend: return {"_theight_", "_ttrans_"};
    case marker: return {"_lbcolor_", "_lbwidth_"};
    case difference: return {"_lncolor_"};
    case userRow: return {};
    default: return styleKeys(type);
    }
}

} // namespace

WfPropertySource::WfPropertySource(WfQuantityDetailItem& item) : m_table(item.table()), m_item(&item) {}

const WfQuantityColumn* WfPropertySource::column(const QString& key) const {
    return m_table->columnManager()->findColumn(key);
}

QVariant WfPropertySource::value(const QString& key) const {
    if (m_item)
        return m_item->value(typeStyleKey(m_item->type(), key));
    // The text height is asked of the marks of the model, before any column or option is looked
    // at.
    if (key == "_theight_")
        return marksOf(m_table->model())->heightOfNewMarks(key);
    // A custom column holds its own default. Built-in columns and plain style keys have theirs in
    // the options.
    const WfQuantityColumn* found = column(key);
    return found && !found->isBuiltIn() ? found->defaultValue() : m_table->options()->value(key);
}

QString WfPropertySource::formulaText(const QString& key) const {
    if (m_item)
        return m_item->formula(key);
    // setDefault() keeps a formula in the options as its text, so the stored value itself tells
    // whether there is one.
    return isFormula(value(key)) ? value(key).toString() : QString();
}

bool WfPropertySource::setValue(const QString& key, const QVariant& value) const {
    QString formula;
    QVariant result = value;
    // Only number columns compute. In a text column "=2*3" is stored as it was typed.
    const bool isComputed = isFormula(value) && column(key) && column(key)->dataType() == WfQuantityColumn::kNumber;
    if (isComputed && !evaluateCellInput(m_item, value.toString(), formula, result))
        return false;
    if (m_item)
        m_item->setValueWithFormula(typeStyleKey(m_item->type(), key), formula, result);
    else
        setDefault(key, formula, result);
    return true;
}

void WfPropertySource::setDefault(const QString& key, const QString& formula, const QVariant& value) const {
    WfOptions& options = *m_table->options();
    WfQuantityColumn* found = m_table->columnManager()->findColumn(key);
    // The order matters: a custom column takes an invalid value too, while for other keys it
    // removes the option. A key that is neither a column nor an option already is dropped
    // silently. For "=2*3" in a built-in column the text is stored and not 6, since formulaText()
    // looks for the "=".
    if (found && !found->isBuiltIn())
        found->setDefaultValue(value);
    else if (!value.isValid())
        options.remove(key);
    else if (found || options.contains(key))
        options.setValue(key, formula.isEmpty() ? value : formula);
}

QString typeStyleKey(int type, const QString& key) {
    using Family = QMap<int, QString>;
    static const Family kFamilies[] = {
        {{count, "_gtflags_"}, {length, "_ltflags_"}, {area, "_atflags_"}},
        {{count, "_gtcolor_"}, {length, "_ltcolor_"}, {area, "_atcolor_"}, {angle, "_ltcolor_"}},
        {{count, "_gtvisible_"}, {length, "_ltvisible_"}, {area, "_atvisible_"}, {angle, "_ltvisible_"}},
        {{count, "_lgtrans_"},
         {length, "_lntrans_"},
         {area, "_atrans_"},
         {angle, "_lntrans_"},
         {linearDimension, "_ldtrans_"}},
        {{count, "_lgcolor_"},
         {length, "_lncolor_"},
         {area, "_acolor_"},
         {angle, "_lncolor_"},
         {marker, "_lbcolor_"},
         {difference, "_lncolor_"},
         {linearDimension, "_ldcolor_"},
         {text, "_tdcolor_"}},
    };
    // The key is looked up among the values, so the key of any type in a family will do: for an
    // area "_lncolor_" gives "_acolor_". A type that the family lacks gets its key back unchanged.
    // No key stands in two families, so the first match is the only one.
    for (const Family& family : kFamilies) {
        if (std::find(family.begin(), family.end(), key) != family.end())
            return family.value(type, key);
    }
    return key;
}

void setItemStyleAsDefault(const WfQuantityDetailItem& item) {
    const WfPropertySource defaults(*item.table());
    for (const QString& key : keysOfDefaultStyle(item.type()))
        defaults.setValue(key, item.value(key));
    // Only false is passed on. An item where it is true leaves the default as it is.
    if (const char* isAutomatic = "_autoth_"; !item.value(isAutomatic).toBool())
        defaults.setValue(isAutomatic, false);
    // This must come before the item's own layer is stored, or the common layer would overwrite
    // it.
    giveToolsTheirOwnLayers(*item.table());
    defaults.setValue(defaultLayerKey(item.type()), item.layerName());
    for (const QString& code : item.columnSet().propertyColumnCodes(false)) {
        const QVariant value = item.value(code);
        // A numeric column whose value numberOf() doesn't accept passes on an invalid QVariant,
        // which makes setDefault() clear the old default instead of keeping it.
        const bool isUsable = !item.columnSet().findColumn(code)->isNumeric() || numberOf(value);
        defaults.setValue(code, isUsable ? value : QVariant());
    }
    trackUsage("UI", "SetToDefault");
}
