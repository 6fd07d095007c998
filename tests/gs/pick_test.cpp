/*
 * Checks which entities a pick finds, in which order, and with which path and transform. Most
 * tests build a small Sketch, show it, and pick with a square around a point in the drawing's own
 * coordinates, so the expected result follows from the distances in the test. One test instead
 * compares random nested drawings with a brute-force search over sampled points. Others cover
 * clips, viewports, polygons and fences, and overlays that are not in the database.
 */
#include "kit/db/geometry/geometry.h"
#include "kit/db/xdata.h"
#include "tests/support/sketch.h"

#include <QTemporaryDir>
#include <gmock/gmock.h>
#include <random>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Gives two opposite corners, not four; a reach of 5 stands for an aperture of 10 by 10.
std::vector<OdGePoint2d> square(double x, double y, double reach = 5) {
    return {{x - reach, y - reach}, {x + reach, y + reach}};
}

/// Every curve of a drawing as closely spaced points in the world, by its path.
using Samples = std::map<OdDbObjectIdArray, std::vector<OdGePoint2d>>;

// Walks a block and the blocks it refers to, and files the points of each curve under its path.
// Paths start at the innermost entity: a line in B0, placed in model space, gets line, B0,
// reference, model space, the order in which picks report it. The path is taken by value, so what
// one branch puts in front does not reach its siblings. A block that contained itself would never
// end here.
void sampleBlock(OdDbObjectId block, const OdGeMatrix3d& toWorld, OdDbObjectIdArray path, Samples& samples) {
    path.insert(path.begin(), {OdDbObjectId(), block});
    for (const OdDbObjectId id : block.data<BlockRecordData>()->entities) {
        // Fills the place kept free at the front, anew for each entity.
        path.front() = id;
        if (const auto* inner = id.data<BlockReferenceData>()) {
            // The inner transform is applied first, then the one that leads out to the world.
            sampleBlock(inner->block, toWorld * blockTransformOf(*inner), path, samples);
            continue;
        }
        OdGePoint3dArray points;
        curveOf(*id.data<EntityData>())->appendSamplePoints(0.002, points);
        std::vector<OdGePoint2d>& dense = samples[path];
        for (size_t i = 1; i < points.size(); ++i) {
            const OdGePoint2d a = (toWorld * points[i - 1]).convert2d(), b = (toWorld * points[i]).convert2d();
            // Points end up less than 0.5 apart in the world: a piece of length 3 gets 7 steps of
            // 0.43. Measured after the transform, this also holds in enlarged blocks.
            const int steps = 1 + int(a.distanceTo(b) * 2);
            for (int step = 0; step <= steps; ++step)
                dense.push_back(odLerp(a, b, double(step) / steps));
        }
    }
}

// Fills three blocks and then the model with lines, circles, polylines with an arc, and
// references.
void drawAtRandom(Sketch& sketch, std::mt19937& random) {
    // The generator gives 32 bits, so the quotient is at least 0 and below 1, and high itself is
    // not reached.
    const auto between = [&](double low, double high) { return low + (high - low) * (random() / 4294967296.0); };
    const auto fill = [&](int count, double low, double high, const OdDbObjectIdArray& blocks) {
        for (int i = 0; i < count; ++i) {
            const OdGePoint2d at{between(low, high), between(low, high)};
            const OdGeVector2d way{between(-12, 12), between(-12, 12)};
            // The two scales differ, which makes ellipses of circles, and about half of the
            // references are mirrored.
            const OdGeScale3d scale{between(0.4, 1.4) * (random() % 2 ? 1 : -1), between(0.4, 1.4), 1};
            // Without blocks the fourth case cannot come up, which also avoids a remainder by zero
            // when one is chosen.
            switch (random() % (blocks.empty() ? 3 : 4)) {
            case 0: sketch.add(line(at, at + way)); break;
            case 1: sketch.add(circle(at, between(0.1, 8))); break;
            case 2: sketch.add(polyline({at, at + way, at + way.perpVector()}, {between(-2, 2), 0, 0})); break;
            default: sketch.add(reference(blocks[random() % blocks.size()], at, scale, between(0, 6)));
            }
        }
    };
    OdDbObjectIdArray blocks;
    // A block joins the list after it is filled, so it can refer to earlier ones but not to
    // itself: the first holds plain curves, the second may use the first, and the third both. This
    // is what lets sampleBlock() end.
    for (const int count : {20, 4, 5}) {
        const OdDbObjectId block = sketch.beginBlock(QString("B%1").arg(blocks.size()));
        fill(count, -10, 10, blocks);
        blocks.push_back(block);
    }
    sketch.endBlock();
    fill(60, 0, 200, blocks);
}

