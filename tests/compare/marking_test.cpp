/*
 * Marks the result of a comparison into the quantity data of both drawings and reads the marks
 * back as difference items. mark() answers the dialog and the closing message, cloudsOf() turns
 * the items into sorted text, and inFirst and inSecond hold what is expected on either side. The
 * tests mark into an open drawing and a closed one, with nothing chosen, and with a data folder
 * that can't be used.
 */
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/data_files.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "tests/compare/compare_window_test.h"

#include <QCheckBox>
#include <QDir>

/// Marks differences into the take-offs of both drawings.
class CompareMarks : public CompareWindowTest {
protected:
    // Ticks by position: the first box stands for the first drawing, the second for the other.
    // Both answers are set up before the click, because the dialogs come while it runs.
    void mark(const WfDiffViewDialog& window, bool first, bool second, const QString& message) {
        expectDialog([=](QDialog& dialog) {
            const QList<QCheckBox*> boxes = dialog.findChildren<QCheckBox*>();
            boxes[0]->setChecked(first);
            boxes[1]->setChecked(second);
            FileCommandTest::click(dialog, "确定");
        });
        expectBox(message);
        click(window, "标记图纸");
    }

    /// "category colour: corner - corner", sorted.
    static QStringList cloudsOf(OdDbDatabase* drawing) {
        QStringList clouds;
        for (const WfQuantityDetailItem* item : quantityModelOf(drawing)->detailTable()->items()) {
            if (item->type() != WfItemType::difference)
                continue;
            // Points 0 and 2 are opposite corners of the cloud. The square around `before`, {25,
            // 5}, thus reads as 20,0 - 30,10.
            const OdGePoint3dArray& points = item->subItems().value(0)->pointList();
            EXPECT_EQ(points.size(), 4u);
            EXPECT_EQ(item->layoutHandle(), 0u);
            clouds.append(QString("%1 %2: %3,%4 - %5,%6")
                              .arg(item->category(), item->value("_lncolor_").value<QColor>().name())
                              .arg(points[0].x)
                              .arg(points[0].y)
                              .arg(points[2].x)
                              .arg(points[2].y));
        }
        clouds.sort();
        return clouds;
    }

    const QStringList inFirst{"填充-被修改 #ffff00: 20,0 - 30,10", "填充-被删除 #ff0000: 40,0 - 50,10"};
    const QStringList inSecond{"填充-修改后 #00ffff: 20,20 - 30,30", "填充-新增 #00ff00: 60,0 - 70,10"};
};

TEST_F(CompareMarks, ShowAtOnceInAnOpenDrawingBesideItsMeasurements) {
    const QByteArray firstBytes = home.read("first.dwg"), secondBytes = home.read("second.dwg");
    OdDbDatabase* shown = open(firstPath);
    WfQuantityModel& document = *quantityModelOf(shown);
    std::unique_ptr<WfQuantityDetailItem> item = document.detailTable()->createItem(WfItemType::text);
    item->createSubItem(WfItemType::text)->setText("mine");
    const WfQuantityDetailItem* mine = document.detailTable()->addItem(std::move(item));
    const int marksBefore = marksOf(&document)->markCount();
    WfQuantityColumnManager& columns = *document.detailTable()->columnManager();
    // The columns have a default of 25, so the later check that a mark holds no value means
    // something.
    for (const int type : {WfQuantityColumn::kNumber, WfQuantityColumn::kList}) {
        auto price = columns.createColumn("price" + QString::number(type));
        price->setDataType(type);
        price->setListValues({{"", {"25"}}});
        price->setDefaultValue("25");
        columns.addColumn(std::move(price));
    }

    const WfDiffViewDialog* window = compareRevisions();
    // The second round must replace the marks of the first: the count stays at one text item and
    // two differences, with the text item still in front.
    for (int round = 0; round < 2; ++round) {
        mark(*window, true, true, "标记图纸保存成功！");
        EXPECT_EQ(cloudsOf(shown), inFirst);
        EXPECT_EQ(document.detailTable()->itemCount(), 3);
        EXPECT_EQ(document.detailTable()->itemAt(0), mine);
        EXPECT_EQ(marksOf(&document)->markCount(), marksBefore + 2);
        EXPECT_TRUE(document.detailTable()->itemAt(1)->typedValues().isEmpty()) << "a mark has no price";
    }
    // Opening the files again shows that the marks were stored, while the equal bytes show that
    // they were stored outside of the drawings.
    delete window;
    run({"closeall"});
    EXPECT_EQ(cloudsOf(open(firstPath)), inFirst);
    EXPECT_EQ(cloudsOf(open(secondPath)), inSecond);
    EXPECT_EQ(home.read("first.dwg"), firstBytes);
    EXPECT_EQ(home.read("second.dwg"), secondBytes);
}

TEST_F(CompareMarks, WithoutAChoiceAllIsWell) {
    mark(*compareRevisions(), false, false, "标记图纸保存成功！");
    EXPECT_TRUE(cloudsOf(open(firstPath)).isEmpty());
}

TEST_F(CompareMarks, AFailedSaveIsNoSuccess) {
    const WfDiffViewDialog* window = compareRevisions();
    // A folder that a file stands in the way of can't be made, not even by root.
    const QString folder = QDir::cleanPath(quantityDataFolder());
    ASSERT_TRUE(QDir().rename(folder, folder + ".away"));
    QFile obstacle(folder);
    ASSERT_TRUE(obstacle.open(QIODevice::WriteOnly));
    mark(*window, true, false, "未能保存");
    // The obstacle goes before the folder comes back under its name, so that the data is in place
    // again.
    EXPECT_TRUE(obstacle.remove());
    ASSERT_TRUE(QDir().rename(folder + ".away", folder));
}
