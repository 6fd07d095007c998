#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/services/iq_console.h"
#include "core/services/settings.h"
#include "tests/core_support/application_test.h"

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

} // namespace