// For every sampled curve, the number of hits must lie between what a slightly smaller and a
// slightly larger box would give. The samples are less than 0.5 apart, so a curve that touches the
// box has a point within the wider margin of 0.6.
TEST(Pick, AgreesWithBruteForce) {
    // What only grazes the border may count either way.
    constexpr double kDoubt = 0.6;
    // Totals over all rounds, checked at the end so that the test cannot pass by finding next to
    // nothing.
    int crossed = 0, enclosed = 0;
    for (unsigned seed = 1; seed <= 3; ++seed) {
        std::mt19937 random(seed);
        Sketch sketch;
        drawAtRandom(sketch, random);
        Samples samples;
        sampleBlock(sketch.database->getModelSpaceId(), {}, {}, samples);
        const OdGsLayoutHelperPtr device = sketch.show();

        for (int round = 0; round < 24; ++round) {
            const double x = random() % 200, y = random() % 200;
            // Odd rounds use a small aperture, even ones a box of 90 by 90 that can enclose whole
            // entities.
            const auto corners = square(x, y, round % 2 ? 5 : 45);
            // For a reach of 5, the inner box reaches 4.4 and the outer one 5.6 from the middle.
            OdGeExtents2d inner(corners[0], corners[1]), outer = inner;
            inner.inflate(-kDoubt);
            outer.inflate(kDoubt);
            const auto pathsOf = [&](OdGsView::SelectionMode mode) {
                // A multiset, so a curve reported twice counts as 2 and breaks the upper bound,
                // which is at most 1.
                std::multiset<OdDbObjectIdArray> paths;
                for (const Picked& hit : pick(*device->viewAt(0), corners, mode))
                    paths.insert(hit.path);
                return paths;
            };
            const auto crossing = pathsOf(OdGsView::kCrossing), window = pathsOf(OdGsView::kWindow);

            // A path ends with model space, and the entry before it is the entity placed there. A
            // window takes a curve just when that whole entity lies inside, so the extents of all
            // its curves are gathered first.
            std::map<OdDbObjectId, OdGeExtents2d> wholeEntities;
            for (const auto& [path, points] : samples) {
                for (const OdGePoint2d& point : points)
                    wholeEntities[path.end()[-2]].addPoint(point);
            }
            for (const auto& [path, points] : samples) {
                // The points are captured under a new name because a lambda could not capture a
                // structured binding directly before C++20.
                const auto touches = [&, &points = points](const OdGeExtents2d& box) {
                    return size_t(std::any_of(points.begin(), points.end(),
                                              [&](const OdGePoint2d& p) { return box.contains(p); }));
                };
                ASSERT_GE(crossing.count(path), touches(inner)) << seed << ", " << round;
                ASSERT_LE(crossing.count(path), touches(outer)) << seed << ", " << round;
                ASSERT_GE(window.count(path), size_t(inner.contains(wholeEntities[path.end()[-2]])))
                    << seed << ", " << round;
                ASSERT_LE(window.count(path), size_t(outer.contains(wholeEntities[path.end()[-2]])))
                    << seed << ", " << round;
            }
            crossed += int(crossing.size());
            enclosed += int(window.size());
        }
    }
    EXPECT_GT(crossed, 1000);
    EXPECT_GT(enclosed, 200);
}

