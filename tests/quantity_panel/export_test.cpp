#include "core/quantity/panel/collect_tree_model.h"
#include "core/quantity/panel/detail_tree_model.h"
#include "core/quantity/panel/quantity_workbook.h"
#include "core/spreadsheet/workbook.h"
#include "kit/base/stream.h"
#include "tests/core_support/printers.h"
#include "tests/quantity/document_test.h"
#include "tests/support/workbook.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTemporaryDir>

#include <cerrno>
#include <csignal>
#include <sys/resource.h>

static void PrintTo(const QJsonValue& value, std::ostream* out) {
    *out << QJsonDocument(QJsonArray{value}).toJson(QJsonDocument::Compact).toStdString();
}

namespace {

class QuantityExport : public DocumentTest {
protected:
    void readBack() { sheet = readWorkbook(path); }
    QJsonValue cell(const QString& name, const char* what = "value") const { return sheet["cells"][name][what]; }

    QTemporaryDir folder;
    QString path = folder.filePath("工程量 #1.xlsx");
    QJsonObject sheet;
    WfQuantityDetailTableTreeModel rows{table};
};

TEST_F(QuantityExport, ShowsTheNumbersFormatsGroupsAndLinksOfTheTable) {
    addLength(1234.5678, "墙");
    const int id = addLength(2000, "007")->id();
    addItem(WfItemType::userRow)->setValue("count", 3.0);
    ASSERT_TRUE(writeQuantityWorkbook(rows, path, "/plans/一层.dwg"));
    readBack();

    EXPECT_EQ(sheet["size"], "A1:H7");
    EXPECT_EQ(sheet["merged"], QJsonArray{"A1:H1"});
    EXPECT_EQ(sheet["levels"], (QJsonArray{0, 0, 0, 1, 0, 1, 1}));
    EXPECT_EQ(cell("A1"), "本表格对应图纸：/plans/一层.dwg");
    EXPECT_EQ(cell("E2"), "长度(m)");
    EXPECT_EQ(cell("H2"), "翎索");
    EXPECT_EQ(cell("A5"), "长度[2]");
    EXPECT_DOUBLE_EQ(cell("E5").toDouble(), 3.2345678);
    EXPECT_DOUBLE_EQ(cell("E6").toDouble(), 1.2345678);
    EXPECT_EQ(cell("E6", "format"), "0.000");
    EXPECT_EQ(cell("D6", "format"), "0");
    EXPECT_EQ(cell("B7"), "007");
    EXPECT_EQ(cell("B7", "format"), "@");
    EXPECT_TRUE(cell("F6").isNull());
    EXPECT_EQ(cell("F6", "border"), "thin");
    EXPECT_TRUE(cell("H5", "link").isNull());
    EXPECT_EQ(cell("H7"), "反查ID：" + QString::number(id));
    EXPECT_EQ(cell("H7", "link"), "corbelund://check/?cbid=" + QString::number(id));
}

TEST_F(QuantityExport, NamesTheLayoutThatItCovers) {
    model.announceLayout(7, "Plan 1/2");
    addLength(1000);
    ASSERT_TRUE(writeQuantityWorkbook(rows, path, "/plans/一层.dwg"));
    readBack();
    EXPECT_EQ(sheet["sheets"], QJsonArray{"Plan 1 2"});
    EXPECT_EQ(cell("A1"), "本表格对应图纸：/plans/一层.dwg (仅“Plan 1/2”中的测量结果)");
}

TEST_F(QuantityExport, OnlyFormulasThatASpreadsheetCanComputeBecomeFormulas) {
    const struct {
        QString typed;
        QJsonValue formula, value;
    } cases[] = {
        {"=3[边长]*6【数量】", "=3*6", 18},
        {"＝（1＋2）×round(2.5)", "=(1+2)*ROUND(2.5,0)", 9},
        {"=Round(sqrt(round(4.4))/3, 2)", "=ROUND(SQRT(ROUND(4.4,0))/3,2)", 0.67},
        {"=长度*2", {}, 10},
        {"=1/0", {}, "除零错误！"},
        {"=" + QString(70, '(') + "1" + QString(70, ')'), {}, 1},
    };
    const QString attack = "=HYPERLINK(\"http://x\")";
    for (const auto& each : cases)
        rows.setData(rows.indexOf(addLength(5000, attack)).siblingAtColumn(columns.indexOfColumn("thick")), each.typed);
    columns.setRowGroupColumns({"category"});
    ASSERT_TRUE(writeQuantityWorkbook(rows, path));
    readBack();

    int row = 3;
    for (const auto& each : cases) {
        SCOPED_TRACE(each.typed.toStdString());
        EXPECT_EQ(cell("C" + QString::number(row), "formula"), each.formula);
        EXPECT_EQ(cell("C" + QString::number(row++)), each.value);
    }
    EXPECT_EQ(cell("A2"), attack + "[6]");
    EXPECT_EQ(cell("B3"), attack);
    EXPECT_TRUE(cell("A2", "formula").isNull() && cell("B3", "formula").isNull());
}

TEST_F(QuantityExport, ASummaryHasNoTitleButtonsOrGroups) {
    WfQuantityCollectTable& summary = *model.collectTable(0);
    const WfQuantityCollectTableTreeModel sums(summary);
    addLength(1000, "墙");
    addLength(2500, "墙");
    summary.recompute();
    ASSERT_TRUE(writeQuantityWorkbook(sums, path));
    readBack();

    EXPECT_EQ(sheet["size"], "A1:D2");
    EXPECT_EQ(sheet["levels"], (QJsonArray{0, 0}));
    EXPECT_EQ(cell("A2"), "墙");
    EXPECT_EQ(cell("C2"), 3.5);
}

TEST_F(QuantityExport, AFailureIsReportedAndLeavesTheOldFile) {
    EXPECT_FALSE(writeQuantityWorkbook(rows, folder.filePath("missing/a.xlsx")));

    // The disk may be full where the draft lies.
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit tiny{100, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tiny);
    QString error;
    EXPECT_FALSE(writeQuantityWorkbook(rows, path, {}, &error));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(error.endsWith(qt_error_string(EFBIG))) << qPrintable(error);

    odReplaceFile(path, "old");
    WfWorkbook book;
    book.writeNumber(0, 65536, 1, book.addStyle({}));
    EXPECT_FALSE(book.save(path));
    EXPECT_EQ(odOpenFile(path)->length(), 3u);
}

} // namespace
