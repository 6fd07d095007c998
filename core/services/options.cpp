/*
 * Keeps option values by key, in one shared record for the user and in further records for
 * documents. A table gives the keys their type, default and scope; a key of application scope
 * leads to the shared record whichever object is asked, the others stay with that object. setValue
 * and readSettings pass values through typedValue, which converts or refuses them. A change in the
 * shared record starts a timer that ends in writeSettings, and destroyInstance writes out what
 * still waits for it. Documents travel as JSON through toJson, fromJson and replaceWith.
 */
#include "core/services/options.h"

#include "core/services/settings.h"
#include "kit/ge/tolerance.h"

#include <QColor>
#include <QCoreApplication>
#include <QScopedValueRollback>

#include <cmath>

namespace {

constexpr char kSettingsGroup[] = "Options/opts";
constexpr int kSaveDelayMs = 2000;
constexpr double kPointTolerance = 0.001;

enum class Scope {
    application, ///< kept in the settings
    document,    ///< kept in the quantity file
    transient,   ///< of a document, but never saved
};

struct Option {
    // The type comes from the default, so the literal in a table row matters: is(200.0) makes a
    // double option, while is(200) would make an int one that loses fractions.
    Option(const QVariant& defaultValue) : type(defaultValue.userType()), defaultValue(defaultValue) {}
    // Leaves the default invalid: values are still converted to the type, and toJson doesn't take
    // a stored one for the default.
    Option(QMetaType::Type type) : type(type) {}

