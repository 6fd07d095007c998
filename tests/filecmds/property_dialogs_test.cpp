/*
 * Drives the new and appload commands through their dialogs and checks how application paths are
 * stored. The acts on a dialog have to be queued before run() starts the command, in the order in
 * which the dialog is to get them. What the commands leave behind is then read from the drawing
 * header, the settings, the module linker and the startup suite.
 */
#include "core/console/appload.h"
#include "core/services/iq_app_props.h"
#include "kit/base/module.h"
#include "tests/core_support/file_command_test.h"

#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTreeView>

namespace {

class CommandDialogs : public FileCommandTest {
protected:
    /// One act for each click, since it is answered on a later turn of the event loop.
    template <class Button = QPushButton> void expectClick(const QString& path) {
        expectDialog([path](QDialog& dialog) { dialog.findChild<Button*>(path)->click(); });
    }

    // match() takes its default flags, so the start of a row's text is enough; the [0] needs at
    // least one hit.
    void expectRowChosen(const QString& text) {
        expectDialog([text](QDialog& dialog) {
            auto& table = *dialog.findChild<QTreeView*>("AppLoad/AppsLayout/Applications");
            table.setCurrentIndex(table.model()->match(table.model()->index(0, 0), Qt::DisplayRole, text)[0]);
        });
    }

    // The arguments are captured by value because the act runs after this call has returned.
    void expectEnabled(const QString& path, bool enabled) {
        expectDialog([path, enabled](QDialog& dialog) {
            EXPECT_EQ(dialog.findChild<QPushButton*>(path)->isEnabled(), enabled) << path.toStdString();
        });
    }
};

TEST_F(CommandDialogs, ANewDrawingFromScratchAsksForItsUnits) {
    getIqAppProps()->setValue("Vars/startup", true, "bool");
    const QString metric = "New/FromScratch/Metric", buttons = "New/StandardButtons/";
    expectClick<QRadioButton>(metric);
    expectClick(buttons + "Cancel");
    run({"new"});
    EXPECT_FALSE(current());

    // Metric was clicked before the Cancel, so finding Imperial checked shows that a cancelled
    // choice isn't remembered.
    expectDialog(
        [](QDialog& dialog) { EXPECT_TRUE(dialog.findChild<QRadioButton*>("New/FromScratch/Imperial")->isChecked()); });
    expectClick<QRadioButton>(metric);
    expectClick(buttons + "Ok");
    run({"new"});
    ASSERT_TRUE(current());
    EXPECT_EQ(current()->header().vars.measurement, 1);
    EXPECT_TRUE(getIqAppProps()->getBool("Vars/measurement"));

    // Units named as an argument win over the metric setting that the dialog has just stored.
    run({"new", "Emperial"});
    EXPECT_EQ(current()->header().vars.measurement, 0);
}

TEST_F(CommandDialogs, ModulesAreLoadedUnloadedAndKeptForTheNextStart) {
    const QString path = home.path("a&b/tool.tx");
    ASSERT_TRUE(QDir().mkpath(home.path("a&b")));
    ASSERT_TRUE(QFile::copy(QCoreApplication::applicationDirPath() + "/libexit_module.so", path));
    const QString unload = "AppLoad/AppsLayout/AppButtonsLayout/Unload", suite = "StartupSuite/ButtonsLayout/";

    expectDialog([path](QDialog& dialog) {
        // Held as a QDialog, where accept() is public; QFileDialog makes it protected.
        QDialog* files = dialog.findChild<QFileDialog*>();
        files->findChild<QLineEdit*>("fileNameEdit")->setText(path);
        files->accept();
    });
    expectEnabled(unload, false);
    expectRowChosen("tool.tx");
    expectEnabled(unload, true);
    expectRowChosen("WrenfelConsole.dll");
    expectEnabled(unload, false);

    expectClick("AppLoad/AppsLayout/AppButtonsLayout/Contents");
    expectEnabled(suite + "Remove", false);
    expectClick(suite + "Add");
    expectFileDialog(path);
    expectEnabled(suite + "Remove", true);
    // Adding the same file twice brings a box that names it, and the suite read after the restart
    // holds it once.
    expectClick(suite + "Add");
    expectFileDialog(path);
    expectBox(path);
    expectClick(suite + "Close");

    expectRowChosen("tool.tx");
    expectClick(unload);
    expectDialog([path](QDialog& dialog) {
        EXPECT_FALSE(odrxDynamicLinker()->getModule(path));
        QDialog* files = dialog.findChild<QFileDialog*>();
        EXPECT_TRUE(files->isVisible());
        files->reject();
    });
    run({"appload"});
    EXPECT_TRUE(allDialogsCame());

    restart();
    EXPECT_EQ(startupSuite(), QStringList(path));
    runAppLoad("loadstartupsuite");
    EXPECT_TRUE(odrxDynamicLinker()->getModule(path));
}

TEST_F(CommandDialogs, FilesInTheProgramsFolderAreKeptRelativeToIt) {
    const QString folder = QCoreApplication::applicationDirPath();
    EXPECT_EQ(relativeAppPath(folder + "/x/a.tx"), "./x/a.tx");
    EXPECT_EQ(expandAppPath("./x/a.tx"), folder + "/x/a.tx");
    // This folder shares only the leading letters of the program's folder, so a bare prefix
    // comparison would wrongly shorten the path.
    EXPECT_EQ(relativeAppPath(folder + "2/a.tx"), folder + "2/a.tx");
}

} // namespace
