#include "core/drawing/block_queries.h"
#include "core/drawing/drawing_queries.h"
#include "core/drawing/plane_geometry.h"
#include "core/drawing/view_queries.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/dynamic_properties.h"
#include "kit/db/host_services.h"
#include "kit/db/records/all.h"
#include "kit/db/xdata.h"
#include "kit/gs/view.h"
#include "tests/core_support/file_command_test.h"
#include "tests/support/paths.h"

using DrawingQueries = FileCommandTest;

TEST(PlaneGeometry, AreasAndCrossings) {
    EXPECT_EQ(signedPolygonArea(QPolygonF({{0, 0}, {0, 2}, {2, 2}, {2, 0}, {0, 0}})), -4);
    EXPECT_EQ(polygonArea(QPolygonF({{0, 0}, {0, 2}, {2, 2}, {2, 0}})), 4);
    EXPECT_EQ(polygonArea({}), 0);

    EXPECT_TRUE(segmentsCrossInside({0, 0}, {2, 2}, {0, 2}, {2, 0}));
    EXPECT_FALSE(segmentsCrossInside({0, 0}, {2, 0}, {1, 0}, {1, 1}));
    EXPECT_FALSE(segmentsCrossInside({0, 0}, {2, 0}, {1, 0}, {3, 0}));
    EXPECT_TRUE(arcCrossesSegmentInside({1, 0}, {1, -2}, {0, 0}, {2, 0}, 1));
    EXPECT_FALSE(arcCrossesSegmentInside({1, 0}, {1, -2}, {0, 0}, {2, 0}, -1));
    EXPECT_TRUE(arcCrossesSegmentInside({0, 0}, {2, -2}, {0, 0}, {2, 0}, 1));
    EXPECT_TRUE(arcsCrossInside({0, 0}, {2, 0}, 1, {1, 0}, {3, 0}, 1));
    EXPECT_FALSE(arcsCrossInside({0, 0}, {2, 0}, 1, {2, 0}, {4, 0}, 1));
}

TEST(BlockQueries, EachHatchLoopGivesAPolygon) {
    HatchData hatch;
    hatch.loops.resize(5);
    for (size_t index = 0; index < 3; ++index)
        hatch.loops[index].flags = HatchLoopData::Polyline;
    hatch.loops[0].points = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    hatch.loops[1].points = {{0, 0}};
    hatch.loops[2].points = {{0, 0}, {2, 0}};
    hatch.loops[2].bulges = {1, 1};
    hatch.loops[3].edges.resize(4);
    hatch.loops[4].edges.emplace_back().type = HatchEdgeData::EllipticArc;
    QList<int> sizes;
    for (const QPolygonF& polygon : hatchLoopsToPolygons(hatch))
        sizes << polygon.size();
    EXPECT_EQ(sizes, (QList<int>{4, 0, 46, 8, 0}));
}

TEST_F(DrawingQueries, AttributesFallBackToTheirDefaults) {
    OdDbDatabase& drawing = *open(makeDrawing("plan.dwg"));
    BlockRecordData block;
    block.name = "Door";
    BlockReferenceData reference;
    reference.block = drawing.addSymbol(std::move(block));
    for (const char* tag : {"NO", "WIDTH"}) {
        AttributeDefinitionData definition;
        definition.tag = tag;
        definition.text = "?";
        drawing.appendEntity(reference.block, std::move(definition));
    }
    AttributeData attribute;
    attribute.tag = "WIDTH";
    attribute.text = "900";
    reference.attributes = {drawing.addObject(std::move(attribute), {})};
    const OdDbObjectId id = drawing.appendEntity(drawing.getModelSpaceId(), BlockReferenceData(reference));

    const QList<WfBlockPropertyValue> values = blockAttributeDefinitions(id);
    ASSERT_EQ(values.size(), 2);
    EXPECT_EQ(values[0].value + values[1].value + values[1].defaultValue, "?900?");
    EXPECT_EQ(effectiveBlockId(id), reference.block);
}

TEST_F(DrawingQueries, DynamicPropertiesAreThoseOfEachReference) {
    SKIP_WITHOUT_SAMPLES();
    const std::pair<const char*, QStringList> cases[] = {
        {"VISIBILITYPARAMETER.dwg", {"Test visibility=HideAll", "Test visibility=ShowAll"}},
        {"VISIBILITYPARAMETER.dxf", {"Test visibility=HideAll", "Test visibility=ShowAll"}},
        {"FLIPPARAMETER.dwg", {"Flip state1=已翻转", "Flip state1=未翻转"}},
        {"LINEARPARAMETER.dwg", {"my_distance_param=7.500000"}},
        {"ROTATIONPARAMETER.dwg", {"Angle parameter=50.000000", "Angle parameter=225.000000"}},
        {"XYPARAMETER.dwg", {"X Distance1=100.592698", "Y Distance1=104.303888"}},
        {"POINTPARAMETER.dwg", {"dynamic_pos X=5.000000", "dynamic_pos Y=5.000000"}},
        {"LOOKUPPARAMETER.dwg", {"Lookup Label Name=my_custom", "my_distance_label=8.000000"}},
    };
    OdStaticRxObject<OdDbHostAppServices> services;
    for (const auto& [name, expected] : cases) {
        const OdDbDatabasePtr drawing = services.readFile(sharedPath("samples/dynamic-blocks/BLOCK") + name);
        QStringList found;
        for (const OdDbObjectId id : drawing->allObjects())
            for (const WfBlockPropertyValue& property : dynamicBlockProperties(id))
                found << property.name + '=' + property.value;
        for (const QString& one : expected)
            EXPECT_TRUE(found.contains(one)) << one.toStdString() << " in " << found.join(", ").toStdString();
    }
}

