/*
 * Drives the table commands end to end: it clicks a window in a shown view, answers the dialogs
 * and reads the written workbook back. The dialogs come up inside run(), so a test has to queue
 * its clicks with atWait() and set up its dialog handlers before that call. extractTo() bundles
 * these steps and returns the collected text of the message boxes, in which the tests look for the
 * path or for a failure.
 */
#include "core/mainwindow/main_window.h"
#include "core/tables/save_dialog.h"
#include "kit/base/stream.h"
#include "tests/core_support/view_test.h"
#include "tests/support/workbook.h"

#include <QAbstractButton>
#include <QApplication>
#include <QCheckBox>
#include <QJsonArray>
#include <QJsonObject>
#include <QLineEdit>
#include <QMessageBox>
#include <QTemporaryDir>

namespace {

/// A small table in the corner of a large sheet, and a user who drags a window and answers the dialog.
class TableCommands : public ShownViewTest {
protected:
    // The grid has two rows and two columns of cells 30 wide and 10 high, with "=1+1" in the upper
    // left one and "b" in the lower right one. The other two stay empty.
    TableCommands() {
        for (const double y : {10.0, 20.0, 30.0})
            plan.add(line({40, y}, {100, y}));
        for (const double x : {40.0, 70.0, 100.0})
            plan.add(line({x, 10}, {x, 30}));
        // Reaches from (-1000, 10) to (100, 810), so its lower and right sides run along those of
        // the table and far beyond them.
        plan.add(polyline(rectangle(-1000, 10, 1100, 800), {}, true));
        plan.add(text("=1+1", {44, 23}, 4));
        plan.add(text("b", {74, 13}, 4));
    }

    void dragWindow(const OdGePoint2d& from, const OdGePoint2d& to) {
        // The corner is captured by value because the click happens later, when the command waits
        // for a point. The pixel is worked out at that moment too, from the view as it then is.
        for (const OdGePoint2d& corner : {from, to})
            atWait([corner] { click(pixelOf(OdGePoint3d(corner))); });
    }

    /// Saves to `path`, without having it opened.
    static void save(QDialog& dialog, const QString& path, bool addSheet = true) {
        dialog.findChild<QLineEdit*>("lineEditPath")->setText(path);
        dialog.findChild<QCheckBox*>("checkBoxAddSheet")->setChecked(addSheet);
        dialog.findChild<QCheckBox*>("checkBoxOpenExcel")->setChecked(false);
        // Queued, so that the click arrives from the event loop after this handler has returned.
        QMetaObject::invokeMethod(dialog.findChild<QAbstractButton*>("btnNext"), "click", Qt::QueuedConnection);
    }

    /// Runs the command and answers what its messages say.
    QString extractTo(const QString& path, bool addSheet = true, const char* command = "extract_table") {
        QString message;
        // Compares the characters; == on two const char pointers would compare addresses. Another
        // command gets no clicks here.
        if (command == QByteArray("extract_table"))
            dragWindow(window.minPoint(), window.maxPoint());
        const AtNextDialog saving([&](QDialog& dialog) { save(dialog, path, addSheet); });
        // save() answers the first dialog and this timer what follows, ticking in the event loops
        // of the modal dialogs. A tick without a modal dialog does nothing, since qobject_cast
        // passes null through.
        QTimer user;
        connect(&user, &QTimer::timeout, this, [&] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            if (auto* box = qobject_cast<QMessageBox*>(dialog)) {
                message += box->text();
                QAbstractButton* yes = box->button(QMessageBox::Yes);
                (yes ? yes : box->button(QMessageBox::Ok))->click();
            } else if (dialog && message.contains("失败")) {
                // It is there for another try.
                EXPECT_EQ(dialog->findChild<QLineEdit*>("lineEditPath")->text(), path);
                // Reached once a failure has been told. Without it the dialog would stay open and
                // run() would not return.
                dialog->reject();
            }
        });
        user.start(1);
        run(command);
        return message;
    }

    OdGeExtents2d window{{35, 5}, {105, 35}};
    QTemporaryDir folder;
    // Has to be declared after folder, which its initialiser uses: members are initialised in the
    // order of their declaration.
    const QString path = folder.filePath("表 V1.2.xlsx");
};

// Three saves go to one file: the first creates it, the second adds a sheet, and the third, with
// addSheet off, leaves a workbook with a single sheet.
TEST_F(TableCommands, TwoClicksGiveAWorkbookAndTheNextOneASecondSheet) {
    EXPECT_TRUE(extractTo(path).contains(path));
    const QJsonObject sheet = readWorkbook(path);
    EXPECT_EQ(sheet["size"], "A1:B2");
    EXPECT_EQ(sheet["cells"]["A1"]["value"], "=1+1");
    // A text that begins with "=" has to arrive as a plain value and not as a formula.
    EXPECT_TRUE(sheet["cells"]["A1"]["formula"].isNull());
    EXPECT_EQ(sheet["cells"]["B2"]["value"], "b");
    EXPECT_EQ(sheet["sheets"], QJsonArray{"Sheet1"});

    // What follows the dot in "V1.2" is no extension.
    EXPECT_TRUE(extractTo(path.chopped(5)).contains(path));
    EXPECT_EQ(readWorkbook(path)["sheets"], (QJsonArray{"Sheet1", "Sheet2"}));
    EXPECT_TRUE(extractTo(path, /*addSheet*/ false).contains(path));
    EXPECT_EQ(readWorkbook(path)["sheets"], QJsonArray{"Sheet1"});
    EXPECT_EQ(view().hintText(), "");
}

