/*
 * Drives the command line widget with key presses and checks completion, layout and history, then
 * tests the two functions that format a prompt. The fixture shows the main window and opens the
 * command line, and the tests read the completer's popup through offers(). Where a command has to
 * be waiting for input, atWait() is given the reaction before the command starts, because the
 * command doesn't return until it is answered or cancelled.
 */
#include "core/console/prompt.h"
#include "core/mainwindow/main_window.h"
#include "core/services/settings.h"
#include "tests/core_support/console_test.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QLayout>
#include <QLineEdit>
#include <QtTest/qtestkeyboard.h>

namespace {

class CommandLine : public ConsoleTest {
protected:
    CommandLine() {
        mainWindow().show();
        console().executeCommand("'commandline");
    }

    static QString offers() {
        QStringList texts;
        const QCompleter* completer = commandLine().findChild<QCompleter*>();
        const QAbstractItemModel* model = completer->completionModel();
        // The model can still hold rows while the popup is hidden, so visibility is part of the
        // loop condition and a closed list gives an empty text.
        for (int row = 0; completer->popup()->isVisible() && row < model->rowCount(); ++row)
            texts.append(model->index(row, 0).data().toString());
        return texts.join(u' ');
    }
};

TEST_F(CommandLine, CompletesNamesAndRunsTheChosenOne) {
    define("zebra", [](auto&) {});
    define("zero", [](auto&) {});
    // The space isn't entered while a name is being completed, and the capital Z still finds names
    // in small letters.
    QTest::keyClicks(&commandLine(), "Z e");
    EXPECT_EQ(commandLine().text(), "Ze");
    ASSERT_EQ(offers(), "zebra zero");

    QWidget* list = commandLine().findChild<QCompleter*>()->popup();
    QTest::keyClick(list, Qt::Key_Down);
    // The first Down selects zebra, the second zero.
    QTest::keyClick(list, Qt::Key_Down);
    QTest::keyClick(list, Qt::Key_Return);
    EXPECT_TRUE(waitFor([this] { return !notes.isEmpty(); }));
    EXPECT_EQ(notes, "zero()");
    EXPECT_EQ(commandLine().text(), "");
    EXPECT_EQ(offers(), "");
}

TEST_F(CommandLine, StaysInSightInALowPanelAlsoBesideALongPrompt) {
    // The prompt has 9 times 17, that is 153 characters, too many for one line in a tab 500 wide.
    define("ask", [](auto& context) { context.userIO().getString(QString("A long question? ").repeated(9)); });
    atWait([] {
        for (const int height : {40, 60, 90, 300}) {
            tab().resize(500, height);
            // Qt would otherwise apply the new size to the children in a later event, and the
            // checks would see the old geometry.
            tab().layout()->activate();
            EXPECT_TRUE(tab().rect().contains(commandLine().geometry())) << height;
            EXPECT_GE(commandLine().height(), commandLine().minimumSizeHint().height()) << height;
        }
        tab().cancelCommand();
    });
    console().executeCommand("ask");
}

TEST_F(CommandLine, UpGoesBackThroughAHistoryThatIsLimitedAndKeptOverARestart) {
    restart([] { WfSettings("Ui").setValue("console/history/max", 3); });
    // With a limit of 3, the second "two" replaces the first and moves behind "three", and "one"
    // drops out, which leaves three, two, four.
    for (const char* text : {"one", "two", "three", "two", "four"}) {
        type(text);
        ASSERT_TRUE(waitFor([] { return commandLine().text().isEmpty(); }));
    }
    // Emptying the instance during the restart means that the entries seen below must come from
    // what was stored.
    restart([] { CommandHistory::instance() = {}; });
    QTest::keyClick(&commandLine(), Qt::Key_Up);
    EXPECT_EQ(offers(), "three two four");
    EXPECT_EQ(commandLine().text(), "four");
    // The first Up opened the list, so the next key goes to the popup.
    QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Up);
    EXPECT_EQ(commandLine().text(), "two");
}

TEST_F(CommandLine, EachKindOfAnswerHasItsOwnHistory) {
    define("ask", [](auto& context) {
        context.userIO().getPoint("");
        context.userIO().getDist("");
    });
    // A point that is delivered instead of typed enters the history too, as the text one would
    // type for it.
    atWait([] { tab().deliverPoint({1.5, 2, 3}); });
    atWait([] { type("7"); });
    console().executeCommand("ask");
    EXPECT_EQ(CommandHistory::instance().entries(InputType::Point), QStringList{"1.5,2,3"});
    EXPECT_EQ(CommandHistory::instance().entries(InputType::Distance), QStringList{"7"});
}

TEST(Prompt, OnlyKeywordsAndTheDefaultBecomeLinks) {
    // Other isn't among the keywords and stays plain text. The default is matched without regard
    // to case, but its link carries the keyword's spelling.
    EXPECT_EQ(promptHtml("Corner or [窗口(Window)//Other] <window>: ", "Window"),
              "Corner or [<a href=\"Window\">窗口(Window)</a>/Other] &lt;<a href=\"Window\">window</a>&gt;: ");
    // Markup inside a prompt is shown as text, so the one link counted is that made for the
    // default.
    EXPECT_EQ(promptHtml("Layout <<a href=\"quit\">x</a>>: ", {}).count("<a "), 1);
    EXPECT_FALSE(promptHtml("[<a href=\"quit\">A] & more", "A").contains("<a href=\"quit"));
}

TEST(Prompt, EndsWithAColonUnlessItIsASentence) {
    for (const auto& [text, line] : {std::pair("Radius", "Radius: "),
                                     {"Radius:", "Radius: "},
                                     {"Radius: ", "Radius: "},
                                     {"按ESC可取消操作。", "按ESC可取消操作。 "},
                                     {"Esc cancels. ", "Esc cancels. "}})
        EXPECT_EQ(promptLine(text), line);
}

} // namespace
