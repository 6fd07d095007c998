// Times the tables of the quantity dock and the summary tables with 50,000 measured lines, each step until it is
// painted.

#include "benchmarks/measuring.h"
#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/classification_data.h"
#include "core/quantity/panel/collect_table_dialog.h"
#include "core/quantity/panel/collect_tree.h"
#include "core/quantity/panel/column_dialog.h"
#include "core/quantity/panel/column_list_widget.h"
#include "core/quantity/panel/column_manager_dialog.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/quantity/panel/quantity_workbook.h"
#include "core/services/appearance.h"

#include <QApplication>
#include <QCheckBox>
#include <QLineEdit>
#include <QScrollBar>
#include <QSpinBox>
#include <QTableWidget>
#include <QTemporaryDir>
#include <QWindow>

#include <clocale>
#include <cstdio>

namespace {

constexpr int kRowCount = 50000;

void addLine(WfQuantityDetailTable& table) {
    WfQuantityDetailItem* item = table.addItem(table.createItem(WfItemType::length));
    item->setCategory("wall " + QString::number(item->id() % 200));
    item->createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d({0, 0, 0}, {1000.0 + item->id(), 0, 0}));
}

void measureDetailTable(const QTemporaryDir& home) {
    WfQuantityModel document;
    document.collectTable(0)->setGroupFields({}); // Its regrouping has a benchmark of its own.
    WfQuantityDetailTable& table = *document.detailTable();
    while (table.itemCount() < kRowCount)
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
    measure("jump anywhere", [&] { bar.setValue(run * 17389 % kRowCount); });
    measure("add a measurement", [&] { addLine(table); });
    measure("select one row", [&] { table.setSelectedItems({table.itemAt(run * 389)}); });
    measure("select all rows", [&] {
        tree.clearSelection();
        tree.selectAll();
    });
    measure("scroll with all selected", [&] { bar.setValue(bar.value() - 3); });
    measure("select 5,000 scattered rows", [&] {
        WfQuantityItemList items;
        for (int row = run % 10; row < kRowCount; row += 10)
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

/// The median of several runs, each until all that has changed is painted, with the mean processor time in brackets.
template <class Work> void report(const char* what, const Work& work) {
    const double before = processorTime();
    int runs = 0;
    const double time = milliseconds([&] {
        work();
        QCoreApplication::processEvents();
        ++runs;
    });
    std::printf("| %s | %.1f (%.1f) ms |\n", what, time, (processorTime() - before) / runs);
}

void addTable(WfQuantityModel& document, const QStringList& fields) {
    document.addCollectTable()->setGroupFields(fields);
}

void measureSummaries() {
    WfQuantityModel document;
    WfQuantityDetailTable& table = *document.detailTable();
    while (table.itemCount() < kRowCount)
        addLine(table);
    addTable(document, {"category", "subject"});
    addTable(document, {"subject"});
    WfQuantityDetailTableTree detail(table);
    detail.resize(1200, 300);
    detail.show();
    auto data = new WfDrawToolbarData(document);
    data->setFields({"category"}, {"length"});
    document.options()->setValue("category", "wall 7");

    std::unique_ptr<WfQuantityCollectTableDialog> dialog;
    const auto open = [&] {
        dialog = std::make_unique<WfQuantityCollectTableDialog>(nullptr);
        dialog->setModel(&document);
        dialog->show();
    };
    report("open three summary tables", open);
    report("one more measurement, regrouped", [&] {
        addLine(table);
        for (int index = 0; index < document.collectTableCount(); ++index)
            document.collectTable(index)->recomputeIfPending();
        data->fieldValues("category");
        data->currentValue("length");
    });

    WfQuantityColumnManager& columns = *table.columnManager();
    std::unique_ptr<WfQuantityColumn> made = columns.createColumn("height");
    made->setDataType(WfQuantityColumn::kNumber);
    WfQuantityColumn* column = columns.addColumn(std::move(made));
    int run = 0;
    report("change all of a column", [&] {
        WfNewQuantityColumnDialog dialog(columns, column, nullptr);
        const QString name = column->code();
        for (QLineEdit* field : dialog.findChildren<QLineEdit*>())
            field->setText((field->text() == name ? "h" : "") + QString::number(++run));
        dialog.findChild<QSpinBox*>()->setValue(run % 7);
        for (QCheckBox* box : dialog.findChildren<QCheckBox*>())
            box->toggle();
        dialog.accept();
    });
    report("order and show other columns", [&] {
        WfQuantityColumnManagerDialog manager(columns, nullptr);
        auto& list = *manager.findChild<WfQuantityColumnListWidget*>();
        for (int row = 1; row < list.rowCount(); ++row)
            list.setChecked(row, !list.isChecked(row));
        manager.findChild<QTableWidget*>()->setCurrentCell(4, 1);
        list.moveRow(true);
        manager.accept();
    });

    // No two lengths are the same.
    report("open a table with a row for each item", [&] {
        if (WfQuantityCollectTable* old = document.findCollectTable({"length"}))
            document.removeCollectTable(old);
        addTable(document, {"length"});
        open();
        dialog->showTable(document.findCollectTable({"length"}));
    });
    QScrollBar& bar = *dialog->findChildren<WfQuantityCollectTableTree*>().last()->verticalScrollBar();
    report("scroll it", [&] { bar.setValue(bar.value() + 3); });
    report("one more measurement with it", [&] {
        addLine(table);
        for (int index = 0; index < document.collectTableCount(); ++index)
            document.collectTable(index)->recomputeIfPending();
    });
}

} // namespace

int main(int argc, char** argv) {
    const QTemporaryDir home;
    qputenv("XDG_CONFIG_HOME", QFile::encodeName(home.path()));
    const QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    applyStyleSheet();
    if (!application.arguments().contains("--summaries"))
        measureDetailTable(home);
    measureSummaries();
}
