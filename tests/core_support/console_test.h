#pragma once

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "kit/db/database.h"
#include "tests/core_support/application_test.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <deque>

class QLineEdit;

/// The console with one drawing, commands that a test defines, and a user who acts when commands wait.
class ConsoleTest : public ApplicationTest, public QObject {
protected:
    using Work = std::function<void(OdDbCommandContext&)>;

    ConsoleTest();
    ~ConsoleTest() override;

    static OdqConsoleTab& tab() { return *getOdqConsole()->currentTab(); }
    static QLineEdit& commandLine();

    /// The command notes "name(" when it starts and, by a destructor, ")" when it ends; before that, what it throws.
    void define(const QString& name, const Work& work, uint32_t flags = OdEdCommand::kNoUndoMarker,
                const QString& key = {});
    void note(const QString& text) { notes += text; }
    /// Has the user do `act` when the acts before it have begun and a command waits. Its own commands may wait too.
    void atWait(std::function<void()> act);
    /// Types the text into the command line and presses Enter. The transcript repeats it before what the command says,
    /// unless it begins with an apostrophe.
    static void type(const QString& text);
    QString writeScript(const QString& name, const QString& text) const;

    QString notes;
    OdDbDatabase* drawing = addDrawing("/plans/Plan.DWG");

private:
    void timerEvent(QTimerEvent*) override;

    QTemporaryDir m_folder;
    QStringList m_defined;
    std::deque<std::function<void()>> m_acts;
    int m_timer = 0;
};
