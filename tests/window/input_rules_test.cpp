/*
 * Checks where the keyboard goes after clicks, typing, Esc, Enter, Tab and shortcuts: to the
 * drawing view or to a field, list, table, dialog or the command line. The fixture puts a panel of
 * ordinary widgets on the main window, and hasDrawingTheKeys() tells whether the view has the
 * focus. Where a tool must be at work, a test defines a command that asks for a point, hands its
 * steps to atWait() and then starts the command, so the steps must be registered first. What
 * commands and slots report gathers in notes, a defined command as its name with its remarks in
 * brackets, such as "tool(cancel)".
 */
#include "core/mainwindow/main_window.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/classification_data.h"
#include "core/quantity/panel/collect_table_dialog.h"
#include "core/widgets/input/input_rules.h"
#include "tests/core_support/hand.h"
#include "tests/core_support/user.h"
#include "tests/core_support/view_test.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QCompleter>
#include <QDialog>
#include <QDockWidget>
#include <QFileDialog>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSlider>
#include <QTableWidget>
#include <QToolButton>
#include <QVBoxLayout>
#include <QtTest/qtestkeyboard.h>

namespace {

class InputRules : public ShownViewTest {
protected:
    InputRules() {
        auto* column = new QVBoxLayout(&panel);
        for (QWidget* widget : std::initializer_list<QWidget*>{&list, &button, &slider, &field, &table})
            column->addWidget(widget);
        list.addItems({"wall", "floor", "roof"});
        // Editable is the starting point for the tests; the one about keys for widgets without
        // text switches it off.
        list.setEditable(true);
        table.addItems({"1", "2"});
        panel.setGeometry(600, 200, 250, 400);
        panel.show();
        // Qt has a focus widget only within an active window; without this, setFocus() would not
        // show in QApplication::focusWidget().
        QApplication::setActiveWindow(&mainWindow());
    }

    // Handles pending events first, so a focus change that was merely queued counts too. It is
    // static so that it can be passed to waitFor() and called from steps that capture nothing.
    static bool hasDrawingTheKeys() {
        QApplication::processEvents();
        return QApplication::focusWidget() == &view();
    }

    // Must stay declared before the widgets below. The layout makes them children of the panel,
    // and as members they are destroyed in reverse order, so they leave it before it dies;
    // otherwise the panel would delete objects it does not own.
    QWidget panel{&mainWindow()};
    QComboBox list;
    QPushButton button;
    QSlider slider{Qt::Horizontal};
    QLineEdit field{"12"};
    QListWidget table;
};

// Buttons, sliders and a choice from a list are finished with one click, so the view gets the
// focus back. A field or table was clicked in order to type there and keeps it.
TEST_F(InputRules, WhoChoosesByMouseGoesOnInTheDrawingAndWhoTypesDoesNot) {
    for (QWidget* widget : std::initializer_list<QWidget*>{&button, &slider}) {
        Hand::click(*widget);
        EXPECT_TRUE(waitFor(hasDrawingTheKeys)) << widget->metaObject()->className();
    }
    list.setFocus();
    list.showPopup();
    // Row 1 of the list is "floor"; the click goes to the viewport of the popup, whose coordinates
    // visualRect() uses.
    Hand::click(*list.view()->viewport(), list.view()->visualRect(list.model()->index(1, 0)).center());
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));
    EXPECT_EQ(list.currentText(), "floor");

    for (QWidget* widget : std::initializer_list<QWidget*>{&field, &table}) {
        Hand::click(*widget, {20, 10});
        EXPECT_FALSE(hasDrawingTheKeys()) << widget->metaObject()->className();
    }
}

TEST_F(InputRules, WhoClicksElsewhereHasDoneWithAField) {
    auto& category = *console().drawToolbar()->findChild<QComboBox*>();
    category.setFocus();
    // The text is typed without Enter. The click on the button alone has to hand it over, so that
    // the option "category" holds "wall" afterwards.
    QTest::keyClicks(&category, "wall");
    Hand::click(button);
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));
    EXPECT_EQ(ApplicationTest::table().options()->value("category"), "wall");
}

TEST_F(InputRules, ATextMayBeSelectedBeyondItsField) {
    auto& category = *console().drawToolbar()->findChild<QComboBox*>();
    category.setFocus();
    QTest::keyClicks(&category, "wall");
    QLineEdit& text = *category.lineEdit();
    // The drag starts in the middle of the text and ends at the centre of the main window, far
    // outside the field. mapFrom() expresses that end in the field's coordinates. Letting go there
    // must not count as a click elsewhere.
    Hand::drag(text, text.rect().center(), text.mapFrom(&mainWindow(), mainWindow().rect().center()));
    QApplication::processEvents();
    EXPECT_TRUE(category.hasFocus());
}

