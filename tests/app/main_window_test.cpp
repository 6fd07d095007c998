#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/services/iq_console.h"
#include "core/services/settings.h"
#include "core/widgets/message_boxes.h"
#include "tests/core_support/application_test.h"

#include <QTest>
#include <QTimer>

namespace {

using Closing = ApplicationTest;

TEST_F(Closing, EndsACommandThatWaits) {
    mainWindow().show();
    QTimer::singleShot(0, &mainWindow(), [this] {
        EXPECT_TRUE(getIqConsole()->isCommandRunning());
        EXPECT_TRUE(mainWindow().close());
    });
    getIqConsole()->executeCommand("diesel");
    EXPECT_FALSE(getIqConsole()->isCommandRunning());
    EXPECT_EQ(WfSettings("Ui").value("w").toInt(), mainWindow().width());
}

TEST_F(Closing, WaitsUntilTheDrawingsAreClosed) {
    mainWindow().show();
    addDrawing();
    EXPECT_FALSE(mainWindow().close());
    EXPECT_TRUE(waitFor([this] { return mainWindow().isHidden(); }));
    EXPECT_TRUE(getIqConsole()->openDatabases().isEmpty());
}

TEST_F(Closing, DrawingsOfSecondStartsWaitForTheEndOfAQuestionAndOpenInOrder) {
    QStringList paths;
    for (const char* name : {"a.dxf", "b.dxf", "c.dxf"})
        paths << home.write(name, "0\nSECTION\n2\nENTITIES\n0\nENDSEC\n0\nEOF\n");
    const AtNextDialog user([&](QDialog& dialog) {
        for (const QString& path : paths)
            mainWindow().takeHandedOverDrawing(path);
        QTest::qWait(500);
        EXPECT_TRUE(getIqConsole()->openDatabases().isEmpty());
        dialog.reject();
    });
    showErrorMessage("?");
    EXPECT_TRUE(waitFor([] { return getIqConsole()->openDatabases().size() == 3; }));
    QStringList opened;
    for (OdDbDatabase* drawing : getIqConsole()->openDatabases())
        opened << getIqConsole()->filePath(drawing);
    EXPECT_EQ(opened, paths);
}

} // namespace
