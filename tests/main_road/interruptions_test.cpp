/*
 * Starts the console's commands one after another, disturbs each while it runs, and then refuses
 * whatever is still asked until all has ended. The test body runs once for each interruption and
 * loops over the command names. Its steps are queued on the user and carried out by walk(), whose
 * result says whether they came through.
 */
#include "core/customization/customization.h"
#include "core/mainwindow/main_window.h"
#include "core/services/iq_console.h"
#include "kit/db/database.h"
#include "tests/core_support/application_test.h"
#include "tests/core_support/user.h"

#include <QApplication>
#include <QDialog>

#include <optional>

namespace {

// Pairs of a DXF group code and its value: a line from 0,0 to 100,0, the text "room" at 0,20 and a
// circle of radius 20 round 50,50.
constexpr char kPlan[] = "0\nSECTION\n2\nENTITIES\n"
                         "0\nLINE\n8\n0\n10\n0\n20\n0\n11\n100\n21\n0\n"
                         "0\nTEXT\n8\n0\n10\n0\n20\n20\n40\n10\n1\nroom\n"
                         "0\nCIRCLE\n8\n0\n10\n50\n20\n50\n40\n20\n"
                         "0\nENDSEC\n0\nEOF\n";

/// What a user does while a command waits.
struct Interruption {
    // Ends up in the test's name, where GoogleTest wants letters and digits without spaces.
    const char* name;
    std::function<void(WfMainWindow&)> act;
};

// GoogleTest finds this by argument lookup and prints the name instead of the object's bytes.
void PrintTo(const Interruption& interruption, std::ostream* out) {
    *out << interruption.name;
}

const Interruption kInterruptions[] = {
    {"ClosesTheDrawing", [](WfMainWindow&) { getIqConsole()->closeDatabase(getIqConsole()->currentDatabase()); }},
    {"GoesToTheOther",
     [](WfMainWindow&) { getIqConsole()->activateDatabase(getIqConsole()->openDatabases().value(0)); }},
    {"TakesAnotherTool",
     [](WfMainWindow&) { getIqConsole()->executeOrDefer(getIqConsole()->currentDatabase(), "measure_line"); }},
    {"Quits", [](WfMainWindow& window) { window.close(); }},
};

/// Says no to whatever asks, and presses Esc.
void refuseAll() {
    if (QWidget* popup = QApplication::activePopupWidget())
        popup->close();
    // Returns after one dialog. What lay behind it is met at the next tick, and commands are
    // aborted once no dialog is in the way.
    if (QWidget* asking = QApplication::activeModalWidget()) {
        auto* dialog = qobject_cast<QDialog*>(asking);
        return dialog ? dialog->reject() : void(asking->close());
    }
    for (OdDbDatabase* drawing : getIqConsole()->openDatabases())
        getIqConsole()->abortCommand(drawing);
    // Also runs when the interruption has closed every drawing and the loop above had nothing to
    // do.
    getIqConsole()->abortCommand();
}

/// Refuses until no loop of a command or dialog runs any more, also what only starts now.
class Refusal : public QObject {
public:
    Refusal() { startTimer(1); }

private:
    void timerEvent(QTimerEvent* event) override {
        // A new timer, since this one is silent until the answer returns, and an answer may bring the next question.
        killTimer(event->timerId());
        startTimer(1);
        refuseAll();
    }
};

class EveryCommand : public ApplicationTest, public testing::WithParamInterface<Interruption> {
protected:
    // Reopens just what the previous round closed, recognised by its path. The last drawing
    // becomes current, so that GoesToTheOther, which takes the first, really changes drawings.
    void openBothDrawings() {
        for (const char* name : {"a.dxf", "b.dxf"}) {
            const QString path = home.write(name, kPlan);
            const QList<OdDbDatabase*> drawings = getIqConsole()->openDatabases();
            if (std::none_of(drawings.begin(), drawings.end(),
                             [&](OdDbDatabase* drawing) { return getIqConsole()->filePath(drawing) == path; }))
                getIqConsole()->executeWords({"open", path}, false);
        }
        getIqConsole()->activateDatabase(getIqConsole()->openDatabases().last());
    }

    User user;
};

TEST_P(EveryCommand, CanBeInterrupted) {
    getIqConsole()->executeWords({"menu", kDefaultCustomizationFile}, false);
    mainWindow().show();
    for (const QString& name : getIqConsole()->commandNames()) {
        if (name == "quit")
            continue;
        SCOPED_TRACE(qPrintable(name));
        openBothDrawings();
        ASSERT_EQ(getIqConsole()->openDatabases().size(), 2);
        user.then([=] { getIqConsole()->executeOrDefer(getIqConsole()->currentDatabase(), name); });
        // An empty step between start and interruption gives the deferred command a turn to get
        // going.
        user.then([] {});
        user.then([this] { GetParam().act(mainWindow()); });
        // Filled in the last step, so its timer can't refuse anything before the interruption. It
        // dies with this round and leaves the next command alone.
        std::optional<Refusal> refusal;
        user.then([&] { refusal.emplace(); });
        ASSERT_TRUE(user.walk());
    }
}

INSTANTIATE_TEST_SUITE_P(User, EveryCommand, testing::ValuesIn(kInterruptions),
                         [](const auto& info) { return std::string(info.param.name); });

} // namespace