TEST_F(InputRules, AButtonMayLeadIntoATable) {
    // With TabFocus a click does not give the button the focus, so it stays in the toolbar until
    // the slot moves it to the table. That deliberate move has to win over the return to the
    // drawing.
    button.setFocusPolicy(Qt::TabFocus);
    connect(&button, &QPushButton::clicked, &table, [this] { table.setFocus(); });
    console().drawToolbar()->findChild<QComboBox*>()->setFocus();
    Hand::click(button);
    EXPECT_FALSE(hasDrawingTheKeys());
}

TEST_F(InputRules, TheSummariesGetTheKeysAlsoWhenTheyAreOpenAlready) {
    const QList<QToolButton*> buttons = console().drawToolbar()->findChildren<QToolButton*>();
    // The first round opens the dialog, the second finds it open behind the main window, which is
    // made active again. In both the click must end with the dialog as the active window.
    for (const bool isOpen : {false, true}) {
        QApplication::setActiveWindow(&mainWindow());
        table.setFocus();
        // Relies on the last tool button of the toolbar being the one that opens the summaries; a
        // button added after it would break the test.
        Hand::click(*buttons.last());
        EXPECT_FALSE(hasDrawingTheKeys()) << isOpen;
        EXPECT_TRUE(qobject_cast<WfQuantityCollectTableDialog*>(QApplication::activeWindow())) << isOpen;
    }
}

TEST_F(InputRules, AListIsDoneWithHoweverItCloses) {
    // Down goes from "wall" to "floor" and Return takes it.
    const auto choose = [this] {
        QTest::keyClick(list.view(), Qt::Key_Down);
        QTest::keyClick(list.view(), Qt::Key_Return);
    };
    // The order matters: closing by hidePopup() chooses nothing, so "floor" in the second round is
    // what the first round chose.
    for (const std::function<void()>& close : {std::function<void()>(choose), {[this] { list.hidePopup(); }}}) {
        list.setFocus();
        list.showPopup();
        close();
        EXPECT_TRUE(waitFor(hasDrawingTheKeys));
        EXPECT_EQ(list.currentText(), "floor");
    }
}

TEST_F(InputRules, KeysForWhatTakesNoTextBelongToTheDrawing) {
    // A closed list that cannot be edited would itself jump to "roof" on the letter r. That the
    // text is still "wall" at the end shows that the key went past it.
    list.setEditable(false);
    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    for (QWidget* widget : std::initializer_list<QWidget*>{&list, &button, &slider, &table}) {
        // The focus is set within the wait, while the tool is already running, and the letter must
        // bring it to the view without ending the tool.
        atWait([widget] {
            widget->setFocus();
            QTest::keyClick(widget, 'r');
            EXPECT_TRUE(waitFor(hasDrawingTheKeys)) << widget->metaObject()->className();
            tab().cancelCommand();
        });
        run("tool");
    }
    EXPECT_EQ(list.currentText(), "wall");

    WfQuantityScaleManager& scales = *ApplicationTest::table().scaleManager();
    scales.markScaleSetForLayout(ApplicationTest::table().model()->currentLayout());
    button.setFocus();
    // Here no tool is running, so the letter has to start a command of its own; its name is noted
    // while it waits and it is then cancelled.
    QTest::keyPress(&button, 'l');
    atWait([this] {
        note(console().runningCommandName());
        tab().cancelCommand();
    });
    // The release goes to whatever has the focus by now, as with a real keyboard, since the press
    // may have moved it off the button.
    QTest::keyRelease(QApplication::focusWidget(), 'l');
    // The end is compared because the tools run above have left their own entries in notes.
    EXPECT_TRUE(waitFor([this] { return notes.endsWith("measure_line"); }));
}

TEST_F(InputRules, WhoTypesANumberOverTheDrawingAndThenClicksGoesOnThere) {
    console().executeCommand("commandline");
    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    // The digit is typed over the view but appears in the command line. The click then answers the
    // question for a point, after which the leftover "5" must be gone and the view must have the
    // keys.
    atWait([] {
        view().setFocus();
        key(Qt::Key_5);
        EXPECT_EQ(commandLine().text(), "5");
        click({200, 150});
    });
    run("tool");
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));
    EXPECT_EQ(commandLine().text(), "");
}

