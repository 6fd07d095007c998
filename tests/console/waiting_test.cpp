/*
 * Tests how the console behaves while a command waits for input: what ends the wait, what may run
 * inside it and what follows. Each test queues the user's acts with atWait and then starts a
 * command, whose executeCommand call returns after the acts have played out in its waits. Commands
 * made with define write into notes, so a string such as "pick(cancel)next()" shows both the
 * nesting and the order of events. The queue must be filled before the command starts, since
 * nothing else would end its wait.
 */
#include "core/mainwindow/main_window.h"
#include "core/services/command.h"
#include "tests/core_support/console_test.h"

#include <QAbstractEventDispatcher>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

using namespace OdEd;

namespace {

class Waiting : public ConsoleTest {
protected:
    Waiting() {
        define("next", [](auto&) {});
        // Flags 0 replace the default kNoUndoMarker, which makes this an editing command. Started
        // while another such command waits, it cancels that one; started while "pick" waits, it
        // runs inside the wait.
        define(
            "edit", [](auto&) {}, 0);
        // Notes the x of its point, so a click at 7,0 gives "pick(7)".
        define("pick", [this](auto& context) { note(QString::number(context.userIO().getPoint("Point").x)); });
    }
};

TEST_F(Waiting, WhateverEndsAnyRequestArrivesInTheCommandAndTheNextOneStarts) {
    // kInpThrowEmpty turns an empty answer into an exception. The right click below needs it to
    // end each of these requests.
    const std::pair<const char*, Work> requests[] = {
        {"point", [](auto& c) { c.userIO().getPoint("", kInpThrowEmpty); }},
        {"string", [](auto& c) { c.userIO().getString("", kInpThrowEmpty); }},
        {"keyword", [](auto& c) { c.userIO().getKeyword("", "Yes No", 0, kInpThrowEmpty); }},
        {"int", [](auto& c) { c.userIO().getInt("", kInpThrowEmpty); }},
        {"real", [](auto& c) { c.userIO().getReal("", kInpThrowEmpty); }},
        {"color", [](auto& c) { c.userIO().getColor("", kInpThrowEmpty); }},
        {"angle", [](auto& c) { c.userIO().getAngle("", kInpThrowEmpty); }},
        {"distance", [](auto& c) { c.userIO().getDist("", kInpThrowEmpty); }},
    };
    // The expected notes leave out the final "next()", which the loop adds to each.
    struct Ending {
        const char* name;
        std::function<void()> act;
        const char* notes;
    };
    // Errors with a class of their own are noted by name and the others by code: here 467 for the
    // right click and 466 for eModeChanged.
    const Ending endings[] = {
        {"Esc", [] { tab().cancelCommand(); }, "ask(cancel)"},
        {"right click", [] { tab().rightClick(); }, "ask(467)"},
        {"option panel", [] { console().interruptInput(std::make_exception_ptr(OdError(eModeChanged))); }, "ask(466)"},
        {"button", [] { console().interruptInput(std::make_exception_ptr(OdEdKeyword(1, "Next"))); },
         "ask(keyword Next)"},
        {"editing command", [] { console().executeCommand("edit"); }, "ask(cancel)edit()"},
        {"macro", [] { console().executeCommand("^C^C next"); }, "ask(cancel)next()"},
        {"typed macro", [] { type("^C^Cnext"); }, "ask(cancel)next()"},
        {"posted macro",
         [] {
             // The cancel and the command are separate words here, not one macro text.
             console().postponeWords({"^C", "next"});
         },
         "ask(cancel)next()"},
        {"closed tab", [] { console().closeDatabase(console().currentDatabase()); }, "ask(cancel)"},
        {"quit", [] { console().executeCommand("quit"); }, "ask(cancel)"},
        {"posted quit", [] { console().postponeCommand("quit"); }, "ask(cancel)"},
    };
    // Eight requests times eleven endings make 88 runs.
    for (const auto& [request, work] : requests) {
        // Flags 0 are needed for the "editing command" case, since "edit" would otherwise run
        // inside the wait.
        define("ask", work, 0);
        for (const Ending& ending : endings) {
            SCOPED_TRACE(std::string(ending.name) + " during " + request);
            notes.clear();
            // Some endings close the drawing or quit, so each run gets a new one to work in.
            addDrawing("a.dwg");
            atWait(ending.act);
            console().executeCommand("ask");
            // A posted command may start after "ask" has returned. Without this wait the notes
            // could be compared too early.
            ASSERT_TRUE(waitFor([] { return console().findPostponedCommand("", IqConsole::anyDatabase()).isEmpty(); }));
            QCoreApplication::processEvents();
            // Shows that the console still takes commands after the ending. For "macro" the notes
            // become "ask(cancel)next()next()".
            console().executeCommand("next");
            EXPECT_EQ(notes, ending.notes + QString("next()"));
            EXPECT_FALSE(console().isCommandRunning());
            EXPECT_FALSE(tab().transcript().contains("Error"));
        }
    }
}

TEST_F(Waiting, AMacroOrARibbonButtonAlsoEndsCommandsThatAreNoEdits) {
    // "pick" has the default flags, so a plain "edit" would not end it, but the leading ^C^C does.
    atWait([] { console().executeCommand("^C^C next"); });
    console().executeCommand("pick");
    EXPECT_EQ(notes, "pick(cancel)next()");
    EXPECT_EQ(tab().transcript(), "命令: pick\nCommand \"pick\" was canceled by next one\n命令: next");

    notes.clear();
    atWait([] { console().executeOrDefer(nullptr, "next"); });
    console().executeCommand("pick");
    // The deferred command may run after "pick" has returned, hence the wait for the notes.
    EXPECT_TRUE(waitFor([this] { return notes == "pick(cancel)next()"; }));
}

// The first act runs "edit" to its end inside the outer wait, the second starts an inner "pick",
// the third cancels that one, and the fourth finds the outer wait still open.
TEST_F(Waiting, OtherCommandsRunInsideTheWaitAndItGoesOn) {
    atWait([] { console().executeCommand("edit"); });
    atWait([] { type("'pick"); });
    atWait([] { tab().cancelCommand(); });
    atWait([] {
        EXPECT_EQ(console().currentCommandName(), "pick");
        // This request lacks kInpThrowEmpty, so the right click does not end it and the point
        // still answers with 7.
        tab().rightClick();
        tab().deliverPoint({7, 0, 0});
    });
    console().executeCommand("pick");
    EXPECT_EQ(notes, "pick(edit()pick(cancel)7)");
    EXPECT_EQ(console().currentCommandName(), "viewmode");
}

// Nine acts each start a "pick" within the wait of the one before, which makes ten with the
// outermost. The first point, 0, goes to the innermost and the last, 9, to the outermost.
TEST_F(Waiting, TenLevelsAreAnsweredFromTheInsideOut) {
    for (int level = 1; level < 10; ++level)
        atWait([] { console().executeCommand("pick"); });
    for (int level = 0; level < 10; ++level)
        atWait([level] { tab().deliverPoint({double(level), 0, 0}); });
    console().executeCommand("pick");
    EXPECT_EQ(notes, QString("pick(").repeated(10) + "0)1)2)3)4)5)6)7)8)9)");
}

// The inner command belongs to the other drawing and sits on top of the outer one's wait. Ending
// the outer wait therefore has to unwind the inner one first, as a cancel, before the outer
// command gets its own reason.
TEST_F(Waiting, AnOuterWaitEndsTheInnerOneOfAnotherDrawingFirstAndOnlyItsFirstReasonCounts) {
    OdDbDatabase* other = addDrawing("other.dwg");
    atWait([=] { console().executeCommand("pick", true, other); });
    atWait([this] {
        console().interruptInput(std::make_exception_ptr(OdError(eStepBack)), drawing);
        // Comes second, so the outer command still gets eStepBack, noted as 468, and not a cancel.
        console().cancelRunningCommand(drawing);
        // A wait that is already ending takes no answer.
        EXPECT_FALSE(consoleTabOf(drawing)->deliverPoint({}));
    });
    console().executeCommand("pick", true, drawing);
    EXPECT_EQ(notes, "pick(pick(cancel)468)");
}

// Both acts come before the command gets to run on. The point answers the first request, and the
// cancel is kept for the next wait of the same command; if the command ends without one, the
// cancel is dropped.
TEST_F(Waiting, EscRightBehindAnAnswerIsForTheNextWait) {
    define("two", [this](auto& context) {
        note(QString::number(context.userIO().getPoint("From").x) + ' ');
        context.userIO().getPoint("To");
    });
    atWait([] {
        tab().deliverPoint({7, 0, 0});
        tab().cancelCommand();
    });
    console().executeCommand("two");
    EXPECT_EQ(notes, "two(7 cancel)");
    notes.clear();
    atWait([] {
        tab().deliverPoint({7, 0, 0});
        tab().cancelCommand();
    });
    console().executeCommand("pick");
    // Were the earlier cancel still pending, this "pick" would note "cancel" instead of 8.
    atWait([] { tab().deliverPoint({8, 0, 0}); });
    console().executeCommand("pick");
    EXPECT_EQ(notes, "pick(7)pick(8)") << "the command that it was for has ended";
}

// EXPECT_THROW catches the first cancel inside the command, so it is not noted. The command is
// closing by then, so getString throws at once, and that is the one "cancel" in the notes.
TEST_F(Waiting, ACommandThatSwallowsItsCancelCannotWaitAgain) {
    define("stubborn", [](auto& context) {
        EXPECT_THROW(context.userIO().getPoint(""), OdEdCancel);
        EXPECT_TRUE(consoleContext(context).isClosing());
        context.userIO().getString("");
    });
    define("close", [](auto&) {});
    atWait([] { console().executeCommand("^C^C close"); });
    console().executeCommand("stubborn");
    EXPECT_EQ(notes, "stubborn(cancel)close()");
}

TEST_F(Waiting, TheTabOfAClosedDrawingLivesUntilItsCommandHasEnded) {
    // Turns null when the tab is destroyed, which makes the moment of its end visible.
    const QPointer<OdqConsoleTab> closing = &tab();
    // Keeps the database alive past its closing, so that its references can be counted at the end.
    // A count of 1 means that this is the last one.
    const OdDbDatabasePtr held = drawing;
    atWait([&] {
        console().executeCommand("^C^C next");
        // The drawing closes while its command is still on the stack: the console counts it as
        // closed at once, yet the tab must stay. The "next" asked for just before is dropped with
        // it, so the notes hold no "next()".
        EXPECT_TRUE(console().closeDatabase(drawing));
        EXPECT_TRUE(closing);
        EXPECT_TRUE(console().isTabClosed(drawing));
        EXPECT_TRUE(console().openDatabases().isEmpty());
    });
    console().executeCommand("pick");
    EXPECT_EQ(notes, "pick(cancel)");
    EXPECT_FALSE(closing);
    EXPECT_EQ(held->numRefs(), 1);
}

// Acts start when a tab has a wait, so execDialog must register one just as a request for input
// does. The cancel then closes the dialog and arrives as an exception.
TEST_F(Waiting, ADialogOfTheCommandIsClosedByACancel) {
    define("dialog", [](auto& context) {
        QDialog dialog;
        consoleContext(context).execDialog(dialog);
    });
    atWait([] { console().postponeCommand("^C^C next"); });
    console().executeCommand("dialog");
    EXPECT_EQ(notes, "dialog(cancel)next()");
}

TEST_F(Waiting, QuitGetsPastAPostedCommandThatWaits) {
    // The window starts hidden, so without this the check for its disappearance would pass at
    // once.
    mainWindow().show();
    atWait([this] { mainWindow().close(); });
    console().postponeCommand("pick");
    EXPECT_TRUE(waitFor([this] { return !mainWindow().isVisible(); }));
    EXPECT_EQ(notes, "pick(cancel)");
}

// "pick" and "edit" are posted together, so "edit" stays behind the waiting "pick". "next" is
// posted from within the wait and runs there, before the cancel lets "edit" go.
TEST_F(Waiting, APostedCommandThatWaitsHoldsUpOnlyWhatWasPostedWithIt) {
    console().postponeCommand("pick");
    console().postponeCommand("edit");
    atWait([this] {
        console().postponeCommand("next");
        // Runs an event loop inside the act, in which the posted command gets its turn.
        EXPECT_TRUE(waitFor([this] { return notes == "pick(next()"; }));
        tab().cancelCommand();
    });
    EXPECT_TRUE(waitFor([this] { return notes == "pick(next()cancel)edit()"; })) << notes.toStdString();
}

TEST_F(Waiting, AClickOnADefaultInQuotesAnswersWithoutThem) {
    // Quotes and outer blanks are stripped: "" in quotes gives an empty answer, and " Yes " gives
    // "Yes".
    for (const auto& [link, answer] : {std::pair("\"Cat\"", "Cat"), {"\"\"", ""}, {" Yes ", "Yes"}}) {
        define("name", [&](auto& context) { EXPECT_EQ(context.userIO().getString("", kGstAllowSpaces), answer); });
        atWait([link = link] { tab().keywordByParam(link); });
        console().executeCommand("name");
    }
}

TEST_F(Waiting, TheEndOfTheEventLoopsIsACancel) {
    atWait([] { QCoreApplication::exit(); });
    // The second "pick" must not start, as the cancel drops the rest of the words.
    console().executeCommand("pick pick");
    EXPECT_EQ(notes, "pick(cancel)");

    // Qt runs no further loop until the main one has run, and the next tests need theirs.
    QMetaObject::invokeMethod(qApp, "quit", Qt::QueuedConnection);
    QCoreApplication::exec();
}

TEST_F(Waiting, SleepsInsteadOfPolling) {
    QCoreApplication::processEvents();
    int wakeUps = 0;
    QObject counter;
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, &counter,
                     [&] { ++wakeUps; });
    // Not atWait, whose timer ticks every millisecond and would itself wake the dispatcher far
    // more than 20 times in these 300 ms.
    QTimer::singleShot(300, [] { tab().cancelCommand(); });
    console().executeCommand("pick");
    EXPECT_LT(wakeUps, 20);
}

