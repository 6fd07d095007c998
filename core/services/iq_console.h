#pragma once

#include "core/services/iq_application.h"
#include "kit/base/variant.h"

#include <QEvent>
#include <QList>
#include <QObject>
#include <QStringList>

#include <functional>

class OdDbCommandContext;
class OdDbDatabase;
class OdDbSelectionSet;
class QDialog;

/// The console service, "oda.IqConsole": everything that the user does to a drawing is a command run here.
///
/// A null `db` means the current drawing, unless it says otherwise. For a drawing without console tab an operation
/// does nothing and answers null, false or nothing. No operation lets a command's error through. GUI thread only.
class IqConsole {
public:
    /// For postponed commands: whichever drawing is current when their turn comes.
    static OdDbDatabase* anyDatabase() { return reinterpret_cast<OdDbDatabase*>(~uintptr_t(0)); }

    /// Runs a command line as a person would write it, and returns when it has ended. A leading "^C" cancels what
    /// is running first, a leading apostrophe turns the echo off. Never put text from outside in it.
    virtual OdVariant executeCommand(const QString& text, bool echo = true, OdDbDatabase* db = nullptr) = 0;
    /// Runs one command with finished answers: {"open", path}, or {"^C", "open", path}. The answers may be anything;
    /// those that the command doesn't ask for are dropped.
    virtual OdVariant executeWords(const QStringList& words, bool echo = true, OdDbDatabase* db = nullptr) = 0;
    /// Queues a command for a later turn of the event loop. What was queued together waits for the end of each other:
    /// start commands that ask for input with executeOrDefer().
    virtual void postponeCommand(const QString& text, bool echo = true, OdDbDatabase* db = nullptr,
                                 int delayMs = 0) = 0;
    virtual void postponeWords(const QStringList& words, bool echo = true, OdDbDatabase* db = nullptr,
                               int delayMs = 0) = 0;
    /// The text of the first queued command that begins with `prefix`; empty when there is none.
    virtual QString findPostponedCommand(const QString& prefix, OdDbDatabase* db = nullptr) const = 0;
    /// Cancels what runs in `db`; when that has ended, runs the command in the current drawing. One that only changes
    /// what is shown cancels nothing.
    virtual void executeOrDefer(OdDbDatabase* db, const QString& text) = 0;
    virtual void executeWordsOrDefer(OdDbDatabase* db, const QStringList& words) = 0;
    /// A null `db` is the tab without drawing. Throws a cancel where the script has an error in itself.
    virtual OdVariant runScript(const QString& fileName, OdDbDatabase* db, bool* opened = nullptr) = 0;
    /// A text without "$(" comes back unchanged. An error is printed and gives an empty text.
    virtual QString evaluateDiesel(const QString& expression, OdDbDatabase* db = nullptr) = 0;
    virtual void putString(const QString& text, OdDbDatabase* db = nullptr) = 0;

    // The running command.

    /// The innermost running command of the current drawing, else "viewmode" or "select".
    virtual QString currentCommandName() = 0;
    /// The global name of the command at the innermost level, or nothing.
    virtual QString runningCommandName(OdDbDatabase* db = nullptr) const = 0;
    virtual bool isCommandRunning(OdDbDatabase* db = nullptr) const = 0;
    virtual bool isOpenRunning() const = 0;
    /// Whether answers are waiting to be asked for. A null `db` is the tab without drawing.
    virtual bool hasPendingInput(OdDbDatabase* db) const = 0;
    virtual bool hasPendingInput(const OdDbCommandContext& context) const = 0;
    virtual bool hasPendingInput() const = 0;
    virtual QString takePendingWord() = 0;
    /// Like Esc: ends the innermost wait. True when a command runs.
    virtual bool cancelRunningCommand(OdDbDatabase* db = nullptr) = 0;
    /// Cancels all running commands for good: every further request of theirs fails too. True when one runs.
    virtual bool abortCommand(OdDbDatabase* db = nullptr) = 0;
    /// For what has to cancel first: `attempt` does so and answers false while something still runs. It is made again
    /// and again until it answers true, or until `owner` dies.
    virtual void tryUntilDone(QObject* owner, const std::function<bool()>& attempt) = 0;
    /// Ends the innermost wait, which then throws `error` in its command: `std::make_exception_ptr(OdEdKeyword(...))`.
    /// This is how buttons and panels end an input; it does nothing when nothing waits.
    virtual void interruptInput(std::exception_ptr error, OdDbDatabase* db = nullptr) = 0;
    /// See execDialog() in core/widgets/dialog.h.
    virtual int execDialog(QDialog& dialog) = 0;
    /// Lower-case, sorted.
    virtual QStringList commandNames() const = 0;

    // Drawings.

    virtual OdDbDatabase* currentDatabase() const = 0;
    /// In the order of opening.
    virtual QList<OdDbDatabase*> openDatabases() const = 0;
    /// Gives the drawing a console tab, which keeps it alive, and makes it the current one, unless it is only there to
    /// be compared.
    virtual void addDatabase(OdDbDatabase* db, const QString& filePath = {}) = 0;
    virtual bool activateDatabase(OdDbDatabase* db) = 0;
    /// Cancels the drawing's commands and removes its tab. False when `db` is null or the user refuses.
    virtual bool closeDatabase(OdDbDatabase* db) = 0;
    virtual bool isTabClosed(OdDbDatabase* db) const = 0;
    /// For these three a null `db` is the tab without drawing.
    virtual OdDbCommandContext* commandContext(OdDbDatabase* db) = 0;
    virtual QString filePath(OdDbDatabase* db) const = 0;
    virtual QString tabTitle(OdDbDatabase* db) const = 0;
    virtual OdDbCommandContext* commandContext() = 0;
    /// The receiver and the slot `(IqView*, QEvent*, bool& accepted)` for a view's input of that type.
    virtual bool eventSlot(QEvent::Type type, OdDbDatabase* db, QObject*& receiver, const char*& slot) const = 0;

    // Selection.

    virtual OdSmartPtr<OdDbSelectionSet> workingSelectionSet(OdDbDatabase* db = nullptr) = 0;
    virtual void fireSelectionChanged(OdDbDatabase* db = nullptr) = 0;
    virtual void deselectAll(OdDbDatabase* db = nullptr) = 0;
    /// 1 when a drag with the left button pans, 0 when it selects.
    virtual int viewMode(OdDbDatabase* db = nullptr) const = 0;
    virtual void setViewMode(OdDbDatabase* db, int mode) = 0;

    // Panels.

    /// Whether the command line has the keyboard. Who types there stays there, whatever a command opens.
    virtual bool isTyping() const = 0;
    virtual bool isInConsole(const QWidget& widget) const = 0;
    /// False also while it lies behind another panel.
    virtual bool isConsoleOpen() const = 0;
    /// The frame over the drawings in which commands show their options; null before the first drawing.
    virtual QWidget* drawToolbar() const = 0;
    /// The caller keeps owning the panel, which leaves the frame when it dies.
    virtual void attachToDrawToolbar(QWidget* panel) = 0;
    virtual bool isSnapBarVisible() const = 0;
    virtual void setSnapBarVisible(bool visible) = 0;

protected:
    ~IqConsole() = default;
};

Q_DECLARE_INTERFACE(IqConsole, "oda.IqConsole")

/// Null while the console module isn't loaded.
inline IqConsole* getIqConsole() {
    return findService<IqConsole>();
}