TEST_F(InputRules, WhoHasTypedACommandGoesOnInTheCommandLineUnlessSomethingElseBegins) {
    console().executeCommand("commandline");
    define("tool", [](OdDbCommandContext& context) {
        context.userIO().getPoint("From?");
        context.userIO().getPoint("To?");
    });
    // Types the tool's name, answers "From?" with a click and calls act while "To?" is waiting.
    // The click has to bring the keys to the view first.
    const auto typeAndClick = [this](const std::function<void()>& act) {
        atWait([] { click({200, 150}); });
        // Captured by value, because act is a reference to an argument and the step may run after
        // this function has returned.
        atWait([=] {
            EXPECT_TRUE(waitFor(hasDrawingTheKeys));
            act();
        });
        type("tool");
    };
    const auto isTyping = [] { return QApplication::focusWidget() == &commandLine(); };
    // Nothing follows the cancelled tool, so the focus returns to the command line where its name
    // was typed.
    typeAndClick([] { tab().cancelCommand(); });
    EXPECT_TRUE(waitFor([&] { return notes == "tool(cancel)" && isTyping(); }));

    // Notes who has the keys at the moment the command runs, which a check afterwards could not
    // tell.
    define("next", [this](auto&) { note(hasDrawingTheKeys() ? "drawing" : "line"); });
    // Here another command follows at once, so the focus must stay in the drawing both during that
    // command and after it.
    typeAndClick([] { console().executeOrDefer(nullptr, "^C^C next"); });
    EXPECT_TRUE(waitFor([this] { return notes.endsWith("next(drawing)"); }));
    EXPECT_TRUE(hasDrawingTheKeys());
}

TEST_F(InputRules, AToolThatWasNotTypedLeavesTheCommandLineUnlessItIsAnsweredThere) {
    console().executeCommand("commandline");
    define("typed", [](auto&) {});
    define("tool", [](OdDbCommandContext& context) {
        context.userIO().getPoint("From?");
        context.userIO().getPoint("To?");
    });
    // A typed command that ends leaves the focus in the command line. This is the state in which
    // the untyped tool then starts.
    type("typed");
    ASSERT_TRUE(waitFor([] { return commandLine().hasFocus(); }));
    // The untyped tool has brought the keys to the view. Answering "From?" with typed coordinates
    // is what makes the command line keep them for "To?".
    atWait([] {
        EXPECT_TRUE(hasDrawingTheKeys());
        commandLine().setFocus();
        type("1,1");
    });
    atWait([] {
        EXPECT_TRUE(commandLine().hasFocus());
        tab().cancelCommand();
    });
    console().executeOrDefer(nullptr, "tool");
}