class StepsBack : public WfBaseCommand {
    void run(OdDbCommandContext& context) override {
        try {
            context.userIO().getPoint("");
        } catch (const OdError& error) {
            context.userIO().putString(QString::number(error.code()));
        }
    }
    // The code is set for every key but counts only with the answer true: the key A leaves the
    // request open for the second act.
    bool keyPress(QKeyEvent* event, OdResult& code) override {
        code = eStepBack;
        return event->key() == Qt::Key_Backspace;
    }
};

TEST_F(Waiting, AKeyOfTheViewReachesTheRunningCommandAndEndsItsRequest) {
    const CommandGroup group("Keys", {command<StepsBack>("steps")});
    const auto offer = [](QEvent::Type type, int key) {
        QKeyEvent event(type, key, {});
        return tab().offerKey(&event);
    };
    atWait([&] { EXPECT_FALSE(offer(QEvent::KeyRelease, Qt::Key_Backspace) || offer(QEvent::KeyPress, Qt::Key_A)); });
    atWait([&] { EXPECT_TRUE(offer(QEvent::KeyPress, Qt::Key_Backspace)); });
    // The apostrophe keeps the command out of the transcript, which leaves just the code 468 that
    // run() prints.
    console().executeCommand("'steps");
    EXPECT_EQ(tab().transcript(), "468");
    EXPECT_FALSE(offer(QEvent::KeyPress, Qt::Key_Backspace));
}

