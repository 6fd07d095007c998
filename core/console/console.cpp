/*
 * Manages the console panel with its tabs, one for each drawing and one for no drawing at all, and
 * leads calls from the rest of the program to the right tab. A command runs at once through
 * execute, waits in the queue for a delay, or is tried again by tryUntilDone until running
 * commands have made way. The current tab decides which drawing is the current one, and changing
 * it sends a refresh to the program. Opening and closing therefore depend on the order in which
 * tabs are registered, selected and removed.
 */
#include "core/console/console.h"

#include "core/console/console_tab.h"
#include "core/console/diesel_service.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/selection/grip_manager.h"
#include "core/selection/snap_bar_widget.h"
#include "core/services/command.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_edited_drawings.h"
#include "core/services/iq_main_window.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_rev_system.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "core/services/settings.h"
#include "core/services/work_mode.h"
#include "core/widgets/draw_toolbar_widget.h"
#include "core/widgets/input/places.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"

#include <QApplication>
#include <QMainWindow>
#include <QStatusBar>
#include <QTabWidget>
#include <QThread>

namespace {

// Nested levels count too, so a command that waits beneath another one is found as well.
template <class Test> bool anyLevel(const QList<OdqConsoleTab*>& tabs, Test test) {
    return std::any_of(tabs.begin(), tabs.end(), [&](const OdqConsoleTab* tab) {
        const std::list<CommandState>& states = tab->commandContext().states();
        return std::any_of(states.begin(), states.end(), test);
    });
}

// A null command, such as an unknown name, doesn't count as one that runs beside others.
bool runsBesideOthers(const OdEdCommandPtr& command) {
    return command && (command->flags() & OdEdCommand::kNoUndoMarker) && !(command->flags() & kTakesOver);
}

/// Measurements are kept by the drawing's file name, so those of a new drawing would go with it.
bool hasUnsavedWork(OdDbDatabase* db) {
    const WfQuantityModel* document = quantityModelOf(db);
    return db->isEdited() || (db->getFilename().isEmpty() && document && document->detailTable()->itemCount() > 0);
}

} // namespace

OdqConsole* getOdqConsole() {
    // Null passes through the cast as null, which consoleTabOf tests for.
    return static_cast<OdqConsole*>(getIqConsole());
}

OdqConsoleTab* consoleTabOf(const OdDbDatabase* db) {
    const OdqConsole* console = getOdqConsole();
    return console ? console->findTab(db) : nullptr;
}

OdqConsole::OdqConsole(const CommandNames& commandNames)
    : m_commandNames(commandNames), m_panel(dialogParent(), tr("命令"), "Console") {
    CommandHistory::instance().load(WfSettings());
    placePanel();
    // The tab without a drawing comes before the connection below, so that currentTabChanged
    // doesn't run for it in the middle of construction.
    getConsoleTab(nullptr, true);
    connect(m_panel.tabWidget(), &QTabWidget::currentChanged, this,
            [this] { guarded([this] { currentTabChanged(); }); });
    createShortcuts();
    createSnapBar();
}

OdqConsole::~OdqConsole() {
    WfSettings settings;
    CommandHistory::instance().save(settings);
    // The tabs have to close while the panel still exists, since closeDatabaseTab works on its
    // pages.
    closeAllTabs();
    delete m_snapBar;
    delete m_drawToolbar;
}

void OdqConsole::createSnapBar() {
    // Without a main window, or outside the full variant, m_snapBar stays null, and its users test
    // for that.
    QMainWindow* window = getIqApplication()->mainWindow();
    if (!window || !getIqApplication()->isFullVariant())
        return;
    m_snapBar = new WfSnapBarWidget(window->statusBar());
    window->statusBar()->addPermanentWidget(m_snapBar);
    // Stays hidden until a tab with a drawing becomes current.
    m_snapBar->hide();
}

void OdqConsole::closeAllTabs() {
    // Newest first, so that there is a current tab to the end.
    const QList<OdqConsoleTab*> all = tabs();
    for (auto tab = all.rbegin(); tab != all.rend(); ++tab) {
        // Guarded one by one, so that an error in one tab doesn't keep the others open.
        if (!(*tab)->isClosed())
            guarded([&] { closeDatabaseTab(**tab); });
    }
}