TEST_F(InputRules, CtrlZAndCtrlAInTheEmptyCommandLineAreForTheDrawing) {
    console().executeCommand("commandline");
    commandLine().setFocus();
    // Gives the drawing a step that can be undone, so that hasUndo() and hasRedo() tell whom
    // Ctrl+Z reached.
    plan.add(LineData());
    QTest::keyClicks(&commandLine(), "zoom");
    // While there is text, Ctrl+Z belongs to it: "zoom" goes and the line in the drawing stays.
    QTest::keyClick(&commandLine(), Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(commandLine().text(), "");
    EXPECT_TRUE(plan.database->hasUndo());
    commandLine().clear();
    // The command line is empty now, so Ctrl+A selects in the drawing and the next Ctrl+Z takes
    // back the added line, which shows as something to redo.
    QTest::keyClick(&commandLine(), Qt::Key_A, Qt::ControlModifier);
    EXPECT_TRUE(waitFor([] { return !console().workingSelectionSet()->isEmpty(); }));
    QTest::keyClick(&commandLine(), Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(waitFor([this] { return plan.database->hasRedo(); }));
    EXPECT_EQ(commandLine().text(), "");
}

TEST_F(InputRules, CtrlZBringsBackWhatStoodInTheCommandLineUntilItWasEntered) {
    console().executeCommand("commandline");
    define("done", [](auto&) {});
    plan.add(LineData());
    // Returns the text right after the key, so each check below reads as key and result.
    const auto pressControl = [](Qt::Key key) {
        User::press(commandLine(), key, Qt::ControlModifier);
        return commandLine().text();
    };
    commandLine().setFocus();
    QTest::keyClicks(&commandLine(), "zoom");
    // Cancelling empties the command line, but as a step of its text that can be undone: Ctrl+Z
    // gives "zoom" again and Ctrl+Y removes it.
    tab().cancelCommand();
    EXPECT_EQ(commandLine().text(), "");
    EXPECT_EQ(pressControl(Qt::Key_Z), "zoom");
    EXPECT_EQ(pressControl(Qt::Key_Y), "");
    type("done");
    // The command must have ended before the next Ctrl+Z, which then finds no text to bring back
    // and goes to the drawing instead.
    ASSERT_TRUE(waitFor([this] { return notes == "done()"; }));
    EXPECT_TRUE(plan.database->hasUndo());
    EXPECT_EQ(pressControl(Qt::Key_Z), "");
    EXPECT_TRUE(waitFor([this] { return plan.database->hasRedo(); }));
}

TEST_F(InputRules, CtrlYInAFieldIsForItsText) {
    QPlainTextEdit longText(&panel);
    for (QWidget* widget : std::initializer_list<QWidget*>{&field, &list, &longText}) {
        // Reads the text by property, since the three widgets have no common method for it.
        const auto text = [&] {
            return widget->property(widget == &list    ? "currentText"
                                    : widget == &field ? "text"
                                                       : "plainText")
                .toString();
        };
        widget->show();
        widget->setFocus();
        QTest::keyClicks(widget, "x");
        const QString typed = text();
        // In the plain text edit, for example, "x" becomes empty with Ctrl+Z and "x" again with
        // Ctrl+Y. A Ctrl+Y passed on to the drawing would leave it empty.
        User::press(*widget, Qt::Key_Z, Qt::ControlModifier);
        EXPECT_NE(text(), typed);
        User::press(*widget, Qt::Key_Y, Qt::ControlModifier);
        EXPECT_EQ(text(), typed);
    }
}

TEST_F(InputRules, AFloatingPanelWithoutAFieldPassesKeysOn) {
    QDockWidget floating(&mainWindow());
    floating.setFloating(true);
    floating.show();
    view().setFocus();
    // The view keeps the focus within the main window, but the floating panel is the active window
    // and receives the key. The key has to lead back to the view.
    QApplication::setActiveWindow(&floating);
    QTest::keyClick(&floating, 'r');
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));
}

TEST_F(InputRules, AClickBesideWhatAFieldOffersMeansWhatLiesThere) {
    QCompleter completer(QStringList{"120"});
    field.setCompleter(&completer);
    connect(&button, &QPushButton::clicked, &button, [this] { note("clicked "); });
    field.setFocus();
    field.clear();
    // "12" is the beginning of "120", so the completer opens its list.
    QTest::keyClicks(&field, "12");
    QWidget& offers = *completer.popup();
    ASSERT_TRUE(offers.isVisible());
    // The window system sends all presses to an open list.
    Hand::press(offers, offers.mapFromGlobal(button.mapToGlobal(button.rect().center())));
    QApplication::processEvents();
    EXPECT_FALSE(offers.isVisible());
    // The press went to the list and closed it. The release on the button must still complete a
    // click there.
    Hand::release(button, button.rect().center());
    EXPECT_EQ(notes, "clicked ");
}

TEST_F(InputRules, APathThatIsTypedIntoAFileDialogCounts) {
    const QString first = home.write("plans/a.dwg", {}), second = home.write("plans/refs/b.dwg", {});
    // Covers a full path, a path relative to the dialog's directory "plans", a bare name, two
    // quoted paths whose order is kept, and a directory.
    const std::pair<QString, QStringList> cases[] = {
        {first, {first}},
        {"refs/b.dwg", {second}},
        {"a.dwg", {first}},
        {QString(R"("%1" "%2")").arg(second, first), {second, first}},
        {home.path("plans/refs"), {home.path("plans/refs")}},
    };
    for (const auto& [typed, chosen] : cases) {
        QFileDialog dialog(&mainWindow(), {}, home.path("plans"));
        dialog.setFileMode(QFileDialog::ExistingFiles);
        dialog.show();
        QApplication::setActiveWindow(&dialog);
        // This is the object name in Qt's own file dialog; a dialog of the platform has no such
        // child.
        auto* name = dialog.findChild<QLineEdit*>("fileNameEdit");
        name->setFocus();
        // Events are handled after each letter so that the dialog's completion can interfere as it
        // would with a person typing. toLatin1() gives 0 for other characters, so the paths must
        // be Latin-1.
        for (const QChar letter : typed) {
            QTest::keyClick(name, letter.toLatin1());
            QApplication::processEvents();
        }
        EXPECT_EQ(dialog.selectedFiles(), chosen) << qPrintable(typed);
    }
}

