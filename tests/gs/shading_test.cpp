/*
 * Draws small sketches and reads back pixels to check how faces are filled, lit, clipped and
 * blended, and which lines they hide, under various render modes and visual styles. A test fills a
 * sketch, turns it into a layout device, sets the mode of the active view and, where it needs one,
 * a visual style after that. Positions given to colorAt are in drawing units, while those read
 * from the device's frame are pixels with rows counted downwards. Tests that read the frame
 * themselves call update() first, or leave that to inkAlong.
 */
#include "kit/db/xdata.h"
#include "kit/ge/angle.h"
#include "kit/gs/module.h"
#include "tests/support/body_text.h"
#include "tests/support/sketch.h"

#include <gtest/gtest.h>

namespace {

// A level square at height z, with its corners counterclockwise from the lower left as seen from
// above, so x and y are its smallest coordinates and not its centre.
FaceData face(double x, double y, double size, double z) {
    FaceData data;
    data.corners = {OdGePoint3d(x, y, z), {x + size, y, z}, {x + size, y + size, z}, {x, y + size, z}};
    return data;
}

// Running from x = 10 to 190, the line sticks out 40 units on both sides of a plate that spans 50
// to 150. One line can thus be sampled both over the plate and beside it.
LineData lineAt(double y, double z) {
    LineData data;
    data.start = {10, y, z};
    data.end = {190, y, z};
    return data;
}

/// As the light falls on a plate that is seen from the front.
constexpr OdRgb kLitRed = 0xC00808;

/// A red plate with a black line behind it, one on it and one in front.
struct Plate : Sketch {
    // The plate covers 50 to 150 both ways at height 10. The lines at y = 80, 100 and 120 have
    // heights 0, 10 and 20, so y alone tells a sample point which case it meets.
    Plate() {
        add(face(50, 50, 100, 10), 1);
        for (const auto& [y, z] : {std::pair(80.0, 0.0), {100.0, 10.0}, {120.0, 20.0}})
            add(lineAt(y, z), 5);
    }
};

// The parameter goes to show(), so that both values have to give the same colours and the same
// picks.
class Shading : public testing::TestWithParam<bool> {};

TEST_P(Shading, FacesHideWhatLiesBehindThem) {
    // The temporary Plate is gone after this statement, so the device has to keep alive whatever
    // it draws from in the loop below.
    const OdGsLayoutHelperPtr device = Plate().show(GetParam());
    OdGsView& view = *device->activeView();
    // In the table, "face" is the colour on the bare plate at (70, 70) and "behind" the colour at
    // (70, 80), where the lowest line passes under it. White for both means that the face hides
    // the line but is filled with the ground, and white with blue that it is not filled at all.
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
        // A refused mode ends the test here, as the colours below would say nothing about the mode
        // that was asked for.
        ASSERT_TRUE(view.setMode(expected.mode));
        EXPECT_EQ(colorAt(*device, 70, 70), expected.face);
        EXPECT_EQ(colorAt(*device, 70, 80), expected.behind);
        // At x = 20 the lowest line has left the plate, so it shows in every mode. The lines at y
        // = 100 and 120 show over the plate as well: the one at y = 100 shares the height of the
        // face, and a tie in depth must go to the line.
        EXPECT_EQ(colorAt(*device, 20, 80), kBlue);
        EXPECT_EQ(colorAt(*device, 70, 100), kBlue);
        EXPECT_EQ(colorAt(*device, 70, 120), kBlue);
        // (70, 50) lies on the lower border of the plate. An edge drawn there differs from both
        // the fill and the ground; without edges the pixel must be one of these two.
        const OdRgb rim = colorAt(*device, 70, 50);
        EXPECT_EQ(rim != expected.face && rim != kWhite, expected.edges);
        // What is picked stays the same: the lines, and of the face its edges.
        EXPECT_EQ(pick(view, {{68, 78}, {72, 82}}).size(), 1u);
        // This box lies wholly inside the plate and touches none of its edges, so even a filled
        // face yields nothing. The box before it finds the line at y = 80 also in the modes that
        // hide it.
        EXPECT_TRUE(pick(view, {{68, 68}, {72, 72}}).empty());
    }
}

INSTANTIATE_TEST_SUITE_P(Renderers, Shading, testing::Bool());

