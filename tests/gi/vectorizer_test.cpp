/*
 * Draws small drawings through OdGiVectorizer and checks what reaches the sink at its end. A test
 * fills in data, adds it to the fixture's database and calls recorded, which draws one entity or
 * the whole model space into a new Recorder; expectExtents sends an entity through the extents
 * calculator instead. Some tests call extentsOf or areaOf on data that was never added. As add
 * takes a copy, changing the local data affects only what is added later, whereas database->edit
 * changes what the next drawing shows. Free functions build the bytes of metafiles and compound
 * files for embedded objects.
 */
#include "kit/db/accessors/entity.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/geometry/edges.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/graphics_services.h"
#include "kit/db/xdata.h"
#include "kit/ge/polygon.h"
#include "kit/gi/fast_ext_calc.h"
#include "kit/gi/vectorizer.h"
#include "tests/gi/drawing_fixture.h"
#include "tests/support/paths.h"
#include "tests/support/proxy_graphics.h"

#include <QBuffer>
#include <QTemporaryDir>
#include <QtEndian>
#include <QtMath>

namespace {

/// Notes what it is given, in the world.
struct Recorder : OdGiPrimitiveSink {
    struct Line {
        OdGePoint3dArray points;
        OdGiAppearance look;
        int64_t marker;
        // Tells whether the style came with a positive line type scale, whatever dashes the line
        // type has.
        bool isDashed;
    };
    std::vector<Line> lines;
    QStringList texts;
    std::vector<OdGiAppearance> textLooks;
    std::vector<OdGeExtents2d> textBoxes;
    std::vector<OdGiRings> areas;
    std::vector<OdGiAppearance> areaLooks;
    std::vector<QImage> images;

    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override {
        // The style is resolved here, while the traversal still stands at this entity. Later it
        // would have moved on to other layers, blocks and transforms.
        Line& line = lines.emplace_back(Line{{}, at.resolve(style), at.marker, style.linetypeScale > 0});
        for (const OdGePoint3d& point : points)
            line.points.push_back(at.toWorld * point);
    }
    void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) override {
        texts << run.text;
        textLooks.push_back(at.resolve(style));
        OdGeExtents2d& box = textBoxes.emplace_back();
        // Two opposite corners of the run are enough as long as its axes are parallel to those of
        // the world. The tests that use these boxes only turn texts by right angles.
        for (const OdGePoint2d& corner : {run.low, run.high})
            box.addPoint((at.toWorld * (run.origin + run.xAxis * corner.x + run.yAxis * corner.y)).convert2d());
    }
    void fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) override {
        areaLooks.push_back(at.resolve(style));
        OdGiRings& rings = areas.emplace_back();
        // Each loop becomes one ring, with curves flattened into points. The rings of one call
        // stay together in one area, so that islands remain holes.
        for (const OdGiPath& loop : loops) {
            for (const OdGePoint3d& point : loop.flattened())
                rings.points.push_back((at.toWorld * point).convert2d());
            rings.endRing();
        }
    }
    void picture(const OdGiTraversal&, const OdGiPicture& picture, const OdGiStyle&) override {
        images.push_back(picture.image);
    }
    // True if at least one recorded area contains the point. Holes count only within their own
    // area, so a second area can cover the hole of a first.
    bool covers(double x, double y) const {
        return std::any_of(areas.begin(), areas.end(), [&](const OdGiRings& area) { return area.contains({x, y}); });
    }
};

class Vectorizer : public DrawingFixture {
protected:
    // With no entity given, it draws model space in its drawing order. Each call starts with an
    // empty recorder, so results of earlier calls don't mix in.
    Recorder recorded(OdDbObjectId entity = {}) {
        Recorder recorder;
        OdGiVectorizer vectorizer(recorder);
        entity.isNull() ? vectorizer.drawBlock(database->getModelSpaceId()) : vectorizer.draw(entity);
        return recorder;
    }

    // Compares x and y only. The distances of both corners are added up, so together they may be
    // off by less than 1e-5.
    static void expectExtents(OdDbObjectId entity, const OdGePoint2d& low, const OdGePoint2d& high) {
        OdGiFastExtCalc calculator;
        calculator.draw(entity);
        const OdGeExtents2d box = calculator.extents().convert2d();
        EXPECT_LT(box.minPoint().distanceTo(low) + box.maxPoint().distanceTo(high), 1e-5)
            << box.minPoint().x << ',' << box.minPoint().y << " to " << box.maxPoint().x << ',' << box.maxPoint().y;
    }
};

// Builds one record: its size, its function and its parameters as 16-bit numbers, then the rest.
// The size counts 16-bit words and includes itself, so two parameters give (6 + 4) / 2 = 5. The
// rest must have an even length, or the size would be too small. The parameters are written in the
// order given, which for this format is mostly last argument first, y before x.
QByteArray metafileRecord(uint16_t function, std::initializer_list<int> parameters, const QByteArray& rest = {}) {
    QByteArray bytes;
    const auto put = [&](auto value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
    put(uint32_t((6 + 2 * parameters.size() + size_t(rest.size())) / 2));
    put(function);
    for (const int parameter : parameters)
        put(int16_t(parameter));
    return bytes + rest;
}

// Works out the area from the flattened rings alone, as a check on areaOf, which starts from the
// hatch's own data.
double areaOfRings(const OdGiRings& rings) {
    std::vector<OdGePoint2dArray> polygons;
    size_t first = 0;
    // The ends are positions in one shared list of points. The exchange hands out the end of the
    // previous ring as the start of this one and remembers the new end for the next.
    for (const size_t end : rings.ends)
        polygons.emplace_back(rings.points.begin() + long(std::exchange(first, end)), rings.points.begin() + long(end));
    const std::vector<int> depths = odNestingDepths(polygons);
    double area = 0;
    // Rings at even depth add and rings at odd depth take away: an outline counts, its island is
    // subtracted, and an outline within the island counts again. The absolute value makes the
    // direction of a ring irrelevant.
    for (size_t i = 0; i < polygons.size(); ++i)
        area += std::abs(odSignedArea(polygons[i])) * (depths[i] % 2 ? -1 : 1);
    return area;
}

/// A compound file with one stream, whose sectors lie in reverse order.
QByteArray compoundFile(const QByteArray& stream, const QString& name = {}) {
    const int sectors = (stream.size() + 511) / 512;
    QByteArray file = QByteArray("\xD0\xCF\x11\xE0").leftJustified(512 * (3 + sectors), '\0');
    const auto put = [&](int offset, int32_t value) { qToLittleEndian(value, file.data() + offset); };
    const int table = 512, directory = 1024, endOfChain = -2;
    put(44, 1); // One sector of the table: number 0.
    put(48, 1); // The directory.
    put(table + 4, endOfChain);
    std::copy_n(reinterpret_cast<const char*>(name.utf16()), 2 * name.size(), file.data() + directory);
    put(directory + 66, 2);
    // The stream starts in the last sector of the file. Its size is stored unpadded, so the zeros
    // that fill up its final sector don't belong to it.
    put(directory + 116, sectors + 1);
    put(directory + 120, stream.size());
    for (int i = 0, sector = sectors + 1; i < sectors; ++i, --sector) {
        file.replace(512 * (sector + 1), 512, stream.mid(512 * i, 512).leftJustified(512, '\0'));
        // The table holds for each sector the number of the one that follows it. Here that is the
        // sector before it in the file, until sector 2 ends the chain.
        put(table + 4 * sector, i + 1 < sectors ? sector - 1 : endOfChain);
    }
    return file;
}

/// An embedded object, 6 wide and 4 high, with these records of a metafile that is 200 wide and 100 high.
Ole2FrameData pasted(const QByteArray& records) {
    const OdGePoint3d corners[] = {{0, 4, 0}, {6, 4, 0}, {6, 0, 0}, {0, 0, 0}};
    // The records follow 58 bytes of headers, left at zero. The first one sets the extents, height
    // before width, and the last one ends the metafile. A point (x, y) of the picture thus lands
    // at (0.03 x, 4 - 0.04 y) in the frame: (200, 100) becomes (6, 0).
    const QByteArray stream =
        QByteArray(40 + 18, '\0') + metafileRecord(0x020C, {100, 200}) + records + metafileRecord(0, {});
    Ole2FrameData frame;
    // The corners of the frame come before the compound file. The stream is padded to 5000 bytes
    // because compound files usually keep streams below 4096 bytes in a separate store of small
    // sectors, which compoundFile doesn't write.
    frame.contents = "\x80\x55" + QByteArray(reinterpret_cast<const char*>(corners), sizeof corners) +
                     compoundFile(stream.leftJustified(5000, '\0'), QString("\2OlePres000"));
    return frame;
}

} // namespace

TEST_F(Vectorizer, ContentsInheritThroughNestedReferences) {
    const OdDbObjectId red = addLayer("red", 1), green = addLayer("green", 3);
    const OdDbObjectId inner = addBlock("inner"), outer = addBlock("outer");
    // Three lines that differ in what they inherit: the first lies on the default layer and takes
    // its colour from there, the second asks its block for colour and lineweight, and the third
    // has a layer of its own.
    LineData onZero = line({0, 0}, {1, 0}), byBlock = onZero, onGreen = onZero;
    byBlock.color = OdCmEntityColor::kByBlock;
    byBlock.lineWeight = kLnWtByBlock;
    onGreen.layer = green;
    for (const LineData& data : {onZero, byBlock, onGreen})
        add(data, inner);
    // The inner reference passes the question for the colour on, so the second line gets 5 from
    // the outer reference, but it answers for the lineweight with 50. The first line takes the
    // layer of the references around it, which ends at red.
    BlockReferenceData nested = reference(inner), top = reference(outer);
    nested.color = OdCmEntityColor::kByBlock;
    nested.lineWeight = OdLineWeight(50);
    add(nested, outer);
    top.layer = red;
    top.color = OdCmEntityColor::fromIndex(5);
    add(top);

    // Turning a layer off hides only what lies on it, so the line on green stays visible although
    // its reference is on red.
    database->edit<LayerData>(red)->off = true;
    auto lines = recorded().lines;
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[0].look.color.colorIndex(), 1);
    EXPECT_EQ(lines[1].look.color.colorIndex(), 5);
    EXPECT_EQ(lines[1].look.lineWeight, 50);
    EXPECT_EQ(lines[2].look.color.colorIndex(), 3);
    EXPECT_TRUE(lines[0].look.off);
    EXPECT_FALSE(lines[2].look.off);

    // Freezing goes further than turning off: it reaches everything within a reference on the
    // frozen layer, the line on green included.
    database->edit<LayerData>(red)->frozen = true;
    EXPECT_TRUE(recorded().lines[2].look.frozen);
}

