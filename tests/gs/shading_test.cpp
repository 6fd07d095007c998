#include "kit/db/xdata.h"
#include "kit/gs/module.h"
#include "tests/support/sketch.h"

#include <gtest/gtest.h>

namespace {

FaceData face(double x, double y, double size, double z) {
    FaceData data;
    data.corners = {OdGePoint3d(x, y, z), {x + size, y, z}, {x + size, y + size, z}, {x, y + size, z}};
    return data;
}

LineData lineAt(double y, double z) {
    LineData data;
    data.start = {10, y, z};
    data.end = {190, y, z};
    return data;
}

/// As the light falls on a plate that is seen from the front.
constexpr OdRgb kLitRed = 0xEC0000;

/// A red plate with a black line behind it, one on it and one in front.
struct Plate : Sketch {
    Plate() {
        add(face(50, 50, 100, 10), 1);
        for (const auto& [y, z] : {std::pair(80.0, 0.0), {100.0, 10.0}, {120.0, 20.0}})
            add(lineAt(y, z), 5);
    }
};

class Shading : public testing::TestWithParam<bool> {};

TEST_P(Shading, FacesHideWhatLiesBehindThem) {
    const OdGsLayoutHelperPtr device = Plate().show(GetParam());
    OdGsView& view = *device->activeView();
    const struct {
        OdGsView::RenderMode mode;
        OdRgb face, behind;
        bool edges;
    } cases[] = {{OdGsView::kWireframe, kWhite, kBlue, true},
                 {OdGsView::kHiddenLine, kWhite, kWhite, true},
                 {OdGsView::kFlatShaded, kLitRed, kLitRed, false},
                 {OdGsView::kGouraudShadedWithWireframe, kLitRed, kLitRed, true},
                 {OdGsView::k2DOptimized, kWhite, kBlue, true}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.mode);
        ASSERT_TRUE(view.setMode(expected.mode));
        EXPECT_EQ(colorAt(*device, 70, 70), expected.face);
        EXPECT_EQ(colorAt(*device, 70, 80), expected.behind);
        EXPECT_EQ(colorAt(*device, 20, 80), kBlue);
        EXPECT_EQ(colorAt(*device, 70, 100), kBlue);
        EXPECT_EQ(colorAt(*device, 70, 120), kBlue);
        const OdRgb rim = colorAt(*device, 70, 50);
        EXPECT_EQ(rim != expected.face && rim != kWhite, expected.edges);
        // What is picked stays the same: the lines, and of the face its edges.
        EXPECT_EQ(pick(view, {{68, 78}, {72, 82}}).size(), 1u);
        EXPECT_TRUE(pick(view, {{68, 68}, {72, 72}}).empty());
    }
}

INSTANTIATE_TEST_SUITE_P(Renderers, Shading, testing::Bool());

TEST(Materials, ColourFacesWhereTheVisualStyleShowsThem) {
    Sketch sketch;
    const auto materialOf = [&](const char* name, uint32_t color) {
        MaterialData material;
        material.name = name;
        material.diffuse = {MaterialData::Color::Own, 1, color};
        return sketch.database->addToDictionary(sketch.database->namedObject("ACAD_MATERIAL"), name,
                                                std::move(material));
    };
    const OdDbObjectId layer = sketch.layer("walls", 1);
    sketch.database->edit<LayerData>(layer)->material = materialOf("Grass", 0xC2000000 | kGreen);
    sketch.add(face(0, 0, 50, 0), 256, layer);
    FaceData own = face(100, 0, 50, 0);
    own.extra.ensure().material = materialOf("Sky", 0xC2000000 | kBlue);
    sketch.add(own, 256, layer);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kFlatShaded);
    const OdDbObjectId styles = sketch.database->namedObject("ACAD_VISUALSTYLE");
    const auto channelsAt = [&](double x) { // The light leaves the hue.
        const OdRgb color = colorAt(*device, x, 20);
        return std::tuple((color >> 16 & 255) > 0, (color >> 8 & 255) > 0, (color & 255) > 0);
    };
    for (const auto& [name, hasMaterials] : {std::pair("Conceptual", false), {"Realistic", true}}) {
        view.setVisualStyle(findInDictionary(styles, {name}));
        EXPECT_EQ(channelsAt(20), std::tuple(!hasMaterials, hasMaterials, false)) << name;
        EXPECT_EQ(channelsAt(120), std::tuple(!hasMaterials, false, hasMaterials)) << name;
    }
    VisualStyleData gray = *view.visualStyle().data<VisualStyleData>();
    gray.faceColorMode = 3;
    view.setVisualStyle(sketch.database->addToDictionary(styles, "Shades of Gray", std::move(gray)));
    EXPECT_EQ(channelsAt(20), std::tuple(true, true, true));
    EXPECT_EQ(channelsAt(120), std::tuple(true, true, true));
}