// Three faces share a red layer whose material is green: one at x = 0 without a material of its
// own, one at x = 100 with a blue one, and one at x = 160 in a block, which takes the blue from
// its reference. They are sampled at x = 20, 120 and 170 under styles that differ in what they let
// through.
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
    const OdDbObjectId block = sketch.beginBlock("B");
    FaceData inherited = face(0, 0, 30, 0);
    // The face names the "ByBlock" entry instead of a real material, so its colour has to come
    // from the reference that holds it.
    inherited.extra.ensure().material = findInDictionary(sketch.database->namedObject("ACAD_MATERIAL"), {"ByBlock"});
    sketch.add(inherited, 256, layer);
    sketch.endBlock();
    BlockReferenceData holder = reference(block, {160, 0});
    // The reference gets the same extra data as the face at x = 100, and with it the "Sky"
    // material that the face inside inherits.
    holder.extra = own.extra;
    sketch.add(holder, 256, layer);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kFlatShaded);
    const OdDbObjectId styles = sketch.database->namedObject("ACAD_VISUALSTYLE");
    sketch.database->edit<VisualStyleData>(findInDictionary(styles, {"Conceptual"}))->lightingModel = 2;
    // Shading changes the brightness, so a channel counts merely as strong or weak, with the limit
    // at 99. A lit red such as 0xC00808 has channels 192, 8 and 8 and becomes (true, false,
    // false).
    const auto channelsAt = [&](double x) { // The light leaves the hue, but for a little gloss.
        const OdRgb color = colorAt(*device, x, 20);
        return std::tuple((color >> 16 & 255) > 99, (color >> 8 & 255) > 99, (color & 255) > 99);
    };
    // The style is copied before it is changed, so "Realistic" keeps its own face colours for the
    // last round of the loop.
    VisualStyleData shaded = *findInDictionary(styles, {"Realistic"}).data<VisualStyleData>();
    shaded.faceColorMode = 1;
    sketch.database->addToDictionary(styles, "Shaded", std::move(shaded));
    // Under "Conceptual" both materials give way to the red of the layer. "Shaded" ignores the
    // material of the layer but shows one set on the object, and "Realistic" shows both.
    const std::tuple kOfObject(true, false, false), kGrass(false, true, false), kSky(false, false, true);
    for (const auto& [name, ofLayer, named] :
         {std::tuple("Conceptual", kOfObject, kOfObject), {"Shaded", kOfObject, kSky}, {"Realistic", kGrass, kSky}}) {
        view.setVisualStyle(findInDictionary(styles, {name}));
        EXPECT_EQ(channelsAt(20), ofLayer) << name;
        EXPECT_EQ(channelsAt(120), named) << name;
        EXPECT_EQ(channelsAt(170), named) << name << ", by block";
    }
    // The loop ended with "Realistic", so this copy differs from it in the face colour mode alone.
    // Green and blue faces must both turn out with three strong channels, which neither material
    // could give.
    VisualStyleData gray = *view.visualStyle().data<VisualStyleData>();
    gray.faceColorMode = 3;
    view.setVisualStyle(sketch.database->addToDictionary(styles, "Shades of Gray", std::move(gray)));
    EXPECT_EQ(channelsAt(20), std::tuple(true, true, true));
    EXPECT_EQ(channelsAt(120), std::tuple(true, true, true));
    VisualStyleData toned = *findInDictionary(styles, {"Realistic"}).data<VisualStyleData>();
    toned.lightingModel = 3;
    view.setVisualStyle(sketch.database->addToDictionary(styles, "Toned", std::move(toned)));
    // The faces have different materials, so equal colours mean that neither material reaches the
    // picture under this lighting model.
    EXPECT_EQ(colorAt(*device, 120, 20), colorAt(*device, 20, 20));
}

