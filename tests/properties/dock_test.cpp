#include "core/properties/iq_prop_system.h"
#include "core/view/iq_view_system.h"
#include "tests/properties/panel_test.h"

TEST_F(PropertyPanel, CommandsOpenAndCloseTheDockAndItComesUnaskedOnlyOnce) {
    IqPropSystem& dock = *getIqPropSystem();
    run("propertiesclose");
    EXPECT_FALSE(dock.isPanelVisible());
    dock.showPanelOnce();
    EXPECT_TRUE(panel().isVisible());
    run("propertiesclose");
    dock.showPanelOnce();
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

TEST_F(PropertyPanel, ARemovedItemIsLeftAlone) {
    WfQuantityDetailItem *line = addLine(), *area = add(WfItemType::area);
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
