#include "core/mainwindow/main_window.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/data_files.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/selection/grip_manager.h"
#include "core/services/iq_prop_system.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/base/stream.h"
#include "kit/ed/selection_set.h"
#include "tests/properties/panel_test.h"

#include <QApplication>
#include <QComboBox>
#include <QtTest>

namespace {

int itemRowsInTheDock(const QWidget& window) {
    int rows = 0;
    for (const auto* tree : window.findChildren<WfQuantityDetailTableTree*>()) {
        const QAbstractItemModel* model = tree->isVisible() ? tree->model() : nullptr;
        for (int group = 0; model && group < model->rowCount(); ++group)
            rows += model->rowCount(model->index(group, 0));
    }
    return rows;
}

} // namespace

TEST_F(PropertyPanel, CommandsOpenAndCloseTheDockAndItComesUnaskedOnlyOnce) {
    IqPropSystem& dock = *getIqPropSystem();
    run("propertiesclose");
    EXPECT_FALSE(dock.isPanelVisible());
    table().setSelectedItems({addLine()});
    EXPECT_TRUE(panel().isVisible());
    run("propertiesclose");
    table().setSelectedItems({addLine()});
    EXPECT_FALSE(panel().isVisible());
    run("properties");
    EXPECT_TRUE(dock.isPanelVisible());
}

TEST_F(PropertyPanel, EachDrawingKeepsItsOwnPanel) {
    WfQuantityDetailItem* line = addLine();
    table().setSelectedItems({line});
    const QPointer<WfPropertyPanelWidget> first = &panel();

    OdDbDatabase* other = addDrawing("/plans/other.dwg");
    EXPECT_EQ(shownKeys(), "");
    table().options()->setValue("CurrentMeasuerCmd", int(WfItemType::area));
    const QPointer<WfPropertyPanelWidget> second = &panel();
    typeInto("category", "half typed");
    ASSERT_TRUE(console().closeDatabase(other));
    EXPECT_FALSE(second);

    console().activateDatabase(plan.database.get());
    EXPECT_EQ(&panel(), first);
}

TEST_F(PropertyPanel, WhatIsStillBeingTypedIsSavedWithTheDrawingsData) {
    table().setSelectedItems({addLine()});
    typeInto("category", "half typed");
    const QString drawing = home.write("plan.dwg");
    plan.database->writeFile(odCreateFile(drawing), {});
    ASSERT_TRUE(console().closeDatabase(plan.database));
    const QString file = WfQuantityFileIndex::instance()->quantityFileFor(drawing);
    EXPECT_TRUE(readWholeFile(file).value_or(QByteArray()).contains("half typed"));
}

TEST_F(PropertyPanel, ARemovedItemIsLeftAlone) {
    WfQuantityDetailItem *line = addLine(), *area = addItem(WfItemType::area);
    table().setSelectedItems({line, area});
    typeInto("category", "Floor");
    table().removeItem(line);
    // It may well get the address of the removed one.
    const WfQuantityDetailItem* newcomer = addLine();
    leaveField();
    EXPECT_EQ(area->category(), "Floor");
    EXPECT_EQ(newcomer->category(), "");
    ASSERT_TRUE(waitFor([] { return shownKeys().contains("_acolor_"); }));

    typeInto("category", "Too late");
    table().removeItem(area);
    leaveField();
    EXPECT_TRUE(waitFor([] { return shownKeys().isEmpty(); }));
}

TEST_F(PropertyPanel, EscClosesAnOpenListAndNothingElse) {
    table().setSelectedItems({addLine()});
    auto& styles = dynamic_cast<QComboBox&>(editor("_lnstyle_"));
    styles.showPopup();
    ASSERT_TRUE(QApplication::activePopupWidget());
    QTest::keyClick(QApplication::activePopupWidget()->windowHandle(), Qt::Key_Escape);
    EXPECT_TRUE(waitFor([] { return !QApplication::activePopupWidget(); }));
    EXPECT_EQ(table().selectedItems().size(), 1);

    QTest::keyClick(dialogParent()->windowHandle(), Qt::Key_Escape);
    EXPECT_TRUE(waitFor([] { return table().selectedItems().isEmpty(); }));
}

TEST_F(PropertyPanel, RowsThatWereMadeWhileItWasClosedAreSeenWhenItOpens) {
    getIqPropSystem()->hidePanel();
    table().setSelectedItems({addLine()});
    table().options()->setValue("CurrentMeasuerCmd", int(WfItemType::length));
    getIqPropSystem()->showPanel();
    const QWidget& swatch = editor("_lncolor_");
    EXPECT_EQ(panel().childAt(swatch.mapTo(&panel(), swatch.rect().center())), &swatch);
}

/// Meant for the address sanitizer too: all that point to items must let go of them.
TEST_F(PropertyPanel, OtherDataTakeThePlaceOfItemsInUse) {
    OdDbDatabase* database = plan.database.get();
    database->writeFile(odCreateFile(home.write("plan.dwg")), {});
    addLine(80)->setCategory("Imported");
    ASSERT_TRUE(table().model()->save(database));
    WfQuantityFileIndex& index = *WfQuantityFileIndex::instance();
    const QByteArray otherData = *readWholeFile(index.quantityFileForDatabase(database));
    table().removeItem(table().itemAt(0));

    run("qty");
    WfQuantityDetailItem *first = addLine(40), *second = addLine(-10);
    addColumn("price", WfQuantityColumn::kNumber);
    table().setSelectedItems({first, second});
    marksOf(table().model())->setHighlighted(first->subItems().first());
    const auto gripCount = [] { return tab().gripManager()->grips().size(); };
    ASSERT_TRUE(waitFor([&] { return gripCount() >= 4; }));
    const auto selection = console().workingSelectionSet();
    ASSERT_EQ(selection->numEntities(), 2);
    typeInto("category", "half typed");
    first->setValue("price", 3); // A refresh is on its way.

    ASSERT_TRUE(index.replaceQuantityData(database->getFilename(), otherData));
    ASSERT_TRUE(getIqQuantityTableSystem()->loadModel(database, {}, true));
    EXPECT_EQ(shownKeys(), "");
    EXPECT_EQ(console().workingSelectionSet()->numEntities(), 0);
    EXPECT_TRUE(waitFor([&] { return gripCount() == 0; }));
    EXPECT_EQ(marksOf(table().model())->markCount(), 1);

    move(pixelOf({100, 40, 0}));
    click(pixelOf({120, 80, 0}));
    ASSERT_TRUE(waitFor([] { return !shownKeys().isEmpty(); }));
    EXPECT_EQ(textOf("category").text(), "Imported");
    EXPECT_FALSE(shownKeys().contains("price"));
    EXPECT_EQ(itemRowsInTheDock(mainWindow()), 1);
}

TEST_F(PropertyPanel, APanelOutlivesItsTable) {
    auto document = std::make_unique<WfQuantityModel>();
    WfQuantityDetailTable& own = *document->detailTable();
    const WfPropertyPanelWidget orphan(&own);
    own.setSelectedItems({own.addItem(own.createItem(WfItemType::area))});
    EXPECT_FALSE(orphan.fields().isEmpty());
    document.reset();
    EXPECT_TRUE(orphan.fields().isEmpty());
}
