/*
 * Tests how the console turns text into running commands: typed lines, separate words, scripts and
 * the queue of postponed commands. The fixture defines small commands that write their answers
 * into notes, so the order and arguments of a run can be compared as one string such as name(a
 * b)next(). executeCommand() parses its text, executeWords() takes each word as it is, and
 * postponed commands run later from the event loop, which is why tests that use the queue call
 * runQueue() before they look at notes. Further tests cover undo and the closing of edited
 * drawings.
 */
#include "core/console/script.h"
#include "kit/db/records/curves.h"
#include "tests/core_support/console_test.h"

#include <QAbstractButton>
#include <QDir>
#include <QMessageBox>
#include <QTextCodec>

#include <set>

namespace {

class Execution : public ConsoleTest {
protected:
    Execution() {
        define("next", [](auto&) {});
        define("name", [this](auto& context) { note(context.userIO().getString("Name")); });
        define("file", [this](auto& context) {
            // The last argument holds the default path, whose folder also completes a relative
            // answer: my plan.dwg becomes c:/in/my plan.dwg.
            note(context.userIO().getFilePath("File", 0, {{}, {}, "c:\\in/x.dwg"}));
        });
        // This flag makes getString() take a word if the line still has one and return empty
        // otherwise, without waiting.
        define("take", [this](auto& context) { note(context.userIO().getString("", OdEd::kGstNeverWait)); });
        define("fail", [](auto&) { throw OdError(eNoDatabase); });
        define("open", [](auto& context) { addDrawing(context.userIO().getString("")); });
        define("close", [](auto& context) { console().closeDatabase(context.database()); });
        define("title", [this](auto& context) { note(console().tabTitle(context.database())); });
        define("line", addLine, 0);
    }