    int type;
    QVariant defaultValue;
    Scope scope = Scope::document;
};

struct Row {
    const char* key;
    Option option;
};

// Takes over the step from a plain value to QVariant. A row can't go from int to QVariant to
// Option by itself, as C++ allows only one user-defined conversion there.
Option is(const QVariant& defaultValue) {
    return defaultValue;
}

/// A sheet's own value lies beside that of the model.
constexpr const char* kKeysBySpace[] = {"_autoth_", "_theight_", "_autolh_", "_lgheight_"};

// "_theight_" becomes "_theight_sheet_".
QString keyForSheets(const QString& key) {
    return key + "sheet_";
}

QHash<QString, Option> makeOptionTable() {
    const QColor white(Qt::white);
    const QColor gray(128, 128, 128);
    const Row applicationRows[] = {
        {"AutoSaveMinutes", is(2)},
        {"Language", QMetaType::QString},
        {"SnapMode", is(4261)},
        {"RealtimePick", QMetaType::Bool},
        {"BackgroundColor", is(QColor(Qt::black))},
        {"AutoShowPropertyPanel", is(true)},
        {"LengthDisplayUnit", is(0)},
        {"AutoFitWhenSelected", is(true)},
        {"AutoFitChangeScale", is(false)},
        {"ExportCBDDirectory", is("")},
        {"DeclinedDataOffers", is(QStringList())}, // The drawings that start anew, though a namesake was measured.
        {"_lgtrans_", is(0.9)},
        {"DiffColor_New", is(QColor(Qt::green))},
        {"DiffColor_Modify1", is(QColor(Qt::yellow))},
        {"DiffColor_Modify2", is(QColor(Qt::cyan))},
        {"DiffColor_Delete", is(QColor(Qt::red))},
        {"DiffColor_Same", is(gray)},
        {"DiffColor_None", is(gray)},
        {"ShowHiddenPrompt", is(true)},
        {"PrinterName", is("")},
        {"PrintPageOrent", is(0)}, // As the drawing lies, until the user turns it: 1 is landscape, 2 portrait.
    };
    const Row documentRows[] = {
        {"FillAreaEnabled", is(true)},
        {"LineWeightEnabled", is(true)},
        {"DisplayGrayMode", is(false)},
        {"MarkVisible", is(true)},
        {"RowGroupDescending", is(false)},
        {"category", is("")},
        {"thick", QMetaType::Double},
        {"_layernm", is("")},
        // The panel over the drawing; the last are the values that its fields had before they came in
        {"ClassifyFields", is(QStringList{"category"})},
        {"ShowFields", is(QStringList())},
        {"ValuesBeforeClassify", is(QVariantMap())},
        // Text and pictures of all marks
        {"_autoth_", is(true)},
        {"_autolh_", is(true)},
        {"_theight_", is(100.0)},
        {"_ttrans_", is(1.0)},
        // Counts
        {"_legend_", is(":/legend/images/legend_pics/1/check_blue.png")},
        {"_lgcolor_", is(white)},
        {"_lgheight_", is(200.0)},
        {"_gtvisible_", is(false)},
        {"_gtflags_", is(2)},
        {"_gtcolor_", is(white)},
        // Lengths and angles
        {"_lncolor_", is(QColor(Qt::magenta))},
        {"_lnwidth_", is(0)},
        {"_lntrans_", is(1.0)},
        {"_lnstyle_", is(0)},
        {"_ltvisible_", is(true)},
        {"_ltflags_", is(2)},
        {"_ltcolor_", is(white)},
        {"_ltsegment_", is(false)},
        // Areas
        {"_acolor_", is(QColor(Qt::red))},
        {"_atrans_", is(0.5)},
        {"_atvisible_", is(true)},
        {"_atflags_", is(2)},
        {"_atcolor_", is(white)},
        // Free-hand markers, linear dimensions, texts
        {"_lbcolor_", is(QColor(255, 153, 0))},
        {"_lbwidth_", is(0)},
        {"_ldcolor_", is(white)},
        {"_ldwidth_", is(0)},
        {"_ldstyle_", is(1)},
        {"_ldtrans_", is(1.0)},
        {"_tdcolor_", is(white)},
    };

    QHash<QString, Option> table;
    // insert() returns an iterator to the stored entry, so the scope is set in the table and not
    // in the row.
    for (const Row& row : applicationRows)
        table.insert(row.key, row.option)->scope = Scope::application;
    for (const Row& row : documentRows)
        table.insert(row.key, row.option);
    // Must come after the document rows, whose entries it reads: each key by space needs a row
    // there. The Option is copied first because insert() may move the entries while the table
    // grows.
    for (const char* key : kKeysBySpace)
        table.insert(keyForSheets(key), Option(*table.constFind(key)));
    table.insert("CurrentMeasuerCmd", is(11))->scope = Scope::transient;
    return table;
}

/// Null for a key that is not in the table: such a key takes any value and belongs to the record that was asked.
const Option* findOption(const QString& key) {
    // Built at the first call and not changed afterwards, so the pointers handed out stay valid.
    static const QHash<QString, Option> table = makeOptionTable();
    const auto found = table.constFind(key);
    return found == table.cend() ? nullptr : &*found;
}

Scope scopeOf(const QString& key) {
    const Option* option = findOption(key);
    return option ? option->scope : Scope::document;
}

/// These have no default in the table: a document gets them in the language of the day it is made, and keeps them.
constexpr struct {
    const char* key;
    // The source text, only marked for translation here; the constructor translates it.
    const char* name;
} kDefaultLayers[] = {
    {"DefaultLayerCount", QT_TRANSLATE_NOOP("WfTableTr", "测量-个数")},
    {"DefaultLayerLine", QT_TRANSLATE_NOOP("WfTableTr", "测量-长度")},
    {"DefaultLayerArea", QT_TRANSLATE_NOOP("WfTableTr", "测量-面积")},
    {"DefaultLayerAngle", QT_TRANSLATE_NOOP("WfTableTr", "测量-角度")},
    {"DefaultLayerCustomDim", QT_TRANSLATE_NOOP("WfTableTr", "标注-记号笔")},
    {"DefaultLayerDiff", QT_TRANSLATE_NOOP("WfTableTr", "标注-差异")},
    {"DefaultLayerUserCustom", QT_TRANSLATE_NOOP("WfTableTr", "测量-自定义")},
    {"DefaultLayerLinearDim", QT_TRANSLATE_NOOP("WfTableTr", "标注-线性标注")},
    {"DefaultLayerTextDim", QT_TRANSLATE_NOOP("WfTableTr", "标注-文字")},
};

// Null before the first instance() and after destroyInstance().
WfOptions* userDefaults = nullptr;

} // namespace

