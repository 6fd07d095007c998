// Times the layer dock and the layer manager in the running program, after adding 5,000 layers to a drawing:
// layers_benchmark DRAWING
// It needs a display, and a HOME that may be written to.

#include "benchmarks/measuring.h"
#include "core/app/main_routine.h"
#include "core/layers/layer_tree_model.h"
#include "core/mainwindow/main_window.h"
#include "core/services/appearance.h"
#include "core/services/command_line_arguments.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/gs/view.h"

#include <QApplication>
#include <QDialog>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QTimer>
#include <QTreeView>

#include <cstdio>

namespace {

/// Until all that the work has changed is painted.
void report(const char* what, const std::function<void()>& work) {
    const double time = milliseconds([&] {
        work();
        QApplication::processEvents();
    });
    std::printf("| %s | %.1f ms |\n", what, time);
}

/// Opens the manager and clicks at its switches, until the dialog is closed again.
void reportManager(IqConsole& console) {
    constexpr int kClicks = 9;
    QElapsedTimer opening;
    QTimer::singleShot(0, [&] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        QApplication::processEvents();
        std::printf("| manager, open and painted | %.1f ms |\n", double(opening.nsecsElapsed()) / 1e6);
        QTreeView* rows = nullptr;
        for (QTreeView* view : dialog->findChildren<QTreeView*>())
            rows = view->model()->columnCount() > 1 ? view : rows;
        constexpr int kOnColumn = 2, kLockColumn = 4;
        for (const int column : {kOnColumn, kLockColumn})
            for (int click = 0; click < kClicks; ++click) {
                const QModelIndex cell = rows->model()->index(2500 + click, column);
                rows->scrollTo(cell);
                QApplication::processEvents();
                report(column == kOnColumn ? "manager, click at On" : "manager, click at Lock", [&] {
                    const QPointF place = rows->visualRect(cell).center();
                    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
                        QMouseEvent event(type, place, Qt::LeftButton, Qt::LeftButton, {});
                        QApplication::sendEvent(rows->viewport(), &event);
                    }
                });
            }
        dialog->accept();
    });
    opening.start();
    console.executeCommand("layer");
}

} // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    applyStyleSheet();
    const RunningProgram program({});
    program.mainWindow().resize(1600, 1000);
    program.mainWindow().show();
    IqConsole& console = *getIqConsole();
    console.executeWords({"open", QApplication::arguments().value(1)});
    OdDbDatabase* drawing = console.currentDatabase();
    if (!drawing)
        return 1;
    const OdDbObjectId used =
        drawing->getModelSpaceId().data<BlockRecordData>()->entities.at(0).data<EntityData>()->layer;
    auto addNextLayer = [drawing, count = 0]() mutable {
        LayerData layer;
        layer.name = QString("Site$0$A-WALL-%1").arg(++count * 7919 % 10007);
        drawing->addSymbol(std::move(layer));
    };
    for (int count = 0; count < 5000; ++count)
        addNextLayer();
    console.executeCommand("layers");
    QEventLoop settling;
    QTimer::singleShot(1000, &settling, &QEventLoop::quit);
    settling.exec();

    QAbstractItemModel& model = *program.mainWindow().findChild<QTreeView*>("LayerView")->model();
    const QModelIndex row = model.match(model.index(0, 0), Qt::DisplayRole, symbolName(used), 1, Qt::MatchExactly)[0];
    report("refill, same layers", [] { getIqApplication()->refresh(RefreshEvent::layerChanged); });
    report("for comparison: the whole drawing painted", [drawing] {
        viewOf(drawing)->getActiveGsView()->invalidate();
        viewOf(drawing)->repaintNow();
    });
    report("switch of one layer",
           [&] { model.setData(row.siblingAtColumn(WfLayerTreeModel::kOn), {}, WfLayerTreeModel::kValueRole); });
    bool on = false;
    report("switch of all layers", [&] { setAllLayersOn(*drawing, on = !on); });
    report("refill, one more layer", [&] {
        addNextLayer();
        getIqApplication()->refresh(RefreshEvent::layerChanged);
    });
    reportManager(console);
}