// Seen from (100, 100), two equal lines are 1 away and another is 4 away, while the hatch and the
// letter surround the point. Of the equal lines the one drawn last wins.
TEST(Pick, NearestCurveComesFirstThenTheLastDrawnThenInsides) {
    Sketch sketch;
    const OdDbObjectId under = sketch.add(line({0, 101}, {200, 101}));
    const OdDbObjectId far = sketch.add(line({104, 0}, {104, 200}));
    const OdDbObjectId over = sketch.add(line({0, 101}, {200, 101}));
    const OdDbObjectId area = sketch.add(solidHatch({rectangle(50, 50, 100, 100)}));
    const OdDbObjectId label = sketch.add(text("O", {80, 75}, 50));
    // The hole from 20 to 180 keeps this frame out of all the picks, although its extents cover
    // them.
    sketch.add(solidHatch({rectangle(0, 0, 200, 200), rectangle(20, 20, 160, 160)}));
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->viewAt(0);

    EXPECT_THAT(entitiesOf(pick(view, square(100, 100))), ElementsAre(over, under, far, label, area));
    // With a reach of 45 the hits come in the order in which they were drawn; distance no longer
    // counts.
    EXPECT_THAT(entitiesOf(pick(view, square(100, 100, 45))), ElementsAre(under, far, over, area, label));
    // The reactor stops at the first hit, which must already be the best one.
    EXPECT_THAT(entitiesOf(pick(view, square(100, 100), OdGsView::kPoint, OdGsSelectionReactor::kStopAtPoint)),
                ElementsAre(over));
}

// The hatch under both lines must not come first at any of the widths, and the thin line runs 5
// above the middle of the wide one.
TEST(Pick, AWideLineIsAsNearAsItsBodyButLeavesThinOnesOnItToBePicked) {
    for (const double width : {0.0, 0.5, 2.0, 5.0, 30.0}) {
        Sketch sketch;
        PolylineData kerb = polyline({{0, 100}, {120, 100}, {200, 180}});
        kerb.constantWidth = width;
        const OdDbObjectId wide = sketch.add(kerb), thin = sketch.add(line({0, 105}, {200, 105}));
        sketch.add(solidHatch({rectangle(0, 50, 200, 100)}));
        const OdGsLayoutHelperPtr device = sketch.show();
        const auto firstAt = [&](double y) { return entitiesOf(pick(*device->viewAt(0), square(60, y, 9))).front(); };
        EXPECT_EQ(firstAt(100), wide) << width;
        // This point is 3 below the lower edge whatever the width: for 30 the edge is at 85 and
        // the pointer at 82. Measured from the middle line it would be 18 away, beyond the reach
        // of 9.
        EXPECT_EQ(firstAt(97 - width / 2), wide) << width << ", beside it";
        // At a width of 30 the body reaches up to 115 and covers the pointer, yet the thin line, 1
        // away, has to win.
        EXPECT_EQ(firstAt(104), thin) << width;
    }
}

// The lines of text cover 100 to 106, 92 to 98 and 84 to 90. The pointer at 97 is inside the
// second, 3 below the first and 7 above the third, which gives the order.
TEST(Pick, OfTextsTheOneUnderTheMiddleComesFirst) {
    Sketch sketch;
    OdDbObjectIdArray lines;
    for (const double y : {100, 92, 84})
        lines.push_back(sketch.add(text("HHHH", {90, y}, 6)));
    const OdGsLayoutHelperPtr device = sketch.show();
    EXPECT_THAT(entitiesOf(pick(*device->viewAt(0), square(100, 97, 9))), ElementsAre(lines[1], lines[0], lines[2]));
}