// The notes run together: "L 1", then y 20 and 40, the keyword's index 1 and "two words" give "L
// 120401two words".
TEST_F(Waiting, TypedWordsLinksAndClicksAnswerAndAreEchoed) {
    define("ask", [this](auto& context) {
        OdDbUserIO& io = context.userIO();
        note(io.getString("Line one\nName:"));
        note(QString::number(io.getPoint("Corner").y));
        note(QString::number(io.getPoint("Opposite").y));
        note(QString::number(io.getKeyword("Mode [Window/Crossing] <Window>:", "Window Crossing", 0)));
        note(io.getString("Text", kGstAllowSpaces));
        io.getPoint("Far");
    });
    auto* prompt = tab().findChild<QLabel*>();
    // With text in the line, the cancel clears the text and leaves the request open. A point is
    // refused, as a string is asked for.
    atWait([] {
        commandLine().setText("oops");
        tab().cancelCommand();
        EXPECT_EQ(commandLine().text(), "");
        EXPECT_FALSE(tab().deliverPoint({}));
    });
    // A name may have blanks; what follows a point is the next answer.
    atWait([] { type("L 1"); });
    // 10,20 answers "Corner" and the rest answers "Opposite", which therefore has no line in the
    // transcript.
    atWait([] { type("10,20 30,40"); });
    atWait([=] {
        EXPECT_TRUE(prompt->text().contains("<a href=\"Crossing\">"));
        emit prompt->linkActivated("Crossing");
    });
    atWait([] { type("two words"); });
    // A coordinate this long shows that the echo does not round it.
    atWait([] { tab().deliverPoint({35123456.789, 2, 0}); });
    console().executeCommand("ask");

    EXPECT_EQ(notes, "ask(L 120401two words)");
    EXPECT_EQ(tab().transcript(),
              "命令: ask\nLine one\nName: L 1\nCorner: 10,20\nMode [Window/Crossing] <Window>: Crossing\n"
              "Text: two words\nFar: 35123456.789,2");
    EXPECT_EQ(prompt->text(), "命令: ");
}

// Each backslash hands one point to the user, who clicks, types and cancels in turn; 3,0 comes
// from the words themselves. The cancel at the last one drops "next".
TEST_F(Waiting, ABackslashPausesForOnePointByHand) {
    atWait([] { tab().deliverPoint({1, 0, 0}); });
    atWait([] { type("2,0"); });
    atWait([] { tab().cancelCommand(); });
    console().executeCommand("pick \\ pick \\pick 3,0 pick \\ next");
    EXPECT_EQ(notes, "pick(1)pick(2)pick(3)pick(cancel)");
}

} // namespace
