#include "core/console/appload.h"

#include "core/console/appload_dialogs.h"
#include "core/console/command_context.h"
#include "core/host/app_services.h"
#include "core/host/host_services.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/prop_services.h"
#include "kit/base/module.h"

#include <QFileInfo>
#include <QLibrary>
#include <QScopeGuard>

namespace {

constexpr char kSubCommand[] = "APPLOAD/SUBCOMMAND";
constexpr char kCountKey[] = "startup/count";
const QString kPathKey = QStringLiteral("startup/path_%1");

OdSmartPtr<ExAppServices> appServices() {
    return ExAppServices::cast(getHostServices());
}

bool loadAndTell(const QString& storedPath, OdEdUserIO& io) {
    const QString path = expandAppPath(storedPath);
    if (!loadOrWarn(path))
        return false;
    io.putString(OdString::format(WfBaseCommand::tr("  %ls was loaded."), {QFileInfo(path).fileName()}));
    return true;
}

void runSubCommand(ExStringIO& words, OdEdUserIO& io) {
    const QString whole = words.text().toUpper();
    if (whole == u"LOADCONTENTS" || whole == u"LOADSTARTUPSUITE") {
        loadStartupSuite(io);
        return;
    }
    while (!words.isEmpty()) {
        QString path = words.nextWord();
        loadAndTell(words.lastAnswerWasFinished() ? path : path.remove(u'"'), io);
    }
}

/// "appload": loads and unloads module files in a dialog, or loads the one that a script names. When the context's data
/// "APPLOAD/SUBCOMMAND" holds an ExStringIO, it loads the files named there instead, or for "LOADSTARTUPSUITE" those of
/// the start-up suite.
class WfCmd_AppLoad : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override {
        OdDbUserIO& io = context.userIO();
        if (const ExStringIOPtr subCommand = context.arbitraryData(kSubCommand))
            return runSubCommand(*subCommand, io);
        if (!consoleContext(context).takesFileNameAsText())
            return runAppLoadDialog(*OdPropServices::cast(&context));
        loadOrWarn(io.getFilePath(WfCommandTr::tr("Enter name of application to load"), OdEd::kGfpForOpen,
                                  {WfCommandTr::tr("Select Application File"), "tx", {}, kAppFilters}));
    }
};

} // namespace

bool loadOrWarn(const QString& path) {
    const QString error = loadApplication(path);
    if (!error.isEmpty())
        warnUser(error);
    return error.isEmpty();
}

void runAppLoad(const QString& subCommand) {
    const OdDbCommandContextPtr context = getIqConsole()->commandContext();
    context->setArbitraryData(kSubCommand, ExStringIO::createFromWords({subCommand}));
    const auto forget = qScopeGuard([&] { context->setArbitraryData(kSubCommand, nullptr); });
    WfCmd_AppLoad().run(*context);
}

QString loadApplication(const QString& path) {
    if (path.isEmpty())
        return WfBaseCommand::tr("An empty application path to load.");
    if (odrxDynamicLinker()->loadModule(path))
        return {};

    const QString file = getHostServices()->findFile(path, nullptr, OdqServices::kTXApplication);
    if (file.isEmpty())
        return OdString::format(WfBaseCommand::tr("Application file \"%ls\" was not found"), {path});
    if (odrxDynamicLinker()->loadApp(file))
        return {};

    QLibrary library(QFileInfo(file).absoluteFilePath());
    const bool lacksEntryPoint = library.load() && !library.resolve("odrxCreateModuleObject");
    library.unload();
    return OdString::format(WfBaseCommand::tr("Loading of \"%ls\" was failed%ls."),
                            {file, lacksEntryPoint ? WfBaseCommand::tr(" (Entry point is missing)") : QString()});
}

QStringList startupSuite() {
    const OdSmartPtr<ExAppServices> services = appServices();
    const int count = services->readRegistryValue(kCountKey, OdResBuf::kRtInt16).value_or(OdResBuf()).getInt16();
    QStringList paths;
    while (paths.size() < count) {
        const auto path = services->readRegistryValue(kPathKey.arg(paths.size()), OdResBuf::kRtString);
        if (!path)
            break;
        paths << path->getString();
    }
    return paths;
}

void setStartupSuite(const QStringList& paths) {
    const OdSmartPtr<ExAppServices> services = appServices();
    for (int entry = 0; entry < paths.size(); ++entry)
        services->writeRegistryValue(kPathKey.arg(entry), {OdResBuf::kRtString, OdString(paths[entry])});
    services->writeRegistryValue(kCountKey, {OdResBuf::kRtInt16, int64_t(paths.size())});
}

bool loadStartupSuite(OdEdUserIO& io) {
    const QStringList paths = startupSuite();
    if (!paths.isEmpty())
        io.putString(WfBaseCommand::tr("Loading Startup Suite :"));
    return std::all_of(paths.begin(), paths.end(), [&](const QString& path) { return loadAndTell(path, io); });
}

QString expandAppPath(const QString& path) {
    const QString slashed = QString(path).replace(u'\\', u'/');
    return slashed.startsWith("./") ? QCoreApplication::applicationDirPath() + slashed.mid(1) : slashed;
}

QString relativeAppPath(const QString& path) {
    const QString folder = QCoreApplication::applicationDirPath() + '/';
    return path.startsWith(folder) ? "./" + path.mid(folder.size()) : path;
}

std::vector<CommandEntry> appLoadCommands() {
    return {
        command<WfCmd_AppLoad>("appload"),
    };
}
