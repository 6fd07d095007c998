#include "core/console/appload_dialogs.h"

#include "core/console/appload.h"
#include "core/host/host_dialogs.h"
#include "core/services/command_tr.h"
#include "core/services/prop_services.h"
#include "kit/base/error.h"
#include "kit/base/module.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QScopeGuard>

namespace {

constexpr char kReadOnly[] = "ReadOnly", kEnabled[] = "Enabled", kValue[] = "Value", kLayout[] = "Layout",
               kAlignment[] = "Alignment";

/// Names and rows that belong together for as long as a dialog is open, whatever is added or removed.
class RowNumbers {
public:
    int of(const QString& name) {
        if (!m_names.contains(name))
            m_names << name;
        return m_names.indexOf(name);
    }
    QString nameAt(const QString& row) const { return m_names.value(row.toInt()); }

private:
    QStringList m_names;
};

/// Without which the program can't go on, whatever they were loaded from.
bool isProtected(const QString& moduleName) {
    constexpr const char* kNames[] = {"WrenfelConsole.", "WrenfelViewSystem.", "TD_DgnDb.", "TD_Db.", "TG_Db."};
    return std::any_of(std::begin(kNames), std::end(kNames),
                       [&](const char* name) { return moduleName.contains(QLatin1String(name)); });
}

/// Only what came from a file, and is held by nobody else.
bool isUnloadableModule(const QString& name) {
    if (name.isEmpty() || isProtected(name))
        return false;
    const OdRxModulePtr module = odrxDynamicLinker()->getModule(name);
    constexpr long kOurOwn = 1;
    return module && module->sysData() && module->numRefs() == kOurOwn;
}

class ContentsPropSourceImpl : public OdPropSource {
public:
    explicit ContentsPropSourceImpl(OdPropServices& services) : m_services(services) {}

    bool getXml(QString& xml) override;
    bool setValue(const QString& path, const QString& value, int& actions) override;

private:
    bool add(int& actions);
    bool remove(int& actions);

    OdPropServices& m_services;
    QString m_current; ///< As it is stored.
    RowNumbers m_rows;
};

bool ContentsPropSourceImpl::getXml(QString& xml) {
    const QString applications = "StartupSuite/Applications", buttons = "StartupSuite/ButtonsLayout";
    const QStringList paths = startupSuite();
    xml += propertyLine("StartupSuite", "Applications", "grid");
    // Without a row around them they only name the columns, which an empty table would lack.
    for (const char* column : {"File", "Path"})
        xml += propertyLine(applications, column, "string", {{kReadOnly, "true"}});
    for (const QString& stored : paths) {
        const QString row = applications + '/' + QString::number(m_rows.of(stored));
        const QString path = expandAppPath(stored);
        xml += propertyLine(row, "File", "string", {{kValue, QFileInfo(path).fileName()}, {kReadOnly, "true"}});
        xml += propertyLine(row, "Path", "string", {{kValue, path}, {kReadOnly, "true"}});
    }
    xml += propertyLine("StartupSuite", "ButtonsLayout", "category", {{kLayout, "hor"}, {kAlignment, "right"}});
    xml += propertyLine(buttons, "Add", "button");
    xml += propertyLine(buttons, "Remove", "button", {{kEnabled, propertyText(paths.contains(m_current))}});
    xml += propertyLine(buttons, "Close", "button");
    return true;
}

bool ContentsPropSourceImpl::setValue(const QString& path, const QString& value, int& actions) {
    const QString name = path.section('/', 2);
    if (value == kSetCurrent) {
        m_current = m_rows.nameAt(name);
        actions = RefreshAll;
        return true;
    }
    if (name == "Add")
        return add(actions);
    if (name == "Remove")
        return remove(actions);
    actions = Accept;
    return name == "Close";
}

bool ContentsPropSourceImpl::add(int& actions) {
    const QString path =
        askFilesToOpen(WfCommandTr::tr("Select Application File"), {}, kAppFilters, false).paths.value(0);
    if (!loadOrWarn(path))
        return false;
    QStringList paths = startupSuite();
    const QString stored = relativeAppPath(path);
    if (paths.contains(stored)) {
        const char* text = QT_TRANSLATE_NOOP(
            "WfPropertyTr", "The following application is already present in the Startup Suite:\n %ls");
        m_services.messageBox(QT_TRANSLATE_NOOP("WfPropertyTr", "%ls Error"),
                              OdString::format(QCoreApplication::translate("WfPropertyTr", text), {path}),
                              {QString("~") + QT_TRANSLATE_NOOP("WfPropertyTr", "OK")});
        return false;
    }
    setStartupSuite(paths << stored);
    actions = RefreshAll;
    return true;
}

bool ContentsPropSourceImpl::remove(int& actions) {
    QStringList paths = startupSuite();
    if (!paths.removeOne(m_current))
        return false;
    setStartupSuite(paths);
    actions = RefreshAll;
    return true;
}

class AppLoadPropSourceImpl : public OdPropSource {
public:
    explicit AppLoadPropSourceImpl(OdPropServices& services) : m_services(services) {}

