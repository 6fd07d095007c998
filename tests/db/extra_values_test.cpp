#include "kit/db/extra_values.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/xdata.h"
#include "tests/db/drawing_fixture.h"

class ExtraValues : public DrawingTest {
protected:
    template <class Data> Data with(const OdString& application, OdResBufChain items) {
        Data data;
        setXData(data, registerApplication(*db, application), std::move(items));
        return data;
    }

    /// An annotative text with a representation at a scale.
    OdDbObjectId addAnnotativeText(OdDbObjectId scale, bool asProxy) {
        const OdDbObjectId text = add(with<TextData>(
            "AcadAnnotative",
            {{1000, "AnnotativeData"}, {1002, "{"}, {1070, int64_t(1)}, {1070, int64_t(1)}, {1002, "}"}}));
        ProxyObjectData context;
        if (asProxy)
            context.contents.streams.ensure().references = {{5, scale}};
        else
            context.contents.groups = {{340, scale}};
        db->addToDictionary(ensureExtension(text, {"AcDbContextDataManager", "ACDB_ANNOTATIONSCALES"}), "*A1",
                            std::move(context));
        return text;
    }
};

TEST_F(ExtraValues, TellTheAnnotationScale) {
    const OdDbObjectId lists = ensureDictionary(db->getNamedObjectsDictionaryId(), "ACAD_SCALELIST");
    ScaleData fifty;
    fifty.drawingUnits = 50;
    const OdDbObjectId scale = db->addToDictionary(lists, "S1", ScaleData(fifty));
    const OdDbObjectId other = db->addToDictionary(lists, "S2", ScaleData(fifty));
    for (const bool asProxy : {false, true}) {
        const auto& text = *addAnnotativeText(scale, asProxy).data<TextData>();
        EXPECT_TRUE(isAnnotative(text));
        EXPECT_EQ(annotationFactorOf(text, scale), 0.02);
        EXPECT_EQ(annotationFactorOf(text, other), std::nullopt);
    }
    EXPECT_FALSE(isAnnotative(with<TextData>("AcadAnnotative", {{1070, int64_t(1)}, {1070, int64_t(0)}})));
    EXPECT_FALSE(isAnnotative(TextData()));
}

TEST_F(ExtraValues, TellWhichDimensionFollowsItsGeometry) {
    const OdDbObjectId follower = add(AlignedDimensionData()), other = add(AlignedDimensionData());
    for (const OdDbObjectId dimension : {follower, other}) {
        ProxyObjectData association;
        association.originalClass.className = "AcDbDimAssoc";
        association.contents.groups = {{330, follower}};
        db->addToDictionary(ensureExtension(dimension, {"NESTED"}), "ACAD_DIMASSOC", std::move(association));
    }
    EXPECT_TRUE(isAssociative(follower));
    EXPECT_FALSE(isAssociative(other));
}

TEST_F(ExtraValues, TellWhatHatchesAndLinksAreMadeOf) {
    const auto link = hyperlinkOf(
        with<LineData>("PE_URL", {{1000, "a.html"}, {1002, "{"}, {1000, "A page"}, {1000, "#b"}, {1002, "}"}}));
    ASSERT_TRUE(link);
    EXPECT_EQ(link->name + link->subLocation, "a.html#b");
    EXPECT_FALSE(hyperlinkOf(LineData()));

    EXPECT_EQ(patternOriginOf(with<HatchData>("ACAD", {{1010, OdGePoint3d(3, 4, 0)}})), OdGePoint2d(3, 4));
    EXPECT_EQ(patternBackgroundOf(with<HatchData>("HATCHBACKGROUNDCOLOR", {{1071, int64_t(int32_t(0xC3000005))}})),
              OdCmEntityColor::fromIndex(5));
    EXPECT_TRUE(patternBackgroundOf(HatchData()).isNone());
}

TEST_F(ExtraValues, MeasureParagraphsAndHelixes) {
    MTextData paragraph;
    paragraph.textHeight = 10;
    paragraph.text = "Text";
    const OdGeVector2d one = sizeOf(paragraph, db.get());
    paragraph.text = "Text\\PText";
    const OdGeVector2d two = sizeOf(paragraph, db.get());
    EXPECT_GT(one.x, 10);
    EXPECT_NEAR(two.x, one.x, 1e-9);
    EXPECT_NEAR(two.y - one.y, 10 * 5 / 3.0, 1e-6);

    HelixData helix;
    helix.startPoint = {3, 4, 0};
    helix.topRadius = 5;
    helix.turns = 2;
    helix.turnHeight = 10;
    const HelixShape shape = shapeOf(helix);
    EXPECT_EQ(shape.height, 20);
    EXPECT_EQ(shape.baseRadius, 5);
    EXPECT_NEAR(std::tan(shape.slope), 10 / (Od2PI * 5), 1e-12);
}
