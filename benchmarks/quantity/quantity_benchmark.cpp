// Times a quantity document of 50,000 measured lines, and prints each figure beside its target.

#include "benchmarks/measuring.h"
#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/model.h"
#include "kit/db/host_services.h"
#include "kit/runtime/runtime.h"

#include <QTemporaryDir>

#include <cstdio>
#include <malloc.h>

namespace {

void report(const char* what, double figure, double target, const char* unit) {
    std::printf("| %s | %.2f %s | %.0f %s |\n", what, figure, unit, target, unit);
}

template <class Work> void measure(const char* what, double target, Work work) {
    report(what, milliseconds(work, 5), target, "ms");
}

void addLine(WfQuantityDetailTable& table) {
    const int number = table.itemCount();
    std::unique_ptr<WfQuantityDetailItem> item = table.createItem(WfItemType::length);
    table.prepareItem(item.get(), nullptr);
    item->setCategory("wall " + QString::number(number % 200));
    const OdGePoint3d start(number / 7.0, number / 3.0, 0);
    table.addItem(std::move(item))
        ->createSubItem(WfItemType::length)
        ->setCurve(OdGeLineSeg3d(start, start + OdGeVector3d(1000.1, number, 0)));
}

void require(bool succeeded) {
    if (!succeeded)
        qFatal("saving or loading failed");
}

} // namespace

int main(int argc, char** argv) {
    const QTemporaryDir home;
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    const QCoreApplication application(argc, argv);
    odInitialize();
    OdStaticRxObject<OdDbHostAppServices> services;
    const OdDbDatabasePtr drawing = services.createDatabase();
    drawing->writeFile(odCreateFile(home.filePath("plan.dwg")), {});

    const size_t heapBefore = mallinfo2().uordblks;
    WfQuantityModel model;
    WfQuantityDetailTable& table = *model.detailTable();
    std::unique_ptr<WfQuantityColumn> column = table.columnManager()->createColumn("wallArea");
    column->setDataType(WfQuantityColumn::kExpression);
    column->setSumable(true);
    column->setExpressions({{"length*2.8"}});
    table.columnManager()->addColumn(std::move(column));
    while (table.itemCount() < 50'000)
        addLine(table);

    std::printf("| work | measured | target |\n|---|---|---|\n");
    report("memory of the document", double(mallinfo2().uordblks - heapBefore) / 1e6, 80, "MB");
    measure("regroup, 200 groups, one expression column", 200, [&] { model.collectTable(0)->recompute(); });
    measure("save", 300, [&] {
        model.markChanged();
        require(model.save(drawing));
    });
    model.markChanged();
    report("save, until the window goes on", timeOnce([&] { require(model.startSaving(drawing)); }), 100, "ms");
    report("size of the file",
           double(QFileInfo(WfQuantityFileIndex::instance()->quantityFileForDatabase(drawing)).size()) / 1e6, 15, "MB");
    measure("save when nothing changed", 1, [&] { require(model.save(drawing)); });
    measure("load", 1000, [&] { require(model.load(drawing)); });
    measure("sum of a column", 20,
            [&] { sumColumnValue(table.items(), table.columnManager()->findColumn("length"), kDisplayValue); });
    measure("select 10,000", 50,
            [&] { table.setSelectedItems(table.items().mid(table.itemAt(0)->isSelected(), 10'000)); });
    measure("one more line", 5, [&] { addLine(table); });
    WfOptions::destroyInstance();
}
