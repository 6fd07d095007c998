/*
 * Checks what is read out of drawing entities: the unit, the texts, symbols, arcs, arrowheads and
 * lines, and in the last two tests whole tables. A test draws into a sketch, and set() collects
 * its model space into records and wraps them in an entity set, with a matrix that leads into the
 * plane of reading. Since set() takes the drawing as it is at that moment, it has to be called
 * after the last entity is added. The whole-table tests call it for its effect on records alone.
 */
#include "core/drawing/drawing_helpers.h"
#include "core/tables/extraction.h"
#include "core/tables/recognition/entity_set.h"
#include "core/tables/recognition/sheet_unit.h"
#include "tests/support/sketch.h"
#include "tests/tables/plain_data.h"

#include <gtest/gtest.h>

namespace {

class TableEntities : public testing::Test {
protected:
    // Replaces records at each call, so a test that redraws its sketch has to call this again
    // before it uses them. Without an argument the matrix is the identity, and places stay those
    // of the world.
    WfTableEntitySet set(const OdGeMatrix3d& toPlane = {}) {
        const QList<WfPickRecord> found = collectModelSpaceEntities(*sketch.database);
        records = {found.begin(), found.end()};
        return {records, toPlane};
    }

    static TextData turned(TextData text, double angle) {
        text.rotation = angle;
        return text;
    }

    /// As older programs store it.
    void addOld(const PolylineData& polyline) {
        // Here the vertices are database objects of their own and the polyline holds their ids, so
        // they are added first. Closure, points, bulges and widths are carried over and nothing
        // else of the new polyline.
        Polyline2dData old;
        old.flags = polyline.closed ? VertexOwnerData::Closed : 0;
        for (size_t i = 0; i < polyline.points.size(); ++i) {
            Vertex2dData vertex;
            vertex.position = OdGePoint3d(polyline.points[i]);
            vertex.bulge = polyline.bulgeAt(i);
            vertex.startWidth = polyline.widthsAt(i).start;
            vertex.endWidth = polyline.widthsAt(i).end;
            old.vertices.push_back(sketch.database->addObject(std::move(vertex), {}));
        }
        sketch.add(std::move(old));
    }

