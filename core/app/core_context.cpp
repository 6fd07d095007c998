/*
 * Starts and stops the working parts around the main window: console and command modules, usage
 * reports, update checks and autosave. The console modules are loaded in each variant, the rest
 * only in the full one. Autosave runs on a timer that is set anew after each round, with a pause
 * that depends on how long the round took. The context also opens and closes drawing views for
 * hosts that embed the viewer, and remembers which views it gave out.
 */
#include "core/app/core_context.h"

#include "core/filecmds/open_drawing.h"
#include "core/filecmds/read_drawing.h"
#include "core/reporting/update_controller.h"
#include "core/reporting/usage_recorder.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/module_names.h"
#include "core/services/options.h"
#include "core/services/refresh_events.h"
#include "core/widgets/message_boxes.h"

#include <QElapsedTimer>
#include <QScopeGuard>

namespace {

WfCoreSDKContext* theContext = nullptr;

/// Little is lost when the power fails, and yet a long table doesn't hold up the work.
std::chrono::milliseconds pauseAfterSave(std::chrono::milliseconds duration) {
    constexpr std::chrono::seconds kShortest(3);
    constexpr int kDurations = 100, kDay = 24 * 60;
    const std::chrono::minutes longest(qBound(1, WfOptions::instance()->value("AutoSaveMinutes").toInt(), kDay));
    // The pause is a hundred times the last save, so saving takes about one percent of the time.
    // 50 ms gives 5 s; 10 ms would give 1 s and is raised to 3 s; 2 s gives 200 s, unless the
    // setting allows less. A setting that isn't a number counts as 0 and becomes one minute, so
    // the upper bound stays above the lower.
    return std::clamp<std::chrono::milliseconds>(kDurations * duration, kShortest, longest);
}

} // namespace

WfCoreSDKContext::WfCoreSDKContext() {
    theContext = this;
    // Fires once per start, so a slow save can't be overtaken by the next. The guard keeps
    // exceptions out of Qt's event loop.
    m_autoSaveTimer.setSingleShot(true);
    connect(&m_autoSaveTimer, &QTimer::timeout, this, [this] { guarded([this] { autoSave(); }); });
}

WfCoreSDKContext::~WfCoreSDKContext() {
    theContext = nullptr;
}

WfCoreSDKContext* WfCoreSDKContext::instance() {
    return theContext;
}

void WfCoreSDKContext::start() {
    loadConsoleModule();
    if (!getIqApplication()->isFullVariant())
        return;
    startReporting();
    m_updates = std::make_unique<WfBackgroundThreadController>();
    // No save has been timed yet, so the first one is due after the shortest pause.
    m_autoSaveTimer.start(pauseAfterSave({}));
}

void WfCoreSDKContext::startReporting() {
    m_analytics = createAnalytics();
    // The global pointer only borrows the object, so stop has to clear it before the object is
    // destroyed.
    setAnalytics(m_analytics.get());
    m_analytics->trackPageView("MainWindow");
    m_analytics->trackEvent("UI", "OpenApp");
}

void WfCoreSDKContext::scheduleUpdateCheck() {
    constexpr std::chrono::seconds kDelay(10);
    if (m_updates)
        QTimer::singleShot(kDelay, m_updates.get(), &WfBackgroundThreadController::checkForUpdate);
}

void WfCoreSDKContext::stop() {
    // Stopped first, so that no save starts while the parts it needs are taken down.
    m_autoSaveTimer.stop();
    m_updates.reset();
    setAnalytics(nullptr);
    m_analytics.reset();
    releaseModules();
}

void WfCoreSDKContext::releaseModules() {
    // The two module pointers still hold their references here, so the console and the commands
    // survive this step and are unloaded next.
    odrxDynamicLinker()->unloadUnreferenced();
    unloadConsoleModule();
}

void WfCoreSDKContext::loadConsoleModule() {
    m_consoleModule = odrxDynamicLinker()->loadModule(ModuleName::console);
    if (!m_consoleModule) {
        showErrorMessage(tr("找不到文件 \"%1\"。").arg(ModuleName::console));
        return;
    }
    m_commandModule = odrxDynamicLinker()->loadModule(ModuleName::applicationCommands);
}

void WfCoreSDKContext::unloadConsoleModule() {
    // Each reference is given up before its module is unloaded. The commands go before the console
    // they rely on.
    m_commandModule.release();
    odrxDynamicLinker()->unloadModule(ModuleName::applicationCommands);
    m_consoleModule.release();
    odrxDynamicLinker()->unloadModule(ModuleName::console);
}

void WfCoreSDKContext::runCommand(const QString& command, bool now) {
    IqConsole* console = getIqConsole();
    if (!console)
        return;
    if (now)
        console->executeCommand(command, true, nullptr);
    else
        console->postponeCommand(command, true, nullptr, 0);
}

QWidget* WfCoreSDKContext::openDrawingView(const QString& path) {
    // A host may ask for a view without having called start, so the console is loaded on demand.
    // Null is returned if it can't be loaded, the drawing isn't read or no view comes up.
    if (!getIqConsole())
        loadConsoleModule();
    const OdDbDatabasePtr database = getIqConsole() ? readDrawingFile(nullptr, path) : nullptr;
    auto* view = database ? dynamic_cast<QWidget*>(showDrawing(database)) : nullptr;
    if (!view)
        return nullptr;
    loadQuantityData(database);
    // Views that have died meanwhile are dropped, so the list doesn't grow with each drawing
    // opened.
    m_embeddedViews.removeAll(nullptr);
    m_embeddedViews.append(view);
    return view;
}

bool WfCoreSDKContext::closeDrawingView(QWidget* view) {
    // The list is asked first, and it only compares pointers. A widget that didn't come from
    // openDrawingView is thus refused without being touched.
    const auto* drawingView = m_embeddedViews.contains(view) ? dynamic_cast<IqView*>(view) : nullptr;
    return drawingView && drawingView->getDatabase() && closeDrawing(drawingView->getDatabase());
}

void WfCoreSDKContext::autoSave() {
    QElapsedTimer clock;
    clock.start();
    // Sets the timer again on each way out, even after an exception; otherwise one failed save
    // would end autosaving.
    const auto goOn =
        qScopeGuard([&] { m_autoSaveTimer.start(pauseAfterSave(std::chrono::milliseconds(clock.elapsed()))); });
    IqConsole* console = getIqConsole();
    // While a drawing is being opened the round is skipped. It took next to no time, so the next
    // try follows after three seconds. Otherwise the broadcast returns when all receivers are
    // done, and the clock covers their work.
    if (console && !console->isOpenRunning())
        getIqApplication()->refresh(RefreshEvent::autoSaveDue);
}