TEST_F(DrawingQueries, DynamicValuesReadByTheirKind) {
    const std::pair<OdResBuf, const char*> cases[] = {{{10, OdGePoint3d(1, 2.5, 0)}, "1,2.5,0"},
                                                      {{50, OdPI / 2}, "90.000000"},
                                                      {{70, int64_t(-1)}, "-1"},
                                                      {{290, int64_t(1)}, "true"},
                                                      {{330, OdDbObjectId()}, "a"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(dynamicPropertyValueText({}, value).toStdString(), text);
}

TEST_F(DrawingQueries, TangentObjectsAreFoundThroughADictionaryThatContainsItself) {
    OdDbDatabase& drawing = *open(makeDrawing("plan.dwg"));
    const OdDbObjectId inner = ensureDictionary(ensureDictionary(drawing.getNamedObjectsDictionaryId(), "A"), "B");
    drawing.edit<DictionaryData>(inner)->entries.push_back({"Itself", inner});
    for (const auto& [name, isTangent] : {std::pair{"TCH_DBCONFI", false}, {"tch_dbconfig2", true}}) {
        ProxyObjectData proxy;
        proxy.originalClass.dxfName = name;
        drawing.addToDictionary(inner, name, std::move(proxy));
        EXPECT_EQ(hasTangentObjects(drawing), isTangent);
    }
}

TEST_F(DrawingQueries, ExtentsFollowATranslationAndLayoutsGoByTheirBlocks) {
    OdDbDatabase& drawing = *open(makeDrawing("plan.dwg", 0));
    EXPECT_EQ(computeDrawingExtents(drawing), QRectF(0, 0, -1, -1));
    drawing.edit<LineData>(addLine(drawing))->end = {100, 50, 0};
    EXPECT_EQ(translateModelSpace(drawing, {5, 7, 0}), 0);
    EXPECT_EQ(computeDrawingExtents(drawing), QRectF(-9995, -9993, 20100, 20050));

    const LayoutData& paper = *drawing.layouts().back().data<LayoutData>();
    EXPECT_EQ(layoutNameOfBlock(drawing, 0), "Model");
    EXPECT_EQ(layoutNameOfBlock(drawing, paper.block.handle()), paper.name);
    EXPECT_EQ(layoutNameOfBlock(drawing, drawing.layouts().back().handle()), "");
}

TEST_F(DrawingQueries, FieldsAndRectanglesFollowATurnedView) {
    IqView& view = *viewOf(open(makeDrawing("plan.dwg")));
    OdGsView& camera = *view.getActiveGsView();
    camera.setView({10, 20, 1}, {10, 20, 0}, {1, 0, 0}, 100, 50);
    const double reach = camera.fieldHeight() / 2;
    EXPECT_TRUE(isPointInViewField(view, 0, {10 + reach - 0.001, 20, 0}));
    EXPECT_FALSE(isPointInViewField(view, 0, {10 + reach + 0.001, 20, 0}));

    camera.setView({0, 0, 1}, {0, 0, 0}, {1, 1, 0}, 100, 50);
    OdGePoint3d second, fourth;
    screenRectCorners(&view, {0, 0, 0}, {10, 0, 0}, second, fourth);
    EXPECT_TRUE(second.isEqualTo({5, 5, 0}) && fourth.isEqualTo({5, -5, 0}));
}

TEST_F(DrawingQueries, ALayoutListsItsViewportsWithoutTheSheet) {
    OdDbDatabase* drawing = open(makeDrawing("plan.dwg"));
    EXPECT_TRUE(layoutViewports(drawing).empty());
    drawing->setCurrentLayout(drawing->layouts().back());
    ViewportData viewport;
    viewport.width = viewport.height = 4;
    viewport.camera.height = 80;
    const OdDbObjectId id = drawing->appendEntity(drawing->getActiveLayoutBTRId(), std::move(viewport));
    viewOf(drawing)->updateLayoutTabs();

    const std::vector<WfLayoutViewport> viewports = layoutViewports(drawing);
    ASSERT_EQ(viewports.size(), 1u);
    EXPECT_EQ(viewports[0].viewport, id);
    EXPECT_NEAR(viewports[0].field.maxPoint().y - viewports[0].field.minPoint().y, 80, 1);
}