    Sketch sketch;
    WfPickRecords records;
};

// The unit is the factor that turns drawing units into millimetres: letters of 2.5 / 25.4 give
// 25.4, since the product is again 2.5, and letters of 0.0025 give 1000. Heights from 1.5 up to
// 350 count as millimetres already.
TEST_F(TableEntities, TheLettersTellTheUnit) {
    const std::pair<double, double> cases[] = {{1.5, 1},
                                               {1.8, 1},
                                               {2.5, 1},
                                               {7, 1},
                                               {350, 1},
                                               {0.25, 10},
                                               {0.5, 10},
                                               {1.8 / 25.4, 25.4},
                                               {2.5 / 25.4, 25.4},
                                               {0.0018, 1000},
                                               {0.0025, 1000},
                                               {0.005, 1000},
                                               {2.5 / 304.8, 304.8}};
    for (const auto& [height, unit] : cases) {
        Sketch drawing;
        // Two texts have the height in question and one is ten times as tall. The usual size must
        // decide: the tallest letters, or an average of 4 * height, would mislead for small units.
        for (const double size : {height, height, 10 * height})
            drawing.add(text("a", {0, 0}, size));
        const QList<WfPickRecord> found = collectModelSpaceEntities(*drawing.database);
        // An exact comparison, so the result has to be the very constant and not a quotient close
        // to it.
        EXPECT_EQ(sheetUnitOf({found.begin(), found.end()}), unit) << height;
    }
}

// The matrix turns the plan back by the 30 degrees at which one text is written. That text then
// lies level and its box shrinks from over 6 to about its letter height, while the level one comes
// out at 330, as angles are in degrees and do not go below zero.
TEST_F(TableEntities, TextsAreMeasuredInThePlaneThatTheyAreReadIn) {
    const double angle = OdPI / 6;
    sketch.add(text("level", {10, 20}, 3));
    sketch.add(turned(text("turned", {0, 0}, 3), angle));
    const WfTableTexts inWorld = set().collectTexts({});
    const WfTableTexts inUser = set(OdGeMatrix3d::rotation(-angle, OdGeVector3d::kZAxis)).collectTexts({});
    ASSERT_EQ(inWorld.size(), 2u);
    ASSERT_EQ(inUser.size(), 2u);
    const auto find = [](const WfTableTexts& texts, const char* text) {
        // The text asked for has to be in the list, because the result of the search is
        // dereferenced at once.
        return *std::find_if(texts.begin(), texts.end(), [text](const auto& item) { return item.text == text; });
    };
    EXPECT_GT(heightOf(find(inWorld, "turned").rect), 6);
    EXPECT_LT(heightOf(find(inUser, "turned").rect), 4.5);
    EXPECT_NEAR(find(inUser, "turned").angle, 0, 1e-6);
    EXPECT_NEAR(find(inUser, "turned").height, 3, 1e-9);
    EXPECT_NEAR(find(inUser, "level").angle, 330, 1e-6);
}

TEST_F(TableEntities, LettersAreAsTallAsTheyAreDrawn) {
    MTextData paragraph;
    // The height code inside the paragraph overrides textHeight, and the matrix then scales it: 3
    // * 10 = 30. Going by textHeight would give 200.
    paragraph.text = "{\\H3;ab}";
    paragraph.textHeight = 20;
    sketch.add(paragraph);
    const WfTableTexts texts = set(OdGeMatrix3d::scaling(10)).collectTexts({});
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_NEAR(texts[0].height, 30, 1e-6);
}

TEST_F(TableEntities, OnlyTextsThatShowCountAndRepetitionsCountOnce) {
    const OdDbObjectId block = sketch.beginBlock("TAGS");
    AttributeDefinitionData definition;
    // Assigns the text part of the definition alone, so that its tag and flags can be set
    // separately.
    static_cast<TextData&>(definition) = text("fixed value", {0, 0}, 2);
    definition.tag = "TAG";
    definition.flags = TaggedTextData::Constant;
    sketch.add(definition);
    definition.flags = 0;
    sketch.add(definition);
    sketch.endBlock();
    // A block reference shows the text of a constant definition itself, whereas a variable one
    // shows through an attribute of the reference, and this reference has none.
    sketch.add(reference(block, {0, 0}));
    sketch.add(text(" ", {0, 0}, 2));
    sketch.add(text("twice", {50, 0}, 2));
    sketch.add(text("twice", {50, 0}, 2));
    QStringList texts;
    for (const WfTableText& found : set().collectTexts({}))
        texts << found.text;
    // The blank text is dropped, the equal pair counts once, and what is left keeps the order of
    // drawing.
    EXPECT_EQ(texts, (QStringList{"fixed value", "twice"}));
}

/// As when somebody writes over an old text.
TEST_F(TableEntities, ATextOnAnEqualOneIsItsRepetitionInAnySize) {
    // The width goes in as a formatting code, so that letters can be made narrower or wider
    // without a change of height.
    const auto written = [](const QString& string, const OdGePoint2d& at, double height, double width = 1) {
        MTextData paragraph;
        paragraph.text = QString("{\\W%1;%2}").arg(width).arg(string);
        paragraph.location = OdGePoint3d(at);
        paragraph.attachment = 5;
        paragraph.textHeight = height;
        return paragraph;
    };
    // The last member is the number of texts that should remain. Equal strings on one spot merge
    // at heights of 4 and 5, but not at 30 and 3, and neither does a neighbour 2 to the side or 6
    // above.
    const struct {
        const char* what;
        MTextData one, other;
        int texts;
    } cases[] = {{"taller", written("1", {0, 0}, 4), written("1", {0, 0}, 5), 1},
                 {"narrower", written("pump", {0, 0}, 4), written("pump", {0, 0}, 4, 0.7), 1},
                 {"smaller and wider", written("1", {0, 0}, 5), written("1", {0, 0}, 4, 1.2), 1},
                 {"another text", written("1", {0, 0}, 4), written("7", {0, 0}, 5), 2},
                 {"the next digit", written("1", {0, 0}, 4), written("1", {2, 0}, 4), 2},
                 {"the next row", written("1", {0, 0}, 4), written("1", {0, 6}, 5), 2},
                 {"in a zone of the sheet", written("A", {0, 0}, 30), written("A", {0, 0}, 3), 2}};
    for (const auto& [what, one, other, texts] : cases) {
        // Both orders of drawing are tried, as the count must not depend on which text came first.
        for (const bool turned : {false, true}) {
            Sketch sheet;
            sheet.add(turned ? other : one);
            sheet.add(turned ? one : other);
            const QList<WfPickRecord> found = collectModelSpaceEntities(*sheet.database);
            const WfPickRecords picked(found.begin(), found.end());
            EXPECT_EQ(int(WfTableEntitySet(picked, {}).collectTexts({}).size()), texts) << what;
        }
    }
}

// A mark is a cross with four dots around it. Three of them sit in a block that is itself inserted
// at x = 100, so places have to pass through two references.
TEST_F(TableEntities, EachDrawnMarkIsAStarInEveryRun) {
    const OdDbObjectId mark = sketch.beginBlock("MARK");
    sketch.add(line({-2, -2}, {2, 2}));
    sketch.add(line({-2, 2}, {2, -2}));
    // A bulge of 1 is a half circle, so two points that are 0.4 apart make a closed dot with a
    // radius of 0.2.
    for (const OdGePoint2d& dot : {OdGePoint2d(2, 0), OdGePoint2d(0, 2), OdGePoint2d(-2, 0), OdGePoint2d(0, -2)})
        sketch.add(polyline({dot - OdGeVector2d(0.2, 0), dot + OdGeVector2d(0.2, 0)}, {1, 1}, true));
    // Beginning this block redirects what is added from the first block to this one; the single
    // endBlock() below leads back to model space.
    const OdDbObjectId sheet = sketch.beginBlock("SHEET");
    for (const double x : {10.0, 20.0, 30.0})
        sketch.add(reference(mark, {x, 5}));
    sketch.add(line({0, 0}, {1, 0}));
    sketch.endBlock();
    sketch.add(reference(sheet, {100, 0}));

    // The second run has to find the same as the first, so collecting must leave the drawing
    // unchanged. The matrix takes back the shift by 100, which puts the first star at (10, 5).
    for (int run = 0; run < 2; ++run) {
        WfTableEntitySet entities = set(OdGeMatrix3d::translation({-100, 0, 0}));
        const WfTableTexts stars = entities.collectSymbolTexts();
        ASSERT_EQ(stars.size(), 3u);
        EXPECT_TRUE(pointsNear(stars[0].rect.center(), {10, 5}, 1e-9));
        // The marks bring six strokes and the sheet one line. After the symbols have been
        // collected, just that one line may come back.
        EXPECT_EQ(entities.collectLines().size(), 1u);
    }
}

// The block is inserted at (100, 0) at twice its size, so a local x becomes 100 + 2 * x and
// lengths double. The expected places below follow from that.
TEST_F(TableEntities, ArrowheadsAndCirclesLieWhereTheirBlockShowsThem) {
    const OdDbObjectId block = sketch.beginBlock("SYMBOLS");
    PolylineData tapered = polyline({{0, 0}, {5, 0}, {10, 0}});
    // The width falls to zero at the middle point and grows again. The two tapers count as one
    // arrowhead, which ends at local x = 10 and so at 120.
    tapered.widths = {{2, 0}, {0, 2}, {0, 0}};
    sketch.add(tapered);
    SolidData head;
    // The last two corners coincide, which makes the solid a triangle with its tip at x = 24. Its
    // arrowhead starts at the base, at 100 + 2 * 20 = 140.
    head.corners = {OdGePoint2d(20, -1), OdGePoint2d(20, 1), OdGePoint2d(24, 0), OdGePoint2d(24, 0)};
    sketch.add(head);
    HatchData disc = solidHatch({});
    HatchEdgeData ring;
    ring.type = HatchEdgeData::CircularArc;
    ring.center = {50, 0};
    ring.radius = 3;
    ring.endAngle = 2 * OdPI;
    disc.loops.resize(1);
    disc.loops[0].edges = {ring};
    sketch.add(disc);
    sketch.add(circle({50, 0}, 2)); // in the disc, which is the larger one
    // Two half circles of opposite bulge over the same chord close to one circle around (62, 0)
    // with a radius of 2. The flatter arc after them has no partner and stays an arc.
    sketch.add(polyline({{60, 0}, {64, 0}}, {1, 0}));
    sketch.add(polyline({{60, 0}, {64, 0}}, {-1, 0}));
    sketch.add(polyline({{70, 0}, {74, 0}}, {0.5, 0}));
    sketch.endBlock();
    sketch.add(reference(block, {100, 0}, {2, 2, 2}));

    const WfTableEntitySet entities = set();
    WfTableLines arrowheads;
    EXPECT_TRUE(entities.collectAllLines({}, arrowheads).empty());
    ASSERT_EQ(arrowheads.size(), 2u);
    EXPECT_TRUE(pointsNear(arrowheads[0].p2, {120, 0}, 1e-9));
    EXPECT_TRUE(pointsNear(arrowheads[1].p1, {140, 0}, 1e-9));

    const std::vector<WfTableArc> arcs = entities.collectArcs();
    ASSERT_EQ(arcs.size(), 3u);
    EXPECT_TRUE(arcs[0].isCircle && arcs[1].isCircle && !arcs[2].isCircle);
    // For a circle, start holds the centre and bulgeOrRadius the radius. The disc at x = 50 with a
    // radius of 3 arrives at 200 with 6; the smaller circle inside it adds no entry.
    EXPECT_TRUE(pointsNear(arcs[0].start, {200, 0}, 1e-9));
    EXPECT_NEAR(arcs[0].bulgeOrRadius, 6, 1e-9);
    EXPECT_TRUE(pointsNear(arcs[1].start, {224, 0}, 1e-9));
    EXPECT_NEAR(arcs[1].bulgeOrRadius, 4, 1e-9);
}

// Draws the same shapes first as new and then as old polylines and expects equal counts. The dot
// is two half circles that close, and the slot is a rectangle with bulges on two opposite sides.
TEST_F(TableEntities, OldPolylinesDrawWhatNewOnesDo) {
    PolylineData arrow = polyline({{0, 0}, {5, 0}, {10, 0}});
    arrow.widths = {{2, 0}, {0, 2}, {0, 0}};
    const PolylineData dot = polyline({{20, 0}, {24, 0}}, {1, 1}, true);
    const PolylineData slot = polyline(rectangle(30, 0, 10, 4), {0, 1, 0, 1}, true);
    for (const bool areOld : {false, true}) {
        // Starts from an empty drawing, or the old shapes would be counted on top of the new ones.
        sketch = Sketch();
        // Both branches below have to be void, so the id that add() returns is cast away.
        for (const PolylineData& shape : {arrow, dot, slot})
            areOld ? addOld(shape) : void(sketch.add(shape));
        const WfTableEntitySet entities = set();
        WfTableLines arrowheads;
        EXPECT_EQ(entities.collectAllLines({}, arrowheads).size(), 2u) << "the sides of the slot";
        EXPECT_EQ(arrowheads.size(), 1u);
        EXPECT_EQ(entities.collectArcs().size(), 1u);
    }
}

TEST_F(TableEntities, ASheetIsReadHoweverItsBorderIsDrawn) {
    const PolylineData plain = polyline(rectangle(25, 5, 390, 287), {}, true);
    // The three borders have the same outline. One has an extra vertex in the middle of its right
    // side, at (415, 100), and one starts and ends in the middle of its left side, so that this
    // side comes in two pieces.
    PolylineData withVertex = plain, fromMiddle = plain;
    withVertex.points.insert(withVertex.points.begin() + 2, {415, 100});
    fromMiddle.points.insert(fromMiddle.points.begin(), {25, 100});
    for (const PolylineData& border : {plain, withVertex, fromMiddle}) {
        for (const bool isOld : {false, true}) {
            SCOPED_TRACE(testing::Message() << border.points.size() << isOld);
            sketch = Sketch();
            sketch.add(polyline(rectangle(0, 0, 420, 297), {}, true));
            isOld ? addOld(border) : void(sketch.add(border));
            // Neither the title block nor the table has lines of its own on the border. Labels are taller than rows.
            const char* const rows[][2] = {{"配线图", "a"}, {"复核", "b"}, {"图纸编号", "c"}}; // not translated
            // The title block grows upwards from the lower border at y = 5 in steps of 5, while
            // the table goes down from the upper border at y = 292 in steps of 10. Letters of 5.4
            // are therefore taller than the rows of the title block.
            for (int i = 0; i < 3; ++i) {
                sketch.add(line({315, 10.0 + 5 * i}, {415, 10.0 + 5 * i}));
                sketch.add(text(rows[i][0], {320, 4.8 + 5 * i}, 5.4));
                sketch.add(text(rows[i][1], {380, 4.8 + 5 * i}, 5.4));
                sketch.add(line({100, 282.0 - 10 * i}, {160, 282.0 - 10 * i}));
                sketch.add(text(QString::number(i), {105, 285.0 - 10 * i}, 4));
            }
            // The third upright of the title block would be at x = 415, which is the side of the
            // border.
            for (const double x : {315, 370})
                sketch.add(line({x, 5}, {x, 20}));
            for (const double x : {100, 130, 160})
                sketch.add(line({x, 262}, {x, 292}));
            set();
            const std::vector<WfTableFrame> frames =
                extractTableFrames(records, *sketch.database, vardellOrmTableOptions());
            ASSERT_EQ(frames.size(), 1u);
            // The name of the title block is the text of its lowest left cell.
            EXPECT_EQ(frames[0].cornerTable.name, rows[0][0]);
            ASSERT_EQ(frames[0].tables.size(), 1u);
            for (int i = 0; i < 3; ++i) {
                // Rows are counted from the top but were drawn from the bottom, hence 2 - i: the
                // first label is in row 2.
                EXPECT_EQ(tableCellText(frames[0].cornerTable.cells, 2 - i, 0), rows[i][0]);
                EXPECT_EQ(tableCellText(frames[0].cornerTable.cells, 2 - i, 1), rows[i][1]);
                EXPECT_EQ(tableCellText(frames[0].tables[0].cells, i, 0), QString::number(i));
            }
        }
    }
}

// A table of 3 by 3 cells, each 20 wide and 10 high, is turned by 0.5 radians, and the user's axes
// are turned with it. It can be read if the axes come from the header and not from the world.
TEST_F(TableEntities, ATableOfATurnedPlanIsReadAlongTheUsersAxes) {
    const OdGeMatrix3d turn = OdGeMatrix3d::rotation(0.5, OdGeVector3d::kZAxis);
    for (const double place : {0.0, 10.0, 20.0, 30.0}) {
        sketch.add(line({0, place}, {60, place}));
        sketch.add(line({2 * place, 0}, {2 * place, 30}));
    }
    for (int cell = 0; cell < 9; ++cell)
        sketch.add(text(QString::number(cell), {8.0 + cell % 3 * 20, 23.0 - cell / 3 * 10}, 4));
    // Turns what has been drawn so far. The box below is added afterwards and so stays level: the
    // "4" from (28, 13) lands at about (18.3, 24.8), inside it.
    for (const OdDbObjectId id : sketch.database->getModelSpaceId().data<BlockRecordData>()->entities)
        id.open<OdDbEntity>()->transformBy(turn);
    // Along the axes of the world there is a box around one of the texts.
    for (const LineData& side :
         {line({12, 22}, {26, 22}), line({12, 34}, {26, 34}), line({12, 22}, {12, 34}), line({26, 22}, {26, 34})})
        sketch.add(side);
    {
        // The scope ends the edit before the drawing is read again.
        const OdDbEdit<HeaderData> header = sketch.database->editHeader();
        header->model.ucsxdir = turn.getCsXAxis();
        header->model.ucsydir = turn.getCsYAxis();
    }
    set();
    // The window is the table with a margin of 1, given as four turned corners, because two
    // corners could not tell its angle.
    const std::optional<WfTableData> table =
        extractTable({records,
                      {turn * OdGePoint3d(-1, -1, 0), turn * OdGePoint3d(61, -1, 0), turn * OdGePoint3d(61, 31, 0),
                       turn * OdGePoint3d(-1, 31, 0)}},
                     *sketch.database);
    ASSERT_TRUE(table);
    EXPECT_EQ(tableCellText(table->cells, 0, 0), "0");
    EXPECT_EQ(tableCellText(table->cells, 2, 2), "8");
}

} // namespace