// The lines, "=1+1" and "b" are in model space and "on paper" is in the block of the sheet. B1 is
// empty in the model, so it gets its value only if both spaces are read into one table.
TEST_F(TableCommands, OnASheetATableIsReadThroughItsViewportWithWhatThePaperAdds) {
    plan.beginSheet();
    plan.add(text("on paper", {126, 83}, 2));
    plan.endBlock();
    plan.database->setCurrentLayout(plan.database->layouts().front());
    clickLayoutTab(1);
    gsView().setView({124, 81, 1}, {124, 81, 0}, OdGeVector3d::kYAxis, 80, 60);
    window = {{96, 69}, {152, 93}};
    EXPECT_TRUE(extractTo(path).contains(path));
    const QJsonObject sheet = readWorkbook(path);
    EXPECT_EQ(sheet["size"], "A1:B2");
    EXPECT_EQ(sheet["cells"]["A1"]["value"], "=1+1");
    EXPECT_EQ(sheet["cells"]["B1"]["value"], "on paper");
    EXPECT_EQ(sheet["cells"]["B2"]["value"], "b");
}

// The letters stand at 90 degrees, so a row is read upwards and the next row lies to its right:
// "a" at (317, 25) and "b" at (317, 55) are A1 and B1, "c" at (327, 25) is A2. No lines close the
// table at y = 10 and y = 70.
TEST_F(TableCommands, ATableOnItsSideAndWithoutItsOuterLinesIsReadWhole) {
    for (const double x : {310.0, 320.0, 330.0, 340.0})
        plan.add(line({x, 10}, {x, 70}));
    plan.add(line({310, 40}, {340, 40}));
    for (int cell = 0; cell < 6; ++cell) {
        TextData letter = text(QString(QChar('a' + cell)), {317.0 + cell / 2 * 10, 25.0 + cell % 2 * 30}, 4);
        letter.rotation = OdPI2;
        plan.add(letter);
    }
    gsView().setView({325, 40, 1}, {325, 40, 0}, OdGeVector3d::kYAxis, 120, 90);
    window = {{305, 5}, {345, 75}};
    EXPECT_TRUE(extractTo(path).contains(path));
    const QJsonObject cells = readWorkbook(path)["cells"].toObject();
    QString read;
    for (const char* cell : {"A1", "B1", "A2", "B2", "A3", "B3"})
        read += cells[cell].toObject()["value"].toString();
    EXPECT_EQ(read, "abcdef");
}

TEST_F(TableCommands, WhatIsNoWorkbookStaysAsItWas) {
    odReplaceFile(path, "notes");
    EXPECT_TRUE(extractTo(path).contains("保存Excel文件失败"));
    // Five bytes are the whole of "notes", so the failed save has not touched the file.
    EXPECT_EQ(odOpenFile(path)->length(), 5u);
    EXPECT_TRUE(extractTo(folder.filePath("missing/a.xlsx")).contains("保存Excel文件失败"));
}

TEST_F(TableCommands, ASheetThatCantBeWrittenAtAllIsToldOnce) {
    PolylineData marker = polyline(rectangle(20, 0, 100, 70), {}, true);
    marker.constantWidth = 8.888;
    plan.add(marker, OdCmEntityColor::kACIMagenta);
    const char* command = "extract_table_vardellorm_all";
    // Counts instead of searching, because a message that came twice would still be contained.
    EXPECT_EQ(extractTo(folder.filePath("missing/a.xlsx"), true, command).count("保存Excel文件失败"), 1);
    odReplaceFile(path, "notes");
    EXPECT_EQ(extractTo(path, true, command).count("保存Excel文件失败"), 1);
}

// The window lies above the table, whose top is at y = 30. The cast to a reference throws if
// another dialog than a message box comes up.
TEST_F(TableCommands, AWindowWithoutATableIsTold) {
    dragWindow({35, 40}, {45, 50});
    QString message;
    const AtNextDialog telling([&](QDialog& dialog) {
        message = dynamic_cast<QMessageBox&>(dialog).text();
        dialog.accept();
    });
    run("extract_table");
    EXPECT_EQ(message, "导出失败，未识别到表格。");
}

TEST_F(TableCommands, ACancelLeavesNoHintAndNoCursor) {
    const Qt::CursorShape before = view().cursor().shape();
    // With 0 corners the cancel meets the wait for the first point; with 1 the first wait gets a
    // click and the second the cancel. The hint is checked just before, to prove that there was
    // something to clear.
    for (const int corners : {0, 1}) {
        for (int i = 0; i < corners; ++i)
            atWait([] { click({50, 50}); });
        atWait([] {
            EXPECT_NE(view().hintText(), "");
            console().cancelRunningCommand();
        });
        run("extract_table");
        EXPECT_EQ(view().hintText(), "");
        EXPECT_EQ(view().cursor().shape(), before);
    }
}

TEST_F(TableCommands, TheTabMayCloseWhileTheDialogIsOpen) {
    dragWindow({35, 5}, {105, 35});
    const auto closeTab = [this] {
        const AtNextDialog discard(
            [](QDialog& box) { dynamic_cast<QMessageBox&>(box).button(QMessageBox::No)->click(); });
        EXPECT_TRUE(views().closeViews(plan.database));
    };
    // The handler just queues the closing, which then runs while the save dialog is still open.
    // closeViews() brings up a box of its own, which discard answers with No.
    const AtNextDialog closing(
        [&](QDialog&) { QMetaObject::invokeMethod(&mainWindow(), closeTab, Qt::QueuedConnection); });
    run("extract_table");
    EXPECT_FALSE(console().isCommandRunning());
}

} // namespace
