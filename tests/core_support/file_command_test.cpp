/*
 * Gives tests of file commands real drawings on disk and a user who answers dialogs. The expect
 * methods queue one act per dialog, in the order in which the dialogs must come, before the
 * command that opens them is run. A timer looks for an active modal dialog and hands it to the
 * first act. A dialog with no act left is a failure, and so is an act left over at the end.
 */
#include "tests/core_support/file_command_test.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/host/host_services.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/symbols.h"

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>

FileCommandTest::FileCommandTest() {
    // Runs from the start, so a dialog is noticed even if the test expects none.
    startTimer(1);
}

FileCommandTest::~FileCommandTest() {
    EXPECT_TRUE(allDialogsCame());
}

void FileCommandTest::timerEvent(QTimerEvent* event) {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    // On a busy machine even a small drawing may take long enough for the progress dialog.
    if (!dialog || dialog->objectName() == "WfProgressDialog")
        return;
    if (m_acts.empty()) {
        const auto* box = qobject_cast<QMessageBox*>(dialog);
        ADD_FAILURE() << "unexpected dialog: " << qPrintable(box ? box->text() : dialog->windowTitle());
        // Without this the modal dialog would stay open and the test would hang.
        return dialog->reject();
    }
    const std::function<void(QDialog&)> act = std::move(m_acts.front());
    // Removed before the call, because the act may open a further dialog, which then belongs to
    // the next act in the queue.
    m_acts.pop_front();
    // A new timer, since this one is silent until the act returns.
    killTimer(event->timerId());
    startTimer(1);
    act(*dialog);
}

QString FileCommandTest::transcript() {
    return getOdqConsole()->currentTab()->transcript();
}

QString FileCommandTest::makeDrawing(const QString& name, int lines,
                                     const std::function<void(OdDbDatabase&)>& add) const {
    const OdDbDatabasePtr database = getHostServices()->createDatabase();
    for (int line = 0; line < lines; ++line)
        addLine(*database);
    // Called after the lines are in and before the file is written, so what it adds is saved too.
    if (add)
        add(*database);
    OdDbWriteOptions options;
    // Case matters: "a.dxf" is written as DXF, any other ending as DWG.
    options.type = name.endsWith(".dxf") ? OdDb::kDxf : OdDb::kDwg;
    const QString path = home.write(name);
    database->writeFile(odCreateFile(path), options);
    return path;
}

OdDbDatabase* FileCommandTest::open(const QString& path) const {
    // Goes through the command itself, so dialogs that it opens must be expected beforehand.
    run({"open", path});
    EXPECT_EQ(console().filePath(current()), path);
    return current();
}

OdDbObjectId FileCommandTest::addLine(OdDbDatabase& database) {
    LineData line;
    // The end depends on the handle seed, so lines added in turn differ: a seed of 100 gives y =
    // 50 + 10 = 60.
    line.end = {100, 50 + std::sqrt(double(database.handseed())), 0};
    return database.appendEntity(database.getModelSpaceId(), std::move(line));
}

void FileCommandTest::addReferenceTo(const QString& file, OdDbDatabase& database) {
    BlockRecordData block;
    block.name = "outside";
    block.isXref = true;
    block.xrefPath = file;
    BlockReferenceData reference;
    // The block comes first, because the reference needs its id.
    reference.block = database.addSymbol(std::move(block));
    database.appendEntity(database.getModelSpaceId(), std::move(reference));
}

size_t FileCommandTest::entityCount(const OdDbDatabase& database) {
    const OdDbObjectIdArray& ids = database.getModelSpaceId().data<BlockRecordData>()->entities;
    // The list may hold ids that are not valid, so its size alone would not do.
    return size_t(std::count_if(ids.begin(), ids.end(), [](OdDbObjectId id) { return id.isValid(); }));
}

OdDbDatabasePtr FileCommandTest::read(const QString& path) {
    // Reads the file without the console, so a test can check what was saved while the drawing is
    // open there.
    return getHostServices()->readFile(path);
}

QStringList FileCommandTest::filesIn(const QString& folder) const {
    // Hidden files are listed too, so a leftover one shows up in a comparison.
    return QDir(home.path(folder)).entryList(QDir::Files | QDir::Hidden);
}

void FileCommandTest::expectBox(const QString& partOfText, QMessageBox::StandardButton answer) {
    expectDialog([=](QDialog& dialog) {
        const auto* box = qobject_cast<QMessageBox*>(&dialog);
        // A dialog that is no message box is matched by its title and then rejected.
        const QString text = box ? box->text() : dialog.windowTitle();
        EXPECT_TRUE(text.contains(partOfText)) << qPrintable(text) << " lacks " << qPrintable(partOfText);
        if (box && box->button(answer))
            box->button(answer)->click();
        else
            dialog.reject();
    });
}

void FileCommandTest::click(QDialog& dialog, const QString& buttonText) {
    for (QPushButton* button : dialog.findChildren<QPushButton*>()) {
        // The beginning is enough, and the first match wins: "Save" would also click "Save all" if
        // that came first.
        if (button->text().startsWith(buttonText))
            return button->click();
    }
    ADD_FAILURE() << "no button " << qPrintable(buttonText) << " in " << qPrintable(dialog.windowTitle());
    dialog.reject();
}

void FileCommandTest::expectButton(const QString& text) {
    expectDialog([=](QDialog& dialog) { click(dialog, text); });
}

void FileCommandTest::expectFileDialog(const QString& path, const QString& filter) {
    expectDialog([=](QDialog& dialog) {
        auto* files = qobject_cast<QFileDialog*>(&dialog);
        EXPECT_TRUE(files) << qPrintable(dialog.windowTitle());
        // The rejection also closes a dialog of another kind, after the failed check above.
        if (!files || path.isEmpty())
            return dialog.reject();
        if (!filter.isEmpty()) {
            files->selectNameFilter(filter);
            EXPECT_EQ(files->selectedNameFilter(), filter);
        }
        // The name of the line edit inside Qt's own file dialog.
        files->findChild<QLineEdit*>("fileNameEdit")->setText(path);
        dialog.accept();
    });
}