void OdqConsole::placePanel() {
    m_panel.dockHidden("console", Qt::BottomDockWidgetArea);
    // There is no least height: the docks would go below it, and cut off the command line.
    m_panel.setPanelMaximumHeight(WfSettings("Ui").value("h", 580).toInt() * 9 / 10);
    m_panel.hideToggleViewAction();
}

void OdqConsole::showConsole(bool shown) {
    m_panel.showPanel(shown);
    if (!shown || !currentTab())
        return;
    // To a floating one, but not from another program.
    if (QApplication::activeWindow())
        currentTab()->activateWindow();
    currentTab()->setFocus();
}

void OdqConsole::goOnTyping() {
    const QWidget* focus = QApplication::focusWidget();
    // The keyboard is taken from the drawing only, not from a dialog or another field, and not
    // while a command still waits for others to make way.
    if (m_waitingAttempts == 0 && isConsoleOpen() && focus && isInDrawing(*focus))
        currentTab()->setFocus();
}

// Tabs

QList<OdqConsoleTab*> OdqConsole::tabs() const {
    QList<OdqConsoleTab*> living;
    // An entry turns null when its tab is destroyed. getConsoleTab sweeps such entries out before
    // it adds a tab.
    for (OdqConsoleTab* tab : m_tabs) {
        if (tab)
            living.append(tab);
    }
    return living;
}

OdqConsoleTab* OdqConsole::findTab(const OdDbDatabase* db) const {
    // Searched from the newest, so that a later tab for the same drawing comes before an earlier
    // one. Null finds a tab that has no drawing.
    const auto found = std::find_if(m_tabs.rbegin(), m_tabs.rend(),
                                    [db](const OdqConsoleTab* tab) { return tab && tab->database() == db; });
    return found == m_tabs.rend() ? nullptr : found->data();
}

OdqConsoleTab* OdqConsole::currentTab() const {
    return m_panel.tabWidget() ? static_cast<OdqConsoleTab*>(m_panel.tabWidget()->currentWidget()) : nullptr;
}

OdqConsoleTab* OdqConsole::getConsoleTab(OdDbDatabase* db, bool create, const QString& filePath) {
    OdqConsoleTab* tab = findTab(db);
    QTabWidget* pages = m_panel.tabWidget();
    // A closed tab that still exists is returned as it is, neither replaced nor brought forward,
    // so callers may have to ask isClosed.
    if (!create || !pages || (tab && tab->isClosed()))
        return tab;
    if (!tab) {
        tab = new OdqConsoleTab(db, m_commandNames);
        tab->setFilePath(filePath);
        m_tabs.removeAll(nullptr);
        // Registered before it becomes a page: adding or selecting the page can call
        // currentTabChanged, which looks the tab up by its drawing.
        m_tabs.append(tab);
        pages->addTab(tab, {});
        // Made once, with the first tab that has a drawing, as soon as there is a view tab widget
        // to put it on.
        if (db && !m_drawToolbar && viewTabWidget())
            m_drawToolbar = new WfDrawToolbarWidget(*viewTabWidget());
    }
    // Else the main window would measure and save in a drawing that it doesn't show.
    if (!isOnlyCompared(db))
        pages->setCurrentWidget(tab);
    return tab;
}

void OdqConsole::currentTabChanged() {
    if (!currentTab())
        return;
    // Qt has given the keyboard to the transcript.
    if (isTyping())
        currentTab()->setFocus();
    OdDbDatabase* db = currentDatabase();
    if (isOnlyCompared(db))
        return;
    // The view is asked for before the refresh, so that listeners already find it.
    if (IqViewSystem* views = getIqViewSystem(); views && db)
        views->getView(db, true);
    // A drawing that has no model space yet is not announced to the program.
    if (db && db->getModelSpaceId().isNull())
        return;
    getIqApplication()->refresh(RefreshEvent::databaseChanged);
    // Looked up anew, because a listener of the refresh may have removed the tab.
    if (db && findTab(db))
        findTab(db)->gripManager()->followDocument();
    if (m_snapBar) {
        // The tab without a drawing hides the bar, but the wish for it is kept for the next
        // drawing.
        m_snapBar->setVisible(db && m_snapBarWanted);
        m_snapBar->refreshChecks();
    }
}

bool OdqConsole::isTyping() const {
    const QWidget* window = m_panel.tabWidget() ? m_panel.tabWidget()->window() : nullptr;
    // A floating console keeps its own focus while somebody works elsewhere.
    const bool hasKeys = window && (window == dialogParent() || window->isActiveWindow());
    // The window remembers its focus widget even while another program is active, so a docked
    // console still counts then.
    return hasKeys && window->focusWidget() && isInConsole(*window->focusWidget());
}