    static void addLine(OdDbCommandContext& context) {
        context.database()->appendEntity(context.database()->getModelSpaceId(), LineData());
    }
    static void runQueue() {
        // The empty prefix matches each postponed command in whatever drawing, so the wait ends
        // when the queue is empty.
        EXPECT_TRUE(waitFor([] { return console().findPostponedCommand("", IqConsole::anyDatabase()).isEmpty(); }));
    }
};

TEST_F(Execution, CommandLines) {
    struct Case {
        const char *text, *notes, *transcript;
    };
    // A leading apostrophe suppresses the echo in the transcript. In the take case, a line break
    // ends the search for an answer, so the word next on the following line runs as a command.
    // File takes the rest of its line, spaces included, unless the path is quoted.
    const Case cases[] = {
        {"NAME \"a b\" next", "name(a b)next()", "命令: NAME \"a b\" next"},
        {"", "", "命令: "},
        {"'next 'next", "next()next()", ""},
        {" ^C ^Cnext", "next()", "命令: next"},
        {"'name ^C^Cnext name \"\"", "name(cancel)next()name()", ""},
        {"'take a take \"\" take\nnext take\n^C^Cnext take", "take(a)take()take()next()take()next()take()", ""},
        {"'fail next", "fail(122)next()", "Error: No Database"},
        {"'nonsense", "", "未知命令\"nonsense\"。"},
        {"'file my plan.dwg\nfile \"/b c.dwg\" file ^J", "file(c:/in/my plan.dwg)file(/b c.dwg)file(c:\\in/x.dwg)", ""},
    };
    for (const Case& entry : cases) {
        SCOPED_TRACE(entry.text);
        notes.clear();
        // A new drawing brings an empty transcript, so each case can be compared as a whole.
        addDrawing("a.dwg");
        console().executeCommand(entry.text);
        EXPECT_EQ(notes, entry.notes);
        EXPECT_EQ(tab().transcript(), entry.transcript);
    }
}

TEST_F(Execution, TextFromOutsideIsANameEverywhereAndStartsNothing) {
    // Each name contains something that means more in a typed line, such as a quote, a cancel, a
    // line break or the name of a command. Passed as a word, it must reach the command unchanged.
    const QStringList names = {"a\" next", "$(getvar,x)", "b;^C^Cnext", "^C^Cnext",  "{",    "\\",   "~",
                               "^J",       "\"\"",        "\"a\"",      " a\nnext ", "next", "'next"};
    for (const QString& name : names) {
        notes.clear();
        console().executeWords({"name", name});
        console().postponeWords({"file", name});
        // Neither a command that fails before it asks nor one that doesn't exist leaves its answers to be run.
        console().postponeWords({"fail", name});
        console().postponeWords({"nonsense", name});
        runQueue();
        EXPECT_EQ(notes, "name(" + name + ")file(" + name + ")fail(122)");
    }
}

TEST_F(Execution, FinishedWordsSurviveACancel) {
    // The ^C^C cancels the name command that is waiting, and the words behind it must outlive that
    // cancel and run afterwards.
    atWait([] { console().executeWords({"^C^C", "name", "a\" next"}); });
    console().executeCommand("name");
    EXPECT_EQ(notes, "name(cancel)name(a\" next)");
}

TEST_F(Execution, AScriptFollowsTheDrawingsThatItOpensAndCloses) {
    // Each line opens a drawing, works in it and closes it, so the rest of the script has to move
    // on to another drawing 300 times. The title at the end runs in the drawing of the fixture
    // again.
    const QString path = writeScript("all.scr", QString("open b.teg.dwg title line close\n").repeated(300) + "title");
    console().executeWords({"script", path});
    EXPECT_EQ(notes, QString("open()title(b.dwg)line()close()").repeated(300) + "title(Plan.dwg)");
    EXPECT_EQ(getOdqConsole()->tabs().size(), 2);
}

TEST_F(Execution, ScriptsTakeArgumentsAndCannotCallThemselvesForEver) {
    const QString path = writeScript("args.scr", "\uFEFF; a comment\r\nname %2 name\r\n\r\n\"%1\" ; why\r\n");
    // The script refers to %1 and %2, so it takes "a b" and c from the line; next is left over and
    // runs after it. The chopped .scr is found again by the lookup.
    console().executeCommand("script \"" + path.chopped(4) + "\" \"a b\" c next");
    EXPECT_EQ(notes, "name(c)name(a b)next()");

    // Arguments stand on the line of the call.
    notes.clear();
    writeScript("calls.scr", QStringLiteral("script \"%1\" a\nname next\n").arg(path).toUtf8());
    console().executeWords({"script", path.left(path.lastIndexOf('/')) + "/calls.scr"});
    // args.scr needs two arguments but its line offers one, so it doesn't run. Were the second
    // taken from the following line, the word name would be lost and this note missing.
    EXPECT_EQ(notes, "name(next)");

    // The first write just yields the path, which the script's own text has to contain.
    const QString loop = writeScript("loop.scr", {});
    writeScript("loop.scr", QStringLiteral("script \"%1\"\n").arg(loop).repeated(2));
    console().executeWords({"script", loop});
    console().executeWords({"script", "missing"});
    // The script calls itself twice per level. One message means that the first failure ends the
    // whole run; otherwise the second calls would report again.
    EXPECT_EQ(tab().transcript().count("嵌套过深"), 1);
    EXPECT_TRUE(tab().transcript().contains("找不到脚本文件\"missing\"。"));
}

TEST_F(Execution, AnyFileIsAScriptThatHoldsCommands) {
    const QString folder = QFileInfo(writeScript("job.scr", "name suffix")).path();
    // A folder named job must not hide job.scr. For task, where both files exist, the one with the
    // suffix wins.
    ASSERT_TRUE(QDir(folder).mkdir("job"));
    writeScript("job.txt", "name text");
    writeScript("task", "name file");
    writeScript("task.scr", "name script");
    for (const char* name : {"job", "job.txt", "task"})
        console().executeWords({"script", folder + '/' + name});
    EXPECT_EQ(notes, "name(suffix)name(text)name(script)");

    for (const char* codec : {"UTF-16", "UTF-16LE", "UTF-8"}) {
        const QByteArray contents = QTextCodec::codecForName(codec)->fromUnicode("\uFEFFopen 平面.dwg\r\nquit\r\n");
        // The byte order mark selects the encoding and is removed, CRLF becomes LF, and the last
        // line break is dropped.
        EXPECT_EQ(expandScript(contents, {}, {}).text, "open 平面.dwg\nquit") << codec;
    }
}

TEST(ScriptText, OnlyReferencesAndCommentsAreReplaced) {
    // The arguments are 50% and B. An inserted value isn't searched for references again, so the %
    // of 50% stays. A semicolon starts a comment at the beginning of a line or after a space, but
    // not inside quotes or a word, and lines that hold just a comment vanish.
    const std::pair<const char*, const char*> cases[] = {
        {"insert %1 0,0", "insert 50% 0,0"},
        {"%2 %1%2", "B 50%B"},
        {"saveas\n2018\n/d/50% wall 3.dwg", "saveas\n2018\n/d/50% wall 3.dwg"},
        {"%a2 % 2 %", "%a2 % 2 %"},
        {"100%20.dwg \"50%25 a%0\" %1", "100%20.dwg \"50%25 a%0\" 50%"},
        {"a%3", "脚本\"f\"在\"%3\"处缺少参数。"},
        {"saveas 2018 a;b.dwg ; why", "saveas 2018 a;b.dwg"},
        {"open \"a ;b.dwg\" ; \"why\"", "open \"a ;b.dwg\""},
        {"5\" ;why\n;why\n ; why\nx", "5\"\nx"},
        {"ok\na %3 b", "脚本\"f\"在\"%3 b\"处缺少参数。"},
        {"ok\nx %0 y", "Invalid parameter value \"f\" at \"%0 y\""},
        {"%22", "Invalid parameter value \"f\" at \"%22\""},
    };
    for (const auto& [contents, expected] : cases) {
        const ExStringIOPtr arguments = ExStringIO::create("50% B");
        const ScriptText script = expandScript(contents, "f", [&] { return arguments->nextWord(); });
        // Joining the two also checks that an error leaves no text: for "ok" followed by "a %3 b"
        // nothing but the message may come out.
        EXPECT_EQ(script.text + script.error, expected);
    }
}

TEST_F(Execution, PostponedCommandsRunInOrderInTheirDrawings) {
    OdDbDatabase* closing = addDrawing("closing.dwg");
    console().postponeCommand("title");
    console().postponeCommand("title", true, drawing);
    OdDbDatabase* other = addDrawing("other.dwg");
    console().postponeCommand("name 1,2", false, other);
    console().postponeCommand("title", true, IqConsole::anyDatabase());
    EXPECT_EQ(console().findPostponedCommand("name ", other), "name 1,2");
    EXPECT_EQ(console().findPostponedCommand("name ", drawing), "");
    // The first title was postponed for this drawing and goes with it, so it is missing from the
    // notes.
    console().closeDatabase(closing);
    EXPECT_EQ(console().currentDatabase(), other);
    runQueue();
    // The command for Plan.dwg runs there although other.dwg is current, and the one for any
    // drawing runs in other.dwg.
    EXPECT_EQ(notes, "title(Plan.dwg)name(1,2)title(other.dwg)");
}

TEST_F(Execution, OnlyTheCommandsCloseAndQuitEmptyTheQueue) {
    console().postponeCommand("next");
    console().postponeCommand("name close");
    // The word mosquito contains quit, and close above is an answer: neither may be mistaken for
    // the command.
    console().postponeCommand("name mosquito");
    runQueue();
    console().postponeCommand("next");
    // This one does empty the queue, in spite of the cancels before it and its capitals, so the
    // next postponed before it doesn't run.
    console().postponeCommand("^C^C CLOSE");
    runQueue();
    EXPECT_EQ(notes, "next()name(close)name(mosquito)close()");
}

TEST_F(Execution, TheQueueRunsWhileACommandWaitsButNotWhileItWorks) {
    define("work", [this](auto& context) {
        console().postponeCommand("next");
        // Events are handled here while work is still busy, yet next must not start: "worked "
        // comes first in the notes.
        QCoreApplication::processEvents();
        note("worked ");
        context.userIO().getString("");
    });
    define("next", [](auto&) {
        // This would go on for ever if it ran each time. The single next() in the notes shows that
        // the cancel also takes the command just postponed out of the queue.
        console().postponeCommand("next");
        console().cancelRunningCommand();
    });
    console().executeCommand("work");
    runQueue();
    EXPECT_EQ(notes, "work(worked next()cancel)");
}

TEST_F(Execution, TenThousandPostedCommandsDoNotGrowTheStack) {
    std::set<const void*> frames;
    int count = 0;
    define("chain", [&](auto& context) {
        // Nested calls would each have a frame at another address. One address for 10000 runs
        // means that each starts from the same stack depth.
        frames.insert(__builtin_frame_address(0));
        // The number must equal the count, which proves the order. "chain 9999" raises the count
        // to 10000 and posts nothing more.
        if (context.userIO().getInt("") == count && ++count < 10000)
            console().postponeCommand(QStringLiteral("chain %1").arg(count), false);
    });
    console().postponeCommand("chain 0", false);
    runQueue();
    EXPECT_EQ(count, 10000);
    EXPECT_EQ(frames.size(), 1u);
}

TEST_F(Execution, AnEditingCommandIsOneUndoStepEvenWhenItFailsWithABlockOpen) {
    define(
        "twice",
        [](auto& context) {
            addLine(context);
            consoleTabOf(context.database())->executeCommand(CommandText::fromText("line", false), true);
            // Left open on purpose: the console has to end this block when the exception reaches
            // it.
            context.database()->blockUndoRecording(true);
            throw std::runtime_error("broken");
        },
        0);
    console().executeCommand("'twice");
    EXPECT_EQ(tab().transcript(), "Error: broken");
    EXPECT_FALSE(drawing->isUndoBlockStarted());
    drawing->undo();
    // A single undo takes back both lines, the command's own and that of the nested call.
    EXPECT_FALSE(drawing->hasUndo());
}

TEST_F(Execution, ClosingAnEditedDrawingAsksAndLosesNothingUnasked) {
    const auto closeAnswering = [this](QMessageBox::StandardButton answer) {
        // The helper must exist before closeDatabase() opens its box, and it lives until that call
        // has returned.
        const AtNextDialog user([=](QDialog& box) { static_cast<QMessageBox&>(box).button(answer)->click(); });
        return console().closeDatabase(drawing);
    };
    define("qsave", [](auto&) { throw OdError(eFileWriteError); });
    console().executeCommand("line");
    EXPECT_FALSE(closeAnswering(QMessageBox::Cancel));
    // Yes runs qsave, which fails here, so the drawing has to stay open as it does after Cancel.
    EXPECT_FALSE(closeAnswering(QMessageBox::Yes));
    EXPECT_TRUE(notes.contains("qsave("));
    EXPECT_TRUE(closeAnswering(QMessageBox::No));
    EXPECT_EQ(console().tabTitle(console().currentDatabase()), "空");
}

} // namespace