WfOptions::WfOptions(QObject* parent) : QObject(parent) {
    for (const auto& layer : kDefaultLayers)
        m_values.insert(layer.key, QCoreApplication::translate("WfTableTr", layer.name));
}

WfOptions* WfOptions::instance() {
    if (userDefaults)
        return userDefaults;
    // A side effect on the whole geometry library: from the first call on, comparisons that use
    // the global tolerance take points 0.001 apart as equal.
    OdGeContext::gTol = OdGeTol(kPointTolerance, kPointTolerance);
    userDefaults = new WfOptions;
    // Comes before the connections and fills m_values without signals, so loading doesn't cause a
    // save.
    userDefaults->readSettings();

    QTimer* timer = &userDefaults->m_saveTimer;
    timer->setSingleShot(true);
    timer->setInterval(kSaveDelayMs);
    // Each change starts the interval anew, so a burst of changes ends in one write, 2000 ms after
    // the last.
    connect(userDefaults, &WfOptions::sigOptionChanged, timer, qOverload<>(&QTimer::start));
    connect(timer, &QTimer::timeout, userDefaults, &WfOptions::writeSettings);
    return userDefaults;
}

void WfOptions::destroyInstance() {
    if (userDefaults && userDefaults->m_saveTimer.isActive())
        userDefaults->writeSettings();
    // The pointer is cleared before the destructor runs. A later instance() would build a new
    // record from the settings.
    delete std::exchange(userDefaults, nullptr);
}

QString WfOptions::appVersion() {
    return Product::version;
}

QVariant WfOptions::defaultValue(const QString& key) {
    const Option* option = findOption(key);
    return option ? option->defaultValue : QVariant();
}

// Returns the value in the option's type, or an invalid QVariant if it is refused. For "thick",
// the text "2.5" becomes the number 2.5, while "=2*3" stays text as a formula.
QVariant WfOptions::typedValue(const QString& key, QVariant value) {
    const Option* option = findOption(key);
    const bool isFormula = key == "thick" && value.userType() == QMetaType::QString && value.toString().startsWith('=');
    if (!option || isFormula)
        return value;
    if (value.userType() != option->type && !value.convert(option->type))
        return {};
    if (option->type == QMetaType::QColor && !value.value<QColor>().isValid())
        return {};
    // Text such as "nan" or "inf" converts to a double without an error, so it has to be caught
    // here.
    if (option->type == QMetaType::Double && !std::isfinite(value.toDouble()))
        return {};
    return value;
}

// Colours become text that keeps their alpha: opaque red is "#ffff0000". typedValue turns it back
// into a colour.
QVariant WfOptions::storedForm(const QVariant& value) {
    return value.userType() == QMetaType::QColor ? value.value<QColor>().name(QColor::HexArgb) : value;
}

QVariant WfOptions::value(const QString& key) const {
    const WfOptions* holder = scopeOf(key) == Scope::application ? instance() : this;
    return holder->m_values.value(holder->ownKey(key), holder->ownDefault(key));
}

// True also for a stored value that equals the default.
bool WfOptions::isSet(const QString& key) const {
    return (scopeOf(key) == Scope::application ? instance() : this)->m_values.contains(ownKey(key));
}

// A refused value leaves the old one in place and sends no signal.
void WfOptions::setValue(const QString& key, const QVariant& value) {
    const QVariant typed = typedValue(key, value);
    if (!typed.isValid())
        return;
    WfOptions* holder = scopeOf(key) == Scope::application ? instance() : this;
    holder->m_values.insert(holder->ownKey(key), typed);
    // The signal carries the key as the caller gave it: a record for sheets stores under
    // "_theight_sheet_" but reports "_theight_".
    emit holder->sigOptionChanged(key, typed);
}

