// Extracts the table in a window of a drawing's model space as the program does, without a display, and prints the
// time of each stage. Exit codes: 0 written; 1 no readable drawing, no table, or not written; 2 wrong usage.

#include "benchmarks/measuring.h"
#include "core/selection/entity_picker.h"
#include "core/selection/view_cursor.h"
#include "core/tables/extraction.h"
#include "core/tables/table_sheets.h"
#include "kit/db/audit.h"
#include "kit/db/host_services.h"
#include "kit/gs/device.h"
#include "kit/gs/picture.h"
#include "kit/gs/view.h"
#include "kit/runtime/runtime.h"

#include <QCoreApplication>

#include <clocale>
#include <cstdio>

namespace {

constexpr int kWritten = 0, kFailed = 1, kWrongUsage = 2;

// The work's result is carried out of the timed callback through `result`, so its type must be
// default-constructible and assignable, and `void` won't do. The time is printed before the result
// is returned.
template <class Work> auto timed(const char* stage, Work work) {
    decltype(work()) result{};
    std::printf("%-12s %8.1f ms\n", stage, timeOnce([&] { result = work(); }));
    return result;
}

// Needs at least four strings, which main makes sure of. The corners start at 0 and 2, and may be
// any two opposite ones, since the window grows to hold both. A word that isn't a number gives no
// window.
std::optional<OdGeExtents2d> windowOf(const QStringList& numbers) {
    OdGeExtents2d window;
    for (const int corner : {0, 2}) {
        bool isX = false, isY = false;
        window.addPoint({numbers[corner].toDouble(&isX), numbers[corner + 1].toDouble(&isY)});
        if (!isX || !isY)
            return std::nullopt;
    }
    return window;
}

/// What is damaged is read for what can be saved of it, as in the program.
OdDbDatabasePtr readDrawing(OdDbHostAppServices& services, const QString& path) {
    try {
        return services.readFile(path);
    } catch (const OdError&) {
        // Any read error leads here, a missing file included. If the second reading fails as well,
        // its error reaches main and ends in exit code 1.
        OdDbAuditInfo repair;
        return services.readFile(path, &repair);
    }
}

// The picker works in device coordinates, so a picture is set up for just this window and its two
// corners are converted through the first view.
WfPickRecords pickWindow(OdDbDatabase& database, const OdGeExtents2d& window) {
    OdGsPictureOptions options;
    options.window = window;
    const OdGsLayoutHelperPtr device = odgsSetUpPicture(database, options);
    const OdGsView& view = *device->viewAt(0);
    return pickEntitiesInBox(*device, devicePointOf(view, OdGePoint3d(window.minPoint())),
                             devicePointOf(view, OdGePoint3d(window.maxPoint())));
}

int run(const QString& drawing, const OdGeExtents2d& window, const QString& workbook) {
    // Declared before the database, and therefore destroyed after it.
    OdStaticRxObject<OdDbHostAppServices> services;
    const OdDbDatabasePtr database = timed("read", [&] { return readDrawing(services, drawing); });
    const OdGePoint2d low = window.minPoint(), high = window.maxPoint();
    // The outline runs round the window from its lowest corner: 0 0 10 5 gives (0, 0), (10, 0),
    // (10, 5), (0, 5).
    const WfTablePick picked{timed("pick", [&] { return pickWindow(*database, window); }),
                             {OdGePoint3d(low), {high.x, low.y, 0}, OdGePoint3d(high), {low.x, high.y, 0}}};
    const auto table = timed("recognise", [&] { return extractTable(picked, *database); });
    std::printf("%-12s %8zu\n", "entities", picked.entities.size());
    if (!table)
        return std::puts("There is no table."), kFailed;
    const bool isWritten = timed("write", [&] {
        // The sheet refers to the table by address, so `table` has to live until the call returns.
        return saveTableSheets({{&*table, {}}}, workbook, /*createNew*/ true);
    });
    return isWritten ? kWritten : kFailed;
}

} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    // On Unix the application object takes over the locale of the environment. Set after it, this
    // keeps the decimal point in the printed times.
    std::setlocale(LC_NUMERIC, "C");
    const QStringList words = application.arguments().mid(1);
    // Six words are the drawing, four numbers and the workbook. A wrong count and an unreadable
    // number both end as wrong usage, before the kit is started.
    const auto window = words.size() == 6 ? windowOf(words.mid(1, 4)) : std::nullopt;
    if (!window) {
        std::fputs("tables_benchmark DRAWING X0 Y0 X1 Y1 OUT.xlsx\n", stderr);
        return kWrongUsage;
    }
    odInitialize();
    try {
        return run(words.first(), *window, words.last());
    } catch (const OdError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return kFailed;
    }
}
