// What the user waits for around a search, in the running program: find_benchmark DRAWING
// It needs a display, and a HOME that may be written to.

#include "benchmarks/measuring.h"
#include "core/app/main_routine.h"
#include "core/drawing/navigation.h"
#include "core/mainwindow/main_window.h"
#include "core/measure/find/legend_result_panel.h"
#include "core/measure/find/text_search.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/command_line_arguments.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/db/records/symbols.h"
#include "kit/gs/view.h"

#include <QApplication>
#include <QDialog>
#include <QPushButton>
#include <QTimer>

#include <cstdio>
#include <ctime>

namespace {

constexpr size_t kHits = 10'000;

IqView& view() {
    return *viewOf(getIqConsole()->currentDatabase());
}

void report(const char* what, const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    const double time = timeOnce(work);
    std::printf("%-52s %7.1f ms, processors %7.1f\n", what, time, 1e3 * double(std::clock() - start) / CLOCKS_PER_SEC);
}

void timeTexts() {
    size_t found = 0;
    report("find a text", [&] { found = findTexts(view(), {"1021"}, {}).size(); });
    report("find what all texts have", [&] { found = findTexts(view(), {"1"}, {}).size(); });
    std::printf("  %zu found\n", found);
}

std::vector<WfSymbolHitGroup> manyHits() {
    std::vector<WfSymbolHitGroup> hits;
    for (const OdDbObjectId id : view().getDatabase()->getModelSpaceId().data<BlockRecordData>()->entities) {
        if (hits.size() == kHits)
            break;
        hits.push_back({{{id}}, entitiesExtents({id})});
        hits.back().pile = int(hits.size());
    }
    return hits;
}

void timePanel() {
    const std::vector<WfSymbolHitGroup> hits = manyHits();
    report("result panel with 10,000 hits, until they are lit", [&] {
        showLegendResults(view(), hits);
        view().repaintNow();
    });
    QPushButton* create = nullptr;
    for (QPushButton* button : view().renderWidget()->findChildren<QPushButton*>())
        create = button->isDefault() ? button : create;
    QElapsedTimer afterDialog;
    QTimer::singleShot(300, [&] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        afterDialog.start();
        dialog->accept();
    });
    create->click();
    std::printf("%-52s %7.1f ms\n", "their count item", double(afterDialog.nsecsElapsed()) / 1e6);
}

} // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    const RunningProgram program{CommandLineArguments()};
    program.mainWindow().resize(1920, 1080);
    program.mainWindow().show();
    getIqConsole()->executeWords({"open", argc == 2 ? QString::fromLocal8Bit(argv[1]) : "-"});
    WfQuantityDetailTable* table = getIqQuantityTableSystem()->currentDetailTable();
    if (!table)
        return std::fputs("usage: find_benchmark DRAWING\n", stderr), 1;
    table->setSaveDisabled(true);
    zoomViewExtents(view());
    view().repaintNow();
    timeTexts();
    timePanel();
}