void WfOptions::remove(const QString& key) {
    WfOptions* holder = scopeOf(key) == Scope::application ? instance() : this;
    holder->m_values.remove(holder->ownKey(key));
    // Listeners get the default that holds from now on.
    emit holder->sigOptionChanged(key, holder->ownDefault(key));
}

QString WfOptions::ownKey(const QString& key) const {
    const bool isOfSheets =
        m_isForSheets && std::find(std::begin(kKeysBySpace), std::end(kKeysBySpace), key) != std::end(kKeysBySpace);
    return isOfSheets ? keyForSheets(key) : key;
}

QJsonObject WfOptions::toJson() const {
    QJsonObject json;
    // The shared record belongs to no document: it goes to the settings at once, and the object
    // returned is empty.
    if (this == userDefaults) {
        writeSettings();
        return json;
    }
    for (auto entry = m_values.cbegin(); entry != m_values.cend(); ++entry) {
        // By the next time, the default of this record may be another one.
        const bool isDefault = !m_defaults.contains(entry.key()) && entry.value() == defaultValue(entry.key());
        if (scopeOf(entry.key()) == Scope::document && !isDefault)
            json.insert(entry.key(), QJsonValue::fromVariant(storedForm(entry.value())));
    }
    return json;
}

// Merges: keys that the JSON lacks keep their values.
void WfOptions::fromJson(const QJsonObject& json) {
    // The JSON names model and sheet keys separately. With the flag on, "_theight_" would land
    // under "_theight_sheet_".
    const QScopedValueRollback<bool> eachByItsOwnKey(m_isForSheets, false);
    for (auto entry = json.begin(); entry != json.end(); ++entry) {
        // The default layers aren't in the table, but pass because the constructor has put them
        // into m_values.
        const bool isKnown = findOption(entry.key()) || m_values.contains(entry.key());
        if (isKnown && scopeOf(entry.key()) == Scope::document)
            setValue(entry.key(), entry.value().toVariant());
    }
}

// Brings the record to the state that a new one with the same defaults would have after reading
// the JSON. Only keys that differ are touched, so listeners hear of real changes only.
void WfOptions::replaceWith(const QJsonObject& json) {
    const QScopedValueRollback<bool> eachByItsOwnKey(m_isForSheets, false);
    WfOptions wanted;
    wanted.m_defaults = m_defaults;
    wanted.fromJson(json);
    // keys() gives copies, so the loop may change m_values. A key held by both records comes
    // twice, and the second time it is equal already.
    for (const QString& key : m_values.keys() + wanted.m_values.keys()) {
        // Equal values aren't enough: a value that is set stays when the default changes, one that
        // isn't set follows it.
        if (scopeOf(key) != Scope::document || (value(key) == wanted.value(key) && isSet(key) == wanted.isSet(key)))
            continue;
        if (wanted.m_values.contains(key))
            setValue(key, wanted.value(key));
        else
            remove(key);
    }
}

void WfOptions::readSettings() {
    // Also drops the layer names from the constructor, so the shared record has them only if the
    // settings do.
    m_values.clear();
    const WfSettings settings(kSettingsGroup);
    for (const QString& key : settings.childKeys()) {
        const QVariant value = typedValue(key, settings.value(key));
        if (value.isValid())
            m_values.insert(key, value);
    }
}

void WfOptions::writeSettings() const {
    WfSettings settings(kSettingsGroup);
    settings.remove({});
    // Unlike toJson, this writes entries whatever their scope, and also those equal to their
    // default.
    for (auto entry = m_values.cbegin(); entry != m_values.cend(); ++entry)
        settings.setValue(entry.key(), storedForm(entry.value()));
}

// Only the exact text "en" counts; "en_US" gives false.
bool isEnglishUi() {
    return WfOptions::instance()->value("Language").toString() == "en";
}
