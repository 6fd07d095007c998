/*
 * Decides which property rows appear for detail items or for a measuring tool's defaults, in which
 * groups and order. Each builder fills its rows in its constructor, choosing style keys by item
 * type and adding the table's property columns; labels come from a fixed list or from the column.
 * For items of several types, the rows of each further type cut down those of the first, so only
 * rows they have in common remain.
 */
#include "core/properties/dock/property_rows.h"

#include "core/quantity/model/detail_table.h"

namespace {

using namespace WfItemType;

// Gives the free function below a translation context; its name must equal the one in the
// QT_TRANSLATE_NOOP entries, or their texts are not found.
struct WfPropertyTr {
    Q_DECLARE_TR_FUNCTIONS(WfPropertyTr)
};

QString propertyFieldLabel(const WfQuantityDetailTable& table, const QString& key) {
    // Keys that share a label stand in one string, separated by spaces. Equal labels matter beyond
    // display: mergeItemRows() matches rows by them.
    static constexpr std::pair<const char*, const char*> kLabels[] = {
        {"subject", QT_TRANSLATE_NOOP("WfPropertyTr", "主题：")},
        {"_layernm", QT_TRANSLATE_NOOP("WfPropertyTr", "图层：")},
        {"scalef", QT_TRANSLATE_NOOP("WfPropertyTr", "比例：")},
        {"_lncolor_ _acolor_ _gtcolor_ _ltcolor_ _atcolor_ _lbcolor_ _ldcolor_ _tdcolor_",
         QT_TRANSLATE_NOOP("WfPropertyTr", "颜色：")},
        {"_legend_", QT_TRANSLATE_NOOP("WfPropertyTr", "样式：")},
        {"_lgtrans_ _lntrans_ _atrans_ _ldtrans_", QT_TRANSLATE_NOOP("WfPropertyTr", "不透明度：")},
        {"_lgheight_", QT_TRANSLATE_NOOP("WfPropertyTr", "高度：")},
        {"_gtvisible_ _ltvisible_ _atvisible_", QT_TRANSLATE_NOOP("WfPropertyTr", "显示标记：")},
        {"_gtflags_ _ltflags_ _atflags_", QT_TRANSLATE_NOOP("WfPropertyTr", "组成：")},
        {"_lnwidth_ _lbwidth_ _ldwidth_", QT_TRANSLATE_NOOP("WfPropertyTr", "线宽：")},
        {"_lnstyle_ _ldstyle_", QT_TRANSLATE_NOOP("WfPropertyTr", "线型：")},
        {"_ltsegment_", QT_TRANSLATE_NOOP("WfPropertyTr", "分段显示：")},
        {"_theight_", QT_TRANSLATE_NOOP("WfPropertyTr", "文字高度：")},
        {"_autoth_", QT_TRANSLATE_NOOP("WfPropertyTr", "自动计算高度：")},
        {"text", QT_TRANSLATE_NOOP("WfPropertyTr", "内容：")},
    };
    for (const auto& [keys, label] : kLabels) {
        // Split, so that only whole keys match: a column with the code "color" is not mistaken for
        // "_lncolor_".
        if (QString(keys).split(' ').contains(key))
            return WfPropertyTr::tr(label);
    }
    // Other keys are looked up as columns, named by title or, if that is empty, by code. A key
    // that is neither, such as "SetToDefault" without a column of that code, gets an empty label,
    // and its editor then stands without a caption.
    const WfQuantityColumn* column = table.columnManager()->findColumn(key);
    if (!column)
        return {};
    return (column->title().isEmpty() ? column->code() : column->title()) + WfPropertyTr::tr("：");
}

// Collects rows in the order of the add() calls, which is the order on screen. Calls for one group
// must follow each other, since the panel starts a new group whenever the title changes.
class WfPropertyPanelBuilder {
public:
    explicit WfPropertyPanelBuilder(const WfQuantityDetailTable& table) : m_table(table) {}