bool OdqConsole::isInConsole(const QWidget& widget) const {
    return m_panel.tabWidget() && m_panel.tabWidget()->isAncestorOf(&widget);
}

OdDbDatabase* OdqConsole::currentDatabase() const {
    const OdqConsoleTab* tab = currentTab();
    return tab ? tab->database() : nullptr;
}

QList<OdDbDatabase*> OdqConsole::openDatabases() const {
    QList<OdDbDatabase*> databases;
    for (const OdqConsoleTab* tab : tabs()) {
        if (tab->database() && !tab->isClosed())
            databases.append(tab->database());
    }
    return databases;
}

bool OdqConsole::activateDatabase(OdDbDatabase* db) {
    // Null needs no tab and counts as done. A drawing whose tab is closed or doesn't exist is
    // refused, so no tab is ever made here; the true is needed to get as far as the change of
    // page.
    return !db || (!isTabClosed(db) && getConsoleTab(db, true));
}

bool OdqConsole::isTabClosed(OdDbDatabase* db) const {
    const OdqConsoleTab* tab = db ? findTab(db) : nullptr;
    // A drawing without a tab counts as closed, and so does null.
    return !tab || tab->isClosed();
}

bool OdqConsole::closeDatabases(const QList<OdDbDatabase*>& databases) {
    // Holds the drawings, so that the pointers in the list stay valid while questions run their
    // own event loops.
    const std::vector<OdDbDatabasePtr> keptWhileAsking(databases.begin(), databases.end());
    // While a question about one drawing stands, another may go.
    for (OdDbDatabase* db : databases) {
        // All questions come before the first tab closes, so one refusal keeps every drawing of
        // the list open. What was saved by then stays saved.
        if (!isTabClosed(db) && !mayClose(*findTab(db)))
            return false;
    }
    for (OdDbDatabase* db : databases) {
        // Asked again, since a tab may have closed during the questions.
        if (!isTabClosed(db))
            closeDatabaseTab(*findTab(db));
    }
    return true;
}

bool OdqConsole::mayClose(OdqConsoleTab& tab) {
    OdDbDatabase* db = tab.database();
    if (isOnlyCompared(db))
        return true;
    if (!settleChanges(tab))
        return false;
    // The measurements are saved after the drawing has been settled. A failure keeps the tab open,
    // except in an unattended run.
    IqQuantityTableSystem* quantities = getIqQuantityTableSystem();
    // Where nobody may be there to try again, the program must still come to its end.
    return !quantities || quantities->saveModel(db) || WorkMode::isUnattended();
}

bool OdqConsole::settleChanges(OdqConsoleTab& tab) {
    OdDbDatabase* db = tab.database();
    // With nobody watching there is no question, and unsaved changes don't stop the closing.
    if (!hasUnsavedWork(db) || !WorkMode::isWatched())
        return true;
    // Brings the drawing to the front, so that the user sees which one the question is about.
    activateDatabase(db);
    // A copy that is still owed takes the place of the usual question, and its outcome decides.
    if (IqEditedDrawings* edited = findService<IqEditedDrawings>(); edited && edited->isCopyOwed(db))
        return edited->offerCopy(db);
    const QMessageBox::StandardButton answer = askQuestion(tr("你要保存对文件的修改吗？"), true);
    // No lets the tab close without saving, and Cancel keeps it. After Yes there is nothing left
    // to save if the tab has closed meanwhile.
    if (answer != QMessageBox::Yes || isTabClosed(db))
        return answer != QMessageBox::Cancel;
    tab.executeCommand(CommandText::fromWords({"qsave"}, false), true);
    // A save that was cancelled or failed leaves unsaved work, and so the tab stays open.
    return !hasUnsavedWork(db);
}

/// The current tab once this one has gone: its neighbour, but never that of a drawing that is only compared.
QWidget* OdqConsole::successorOf(OdqConsoleTab& tab) const {
    const QTabWidget* pages = m_panel.tabWidget();
    const auto mayFollow = [&](int page) {
        return !isOnlyCompared(static_cast<OdqConsoleTab*>(pages->widget(page))->database());
    };
    // The pages to the right come first, then those to the left: of A, B and C, closing B leads to
    // C, or to A if C is only compared.
    const int own = pages->indexOf(&tab);
    for (int page = own + 1; page < pages->count(); ++page) {
        if (mayFollow(page))
            return pages->widget(page);
    }
    for (int page = own - 1; page >= 0; --page) {
        if (mayFollow(page))
            return pages->widget(page);
    }
    return nullptr;
}