// The label covers heights 96 to 104 and the wall runs at 94. At 100 the pointer is on the letters
// and they win, though the wall is in reach; at 95 it is between the two, and the wall comes
// first.
TEST(Pick, SmallLettersComeBeforeLinesBesideThePointer) {
    Sketch sketch;
    const OdDbObjectId hidden = sketch.add(text("HHHH", {90, 56}, 8));
    sketch.add(solidHatch({rectangle(80, 50, 60, 20)}));
    const OdDbObjectId label = sketch.add(text("HHHH", {90, 96}, 8)), wall = sketch.add(line({0, 94}, {200, 94}));
    const OdDbObjectId besideHidden = sketch.add(line({0, 54}, {200, 54}));
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->viewAt(0);
    EXPECT_THAT(entitiesOf(pick(view, square(100, 100, 7))), ElementsAre(label, wall));
    EXPECT_THAT(entitiesOf(pick(view, square(100, 95, 7))), ElementsAre(wall, label));
    const OdDbObjectIdArray covered = entitiesOf(pick(view, square(100, 60, 7)));
    ASSERT_EQ(covered.size(), 3u);
    EXPECT_EQ(covered.front(), besideHidden);
    EXPECT_EQ(covered.back(), hidden);
}

// The aperture is 14 high, and the pointer is above the base line of the letters in each case,
// with the wall 5 below it. Letters up to 27 high still win; from 36 on the wall does. The limit
// lies somewhere between.
TEST(Pick, LettersThatAreMuchHigherThanTheApertureLeaveTheLinesToBePicked) {
    for (const auto& [height, isMeant] : {std::pair(13, true), {20, true}, {27, true}, {36, false}, {90, false}}) {
        Sketch sketch;
        const OdDbObjectId label = sketch.add(text("HHHH", {90, 96}, height)),
                           wall = sketch.add(line({0, 95}, {200, 95}));
        const OdGsLayoutHelperPtr device = sketch.show();
        EXPECT_EQ(entitiesOf(pick(*device->viewAt(0), square(100, 100, 7))).front(), isMeant ? label : wall) << height;
    }
}

/// A scan may come in slices, of which each is low.
TEST(Pick, OnlyAPictureThatIsSmallEitherWayComesBeforeTheLinesOnIt) {
    // Removes the folder and the image when it goes out of scope, so it has to outlive every
    // device in the loop.
    const QTemporaryDir folder;
    ImageDefinitionData definition;
    definition.path = folder.filePath("grey.png");
    QImage grey(1, 1, QImage::Format_RGB32);
    grey.fill(Qt::gray);
    ASSERT_TRUE(grey.save(definition.path));
    // A square of 20, a low strip and a narrow one, all centred on the pointer. The strips are
    // small in one direction alone, so the line across them comes first.
    for (const auto& [width, height] : {std::pair(20, 20), {180, 20}, {20, 180}}) {
        Sketch sketch;
        RasterImageData raster;
        raster.origin = {100 - width / 2.0, 100 - height / 2.0, 0};
        // The vectors u and v are the sides of one pixel. The image has a single pixel, so they
        // span the whole picture.
        raster.u = {double(width), 0, 0};
        raster.v = {0, double(height), 0};
        raster.size = {1, 1};
        // The definition is copied because each round adds it to a new database.
        raster.definition =
            sketch.database->addObject(ImageDefinitionData(definition), sketch.database->getNamedObjectsDictionaryId());
        const OdDbObjectId picture = sketch.add(raster), wall = sketch.add(line({0, 100}, {200, 100}));
        const OdGsLayoutHelperPtr device = sketch.show();
        EXPECT_EQ(entitiesOf(pick(*device->viewAt(0), square(100, 100, 7))).front(), width == height ? picture : wall)
            << width << " x " << height;
    }
}