// The block contains a reference to itself, 1 further to the right. Drawing must stop at that
// inner reference, or it would never end.
TEST_F(Vectorizer, BlockThatHoldsItselfIsDrawnOnce) {
    const OdDbObjectId block = addBlock("ring");
    add(line({0, 0}, {1, 0}), block);
    add(reference(block, {1, 0}), block);
    EXPECT_EQ(recorded(add(reference(block))).lines.size(), 1u);
}

TEST_F(Vectorizer, ExtentsAreExactUnderStretchingAndClipping) {
    const OdDbObjectId block = addBlock("disc");
    CircleData circle;
    circle.radius = 1;
    add(circle, block);
    // The circle becomes an ellipse with half axes 3 and 1, turned by 45 degrees. It reaches
    // sqrt((9 + 1) / 2) = sqrt(5), about 2.24, in both directions. Turning the box of the
    // untransformed circle would give (3 + 1) / sqrt(2), about 2.83. The negative scale mirrors
    // the block.
    BlockReferenceData stretched = reference(block, {10, 0});
    stretched.scale = {-3, 1, 1};
    stretched.rotation = OdPI4;
    const double reach = std::sqrt(5);
    expectExtents(add(stretched), {10 - reach, -reach}, {10 + reach, reach});

    const OdDbObjectId clipped = add(reference(block, {10, 0}));
    SpatialFilterData filter;
    // Two points are opposite corners of a rectangle. The inverse transform undoes the placement
    // of the reference at x = 10. Of the circle from 9 to 11, the rectangle leaves the right half
    // above y = -0.5, whose box is that of the curve within it and not that of the whole circle.
    filter.points = {{10, -0.5}, {20, 20}};
    filter.inverseInsert[3] = -10;
    database->addToDictionary(ensureExtension(clipped, {"ACAD_FILTER"}), "SPATIAL", std::move(filter));
    expectExtents(clipped, {10, -0.5}, {11, 1});
}

TEST_F(Vectorizer, DrawOrderTableMovesEntities) {
    const OdDbObjectId a = add(line({0, 0}, {1, 0})), b = add(line({0, 0}, {2, 0})), c = add(line({0, 0}, {3, 0}));
    // Each entry says that an entity sorts as if it had another handle. a and c swap theirs, and
    // b, which has no entry, keeps its own and stays in the middle.
    SortentsTableData table;
    table.entries = {{a, c.handle()}, {c, a.handle()}};
    database->addToDictionary(ensureExtension(database->getModelSpaceId()), "ACAD_SORTENTS", std::move(table));
    EXPECT_EQ(odgiDrawOrder(database->getModelSpaceId()), (OdDbObjectIdArray{c, b, a}));
}

TEST_F(Vectorizer, WidePolylinesHaveMitresAndNoHoles) {
    // The last segment runs down x = 5 and crosses the first one. With half a width of 1, the
    // mitre at (10, 0) reaches (11, -1), so (10.9, -0.9) is covered, though it is 1.27 away from
    // the corner. Around (5, 0) both segments overlap, and filling by the even-odd rule would
    // leave a hole there.
    PolylineData crossing = polyline({{0, 0}, {10, 0}, {10, 10}, {5, 10}, {5, -5}});
    crossing.constantWidth = 2;
    const Recorder body = recorded(add(crossing));
    EXPECT_TRUE(body.covers(10.9, -0.9));
    EXPECT_TRUE(body.covers(5.1, 0.1));
    EXPECT_FALSE(body.covers(7.5, 5));

    // Two half circles of radius 2 make a full one, so a width of 2 fills the ring between radius
    // 1 and radius 3.
    PolylineData ring = polyline({{-2, 0}, {2, 0}}, true);
    ring.bulges = {1, 1};
    ring.constantWidth = 2;
    const OdDbObjectId id = add(ring);
    expectExtents(id, {-3, -3}, {3, 3});
    EXPECT_TRUE(recorded(id).covers(0.1, 1.1));
    EXPECT_FALSE(recorded(id).covers(0.1, 0.9));
    // Half of this width is 8, far more than the radius of 2. The ring then grows only to radius
    // 4, where its inner edge has shrunk to the centre, instead of reaching 10.
    ring.constantWidth = 16;
    expectExtents(add(ring), {-4, -4}, {4, 4});

    // Without fill mode a wide polyline sends no areas at all. The entity is the one added before,
    // as the header is read anew for each drawing.
    database->editHeader()->vars.fillmode = false;
    EXPECT_TRUE(recorded(id).areas.empty());
}

TEST_F(Vectorizer, ATriangleMayEndWithItsFirstCorner) {
    SolidData solid;
    // A solid stores its last two corners crosswise, so the outline goes through the first,
    // second, fourth and third. With the fourth equal to the first, that would run out to (10, 0),
    // back, and out to (0, 10), which encloses nothing. It must be taken as a triangle, whose
    // longest edge is the slanted one of about 14.14.
    solid.corners = {OdGePoint2d(0, 0), {10, 0}, {0, 10}, {0, 0}};
    EXPECT_TRUE(recorded(add(solid)).covers(4, 4));
    double longest = 0;
    forEachEdge(solid, database, [&](const OdGeCurve3d& edge) { longest = std::max(longest, edge.length()); });
    EXPECT_NEAR(longest, std::hypot(10, 10), 1e-9);
}

TEST_F(Vectorizer, HatchStyleChoosesIslands) {
    // One character for each point tested, from the outside in: between the squares of 3 and 2,
    // between those of 2 and 1, and within the smallest. Style 0 alternates, style 1 fills only
    // the outermost part, and style 2 ignores islands.
    const std::string expected[] = {"#.#", "#..", "###"};
    for (int16_t style = 0; style < 3; ++style) {
        HatchData hatch;
        hatch.solidFill = true;
        hatch.style = style;
        // The middle square comes first, so the nesting has to be found from the geometry and not
        // from the order of the loops.
        hatch.loops = {square({0, 0}, 2), square({0, 0}, 3), square({0, 0}, 1)};
        const Recorder picture = recorded(add(hatch));
        std::string seen;
        for (const double x : {2.5, 1.5, 0.5})
            seen += picture.covers(x, 0.1) ? '#' : '.';
        EXPECT_EQ(seen, expected[style]);
    }
}

TEST_F(Vectorizer, TheBoxesOfTextsOnlyTakeAwayFromAHatch) {
    // With an island; the boxes lie within it, around it, across the border, across each other, and outside.
    HatchData hatch;
    hatch.solidFill = true;
    hatch.loops = {square({0, 0}, 10), square({5, 5}, 2)};
    for (const auto& [center, half] :
         {std::pair(OdGePoint2d(5, 5), 1.0), {{-5, 5}, 2}, {{10, -5}, 2}, {{-5, -5}, 2}, {{-4, -4}, 2}, {{20, 0}, 2}})
        hatch.loops.emplace_back(square(center, half)).flags |= HatchLoopData::TextBox;
    const Recorder picture = recorded(add(hatch));
    EXPECT_TRUE(picture.covers(0.1, 0.2) && picture.covers(7.5, -5.1));
    // The first point lies in a box within the island, where counting the box as one more level of
    // nesting would fill it again. The fourth lies in the part of a box beyond the border, and the
    // sixth where two boxes overlap. The last is in the box that lies wholly outside.
    for (const OdGePoint2d& point : {OdGePoint2d(5.1, 5.2),
                                     {-5.1, 5.2},
                                     {9.1, -5.2},
                                     {11.1, -5.2},
                                     {-6.1, -6.2},
                                     {-4.1, -4.2},
                                     {-2.5, -2.6},
                                     {20.1, 0.2}})
        EXPECT_FALSE(picture.covers(point.x, point.y)) << point.x << ',' << point.y;
    // Removes the two boxes that overlap. What is left of 400 loses 16 for the island, 16 for the
    // box inside the hatch, and 8 for the half of the box across the border. The boxes in the
    // island and outside take nothing.
    hatch.loops.erase(hatch.loops.begin() + 5, hatch.loops.begin() + 7);
    EXPECT_NEAR(areaOf(hatch), 400 - 16 - 16 - 8, 1e-9);

    // A hatch that ignores islands ignores the boxes of texts as well, so its whole outline is
    // filled.
    hatch.style = 2;
    EXPECT_TRUE(recorded(add(hatch)).covers(-5.1, 5.2));
    EXPECT_NEAR(areaOf(hatch), 400, 1e-9);
}

TEST_F(Vectorizer, BoxesOfTextsThatOverlapCutTheirHatchOnce) {
    HatchData hatch;
    hatch.solidFill = true;
    hatch.loops = {square({0, 0}, 40), square({0, 0}, 10)};
    // Forty boxes, each shifted by 0.1 against the one before, lie across the edge of the island.
    // They must be merged into one outline; passing on the edges of each would bring far more
    // points, and even-odd filling would make stripes of their overlaps.
    for (int i = 0; i < 40; ++i)
        hatch.loops.emplace_back(square({10 + i * 0.1, i * 0.1}, 4)).flags |= HatchLoopData::TextBox;
    const Recorder picture = recorded(add(hatch));
    ASSERT_EQ(picture.areas.size(), 1u);
    EXPECT_LT(picture.areas[0].points.size(), 400u);
    EXPECT_TRUE(picture.covers(20, 0.1));
    EXPECT_FALSE(picture.covers(12, 0.1) || picture.covers(8, 0.1));
    // No edge runs through the island, where it would be seen.
    for (const OdGePoint2d& point : picture.areas[0].points)
        EXPECT_FALSE(std::abs(point.x) < 9.9 && std::abs(point.y) < 9.9) << point.x << ',' << point.y;
    // Two independent ways to the area must agree: one from the hatch's data, the other from the
    // rings that were drawn.
    EXPECT_NEAR(areaOf(hatch), areaOfRings(picture.areas[0]), 0.01);
}

