/*
 * Draws figures of known size, puts a cursor at a point with pickerAt, and checks which entity,
 * piece, outline or area WfEntityPicker returns. The length or area of a result mostly serves to
 * tell the candidates apart, so the sizes are chosen to differ. lookAt sets the place and the size
 * of a pixel and showSheet changes to a paper sheet, so both come before the pickers that rely on
 * them. Proxy objects, dimensions, viewports and a generated plan go through the same calls, some
 * of them together with the snap manager, which has to agree with the picker.
 */
#include "tests/selection/selection_test.h"

#include "core/host/host_services.h"
#include "core/selection/pick_text_tracker.h"
#include "core/selection/snap_manager.h"
#include "core/selection/snap_modes.h"
#include "kit/db/geometry/edges.h"
#include "tests/support/paths.h"
#include "tests/support/proxy_graphics.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <numeric>

namespace {

using Picker = SelectionTest;

TEST_F(Picker, ReportsEachPlaceOfAnEntityUpToTheLimit) {
    const OdDbObjectId block = sketch.beginBlock("bar");
    const OdDbObjectId bar = sketch.add(line({0, 0}, {50, 0}));
    sketch.endBlock();
    OdDbObjectIdArray references;
    // The twelve copies of the line run from x 80 to 130, at heights 50, 50.5 and so on up to
    // 55.5. That is two more than a picker returns when no limit has been set.
    for (int copy = 0; copy < 12; ++copy)
        references.push_back(sketch.add(reference(block, {80, 50 + copy * 0.5})));
    measure({80, 50}, {130, 50});

    WfEntityPicker picker = pickerAt(100, 49);
    const WfPickRecords records = picker.pick();
    ASSERT_EQ(records.size(), 10u);
    // The path leads from the entity outwards: the line, its block, the reference, the model
    // space. The transform leads from the block to the drawing, so its origin is where the second
    // copy was placed, at (80, 50.5).
    EXPECT_EQ(records[1].path, (OdDbObjectIdArray{bar, block, references[1], sketch.database->getModelSpaceId()}));
    EXPECT_TRUE(isNear(records[1].transform->getCsOrigin(), {80, 50.5, 0}));
    // A negative limit means no limit, while 0 really means no records.
    picker.setMaxCount(-1);
    EXPECT_EQ(picker.pick().size(), 12u);
    picker.setMaxCount(0);
    EXPECT_TRUE(picker.pick().empty());

    // The first window runs to the right and holds the lines whole; the limit of ten counts here
    // as well. The other two span the same box from x 100 to 140, which cuts the lines. Drawn down
    // to the left it takes only what is enclosed, which is nothing.
    EXPECT_EQ(pickerAt(70, 70).pickWindow({140, 30, 0}).size(), 10u);
    EXPECT_TRUE(pickerAt(140, 70).pickWindow({100, 30, 0}).empty());
    EXPECT_EQ(pickerAt(140, 30).pickWindow({100, 70, 0}).size(), 10u) << "up and to the left crosses";
}

TEST_F(Picker, GivesThePieceUnderTheCursorAndItsHeight) {
    // A closed polyline with one side of each kind. The bulge of 1 makes the right side a half
    // circle of radius 50, which reaches x 150. The point at x 0.05 leaves a side only 0.05 long,
    // and the last side exists only because the polyline is closed.
    PolylineData raised = polyline({{0, 0}, {100, 0}, {100, 100}, {0.05, 100}, {0, 100}}, {0, 1, 0, 0, 0}, true);
    raised.elevation = 5;
    sketch.add(raised);
    sketch.add(circle({220, 50}, 20));

    WfElevationCheck elevation;
    const WfCurvePtr closing = pickerAt(2, 40).pickGeometry(&elevation);
    ASSERT_TRUE(closing);
    // The closing side has no vertex pair of its own in the list; it runs from the last point back
    // to the first.
    EXPECT_TRUE(isNear(closing->startPoint(), {0, 100, 0}));
    EXPECT_TRUE(isNear(closing->endPoint(), {0, 0, 0}));
    EXPECT_NEAR(pickerAt(152, 50).pickGeometry(&elevation)->length(), 50 * OdPI, 1e-9);
    EXPECT_FALSE(pickerAt(120, 50).pickGeometry(&elevation)) << "between arc and chord";
    // The side of 0.05 lies right under the cursor but is too small to be meant, so one of its
    // long neighbours is given, of about 100.
    EXPECT_GT(pickerAt(0.02, 101).pickGeometry(&elevation)->length(), 99);
    EXPECT_EQ(elevation.state, WfElevationCheck::kOneLevel);
    EXPECT_EQ(elevation.z, 5);
    // The same check goes through all the picks and collects their heights. The polyline lies at 5
    // and the circle at 0, so this pick makes it several levels.
    EXPECT_NEAR(pickerAt(241, 50).pickGeometry(&elevation)->length(), 40 * OdPI, 1e-9);
    EXPECT_EQ(elevation.state, WfElevationCheck::kSeveralLevels);
}

TEST_F(Picker, APieceCountsAsSoonAsItIsSeen) {
    // The same figure is drawn at three scales with the view scaled along, and lengths are divided
    // by the pixel. The result must depend on what is seen and not on the units of the drawing.
    for (const double pixel : {1e-5, 0.01, 1000.0}) {
        const OdDbObjectId steps = sketch.add(polyline({{0, 0},
                                                        {0, 40 * pixel},
                                                        {6 * pixel, 40 * pixel},
                                                        {6 * pixel, 80 * pixel},
                                                        {6.5 * pixel, 80 * pixel},
                                                        {6.5 * pixel, 120 * pixel}}));
        lookAt({0, 60 * pixel, 0}, pixel);
        const auto lengthAt = [&](double x, double y) {
            return pickerAt(x * pixel, y * pixel).pickGeometry(nullptr)->length() / pixel;
        };
        // In pixels the sides measure 40, 6, 40, 0.5 and 40. The side of 6 can be seen and is
        // given itself; at the side of half a pixel a neighbour of 40 is given instead.
        EXPECT_NEAR(lengthAt(3, 40), 6, 1e-6) << pixel;
        EXPECT_NEAR(lengthAt(6.25, 80), 40, 1e-6) << pixel;
        EXPECT_EQ(sketch.database->erase(steps), eOk);
    }
}

TEST_F(Picker, AWindowForOutlinesReachesIntoAPlanThatIsOneBlock) {
    const OdDbObjectId room = sketch.beginBlock("room");
    sketch.add(polyline(rectangle(0, 0, 40, 30), {}, true));
    const OdDbObjectId plan = sketch.beginBlock("plan");
    // In the plan the rooms lie at x 20 to 60, 80 to 120 and 140 to 180, and at heights 20 to 50.
    for (const double x : {20, 80, 140})
        sketch.add(reference(room, {x, 20}));
    sketch.endBlock();
    sketch.add(reference(plan, {}));

    const WfEntityPicker picker = pickerAt(10, 60);
    // The window up to x 130 encloses two rooms, and the one up to x 100 cuts the second and keeps
    // the first. Neither holds the whole plan, so pickWindow, which goes by the outermost
    // reference, finds nothing.
    EXPECT_EQ(picker.pickPolygonsInWindow({130, 10, 0}, nullptr).size(), 2u);
    EXPECT_EQ(picker.pickPolygonsInWindow({100, 10, 0}, nullptr).size(), 1u);
    EXPECT_TRUE(picker.pickWindow({130, 10, 0}).empty()) << "others mean whole entities";
}

TEST_F(Picker, KeepsAreasThroughMirrorsAndStretches) {
    // A rectangle of 60 by 40 whose right side is a half circle of radius 20. Its area is 2400
    // plus half of 400 pi, which is 200 pi.
    const PolylineData halfRound = polyline({{0, 0}, {60, 0}, {60, 40}, {0, 40}}, {0, 1, 0, 0}, true);
    HatchData fill = solidHatch({halfRound.points});
    fill.loops.front().bulges = halfRound.bulges;
    const OdDbObjectId outlined = sketch.beginBlock("outline");
    sketch.add(halfRound);
    const OdDbObjectId filled = sketch.beginBlock("fill");
    sketch.add(fill);
    sketch.endBlock();

    for (const OdDbObjectId block : {outlined, filled}) {
        for (const OdGeScale3d& scale : {OdGeScale3d(1, 1, 1), {-1, 1, 1}, {2, -2, 2}, {-2, 1, 1}}) {
            // The insertion point is the corner (0, 0) of the figure, so the cursor next to it
            // stays near the outline under each mirror and turn.
            const OdDbObjectId placed = sketch.add(reference(block, {100, 50}, scale, 0.4));
            const double expected = (2400 + 200 * OdPI) * std::abs(scale.x * scale.y);
            const std::optional<WfPolygon2d> area = pickerAt(101, 51).pickArea(nullptr);
            ASSERT_TRUE(area);
            // A mirror can turn the direction of the outline around and with it the sign of the
            // area, so the size alone is compared. Unequal scales turn the arc into a part of an
            // ellipse, for which a coarser tolerance is allowed.
            EXPECT_NEAR(std::abs(area->area()), expected, std::abs(scale.x) == std::abs(scale.y) ? 1e-8 : 1e-2);
            EXPECT_EQ(sketch.database->erase(placed), eOk);
        }
    }
}

TEST_F(Picker, ChoosesHatchLoopsAndPassesOverWhatIsOpen) {
    sketch.add(solidHatch({rectangle(0, 0, 200, 100), rectangle(50, 30, 40, 40)}));
    sketch.add(line({0, 15}, {200, 15}));
    // The line lies under the cursor, so it is the outline that pickPolygon gives, 200 long. It
    // bounds nothing, so pickArea passes over it to the hatch behind. That area is the outer loop
    // in full, 20000, without the 1600 of the inner loop taken off.
    EXPECT_NEAR(pickerAt(150, 15).pickPolygon(nullptr)->length(), 200, 1e-9);
    EXPECT_NEAR(pickerAt(150, 15).pickArea(nullptr)->area(), 20000, 1e-9);
    EXPECT_NEAR(pickerAt(53, 50).pickArea(nullptr)->area(), 1600, 1e-9);
}

TEST_F(Picker, APolylineWhoseEndsMeetBoundsAnAreaLikeAClosedOne) {
    std::vector<OdGePoint2d> corners = rectangle(0, 0, 200, 100);
    // The first corner is repeated and the polyline is not marked as closed. The area must still
    // have four corners, since the repeated one would add a side of length 0.
    corners.push_back(corners.front());
    const OdDbObjectId ring = sketch.add(polyline(corners));
    const std::optional<WfPolygon2d> area = pickerAt(100, 1).pickArea(nullptr);
    ASSERT_TRUE(area);
    EXPECT_EQ(area->vertexCount(), 4);
    EXPECT_NEAR(area->area(), 20000, 1e-9);
    EXPECT_NEAR(area->length(), 600, 1e-9);

    EXPECT_EQ(sketch.database->erase(ring), eOk);
    // Now the ends are 1 apart and nothing is bounded. As an open outline it is still found, with
    // 200 + 100 + 200 + 99 = 599.
    corners.back().y += 1;
    sketch.add(polyline(corners));
    EXPECT_FALSE(pickerAt(100, 1).pickArea(nullptr));
    EXPECT_NEAR(pickerAt(100, 1).pickPolygon(nullptr)->length(), 599, 1e-9);
}

TEST_F(Picker, TakesTheInnermostHatchLoopAroundTheCursor) {
    // Three loops lie inside one another: the rectangle of 20000, a triangle of 160 * 60 / 2 =
    // 4800, and an island of 20 * 10 = 200 in the triangle.
    HatchData hatch =
        solidHatch({rectangle(0, 0, 200, 100), {{20, 20}, {180, 20}, {180, 80}}, rectangle(150, 30, 20, 10)});
    // The room that a hatch leaves free for a text is stored as a loop as well, here of 800, but
    // it is not an area to be picked.
    HatchLoopData& freeForText = hatch.loops.emplace_back();
    freeForText.flags = HatchLoopData::Polyline | HatchLoopData::TextBox;
    freeForText.points = rectangle(20, 60, 40, 20);
    sketch.add(hatch);
    const struct {
        OdGePoint2d cursor;
        double area;
        const char* where;
    } cases[] = {{{100, 60}, 20000, "beside the triangle, but in its box"},
                 {{170, 25}, 4800, "in the triangle"},
                 {{152, 35}, 200, "in the island of the triangle"},
                 {{24, 70}, 20000, "in the box of a text"},
                 {{-3, 50}, 20000, "outside, but at the edge"}};
    // At (100, 60) the slanted side of the triangle is at height 50, so the cursor is above it
    // although still inside its box. A test of boxes alone would give 4800.
    for (const auto& [cursor, area, where] : cases) {
        const std::optional<WfPolygon2d> found = pickerAt(cursor.x, cursor.y).pickArea(nullptr);
        EXPECT_NEAR(found ? found->area() : 0, area, 1e-9) << where;
    }
}

TEST_F(Picker, TakesWhatHoldsTheCursorBeforeWhatIsOnlyNear) {
    const std::vector<OdGePoint2d> wall = rectangle(0, 50, 200, 40);
    sketch.add(solidHatch({rectangle(-50, -50, 300, 200)}));
    sketch.add(solidHatch({rectangle(0, 0, 200, 50)}));
    sketch.add(solidHatch({rectangle(40, 0, 30, 50)}));
    sketch.add(solidHatch({wall}));
    sketch.add(polyline(wall, {}, true));
    sketch.add(line({-40, -46}, {240, -46}));
    // Area and length are listed separately because pickArea and pickPolygon may mean different
    // things. At (150, 43) the cursor is in the hatch of 200 by 50, so the area is 10000, but the
    // line of the wall is near, and the outline is its 480. At (150, 49) the line is so close that
    // the area is the wall's, too.
    const struct {
        OdGePoint2d cursor;
        double area, length;
        const char* where;
    } cases[] = {{{150, 43}, 10000, 480, "just below the wall, whose line is near, too"},
                 {{150, 57}, 8000, 480, "in the wall"},
                 {{150, 49}, 8000, 480, "on the line of the wall"},
                 {{55, 5}, 1500, 160, "in the upper of two that lie on each other"},
                 {{220, 20}, 60000, 1000, "in the ground"},
                 {{100, -53}, 60000, 280, "outside all, but near a line"}};
    for (const auto& [cursor, area, length, where] : cases) {
        EXPECT_NEAR(pickerAt(cursor.x, cursor.y).pickArea(nullptr)->area(), area, 1e-9) << where;
        EXPECT_NEAR(pickerAt(cursor.x, cursor.y).pickPolygon(nullptr)->length(), length, 1e-9) << where;
    }
}

TEST_F(Picker, FindsTheHatchAroundTheCursorBetweenItsLines) {
    HatchData wide = solidHatch({rectangle(0, 0, 200, 95)});
    wide.solidFill = false;
    wide.patternName = "WIDE";
    wide.patternLines.emplace_back().offset = {0, 60};
    sketch.add(wide);
    sketch.add(solidHatch({rectangle(0, 95, 200, 20)}));
    EXPECT_NEAR(pickerAt(100, 88).pickArea(nullptr)->area(), 19000, 1e-9);
    EXPECT_NEAR(pickerAt(100, 98).pickArea(nullptr)->area(), 4000, 1e-9);
}

TEST_F(Picker, MeansTheSmallestHatchThatIsSeenUnderTheCursorHoweverCrowdedThatIs) {
    const std::vector<OdGePoint2d> large = rectangle(0, 0, 200, 100), small = rectangle(50, 20, 60, 60);
    const auto patterned = [](std::vector<std::vector<OdGePoint2d>> loops, double spacing) {
        HatchData hatch = solidHatch(std::move(loops));
        hatch.solidFill = false;
        hatch.patternName = "LINES";
        hatch.patternLines.emplace_back().offset = {0, spacing};
        return hatch;
    };
    // In each row the hatches are listed from the bottom up, as they are drawn in the order in
    // which they are added. A pattern lets what is below it show through; a solid fill hides it.
    // In the last row the small square is an opening, through which the ground is seen.
    const struct {
        const char* what;
        std::vector<HatchData> upwards;
        double area;
    } cases[] = {
        {"the smaller above", {patterned({large}, 7), patterned({small}, 11)}, 3600},
        {"the smaller below", {patterned({small}, 11), patterned({large}, 7)}, 3600},
        {"a fill that shows through", {solidHatch({small}), patterned({large}, 7)}, 3600},
        {"hidden by a fill", {patterned({small}, 11), solidHatch({large})}, 20000},
        {"the ground in an opening", {solidHatch({large}), patterned({rectangle(40, 10, 80, 80), small}, 7)}, 20000},
    };
    // Twelve upright lines around the cursor, more than the ten records that a pick returns by
    // default. They bound nothing and must not crowd the hatches out.
    for (double x = 76; x < 88; ++x)
        sketch.add(line({x, 43}, {x, 58}));
    for (const auto& [what, upwards, area] : cases) {
        OdDbObjectIdArray hatches;
        for (const HatchData& hatch : upwards)
            hatches.push_back(sketch.add(hatch));
        // Moves the cursor upwards in small steps, so that the answer does not depend on whether
        // it is near a line of a pattern or between two.
        for (double y = 45; y < 56; y += 2) {
            const std::optional<WfPolygon2d> found = pickerAt(82, y).pickArea(nullptr);
            EXPECT_NEAR(found ? found->area() : 0, area, 1e-9) << what << ", " << y;
        }
        for (const OdDbObjectId id : hatches)
            EXPECT_EQ(sketch.database->erase(id), eOk);
    }
}

TEST_F(Picker, TakesNoIslandForTheOpenLoopAroundIt) {
    HatchData hatch = solidHatch({rectangle(50, 30, 40, 40)});
    HatchLoopData& open = hatch.loops.emplace_back();
    open.flags = HatchLoopData::External | HatchLoopData::NotClosed;
    const std::vector<OdGePoint2d> corners = rectangle(0, 0, 200, 100);
    // The four sides do meet and go all the way around. It is the flag that makes the loop open,
    // not its shape.
    for (size_t side = 0; side < 4; ++side) {
        HatchEdgeData& edge = open.edges.emplace_back();
        edge.start = corners[side];
        edge.end = corners[(side + 1) % 4];
    }
    sketch.add(hatch);
    // The cursor is inside the open loop and outside the island. The island must not be given in
    // place of the loop that cannot be used.
    EXPECT_FALSE(pickerAt(150, 50).pickArea(nullptr));
    EXPECT_NEAR(pickerAt(52, 50).pickArea(nullptr)->area(), 1600, 1e-9);
}

TEST_F(Picker, MeasuresAHatchAsItIsDrawnHoweverItsEdgesAreStored) {
    const auto addRectangle = [](HatchLoopData& loop, const std::vector<OdGePoint2d>& corners, int order) {
        // The sides of a rectangle, stored in three orders. In two of them neighbours in the list
        // do not touch, so the sides have to be joined by their ends.
        const int sides[][4] = {{0, 1, 2, 3}, {0, 2, 1, 3}, {3, 1, 0, 2}};
        for (const int side : sides[order]) {
            HatchEdgeData& edge = loop.edges.emplace_back();
            edge.start = corners[size_t(side)];
            edge.end = corners[size_t(side + 1) % 4];
            // Turns two of the four sides around, the even ones for orders 0 and 2 and the odd
            // ones for order 1, so that the end of one side is not simply the start of the next.
            if (side % 2 == order % 2)
                std::swap(edge.start, edge.end);
        }
    };
    for (int order = 0; order < 3; ++order) {
        HatchData hatch;
        hatch.solidFill = true;
        hatch.loops.emplace_back().flags = order == 0 ? 0 : HatchLoopData::External;
        addRectangle(hatch.loops.back(), rectangle(0, 0, 200, 100), order);
        const OdDbObjectId plain = sketch.add(hatch);
        EXPECT_NEAR(pickerAt(150, 15).pickArea(nullptr)->area(), 20000, 1e-9) << order;
        EXPECT_EQ(sketch.database->erase(plain), eOk);

        // Some programs store an area and its islands as one loop.
        addRectangle(hatch.loops.back(), rectangle(50, 30, 40, 40), order);
        const OdDbObjectId pierced = sketch.add(hatch);
        // With the island's sides in the same loop the area is still the outer 20000. That also
        // holds at (52, 28), where the island's lower side is only 2 away.
        EXPECT_NEAR(pickerAt(150, 15).pickArea(nullptr)->area(), 20000, 1e-9) << order;
        EXPECT_NEAR(pickerAt(52, 28).pickArea(nullptr)->area(), 20000, 1e-9) << order;
        EXPECT_EQ(sketch.database->erase(pierced), eOk);
    }
}

TEST_F(Picker, FindsTheEdgesAndTheOutlineOfARegion) {
    SKIP_WITHOUT_SAMPLES();
    const QString path = sharedPath("samples/versions/sample_AC1018.dwg");
    const OdDbDatabasePtr drawing = getHostServices()->readFile(path);
    show(drawing, path);
    const OdDbObjectIdArray& entities = drawing->getModelSpaceId().data<BlockRecordData>()->entities;
    const auto region = std::find_if(entities.begin(), entities.end(),
                                     [](OdDbObjectId id) { return id.data()->kind == OdDbKind::Region; });
    ASSERT_NE(region, entities.end());
    WfCurveList edges;
    forEachEdge(*region->data<EntityData>(), drawing, [&](const OdGeCurve3d& edge) { edges.push_back(edge.copy()); });
    ASSERT_FALSE(edges.empty());

    const OdGeInterval range = edges.front()->interval();
    // The middle of the first edge's range lies on the edge and away from its ends, where a
    // neighbour could be picked instead.
    const OdGePoint3d middle = edges.front()->evalPoint(range.lower + range.length() / 2);
    const double whole = std::accumulate(edges.begin(), edges.end(), 0.0,
                                         [](double sum, const WfCurvePtr& edge) { return sum + edge->length(); });
    // A pixel is a thousandth of the length of all edges, so the region has a usable size on the
    // screen whatever the units of the sample.
    lookAt(middle, whole / 1000);
    const WfEntityPicker picker(&view(), middle);
    const WfCurvePtr piece = picker.pickGeometry(nullptr);
    ASSERT_TRUE(piece);
    // pickGeometry gives the one edge, pickPolygon joins all of them to one outline, and pickArea
    // gives nothing for a region.
    EXPECT_NEAR(piece->length(), edges.front()->length(), 1e-6);
    const std::optional<WfPolygon2d> outline = picker.pickPolygon(nullptr);
    ASSERT_TRUE(outline);
    EXPECT_NEAR(outline->length(), whole, 1e-6);
    EXPECT_FALSE(picker.pickArea(nullptr));
}

TEST_F(Picker, TakesTheEdgesThatAnotherProgramHasDrawnOfItsObjects) {
    constexpr uint32_t kPolyline = 6;
    const auto at = [](double x, double y) { return OdGePoint3d(x, y, 0); };
    ProxyEntityData wall;
    wall.originalClass = {"ACME_WALL", "AcmeWall", "Acme", 1, false, true};
    // The wall consists of two lines, 100 long and 12 apart, and a square of 30 by 30 that is
    // stored as five points with the first one repeated.
    wall.graphics = QByteArray(8, '\0') + chunk(kPolyline, 2, at(0, 0), at(100, 0)) +
                    chunk(kPolyline, 2, at(0, 12), at(100, 12)) +
                    chunk(kPolyline, 5, at(100, -10), at(130, -10), at(130, 20), at(100, 20), at(100, -10));
    ProxyEntityData width = wall;
    // Only the class name marks this object as a dimension; its graphics are plain polylines like
    // those of the wall.
    width.originalClass = {"ACME_SIZE2", "AcmeDimension2", "Acme", 1, false, true};
    width.graphics = QByteArray(8, '\0') + chunk(kPolyline, 2, at(0, 60), at(100, 60)) +
                     chunk(kPolyline, 2, at(0, 50), at(0, 62)) + chunk(kPolyline, 2, at(-2, 58), at(2, 62));
    const OdDbObjectId room = sketch.beginBlock("room");
    sketch.add(wall);
    sketch.add(width);
    sketch.endBlock();
    // The scale of 1.5 and the shift by (20, 40) put the lines of the wall at heights 40 and 58,
    // from x 20 to 170. The square becomes 45 by 45, from (170, 25) to (215, 70), and the line of
    // the dimension lies at height 130.
    sketch.add(reference(room, {20, 40}, {1.5, 1.5, 1.5}));

    const auto snapAt = [](double x, double y, OdEd::Options options = 0) {
        return tab().commandContext().snapManager()->snapPoint(view(), {x, y, 0}, options);
    };
    EXPECT_TRUE(isNear(snapAt(22, 57).point, {20, 58, 0}));
    EXPECT_FALSE(snapAt(22, 129).snapped) << "at the dimension";
    // The ends of a dimension are snapped to only when the caller asks for them with this option.
    EXPECT_TRUE(isNear(snapAt(22, 132, OdEd::kGptDimensionEnds).point, {20, 130, 0}));
    EXPECT_NEAR(pickerAt(70, 39).pickGeometry(nullptr)->length(), 150, 1e-9);
    // Near the square, pickPolygon gives the one side of 45, while pickArea puts the sides
    // together to 45 * 45.
    EXPECT_NEAR(pickerAt(216, 50).pickPolygon(nullptr)->length(), 45, 1e-9);
    EXPECT_NEAR(pickerAt(216, 50).pickArea(nullptr)->area(), 45 * 45, 1e-9);
    EXPECT_FALSE(pickerAt(70, 39).pickArea(nullptr));
    double length = 0;
    // The window covers everything, the dimension too. The sum has only the two lines of 150 and
    // the square of 4 * 45 = 180, so the dimension adds no outline.
    for (const WfPolygon2d& outline : pickerAt(0, 0).pickPolygonsInWindow({240, 150, 0}, nullptr))
        length += outline.length();
    EXPECT_NEAR(length, 150 + 150 + 180, 1e-9);
}

TEST_F(Picker, TakesNothingThatLayersHideOfAnotherProgramsObject) {
    constexpr uint32_t kPolyline = 6, kLayer = 16;
    const OdDbObjectId cables = sketch.layer("cables", 2), arrows = sketch.layer("arrows", 1);
    // The graphics of a proxy name a layer by its position in the layer table, not by its id.
    const auto numberOf = [&](OdDbObjectId layer) {
        const auto& layers = sketch.database->tableId(OdDbTableType::Layer).data<SymbolTableData>()->records;
        return uint32_t(std::find(layers.begin(), layers.end(), layer) - layers.begin());
    };
    const auto at = [](double x, double y) { return OdGePoint3d(x, y, 0); };
    const OdDbObjectId zero = sketch.database->header().layerZero;
    ProxyEntityData cable;
    cable.originalClass = {"ACME_CABLE", "AcmeCable", "Acme", 1, false, true};
    // One object draws on two layers: an arrow 20 long on "arrows", and on layer 0 the cable 200
    // long, which runs along the same line. The length that is picked tells which of the two was
    // taken.
    cable.graphics = QByteArray(8, '\0') + chunk(kLayer, numberOf(arrows)) +
                     chunk(kPolyline, 2, at(90, 50), at(110, 50)) + chunk(kLayer, numberOf(zero)) +
                     chunk(kPolyline, 2, at(0, 50), at(200, 50));
    const OdDbObjectId block = sketch.beginBlock("cable");
    sketch.add(cable, 256, zero);
    sketch.endBlock();
    sketch.add(reference(block, {}), 256, cables);
    const auto isArrowFound = [&] {
        const double length = pickerAt(100, 51).pickGeometry(nullptr)->length();
        EXPECT_TRUE(length == 20 || length == 200) << length;
        WfSnapManager& snap = *tab().commandContext().snapManager();
        snap.restart({});
        // The arrow begins at (90, 50), and the cable has no end there. So this point is snapped
        // to only if the arrow counts, and the snap manager and the picker must give the same
        // answer.
        const bool isSnapped = isNear(snap.snapPoint(view(), {91, 51, 0}).point, {90, 50, 0});
        EXPECT_EQ(isSnapped, length == 20);
        return isSnapped;
    };
    // With the end mode alone, no other mode can bring the cursor to a point of the cable nearby.
    setSnapModeBits(modeBit(OdDb::kOsModeEnd));
    EXPECT_TRUE(isArrowFound());
    sketch.database->edit<LayerData>(zero)->off = true;
    EXPECT_TRUE(isArrowFound()) << "what lies on layer 0 shows as the reference does";
    sketch.database->edit<LayerData>(arrows)->off = true;
    EXPECT_FALSE(isArrowFound());
    sketch.database->edit<LayerData>(arrows)->off = false;
    sketch.database->edit<LayerData>(arrows)->frozen = true;
    EXPECT_FALSE(isArrowFound());

    sketch.database->edit<LayerData>(arrows)->frozen = false;
    showSheet();
    // The sheet shows the model at half its size, with (100, 50) at (148, 105), so the arrow of 20
    // measures 10 there.
    EXPECT_NEAR(pickerAt(148, 105).pickGeometry(nullptr)->length(), 10, 1e-9);
    // The layer itself is visible again; now it is frozen in the viewports only. The arrow drops
    // out, and the cable remains with 200 / 2 = 100.
    for (const OdDbObjectId id : sketch.database->getActiveLayoutBTRId().data<BlockRecordData>()->entities) {
        if (id.data<ViewportData>())
            sketch.database->edit<ViewportData>(id)->frozenLayers = {arrows};
    }
    lookAt({148, 105, 0});
    EXPECT_NEAR(pickerAt(148, 105).pickGeometry(nullptr)->length(), 100, 1e-9);
}

TEST_F(Picker, AnUprightEdgeHidesNoOther) {
    sketch.add(line({0, 50}, {200, 50}));
    LineData post;
    // One post stands on the line and one stands alone. Seen from above, each is a single point,
    // although it is 30 high.
    for (const double x : {100, 250}) {
        post.start = {x, 50, 0};
        post.end = {x, 50, 30};
        sketch.add(post);
    }
    WfElevationCheck elevation;
    // The post lies exactly under the cursor but has no length in the plan, so the line of 200
    // wins. Where nothing else lies, the post itself is given, with length 0.
    EXPECT_NEAR(pickerAt(100, 50).pickGeometry(&elevation)->length(), 200, 1e-9);
    EXPECT_NEAR(pickerAt(100, 50).pickPolygon(&elevation)->length(), 200, 1e-9);
    const WfCurvePtr alone = pickerAt(250, 50).pickGeometry(&elevation);
    ASSERT_TRUE(alone);
    EXPECT_EQ(alone->length(), 0);
    EXPECT_EQ(elevation.state, WfElevationCheck::kOneLevel) << "its height is none of the plan's";
}

TEST_F(Picker, OfLinesThroughTheClickedPixelTheOnesThatEndThereComeLast) {
    sketch.add(line({0, 50}, {200, 50}));
    // The polyline turns at (60, 20), with 60 before the corner and 20 after it. The next line
    // only begins there.
    sketch.add(polyline({{0, 20}, {60, 20}, {60, 0}}));
    sketch.add(line({60, 20}, {90, 40}));
    // Slanted lines that begin on the long line. They are added later and so lie above it, yet at
    // their first point the long line, which passes through, is the one that is meant.
    for (double x = 20; x < 200; x += 15.3)
        sketch.add(line({x, 50}, {x + 12, 62}));
    // Moves the view by parts of a pixel, so that the ends fall on different places within their
    // pixels. The choice must not flip with such rounding.
    for (const double shift : {0.0, 0.3, 0.5, 0.8}) {
        lookAt({100 + shift, 50 - shift, 0});
        for (double x = 20; x < 200; x += 15.3)
            EXPECT_NEAR(pickerAt(x, 50).pickGeometry(nullptr)->length(), 200, 1e-9) << x << " " << shift;
        EXPECT_NEAR(pickerAt(60, 20).pickPolygon(nullptr)->length(), 80, 1e-9) << "it goes on around a corner";
    }
    // Away from its end a slanted line is found as usual: (25, 55) lies on the one from (20, 50)
    // to (32, 62).
    EXPECT_NEAR(pickerAt(25, 55).pickGeometry(nullptr)->length(), std::hypot(12, 12), 1e-9);
}

TEST_F(Picker, TakesADimensionOnlyWhereNoOtherLineLies) {
    sketch.add(line({60, 40}, {120, 40}));
    RotatedDimensionData width;
    width.block = sketch.beginBlock("*D1");
    // Twelve equal lines, again more than the ten records of a plain pick, so the line below must
    // not be lost among them. They are also nearer to the cursor at height 42, 1 away against 2.
    for (int copy = 0; copy < 12; ++copy)
        sketch.add(line({20, 41}, {180, 41}), 0);
    sketch.endBlock();
    sketch.add(width);
    EXPECT_NEAR(pickerAt(90, 42).pickGeometry(nullptr)->length(), 60, 1e-9);
    EXPECT_NEAR(pickerAt(90, 42).pickPolygon(nullptr)->length(), 60, 1e-9);
    EXPECT_NEAR(pickerAt(150, 42).pickGeometry(nullptr)->length(), 160, 1e-9);
    // The hatch encloses both cursors, and the way around it would be 520. The line and the
    // dimension still come first.
    sketch.add(solidHatch({rectangle(10, 10, 180, 80)}));
    EXPECT_NEAR(pickerAt(90, 42).pickPolygon(nullptr)->length(), 60, 1e-9);
    EXPECT_NEAR(pickerAt(150, 42).pickPolygon(nullptr)->length(), 160, 1e-9) << "not the way around the hatch";
    sketch.add(solidHatch({rectangle(120, 41, 50, 0.5)}));
    WfEntityPicker picker = pickerAt(150, 42);
    // The bar is a hatch of 50 by 0.5. With takesBars set it counts as a line and is measured by
    // its length of 50, not by the 101 around it.
    picker.takesBars = true;
    EXPECT_NEAR(picker.pickPolygon(nullptr)->length(), 50, 1e-9) << "a bar is as good as a line";
}

TEST_F(Picker, AnAreaIsTheOutlineBeforeTheWallsOfAnotherProgramThatRunAlongIt) {
    ProxyEntityData wall;
    wall.originalClass = {"ACME_WALL", "AcmeWall", "Acme", 1, false, true};
    // A wall of 160 by 6 whose lower side lies on the lower side of the large outline. Its area of
    // 960 differs from the 12800 of the large and the 1600 of the small outline.
    wall.graphics =
        QByteArray(8, '\0') + chunk(uint32_t(6), 5, OdGePoint3d(20, 10, 0), OdGePoint3d(180, 10, 0),
                                    OdGePoint3d(180, 16, 0), OdGePoint3d(20, 16, 0), OdGePoint3d(20, 10, 0));
    sketch.add(polyline(rectangle(20, 10, 160, 80), {}, true));
    sketch.add(polyline(rectangle(90, 19, 40, 40), {}, true));
    sketch.add(wall);
    const auto areaAt = [](double x, double y, const WfEntityPicker::OutlineCheck& isTaken = {}) {
        const std::optional<WfPolygon2d> area = pickerAt(x, y).pickArea(nullptr, isTaken);
        return area ? std::round(area->area()) : 0;
    };
    EXPECT_EQ(areaAt(60, 11), 12800);
    // An outline for which the check answers true counts as taken already and is passed over, so
    // the wall comes next.
    EXPECT_EQ(areaAt(60, 11, [](const WfPolygon2d& outline) { return outline.area() > 10000; }), 960);
    // The cursor is inside the wall and 4 below the small outline. Being near that outline does
    // not give it precedence over the wall.
    EXPECT_EQ(areaAt(110, 15), 960) << "beside another outline";
}

TEST_F(Picker, BringsWhatAViewportShowsOntoThePaper) {
    sketch.add(circle({100, 50}, 40));
    sketch.add(arc({200, 50}, 30, 0, OdPI));
    showSheet();
    // On the sheet the circle has half its radius, 20, around (148, 105). The cursor is 1 outside
    // it, and the length is 40 pi in the units of the paper.
    const WfCurvePtr round = pickerAt(169, 105).pickGeometry(nullptr);
    ASSERT_TRUE(round);
    EXPECT_NEAR(round->length(), 40 * OdPI, 1e-9);
    EXPECT_TRUE(isNear(dynamic_cast<OdGeCircArc3d&>(*round).center(), {148, 105, 0}));
    // The window takes the circle and the arc, which is open and has a radius of 15 on the paper,
    // so half a turn measures 15 pi.
    const std::vector<WfPolygon2d> outlines = pickerAt(110, 150).pickPolygonsInWindow({230, 70, 0}, nullptr);
    ASSERT_EQ(outlines.size(), 2u);
    EXPECT_NEAR(outlines[0].area(), 400 * OdPI, 1e-9);
    EXPECT_NEAR(outlines[1].length(), 15 * OdPI, 1e-9);

    const OdDbObjectId onPaper = sketch.add(line({175, 90}, {175, 120}));
    // The new line is 6 away from the cursor and the circle only 1, but what lies on the paper
    // comes before what a viewport shows.
    EXPECT_EQ(pickerAt(169, 105).pick().at(0).entityId(), onPaper);
    const std::optional<WfPolygon2d> area = pickerAt(169, 105).pickArea(nullptr);
    ASSERT_TRUE(area) << "a line on the paper is in the way of no area";
    EXPECT_NEAR(area->area(), 400 * OdPI, 1e-9);
}

TEST_F(Picker, AWindowOnASheetTakesWhatThePaperAndEachViewportShowOnce) {
    const OdDbObjectId wall = sketch.add(line({80, 50}, {120, 50}));
    sketch.add(line({5000, 50}, {5040, 50}));
    showSheet();
    // A second viewport in the same place, 60 high on the paper for 120 in the model, so again at
    // half size. The wall is now shown twice and must still be reported once.
    sketch.add(viewport({148, 105}, {100, 60}, {100, 50}, 120));
    const OdDbObjectId tag = sketch.add(text("W1", {150, 120}, 5));
    view().updateLayoutTabs();
    lookAt({148, 105, 0});

    WfEntityPicker picker = pickerAt(20, 180);
    WfPickRecords found = picker.pickWindow({290, 20, 0});
    const auto count = [&](OdDbObjectId entity) {
        return std::count_if(found.begin(), found.end(), [&](auto& record) { return record.entityId() == entity; });
    };
    EXPECT_EQ(count(tag), 1);
    EXPECT_EQ(count(wall), 1);
    placeAsSeenIn(gsView(), *view().getGsDevice(), found);
    const auto seen = std::find_if(found.begin(), found.end(), [&](auto& record) { return record.entityId() == wall; });
    // Half size around (148, 105) takes x 80, which is 20 left of the middle of the view, to 148 -
    // 10 = 138.
    EXPECT_TRUE(isNear(*seen->transform * OdGePoint3d(80, 50, 0), {138, 105, 0}));
}

TEST_F(Picker, LightsUpTextsAndKeepsThePickedOnesLit) {
    // "%%c" is the code for the diameter sign. The picked string must hold what is shown and not
    // the code.
    sketch.add(text("Hall %%c5", {20, 50}, 20));
    sketch.add(line({0, 55}, {200, 55}));
    const QImage plain = screen();
    const auto tracker = odCreate<WfPickTextTracker>(view());
    // The order matters: the first round leaves the text lit after the cursor has gone, and the
    // second has to put that light out again.
    for (const bool picked : {true, false}) {
        tracker->setValue({40, 55, 0});
        EXPECT_TRUE(tracker->pickedString().startsWith("Hall ") && !tracker->pickedString().contains(u'%'));
        EXPECT_NE(screen(), plain);
        tracker->setPickedHighlighted(picked);
        EXPECT_EQ(screen() != plain, picked);
        // Here only the line is under the cursor. It is no text, so the record is empty, while the
        // light of the text picked before stays as it was set.
        tracker->setValue({195, 55, 0});
        EXPECT_FALSE(tracker->pickedTextRecord().entity);
        EXPECT_EQ(screen() != plain, picked);
    }
}

TEST_F(Picker, MeasuresTheRoomsAndWallsOfTheGeneratedPlan) {
    const QTemporaryDir folder;
    if (!writePlan(folder.filePath("plan.dxf")))
        GTEST_SKIP() << "no plan generator";
    QFile file(folder.filePath("plan.json"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QJsonObject truth = QJsonDocument::fromJson(file.readAll()).object();
    const OdDbDatabasePtr database = getHostServices()->readFile(folder.filePath("plan.dxf"));
    database->setCurrentLayout(database->layouts().front());
    show(database, folder.filePath("plan.dxf"));
    const auto pointOf = [](const QJsonValue& pair) { return OdGePoint3d(pair[0].toDouble(), pair[1].toDouble(), 0); };
    // Leaves the named layers as the only ones seen. Both ways of hiding are set together, so that
    // a layer hidden in an earlier step comes back completely.
    const auto showOnly = [&](const QStringList& names) {
        for (const OdDbObjectId layer : database->symbols(OdDbTableType::Layer)) {
            const auto edit = database->edit<LayerData>(layer);
            edit->off = edit->frozen = !names.contains(edit->name);
        }
    };

    showOnly({"面积线"});
    // Without rooms the loop below would run through and check nothing.
    ASSERT_FALSE(truth["rooms"].toArray().isEmpty());
    for (const QJsonValue& room : truth["rooms"].toArray()) {
        const OdGePoint3d corner = pointOf(room["boundary"][0]);
        lookAt(corner, 5);
        const std::optional<WfPolygon2d> area = WfEntityPicker(&view(), corner).pickArea(nullptr);
        ASSERT_TRUE(area);
        // The drawing is in millimetres and the expected values in metres, hence 1e6 for areas and
        // 1e3 for lengths. The tolerance is slightly more than half a hundredth.
        EXPECT_NEAR(area->area() / 1e6, room["area_m2"].toDouble(), 0.0051);
        EXPECT_NEAR(area->length() / 1e3, room["perimeter_m"].toDouble(), 0.0051);
    }

    // Walls are measured between the crossings of their axes.
    ASSERT_FALSE(truth["walls"].toArray().isEmpty());
    for (const QJsonValue& wall : truth["walls"].toArray()) {
        showOnly({"轴线"});
        OdGePoint3dArray ends;
        for (const char* end : {"start", "end"}) {
            lookAt(pointOf(wall[end]), 20);
            // At 20 units to the pixel this is 3 pixels to the right and 2 down from the crossing.
            // The exact point must therefore come from the snap.
            const OdGePoint3d cursor = pointOf(wall[end]) + OdGeVector3d(60, -40, 0);
            ends.push_back(tab().commandContext().snapManager()->snapPoint(view(), cursor).point);
        }
        double length = ends[0].distanceTo(ends[1]);
        // For a curved wall the distance between its ends is only the chord. The radius comes from
        // the outer face, which is picked half a thickness outside the axis, in the direction of
        // 0.5 radians from the centre.
        if (const double radius = wall["radius"].toDouble(); radius > 0) {
            showOnly({"WALL"});
            const double half = wall["thickness"].toDouble() / 2;
            const OdGePoint3d outside =
                pointOf(wall["centre"]) + OdGeVector3d(std::cos(0.5), std::sin(0.5), 0) * (radius + half);
            lookAt(outside, 5);
            const WfCurvePtr face = WfEntityPicker(&view(), outside).pickGeometry(nullptr);
            const auto* bow = dynamic_cast<const OdGeCircArc3d*>(face.get());
            ASSERT_TRUE(bow);
            // The radius of the axis is that of the face less half the thickness, and the arc is 2
            // * r * asin(chord / 2 / r). With r 5000 and a chord of 5000 that is 10000 *
            // asin(0.5), about 5236. The formula holds for arcs up to a half circle.
            length = 2 * (bow->radius() - half) * std::asin(length / 2 / (bow->radius() - half));
        }
        EXPECT_NEAR(length, wall["length"].toDouble(), 0.0051) << wall["name"].toString().toStdString();
    }
}

} // namespace