// The hatch covers 40 to 60, but the clip of its block leaves open just 0 to 10, so nothing of it
// shows. The pick from 15 to 85 encloses the hatch and would find it if the clip were ignored.
TEST(Pick, AFillShowsOnlyWhereAllClipsAreOpen) {
    Sketch sketch;
    const OdDbObjectId block = sketch.beginBlock("clipped");
    sketch.add(solidHatch({rectangle(40, 40, 20, 20)}));
    sketch.endBlock();
    const OdDbObjectId clipped = sketch.add(reference(block, {}));
    SpatialFilterData filter;
    // Two points stand for the opposite corners of a rectangle.
    filter.points = {{0, 0}, {10, 10}};
    sketch.database->addToDictionary(ensureExtension(clipped, {"ACAD_FILTER"}), "SPATIAL", std::move(filter));
    const OdDbObjectId layout = sketch.beginSheet();
    const OdDbObjectId window = sketch.add(viewport({100, 100}, {100, 100}, {50, 50}, 100));
    const OdGsLayoutHelperPtr device = odgsSetUpPicture(*sketch.database, {{600, 400}, layout});
    for (const OdGsView::SelectionMode mode : {OdGsView::kWindow, OdGsView::kCrossing})
        EXPECT_THAT(pick(*device->viewOf(window), square(50, 50, 35), mode), IsEmpty()) << mode;
}

// The line has both ends inside the L but passes outside it between (50, 120) and (120, 50), so
// the polygon window must refuse it. The second circle lies in the bounding box of the L but not
// in the L itself.
TEST(Pick, FencesAndPolygonsFollowTheirShape) {
    Sketch sketch;
    const OdDbObjectId inside = sketch.add(circle({30, 30}, 10));
    const OdDbObjectId across = sketch.add(line({20, 150}, {150, 20}));
    sketch.add(circle({120, 120}, 10));
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->viewAt(0);
    const std::vector<OdGePoint2d> ell = {{10, 10}, {190, 10}, {190, 50}, {50, 50}, {50, 190}, {10, 190}};

    EXPECT_THAT(entitiesOf(pick(view, ell, OdGsView::kWPoly)), ElementsAre(inside));
    EXPECT_THAT(entitiesOf(pick(view, ell, OdGsView::kCPoly)), ElementsAre(inside, across));
    // The fence finds what its line cuts; the circle lies wholly within and is not touched.
    EXPECT_THAT(entitiesOf(pick(view, ell, OdGsView::kFence)), ElementsAre(across));
}

TEST(Pick, ReportsPathAndTransformThroughReferences) {
    Sketch sketch;
    const OdDbObjectId inner = sketch.beginBlock("INNER");
    const OdDbObjectId stroke = sketch.add(line({0, 0}, {10, 0}));
    const OdDbObjectId outer = sketch.beginBlock("OUTER");
    const OdDbObjectId innerReference = sketch.add(reference(inner, {10, 0}, {}, OdPI2));
    sketch.endBlock();
    const OdDbObjectId outerReference = sketch.add(reference(outer, {100, 100}, {-2, 3, 1}));

    const std::vector<Picked> picked = pick(*sketch.show()->viewAt(0), square(80, 120));
    ASSERT_EQ(picked.size(), 1u);
    EXPECT_THAT(picked[0].path,
                ElementsAre(stroke, inner, innerReference, outer, outerReference, sketch.database->getModelSpaceId()));
    // The point (10, 0) turns to (0, 10) and moves to (10, 10) in OUTER; the scale makes it (-20,
    // 30), and the last shift (80, 130). Another order of the transforms would end elsewhere.
    EXPECT_LT((picked[0].toWorld * OdGePoint3d(10, 0, 0)).distanceTo({80, 130, 0}), 1e-9);
}

