#include "core/drawing/drawing_helpers.h"
#include "core/drawing/entity_text.h"
#include "kit/db/accessors/objects.h"
#include "kit/gs/view.h"
#include "tests/core_support/application_test.h"
#include "tests/support/sketch.h"

namespace {

class DrawingHelpers : public ApplicationTest {
protected:
    Sketch sketch;
};

TEST(NormalizeText, LeavesWhatPeopleRead) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({\fArial|b0;Room 12})", "Room 12"},
        {R"({\C1;a{b}}\Pc}{)", "ab\nc}{"},
        {R"({\fVerdana|b0;1702007)", "1702007"},
        {"50%%d %%C20 %%177 100%%% %%uU%%q %%", "50° ø20 ± 100% Uq %%"},
        {R"(\S1^2; \Lx\l \S3)", "12 x "},
        {R"(\U+4E2D\~C:\\new \{1\}\)", R"(中 C:\new {1}\)"},
        {"%%1328 \uE533", "%%1328 %%133"},
        {R"(\A1;5'-3{\H0.7x;\S1#2;}" \S3/4; 5\S1/4;)", "5'-3 1/2\" 3/4 5 1/4"},
        {R"(10{\H0.7x;\S3^;} m\S2^; 10\S^2; 50\S0^-0.02;)", "103 m2 102 500-0.02"},
    };
    for (const auto& [text, readable] : cases)
        EXPECT_EQ(normalizeText(text, true), readable);
    EXPECT_EQ(normalizeText(R"({\fArial|b0;Room})", false), "{Room}");
}

TEST_F(DrawingHelpers, ADimensionHasTheTextOfItsBlockAndARingOfBlocksNone) {
    const OdDbObjectId label = sketch.beginBlock("Label");
    sketch.add(text("%%c300", {}, 1));
    const OdDbObjectId ring = sketch.beginBlock("Ring");
    sketch.add(reference(ring, {}));
    RotatedDimensionData dimension;
    dimension.block = sketch.beginBlock("Picture");
    sketch.add(reference(ring, {}));
    const OdDbObjectId inner = sketch.add(reference(label, {}));
    sketch.endBlock();
    EXPECT_EQ(entityText(*sketch.add(dimension).open<OdDbEntity>()), "ø300");
    EXPECT_EQ(entityText(*inner.open<OdDbEntity>()), "");
    dimension.text = "%%c<>";
    EXPECT_EQ(entityText(*sketch.add(dimension).open<OdDbEntity>()), "ø300");
    dimension.text = "TYP";
    EXPECT_EQ(entityText(*sketch.add(dimension).open<OdDbEntity>()), "TYP");
    dimension.text = "";
    dimension.block = {};
    dimension.extension2 = {30, 0, 0};
    EXPECT_EQ(entityText(*sketch.add(dimension).open<OdDbEntity>()), "30") << "as it is drawn";

    DimStyleData feet;
    feet.name = "Feet";
    feet.vars.dimlunit = 4;
    dimension.style = sketch.database->addSymbol(std::move(feet));
    dimension.extension2 = {63.5, 0, 0};
    EXPECT_EQ(entityText(*sketch.add(dimension).open<OdDbEntity>()), "5'-3 1/2\"");
}

TEST_F(DrawingHelpers, AConstantAttributeReadsAsItIsShown) {
    AttributeDefinitionData definition;
    definition.tag = "PROFESSOR";
    definition.text = "Ferrara";
    definition.flags = TaggedTextData::Constant;
    EXPECT_EQ(entityText(*sketch.add(definition).open<OdDbEntity>()), "PROFESSOR");
    sketch.beginBlock("Title");
    EXPECT_EQ(entityText(*sketch.add(definition).open<OdDbEntity>()), "Ferrara");
}

TEST_F(DrawingHelpers, PointsAndEndlessLinesAreMeasuredByTheView) {
    const OdGsLayoutHelperPtr device = sketch.show();
    const auto boxOf = [&](OdDbObjectId id) { return entityExtents(*sketch.database, id.handle(), device->viewAt(0)); };
    EXPECT_EQ(boxOf(sketch.add(PointData())).maxPoint(), OdGePoint3d(4, 4, 0));
    EXPECT_EQ(boxOf(sketch.add(RayData())).diagonal().length(), 80);
    EXPECT_EQ(boxOf(sketch.add(XlineData())).diagonal().length(), 80);
    EXPECT_FALSE(boxOf(sketch.layer("No entity", 1)).isValidExtents());
}

TEST_F(DrawingHelpers, EntitiesAreCollectedAsTheyAreShownThroughTheirReferences) {
    const OdDbObjectId green = sketch.layer("Green", 3);
    const OdDbObjectId off = sketch.layer("Off", 4);
    sketch.database->edit<LayerData>(off)->off = true;
    const OdDbObjectId block = sketch.beginBlock("Part");
    LineData byBlock = line({}, {1, 0});
    byBlock.lineWeight = kLnWtByBlock;
    const OdDbObjectId first = sketch.add(byBlock, 0);
    PolylineData wide = polyline({{}, {1, 1}});
    wide.constantWidth = 7;
    sketch.add(wide);
    sketch.add(circle({}, 1), 256, off);
    sketch.add(reference(block, {}));
    sketch.endBlock();
    BlockReferenceData shown = reference(block, {10, 20});
    shown.lineWeight = OdLineWeight(25);
    const OdDbObjectId outer = sketch.add(shown, 1, green);
    sketch.add(reference(block, {}), 256, off);

    const QList<WfPickRecord> records = collectModelSpaceEntities(*sketch.database);
    ASSERT_EQ(records.size(), 2);
    EXPECT_EQ(records[0].path, (OdDbObjectIdArray{first, block, outer, sketch.database->getModelSpaceId()}));
    EXPECT_EQ(*records[0].transform * OdGePoint3d(), OdGePoint3d(10, 20, 0));
    EXPECT_EQ(pickedEntityColor(records[0]), OdCmEntityColor::fromIndex(1));
    EXPECT_EQ(pickedEntityColor(records[1]), OdCmEntityColor::fromIndex(3));
    EXPECT_EQ(pickedPolylineWidth(records[0]), 2.5);
    EXPECT_EQ(pickedPolylineWidth(records[1]), 7);
    EXPECT_EQ(pickedEntityLinetype(records[1]), sketch.database->findSymbol(OdDbTableType::Linetype, "Continuous"));

    // What stays on layer "0" up to model space goes by that layer itself.
    sketch.add(line({}, {1, 0}));
    EXPECT_EQ(collectModelSpaceEntities(*sketch.database).size(), 3);
    sketch.database->edit<LayerData>(sketch.database->findSymbol(OdDbTableType::Layer, "0"))->off = true;
    EXPECT_EQ(collectModelSpaceEntities(*sketch.database).size(), 2);

    sketch.representIn({sketch.annotationScale("1:50")}, outer);
    EXPECT_EQ(collectModelSpaceEntities(*sketch.database).size(), 2);
    setDictionaryVariable(*sketch.database, "ANNOALLVISIBLE", "0");
    EXPECT_EQ(collectModelSpaceEntities(*sketch.database).size(), 0);
}

} // namespace
