#include "core/properties/dock/property_group_panel.h"
#include "tests/properties/panel_test.h"

#include <QPushButton>

using namespace WfItemType;

TEST_F(PropertyPanel, SeveralItemsShowTheRowsThatTheyShare) {
    const std::pair<std::vector<int>, QString> cases[] = {
        {{length},
         "subject _layernm scalef _lncolor_ _lnwidth_ _lnstyle_ _lntrans_ _ltvisible_ _ltflags_ _ltsegment_ "
         "_ltcolor_ _theight_"},
        {{userRow}, "subject _layernm count length area radius angle elev"},
        {{length, angle}, "_layernm scalef _lncolor_ _lntrans_ _theight_"},
        {{count, length, area}, "_layernm scalef _gtvisible_ _gtflags_ _gtcolor_ _theight_"},
        {{count, legend}, "_layernm scalef _theight_"},
        {{marker, difference}, "_layernm"},
    };
    table().columnManager()->setColumnVisible("thick", false);
    for (const auto& [types, keys] : cases) {
        WfQuantityItemList items;
        for (const int type : types)
            items << addItem(type);
        table().setSelectedItems(items);
        EXPECT_EQ(shownKeys(), keys + " category SetToDefault");
    }
    table().setSelectedItems({});
    EXPECT_EQ(shownKeys(), "");
}

TEST_F(PropertyPanel, EveryRowOfEveryTypeAndToolHasAFieldAndALabel) {
    const auto check = [](const WfPropertyRows& rows) {
        EXPECT_EQ(panel().fields().size(), rows.size());
        for (const WfPropertyRow& row : rows)
            EXPECT_EQ(row.label.isEmpty(), row.key == "SetToDefault") << row.key.toStdString();
    };
    for (const int type :
         {count, length, area, angle, legend, marker, difference, userRow, linearDimension, WfItemType::text}) {
        SCOPED_TRACE(type);
        table().setSelectedItems({addItem(type)});
        check(buildDetailItemRows(table().selectedItems()));
        EXPECT_FALSE(panel().fields().isEmpty());
        table().setSelectedItems({});
        table().options()->setValue("CurrentMeasuerCmd", type);
        check(buildToolOptionRows(table(), type));
    }
}

TEST_F(PropertyPanel, ToolsAndSelectionsTakeTurns) {
    WfOptions& options = *table().options();
    table().setSelectedItems({addLine()});
    options.setValue("CurrentMeasuerCmd", int(userRow));
    EXPECT_TRUE(shownKeys().startsWith("subject"));
    options.setValue("CurrentMeasuerCmd", int(marker));
    EXPECT_TRUE(shownKeys().startsWith("_layernm _lbcolor_ _lbwidth_"));
    table().setSelectedItems({addLine()});
    EXPECT_TRUE(shownKeys().startsWith("subject"));
    options.setValue("CurrentMeasuerCmd", int(length));
    EXPECT_FALSE(shownKeys().startsWith("subject"));
    options.setValue("CurrentMeasuerCmd", int(none));
    EXPECT_TRUE(shownKeys().startsWith("subject"));
    table().setSelectedItems({});
    EXPECT_EQ(shownKeys(), "");
}

TEST_F(PropertyPanel, RowsFollowTheColumns) {
    table().setSelectedItems({addLine()});
    WfQuantityColumn* price = addColumn("price", WfQuantityColumn::kNumber);
    addColumn("grade", WfQuantityColumn::kList);
    ASSERT_TRUE(waitFor([] { return shownKeys().contains("price"); }));
    EXPECT_FALSE(shownKeys().contains("grade"));
    price->setCode("cost");
    ASSERT_TRUE(waitFor([] { return shownKeys().contains("cost"); }));
    table().columnManager()->setColumnVisible("cost", false);
    EXPECT_TRUE(waitFor([] { return !shownKeys().contains("cost"); }));
}

TEST_F(PropertyPanel, AGroupFoldsAway) {
    table().setSelectedItems({addLine()});
    auto* header = panel().widget()->findChild<WfPropertyGroupPanel*>()->findChild<QPushButton*>();
    header->click();
    EXPECT_FALSE(editor("_layernm").isVisible());
    EXPECT_TRUE(editor("_lncolor_").isVisible());
    header->click();
    EXPECT_TRUE(editor("_layernm").isVisible());
}