    WfPropertyRows rows;

protected:
    void add(const QString& group, const QStringList& keys) {
        for (const QString& key : keys)
            rows.append({group, propertyFieldLabel(m_table, key), key});
    }
    void addColumns(const QString& group) { add(group, m_table.columnManager()->propertyColumnCodes(false)); }

private:
    const WfQuantityDetailTable& m_table;
};

// Rows for existing items of one type. The constructor does all the work, so callers make a
// temporary and take its rows.
class WfDetailItemPropertyBuilder : public WfPropertyPanelBuilder {
    Q_DECLARE_TR_FUNCTIONS(WfDetailItemPropertyBuilder)

public:
    WfDetailItemPropertyBuilder(const WfQuantityDetailTable& table, int type, bool withSubject)
        : WfPropertyPanelBuilder(table) {
        const QString general = tr("通用");
        // The subject is offered for a single item only; buildDetailItemRows() passes false for a
        // larger selection.
        if (withSubject)
            add(general, {"subject"});
        add(general, {"_layernm"});
        if (type != marker && type != difference && type != userRow)
            add(general, {"scalef"});
        addStyle(type);
        addColumns(tr("表格列"));
        add(tr("功能"), {"SetToDefault"});
    }

private:
    // A type without a case adds no style rows, but keeps the general, column and function rows
    // around them.
    void addStyle(int type) {
        const QString label = tr("文字标记");
        switch (type) {
        case count:
            add(tr("图形"), {"_legend_", "_lgtrans_", "_lgheight_"});
            return add(label, {"_gtvisible_", "_gtflags_", "_gtcolor_", "_theight_"});
        case length:
            add(tr("线条"), {"_lncolor_", "_lnwidth_", "_lnstyle_", "_lntrans_"});
            return add(label, {"_ltvisible_", "_ltflags_", "_ltsegment_", "_ltcolor_", "_theight_"});
        case area:
            add(tr("面"), {"_acolor_", "_atrans_"});
            return add(label, {"_atvisible_", "_atflags_", "_atcolor_", "_theight_"});
        case angle: add(tr("线条"), {"_lncolor_", "_lntrans_"}); return add(label, {"_theight_"});
        case legend: return add(label, {"_theight_"});
        case marker: return add(tr("记号笔"), {"_lbcolor_", "_lbwidth_"});
        case difference: return add(tr("差异"), {"_lncolor_"});
        // These rows hold measured quantities, not a style; no other type lists them here.
        case userRow: return add(tr("测量"), {"count", "length", "area", "radius", "angle", "elev"});
        case linearDimension:
            add(tr("线性标注"), {"_ldcolor_", "_ldwidth_", "_ldstyle_", "_ldtrans_"});
            return add(label, {"_theight_"});
        case text: return add(tr("单行文字"), {"_tdcolor_", "_theight_", "text"});
        }
    }
};

// Rows for what a tool's next item will get. They lack the visibility and composition rows that
// items have, and offer the automatic text height instead.
class WfOptionPropertyBuilder : public WfPropertyPanelBuilder {
    Q_DECLARE_TR_FUNCTIONS(WfOptionPropertyBuilder)

public:
    WfOptionPropertyBuilder(const WfQuantityDetailTable& table, int type) : WfPropertyPanelBuilder(table) {
        addStyle(type);
        // The style rows decide whether a type has defaults at all. Without them the result stays
        // empty, columns included, and the property panel then leaves selected items in place when
        // such a tool starts.
        if (rows.isEmpty())
            return;
        // Put in front afterwards, as the test above needs the style rows alone. The label is that
        // of an item's layer, but the key depends on the type.
        rows.prepend({asDefaults(tr("通用")), propertyFieldLabel(table, "_layernm"), defaultLayerKey(type)});
        addColumns(tr("表格列"));
    }

private:
    // Marks a group as defaults: "线条" becomes "线条[默认设置]".
    static QString asDefaults(const QString& group) { return group + tr("[默认设置]"); }

    void addStyle(int type) {
        const QString line = asDefaults(tr("线条"));
        const QString label = asDefaults(tr("文字标记"));
        // count, legend and userRow have no case, so they yield no rows.
        switch (type) {
        case length:
            add(line, {"_lncolor_", "_lnwidth_", "_lnstyle_", "_lntrans_"});
            return add(label, {"_ltcolor_", "_autoth_", "_theight_"});
        case area:
            add(asDefaults(tr("面")), {"_acolor_", "_atrans_"});
            return add(label, {"_atcolor_", "_autoth_", "_theight_"});
        case angle: add(line, {"_lncolor_", "_lntrans_"}); return add(label, {"_autoth_", "_theight_"});
        case marker: return add(tr("记号笔"), {"_lbcolor_", "_lbwidth_"});
        case difference: return add(tr("差异"), {"_lncolor_"});
        case linearDimension:
            add(tr("线性标注"), {"_ldcolor_", "_ldwidth_", "_ldstyle_", "_ldtrans_"});
            return add(label, {"_autoth_", "_theight_"});
        case text: return add(tr("单行文字"), {"_tdcolor_", "_autoth_", "_theight_"});
        }
    }
};

/// Rows are alike when they read alike, whatever their keys.
void mergeItemRows(WfPropertyRows& kept, const WfPropertyRows& others) {
    // A length and an area both have "颜色：" under "文字标记", so the row stays, with the key
    // "_ltcolor_" if the length came first. The length's "线条" rows go, because the area has no
    // such group.
    const auto isMissing = [&](const WfPropertyRow& row) {
        return std::none_of(others.begin(), others.end(), [&](const WfPropertyRow& other) {
            return other.group == row.group && other.label == row.label;
        });
    };
    // remove_if keeps the order of what remains, so rows of one group stay together.
    kept.erase(std::remove_if(kept.begin(), kept.end(), isMissing), kept.end());
}

} // namespace

// Needs at least one item, as first() on an empty list is not allowed; rebuild() checks this
// before the call.
WfPropertyRows buildDetailItemRows(const QList<WfQuantityDetailItem*>& items) {
    const auto rowsOf = [&](const WfQuantityDetailItem* item) {
        return WfDetailItemPropertyBuilder(*item->table(), item->type(), items.size() == 1).rows;
    };
    WfPropertyRows rows = rowsOf(items.first());
    // Holds the types already merged, starting with the first item's. Each further type is merged
    // once: for length, length, area, rows are built twice, not three times.
    std::set<int> types = {items.first()->type()};
    for (const WfQuantityDetailItem* item : items) {
        if (types.insert(item->type()).second)
            mergeItemRows(rows, rowsOf(item));
    }
    return rows;
}

// Empty for a type without defaults, which callers use as a test.
WfPropertyRows buildToolOptionRows(const WfQuantityDetailTable& table, int type) {
    return WfOptionPropertyBuilder(table, type).rows;
}