TEST_F(InputRules, ShortcutsReachTheDrawingOnlyFromWhereTheyAreLeftToIt) {
    QListWidget found(view().renderWidget());
    QTableWidget sheet(1, 1, &panel);
    sheet.setEditTriggers(QAbstractItemView::AnyKeyPressed);
    QDialog other(&mainWindow());
    QPushButton otherButton(&other);
    for (QWidget* widget : std::initializer_list<QWidget*>{&found, &sheet, &other})
        widget->show();
    // Delete is left to the drawing from the view alone, while Ctrl+Z, Ctrl+Y and Ctrl+A are also
    // left to it from widgets without text. The sheet keeps them because any key opens its cells,
    // and the button of another dialog keeps them too.
    const struct {
        QWidget* widget;
        bool isDelForDrawing, areOthers;
    } cases[] = {{&view(), true, true}, {&list, false, false}, {&field, false, false}, {&button, false, true},
                 {&table, false, true}, {&found, false, true}, {&sheet, false, false}, {&otherButton, false, false}};
    for (const auto& [widget, isDelForDrawing, areOthers] : cases) {
        QApplication::setActiveWindow(widget->window());
        widget->setFocus();
        for (const Qt::Key key : {Qt::Key_Delete, Qt::Key_Z, Qt::Key_Y, Qt::Key_A}) {
            const bool isDel = key == Qt::Key_Delete;
            // Qt asks the focus widget with this event before it triggers a shortcut: accepting it
            // keeps the key for the widget, ignoring it lets the shortcut run.
            QKeyEvent question(QEvent::ShortcutOverride, key, isDel ? Qt::NoModifier : Qt::ControlModifier);
            // A new event counts as accepted, so without this the answer of a widget that does
            // nothing could not be told from a claim.
            question.ignore();
            QCoreApplication::sendEvent(widget, &question);
            // The expectation is reversed: for the button, Delete must be accepted, and Ctrl+Z
            // must not be.
            EXPECT_EQ(question.isAccepted(), !(isDel ? isDelForDrawing : areOthers))
                << widget->metaObject()->className() << ' ' << key;
        }
    }
}

TEST_F(InputRules, ADoubleClickTakesAWholeNumber) {
    // Each case gives the text, what stands before the spot clicked and what gets selected. A
    // minus belongs to the number at the start, as in "-1,25", but not in "=12.5-3.75", where it
    // subtracts, nor in "plan-2.dwg".
    const struct {
        const char *text, *before, *taken;
    } cases[] = {{"2.700", "2.7", "2.700"},         {"2.700", "", "2.700"},       {"-1,25", "-1", "-1,25"},
                 {"=12.5-3.75", "=12.5-3", "3.75"}, {"big wall 2.5", "b", "big"}, {"plan-2.dwg", "plan-", "2"}};
    field.resize(200, field.height());
    for (const auto& [text, before, taken] : cases) {
        field.setText(text);
        int x = 0;
        // Stops at the last pixel whose nearest cursor position is still the end of `before`,
        // which is the left half of the next character. For "plan-" that is the left half of the
        // "2". It ends because `before` is shorter than the text.
        while (field.cursorPositionAt({x + 1, field.height() / 2}) <= int(strlen(before)))
            ++x;
        Hand::doubleClick(field, {x, field.height() / 2});
        EXPECT_EQ(field.selectedText(), taken) << text << " at " << before;
    }
}

TEST_F(InputRules, EscInACellClosesIt) {
    QListWidgetItem& cell = *table.item(0);
    cell.setFlags(cell.flags() | Qt::ItemIsEditable);
    const auto typeAndEscape = [&] {
        table.setFocus();
        table.editItem(&cell);
        QTest::keyClicks(QApplication::focusWidget(), "wall");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
        QApplication::processEvents();
        // The cell keeps "1", so Esc has dropped the typed "wall".
        EXPECT_EQ(cell.text(), "1");
    };
    typeAndEscape();
    EXPECT_TRUE(table.hasFocus());

    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    // With a tool waiting, the same Esc leads on to the view. The tool must survive it, since the
    // last step is what cancels it.
    atWait(typeAndEscape);
    atWait([] { EXPECT_TRUE(waitFor(hasDrawingTheKeys)); });
    atWait([] { tab().cancelCommand(); });
    run("tool");
}

