// From a move of the pointer to the redrawn preview, in the running program, and what changes the whole drawing:
// measure_benchmark [--changes] DRAWING, where the option leaves out the moves.
// It needs a display, and a HOME that may be written to.

#include "benchmarks/measuring.h"
#include "core/app/main_routine.h"
#include "core/drawing/drawing_queries.h"
#include "core/drawing/navigation.h"
#include "core/mainwindow/main_window.h"
#include "core/measure/adjustments/explode_helper.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/command_line_arguments.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/base/arena.h"
#include "kit/db/database.h"
#include "kit/db/records/blocks.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

#include <QApplication>
#include <QMouseEvent>
#include <QRadioButton>
#include <QTimer>

#include <cstdio>

namespace {

constexpr int kMoves = 200;

IqView& view() {
    return *viewOf(getIqConsole()->currentDatabase());
}

void settle() {
    QEventLoop loop;
    QTimer::singleShot(300, &loop, &QEventLoop::quit);
    loop.exec();
}

/// Notes whether a widget, or its canvas, was painted.
class PaintWatch : public QObject {
public:
    PaintWatch() { qApp->installEventFilter(this); }

    bool painted = false;

private:
    bool eventFilter(QObject* watched, QEvent* event) override {
        const QWidget* area = view().renderWidget();
        painted |= event->type() == QEvent::Paint && (watched == area || watched->parent() == area);
        return false;
    }
};

/// Snap, pick, tracker, the queue of the view service, the picture and its way to the window system all count.
void timeMoves(const QString& name) {
    QWidget* area = view().renderWidget();
    PaintWatch watch;
    std::vector<double> times;
    const double processorBefore = processorTime();
    for (int index = 0; index < kMoves; ++index) {
        const QPointF position(area->width() * (0.3 + 0.4 * index / kMoves),
                               area->height() * (0.5 + 0.3 * std::sin(index * 0.1)));
        QMouseEvent move(QEvent::MouseMove, position, Qt::NoButton, {}, {});
        watch.painted = false;
        times.push_back(timeOnce([&] {
            QApplication::sendEvent(area, &move);
            while (!watch.painted)
                QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        }));
    }
    const double processors = (processorTime() - processorBefore) / kMoves;
    std::sort(times.begin(), times.end());
    std::printf("%-50s median %5.1f  95%% %5.1f  worst %5.1f  processors %5.1f ms\n", qPrintable(name),
                times[kMoves / 2], times[kMoves * 95 / 100], times.back(), processors);
}

/// `mode` counts the buttons on the option panel.
void timeTool(const QString& name, const QString& command, int mode = -1) {
    QTimer::singleShot(0, [&] {
        if (mode >= 0)
            getIqConsole()->drawToolbar()->findChildren<QRadioButton*>().at(mode)->click();
        QTimer::singleShot(300, [&] {
            timeMoves(name);
            getIqConsole()->cancelRunningCommand();
        });
    });
    getIqConsole()->executeCommand(command);
}

void timeTools(const QString& scene) {
    settle();
    const OdGsCamera camera = view().getActiveGsView()->camera();
    const auto from = [&](const QString& command, double shift = 0) {
        return command + QString(" %1,%2").arg(camera.target.x + shift, 0, 'f').arg(camera.target.y, 0, 'f');
    };
    timeTool(scene + ": rubber line", from("measure_line"));
    timeTool(scene + ": pick a segment", "measure_line", 2);
    timeTool(scene + ": pick a polyline", "measure_lines", 3);
    timeTool(scene + ": rectangle", from("measure_area"), 4);
    timeTool(scene + ": pick an area", "measure_area", 6);
    timeTool(scene + ": angle", from(from("measure_angle"), camera.fieldWidth / 10));
    timeTool(scene + ": dimension", from(from("linear_dim"), camera.fieldWidth / 10));
    timeTool(scene + ": marker", from("custom_dim"));
    timeTool(scene + ": explode", "explode_drawing");
}

/// In a grid over what the camera shows.
void addMarks(WfQuantityDetailTable& table, int perSide, const OdGsCamera& camera) {
    const OdGeVector3d across(camera.fieldWidth / perSide, 0, 0), up(0, camera.fieldHeight / perSide, 0);
    for (int index = 0; index < perSide * perSide; ++index) {
        const OdGePoint3d start =
            camera.target + across * (index % perSide - perSide / 2) + up * (index / perSide - perSide / 2);
        std::unique_ptr<WfQuantityDetailItem> item = table.createItem(WfItemType::length);
        table.prepareItem(item.get(), &view());
        table.addItem(std::move(item))
            ->createSubItem(WfItemType::length)
            ->setCurve(OdGeLineSeg3d(start, start + across * 0.8));
    }
}

void timeAdjustments() {
    constexpr size_t kMost = 10'000;
    OdDbDatabase& database = *view().getDatabase();
    const OdDbObjectIdArray& entities = database.getModelSpaceId().data<BlockRecordData>()->entities;
    const auto report = [](const QString& what, const auto& work) {
        const double processorBefore = processorTime();
        const double time = timeOnce(work);
        std::printf("%-50s %5.0f ms, processors %5.0f ms\n", qPrintable(what), time, processorTime() - processorBefore);
    };
    report(QString("translate %1 entities").arg(entities.size()), [&] {
        translateModelSpace(database, {1234.5, -6789.25, 0});
    });
    view().repaintNow(); // Else the progress meter would have it painted while the next step runs.

    OdDbObjectIdArray references;
    for (const OdDbObjectId id : entities) {
        if (id.data<BlockReferenceData>() && references.size() < kMost)
            references.push_back(id);
    }
    WfExplodeHelper helper(database);
    report(QString("explode %1 references").arg(references.size()), [&] {
        const OdDbUndoBlock oneStep(database); // As in the command.
        helper.explodeEntities(references);
    });

    // A million entities take this much, and on a rented machine that may be what takes longest.
    constexpr size_t kSize = 300 << 20, kPage = 4096;
    auto* memory = static_cast<volatile char*>(odAllocateHuge(kSize));
    report("touch 300 MB of fresh memory, as a yardstick", [&] {
        for (size_t at = 0; at < kSize; at += kPage)
            memory[at] = 1;
    });
    odFreeHuge(const_cast<char*>(memory), kSize);
}

} // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    const RunningProgram program{CommandLineArguments()};
    program.mainWindow().resize(1920, 1080);
    program.mainWindow().show();
    const bool isChangesOnly = argc == 3 && QString(argv[1]) == "--changes";
    getIqConsole()->executeWords(
        {"open", argc == 2 + isChangesOnly ? QString::fromLocal8Bit(argv[1 + isChangesOnly]) : "-"});
    WfQuantityDetailTable* table = getIqQuantityTableSystem()->currentDetailTable();
    if (!table)
        return std::fputs("usage: measure_benchmark [--changes] DRAWING\n", stderr), 1;
    table->setSaveDisabled(true);
    table->scaleManager()->markScaleSetForLayout(0);

    settle();
    if (isChangesOnly)
        return timeAdjustments(), 0;
    zoomViewExtents(view());
    const OdGsCamera whole = view().getActiveGsView()->camera();
    timeTools("whole drawing");
    view().getActiveGsView()->zoom(12);
    view().repaintNow();
    timeTools("zoomed in 12 times");
    // Measured at this zoom, all over the drawing.
    addMarks(*table, 100, whole);
    timeTools("the same with 10,000 marks");
    zoomViewExtents(view());
    timeTools("all of them in sight");
    timeAdjustments();
}