// The red plate covers x = 50 to 150 and the blue one, 10 units higher, x = 100 to 200. Sampling
// at x = 70, 120 and 180 therefore gives red alone, both together and blue alone. All four
// pairings of drawing order and source of transparency must give the same three colours.
TEST(SeeThroughFaces, ShowWhatLiesBehindThemInWhateverOrder) {
    constexpr uint8_t kHalf = 128;
    const auto picture = [](bool redFirst, bool byStyle) {
        Sketch sketch;
        // Runs twice, with the plate named by redFirst before the other, so that just the order in
        // the database changes.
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
        // The style makes every face half clear with 128 / 255, the same share as the alpha of 128
        // set on the plates otherwise. The negative value must leave the faces as they are, which
        // the opaque green one shows.
        sketch.database->edit<VisualStyleData>(style)->opacity = byStyle ? kHalf / 255.0 : -0.6;
        sketch.database->edit<VisualStyleData>(style)->faceModifiers = 1;
        sketch.database->edit<VisualStyleData>(style)->lightingModel = 2;
        view.setVisualStyle(style);
        // A line behind a clear plate keeps its full colour and is not tinted by it.
        EXPECT_EQ(colorAt(*device, 70, 80), kGreen);
        // The red line at y = 170 lies 10 units below the green face, so it shows exactly when the
        // style has made that face clear too.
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
    EXPECT_NEAR(red[1], 127, 5);
    EXPECT_NEAR(blue[1], 127, 5);
    EXPECT_NEAR(both[1], 64, 5);
    // Both plates must weigh the same where they overlap. Pure blue simply laid over pure red
    // would give about 127 of red against 191 of blue, far outside the tolerance.
    EXPECT_NEAR(both[0], both[2], 2);
}

TEST(ShadingOfBlocks, FacesLieWhereTheirReferencePutsThem) {
    Sketch sketch;
    const OdDbObjectId block = sketch.beginBlock("B");
    sketch.add(face(0, 0, 10, 1), 1);
    sketch.endBlock();
    // The scale of 5 also acts on the height inside the block, so the face at height 1 ends up 5
    // above its reference. The high one lies at 15, over the line at height 0, and the low one at
    // -45, beneath it.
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

// Single precision steps by hundreds of units at such coordinates, so depths have to be kept more
// finely or relative to something near. The two lines run 20 units below and above, across the
// middle of the face.
TEST(ShadingFarAway, FacesStillHideWhatLiesRightBehindThem) {
    constexpr double kFar = 4.5e9;
    Sketch sketch;
    sketch.add(face(kFar, kFar, 100, 1), 1);
    LineData behind = lineAt(kFar + 50, -20), before = lineAt(kFar + 50, 20);
    // lineAt gives x = 10 to 190, so this shift makes the lines run from 40 units before the face
    // to 40 units past it.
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
    // Seen along the slant, the lines fall about 14 pixels below and above the middle, and the
    // face reaches 35 pixels either way, so it covers both. The lower line is merely some 30 units
    // behind it, while the target is over three billion units nearer to the eye.
    view.setView(target + OdGeVector3d(0, -1, 1), target, {0, 1, 1}, 200, 200);
    device->update();
    const QImage& picture = device->frame();
    int blue = 0;
    for (int y = 0; y < picture.height(); ++y)
        blue += (picture.pixel(100, y) & 0xFFFFFF) == kBlue;
    // Column 100 crosses both lines. Two blue pixels would mean that the lower one shows through,
    // and none that the upper one was swallowed.
    EXPECT_EQ(blue, 1);
}

TEST(HiddenLines, EndThoughTheyBeginFarBeyondTheWindow) {
    Plate sketch;
    LineData endless = lineAt(70, 0);
    // Doubles near 2e16 lie 4 units apart, so a place measured from this end is too coarse to tell
    // where the line meets the plate. The three samples check it before, behind and beyond the
    // plate.
    endless.start.x = -2e16;
    sketch.add(endless, 3);
    const OdGsLayoutHelperPtr device = sketch.show();
    device->activeView()->setMode(OdGsView::kHiddenLine);
    EXPECT_EQ(colorAt(*device, 30, 70), kGreen);
    EXPECT_EQ(colorAt(*device, 100, 70), kWhite);
    EXPECT_EQ(colorAt(*device, 170, 70), kGreen);
}

TEST(ClippedFaces, EndWhereTheirReferenceOrViewportDoes) {
    Sketch sketch;
    const OdDbObjectId block = sketch.beginBlock("B");
    sketch.add(face(0, 0, 200, 0), 1);
    sketch.endBlock();
    const OdDbObjectId clipped = sketch.add(reference(block, {}));
    SpatialFilterData filter;
    // The filter keeps x = 0 to 100 of a face that is 200 wide, so the samples at x = 80 and 120
    // fall on either side of the cut.
    filter.points = {{0, 0}, {100, 0}, {100, 200}, {0, 200}};
    sketch.database->addToDictionary(ensureExtension(clipped, {"ACAD_FILTER"}), "SPATIAL", std::move(filter));
    sketch.add(lineAt(130, -10), 5);

    sketch.beginSheet();
    ViewportData round = viewport({100, 100}, {100, 100}, {100, 100}, 100);
    round.clipped = true;
    // The circle has to be added first, because the viewport refers to it by its id.
    round.clipEntity = sketch.add(circle({100, 100}, 50));
    round.shading.renderMode = OdGsView::kFlatShaded;
    sketch.add(round);
    const OdGsLayoutHelperPtr sheet =
        odgsSetUpPicture(*sketch.database, {{200, 200}, sketch.database->currentLayoutId(), {{0, 0}, {200, 200}}});
    EXPECT_EQ(colorAt(*sheet, 80, 80), kLitRed);
    // (56, 56) is inside the square of the viewport but about 62 from its centre, and so beyond
    // the circle of radius 50. The other samples are at most 37 from the centre, so the circle
    // does not affect them.
    EXPECT_EQ(colorAt(*sheet, 56, 56), kWhite) << "outside of the viewport";
    EXPECT_EQ(colorAt(*sheet, 120, 80), kWhite) << "outside of the reference";
    EXPECT_EQ(colorAt(*sheet, 80, 130), kLitRed);
    EXPECT_EQ(colorAt(*sheet, 120, 130), kBlue) << "where the face is cut off, it hides nothing";
}

TEST(ConceptualFaces, AreToldApartByWarmAndCoolTones) {
    Sketch sketch;
    FaceData left, right; // Seen from the edge where they meet.
    left.corners = {OdGePoint3d(0, 0, -100), {-100, 100, -100}, {-100, 100, 100}, {0, 0, 100}};
    right.corners = {OdGePoint3d(0, 0, -100), {100, 100, -100}, {100, 100, 100}, {0, 0, 100}};
    sketch.add(left, 7);
    sketch.add(right, 7);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    // The view is 100 units wide on a picture of 200 pixels, so columns 50 and 150 look at x = -25
    // and 25, one on each face.
    view.setView({0, -100, 0}, {0, 0, 0}, {0, 0, 1}, 100, 100);
    view.setMode(OdGsView::kGouraudShadedWithWireframe);
    view.setVisualStyle(findInDictionary(sketch.database->namedObject("ACAD_VISUALSTYLE"), {"Conceptual"}));
    device->update();
    const QColor warm = device->frame().pixelColor(50, 100), cool = device->frame().pixelColor(150, 100);
    EXPECT_GT(warm.red(), warm.blue());
    EXPECT_LT(cool.red(), cool.blue());
    EXPECT_GT(warm.red(), cool.red());
}

TEST(HiddenLines, LeaveNoTicksAtTheRimThatTheyEndBehind) {
    Plate sketch;
    LineData ending = lineAt(0, 0);
    // The line runs wholly beneath the plate and stops exactly below its rim at y = 50. Rounding
    // there could let its last pixel peep out, hence the samples on both sides of the rim.
    ending.start = {100, 95, 0};
    ending.end = {100, 50, 0};
    sketch.add(ending, 3);
    const OdGsLayoutHelperPtr device = sketch.show();
    device->activeView()->setMode(OdGsView::kFlatShaded);
    for (int y = 48; y <= 55; ++y)
        EXPECT_NE(colorAt(*device, 100, y + 0.5), kGreen) << y;
}

/// Upright around the z axis, open at both ends.
BodyData tube(double radius, double height) {
    // Both rims are closed edges that start and end at one vertex, from 0 to a full turn. The sine
    // of 0 and cosine of 1 in the surface make the cone a cylinder. The flag is false for the
    // lower rim and true for the upper one, so the height must be above 0 for them to differ.
    BodyText body;
    std::vector<std::vector<BodyText::Side>> rims;
    for (const double z : {0.0, height}) {
        const int vertex = body.vertex({radius, 0, z});
        const QString circle = QString("ellipse-curve $-1 0 0 %1 0 0 1 %2 0 0 1 I I").arg(z).arg(radius);
        rims.push_back({{body.edge(vertex, 0, vertex, Od2PI, circle), z > 0}});
    }
    body.face(QString("cone-surface $-1 0 0 0 0 0 1 %1 0 0 1 I I 0 1 %1 forward I I I I").arg(radius), rims);
    BodyData data;
    data.body = body.text();
    return data;
}

/// Where lines cross a row of pixels.
std::vector<int> inkAlong(OdGsDevice& device, int y) {
    device.update();
    // A pixel right after the last place noted is taken as part of the same line, so ink at 60 and
    // 61 gives just 60. Ink at 60 to 62 would give 60 and 62.
    std::vector<int> places;
    for (int x = 0; x < device.frame().width(); ++x)
        if ((device.frame().pixel(x, y) & 0xFFFFFF) != kWhite && (places.empty() || places.back() < x - 1))
            places.push_back(x);
    return places;
}

TEST(RoundFaces, ShowTheirOutlinesOrIsolinesAsTheVisualStyleHasThem) {
    Sketch sketch;
    sketch.add(tube(40, 100), 7);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kHiddenLine);
    const OdDbObjectId styles = sketch.database->namedObject("ACAD_VISUALSTYLE");
    // A copy of "Hidden" with another edge model, so that the loop can still compare with the
    // unchanged style.
    VisualStyleData lines = *findInDictionary(styles, {"Hidden"}).data<VisualStyleData>();
    lines.edgeModel = 1;
    lines.edgeStyle = 4;
    const OdDbObjectId withIsolines = sketch.database->addToDictionary(styles, "Isolines", std::move(lines));
    const OdGePoint3d target(0, 0, 50);
    for (const bool isPerspective : {false, true}) {
        // Isolines lie at each quarter of the circle.
        const OdGeVector3d way(std::sin(OdPI / 6), -std::cos(OdPI / 6), 0);
        view.setView(target + way * 400, target, {0, 0, 1}, 200, 200,
                     isPerspective ? OdGsView::kPerspective : OdGsView::kParallel);
        const auto inkAlongTheMiddle = [&](OdDbObjectId style) {
            view.setVisualStyle(style);
            return inkAlong(*device, 100);
        };
        // The null id stands for no style at all, when the hidden line mode must draw the same
        // outlines by itself.
        for (const OdDbObjectId style : {OdDbObjectId(), findInDictionary(styles, {"Hidden"})}) {
            const std::vector<int> outlines = inkAlongTheMiddle(style);
            ASSERT_EQ(outlines.size(), 2u) << isPerspective;
            EXPECT_NEAR(outlines[0], 60, 1);
            EXPECT_NEAR(outlines[1], 140, 1);
        }
        const std::vector<int> isolines = inkAlongTheMiddle(withIsolines);
        ASSERT_EQ(isolines.size(), 2u) << isPerspective;
        EXPECT_GT(isolines[0], 62);
        EXPECT_LT(isolines[1], 138);
    }
}

// The radius is 80 at the base and shrinks by 1 for each unit of height, so the tip is at 80. The
// first turn looks straight at the vertex where the base circle closes, and the others see it from
// elsewhere.
TEST(RoundFaces, HaveOutlinesUpToTheirTips) {
    BodyText cone;
    const int vertex = cone.vertex({80, 0, 0});
    cone.face("cone-surface $-1 0 0 0 0 0 1 80 0 0 1 I I -1 1 80 forward I I I I",
              {{{cone.edge(vertex, 0, vertex, Od2PI, "ellipse-curve $-1 0 0 0 0 0 1 80 0 0 1 I I")}}});
    Sketch sketch;
    BodyData data;
    data.body = cone.text();
    sketch.add(data, 7);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kHiddenLine);
    for (const double turn : {0.0, 0.5, 2.0, 4.0}) {
        const OdGePoint3d target(0, 0, 40);
        view.setView(target + OdGeVector3d(std::cos(turn), std::sin(turn), 0) * 400, target, {0, 0, 1}, 200, 200);
        for (const int height : {10, 40, 70}) {
            // The target at height 40 is on row 100, so a height h is on row 140 - h. The radius
            // there is 80 - h, which puts the outlines at 20 + h and 180 - h: 30 and 170 for a
            // height of 10.
            const std::vector<int> outlines = inkAlong(*device, 140 - height);
            ASSERT_EQ(outlines.size(), 2u) << turn << ' ' << height;
            EXPECT_NEAR(outlines[0], 20 + height, 2);
            EXPECT_NEAR(outlines[1], 180 - height, 2);
        }
    }
}

