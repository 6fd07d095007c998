// Prints how long the ribbon takes to be built and to follow a change. Run it with HOME set to an empty folder.

#include "benchmarks/measuring.h"
#include "core/app/main_routine.h"
#include "core/customization/customization.h"
#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/services/appearance.h"
#include "core/services/command_line_arguments.h"
#include "core/services/iq_console.h"
#include "core/services/refresh_events.h"
#include "kit/db/database.h"

#include <QApplication>

#include <cstdio>

namespace {

// The total stays out of the table: what appears is whatever `milliseconds` makes of `runs` calls,
// under a name padded to 36 columns.
void report(const char* what, int runs, const std::function<void()>& work) {
    std::printf("%-36s %8.3f ms\n", what, milliseconds(work, runs));
}

} // namespace

int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    applyStyleSheet();
    const RunningProgram program({});
    report("first build", 1, [] { getIqConsole()->executeWords({"menu", kDefaultCustomizationFile}); });

    // The window appears only now, so the first build is timed without any painting. The next
    // measurement needs it visible, since hidden widgets aren't painted.
    program.mainWindow().show();
    getIqConsole()->addDatabase(getHostServices()->createDatabase(), "/plan.dwg");
    report("build again, laid out and painted", 21, [] {
        customization().rebuildUserInterface();
        QApplication::processEvents();
        // processEvents leaves deferred deletions alone while no event loop runs. Sent by hand,
        // they count towards the rebuild, and widgets left to deleteLater don't pile up over the
        // 21 runs.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    });
    report("refresh of all buttons", 1001, [] { customization().refresh(RefreshEvent::databaseChanged, {}); });
    report("refresh of the checked marks", 1001,
           [] { customization().refresh(RefreshEvent::topCommandChanged, "zoomw"); });
}