TEST_F(InputRules, ALetterOnAListInACellChoosesFromIt) {
    auto* cell = new QComboBox;
    cell->addItems({"wall", "floor"});
    // The table takes ownership of the list, so it is not deleted here.
    table.setItemWidget(table.item(0), cell);
    cell->setFocus();
    // Unlike the closed list in the panel, one in a cell uses the letter itself: f chooses "floor"
    // and the view does not get the focus.
    QTest::keyClick(cell, 'f');
    EXPECT_FALSE(hasDrawingTheKeys());
    EXPECT_EQ(cell->currentText(), "floor");
}

TEST_F(InputRules, AClickIntoATableLeavesTheKeysToARunningTool) {
    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    // Without a tool the table would keep the focus after this same click; with one the keys go
    // back to the view.
    atWait([this] { Hand::click(table, {20, 10}); });
    atWait([] { EXPECT_TRUE(waitFor(hasDrawingTheKeys)); });
    atWait([] { tab().cancelCommand(); });
    run("tool");
}

/// Into a table with columns "a" and "b", of which only "b" can be edited.
TEST_F(InputRules, WhileAToolRunsAChosenCellTakesTextUntilItIsClosed) {
    QTableWidget sheet(3, 2, &mainWindow());
    sheet.setEditTriggers(QAbstractItemView::AnyKeyPressed | QAbstractItemView::DoubleClicked);
    sheet.setGeometry(600, 200, 300, 200);
    sheet.show();
    const auto clickAt = [&](int row, int column) {
        Hand::click(*sheet.viewport(), sheet.visualRect(sheet.model()->index(row, column)).center());
    };
    // Plays one key per character, with signs standing for the named keys. The focus widget is
    // asked each time because a cell that opens or closes moves the focus between two keys.
    const auto press = [this](const QString& keys) {
        const QMap<QChar, Qt::Key> named{{'^', Qt::Key_Up},     {'v', Qt::Key_Down},      {'>', Qt::Key_Tab},
                                         {'!', Qt::Key_Return}, {'<', Qt::Key_Backspace}, {'~', Qt::Key_Escape},
                                         {'#', Qt::Key_Delete}};
        for (const QChar key : keys) {
            if (key == '@') {
                // A look at another program.
                QApplication::setActiveWindow(nullptr);
                QApplication::setActiveWindow(&mainWindow());
                continue;
            }
            // Backspace carries its control character as text, the other named keys carry none,
            // and the rest carry themselves.
            const QString text = key == '<' ? QString('\b') : named.contains(key) ? QString() : QString(key);
            // For a letter, Qt's key code equals its capital in Unicode, so 'x' becomes Qt::Key_X.
            User::press(*QApplication::focusWidget(), named.value(key, Qt::Key(key.toUpper().unicode())), {}, text);
            QApplication::processEvents();
        }
    };
    // `cells` is column "b" from top to bottom after the keys. "x!" enters x and the table keeps
    // the keys; in "x!p" the cell is done with, so p goes to the tool; in "x!vy!" the arrow
    // chooses the next cell, which takes y. A cell that cannot be edited passes p on at once.
    const struct {
        int row, column;
        const char *keys, *cells;
        bool isToolReached;
    } cases[] = {
        {0, 1, "x!", "x old old", false},   {0, 1, "x!p", "x old old", true},  {0, 1, "x!!", "x old old", true},
        {0, 1, "x!vy!", "x y old", false},  {0, 1, "xvyvz!p", "x y z", true},  {0, 1, "x!v^y!", "y old old", false},
        {0, 1, "x~p", "old old old", true}, {0, 1, "#x!", "x old old", false}, {0, 1, "#", "old old old", false},
        {0, 1, "<", "old old old", false},  {0, 1, "x!<", "x old old", true},  {0, 1, "!", "old old old", true},
        {0, 0, "p", "old old old", true},   {0, 0, "<", "old old old", true},  {0, 0, ">x!", "x old old", false},
        {2, 1, "x!vp", "old old x", true},  {0, 1, " ", "old old old", true},  {0, 1, "x@y!", "y old old", false},
    };
    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    for (const auto& [row, column, keys, cells, isToolReached] : cases) {
        SCOPED_TRACE(QString("%1 at %2 %3").arg(keys).arg(row).arg(column).toStdString());
        // Every case starts from fresh items; setItem() takes ownership and deletes the one it
        // replaces.
        for (int index = 0; index < 3; ++index) {
            auto* fixed = new QTableWidgetItem("fixed");
            fixed->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
            sheet.setItem(index, 0, fixed);
            sheet.setItem(index, 1, new QTableWidgetItem("old"));
        }
        view().setFocus();
        // The structured bindings are copied by name because C++17 lambdas cannot capture them
        // directly.
        atWait([&, row = row, column = column] { clickAt(row, column); });
        atWait([&, keys = keys] { press(keys); });
        atWait([&, isToolReached = isToolReached] {
            EXPECT_EQ(hasDrawingTheKeys(), isToolReached);
            tab().cancelCommand();
        });
        run("tool");
        QStringList texts;
        for (int index = 0; index < 3; ++index)
            texts << sheet.item(index, 1)->text();
        EXPECT_EQ(texts.join(' ').toStdString(), cells);
    }
}

