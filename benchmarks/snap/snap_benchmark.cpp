// snap_benchmark DRAWING...: what one move of the mouse costs with all snaps on. Run it with a HOME of its own.

#include "core/app/main_routine.h"
#include "core/filecmds/open_drawing.h"
#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/selection/snap_manager.h"
#include "core/selection/snap_modes.h"
#include "core/services/command_line_arguments.h"
#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "kit/gs/view.h"

#include <QApplication>

#include <cstdio>
#include <ctime>
#include <random>

namespace {

// Enough for the 99 % figure to mean something: it is read at index 1980 of the sorted times, with
// 19 moves above it.
constexpr size_t kMoves = 2000;

/// Processor time, so that other programs don't make the worst case. The search runs on one thread and never waits.
double millisecondsOf(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
}

void measureMoves(IqView& view, WfSnapManager& snap, int zoom) {
    // The fixed seed gives each zoom and each run of the program the same sequence of cursor
    // places, so their figures can be compared.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> part;
    const QSize size = view.renderWidget()->size();
    std::vector<double> times;
    size_t snapped = 0;
    while (times.size() < kMoves) {
        OdGePoint3d cursor;
        view.widgetToWorld({part(random) * size.width(), part(random) * size.height()}, 0, -1, cursor);
        // Only the search is timed; turning the widget point into a world point is done before.
        // The flag adds 0 or 1 to the count.
        times.push_back(millisecondsOf([&] { snapped += snap.snapPoint(view, cursor).snapped; }));
    }
    // The median, the 99 % mark and the worst case are read by position, so the times must be in
    // order.
    std::sort(times.begin(), times.end());
    std::printf("  zoom %3d: median %.2f ms, 99 %% %.2f, worst %.2f; %zu %% snapped\n", zoom, times[kMoves / 2],
                times[kMoves * 99 / 100], times.back(), snapped * 100 / kMoves);
}

void measureDrawing(const QString& path) {
    const OdDbDatabasePtr database = getHostServices()->readFile(path);
    database->setCurrentLayout(database->layouts().front());
    IqView& view = *showDrawing(database);
    // Lets the shown widget get its final size, on which both the zoom to extents and the choice
    // of cursor places depend.
    QApplication::processEvents();
    view.getActiveModelGsView()->zoomExtents();
    view.repaintNow();

    WfCentreHistory centres;
    std::printf("%s: first centres %.2f ms\n", qPrintable(path), millisecondsOf([&] { centres.rebuild(view); }));
    const auto snap = odCreate<WfSnapManager>();
    snap->restart(view.getActiveModelGsView()->target());
    // The label is the magnification relative to the extents. Each round ends by zooming in
    // tenfold for the next one, so the measurements are taken at 1, 10 and 100.
    for (const int zoom : {1, 10, 100}) {
        measureMoves(view, *snap, zoom);
        view.getActiveModelGsView()->zoom(10);
    }
}

} // namespace

int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    RunningProgram program({});
    program.mainWindow().resize(1600, 1000);
    program.mainWindow().show();
    // Set before any drawing is measured, so all of them are searched with the same sixteen mode
    // bits on.
    setSnapModeBits(0xFFFF);
    for (const QString& path : application.arguments().mid(1))
        measureDrawing(path);
}
