#include "tests/db/drawing_fixture.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/dump.h"
#include "kit/db/layer_filters.h"
#include "kit/db/layer_states.h"
#include "kit/db/xdata.h"

using Layers = DrawingTest;

TEST_F(Layers, StateBringsBackEveryPropertyButNeverFreezesTheCurrentLayer) {
    const auto wall = addSymbol<LayerData>("Wall").open<OdDbLayerTableRecord>();
    const auto door = addSymbol<LayerData>("Door").open<OdDbLayerTableRecord>();
    wall->setColor({OdCmEntityColor(1, 2, 3), "Sky", "Book"});
    wall->setTransparency(OdCmTransparency::fromAlpha(100));
    wall->setDescription("load-bearing");
    door->setIsFrozen(true);
    const QByteArray saved = dumpRecord(wall->data());
    OdDbLayerState::save(*db, "Plan", 0x8200);

    wall->setColor(OdCmColor::fromIndex(1));
    wall->setIsOff(true);
    wall->setLineWeight(kLnWt025);
    wall->setTransparency(OdCmTransparency::fromAlpha(255));
    door->setIsFrozen(false);
    db->setSysVar("CLAYER", {OdResBuf::kRtString, "Door"});
    ASSERT_EQ(OdDbLayerState::restore(*db, "plan"), eOk);
    EXPECT_EQ(dumpRecord(wall->data()), saved);
    EXPECT_EQ(wall->description(), "load-bearing");
    EXPECT_FALSE(door->isFrozen());

    EXPECT_EQ(OdDbLayerState::remove(*db, "Plan"), eOk);
    EXPECT_EQ(OdDbLayerState::restore(*db, "Plan"), eKeyNotFound);
}

TEST_F(Layers, FiltersChooseByExpressionOrByGroup) {
    const OdDbObjectId wall = addSymbol<LayerData>("A-Wall"), pipe = addSymbol<LayerData>("P-Pipe");
    wall.open<OdDbLayerTableRecord>()->setIsOff(true);
    const std::tuple<const char*, bool, bool> cases[] = {
        {"", true, true},
        {R"(NAME=="a-*")", true, false},
        {R"(NAME=="*" AND OFF=="FALSE")", false, true},
        {R"(NAME=="A*" AND COLOR=="3271557121" OR NAME=="P*" AND COLOR=="3271557127")", false, true},
        {R"(PLOTSTYLENAME=="Color_7")", true, true},
        {R"(USED=="TRUE")", false, false},
    };
    for (const auto& [expression, wallPasses, pipePasses] : cases) {
        const OdLyLayerFilter filter{"", expression};
        EXPECT_EQ(std::pair(filter.passes(wall), filter.passes(pipe)), std::pair(wallPasses, pipePasses)) << expression;
    }

    XrecordData group;
    group.items = {{1, "AcLyLayerGroup"}, {90, int64_t(1)}, {300, "Pipes"}, {330, pipe}};
    db->addToDictionary(ensureExtension(wall.ownerId(), {"ACLYDICTIONARY"}), "*A1", std::move(group));
    OdLyLayerFilterManager manager(*db);
    manager.setCurrent(manager.root().nested.at(1));
    const OdLyLayerFilterManager later(*db);
    EXPECT_EQ(later.current().name, "Pipes");
    EXPECT_TRUE(later.current().passes(pipe) && !later.current().passes(wall));
}

TEST_F(Layers, ViewKeepsItsCategoryAndLayerStateApart) {
    const auto view = addSymbol<ViewData>("North").open<OdDbViewTableRecord>();
    view->setLayerState("state");
    view->setCategoryName("floors");
    EXPECT_EQ(view->getLayerState(), "state");
    EXPECT_EQ(view->getCategoryName(), "floors");
}