TEST_F(InputRules, AnInputMethodFollowsTheLetters) {
    QTableWidget sheet(1, 1, &mainWindow());
    sheet.setEditTriggers(QAbstractItemView::AnyKeyPressed);
    sheet.setGeometry(600, 200, 300, 200);
    sheet.show();
    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    atWait([&] { Hand::click(*sheet.viewport(), {20, 10}); });
    // The clicked cell may take text, so input methods are on. After the letter and Enter the
    // sheet still has the focus, but further letters are meant for the tool, so they must be off
    // again.
    atWait([&] {
        EXPECT_TRUE(sheet.testAttribute(Qt::WA_InputMethodEnabled));
        QTest::keyClicks(QApplication::focusWidget(), "a");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    });
    atWait([&] {
        EXPECT_TRUE(sheet.hasFocus());
        EXPECT_FALSE(sheet.testAttribute(Qt::WA_InputMethodEnabled)) << "it would keep the keys of the tool";
        tab().cancelCommand();
    });
    run("tool");
}

TEST_F(InputRules, AFrameBegunByAClickOnNothingLeavesATableItsKeys) {
    tab().setViewMode(OdqConsoleTab::SelectMode);
    // The click on an empty spot leaves a selection frame unfinished. It must not be taken for a
    // running tool, which would draw the keys back from the table.
    click({200, 150});
    Hand::click(table, {20, 10});
    QCoreApplication::processEvents();
    EXPECT_FALSE(hasDrawingTheKeys());
}

TEST_F(InputRules, EnterInACellLeavesTheKeysToARunningTool) {
    QListWidgetItem& cell = *table.item(0);
    cell.setFlags(cell.flags() | Qt::ItemIsEditable);
    define("tool", [](OdDbCommandContext& context) { context.userIO().getPoint("Where?"); });
    // The cell is opened by the program and not by a click. Enter has to store "wall" and also
    // bring the keys to the view, with the tool still waiting.
    atWait([&] {
        table.setFocus();
        table.editItem(&cell);
        QTest::keyClicks(QApplication::focusWidget(), "wall");
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    });
    atWait([&] {
        EXPECT_EQ(cell.text(), "wall");
        EXPECT_TRUE(waitFor(hasDrawingTheKeys));
    });
    atWait([] { tab().cancelCommand(); });
    run("tool");
}

TEST_F(InputRules, EscTakesBackWhatWasTypedAndLeadsToTheDrawing) {
    field.setFocus();
    // The letters are added to "12", giving "12345"; Esc restores the text from before the typing.
    QTest::keyClicks(&field, "345");
    QTest::keyClick(&field, Qt::Key_Escape);
    EXPECT_EQ(field.text(), "12");
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));
}

TEST_F(InputRules, EscOutOfAListLeadsToTheDrawingUnlessATextIsHalfTyped) {
    const auto openAndEscape = [this] {
        list.setFocus();
        list.showPopup();
        QTest::keyClick(list.view(), Qt::Key_Escape);
    };
    openAndEscape();
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));

    list.setFocus();
    // Now the text differs from the chosen entry, so Esc closes the popup but leaves the focus in
    // the list for the typing to go on.
    QTest::keyClicks(&list, "s");
    openAndEscape();
    EXPECT_FALSE(hasDrawingTheKeys());
}

TEST_F(InputRules, TheFrameOverTheDrawingsIsBesideThem) {
    auto& category = *console().drawToolbar()->findChild<QComboBox*>();
    category.setFocus();
    QTest::keyClicks(&category, "wall");
    // The toolbar field behaves like one in the panel: Esc drops "wall", which was never entered,
    // and gives the view the focus.
    QTest::keyClick(&category, Qt::Key_Escape);
    EXPECT_EQ(category.currentText(), "");
    EXPECT_TRUE(waitFor(hasDrawingTheKeys));
}