TEST(SeeThroughFaces, ShowWhatLiesBehindThemInWhateverOrder) {
    constexpr uint8_t kHalf = 128;
    const auto picture = [](bool redFirst, bool byStyle) {
        Sketch sketch;
        for (const bool isRed : {redFirst, !redFirst}) {
            FaceData plate = isRed ? face(50, 50, 100, 10) : face(100, 50, 100, 20);
            if (!byStyle)
                plate.transparency = OdCmTransparency::fromAlpha(kHalf);
            sketch.add(plate, isRed ? 1 : 5);
        }
        sketch.add(face(0, 160, 100, 10), 3); // Opaque, unless the style makes it clear.
        sketch.add(lineAt(80, 0), 3);
        sketch.add(lineAt(170, 0), 1);
        const OdGsLayoutHelperPtr device = sketch.show();
        OdGsView& view = *device->activeView();
        view.setMode(OdGsView::kFlatShaded);
        const OdDbObjectId style = findInDictionary(sketch.database->namedObject("ACAD_VISUALSTYLE"), {"Conceptual"});
        sketch.database->edit<VisualStyleData>(style)->opacity = byStyle ? kHalf / 255.0 : -0.6;
        sketch.database->edit<VisualStyleData>(style)->faceModifiers = 1;
        view.setVisualStyle(style);
        EXPECT_EQ(colorAt(*device, 70, 80), kGreen);
        EXPECT_EQ(colorAt(*device, 50, 170) == kRed, byStyle);
        return std::array{colorAt(*device, 70, 70), colorAt(*device, 120, 70), colorAt(*device, 180, 70)};
    };
    const std::array seen = picture(true, true);
    for (const auto& [redFirst, byStyle] : {std::pair(false, true), {true, false}, {false, false}})
        EXPECT_EQ(picture(redFirst, byStyle), seen) << redFirst << byStyle;
    const auto channels = [](OdRgb color) {
        return std::array{int(color >> 16 & 255), int(color >> 8 & 255), int(color & 255)};
    };
    const auto [red, both, blue] = std::tuple(channels(seen[0]), channels(seen[1]), channels(seen[2]));
    // Half of the white ground shows through one plate, and a quarter through two.
    EXPECT_NEAR(red[1], 127, 2);
    EXPECT_NEAR(blue[1], 127, 2);
    EXPECT_NEAR(both[1], 64, 2);
    EXPECT_NEAR(both[0], both[2], 2);
}

TEST(ShadingOfBlocks, FacesLieWhereTheirReferencePutsThem) {
    Sketch sketch;
    const OdDbObjectId block = sketch.beginBlock("B");
    sketch.add(face(0, 0, 10, 1), 1);
    sketch.endBlock();
    BlockReferenceData high = reference(block, {100, 100}, OdGeScale3d(5)), low = high;
    high.position.z = 10;
    low.position = {20, 100, -50};
    sketch.add(high);
    sketch.add(low);
    sketch.add(lineAt(120, 0), 5);
    const OdGsLayoutHelperPtr device = sketch.show();
    device->activeView()->setMode(OdGsView::kHiddenLine);
    EXPECT_EQ(colorAt(*device, 120, 120), kWhite);
    EXPECT_EQ(colorAt(*device, 40, 120), kBlue);
}

TEST(ShadingFarAway, FacesStillHideWhatLiesRightBehindThem) {
    constexpr double kFar = 4.5e9;
    Sketch sketch;
    sketch.add(face(kFar, kFar, 100, 1), 1);
    LineData behind = lineAt(kFar + 50, -20), before = lineAt(kFar + 50, 20);
    for (LineData* line : {&behind, &before}) {
        line->start.x += kFar - 50;
        line->end.x += kFar - 50;
        sketch.add(*line, 5);
    }
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kHiddenLine);
    // Slanting, and aimed at a place high above all that, as when the target has stayed near the origin.
    const OdGePoint3d target(kFar + 50, (kFar + 50) / 2, (kFar + 50) / 2);
    view.setView(target + OdGeVector3d(0, -1, 1), target, {0, 1, 1}, 200, 200);
    device->update();
    const QImage& picture = device->frame();
    int blue = 0;
    for (int y = 0; y < picture.height(); ++y)
        blue += (picture.pixel(100, y) & 0xFFFFFF) == kBlue;
    EXPECT_EQ(blue, 1);
}

} // namespace