void OdqConsole::closeDatabaseTab(OdqConsoleTab& tab) {
    QTabWidget* pages = m_panel.tabWidget();
    // Chosen before the closing tab is made current below, or the user's own tab would be
    // forgotten when another one closes. The QPointer turns null if a listener destroys that page.
    const QPointer<QWidget> next = currentTab() == &tab ? successorOf(tab) : currentTab();
    if (OdDbDatabase* db = tab.database()) {
        // Listeners take the current drawing for the one that closes.
        pages->setCurrentWidget(&tab);
        getIqApplication()->refresh(RefreshEvent::databaseClosed);
        // What is still queued for this drawing must not run after it has gone.
        m_queue.forget(db);
    }
    // Before the tab goes: else its neighbour would be the current one for a moment.
    if (next)
        pages->setCurrentWidget(next);
    // removeTab takes the page out without deleting it, so the tab still exists for closeTab.
    pages->removeTab(pages->indexOf(&tab));
    tab.closeTab();
}

OdDbCommandContext* OdqConsole::commandContext(OdDbDatabase* db) {
    const OdqConsoleTab* tab = findTab(db);
    return tab ? &tab->commandContext() : nullptr;
}

QString OdqConsole::filePath(OdDbDatabase* db) const {
    const OdqConsoleTab* tab = findTab(db);
    return tab ? tab->filePath() : QString();
}

QString OdqConsole::tabTitle(OdDbDatabase* db) const {
    const OdqConsoleTab* tab = findTab(db);
    return tab ? tab->tabTitle() : QString();
}

bool OdqConsole::eventSlot(QEvent::Type type, OdDbDatabase* db, QObject*& receiver, const char*& slot) const {
    // The leading 1 is what Qt's SLOT macro puts before a signature. connect needs it, but
    // indexOfSlot doesn't, hence the slot + 1 below.
    static const std::map<QEvent::Type, const char*> kSignatures = {
        {QEvent::MouseButtonPress, "1slotMouseButtonPress(IqView*,QEvent*,bool&)"},
        {QEvent::MouseButtonRelease, "1slotMouseButtonRelease(IqView*,QEvent*,bool&)"},
        {QEvent::MouseButtonDblClick, "1slotMouseDoubleClick(IqView*,QEvent*,bool&)"},
        {QEvent::MouseMove, "1slotMouseMove(IqView*,QEvent*,bool&)"},
        {QEvent::KeyPress, "1slotKeyPress(IqView*,QEvent*,bool&)"},
        {QEvent::KeyRelease, "1slotKeyRelease(IqView*,QEvent*,bool&)"},
        {QEvent::Wheel, "1slotMouseWheel(IqView*,QEvent*,bool&)"},
        {QEvent::TouchBegin, "1slotTouchPressed(IqView*,QEvent*,bool&)"},
        {QEvent::TouchUpdate, "1slotTouchMove(IqView*,QEvent*,bool&)"},
        {QEvent::TouchEnd, "1slotTouchReleased(IqView*,QEvent*,bool&)"},
    };
    const auto found = kSignatures.find(type);
    // Set for every event type, and null when the drawing has no tab. The result speaks for the
    // slot alone.
    receiver = findTab(db);
    slot = found == kSignatures.end() ? nullptr : found->second;
    return slot && OdqConsoleTab::staticMetaObject.indexOfSlot(slot + 1) >= 0;
}

// Running commands

OdVariant OdqConsole::execute(const CommandText& command, OdDbDatabase* db) {
    // Without a drawing the current one is meant. The tab is created if need be and brought to the
    // front, unless its drawing is only compared.
    OdqConsoleTab* tab = getConsoleTab(db ? db : currentDatabase(), true);
    return tab ? tab->executeCommand(command) : OdVariant();
}

OdVariant OdqConsole::executeCommand(const QString& text, bool echo, OdDbDatabase* db) {
    return execute(CommandText::fromText(text, echo), db);
}

OdVariant OdqConsole::executeWords(const QStringList& words, bool echo, OdDbDatabase* db) {
    return execute(CommandText::fromWords(words, echo), db);
}