TEST_F(InputRules, TabLeadsThroughTheFrameOverTheDrawingsAndBackToThem) {
    ApplicationTest::table().model()->findChild<WfDrawToolbarData*>()->setFields({"category", "thick"}, {});
    // Looks the fields up at each call, since changing the toolbar's fields may replace them and a
    // kept pointer could dangle.
    const auto fields = [] { return console().drawToolbar()->findChildren<QComboBox*>(); };
    ASSERT_TRUE(waitFor([&] { return fields().size() == 2 && fields()[1]->isVisible(); }));
    for (const char* category : {"wall", "roof"}) {
        fields()[0]->setFocus();
        // In the second round "wall" is still there; selecting it lets "roof" replace it and not
        // be appended.
        fields()[0]->lineEdit()->selectAll();
        for (const char* text : {category, "2"}) {
            QTest::keyClicks(QApplication::focusWidget(), text);
            // The first Tab leads from category to thickness, the second out of the last field to
            // the view.
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
            QTest::qWait(1); // The fields are filled anew.
        }
        EXPECT_TRUE(hasDrawingTheKeys());
        EXPECT_EQ(fields()[0]->currentText() + ' ' + fields()[1]->currentText(), category + QString(" 2"));
    }
}

TEST_F(InputRules, EscInATypedFieldLeavesTheToolAtWork) {
    define("tool", [this](OdDbCommandContext& context) {
        context.userIO().getPoint("Where?");
        // Reached only if getPoint() returns with a point; a cancelled tool would be noted as
        // "tool(cancel)".
        note("point");
    });
    atWait([this] {
        field.setFocus();
        QTest::keyClicks(&field, "345");
        QTest::keyClick(&field, Qt::Key_Escape);
    });
    // The point is accepted only if the tool is still waiting, so Esc has ended the typing and
    // nothing more.
    atWait([] { EXPECT_TRUE(tab().deliverPoint({})); });
    run("tool");
    EXPECT_EQ(notes, "tool(point)");
}

TEST_F(InputRules, TheWheelChangesNoClosedList) {
    list.setFocus();
    User::turnWheelForward(list, {10, 10});
    // A forward turn usually goes to the previous entry, so index 0 could not show a change; from
    // index 1 the list would go to 0.
    list.setCurrentIndex(1);
    User::turnWheelForward(list, {10, 10});
    EXPECT_EQ(list.currentIndex(), 1);
}

TEST_F(InputRules, EnterPressesTheButtonThatHasTheFocus) {
    QDialog dialog;
    QPushButton standard("Plot", &dialog), other("Cancel", &dialog);
    standard.setDefault(true);
    // Without this property Qt lets Return on the button fall through to the dialog's default,
    // which would note "plot " in place of "cancel ".
    other.setAutoDefault(false);
    connect(&standard, &QPushButton::clicked, this, [this] { note("plot "); });
    connect(&other, &QPushButton::clicked, this, [this] { note("cancel "); });
    dialog.show();
    other.setFocus();
    QTest::keyClick(&other, Qt::Key_Return);
    QTest::keyClick(&dialog, Qt::Key_Return);
    EXPECT_EQ(notes, "cancel plot ");
}

TEST_F(InputRules, TheSecondPressIsNotForWhatTheFirstHasPutUnderTheMouse) {
    QPushButton next(&panel);
    // The slot lays the second button exactly over the first; both are children of the panel, so
    // the geometry can be copied as it is.
    connect(&button, &QPushButton::clicked, &next, [&] {
        note("first ");
        next.setGeometry(button.geometry());
        next.raise();
        next.show();
    });
    connect(&next, &QPushButton::clicked, &next, [&] { note("next "); });
    const QPoint middle = button.rect().center();
    // The first press brings up the new button and the second must reach neither of them, so notes
    // has a single entry.
    Hand::doubleClick(button, middle);
    EXPECT_EQ(notes, "first ");
    Hand::doubleClick(next, middle);
    EXPECT_EQ(notes, "first next next ");
    // An ordinary double click on this button counts as two clicks; from here on it counts as one,
    // which adds a single "next ".
    ignoreSecondPress(next);
    Hand::doubleClick(next, middle);
    EXPECT_EQ(notes, "first next next next ");
}

} // namespace
