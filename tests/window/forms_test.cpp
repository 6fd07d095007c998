/*
 * Checks how dialogs handle focus, Enter, mouse clicks and the return of the keys to the window
 * below. Each test builds a small form, registers what the user does with it, and then runs it
 * modally; the registered action starts once the form is the active window and has to close it, or
 * the run would not end. Keys mostly go to the window instead of a widget, so that Qt's own choice
 * of the receiver is tested as well.
 */
#include "core/services/text_helpers.h"
#include "core/widgets/dialog.h"
#include "core/widgets/message_boxes.h"
#include "tests/core_support/hand.h"
#include "tests/window/window_test.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QTableWidget>
#include <QTest>
#include <QTimer>
#include <QVBoxLayout>
#include <QWindow>

namespace {

/// A form with one of each, in which the buttons are older than the fields.
class Form : public WfDialog {
public:
    // The widgets are members that the layout makes children of the form. They are destroyed
    // before the base class deletes its remaining children, so none is deleted twice.
    explicit Form(QWidget* parent) : WfDialog(parent) {
        auto* column = new QVBoxLayout(this);
        for (QWidget* widget : std::initializer_list<QWidget*>{&browse, &ok, &name, &kind, &table, &price})
            column->addWidget(widget);
        kind.addItems({"wall", "floor"});
        ok.setDefault(true);
        connect(&ok, &QPushButton::clicked, this, &QDialog::accept);
    }

    QPushButton browse{"..."}, ok{"OK"};
    QLineEdit name{"Wall"}, price{"12"};
    QComboBox kind;
    QTableWidget table{2, 2};
};

class Forms : public WindowTest {
protected:
    // Without a visible and active main window, there would be nothing for the focus to come from
    // or return to.
    Forms() {
        mainWindow().show();
        QApplication::setActiveWindow(&mainWindow());
    }