void OdqConsole::postponeCommand(const QString& text, bool echo, OdDbDatabase* db, int delayMs) {
    // The drawing is settled now and not when the delay is over, so a change of tabs in between
    // doesn't redirect the command.
    m_queue.post({CommandText::fromText(text, echo), db ? db : currentDatabase()}, delayMs);
}

void OdqConsole::postponeWords(const QStringList& words, bool echo, OdDbDatabase* db, int delayMs) {
    m_queue.post({CommandText::fromWords(words, echo), db ? db : currentDatabase()}, delayMs);
}

QString OdqConsole::findPostponedCommand(const QString& prefix, OdDbDatabase* db) const {
    return m_queue.find(prefix, db ? db : currentDatabase());
}

void OdqConsole::executeOrDefer(OdDbDatabase* db, const QString& text) {
    cancelThenRun(db, CommandText::fromText(text, true));
}

void OdqConsole::executeWordsOrDefer(OdDbDatabase* db, const QStringList& words) {
    cancelThenRun(db, CommandText::fromWords(words, true));
}

void OdqConsole::cancelThenRun(OdDbDatabase* db, const CommandText& command) {
    // The drawing may be gone by the second attempt.
    tryUntilDone(this, [=, left = db]() mutable { return runIfFree(std::exchange(left, nullptr), command); });
}

// False means that something still has to end, and that the caller should try again.
bool OdqConsole::runIfFree(OdDbDatabase* db, const CommandText& command) {
    const OdqConsoleTab* tab = tabFor(db);
    // One that runs beside a tool makes way for the next: two would ask for points at once.
    const bool hasGuest = tab && runsBesideOthers(tab->commandState().command);
    const bool isGuest = runsBesideOthers(odedRegCmds()->lookupCmd(command.commandName()));
    // A command that may run beside a tool cancels nothing and waits only while others are at
    // work. Any other, or a second one of that sort, cancels what runs and comes back when that
    // has ended.
    if (isGuest && !hasGuest ? isBusy() : cancelRunningCommand(db))
        return false;
    // Runs in the drawing that is current by now, which need not be the one whose command was
    // cancelled.
    execute(command, nullptr);
    return true;
}

OdVariant OdqConsole::runScript(const QString& fileName, OdDbDatabase* db, bool* opened) {
    // Set first, so that the caller finds a defined value even when there is no tab.
    if (opened)
        *opened = false;
    OdqConsoleTab* tab = getConsoleTab(db, true);
    return tab ? tab->runScript(fileName, opened) : OdVariant();
}

QString OdqConsole::evaluateDiesel(const QString& expression, OdDbDatabase* db) {
    return evaluateDieselIn(tabFor(db), expression);
}

void OdqConsole::putString(const QString& text, OdDbDatabase* db) {
    // Widgets may be used in their own thread only, so text from another one is dropped.
    if (text.isEmpty() || QThread::currentThread() != thread())
        return;
    if (OdqConsoleTab* tab = tabFor(db))
        tab->putString(text);
}

QString OdqConsole::currentCommandName() {
    const OdqConsoleTab* tab = currentTab();
    return tab ? tab->currentCommandName() : QString();
}

QString OdqConsole::runningCommandName(OdDbDatabase* db) const {
    const OdqConsoleTab* tab = tabFor(db);
    return tab ? tab->commandState().commandName : QString();
}

bool OdqConsole::isCommandRunning(OdDbDatabase* db) const {
    return !runningCommandName(db).isEmpty();
}

bool OdqConsole::isOpenRunning() const {
    return anyLevel(tabs(), [](const CommandState& state) { return state.commandName == u"open"; });
}

bool OdqConsole::isBusy() const {
    const int loopLevel = thread()->loopLevel();
    // A command started at loop level 1 that waits in a loop of its own raises the level to 2, and
    // so doesn't count as busy. Asked at level 1 again, or from code that the command calls
    // directly, it does.
    return InputWait::isEnding() ||
           anyLevel(tabs(), [=](const CommandState& state) { return state.running && state.loopLevel >= loopLevel; });
}

bool OdqConsole::hasPendingInput(OdDbDatabase* db) const {
    const OdqConsoleTab* tab = findTab(db);
    return tab && !tab->commandState().pending->isEmpty();
}