// The belt has the radius of the tube and lies right on its surface, so the depths of line and
// face are equal but for rounding. The twist tilts the belt in the picture, which makes it cross
// pixel rows at different slopes.
TEST(HiddenLines, GoOnAroundWhatTheyLieOn) {
    Sketch sketch;
    sketch.add(tube(80, 100), 7);
    CircleData belt = circle({0, 0}, 80);
    belt.center.z = 50;
    sketch.add(belt, 5);
    const OdGsLayoutHelperPtr device = odgsSetUpPicture(*sketch.database, {{900, 900}, {}, {{0, 0}, {200, 200}}});
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kHiddenLine);
    const OdGePoint3d target(0, 0, 50);
    for (const double twist : {0.09, 0.3, 0.44}) {
        const OdGeVector3d way(0, -1, 0.04);
        OdGeVector3d up(0, 0, 1);
        up.rotateBy(twist, way);
        view.setView(target + way * 400, target, up, 200, 200);
        device->update();
        int gaps = 0;
        // Stays 18 degrees short of the outlines, on the half facing the eye. A step moves 0.24
        // units, about one pixel at 4.5 pixels per unit, so hardly a pixel of the belt is passed
        // over.
        for (double angle = 1.1 * OdPI; angle < 1.9 * OdPI; angle += 0.003) {
            const OdGePoint3d seen =
                view.worldToDeviceMatrix() * OdGePoint3d(80 * std::cos(angle), 80 * std::sin(angle), 50);
            // Rounding may put the line one pixel aside, so any ink in the 3 by 3 pixels around
            // the expected place will do.
            const QRect near(int(seen.x) - 1, int(seen.y) - 1, 3, 3);
            bool hasInk = false;
            for (int y = near.top(); y <= near.bottom(); ++y)
                for (int x = near.left(); x <= near.right(); ++x)
                    hasInk |= (device->frame().pixel(x, y) & 0xFFFFFF) != kWhite;
            gaps += !hasInk;
        }
        EXPECT_EQ(gaps, 0) << twist;
    }
}