    /// Acts once the keys go to the form.
    static AtNextDialog when(const Form& form, std::function<void()> act) {
        // The form is held by reference and must outlive the returned object. The wait is needed
        // because a window becomes active only some time after it is shown.
        return AtNextDialog([&form, act = std::move(act)](QDialog&) {
            EXPECT_TRUE(waitFor([&] { return form.isActiveWindow(); }));
            act();
        });
    }
    /// Like the window system's, which know nothing of widgets.
    static void press(const QWidget& window, int key) { QTest::keyClick(window.windowHandle(), Qt::Key(key)); }
};

TEST_F(Forms, BeginInTheFirstFieldAndTabLeadsThroughAllOfThem) {
    Form form(&mainWindow());
    const AtNextDialog user = when(form, [&] {
        EXPECT_EQ(form.name.selectedText(), "Wall");
        // The fields come first, in the order of the column, and the buttons last. Creation order
        // would give another way: the buttons are older, and the price is older than the list and
        // the table. The name at the end shows that the way is closed.
        const QList<QWidget*> way{&form.name, &form.kind, &form.table, &form.price, &form.browse, &form.ok, &form.name};
        for (QWidget* stop : way) {
            EXPECT_EQ(QApplication::focusWidget(), stop);
            press(form, Qt::Key_Tab);
        }
        form.reject();
    });
    execDialog(form);
}

TEST_F(Forms, WhatIsClickedInPassingLeavesTheKeysToTheField) {
    Form form(&mainWindow());
    int clicks = 0;
    QObject::connect(&form.browse, &QPushButton::clicked, [&] { ++clicks; });
    const AtNextDialog user = when(form, [&] {
        Hand::click(form.browse);
        // The button took the click but not the focus, so the name is still selected and the next
        // key would replace it.
        EXPECT_EQ(form.name.selectedText(), "Wall") << "to be typed over";
        Hand::click(form.kind);
        Hand::click(*form.kind.view()->viewport(),
                    form.kind.view()->visualRect(form.kind.model()->index(1, 0)).center());
        EXPECT_EQ(form.kind.currentText(), "floor");
        EXPECT_EQ(QApplication::focusWidget(), &form.name);
        // Enter must go to the default button "OK". Had the clicked button become the default, it
        // would be counted a second time below.
        press(form, Qt::Key_Return);
    });
    EXPECT_EQ(execDialog(form), QDialog::Accepted);
    EXPECT_EQ(clicks, 1);
}

TEST_F(Forms, AButtonThatOnlyLeadsToAMessageIsNotHeldDown) {
    Form form(&mainWindow());
    bool isTold = false;
    // Signals that the field is left, which happens while the mouse button is still down on "...".
    // The message box then takes over, and the release no longer reaches the button as usual. The
    // flag keeps a repeated signal from opening a second message.
    QObject::connect(&form.name, &QLineEdit::editingFinished, [&] {
        if (!std::exchange(isTold, true))
            showInformationMessage("no such wall");
    });
    const AtNextDialog user = when(form, [&] {
        QTimer reader;
        QObject::connect(&reader, &QTimer::timeout, [&] {
            QWidget* box = QApplication::activeModalWidget();
            // Closes the message only after the simulated hand has finished, so that both press
            // and release fall into the time the box is open.
            if (box != &form && !Hand::isBusy())
                box->close();
        });
        reader.start(1);
        QTest::keyClicks(&form.name, "x");
        Hand::click(form.browse);
        EXPECT_TRUE(isTold);
        EXPECT_FALSE(form.browse.isDown());
        form.reject();
    });
    execDialog(form);
}

/// Whoever clicks "OK" beside an open cell has finished it.
TEST_F(Forms, AClickOnAButtonHandsOverTheOpenCell) {
    Form form(&mainWindow());
    const AtNextDialog user = when(form, [&] {
        form.table.setItem(0, 0, new QTableWidgetItem("old"));
        form.table.setFocus();
        form.table.editItem(form.table.item(0, 0));
        // The open cell is a line edit inside the viewport. Its old text is selected when editing
        // starts, so typing replaces it.
        QTest::keyClicks(form.table.viewport()->findChild<QLineEdit*>(), "new");
        // The click must first write the open editor's text to the item and only then accept the
        // form; otherwise "old" would remain.
        Hand::click(form.ok);
    });
    EXPECT_EQ(execDialog(form), QDialog::Accepted);
    EXPECT_EQ(form.table.item(0, 0)->text(), "new");
}

TEST_F(Forms, TheSecondOfTwoQuickEntersAnswersNothingNew) {
    Form form(&mainWindow());
    QObject::connect(&form.name, &QLineEdit::returnPressed, [&] { showInformationMessage("read me"); });
    bool isRead = false;
    const AtNextDialog user = when(form, [&] {
        // Has to be scheduled before Enter is pressed, since that call stays inside the message
        // box until it is closed. The timer then fires in the box's own event loop.
        QTimer::singleShot(0, [&] {
            QWidget* box = QApplication::activeModalWidget();
            press(*box, Qt::Key_Return);
            EXPECT_TRUE(box->isVisible()) << "pressed before anybody could read it";
            // An Enter within the double-click interval counts as the second of a quick pair and
            // is ignored. Waiting slightly longer makes the next one a real answer.
            QTest::qWait(QApplication::doubleClickInterval() + 50);
            press(*box, Qt::Key_Return);
            isRead = !box->isVisible();
        });
        press(form, Qt::Key_Return);
        form.reject();
    });
    execDialog(form);
    EXPECT_TRUE(isRead);
}

TEST_F(Forms, AnEnterAfterSomethingElseOrInAListIsNoFirstOfTwo) {
    // This earlier Enter must not make the one in the form look like a second press: other keys
    // come in between.
    press(mainWindow(), Qt::Key_Return);
    Form form(&mainWindow());
    const AtNextDialog user = when(form, [&] {
        press(form, Qt::Key_7);
        press(form, Qt::Key_Tab);
        form.kind.showPopup();
        press(*form.kind.view()->window(), Qt::Key_Down);
        // Choosing from the open list uses up this Enter. The next one follows at once, yet must
        // still accept the form.
        press(*form.kind.view()->window(), Qt::Key_Return);
        press(form, Qt::Key_Return);
        // If Enter was swallowed, the form is closed here, so the test fails on the result instead
        // of hanging.
        if (form.isVisible())
            form.reject();
    });
    EXPECT_EQ(execDialog(form), QDialog::Accepted);
    EXPECT_EQ(form.kind.currentText(), "floor");
}

TEST_F(Forms, WhatComesUpBelongsToTheWindowInUse) {
    EXPECT_EQ(callingWindow(), &mainWindow());
    QDialog beside(&mainWindow());
    beside.show();
    QApplication::setActiveWindow(&beside);
    EXPECT_EQ(callingWindow(), &beside);
    Form form(callingWindow());
    const AtNextDialog user = when(form, [&] {
        EXPECT_EQ(callingWindow(), &form);
        form.reject();
        // The answer must be right at once, without waiting for the window system to activate
        // another window.
        EXPECT_EQ(callingWindow(), &beside) << "while the window system still closes the form";
    });
    execDialog(form);
    EXPECT_TRUE(waitFor([&] { return beside.isActiveWindow(); }));
}

TEST_F(Forms, TheKeysGoBackAlsoWhenTheWindowSystemChoosesTheMainWindow) {
    QDialog beside(&mainWindow());
    QLineEdit note(&beside);
    beside.show();
    QApplication::setActiveWindow(&beside);
    note.setFocus();
    Form form(&beside);
    // Only the press happens here and closes the form. The release comes later and therefore
    // reaches another window.
    const AtNextDialog user = when(form, [&] { QTest::keyPress(form.windowHandle(), Qt::Key_Escape); });
    execDialog(form);
    // Plays a window system that activates the main window instead of the dialog the form was
    // opened from.
    mainWindow().activateWindow();
    ASSERT_TRUE(waitFor([&] { return mainWindow().isActiveWindow(); }));
    // The late release must neither close anything nor stop the keys from returning to the dialog
    // beside.
    QTest::keyRelease(mainWindow().windowHandle(), Qt::Key_Escape);
    EXPECT_TRUE(waitFor([&] { return beside.isActiveWindow(); }));
}

TEST_F(Forms, WhenNestedOnesCloseTogetherTheKeysGoToTheWindowThatStays) {
    Form outer(&mainWindow());
    const AtNextDialog user = when(outer, [&] {
        {
            Form inner(&outer);
            const AtNextDialog answer = when(inner, [&] {
                inner.accept();
                QKeyEvent release(QEvent::KeyRelease, Qt::Key_Return, {});
                // The release of the Enter that closed the inner form arrives at the outer one,
                // just before that closes too.
                QCoreApplication::sendEvent(outer.windowHandle(), &release);
            });
            inner.exec();
        }
        outer.accept();
        EXPECT_EQ(QApplication::activeWindow(), &mainWindow()) << "not only once the window system has chosen one";
    });
    execDialog(outer);
    EXPECT_TRUE(waitFor([&] { return mainWindow().isActiveWindow(); }));
}

TEST_F(Forms, WhatIsRefusedGetsAReasonAndIsSelected) {
    Form form(&mainWindow());
    // An empty string lets the form be accepted; anything else is shown as the reason. The check
    // may select the faulty part itself: in "2*cheap", five characters from position 2 are
    // "cheap". If it selects nothing, the whole field is expected to be selected.
    form.setCheck([&] {
        form.price.setFocus();
        if (form.price.text().startsWith("2*"))
            form.price.setSelection(2, 5);
        return typedNumber(form.price.text()) ? QString() : QString("no number");
    });
    QString reason;
    const AtNextDialog user = when(form, [&] {
        for (const char* text : {"cheap", "2*cheap"}) {
            form.price.setText(text);
            // The click on "OK" blocks while the message is open, so its reader is scheduled
            // first.
            QTimer::singleShot(0, [&] {
                auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
                reason = box->text();
                box->accept();
            });
            form.ok.click();
            EXPECT_TRUE(form.isVisible());
            EXPECT_EQ(form.price.selectedText(), "cheap") << text;
        }
        // A decimal comma counts as a number, so this time the form is accepted.
        form.price.setText("2,5");
        form.ok.click();
    });
    EXPECT_EQ(execDialog(form), QDialog::Accepted);
    EXPECT_EQ(reason, "no number");
}

} // namespace
