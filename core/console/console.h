#pragma once

#include "core/console/command_names.h"
#include "core/console/postponed_queue.h"
#include "core/services/iq_console.h"
#include "core/widgets/dock_tab_panel.h"

class OdqConsoleTab;
class WfSnapBarWidget;
class QDialog;
class WfDrawToolbarWidget;

/// The console service: the dock with one tab per drawing, the queue of postponed commands, and the shortcuts of the
/// drawing work. It lives as long as the console module is loaded.
class OdqConsole : public QObject, public IqConsole {
    Q_OBJECT
    Q_INTERFACES(IqConsole)

public:
    /// How soon to look again whether running commands have made way.
    static constexpr int kRetryMs = 10;

    explicit OdqConsole(const CommandNames& commandNames);
    ~OdqConsole() override;

    /// The tab of a drawing, or for null the one without drawing. With `create` it is made when it is missing, and
    /// becomes the current one.
    OdqConsoleTab* getConsoleTab(OdDbDatabase* db, bool create, const QString& filePath = {});
    OdqConsoleTab* findTab(const OdDbDatabase* db) const;
    OdqConsoleTab* currentTab() const;
    /// Those of closed drawings whose commands are still ending included.
    QList<OdqConsoleTab*> tabs() const;
    /// At the end of the program; asks nothing.
    void closeAllTabs();
    /// Closes none of them unless the user lets go of all. Those that are closed already don't matter.
    bool closeDatabases(const QList<OdDbDatabase*>& databases);
    void showConsole(bool shown);
    /// Gives the keyboard back to who has typed a command that ended, and clicked in the drawing for it. Not when that
    /// has made way for something else.
    void goOnTyping();

    OdVariant execute(const CommandText& command, OdDbDatabase* db);
    /// abortCommand() for all drawings.
    bool abortAllCommands();
    /// Whether events are being let in by a command that is at work, rather than waiting.
    bool isBusy() const;

    OdVariant executeCommand(const QString& text, bool echo, OdDbDatabase* db) override;
    OdVariant executeWords(const QStringList& words, bool echo, OdDbDatabase* db) override;
    void postponeCommand(const QString& text, bool echo, OdDbDatabase* db, int delayMs) override;
    void postponeWords(const QStringList& words, bool echo, OdDbDatabase* db, int delayMs) override;
    QString findPostponedCommand(const QString& prefix, OdDbDatabase* db) const override;
    void executeOrDefer(OdDbDatabase* db, const QString& text) override;
    void executeWordsOrDefer(OdDbDatabase* db, const QStringList& words) override;
    OdVariant runScript(const QString& fileName, OdDbDatabase* db, bool* opened) override;
    QString evaluateDiesel(const QString& expression, OdDbDatabase* db) override;
    void putString(const QString& text, OdDbDatabase* db) override;

    QString currentCommandName() override;
    QString runningCommandName(OdDbDatabase* db) const override;
    bool isCommandRunning(OdDbDatabase* db) const override;
    bool isOpenRunning() const override;
    bool hasPendingInput(OdDbDatabase* db) const override;
    bool hasPendingInput(const OdDbCommandContext& context) const override;
    bool hasPendingInput() const override;
    QString takePendingWord() override;
    bool cancelRunningCommand(OdDbDatabase* db) override;
    bool abortCommand(OdDbDatabase* db) override;
    void tryUntilDone(QObject* owner, const std::function<bool()>& attempt) override;
    void interruptInput(std::exception_ptr error, OdDbDatabase* db) override;
    int execDialog(QDialog& dialog) override;
    QStringList commandNames() const override { return m_commandNames.keys(); }

    OdDbDatabase* currentDatabase() const override;
    QList<OdDbDatabase*> openDatabases() const override;
    void addDatabase(OdDbDatabase* db, const QString& filePath) override { getConsoleTab(db, true, filePath); }
    bool activateDatabase(OdDbDatabase* db) override;
    bool closeDatabase(OdDbDatabase* db) override { return db && closeDatabases({db}); }
    bool isTabClosed(OdDbDatabase* db) const override;
    OdDbCommandContext* commandContext(OdDbDatabase* db) override;
    OdDbCommandContext* commandContext() override { return commandContext(currentDatabase()); }
    QString filePath(OdDbDatabase* db) const override;
    QString tabTitle(OdDbDatabase* db) const override;
    bool eventSlot(QEvent::Type type, OdDbDatabase* db, QObject*& receiver, const char*& slot) const override;

    OdSmartPtr<OdDbSelectionSet> workingSelectionSet(OdDbDatabase* db) override;
    void fireSelectionChanged(OdDbDatabase* db) override;
    void deselectAll(OdDbDatabase* db) override;
    int viewMode(OdDbDatabase* db) const override;
    void setViewMode(OdDbDatabase* db, int mode) override;

    bool isTyping() const override;
    bool isInConsole(const QWidget& widget) const override;
    bool isConsoleOpen() const override { return m_panel.isPanelInFront(); }
    QWidget* drawToolbar() const override;
    void attachToDrawToolbar(QWidget* panel) override;
    bool isSnapBarVisible() const override;
    void setSnapBarVisible(bool visible) override;

private:
    /// For a null `db` the current tab.
    OdqConsoleTab* tabFor(const OdDbDatabase* db) const { return db ? findTab(db) : currentTab(); }
    void placePanel();
    void cancelThenRun(OdDbDatabase* db, const CommandText& command);
    bool runIfFree(OdDbDatabase* db, const CommandText& command);
    void currentTabChanged();
    bool mayClose(OdqConsoleTab& tab);
    bool settleChanges(OdqConsoleTab& tab);
    void closeDatabaseTab(OdqConsoleTab& tab);
    QWidget* successorOf(OdqConsoleTab& tab) const;

    // console_shortcuts.cpp
    void createShortcuts();
    void createSnapBar();
    OdqConsoleTab* tabOfActiveWindow() const;
    void runInTabView(const char* command);
    void runTool(OdqConsoleTab& tab, const char* command, bool echo);
    void togglePanel(const char* service, const char* stateVariable, const QString& showCommand);

    const CommandNames& m_commandNames;
    WfDockTabPanel m_panel;
    PostponedQueue m_queue{*this};
    QList<QPointer<OdqConsoleTab>> m_tabs;
    QPointer<WfSnapBarWidget> m_snapBar;
    QPointer<WfDrawToolbarWidget> m_drawToolbar;
    bool m_snapBarWanted = true;
    int m_waitingAttempts = 0; ///< Those of tryUntilDone() that something is still in the way of.
};

/// Null while the console module isn't loaded.
OdqConsole* getOdqConsole();
/// The tab of a drawing, or for null the one without drawing; null when there is none.
OdqConsoleTab* consoleTabOf(const OdDbDatabase* db);