TEST_F(Vectorizer, NoPatternCostsMoreThanItShows) {
    HatchData comb; // Its teeth cut each line into a thousand pieces.
    comb.loops.push_back({HatchLoopData::Polyline});
    for (int i = 0; i < 3000; ++i)
        comb.loops[0].points.push_back({double(i), i % 2 ? 3000.0 : 0.0});
    HatchData plain;
    plain.loops = {square({3500, 3500}, 2500)};
    // Gives a copy of the hatch the same family of lines, at angle 0, as many times as asked.
    const auto patterned = [](HatchData hatch, const OdGePoint2d& origin, const OdGeVector2d& offset,
                              const std::vector<double>& dashes, size_t families = 1) {
        hatch.patternLines.assign(families, {0, origin, offset, dashes});
        return hatch;
    };
    const double endless = std::numeric_limits<double>::infinity(), none = std::numeric_limits<double>::quiet_NaN();
    // Each case would keep a plain loop busy for very long or for ever. At 1e17 neighbouring
    // doubles are 16 apart, so adding an offset of 1 changes nothing. An offset of 1e-12 needs
    // 5e15 lines to cross the square. Dashes that are all zero never advance. The comb gets 3000 /
    // 0.1 = 30'000 lines, which at a thousand pieces each would make thirty million.
    const HatchData hatches[] = {
        patterned(plain, {0, 1e17}, {0, 1}, {0.5, -0.5}),
        patterned(plain, {0, 1e17}, {0, 1}, {}),
        patterned(plain, {}, {0, 1e-12}, {1, -1}),
        patterned(plain, {}, {0, 1e-300}, {}),
        patterned(plain, {}, {0, 100}, {1e308, -1e308}),
        patterned(plain, {}, {0, 100}, {endless, -1}),
        patterned(plain, {none, 0}, {0, 100}, {none}),
        patterned(plain, {}, {0, 1}, std::vector<double>(100'000, 1e-9)),
        patterned(plain, {}, {1, 1e-17}, std::vector<double>(100'000, 0)),
        patterned(plain, {}, {0, 1}, {0, -1}, 10'000),
        patterned(comb, {}, {0, 0.1}, {}),
        patterned(comb, {}, {0, 0.1}, {1e9, -1e9}),
    };
    for (const HatchData& hatch : hatches) {
        const OdDbObjectId id = add(hatch);
        // The limit is on what arrives at the sink; the message gives the position of the case in
        // the list. The extents below aren't compared with anything, the calculation only has to
        // come to an end.
        EXPECT_LT(recorded(id).lines.size(), 1'000'000u) << &hatch - hatches;
        OdGiFastExtCalc().draw(id);
    }
}

TEST_F(Vectorizer, AHatchThatNoLineFallsIntoHasNoExtents) {
    HatchData hatch;
    hatch.loops = {square({50, 50}, 10)};
    // The lines lie at y = 0, 200 and so on, and the square spans 40 to 60, so none of them
    // crosses it and the hatch shows nothing.
    hatch.patternLines = {{0, {}, {0, 200}, {}}};
    const OdDbObjectId id = add(hatch);
    EXPECT_FALSE(extentsOf(*id.data<HatchData>(), database).isValidExtents());
    // Now a line at y = 45 crosses the square. The extents are those of the whole outline, not of
    // that single line.
    hatch.patternLines[0].origin.y = 45;
    expectExtents(add(hatch), {40, 40}, {60, 60});
    // The dash from x = 35 to 65 spans the square. With the origin at 0 the dash ends at 30 and
    // the next one starts at 330, so the square lies in the gap and there are no extents again.
    hatch.patternLines[0].dashes = {30, -300};
    hatch.patternLines[0].origin.x = 35;
    expectExtents(add(hatch), {40, 40}, {60, 60});
    hatch.patternLines[0].origin.x = 0;
    EXPECT_FALSE(extentsOf(hatch, database).isValidExtents());
}

TEST_F(Vectorizer, APlaceholderStandsForThePatternOfItsName) {
    const double step = 0.125 * std::sqrt(0.5);
    HatchData hatch;
    hatch.patternName = "NET";
    hatch.patternScale = 10;
    hatch.loops = {square({0, 0}, 100)};
    // A single family at 45 degrees, 0.125 apart, is what stands in for a pattern here. The name
    // and the scale then decide what is drawn.
    hatch.patternLines = {{OdPI / 4, {}, {-step, step}, {}}};
    const auto countLines = [&] { return recorded(add(hatch)).lines.size(); };
    database->editHeader()->vars.measurement = 1;
    EXPECT_EQ(countLines(), 2 * 7u); // 31.75 apart.
    hatch.patternName = "ACAD_ISO02W100";
    hatch.patternScale = 8;
    // Rows at 0, 40 and 80 to either side make 5. A period of 120 that starts at x = 0 leaves two
    // dashes in each row, from -100 to -24 and from 0 to 96.
    EXPECT_EQ(countLines(), 5 * 2u); // 40 apart, in dashes of 96 and gaps of 24.
    hatch.patternName = "NET";
    // With a seed point the stored lines are taken at their word. They are 0.125 apart over a
    // diagonal of about 283, which makes some 2260 of them.
    hatch.seeds = {{0, 0}}; // Left by programs that mean it.
    EXPECT_GT(countLines(), 2000u);
}

TEST_F(Vectorizer, APatternWithFarTooManyDashesIsNotSeen) {
    const auto isSeen = [&](double half, std::vector<double> dashes) {
        HatchData hatch;
        hatch.loops = {square({1e6, 0}, half)};
        hatch.patternLines = {{0.3, {}, OdGeVector2d::fromAngle(0.3).perpVector(), std::move(dashes)}};
        const Recorder picture = recorded(add(hatch));
        return !picture.lines.empty() || !picture.areas.empty();
    };
    EXPECT_TRUE(isSeen(155, {0.5, -0.5}));
    EXPECT_FALSE(isSeen(200, {0.5, -0.5}));
    EXPECT_TRUE(isSeen(200, {10, -10}));
    EXPECT_TRUE(isSeen(200, {0, -1})) << "dots are a tint";
    // Without dashes the lines themselves count. At this angle about 100'000 of them cross the
    // first square and 200'000 the second.
    EXPECT_TRUE(isSeen(40'000, {}));
    EXPECT_FALSE(isSeen(80'000, {}));

    HatchData frame; // The box around it holds far more dashes than the frame itself.
    // The frame is only 1 wide. Its area is 800 * 800 - 798 * 798 = 3196, so four families make
    // about 12'800 dashes, while the full square would hold 2.56 million. The estimate has to use
    // the frame.
    frame.loops = {square({0, 0}, 400), square({0, 0}, 399)};
    for (const double angle : {0.1, 0.9, 1.7, 2.5})
        frame.patternLines.push_back({angle, {}, OdGeVector2d::fromAngle(angle).perpVector(), {0.5, -0.5}});
    EXPECT_FALSE(recorded(add(frame)).areas.empty());
}

TEST_F(Vectorizer, HatchEdgesJoinWhateverTheirOrderAndDirection) {
    // A rectangle with half a disc on top.
    const auto edgeOf = [](int side, bool turned) {
        // The corners run from the left end of the arc down and around to its right end. Side n
        // goes from corner n to corner n + 1, and turning it swaps the two.
        const OdGePoint2d corners[] = {{-2, 0}, {-2, -3}, {2, -3}, {2, 0}};
        HatchEdgeData edge;
        if (side < 3) {
            edge.start = corners[side + turned];
            edge.end = corners[side + !turned];
            return edge;
        }
        edge.type = HatchEdgeData::CircularArc;
        edge.radius = 2;
        // The angles of a clockwise arc count clockwise. From pi to 2 pi it therefore runs from
        // (-2, 0) over the top to (2, 0), which is the same half circle backwards.
        edge.counterClockwise = !turned;
        edge.startAngle = turned ? OdPI : 0;
        edge.endAngle = edge.startAngle + OdPI;
        return edge;
    };
    // Has to start sorted, since next_permutation stops after the last order in the sequence. That
    // gives all 24 orders, each with 16 choices of direction.
    int order[] = {0, 1, 2, 3};
    do {
        for (int turned = 0; turned < 16; ++turned) {
            HatchData hatch;
            hatch.solidFill = true;
            HatchLoopData& loop = hatch.loops.emplace_back();
            // Bit n of turned belongs to side n, wherever that side stands in the order.
            for (const int side : order)
                loop.edges.push_back(edgeOf(side, turned >> side & 1));
            // The rectangle has 4 * 3 = 12 and the half disc of radius 2 has 2 pi. An arc that
            // bulged the wrong way would take its area off instead.
            ASSERT_NEAR(areaOf(hatch), 12 + Od2PI, 1e-9) << order[0] << order[1] << order[2] << order[3] << turned;
            const Recorder picture = recorded(add(hatch));
            ASSERT_TRUE(picture.covers(-1.9, -2.9) && picture.covers(1.9, -2.9) && picture.covers(0, 1.9));
            ASSERT_FALSE(picture.covers(1.9, 1.9));
        }
    } while (std::next_permutation(std::begin(order), std::end(order)));
}

TEST_F(Vectorizer, AHatchLoopMayHoldAnAreaWithItsIslands) {
    HatchData hatch;
    hatch.solidFill = true;
    HatchLoopData& loop = hatch.loops.emplace_back();
    // Puts the edges of four closed squares one after another into a single loop. Where one square
    // closes, the next edge starts somewhere else, and that must begin a new ring rather than be
    // joined by a line.
    for (const auto& [center, half] : {std::pair(OdGePoint2d(0, 0), 10.0), {{-5, 5}, 1}, {{5, 5}, 1}, {{5, -5}, 1}}) {
        const OdGePoint2dArray corners = square(center, half).points;
        for (size_t i = 0; i < corners.size(); ++i) {
            HatchEdgeData& edge = loop.edges.emplace_back();
            edge.start = corners[i];
            edge.end = corners[(i + 1) % corners.size()];
        }
    }
    EXPECT_NEAR(areaOf(hatch), 400 - 3 * 4, 1e-9);
    const Recorder picture = recorded(add(hatch));
    EXPECT_TRUE(picture.covers(0, 0.1) && picture.covers(2, 2.1) && picture.covers(-8, -8));
    EXPECT_FALSE(picture.covers(-5, 5) || picture.covers(5, 5) || picture.covers(5, -5));
    EXPECT_EQ(picture.areas.at(0).ends.size(), 4u); // Lines between them would be seen.
}

/// Some programs store the lines that a hatch was picked from, whole, and leave the ends of a strip open.
TEST_F(Vectorizer, AHatchFillsAStripWhoseEdgesDontMeet) {
    HatchData hatch;
    hatch.solidFill = true;
    HatchLoopData& loop = hatch.loops.emplace_back();
    // An L-shaped strip, 1 wide. Its outer side runs from (0, 80) through the origin to (59, 0),
    // and its inner side from (1, 79) through (1, 1) to (57, 1). The fourth line only repeats a
    // part of the fifth. The ends stay open, and the point (10, 10) checks that the gap isn't
    // closed across the inside of the L.
    const std::pair<OdGePoint2d, OdGePoint2d> lines[] = {
        {{1, 79}, {1, 1}}, {{0, 80}, {0, 0}}, {{1, 1}, {57, 1}}, {{3, 0}, {55, 0}}, {{0, 0}, {59, 0}}};
    for (const auto& [start, end] : lines) {
        HatchEdgeData& edge = loop.edges.emplace_back();
        edge.start = start;
        edge.end = end;
    }
    const Recorder picture = recorded(add(hatch));
    EXPECT_TRUE(picture.covers(0.5, 40) && picture.covers(30, 0.5));
    EXPECT_FALSE(picture.covers(10, 10));
}

// The name isn't known and no lines are stored. Instead of nothing, lines at 45 degrees appear,
// which is why both parts of their direction are equally long.
TEST_F(Vectorizer, AHatchIsSeenWhosePatternIsOnlyAName) {
    HatchData hatch;
    hatch.patternName = "homemade";
    hatch.loops = {square({0, 0}, 10)};
    const auto lines = recorded(add(hatch)).lines;
    ASSERT_GT(lines.size(), 10u);
    const OdGeVector3d way = lines[0].points[1] - lines[0].points[0];
    EXPECT_NEAR(std::abs(way.x), std::abs(way.y), 1e-9);
}

TEST_F(Vectorizer, EachCellOfAnArrayHasTheAttributes) {
    MInsertBlockData array;
    array.block = addBlock("seat");
    array.columns = 3;
    array.columnSpacing = 10;
    const OdDbObjectId id = add(array);
    AttributeData attribute;
    attribute.text = "H";
    attribute.height = 1;
    // The attribute is owned by the reference, but it is drawn only through the list of
    // attributes, so it needs both steps.
    const OdDbObjectId part = database->addObject(std::move(attribute), id);
    database->edit<MInsertBlockData>(id)->attributes.push_back(part);
    EXPECT_EQ(recorded(id).texts.join(' '), "H H H");
    OdGiFastExtCalc calculator;
    calculator.draw(id);
    // The columns stand at 0, 10 and 20. The H of the last one ends near 20.5, so the extents must
    // cover the copies as well.
    EXPECT_NEAR(calculator.extents().maxPoint().x, 20.5, 0.5);
}

TEST_F(Vectorizer, TheEdgesOfNamedPatternsMeet) {
    database->editHeader()->vars.measurement = 0;
    HatchData hatch;
    hatch.loops = {square({0, 0}, 10)};
    hatch.patternAngle = 0.3;
    hatch.patternScale = 1.5;
    // The number is how many edges meet at each corner: three in a honeycomb, two along a closed
    // or continuous outline. The names are spelled in different cases on purpose, as case doesn't
    // matter.
    for (const auto& [name, edgesAtCorner] : {std::pair("Honeycomb", 3), {"HONEY", 3}, {"gravel", 2}, {"insul", 2}}) {
        hatch.patternName = name;
        // Counts line ends by their position, rounded to 1e-4. The added 0.3 moves the border
        // between two roundings away from round values, where tiny errors would split one corner
        // in two. Points beyond 8 are left out, since the edge of the square at 10 cuts lines
        // short.
        std::map<std::pair<long, long>, int> corners;
        for (const Recorder::Line& line : recorded(add(hatch)).lines)
            for (const OdGePoint3d& point : line.points)
                if (std::max(std::abs(point.x), std::abs(point.y)) < 8)
                    ++corners[{std::lround(point.x * 1e4 + 0.3), std::lround(point.y * 1e4 + 0.3)}];
        EXPECT_GT(corners.size(), 50u) << name;
        for (const auto& [corner, edges] : corners)
            ASSERT_EQ(edges, edgesAtCorner) << name << " at " << corner.first << ',' << corner.second;
    }
}

TEST_F(Vectorizer, AFrameThatIsALittleTooNarrowBreaksNoLine) {
    MTextData text;
    text.text = "zbrojenie 8mm";
    text.textHeight = 10;
    const double width = extentsOf(text, database).diagonal().x;
    // At nine tenths of its natural width the text stays on one line and is squeezed into the
    // frame; at eight tenths it wraps. A line is 10 high and the next one starts about 16.7 lower,
    // so dividing by 15 and rounding gives the number of lines.
    for (const auto& [part, lines] : {std::pair(0.9, 1), {0.8, 2}}) {
        text.width = part * width;
        const OdGeVector3d size = extentsOf(text, database).diagonal();
        EXPECT_EQ(std::lround(size.y / 15), lines) << part;
        EXPECT_LE(size.x, text.width);
    }
}

TEST_F(Vectorizer, OnlyTableCellsBreakAWordAtItsHyphen) {
    MTextData text;
    text.text = "TE-Telephone";
    text.width = 5;
    // The same text goes into model space and into a block whose name marks it as a table's. In
    // the note the word stays whole and sticks out of its frame, while the cell breaks it after
    // the hyphen.
    const OdDbObjectId note = add(text), cell = add(text, addBlock("*T7"));
    EXPECT_EQ(recorded(note).texts.join('|'), "TE-Telephone");
    EXPECT_EQ(recorded(cell).texts.join('|'), "TE-|Telephone");
}

TEST_F(Vectorizer, TheStoredSizeTellsWhetherTheNamedFontWasThere) {
    TextStyleData style;
    style.font = "txt.shx";
    style.bigFont = "gbcbig.shx";
    MTextData text;
    text.style = addSymbol("strokes", style);
    // Changes the shared text as well, so the extents taken after a call are those of the contents
    // measured last.
    const auto widthOf = [&](const char* contents) {
        text.text = contents;
        return extentsOf(text, database).diagonal().x;
    };
    const char* const named = "{\\fFangSong_GB2312|b0|i0|c134|p49;设备一览表}";
    // Both are measured before the text gets a frame or a stored size, so they are the natural
    // widths in the style's stroke font and in the font that the text names.
    const double inStrokes = widthOf("设备一览表"), inFace = widthOf(named);
    ASSERT_GT(inFace, 1.7 * inStrokes);
    text.width = 1.05 * inFace;
    text.actualHeight = 1.1;
    // The stored width is close to one of the two natural widths and so tells which font the text
    // was laid out with. The result must follow it within 2 percent and stay on one line in either
    // case.
    for (const double stored : {inStrokes, inFace}) {
        text.actualWidth = stored;
        EXPECT_NEAR(widthOf(named), stored, 0.02 * stored);
        EXPECT_LT(extentsOf(text, database).diagonal().y, 1.5);
    }
}

TEST_F(Vectorizer, TheColourByBlockWithinATextIsThatOfTheReferenceAroundIt) {
    const OdDbObjectId green = addLayer("green", 3), block = addBlock("label");
    MTextData text;
    text.layer = green;
    text.text = "{\\C0;of the block}";
    add(text);
    add(text, block);
    BlockReferenceData blue = reference(block);
    blue.color = OdCmEntityColor::fromIndex(5);
    add(blue);
    const Recorder shown = recorded();
    ASSERT_EQ(shown.textLooks.size(), 2u);
    // In model space there is no reference to ask, so the colour falls back to 7 and not to the
    // green of the text's layer. Within the block it is the 5 of the reference.
    EXPECT_EQ(shown.textLooks[0].color.colorIndex(), 7);
    EXPECT_EQ(shown.textLooks[1].color.colorIndex(), 5);
}

TEST_F(Vectorizer, ATextWithAnUnknownAlignmentBeginsAtItsPosition) {
    TextData text;
    text.text = "HHH";
    text.position = {5, 5};
    text.alignment = {100, 100};
    // Each pair has one mode outside the known ones. The text must then start at its position and
    // not at the alignment point, which lies far away at (100, 100).
    for (const auto& [horizontal, vertical] : {std::pair(9, 0), {255, 0}, {0, 9}}) {
        text.horizontalMode = TextData::HorizontalMode(horizontal);
        text.verticalMode = TextData::VerticalMode(vertical);
        EXPECT_NEAR(extentsOf(text, database).minPoint().distanceTo({5, 5, 0}), 0, 0.5);
    }
}

TEST_F(Vectorizer, SomeStylesWriteFromTopToBottom) {
    TextStyleData style;
    style.vertical = true;
    TextData text;
    text.style = addSymbol("stacked", style);
    text.text = "HHH";
    text.height = 3;
    const auto box = [&] { return extentsOf(text, database); };
    // The column is centred on its position and hangs down from it. The numbers fit letters 3 high
    // at steps of 3.5: the third one ends at 2 * 3.5 + 3 = 10 below.
    EXPECT_NEAR(box().minPoint().x, -box().maxPoint().x, 1e-3);
    EXPECT_NEAR(box().maxPoint().y, 0, 1e-3);
    EXPECT_NEAR(box().minPoint().y, -10, 1e-3);
    text.horizontalMode = TextData::Right;
    text.alignment = {50, 0};
    // Aligned right, the column ends at the alignment point. The whole advance is 3 * 3.5 = 10.5,
    // so the strokes stop 0.5 above it, with the last gap below them.
    EXPECT_NEAR(box().minPoint().y, 0.5, 1e-3);
    EXPECT_NEAR(box().center().x, 50, 1e-3);

    style.bigFont = "@gbcbig.shx"; // Whose characters lie on their side in other lines.
    text.style = addSymbol("turned", style);
    text.text = "一";
    // The character is one flat stroke. In a vertical line it stands upright again, so its box
    // must be much wider than high.
    EXPECT_GT(box().diagonal().x, 5 * box().diagonal().y);
}

TEST_F(Vectorizer, AttributesFollowTheirMode) {
    const OdDbObjectId block = addBlock("label");
    AttributeDefinitionData definition;
    definition.tag = "TAG";
    definition.text = "default";
    // The same definition goes into the block and into model space. On its own it shows its tag;
    // as a part of the block it shows nothing, as it is only a template for attributes. A constant
    // one has no attribute and is drawn with the reference.
    add(definition, block);
    add(definition);
    definition.flags = TaggedTextData::Constant;
    definition.text = "constant";
    add(definition, block);

    const OdDbObjectId insert = add(reference(block));
    // Adds one visible and one hidden attribute to the reference.
    for (const int flags : {0, int(TaggedTextData::Invisible)}) {
        AttributeData attribute;
        attribute.text = flags ? "hidden" : "shown";
        attribute.flags = uint8_t(flags);
        const OdDbObjectId id = database->addObject(std::move(attribute), insert);
        database->edit<BlockReferenceData>(insert)->attributes.push_back(id);
    }
    // Mode 0 shows nothing of the reference, mode 1 what isn't hidden, and mode 2 everything. The
    // tag of the lone definition appears in each mode.
    const char* expected[] = {"TAG", "TAG constant shown", "TAG constant shown hidden"};
    for (int16_t mode = 0; mode < 3; ++mode) {
        database->editHeader()->vars.attmode = mode;
        EXPECT_EQ(recorded().texts.join(' ').toStdString(), expected[mode]);
    }
}

TEST_F(Vectorizer, ATagStartsWhereItsDefaultValueWasPlaced) {
    AttributeDefinitionData definition;
    definition.tag = "POSITION";
    definition.horizontalMode = TextData::Center;
    definition.height = 10;
    definition.alignment = {100, 0};
    // Sets the start of the text as if a centred value of this half width had been placed at x =
    // 100, and returns where the tag really starts.
    const auto leftWhenPlacedFor = [&](const char* text, double halfWidth) {
        definition.text = text;
        definition.position = {100 - halfWidth, 0};
        OdGiFastExtCalc calculator;
        calculator.draw(add(definition));
        return calculator.extents().minPoint().x;
    };
    // The stored start is believed if it suits the default value, and the tag then begins there.
    // With 35 it suits the tag, which is about 70 wide. With 5000 it suits neither, so the start
    // is worked out from the tag: again near 63.
    EXPECT_NEAR(leftWhenPlacedFor("I", 2), 98, 2);
    EXPECT_NEAR(leftWhenPlacedFor("", 0), 100, 2);
    EXPECT_NEAR(leftWhenPlacedFor("I", 35), 63, 5) << "for the tag";
    EXPECT_NEAR(leftWhenPlacedFor("I", 5000), 63, 5) << "never computed";
}

TEST_F(Vectorizer, TheTagOfAConstantParagraphHangsWhereTheParagraphDoes) {
    AttributeDefinitionData definition;
    definition.tag = "HHHHHHHH";
    definition.text = "H";
    definition.height = 2;
    MTextData& value = definition.multiline.ensure();
    value.text = "H";
    value.textHeight = 2;
    // The paragraph is attached by its middle, so its location is the centre of its box.
    value.attachment = 5;
    value.location = {30, 40, 0};
    value.actualWidth = value.actualHeight = 2;
    const auto box = [&] { return extentsOf(*add(definition).data<EntityData>(), database); };
    // While the attribute isn't constant, the tag stands at the definition's own position near 0.
    // Made constant, it is centred on the paragraph's location. The width of more than 10 shows
    // that the tag is drawn and not the single H of the value.
    EXPECT_NEAR(box().minPoint().x, 0, 0.5);
    definition.flags = TaggedTextData::Constant;
    EXPECT_NEAR(box().center().distanceTo(value.location), 0, 0.5);
    EXPECT_GT(box().diagonal().x, 10);
}

TEST_F(Vectorizer, AWordWiderThanItsFrameTakesTheStoredWidth) {
    MTextData text;
    text.textHeight = 10;
    text.width = 50;
    text.actualHeight = 27;
    text.text = "SO\\PGENERATOR";
    const auto widthOf = [&](double actualWidth) {
        text.actualWidth = actualWidth;
        OdGiFastExtCalc calculator;
        calculator.draw(add(text));
        return calculator.extents().diagonal().x;
    };
    const double own = widthOf(0);
    // A stored width a little below the measured one is taken over by squeezing the letters. One
    // of a tenth can't belong to this text any more, so the text keeps its own width.
    EXPECT_NEAR(widthOf(0.8 * own), 0.8 * own, 0.02 * own);
    EXPECT_NEAR(widthOf(0.1 * own), own, 0.02 * own) << "stale";
}

TEST_F(Vectorizer, DimensionWithoutBlockIsWordedByItsStyle) {
    const std::pair<void (*)(DimVars&), const char*> cases[] = {
        {[](DimVars&) {}, "12.3456"},
        {[](DimVars& v) { v.dimlfac = 100, v.dimdec = 3, v.dimzin = 8, v.dimdsep = ','; }, "1234,56"},
        {[](DimVars& v) { v.dimrnd = 0.25, v.dimdec = 2, v.dimpost = "%%c<> mm"; }, "∅12.25 mm"},
        {[](DimVars& v) { v.dimtol = true, v.dimtp = v.dimtm = 0.1, v.dimdec = v.dimtdec = 1; }, "12.3±0.1"},
        {[](DimVars& v) { v.dimlim = true, v.dimtp = 1, v.dimtm = 2, v.dimtdec = 0; }, "13|10"},
        {[](DimVars& v) { v.dimalt = true, v.dimdec = 0; }, "12 [313.58]"},
        {[](DimVars& v) { v.dimlunit = 4, v.dimdec = 2; }, "1'-0|1|4|\""},
        {[](DimVars& v) { v.dimlunit = 4, v.dimdec = 2, v.dimfrac = 2; }, "1'-0 1/4\""},
        {[](DimVars& v) { v.dimlfac = -10; }, "12.3456"},
    };
    for (const auto& [change, expected] : cases) {
        RotatedDimensionData dimension;
        // The second point is 7 higher than the first, but the dimension measures along x and
        // leaves that out.
        dimension.extension2 = {12.3456, 7, 0};
        dimension.dimensionLine = {0, 10, 0};
        dimension.style = addDimStyle(change);
        EXPECT_EQ(recorded(add(dimension)).texts.join('|').toStdString(), expected);
    }
}

TEST_F(Vectorizer, DimensionWithoutBlockRoundsAHalfUpThatItsCoordinatesHaveLost) {
    // Four places mean sixteenths. The fraction 0.09375 is exactly 1.5 of them and rounds up to 2,
    // or 1/8, even though the stored length is short of it by about 4e-12. The second length gives
    // 1.4992 and must still round down to 1/16.
    for (const auto& [length, expected] : {std::pair(43.093749999996362, "3'-7|1|8|\""), {43.0937, "3'-7|1|16|\""}}) {
        RotatedDimensionData dimension;
        dimension.extension2 = {length, 0, 0};
        dimension.dimensionLine = {0, 10, 0};
        dimension.style = addDimStyle([](DimVars& vars) { vars.dimlunit = 4, vars.dimdec = 4; });
        EXPECT_EQ(recorded(add(dimension)).texts.join('|').toStdString(), expected);
    }
}

TEST_F(Vectorizer, DimensionWithoutBlockWritesAboveItsLineEvenWhereItsTextWasMovedAlongIt) {
    RotatedDimensionData dimension;
    dimension.extension2 = {50, 0, 0};
    dimension.dimensionLine = {0, 10, 0};
    dimension.textPosition = {25, 10};
    // Extension lines that don't go past the dimension line leave its height of 10 as the top,
    // unless the text stands above it.
    dimension.style = addDimStyle([](DimVars& vars) { vars.dimtad = 1, vars.dimtxt = 4, vars.dimexe = 0; });
    const auto top = [&] { return extentsOf(dimension, database).maxPoint().y; };
    EXPECT_GT(top(), 14);
    // Moved, but still on the line: the text of height 4 stays above it, so the top is beyond 14.
    // At y = 5 it has left the line and stands below, and the top is that of the line itself.
    dimension.textMoved = true;
    EXPECT_GT(top(), 14);
    dimension.textPosition = {25, 5};
    EXPECT_NEAR(top(), 10, 0.1);
}

TEST_F(Vectorizer, DimensionWithoutBlockBendsTheLineOfARadiusTowardsATextBesideIt) {
    RadialDimensionData dimension;
    // The radius points towards (3, 4), but the text lies at (30, 8), off that direction. The line
    // therefore bends and runs level at y = 8 up to the text, whose left end is near x = 29 as it
    // is about 2 wide and centred on 30.
    dimension.chordPoint = {3, 4, 0};
    dimension.textPosition = {30, 8};
    dimension.textMoved = true;
    dimension.text = "HH";
    dimension.style = addDimStyle([](DimVars& vars) { vars.dimtxt = 1, vars.dimtoh = true; });
    OdGeExtents3d lines;
    for (const Recorder::Line& line : recorded(add(dimension)).lines)
        for (const OdGePoint3d& point : line.points)
            lines.addPoint(point);
    EXPECT_NEAR(lines.maxPoint().y, 8, 1e-6);
    EXPECT_NEAR(lines.maxPoint().x, 29, 1);
}

TEST_F(Vectorizer, DimensionWithoutBlockHasItsTextWhereTheStyleAndTheTextSay) {
    struct Case {
        int16_t justification;
        const char* text;
        // The expected centres of the text boxes, in the order in which the texts are drawn.
        std::vector<OdGePoint2d> middles;
    };
    // The dimension line runs from (0, 10) to (100, 10). An H is 4 high and wide, with a blank behind its strokes.
    const Case cases[] = {
        {0, "H", {{50, 13}}},
        {1, "H", {{9, 13}}},
        {2, "H", {{91, 13}}},
        {3, "H", {{-3, 13}}},
        {4, "H", {{97, 13}}},
        {0, "H\\XH", {{50, 13}, {50, 7}}},
        {3, "H\\XH", {{-3, 13}, {3, 13}}},
        {2, "H\\XH\\PH", {{91, 13}, {91, 7}, {91, 7 - 20 / 3.0}}},
    };
    for (const auto& [justification, text, middles] : cases) {
        RotatedDimensionData dimension;
        dimension.extension2 = {100, 0, 0};
        dimension.dimensionLine = {0, 10, 0};
        dimension.text = text;
        // The value is captured under a new name because C++17 doesn't let a lambda capture a
        // structured binding.
        dimension.style = addDimStyle([&, just = justification](DimVars& vars) {
            vars.dimjust = just, vars.dimtad = 1, vars.dimtxt = 4, vars.dimasz = 3, vars.dimgap = 1;
            vars.dimtih = vars.dimtoh = false;
        });
        // The text isn't marked as moved, so a stored position, at the origin or on the line, must
        // make no difference.
        for (const OdGePoint2d& stored : {OdGePoint2d(), OdGePoint2d(50, 10)}) {
            dimension.textPosition = stored;
            const auto boxes = recorded(add(dimension)).textBoxes;
            ASSERT_EQ(boxes.size(), middles.size());
            for (size_t i = 0; i < boxes.size(); ++i)
                EXPECT_LT(boxes[i].center().distanceTo(middles[i]), 0.5)
                    << justification << text << ": " << boxes[i].center().x << ',' << boxes[i].center().y;
        }
    }
}

TEST_F(Vectorizer, DimensionWithoutBlockHasTheLineTypesOfItsStyleElseItsOwn) {
    LinetypeData pattern;
    // Both line types have the same dashes, so only their ids tell them apart.
    pattern.dashes = {{1}, {-1}};
    const OdDbObjectId dashed = addSymbol("dashed", pattern), dotted = addSymbol("dotted", pattern);
    RotatedDimensionData dimension;
    dimension.extension2 = {50, 0, 0};
    dimension.dimensionLine = {0, 10, 0};
    dimension.linetype = dashed;
    dimension.style = addDimStyle([&](DimVars& vars) { vars.dimltex2 = dotted; });
    OdDbObjectIdArray linetypes;
    for (const Recorder::Line& line : recorded(add(dimension)).lines)
        if (line.isDashed)
            linetypes.push_back(line.look.linetype);
    // The order matters: the second line is an extension line with the style's own line type, and
    // the others fall back to that of the dimension.
    EXPECT_EQ(linetypes, (OdDbObjectIdArray{dashed, dotted, dashed, dashed}));
}

TEST_F(Vectorizer, WiresOfABodyAreCirclesAndArcsThroughThreePoints) {
    Solid3dData cone;
    // The same three points stand for a full circle in a wire of type 2 and, in one of type 3, for
    // the arc from the first through the second to the last. That arc is the upper half only, so
    // its box starts at y = 0.
    cone.wires = {{2, 0, 256, {{3, 0, 0}, {0, 3, 0}, {-3, 0, 0}}}};
    expectExtents(add(cone), {-3, -3}, {3, 3});
    cone.wires[0].type = 3;
    expectExtents(add(cone), {-3, 0}, {3, 3});
}

TEST_F(Vectorizer, WiresOfABodyMayHaveTheColourOfItsLayer) {
    Solid3dData solid;
    solid.layer = addLayer("cyan", 4);
    solid.color = OdCmEntityColor::fromRgb(0xCC2030);
    // A wire stores only an index. The one that matches the solid's own true colour gives back
    // that true colour unrounded, 256 stands for the layer, and 5 is taken as it is.
    for (const int color : {solid.color.colorIndex(), 256, 5})
        solid.wires.push_back({0, 0, int16_t(color), {{0, 0, 0}, {1, 0, 0}}});
    std::vector<OdCmEntityColor> colors;
    for (const Recorder::Line& line : recorded(add(solid)).lines)
        colors.push_back(line.look.color);
    EXPECT_EQ(colors, (std::vector<OdCmEntityColor>{solid.color, OdCmEntityColor::fromIndex(4),
                                                    OdCmEntityColor::fromIndex(5)}));
}

TEST_F(Vectorizer, ProxyGraphicsSurviveABadChunk) {
    ProxyEntityData proxy;
    // The first chunk claims two billion points and must be skipped without losing the ones after
    // it. Then a line is drawn moved by 5, and after the end of that transform a circle of radius
    // 1 around the origin; together they reach from (-1, -1) to (6, 2). The last transform is
    // never ended and the data breaks off.
    proxy.graphics = QByteArray(8, '\0') + chunk(6, 0x7FFFFFFF) + chunk(29, OdGeMatrix3d::translation({5, 0, 0})) +
                     chunk(14, 3) + chunk(6, 2, OdGePoint3d(0, 0, 0), OdGePoint3d(1, 2, 0)) + chunk(31) +
                     chunk(2, OdGePoint3d(), 1.0, OdGeVector3d::kZAxis) + chunk(29, OdGeMatrix3d::scaling(9)) +
                     "cut off here";
    const OdDbObjectId id = add(proxy);
    add(line({0, 0}, {1, 0}));
    expectExtents(id, {-1, -1}, {6, 2});
    EXPECT_EQ(recorded().lines.front().look.color.colorIndex(), 3);
    // The line added after the proxy keeps its size, so the scaling by 9 that was left open hasn't
    // leaked into the next entity.
    EXPECT_EQ(recorded().lines.back().points.back(), OdGePoint3d(1, 0, 0));

    // With 2 only the box of the proxy is drawn, whose third point is its upper right corner. With
    // 0 nothing is drawn.
    services.setVariable("PROXYSHOW", {OdResBuf::kRtInt32, int64_t(2)});
    EXPECT_EQ(recorded(id).lines.at(0).points.at(2), OdGePoint3d(6, 2, 0));
    services.setVariable("PROXYSHOW", {OdResBuf::kRtInt32, int64_t(0)});
    EXPECT_TRUE(recorded(id).lines.empty());
}

TEST_F(Vectorizer, AMultiPolygonWithoutAPictureIsAHatchWithOutlines) {
    ProxyEntityData proxy;
    proxy.originalClass.dxfName = "MPOLYGON";
    proxy.color = OdCmEntityColor::fromIndex(1);
    // A reference into the proxy, so that the lambda and the later insertions go on filling the
    // entity that is added below.
    OdResBufChain& groups = proxy.contents.groups;
    groups = {{100, "AcDbMPolygon"}, {10, OdGePoint3d()}, {210, OdGePoint3d(0, 0, 1)}, {2, "SOLID"}, {71, int64_t(1)}};
    const auto addRing = [&](const OdGePoint2dArray& points, double bulge) {
        groups.insert(groups.end(), {{92, int64_t(2)}, {73, int64_t(1)}, {72, int64_t(1)}});
        for (const OdGePoint2d& point : points)
            groups.insert(groups.end(), {{10, point.x}, {20, point.y}, {42, bulge}});
    };
    // Two points with a bulge of 1 make a full circle of radius 5. The square within it becomes a
    // hole.
    addRing({{-5, 0}, {5, 0}}, 1);
    addRing({{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, 0);
    // The fill has its own colour, 5, while the outlines keep the entity's 1. The offset moves
    // everything by 100 in x, which is why the points are tested there and the box runs from 95 to
    // 105.
    groups.insert(groups.end(), {{63, int64_t(5)}, {11, 100.0}, {21, 0.0}});

    const OdDbObjectId id = add(proxy);
    const Recorder filled = recorded(id);
    EXPECT_TRUE(filled.covers(100, 4.5));
    EXPECT_FALSE(filled.covers(100, 0));
    ASSERT_EQ(filled.areas.size(), 1u);
    EXPECT_EQ(filled.areaLooks[0].color.colorIndex(), 5);
    ASSERT_EQ(filled.lines.size(), 2u);
    EXPECT_EQ(filled.lines[0].look.color.colorIndex(), 1);
    expectExtents(id, {95, -5}, {105, 5});
}

TEST_F(Vectorizer, RegionExplodesIntoTheEdgesOfItsBody) {
    RegionData halfDisc;
    // A number after $ refers to a record, counted from 0 after the header, and -1 to none. Both
    // edges run from (2, 0) to (-2, 0), the first straight and the second along a circle of radius
    // 2. Being reversed, that one goes through (0, -2) and not through (0, 2). The transform at
    // the end moves the body by 10 in x.
    halfDisc.body = "400 0 1 0\nwriter\n1 1e-6 1e-10\n"
                    "edge $-1 $2 $3 $-1 $6 forward #\n edge $-1 $2 $3 $-1 $7 reversed #\n"
                    "vertex $-1 $0 $4 #\n vertex $-1 $0 $5 #\n point $-1 2 0 0 #\n point $-1 -2 0 0 #\n"
                    "straight-curve $-1 0 0 0 -1 0 0 I I #\n ellipse-curve $-1 0 0 0 0 0 1 2 0 0 1 I I #\n"
                    "transform $-1 1 0 0 0 1 0 0 0 1 10 0 0 1 no_rotate no_reflect no_shear #\n";
    const OdDbObjectId id = add(halfDisc);
    expectExtents(id, {8, -2}, {12, 0});

    std::vector<OdDbEntityPtr> pieces;
    ASSERT_EQ(id.open<OdDbEntity>()->explode(pieces), eOk);
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_TRUE(pieces[0]->data().is<LineData>());
    ASSERT_TRUE(pieces[1]->data().is<ArcData>());
    // The arc must have the direction and the transform applied, so that it passes through the
    // lowest point of the moved half disc.
    EXPECT_TRUE(arcOf(*pieces[1]->data().as<ArcData>()).isOn({10, -2, 0}));
}

TEST_F(Vectorizer, EdgesHaveTheColourThatTheirBodyStores) {
    // Two faces in red and green. The edges lie in the red one, between the two, and in the red one with their own
    // blue.
    QString body = "400 0 1 0\nwriter\n1 1e-6 1e-10\n"
                   "face #\n face #\n loop $0 #\n loop $1 #\n"
                   "color-adesk-attrib $-1 $-1 $-1 $0 1 #\n color-adesk-attrib $-1 $-1 $-1 $1 3 #\n";
    for (int y = 0; y < 3; ++y) {
        // Six records come before the first edge, and each edge brings six of its own. The edges
        // are therefore records 6, 12 and 18, with their vertices, points and curve right behind
        // them.
        const int edge = 6 + 6 * y;
        body += QString("edge $-1 $%1 $%2 $-1 $%3 forward #\n vertex $%4 #\n vertex $%5 #\n"
                        "point $-1 0 %6 0 #\n point $-1 1 %6 0 #\n straight-curve $-1 0 0 0 1 0 0 I I #\n")
                    .arg(edge + 1)
                    .arg(edge + 2)
                    .arg(edge + 5)
                    .arg(edge + 3)
                    .arg(edge + 4)
                    .arg(y);
    }
    // Connects the edges with the loops of the faces: 6 and 18 with the red face alone, and 12
    // with both. The attribute gives edge 18 its own colour.
    body += "coedge $6 $2 #\n coedge $12 $2 #\n coedge $12 $3 #\n coedge $18 $2 #\n"
            "color-adesk-attrib $-1 $-1 $-1 $18 5 #\n";
    Solid3dData solid;
    solid.body = body.toLatin1();
    solid.color = OdCmEntityColor::fromIndex(6);
    std::map<double, int> colors;
    for (const Recorder::Line& line : recorded(add(solid)).lines)
        colors[line.points[0].y] = line.look.color.colorIndex();
    // The edge between two faces of different colours can't take either, so it has the 6 of the
    // solid. An edge's own colour goes before that of its face.
    EXPECT_EQ(colors, (std::map<double, int>{{0, 1}, {1, 6}, {2, 5}}));
}

TEST_F(Vectorizer, SlantedLettersStaySlantedWhenTheirParagraphExplodes) {
    TextStyleData slanted;
    slanted.name = "slanted";
    slanted.oblique = 0.2;
    MTextData text;
    text.textHeight = 2;
    // The slant may come from nowhere, from a code within the text in degrees, or from the style
    // in radians. The exploded text has to carry it itself, as one value in radians.
    for (const auto& [contents, style, oblique] : {std::tuple("upright", OdDbObjectId(), 0.0),
                                                   {"\\Q15;inline", {}, qDegreesToRadians(15.0)},
                                                   {"style", database->addSymbol(std::move(slanted)), 0.2}}) {
        text.text = contents;
        text.style = style;
        const auto pieces = odDbGraphicsServices().explode(text, database);
        ASSERT_EQ(pieces.size(), 1u) << contents;
        EXPECT_NEAR(pieces[0]->as<TextData>()->oblique, oblique, 1e-6) << contents;
    }
}

TEST_F(Vectorizer, ACurveThatTurnsBackExplodesIntoFewLines) {
    LeaderData leader; // It runs to the left, and must arrive running to the right.
    leader.splined = true;
    leader.annotationType = 1;
    leader.points = {{717.8687154323397, 0, 0}, {0, 0, 0}};
    std::vector<OdDbEntityPtr> pieces;
    ASSERT_EQ(add(leader).open<OdDbEntity>()->explode(pieces), eOk);
    // The turn at the end is very tight, and a division into lines that follows it too finely
    // would not stop in time. The last line still has to end exactly at the last point.
    ASSERT_LT(pieces.size(), 2000u);
    EXPECT_EQ(pieces.back()->data().as<LineData>()->end, leader.points.back());
}

TEST_F(Vectorizer, ExternalReferenceIsReadOnceAndTakesTheHostsLayers) {
    const QTemporaryDir folder;
    const auto save = [&](const char* name) { database->writeFile(odCreateFile(folder.filePath(name)), {}); };
    // Adds to whichever database is current, so the same lambda serves the part and, after the
    // switch, the host.
    const auto addReference = [&](const char* name, const char* path) {
        const OdDbObjectId block = addBlock(name);
        database->edit<BlockRecordData>(block)->isXref = true;
        database->edit<BlockRecordData>(block)->xrefPath = path;
        add(reference(block, {100, 0}));
    };
    LineData wall = line({1, 0}, {2, 0});
    wall.layer = addLayer("walls", 1);
    add(wall);
    // The base point of the part. It is taken off when the part is inserted, so the wall that
    // starts at x = 1 ends up at 1 - 1 + 100 = 100.
    database->editHeader()->model.insbase = {1, 0, 0};
    // The part refers back to the host, which closes a circle that must not be followed for ever.
    addReference("back", "host.dwg");
    save("part.dwg");

    database = services.createDatabase();
    // The stored folder doesn't exist and the case differs, so the file has to be found by its
    // name next to the host. The second reference finds nothing and simply stays empty.
    addReference("part", "C:\\elsewhere\\PART.dwg");
    addReference("lost", "lost.dwg");
    addLayer("walls", 4);
    // A layer of the part goes by the name of the reference, a bar and its own name. The host's
    // colour 4 for it wins over the part's 1.
    database->edit<LayerData>(database->findSymbol(OdDbTableType::Layer, "walls"))->name = "part|walls";
    save("host.dwg");

    const auto lines = recorded().lines;
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].points[0], OdGePoint3d(100, 0, 0));
    EXPECT_EQ(lines[0].look.color.colorIndex(), 4);
}

TEST_F(Vectorizer, EmbeddedObjectShowsItsBitmap) {
    QImage image(60, 40, QImage::Format_RGB32);
    image.fill(Qt::red);
    // One pixel off the centre makes an image that is mirrored or shifted differ from the
    // original.
    image.setPixel(7, 3, qRgb(1, 2, 3));
    QBuffer bitmap;
    image.save(&bitmap, "BMP");

    const OdGePoint3d corners[] = {{0, 4, 0}, {6, 4, 0}, {6, 0, 0}, {0, 0, 0}};
    Ole2FrameData frame;
    frame.contents = "\x80\x55" + QByteArray(reinterpret_cast<const char*>(corners), sizeof corners) +
                     compoundFile("prefix" + bitmap.data());
    const OdDbObjectId id = add(frame);
    EXPECT_EQ(recorded(id).images, std::vector{image});
    expectExtents(id, {0, 0}, {6, 4});
    // The one line is the frame around the object. Hiding it leaves the extents as they are, since
    // the picture still fills them.
    EXPECT_EQ(recorded(id).lines.size(), 1u);
    setDictionaryVariable(*database, "OLEFRAME", "0");
    EXPECT_EQ(recorded(id).lines.size(), 0u);
    expectExtents(id, {0, 0}, {6, 4});

    // The directory's chain leads to a sector beyond the end of the file, and from there to itself.
    char* table = frame.contents.data() + 2 + sizeof corners + 512;
    // Skipping the two bytes, the corners and the header leads to the table. Entry 1 belongs to
    // the directory and now points to 100, whose entry points to itself. The reader must leave
    // that circle and still find the bitmap.
    qToLittleEndian<int32_t>(100, table + 4);
    qToLittleEndian<int32_t>(100, table + 4 * 100);
    EXPECT_EQ(recorded(add(frame)).images, std::vector{image});
}

TEST_F(Vectorizer, AnEmbeddedTableIsDrawnFromItsMetafile) {
    const Recorder table = recorded(
        add(pasted(metafileRecord(0x0626, {1, 2}) + metafileRecord(0x02FA, {0, 0, 0, 255, 0}) +
                   metafileRecord(0x012D, {0}) + metafileRecord(0x0214, {0, 0}) + metafileRecord(0x0213, {100, 200}) +
                   metafileRecord(0x02FB, {-20, 0, 0, 0, 0}, QByteArray(10, '\0')) + metafileRecord(0x012D, {1}) +
                   metafileRecord(0x0A32, {50, 20, 4, 0}, "12.5"))));
    EXPECT_EQ(table.texts, QStringList{"12.5"});
    ASSERT_FALSE(table.lines.empty());
    // The line runs across the whole picture, from its upper left at (0, 0) to (200, 100). In the
    // frame y points up, so it starts at (0, 4) and ends at (6, 0).
    EXPECT_EQ(table.lines[0].points, (OdGePoint3dArray{{0, 4, 0}, {6, 0, 0}}));
    EXPECT_EQ(table.lines[0].look.color, OdCmEntityColor(255, 0, 0));
}

TEST_F(Vectorizer, AnEmbeddedChartHasItsCurvesAndBars) {
    // What is drawn comes after a palette, a brush and a pen that can't be seen. Points are (x, y), else y comes first.
    const QByteArray start = metafileRecord(0x00F7, {0x300, 0}) + metafileRecord(0x02FC, {0, 255, 0, 0}) +
                             metafileRecord(0x02FA, {5, 0, 0, 0, 0}) + metafileRecord(0x012D, {1}) +
                             metafileRecord(0x012D, {2});
    const struct {
        const char* name;
        QByteArray record;
        std::vector<OdGePoint2d> inside, outside; // The frame is 6 wide and 4 high, the picture 200 and 100.
    } areas[] = {
        {"polygon", metafileRecord(0x0324, {3, 0, 100, 200, 100, 0, 0}), {{1, 1}}, {{5, 3}}},
        {"polygons",
         metafileRecord(0x0538, {2, 3, 3, 0, 100, 50, 100, 0, 50, 200, 100, 150, 100, 200, 50}),
         {{0.3, 0.3}, {5.7, 0.3}},
         {{3, 0.3}}},
        {"rectangle", metafileRecord(0x041B, {100, 100, 50, 0}), {{1, 1}}, {{1, 3}, {4, 1}}},
        {"round rectangle", metafileRecord(0x061C, {100, 200, 100, 200, 0, 0}), {{3, 2}}, {{0.1, 0.1}}},
        {"ellipse", metafileRecord(0x0418, {100, 200, 0, 0}), {{3, 2}, {0.2, 2}}, {{0.2, 3.8}}},
        {"pie", metafileRecord(0x081A, {0, 100, 50, 200, 100, 200, 0, 0}), {{4, 3}}, {{2, 3}, {4, 1}}},
        {"clipped",
         metafileRecord(0x0416, {100, 100, 0, 0}) + metafileRecord(0x041B, {100, 200, 0, 0}),
         {{1, 1}},
         {{4, 1}}},
        {"clipped no more",
         metafileRecord(0x0416, {1, 1, 0, 0}) + metafileRecord(0x012C, {0}) + metafileRecord(0x041B, {100, 200, 0, 0}),
         {{5, 1}},
         {}},
        {"nothing",
         metafileRecord(0x041B, {9, 9, 0, 0}) + metafileRecord(0x0940, {0x29, 0xAA, 0, 0, 0, 100, 200, 0, 0}),
         {},
         {{3, 2}}},
        {"brush", metafileRecord(0x0940, {0x21, 0xF0, 0, 0, 0, 100, 200, 0, 0}), {{3, 2}}, {}},
    };
    for (const auto& [name, record, inside, outside] : areas) {
        // Not const, because the sheet is taken out before the points are tested. It lies under
        // everything and would cover the points that must stay outside.
        Recorder chart = recorded(add(pasted(start + record)));
        ASSERT_FALSE(chart.areas.empty()) << name;
        chart.areas.erase(chart.areas.begin()); // The white sheet below.
        for (const OdGePoint2d& point : inside)
            EXPECT_TRUE(chart.covers(point.x, point.y)) << name;
        for (const OdGePoint2d& point : outside)
            EXPECT_FALSE(chart.covers(point.x, point.y)) << name;
    }
    // The clip ends at x = 100, in the middle of the second segment, so the curve stops at (100,
    // 50), which is (3, 2) in the frame.
    const QByteArray curve =
        metafileRecord(0x0416, {100, 100, 0, 0}) + metafileRecord(0x0325, {3, 0, 0, 50, 50, 150, 50});
    EXPECT_EQ(recorded(add(pasted(curve))).lines.at(0).points, (OdGePoint3dArray{{0, 4, 0}, {1.5, 2, 0}, {3, 2, 0}}));
}

TEST_F(Vectorizer, ImageIsFadedOrShowsItsName) {
    const QTemporaryDir folder;
    ImageDefinitionData definition;
    definition.path = folder.filePath("scan.png");
    RasterImageData raster;
    raster.fade = 40;
    // Passes an explicit copy, because addObject takes the record over and its path is needed
    // again below.
    raster.definition = database->addObject(ImageDefinitionData(definition), database->getNamedObjectsDictionaryId());
    add(raster);
    EXPECT_EQ(recorded().texts, QStringList{"scan.png"});

    QImage image(2, 2, QImage::Format_RGB32);
    image.fill(Qt::blue);
    image.save(definition.path);
    // The file was missing at the first drawing and must be noticed now that it exists. A fade of
    // 40 leaves 60 percent opacity: 255 * 0.6 = 153.
    const QImage shown = recorded().images.at(0);
    EXPECT_EQ(shown.pixel(0, 0), qRgba(0, 0, 255, 153));
    // Equal keys mean that both drawings share one image, which was therefore not faded twice.
    EXPECT_EQ(recorded().images.at(0).cacheKey(), shown.cacheKey());
}

TEST_F(Vectorizer, TransientDrawableKeepsItsStateToItself) {
    struct Mark : OdGiDrawable {
        OdDbEntityPtr preview;
        bool worldDraw(OdGiWorldDraw* context) const override {
            context->subEntityTraits().setColor(2);
            context->subEntityTraits().setSelectionMarker(7);
            // Pushed and never popped, and colour and marker aren't reset either. The vectorizer
            // has to restore its state itself once the drawable is done.
            context->geometry().pushModelTransform(OdGeMatrix3d::translation({5, 0, 0}));
            // The three points lie on one line, so no arc passes through them and they arrive as
            // they are.
            context->geometry().circularArc({0, 0, 0}, {1, 0, 0}, {2, 0, 0});
            context->geometry().draw(preview);
            return false;
        }
    };
    OdStaticRxObject<Mark> mark;
    const OdDbObjectId entity = add(line({0, 0}, {0, 1}));
    // A clone that isn't in the database. It is drawn within the mark and so moves by 5 with it,
    // while the original, drawn afterwards, must stay at 0 and have no marker.
    mark.preview = entity.openObject()->clone();

    Recorder recorder;
    OdGiVectorizer vectorizer(recorder);
    EXPECT_TRUE(vectorizer.draw(mark));
    vectorizer.draw(entity);
    ASSERT_EQ(recorder.lines.size(), 3u);
    EXPECT_EQ(recorder.lines[0].points.size(), 3u);
    EXPECT_EQ(recorder.lines[0].look.color.colorIndex(), 2);
    EXPECT_EQ(recorder.lines[0].marker, 7);
    EXPECT_EQ(recorder.lines[1].points[1], OdGePoint3d(5, 1, 0));
    EXPECT_EQ(recorder.lines[2].points[1], OdGePoint3d(0, 1, 0));
    EXPECT_EQ(recorder.lines[2].marker, -1);
}

TEST_F(Vectorizer, AllVersionsOfADrawingShowTheSameBodiesAndLeaders) {
    SKIP_WITHOUT_SAMPLES();
    std::map<OdDbHandle, OdGeExtents3d> first;
    for (const QString& file : sampleFiles({"sample_AC1015*", "sample_AC1018*", "sample_AC102*", "sample_AC1032*"})) {
        database = services.readFile(file);
        for (const OdDbObjectId id : odgiDrawOrder(database->getModelSpaceId())) {
            if (!id.data<ModelerData>() && !id.data<MLeaderData>() && !id.data<LeaderData>())
                continue;
            SCOPED_TRACE(file.toStdString() + " " + QString::number(id.handle(), 16).toStdString());
            OdGiFastExtCalc calculator;
            calculator.draw(id);
            ASSERT_TRUE(calculator.extents().isValidExtents());
            // The first file that has a handle sets the box, as emplace leaves an existing entry
            // alone. Later files with the same handle are compared with it.
            const OdGeExtents3d& box = first.emplace(id.handle(), calculator.extents()).first->second;
            expectExtents(id, box.minPoint().convert2d(), box.maxPoint().convert2d());
        }
    }
    // Makes sure that the loop really found bodies and leaders and didn't pass by skipping them
    // all.
    EXPECT_GT(first.size(), 5u);
}

TEST_F(Vectorizer, ATableWithoutItsBlockIsDrawnFromItsCells) {
    TableData table;
    table.position = {100, 50, 0};
    // Two rows of 10 and 8 and two columns of 30 and 20 make a table 50 wide and 18 high, which
    // hangs down from its position: y runs from 50 to 32.
    table.cells.groups = {{141, 10.0}, {141, 8.0}, {142, 30.0}, {142, 20.0}};
    // One cell that claims more than there is; the others are under it.
    table.cells.groups.insert(table.cells.groups.end(), {{171, int64_t(1)}, {175, int64_t(9)}, {176, int64_t(2)}});
    for (int i = 0; i < 5; ++i)
        table.cells.groups.insert(table.cells.groups.end(), {{171, int64_t(1)}, {173, int64_t(1)}, {1, "hidden"}});
    expectExtents(add(table), {100, 32}, {150, 50});
}

TEST_F(Vectorizer, AMultileadersTextThatRanDownwardsStandsAtItsLanding) {
    MLeaderData leader;
    leader.context.textHeight = 2;
    MLeaderRootData& root = leader.context.roots.emplace_back();
    root.lastPoint = {10, 0, 0};
    root.dogleg = OdGeVector3d::kXAxis;
    MLeaderTextData& text = leader.context.text.ensure();
    text.text = "note";
    text.flowDirection = 3;
    // The stored location is far off at x = 80. The flow direction marks a text that ran
    // downwards, for which the location isn't used, and the text starts at the landing near x =
    // 10.
    text.location = {80, 0, 0};
    EXPECT_NEAR(extentsOf(leader, database).maxPoint().x, 16, 4);
}

TEST_F(Vectorizer, AMultileaderWithoutDoglegRunsStraightToItsText) {
    MLeaderData leader;
    MLeaderRootData& root = leader.context.roots.emplace_back();
    root.lastPoint = {10, 0, 0};
    root.dogleg = OdGeVector3d::kXAxis;
    root.landingDistance = 5;
    // With its dogleg the leader line stops at the root's point, x = 10, and a second line adds
    // the landing of 5. Without it a single line goes to the text at 15, rather than stopping at
    // 10 and leaving a gap.
    root.lines.emplace_back().points = {{0, -9, 0}, {12, 0, 0}};
    const auto shown = recorded(add(leader)).lines;
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[0].points.back(), OdGePoint3d(10, 0, 0));
    EXPECT_EQ(shown[1].points.back(), OdGePoint3d(15, 0, 0));

    leader.look.dogleg = false;
    const auto hidden = recorded(add(leader)).lines;
    ASSERT_EQ(hidden.size(), 1u);
    EXPECT_EQ(hidden[0].points.back(), OdGePoint3d(15, 0, 0));
}

TEST_F(Vectorizer, TheGroundOfAMultileadersTextLiesBelowItsLine) {
    struct Order : OdGiPrimitiveSink {
        // One letter for each call, in the order of the calls. Only this order decides what lies
        // on top.
        std::string steps;
        void polyline(const OdGiTraversal&, OdSpan<const OdGePoint3d>, const OdGiStyle&) override { steps += 'l'; }
        void text(const OdGiTraversal&, const OdGiTextRun&, const OdGiStyle&) override { steps += 't'; }
        void fill(const OdGiTraversal&, OdSpan<const OdGiPath>, const OdGiStyle&) override { steps += 'f'; }
    } order;
    MLeaderData leader;
    MLeaderRootData& root = leader.context.roots.emplace_back();
    root.hasLastPoint = true;
    root.lines.emplace_back().points = {{-50, 0, 0}};
    MLeaderTextData& text = leader.context.text.ensure();
    text.text = "note";
    text.backgroundFill = true;
    OdGiVectorizer(order).draw(add(leader));
    // The ground comes first, then the text and then the line, so the ground covers neither of
    // them. Only the first three steps count; more may follow.
    EXPECT_EQ(order.steps.substr(0, 3), "ftl");
}

TEST_F(Vectorizer, ColumnsThatAreEntitiesWrapAtTheirOwnWidthAndTheLastOpensMore) {
    const OdDbObjectId application = registerApplication(*database, "ACAD");
    const auto mark = [](const char* name) { return OdResBuf(1000, OdString(name)); };
    const auto code = [](int64_t number) { return OdResBuf(1070, number); };
    MTextData text;
    text.width = 100;
    text.text = "HH HH\\NI";
    // The last column knows only its height. Its frame of 100 is too wide to break "HH HH", so the
    // width must come from the entity that links to it.
    setXData(text, application, {mark("ACAD_MTEXT_DEFINED_HEIGHT_BEGIN"), code(46), {1040, 9.0}});
    const OdDbObjectId last = add(text);
    text.text = "EE EE\\N";
    // The first entity stores the width 3 and the gap 47 and lists the other entity as the next
    // column. So both texts wrap at 3, and a column after the last one starts 3 + 47 = 50 further
    // on.
    setXData(text, application,
             {mark("ACAD_MTEXT_COLUMN_INFO_BEGIN"),
              code(48),
              {1040, 3.0},
              code(49),
              {1040, 47.0},
              mark("ACAD_MTEXT_COLUMN_INFO_END"),
              mark("ACAD_MTEXT_COLUMNS_BEGIN"),
              code(47),
              code(2),
              {1005, last},
              mark("ACAD_MTEXT_COLUMNS_END")});
    add(text);
    // The entity added first is drawn first. Its column break opens another column for the I,
    // whereas the break at the end of the other one leads to an entity that exists already.
    EXPECT_EQ(recorded().texts.join('|'), "HH|HH|I|EE|EE");
    OdGiFastExtCalc calculator;
    calculator.draw(last);
    EXPECT_NEAR(calculator.extents().maxPoint().x, 50, 0.5);
}

TEST_F(Vectorizer, ATextOfOneColumnWrapsAtTheWidthOfThatColumn) {
    MTextData text;
    text.text = "HH HH";
    // The frame of 3 is too narrow for both words. In the second text the stored column is 8 wide,
    // and that width goes before the frame's.
    text.width = 3;
    const OdDbObjectId narrow = add(text);
    setXData(text, registerApplication(*database, "ACAD"),
             {{1000, OdString("ACAD_MTEXT_COLUMN_INFO_BEGIN")},
              {1070, int64_t(48)},
              {1040, 8.0},
              {1000, OdString("ACAD_MTEXT_COLUMN_INFO_END")}});
    EXPECT_EQ(recorded(narrow).texts.join('|'), "HH|HH");
    EXPECT_EQ(recorded(add(text)).texts.join('|'), "HH HH");
}

TEST_F(Vectorizer, TheStoredWidthTellsWhetherATextWasWrapped) {
    MTextData text;
    text.text = "PROJECTION OF SOLIDS";
    const double whole = extentsOf(text, database).diagonal().x;
    // The frame is a little narrower than the text, which by itself leaves open whether the text
    // was wrapped or squeezed. A stored width of 0.65 fits the longer of two lines, and one of
    // 0.97 fits the whole text on one line.
    text.width = 0.98 * whole;
    for (const auto& [part, lines] : {std::pair(0.65, "PROJECTION OF|SOLIDS"), {0.97, "PROJECTION OF SOLIDS"}}) {
        text.actualWidth = part * whole;
        EXPECT_EQ(recorded(add(text)).texts.join('|'), lines);
    }
}

TEST_F(Vectorizer, ParagraphsComeOutAsLargeAsTheirAuthorsProgramMeasuredThem) {
    SKIP_WITHOUT_SAMPLES();
    int all = 0, alike = 0;
    for (const QString& file : sampleFiles({"desk.dwg", "chair.dwg", "sample_AC1032.dwg"})) {
        database = services.readFile(file);
        for (const OdDbObjectId id : database->allObjects()) {
            const auto* stored = id.data<MTextData>();
            // Very short texts are left out, as small differences between fonts weigh too much
            // there, and so are those with a background.
            if (!stored || stored->actualWidth < 3 * stored->textHeight || stored->background)
                continue;
            MTextData level = *stored;
            // Turned level, since the stored width and height are measured along the text while
            // the extents follow the axes of the world.
            level.direction = OdGeVector3d::kXAxis;
            const OdGeVector3d size = extentsOf(level, database).diagonal();
            ++all;
            // Counts a paragraph as alike if its width is within 15 percent and its height within
            // one letter height, so a line more or less doesn't pass. Nine in ten must be alike,
            // as the fonts may differ.
            alike += std::abs(size.x / stored->actualWidth - 1) < 0.15 &&
                     std::abs(size.y - stored->actualHeight) < stored->textHeight;
        }
    }
    EXPECT_GT(all, 50);
    EXPECT_GT(alike, all * 9 / 10) << "of " << all;
}
