#include "core/host/host_services.h"

#include "core/host/app_services.h"
#include "core/host/host_dialogs.h"
#include "core/services/exception_guard.h"
#include "core/services/gui_thread.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/module_names.h"
#include "core/services/options.h"
#include "core/widgets/progress_meter_widget.h"
#include "kit/base/module.h"
#include "kit/base/system_services.h"
#include "kit/db/system_variables.h"
#include "kit/runtime/runtime.h"

#include <QFileInfo>
#include <QScopedValueRollback>

namespace {

const QLatin1String kSettingsPrefix("sysvars/");

/// The drawing that this thread is reading; fonts and references are looked for beside it.
thread_local QString readingFileName;
thread_local OdDbHostAppProgressMeter* threadMeter = nullptr;

bool isSnapMode(const OdString& name) {
    return name.iEquals("OSMODE");
}

OdSmartPtr<ExAppServices> appServices() {
    return OdDbBaseHostAppServices::desc()->queryX(ExAppServices::desc());
}

} // namespace

OdqServices* getHostServices() {
    return getIqApplication() ? getIqApplication()->hostServices() : nullptr;
}

OdqServices::OdqServices() {
    installKitHooks();
    OdRxSystemServices* system = reportingSystemServices();
    if (system->systemCodePage() == CP_UNDEFINED)
        system->setSystemCodePage(isEnglishUi() ? CP_ANSI_1252 : CP_ANSI_936);
    odInitialize(system);
    registerExAppServices();
    m_fonts.loadFontSubstitutions();
    readHostSysVars();
    OdDbHostAppServices::setVariable("LWDEFAULT", {OdResBuf::kRtInt32, int64_t(kLnWt000)});
}

OdqServices::~OdqServices() {
    saveHostSysVars();
    unregisterExAppServices();
    guarded(odUninitialize);
}

void OdqServices::readHostSysVars() {
    const auto services = appServices();
    for (const OdRegistryVariable& known : odRegistryVariables()) {
        const auto stored = services->readRegistryValue(kSettingsPrefix + known.name, known.defaultValue.restype());
        if (stored)
            guarded([&] { OdDbHostAppServices::setVariable(known.name, *stored); });
    }
}

void OdqServices::saveHostSysVars() {
    const auto services = appServices();
    for (const OdRegistryVariable& known : odRegistryVariables())
        services->writeRegistryValue(kSettingsPrefix + known.name, variable(known.name));
}

QStringList OdqServices::resetHostSysVars() {
    QStringList changed;
    for (const OdRegistryVariable& known : odRegistryVariables()) {
        const OdResBuf before = variable(known.name);
        if (isSnapMode(known.name))
            WfOptions::instance()->remove("SnapMode");
        else
            setVariable(known.name, known.defaultValue);
        if (variable(known.name) != before)
            changed << known.name;
    }
    return changed;
}

OdResBuf OdqServices::variable(const OdString& name) const {
    if (isSnapMode(name))
        return {OdResBuf::kRtInt16, int64_t(WfOptions::instance()->value("SnapMode").toInt())};
    return OdDbHostAppServices::variable(name);
}

void OdqServices::setVariable(const OdString& name, const OdResBuf& value) {
    if (isSnapMode(name))
        WfOptions::instance()->setValue("SnapMode", odConvertValue(value, OdResBuf::kRtInt16).getInt32());
    else
        OdDbHostAppServices::setVariable(name, value);
}

OdString OdqServices::findFile(const OdString& name, const OdDbDatabase* database, FindFileHint hint) {
    // Text is drawn with stroke fonts only; and a server in the author's office would keep us waiting for minutes.
    if (name.isEmpty() || name.endsWith(".ttf") || name.startsWith(R"(\\192.)"))
        return {};
    if (const OdString builtIn = hint == kFontFile ? m_fonts.builtInFontPath(name, true) : OdString();
        !builtIn.isEmpty())
        return builtIn;

    // For a font that it doesn't find, the kit answers the name itself.
    const OdString kitAnswer = OdDbHostAppServices::findFile(name, database, hint);
    if (QFileInfo(kitAnswer).isAbsolute() && QFileInfo::exists(kitAnswer))
        return kitAnswer;
    if (const QString found = m_fileSearch.find(name, hint, database, readingFileName); !found.isEmpty())
        return found;

    const bool isFont = hint == kFontFile || hint == kCompiledShapeFile || hint == kTrueTypeFontFile;
    const OdString builtIn = isFont ? m_fonts.builtInFontPath(name, false) : OdString();
    return builtIn.isEmpty() ? kitAnswer : builtIn;
}

OdString OdqServices::getSubstituteFont(const OdString& name, FindFileHint, OdCodePageId codePage) {
    return m_fonts.substituteFont(name, codePage);
}

OdDbDatabasePtr OdqServices::readFile(const OdString& fileName, OdDbAuditInfo* auditInfo) {
    const QScopedValueRollback<QString> reading(readingFileName, fileName);
    prepareReading();
    return OdDbHostAppServices::readFile(fileName, auditInfo);
}

void OdqServices::setThreadMeter(OdDbHostAppProgressMeter* meter) {
    threadMeter = meter;
}

OdDbHostAppProgressMeter* OdqServices::newProgressMeter() {
    static WfNullProgressMeter nullMeter;
    if (!isGuiThread() || !dialogParent())
        return threadMeter ? threadMeter : &nullMeter;
    auto* meter = new WfProgressMeterWidget(dialogParent());
    meter->show();
    return meter;
}

void OdqServices::releaseProgressMeter(OdDbHostAppProgressMeter* meter) {
    if (isGuiThread())
        deleteProgressMeter(meter);
}

QStringList OdqServices::fileDialog(int flags, const OdString& caption, const OdString& defaultExtension,
                                    const OdString& defaultName, const OdString& filter, OdString* chosenFilter) {
    const ChosenFiles chosen = flags & kFileDialogSave ? askFileToSave(caption, defaultName, filter, defaultExtension)
                                                       : askFilesToOpen(caption, defaultName, filter,
                                                                        flags & kFileDialogSeveral, defaultExtension);
    if (chosenFilter)
        *chosenFilter = chosen.filter;
    return chosen.paths;
}

bool OdqServices::getPassword(const OdString& drawing, bool, OdString& password) {
    QString answer;
    const auto ask = [&] { answer = askPassword(drawing); };
    QMetaObject::invokeMethod(qApp, ask, isGuiThread() ? Qt::DirectConnection : Qt::BlockingQueuedConnection);
    if (answer.isEmpty())
        return false;
    password = answer.toUpper();
    return true;
}

OdDbPlotSettingsValidator* OdqServices::plotSettingsValidator() {
    static bool hasWarned = false;
    OdRxModule* module = odrxDynamicLinker()->loadModule(ModuleName::plotSettingsValidator, true);
    if (!module)
        module = odrxDynamicLinker()->loadModule("PlotSettingsValidator", true);
    if (!module && std::exchange(hasWarned, true))
        return nullptr;
    if (!module && getIqConsole())
        getIqConsole()->putString("WrenfelPlotSettingsValidator was not found");
    return OdDbHostAppServices::plotSettingsValidator();
}

void OdqServices::auditPrintReport(OdAuditInfo* info, const OdString&, int) {
    printAuditMessage(*info);
}