// The view height equals the frame's, so the scale is 1 and the viewport shows the model from -50
// to 50, cut to a circle of radius 50.
TEST(Pick, AViewportGivesOnlyWhatItShows) {
    Sketch sketch;
    const OdDbObjectId hidden = sketch.layer("hidden", 1);
    const OdDbObjectId shown = sketch.add(line({-100, 0}, {100, 0}));
    sketch.add(line({0, -100}, {0, 100}), 256, hidden);
    sketch.add(circle({45, 45}, 2));
    const OdDbObjectId layout = sketch.beginSheet();
    ViewportData round = viewport({100, 100}, {100, 100}, {}, 100);
    round.frozenLayers = {hidden};
    round.clipped = true;
    round.clipEntity = sketch.add(circle({100, 100}, 50));
    const OdDbObjectId id = sketch.add(round);
    const OdGsLayoutHelperPtr device = odgsSetUpPicture(*sketch.database, {{600, 400}, layout});
    // View 0 is the sheet itself, so the viewport's view is the one after it.
    ASSERT_EQ(device->viewOf(id), device->viewAt(1));
    OdGsView& view = *device->viewAt(1);

    EXPECT_THAT(entitiesOf(pick(view, square(0, 0))), ElementsAre(shown));
    // The small circle is within the square frame but about 64 from the middle, outside the round
    // clip.
    EXPECT_THAT(pick(view, square(45, 45)), IsEmpty());
    // The line goes on to x = 100, but the viewport ends at 50.
    EXPECT_THAT(pick(view, square(70, 0)), IsEmpty());
    // The view of the sheet does not reach through the viewport to the model behind it.
    EXPECT_THAT(pick(*device->viewAt(0), square(100, 100)), IsEmpty());

    // The edits must show in the next pick through the same device, without setting up a new
    // picture.
    sketch.database->edit<ViewportData>(id)->frozenLayers.clear();
    EXPECT_EQ(pick(view, square(0, 0)).size(), 2u);
    sketch.database->edit<ViewportData>(id)->off = true;
    EXPECT_THAT(pick(view, square(0, 0)), IsEmpty());
}

// The overlay's circles have radius 4 and 1 around the pointer, and the line of the drawing passes
// at 2. The expected order is therefore marker 8, the line, marker 7, with overlay and drawing
// mixed by distance.
TEST(Pick, TransientDrawablesAreHitByMarker) {
    Sketch sketch;
    sketch.add(line({0, 102}, {200, 102}));
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->viewAt(0);
    const auto mark = odCreate<Overlay>([](OdGiWorldDraw& context) {
        for (const int marker : {7, 8}) {
            context.subEntityTraits().setSelectionMarker(marker);
            context.geometry().circle({100, 100, 0}, marker == 7 ? 4 : 1, OdGeVector3d::kZAxis);
        }
    });
    view.add(mark, device->createModel());

    const std::vector<Picked> picked = pick(view, square(100, 100));
    ASSERT_EQ(picked.size(), 3u);
    EXPECT_EQ(picked[0].transient, mark.get());
    EXPECT_EQ(picked[0].path.size(), 1u);
    EXPECT_EQ(picked[0].marker, 8);
    EXPECT_EQ(picked[1].transient, nullptr);
    EXPECT_EQ(picked[2].marker, 7);
    // Skipping the rest of a drawable after its first hit leaves one hit for the overlay and one
    // for the line.
    EXPECT_EQ(pick(view, square(100, 100), OdGsView::kCrossing, OdGsSelectionReactor::kSkipDrawable).size(), 2u);

    // Refuses the drawing through takesDrawing(), so just overlays are reported. The using
    // declaration keeps the other overloads of selected() visible, which the override would
    // otherwise hide.
    struct : OdGsSelectionReactor {
        using OdGsSelectionReactor::selected;
        bool takesDrawing() const override { return false; }
        uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
            hits.push_back(node.transientDrawable());
            return kSkipDrawable;
        }
        std::vector<const OdGiDrawable*> hits;
    } overlayOnly;
    // The corners are device coordinates, far beyond the picture on every side. The line is thus
    // in reach as well, and its absence from the hits is due to the reactor.
    view.select(std::vector<OdGsDCPoint>{{-9999, -9999}, {9999, 9999}}, &overlayOnly, OdGsView::kCrossing);
    EXPECT_THAT(overlayOnly.hits, ElementsAre(mark.get()));
}

} // namespace