bool OdqConsole::hasPendingInput(const OdDbCommandContext& context) const {
    const auto* plain = odCast<ExDbCommandContext>(&context);
    const auto* ownInput = plain ? odCast<ExStringIO>(&plain->baseIO()) : nullptr;
    // A context may bring answers of its own; they count as well as those waiting in the tab of
    // its drawing.
    return (ownInput && !ownInput->isEmpty()) || hasPendingInput(context.database());
}

bool OdqConsole::hasPendingInput() const {
    return hasPendingInput(currentDatabase());
}

QString OdqConsole::takePendingWord() {
    const OdqConsoleTab* tab = currentTab();
    return tab ? tab->commandState().pending->nextWord() : QString();
}

bool OdqConsole::cancelRunningCommand(OdDbDatabase* db) {
    OdqConsoleTab* tab = tabFor(db);
    return tab && tab->cancelRunning();
}

bool OdqConsole::abortCommand(OdDbDatabase* db) {
    const OdqConsoleTab* tab = tabFor(db);
    // The empty command means that nothing is to run after the cancelling.
    return tab && tab->commandContext().cancelForCommand({}, CommandContextImpl::AllCommands);
}

bool OdqConsole::abortAllCommands() {
    bool any = false;
    // No short circuit here: every tab has to be cancelled, even after one has already answered
    // true.
    for (const OdqConsoleTab* tab : tabs())
        any |= tab->commandContext().cancelForCommand({}, CommandContextImpl::AllCommands);
    return any;
}

void OdqConsole::tryUntilDone(QObject* owner, const std::function<bool()>& attempt) {
    // Begins as true, so that an attempt which ends with an error isn't repeated.
    bool isDone = true;
    guarded([&] { isDone = attempt(); });
    if (isDone)
        return;
    // Counts the waiting timers, so that goOnTyping leaves the keyboard alone meanwhile. The count
    // drops before the next attempt, which raises it again if it has to wait once more.
    ++m_waitingAttempts;
    // The owner may be destroyed during the delay; the QPointer is null then, and the attempt is
    // given up.
    QTimer::singleShot(kRetryMs, this, [=, living = QPointer(owner)] {
        --m_waitingAttempts;
        if (living)
            tryUntilDone(owner, attempt);
    });
}

void OdqConsole::interruptInput(std::exception_ptr error, OdDbDatabase* db) {
    if (const OdqConsoleTab* tab = tabFor(db))
        tab->commandContext().interruptInput(std::move(error));
}

int OdqConsole::execDialog(QDialog& dialog) {
    const OdqConsoleTab* tab = currentTab();
    // While the command itself waits, the dialog comes from somewhere else, such as a button.
    return tab && !tab->commandState().wait ? tab->commandContext().execDialog(dialog) : dialog.exec();
}

// Selection and panels

OdDbSelectionSetPtr OdqConsole::workingSelectionSet(OdDbDatabase* db) {
    OdqConsoleTab* tab = tabFor(db);
    return tab ? tab->workingSelectionSet() : nullptr;
}

void OdqConsole::fireSelectionChanged(OdDbDatabase* db) {
    if (OdqConsoleTab* tab = tabFor(db))
        tab->fireSelectionChanged();
}

void OdqConsole::deselectAll(OdDbDatabase* db) {
    if (OdqConsoleTab* tab = tabFor(db))
        tab->deselectAll();
}

int OdqConsole::viewMode(OdDbDatabase* db) const {
    const OdqConsoleTab* tab = tabFor(db);
    return tab ? tab->viewMode() : 0;
}

void OdqConsole::setViewMode(OdDbDatabase* db, int mode) {
    // Any mode other than 0 means panning.
    if (OdqConsoleTab* tab = tabFor(db))
        tab->setViewMode(mode ? OdqConsoleTab::PanMode : OdqConsoleTab::SelectMode);
}

QWidget* OdqConsole::drawToolbar() const {
    return m_drawToolbar;
}

void OdqConsole::attachToDrawToolbar(QWidget* panel) {
    if (m_drawToolbar)
        m_drawToolbar->attach(*panel);
}

bool OdqConsole::isSnapBarVisible() const {
    // isHidden tells whether the bar itself was hidden; isVisible would also be false while the
    // main window is.
    return m_snapBar && !m_snapBar->isHidden();
}

void OdqConsole::setSnapBarVisible(bool visible) {
    // Remembered even when there is no bar, and applied again by currentTabChanged.
    m_snapBarWanted = visible;
    if (m_snapBar)
        m_snapBar->setVisible(visible);
}