TEST(HiddenLines, AreTheSameInWhateverBandsTheyArePainted) {
    Sketch sketch;
    sketch.add(tube(60.3, 130), 7);
    BodyData slanting = tube(25, 170);
    // Three rows of four numbers: a turn about the x axis, as 0.8² + 0.6² = 1, with the shift by
    // (5, -80, 20) in the last column.
    slanting.placement = {1, 0, 0, 5, 0, 0.8, 0.6, -80, 0, -0.6, 0.8, 20};
    sketch.add(slanting, 3);
    LineData dashed = lineAt(3, 41.7);
    // The line starts far outside the window, so its dashes have to be counted from there and not
    // from where a band begins, or they would shift from one band to the next.
    dashed.start = {-1234.5, 60, 11};
    dashed.end = {987.6, -50, 97};
    dashed.linetype = sketch.linetype("DASHED", {23, -4});
    sketch.add(dashed, 5);
    RayData ray;
    ray.basePoint = {-400, 70, -37};
    ray.direction = {0.9, -0.2, 0.35};
    sketch.add(ray, 1);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    view.setMode(OdGsView::kHiddenLine);
    view.setView({100, -300, 250}, {0, 0, 60}, {0, 0, 1}, 250, 250);
    const QRect area(QPoint(), device->size());
    // copy() gives this picture pixels of its own, so the tiles rendered afterwards cannot alter
    // it.
    const QImage whole = device->renderTile(area).copy();
    for (int top = 0; top < area.height(); top += 7) {
        // The intersection trims the last band where the height is no multiple of 7: with 200 rows
        // it has 4. Sizes must match too, as images of different size are never equal.
        const QRect band = QRect(0, top, area.width(), 7) & area;
        EXPECT_EQ(device->renderTile(band), whole.copy(band)) << top;
    }
}

} // namespace