    bool getXml(QString& xml) override;
    bool setValue(const QString& path, const QString& value, int& actions) override;

private:
    void editStartupSuite();

    OdPropServices& m_services;
    QString m_current;
    RowNumbers m_rows;
};

bool AppLoadPropSourceImpl::getXml(QString& xml) {
    const QString applications = "AppLoad/AppsLayout/Applications", buttons = "AppLoad/AppsLayout/AppButtonsLayout";
    xml += propertyLine("AppLoad", "LoadSubDialog", "filedialog", {{"Filters", kAppFilters}, {"AcceptName", "Load"}});
    xml += propertyLine("AppLoad", "AppsLayout", "category", {{kLayout, "hor"}});
    xml += propertyLine("AppLoad/AppsLayout", "Applications", "grid");
    for (const OdString& name : odrxDynamicLinker()->loadedModuleNames()) {
        const QString row = applications + '/' + QString::number(m_rows.of(name));
        const bool canGo = isUnloadableModule(name);
        const std::pair<const char*, QString> state(canGo ? kReadOnly : kEnabled, propertyText(canGo));
        xml += propertyLine(row, "File", "string", {{kValue, QFileInfo(name).fileName()}, state});
        xml += propertyLine(row, "Path", "string", {{kValue, name}, state});
    }
    xml += propertyLine("AppLoad/AppsLayout", "AppButtonsLayout", "category", {{kLayout, "ver"}});
    xml += propertyLine(buttons, "Unload", "button", {{kEnabled, propertyText(isUnloadableModule(m_current))}});
    xml += propertyLine(buttons, "Contents", "button", {{"VisibleName", "Startup Suite"}});
    xml += propertyLine("AppLoad", "StandardButtons", "category", {{kLayout, "hor"}, {kAlignment, "right"}});
    xml += propertyLine("AppLoad/StandardButtons", "Close", "button");
    return true;
}

bool AppLoadPropSourceImpl::setValue(const QString& path, const QString& value, int& actions) {
    const QString name = path.section('/', -1);
    actions = RefreshAll;
    if (value == kSetCurrent) {
        const QString before = std::exchange(m_current, m_rows.nameAt(name));
        return isUnloadableModule(before) != isUnloadableModule(m_current);
    }
    if (name == "LoadSubDialog")
        return loadOrWarn(value);
    if (name == "Unload")
        return isUnloadableModule(m_current) && odrxDynamicLinker()->unloadModule(m_current);
    if (name == "Contents") {
        editStartupSuite();
        return true;
    }
    actions = Accept;
    return name == "Close";
}

void AppLoadPropSourceImpl::editStartupSuite() {
    const QString id = m_services.openDialog(QT_TRANSLATE_NOOP("WfPropertyTr", "%ls - Startup Suite"));
    const auto close = qScopeGuard([&] { m_services.closeDialog(id); });
    ContentsPropSourceImpl source(m_services);
    m_services.addSource(id, &source, "StartupSuite/Applications");
    m_services.addSource(id, &source, "StartupSuite/ButtonsLayout");
    m_services.execDialog(id);
}

} // namespace

void runAppLoadDialog(OdPropServices& services) {
    const QString id = services.openDialog(QT_TRANSLATE_NOOP("WfPropertyTr", "%ls - Load / Unload Applications"));
    AppLoadPropSourceImpl source(services);
    const auto close = qScopeGuard([&] { services.closeDialog(id); });
    services.addSource(id, &source, "AppLoad/LoadSubDialog");
    services.pushLayout(id);
    services.addSource(id, &source, "AppLoad/AppsLayout/Applications", {}, "title=Loaded Applications");
    services.addSource(id, &source, "AppLoad/AppsLayout/AppButtonsLayout");
    services.popLayout(id);
    services.addSource(id, &source, "AppLoad/StandardButtons");
    services.execDialog(id);
}
