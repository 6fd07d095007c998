// Times the table of the quantity dock with 50,000 measured lines, each step until it is painted.

#include "benchmarks/measuring.h"
#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/quantity/panel/quantity_workbook.h"
#include "core/services/appearance.h"

#include <QApplication>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QWindow>

#include <clocale>
#include <cstdio>

namespace {

constexpr int rowCount = 50000;

void addLine(WfQuantityDetailTable& table) {
    WfQuantityDetailItem* item = table.addItem(table.createItem(WfItemType::length));
    item->setCategory("wall " + QString::number(item->id() % 200));
    item->createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d({0, 0, 0}, {1000.0 + item->id(), 0, 0}));
}

} // namespace

int main(int argc, char** argv) {
    const QTemporaryDir home;
    qputenv("XDG_CONFIG_HOME", QFile::encodeName(home.path()));
    const QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    applyStyleSheet();

    WfQuantityModel document;
    document.collectTable(0)->setGroupFields({}); // Its regrouping has a benchmark of its own.
    WfQuantityDetailTable& table = *document.detailTable();
    while (table.itemCount() < rowCount)
        addLine(table);
    WfQuantityDetailTableTree tree(table);
    tree.resize(1200, 500);
    tree.show();
    while (!tree.windowHandle()->isExposed())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);

    int run = 0;
    const auto measure = [&](const char* what, const auto& work) {
        const double time = milliseconds([&] {
            work();
            QCoreApplication::processEvents();
            tree.viewport()->repaint();
            ++run;
        });
        std::printf("| %s | %.1f ms |\n", what, time);
    };
    QScrollBar& bar = *tree.verticalScrollBar();
    measure("scroll by three rows", [&] { bar.setValue(bar.value() + 3); });
    measure("jump anywhere", [&] { bar.setValue(run * 17389 % rowCount); });
    measure("add a measurement", [&] { addLine(table); });
    measure("select one row", [&] { table.setSelectedItems({table.itemAt(run * 389)}); });
    measure("select all rows", [&] {
        tree.clearSelection();
        tree.selectAll();
    });
    measure("scroll with all selected", [&] { bar.setValue(bar.value() - 3); });
    measure("select 5,000 scattered rows", [&] {
        WfQuantityItemList items;
        for (int row = run % 10; row < rowCount; row += 10)
            items << table.itemAt(row);
        table.setSelectedItems(items);
    });
    measure("scroll with those selected", [&] { bar.setValue(bar.value() + 3); });
    tree.clearSelection();
    measure("group by another column", [&] { tree.rows().setGrouping({run % 2}, Qt::AscendingOrder); });
    measure("show a new scale", [&] { document.refreshMarks(); });
    measure("export with links", [&] {
        if (!writeQuantityWorkbook(tree.rows(), home.filePath("table.xlsx"), "plan.dwg"))
            qFatal("the export has failed");
    });
    tree.rows().setGrouping({table.columnManager()->indexOfColumn("length")}, Qt::AscendingOrder);
    measure("scroll, one group for each row", [&] { bar.setValue(bar.value() + 3); });
    measure("add a measurement, one group for each row", [&] { addLine(table); });
}
