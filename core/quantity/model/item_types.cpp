/*
 * Answers questions about an item type from one constant table with a row per type. The queries by
 * code go through rowOf(), a linear search, and accept codes without a row. typeOfSubject() goes
 * the other way, from a name to a code, through a hash that is built from the same rows at its
 * first call.
 */
#include "core/quantity/model/item_types.h"

#include "core/services/appearance.h"

#include <QHash>
#include <QStringList>

namespace {

struct TypeRow {
    int type;
    const char* subject;
    const char* layerKey;
    const WfItemType::Label* label;
    const char* styleKeys;
};

constexpr WfItemType::Label kCountLabel{"_gtvisible_", "_gtflags_", "count"},
    kLengthLabel{"_ltvisible_", "_ltflags_", "length"}, kAreaLabel{"_atvisible_", "_atflags_", "area"};

// Rows are found by their code, not by position, since the codes skip 3. `none` has no row, so
// exists() is false for it.
constexpr TypeRow kTypeRows[] = {
    {WfItemType::count, QT_TRANSLATE_NOOP("WfTableTr", "个数"), "DefaultLayerCount", &kCountLabel,
     "_legend_ _lgcolor_ _lgheight_ _lgtrans_ _gtvisible_ _gtflags_ _gtcolor_"},
    {WfItemType::length, QT_TRANSLATE_NOOP("WfTableTr", "长度"), "DefaultLayerLine", &kLengthLabel,
     "_lncolor_ _lnwidth_ _lntrans_ _lnstyle_ _ltvisible_ _ltflags_ _ltcolor_ _ltsegment_"},
    {WfItemType::area, QT_TRANSLATE_NOOP("WfTableTr", "面积"), "DefaultLayerArea", &kAreaLabel,
     "_acolor_ _atrans_ _atvisible_ _atflags_ _atcolor_"},
    {WfItemType::angle, QT_TRANSLATE_NOOP("WfTableTr", "角度"), "DefaultLayerAngle", nullptr,
     "_lncolor_ _lnwidth_ _lntrans_ _ltcolor_"},
    {WfItemType::legend, QT_TRANSLATE_NOOP("WfTableTr", "图例"), "DefaultLayerCount", nullptr, "_lgheight_"},
    {WfItemType::marker, QT_TRANSLATE_NOOP("WfTableTr", "记号笔"), "DefaultLayerCustomDim", nullptr,
     "_lbcolor_ _lbwidth_"},
    {WfItemType::difference, QT_TRANSLATE_NOOP("WfTableTr", "差异"), "DefaultLayerDiff", nullptr, ""},
    {WfItemType::userRow, QT_TRANSLATE_NOOP("WfTableTr", "自定义行"), "DefaultLayerUserCustom", nullptr, ""},
    {WfItemType::linearDimension, QT_TRANSLATE_NOOP("WfTableTr", "线性标注"), "DefaultLayerLinearDim", nullptr,
     "_ldcolor_ _ldwidth_ _ldstyle_ _ldtrans_"},
    {WfItemType::text, QT_TRANSLATE_NOOP("WfTableTr", "单行文字"), "DefaultLayerTextDim", nullptr, "_tdcolor_"},
};

const TypeRow* rowOf(int type) {
    const auto found =
        std::find_if(std::begin(kTypeRows), std::end(kTypeRows), [&](auto& row) { return row.type == type; });
    return found == std::end(kTypeRows) ? nullptr : found;
}

} // namespace

bool WfItemType::exists(int type) {
    return rowOf(type);
}

QString WfItemType::subject(int type) {
    return exists(type) ? WfTableTr::tr(rowOf(type)->subject) : QString();
}

// Not derived from the table: a new type that is measured with a scale has to be added here, too.
bool WfItemType::isScaled(int type) {
    return type == length || type == area || type == linearDimension;
}

int WfItemType::typeOfSubject(const QString& subject) {
    static const QHash<QString, int> types = [] {
        QHash<QString, int> all;
        for (const TypeRow& row : kTypeRows) {
            // Goes in as it is although the lookup is in lower case, which works because these
            // Chinese names have no case. A source text with capitals would not be found by this
            // key.
            all.insert(row.subject, row.type);
            all.insert(englishText("WfTableTr", row.subject).toLower(), row.type);
        }
        return all;
    }();
    return types.value(subject.toLower(), none);
}

QString WfItemType::defaultLayerKey(int type) {
    return exists(type) ? rowOf(type)->layerKey : "";
}

// SkipEmptyParts lets an empty key text add nothing instead of one empty key. The last two keys
// follow for every code, even an unknown one: `text` gives "_tdcolor_", "_theight_" and
// "_ttrans_".
QStringList WfItemType::styleKeys(int type) {
    return QString(exists(type) ? rowOf(type)->styleKeys : "").split(' ', Qt::SkipEmptyParts) << "_theight_"
                                                                                              << "_ttrans_";
}

const WfItemType::Label* WfItemType::label(int type) {
    return exists(type) ? rowOf(type)->label : nullptr;
}
