/*
 * Draws small drawings that each gather one family of cases and compares the rendered picture with
 * a stored image. A draw function fills a Sketch, kSubjects pairs it with a name and a background,
 * and the Golden fixture turns the current subject into a device that the tests update before they
 * read its frame. The software and the OpenGL renderer are held to the same image, and the
 * software one must also give the same pixels when the picture is cut into tiles. A last test
 * compares a recorded vector picture with the screen directly, without a stored image.
 */
#include "kit/db/xdata.h"
#include "kit/gs/module.h"
#include "kit/gs/vector_picture.h"
#include "tests/support/pictures.h"
#include "tests/support/sketch.h"

#include <QPainter>

namespace {

// The small circle added with each label marks its alignment point, so a wrong mode shows in the
// picture as letters that sit wrongly against their circle.
void drawTexts(Sketch& sketch) {
    for (int horizontal = 0; horizontal < 3; ++horizontal) {
        for (int vertical = 0; vertical < 4; ++vertical) {
            // Columns stand at x = 10, 60 and 110, rows at y = 100, 116, 132 and 148, which makes
            // twelve labels.
            const OdGePoint2d at(10 + horizontal * 50, 100 + vertical * 16);
            TextData label = text("Ag2", at, 6);
            label.horizontalMode = TextData::HorizontalMode(horizontal);
            label.verticalMode = TextData::VerticalMode(vertical);
            sketch.add(label);
            sketch.add(circle(at, 1), 1);
        }
    }
    // In text, %%u switches the underline on and off, %%d is the degree sign and %%p is
    // plus-minus, so just the first letter is underlined.
    TextData slanted = text("%%uØ%%u 45%%d %%p0.1", {10, 60}, 7);
    slanted.oblique = slanted.rotation = 0.25;
    sketch.add(slanted, 5);
    TextData mirrored = text("Mirror", {50, 40}, 7);
    mirrored.generation = TextData::MirroredInX;
    sketch.add(mirrored, 6);
    TextData fitted = text("FIT", {10, 20}, 7);
    // Fitted text is squeezed or stretched to run from its position to the alignment point, here
    // 90 units from x = 10 to x = 100, while the height stays 7.
    fitted.horizontalMode = TextData::Fit;
    fitted.alignment = {100, 20};
    sketch.add(fitted, 3);
    // Heights halve from 4 through 2, 1 and 0.5 to 0.25, which leads down to letters too small to
    // read in a picture of this size.
    for (int i = 0; i < 5; ++i)
        sketch.add(text("smaller and smaller", {125, 50.0 - 7 * i}, 4.0 / (1 << i)));

    MTextData paragraph;
    // The codes cover colour (C), relative height (H), a new paragraph (P), a stacked fraction (S)
    // and underlining (L to l). Braces end the effect of what is set inside them. The Chinese and
    // Cyrillic words need glyphs beyond the Latin ones.
    paragraph.text = "会议室 {\\C1;red} and {\\H1.5x;large} words that wrap\\PСклад \\S1/2; \\Lunder\\l";
    paragraph.location = {125, 150, 0};
    paragraph.textHeight = 7;
    paragraph.width = 105;
    sketch.add(paragraph);
}

void drawHatches(Sketch& sketch) {
    // Three nested loops: a rectangle with one curved edge, a circle, and a small rectangle in the
    // middle of that circle. Three levels are what makes the hatch styles differ from one another.
    const auto ring = [](double x, double y) {
        HatchData hatch = solidHatch(
            {rectangle(x, y, 45, 40), {{x + 10, y + 20}, {x + 35, y + 20}}, rectangle(x + 18, y + 16, 9, 8)});
        // A bulge is the tangent of a quarter of the arc's angle, so 0.3 bends the third edge by
        // about 67 degrees.
        hatch.loops[0].bulges = {0, 0, 0.3, 0};
        hatch.loops[0].flags |= HatchLoopData::External;
        // Two vertices with bulge 1 are two half circles, here a full circle of radius 12.5 around
        // (x + 22.5, y + 20).
        hatch.loops[1].bulges = {1, 1};
        hatch.loops[1].flags |= HatchLoopData::Outermost;
        return hatch;
    };
    const auto patterned = [&](double x, double y, std::vector<HatchData::PatternLine> lines) {
        HatchData hatch = ring(x, y);
        hatch.solidFill = false;
        hatch.patternName = "LINES";
        hatch.patternLines = std::move(lines);
        return hatch;
    };
    // Style 0 fills every other level, 1 just the outermost area, and 2 ignores the inner loops.
    for (int style = 0; style < 3; ++style) {
        HatchData hatch = patterned(style * 50, 110, {{OdPI4, {}, {-2, 2}}});
        hatch.style = int16_t(style);
        sketch.add(hatch, 5);
    }
    // The second family runs upwards in dashes of 4 with gaps of 4. Its offset (4, 4) also shifts
    // each next line by one dash, so neighbouring dashes alternate.
    sketch.add(patterned(150, 110, {{0, {}, {0, 4}}, {OdPI2, {}, {4, 4}, {4, -4}}}), 1);
    // A dash of length 0 is a dot. The dots are 3 apart, and each row is shifted by 1.5, half that
    // distance.
    sketch.add(patterned(200, 110, {{0, {}, {1.5, 3}, {0, -3}}}));
    sketch.add(ring(0, 55), 3);
    sketch.add(patterned(50, 55, {{0, {}, {0, 0.01}}}), 1);
    // Added before the transparent hatch over the same place, so that it has something to show
    // through.
    sketch.add(line({100, 55}, {145, 100}));
    HatchData glass = ring(100, 55);
    glass.transparency = OdCmTransparency::fromAlpha(100);
    sketch.add(glass, 6);
    // The outline crosses itself at (172.5, 75), which leaves two triangles that meet in a point.
    sketch.add(solidHatch({{{150, 55}, {195, 95}, {195, 55}, {150, 95}}}), 4);

    double x = 0;
    for (const char* name : {"LINEAR", "CYLINDER", "SPHERICAL", "INVHEMISPHERICAL", "CURVED"}) {
        // std::exchange hands out the old x and moves on by 50, so the rings start at 0, 50, 100,
        // 150 and 200.
        HatchData hatch = ring(std::exchange(x, x + 50), 0);
        hatch.gradient.ensure() = {true, false, 0, 0, 0, {{0, OdCmColor(0, 0, 255)}, {1, OdCmColor(255, 255, 0)}},
                                   name};
        sketch.add(hatch);
    }
}

void drawLinetypes(Sketch& sketch) {
    // Positive lengths are strokes, negative ones gaps, and 0 is a dot, as the next pattern shows.
    const OdDbObjectId dashed = sketch.linetype("DASHED", {8, -4});
    const OdDbObjectId center = sketch.linetype("DASHDOT", {10, -3, 0, -3});
    const OdDbObjectId gas = sketch.linetype("GAS", {15, -2, -12});
    // The gap keeps its length of 2 but now carries the word, and the gap of 12 after it leaves
    // room for the letters.
    sketch.database->edit<LinetypeData>(gas)->dashes[1] = {-2, LinetypeData::HasText, 0, "GAS", {}, {0, -1.5}, 3};
    // The entity is taken by value, so a caller's object stays as it was and any entity type with
    // these fields will do.
    const auto add = [&](auto entity, OdDbObjectId linetype, int color, double scale = 1, int weight = 0) {
        entity.linetype = linetype;
        entity.linetypeScale = scale;
        entity.lineWeight = OdLineWeight(weight);
        sketch.add(entity, color);
    };
    add(line({0, 150}, {240, 150}), dashed, 7);
    add(line({0, 142}, {240, 142}), center, 1);
    add(line({0, 134}, {240, 134}), gas, 5);
    // At this scale the pattern of 12 units shrinks to 0.12, which repeats 2000 times along the
    // line, so single dashes cannot be told apart.
    add(line({0, 126}, {240, 126}), dashed, 3, 0.01);
    add(line({0, 118}, {240, 108}), center, 6, 2, 100);
    add(circle({25, 75}, 24), center, 1);
    add(circle({85, 75}, 26), gas, 5);
    EllipseData ellipse;
    ellipse.center = {175, 75, 0};
    ellipse.majorAxis = {50, 8, 0};
    ellipse.axisRatio = 0.35;
    add(ellipse, dashed, 7, 0.5, 50);

    // The same zigzag twice, 80 units apart, differing in nothing but whether the pattern runs on
    // through the corners.
    for (const bool through : {false, true}) {
        const double x = through ? 80 : 0;
        PolylineData zigzag =
            polyline({{x, 0}, {x + 5, 8}, {x + 10, 0}, {x + 30, 35}, {x + 70, 5}}, {0, 0, 0, -0.5, 0});
        zigzag.linetypeRunsThrough = through;
        add(zigzag, dashed, 4);
    }
    // Each segment has a start and an end width: a curved taper from 1 to 5, an even piece, then a
    // jump to 14 that narrows to 0 and forms the head. The last pair belongs to no segment, since
    // the polyline is open.
    PolylineData arrow = polyline({{160, 5}, {200, 25}, {225, 20}, {240, 15}}, {-0.4, 0, 0, 0});
    arrow.widths = {{1, 5}, {5, 5}, {14, 0}, {0, 0}};
    sketch.add(arrow, 30);
    // A ray has no far end, so its dashes must stop where the picture does.
    RayData ray;
    ray.basePoint = {150, 40, 0};
    ray.direction = {1, 0.1, 0};
    add(ray, dashed, 8);
}

// The outline and the circle are the things measured. The dimensions share one style, whose scale
// of 30 makes arrows and letters large enough to see.
void drawDimensions(Sketch& sketch) {
    DimStyleData style;
    style.name = "LARGE";
    style.vars.dimscale = 30;
    style.vars.dimdec = 1;
    const OdDbObjectId styleId = sketch.database->addSymbol(std::move(style));
    sketch.add(polyline({{0, 0}, {100, 0}, {100, 40}, {0, 90}}, {}, true), 8);
    sketch.add(circle({170, 50}, 35), 8);

    RotatedDimensionData width;
    width.style = styleId;
    width.extension2 = {100, 0, 0};
    width.dimensionLine = {100, -20, 0};
    width.textPosition = {50, -20};
    sketch.add(width, 1);
    // Points are given as an editor would store them: (108, 56) lies square to the slope from its
    // corner (100, 40), and the text at (58, 81) is the slope's middle (50, 65) moved by the same
    // (8, 16).
    AlignedDimensionData slope;
    slope.style = styleId;
    slope.extension1 = {0, 90, 0};
    slope.extension2 = {100, 40, 0};
    slope.dimensionLine = {108, 56, 0};
    slope.textPosition = {58, 81};
    sketch.add(slope, 5);
    // The chord point is (21, 28) from the centre, exactly the radius of 35, and the text lies
    // further out in the same direction.
    RadialDimensionData radius;
    radius.style = styleId;
    radius.center = {170, 50, 0};
    radius.chordPoint = {191, 78, 0};
    radius.textPosition = {206, 98};
    sketch.add(radius, 3);

    // The copy still has the values of the first dimension, but its block draws elsewhere, from x
    // = 135 to 205. The picture thus tells whether the block was used or the dimension was built
    // anew.
    RotatedDimensionData stored = width;
    stored.block = sketch.beginBlock("*D1");
    sketch.add(line({135, -20}, {205, -20}), 0);
    sketch.add(text("from its block", {138, -17}, 6), 0);
    sketch.endBlock();
    sketch.add(stored, 6);
}

// The parts of FLAG take their colour in different ways: 0 from the reference, 256 from the layer,
// or a fixed number. The references then vary colour, layer, scale and nesting to show how these
// are passed down.
void drawBlocks(Sketch& sketch) {
    const OdDbObjectId green = sketch.layer("green", 3), magenta = sketch.layer("magenta", 6);
    const OdDbObjectId flag = sketch.beginBlock("FLAG");
    sketch.add(polyline({{0, 0}, {0, 30}, {20, 30}, {20, 15}, {0, 15}}, {0, 0, -0.6, 0, 0}), 0);
    sketch.add(solidHatch({{{0, 0}, {12, 0}, {0, 8}}}));
    sketch.add(text("Fp", {3, 19}, 8), 256, green);
    sketch.add(circle({14, 7}, 4), 1);
    // Beginning another block ends work on the one before, so one endBlock() is enough for both.
    const OdDbObjectId pair = sketch.beginBlock("PAIR");
    sketch.add(reference(flag, {2, 0}), 0);
    sketch.add(reference(flag, {-2, 0}, {-1, 1, 1}), 5);
    // PAIR refers to itself here. Whatever walks the blocks must break the cycle, or it would
    // never finish.
    sketch.add(reference(pair, {0, 5}));
    sketch.endBlock();

    sketch.add(reference(flag, {0, 100}));
    sketch.add(reference(flag, {40, 100}, {1.8, 0.8, 1}, 0.4), 4, magenta);
    sketch.add(reference(pair, {120, 100}), 30, magenta);
    // One negative scale mirrors the pair, and the flag that is already mirrored inside it comes
    // out the right way round again.
    sketch.add(reference(pair, {195, 140}, {1.3, -1.3, 1}, -0.3), 256, green);
    // Six flags, three across and two up. At 0.8 each is 16 wide and 24 high, so the spacings of
    // 26 and 35 keep them apart.
    MInsertBlockData array;
    array.block = flag;
    array.scale = OdGeScale3d(0.8);
    array.columns = 3;
    array.rows = 2;
    array.columnSpacing = 26;
    array.rowSpacing = 35;
    sketch.add(array, 5);

    const OdDbObjectId clipped = sketch.add(reference(pair, {165, 0}, OdGeScale3d(2.5)), 1, magenta);
    SpatialFilterData filter;
    // The outline has a notch at (0, 20), so clipping to its bounding box or its hull would give
    // another picture.
    filter.points = {{-25, 3}, {18, -2}, {10, 32}, {0, 20}, {-12, 34}};
    // A clip is no field of the reference: it hangs in the reference's extension dictionary, under
    // ACAD_FILTER and then SPATIAL.
    sketch.database->addToDictionary(ensureExtension(clipped, {"ACAD_FILTER"}), "SPATIAL", std::move(filter));
}

void drawOrder(Sketch& sketch) {
    for (int i = 0; i < 12; ++i)
        sketch.add(line({0, i * 10.0}, {200, i * 10.0 + 20}), 8);
    const OdDbObjectId first = sketch.add(solidHatch({rectangle(10, 10, 50, 50)}), 1);
    sketch.add(solidHatch({rectangle(30, 30, 50, 50)}), 3);
    sketch.add(solidHatch({rectangle(50, 50, 50, 50)}), 5);
    // Origin and two side vectors span a slanted area that hides the lines and part of the third
    // square. The text is added afterwards and therefore stays visible on it.
    WipeoutData wipeout;
    wipeout.origin = {85, 20, 0};
    wipeout.u = {80, 20, 0};
    wipeout.v = {-15, 60, 0};
    sketch.add(wipeout);
    sketch.add(text("on top", {95, 50}, 12));

    SortentsTableData table;
    table.block = sketch.database->getModelSpaceId();
    // The table replaces the handle by which the first square is sorted with a high one, so it
    // comes to lie over the second, which was added later.
    table.entries.push_back({first, 0xFFFFF});
    const OdDbObjectId dictionary = ensureExtension(table.block);
    sketch.database->addToDictionary(dictionary, "ACAD_SORTENTS", std::move(table));
}

void drawViewports(Sketch& sketch) {
    const OdDbObjectId furniture = sketch.layer("furniture", 1);
    PolylineData walls = polyline(rectangle(0, 0, 1000, 700), {}, true);
    walls.lineWeight = OdLineWeight(140);
    sketch.add(walls, 5);
    sketch.add(solidHatch({rectangle(100, 100, 500, 200)}), 256, furniture);
    sketch.add(text("Plan", {150, 400}, 200));
    CircleData table = circle({800, 200}, 150);
    table.linetype = sketch.linetype("DASHED", {6, -3});
    sketch.add(table, 3);

    // What is added from here on goes to the sheet, so the model has to be complete before.
    sketch.beginSheet();
    // A height of 800 in a frame of 80 gives a scale of 1 to 10, and the width of 120 then shows
    // 1200 units, enough for the whole plan.
    sketch.add(viewport({70, 140}, {120, 80}, {500, 350}, 800));
    ViewportData twisted = viewport({205, 140}, {120, 80}, {300, 500}, 900);
    twisted.camera.twist = 0.4;
    // Frozen in this viewport alone; the others still show the hatch on that layer.
    twisted.frozenLayers = {furniture};
    sketch.add(twisted);
    ViewportData round = viewport({50, 50}, {80, 80}, {600, 300}, 500);
    round.clipped = true;
    // The clip is an entity of the sheet and is referred to by id, so it has to be added before
    // the viewport.
    round.clipEntity = sketch.add(circle({50, 50}, 40));
    sketch.add(round);
    ViewportData slanted = viewport({150, 50}, {90, 70}, {}, 1100);
    slanted.camera.target = {500, 350, 0};
    slanted.camera.direction = {300, -900, 800};
    slanted.camera.perspective = true;
    sketch.add(slanted);
    ViewportData off = viewport({235, 50}, {60, 70}, {500, 350}, 800);
    off.off = true;
    sketch.add(off);
}

/// A ball of facets that share their corners.
SubDMeshData ball(const OdGePoint3d& center, double radius) {
    // 13 rows of 24 vertices make 312, and the 12 bands between them hold 288 faces. The rows at
    // the poles are 24 vertices in one place, which turns the faces there into triangles.
    constexpr int kRound = 24, kHigh = 12;
    SubDMeshData mesh;
    for (int row = 0; row <= kHigh; ++row) {
        for (int column = 0; column < kRound; ++column) {
            const double up = OdPI * row / kHigh, around = Od2PI * column / kRound;
            const OdGeVector3d way(std::sin(up) * std::cos(around), std::sin(up) * std::sin(around), -std::cos(up));
            mesh.vertices.push_back(center + way * radius);
            // The last column joins the first again. For row 0 and column 23 the face reads 4, 23,
            // 0, 24, 47: the corner count, then the indices.
            const int below = row * kRound, next = (column + 1) % kRound;
            // The top row has vertices but no band above it. Faces may name vertices of the next
            // row before these are added, as the mesh is used when complete.
            if (row < kHigh)
                for (const int entry :
                     {4, below + column, below + next, below + kRound + next, below + kRound + column})
                    mesh.faces.push_back(entry);
        }
    }
    return mesh;
}

/// A box of faces, a pipe, a thick solid, a ball, and a text that runs through them; in all styles.
void drawShading(Sketch& sketch) {
    const OdGePoint2d ring[] = {{20, 20}, {70, 20}, {70, 70}, {20, 70}};
    FaceData side;
    for (int i = 0; i < 4; ++i) {
        const OdGePoint2d a = ring[i], b = ring[(i + 1) % 4];
        side.corners = {OdGePoint3d(a), OdGePoint3d(b), {b.x, b.y, 50}, {a.x, a.y, 50}};
        sketch.add(side, 3);
    }
    // The last side is reused for the lid; all four corners are overwritten.
    for (int i = 0; i < 4; ++i)
        side.corners[size_t(i)] = {ring[i].x, ring[i].y, 50};
    sketch.add(side, 3);
    CircleData pipe = circle({130, 45}, 25);
    pipe.thickness = 60;
    sketch.add(pipe, 4);
    SolidData block;
    // A solid lists its corners in a zigzag, the third above the first. In the order of an outline
    // it would come out as a bow tie.
    block.corners = {OdGePoint2d(20, 110), {60, 110}, {20, 150}, {60, 150}};
    block.thickness = 20;
    sketch.add(block);
    sketch.add(ball({120, 130, 30}, 30), 30);
    sketch.add(text("through them", {0, 85}, 15), 5);
    LineData heavy = line({0, 45}, {180, 45});
    heavy.lineWeight = OdLineWeight(211);
    sketch.add(heavy, 1);

    sketch.beginSheet();
    // Modes 2 to 4 fill the upper row and 5 and 6 the lower one. Frames of 88 at steps of 92 leave
    // gaps of 4.
    for (int mode = 2; mode <= 6; ++mode) {
        const int place = mode - 2;
        ViewportData view = viewport({45.0 + 92 * (place % 3), place < 3 ? 145.0 : 50.0}, {88, 88}, {}, 190);
        view.camera.target = {90, 85, 20};
        view.camera.direction = {-300, -500, 400};
        view.camera.perspective = mode == 5;
        view.shading.renderMode = uint8_t(mode);
        sketch.add(view);
    }
}

/// Texts that run along lines into the distance, up to a mark at the end of each, beside tiles and two gradients.
void drawPerspective(Sketch& sketch) {
    HatchData tiles = solidHatch({rectangle(150, 0, 60, 600)});
    tiles.solidFill = false;
    // Horizontal and vertical lines give tiles of 20. The slanted dashes repeat after 28.284, the
    // diagonal of a tile, so they keep their place in every tile.
    tiles.patternLines = {{0, {}, {0, 20}}, {OdPI2, {}, {20, 0}}, {OdPI4, {}, {-10, 10}, {10, -18.284}}};
    sketch.add(tiles, 3);
    for (const double y : {0, 300}) {
        HatchData ramp = solidHatch({rectangle(220, y, 60, 280)});
        ramp.gradient.ensure() = {true,    false, OdPI2, 0, 0, {{0, OdCmColor(0, 0, 255)}, {1, OdCmColor(255, 255, 0)}},
                                  "LINEAR"};
        sketch.add(ramp);
    }
    for (int i = 0; i < 3; ++i) {
        TextData label = text("out of the way, as far as this", {i * 60.0, 0}, 20);
        label.horizontalMode = TextData::Fit;
        label.rotation = OdPI2;
        label.alignment = {i * 60.0, 600};
        sketch.add(label);
        sketch.add(line({i * 60.0 + 5, 0}, {i * 60.0 + 5, 600}), 1);
        // The mark lies 3 units beyond the end of the fitted text, so a text that ends too early
        // or too late stands out against it.
        sketch.add(line({i * 60.0 - 20, 603}, {i * 60.0 + 5, 603}), 5);
    }
    sketch.beginSheet();
    ViewportData view = viewport({140, 100}, {250, 170}, {}, 260);
    view.camera.target = {110, 200, 0};
    view.camera.direction = {100, -250, 160};
    view.camera.perspective = true;
    sketch.add(view);
}

struct Subject {
    const char* name;
    void (*draw)(Sketch&);
    OdRgb background;
};

// Lets the test framework print a subject by name when a test fails.
std::ostream& operator<<(std::ostream& out, const Subject& subject) {
    return out << subject.name;
}

// The name becomes both the image's file name and the end of the test's name, so it must be unique
// and hold just letters, digits and underscores.
const Subject kSubjects[] = {
    {"texts", drawTexts, kWhite},           {"hatches", drawHatches, kWhite}, {"linetypes", drawLinetypes, kBlack},
    {"dimensions", drawDimensions, kWhite}, {"blocks", drawBlocks, kBlack},   {"draw_order", drawOrder, 0x202830},
    {"viewports", drawViewports, kWhite},   {"shading", drawShading, kWhite}, {"perspective", drawPerspective, kWhite},
};

class Golden : public testing::TestWithParam<Subject> {
protected:
    OdGsLayoutHelperPtr show(bool useOpenGL) {
        Sketch sketch;
        GetParam().draw(sketch);
        // The layout is asked for after draw(), since a subject may have begun a sheet.
        OdGsPictureOptions options{{600, 400}, sketch.database->currentLayoutId(), {}, GetParam().background};
        options.useOpenGL = useOpenGL;
        const OdGsLayoutHelperPtr device = odgsSetUpPicture(*sketch.database, options);
        device->viewAt(0)->zoom(0.95);
        return device;
    }

    testing::AssertionResult matches(const QImage& picture) {
        return matchesGolden(picture, QString("tests/gs/goldens/%1.png").arg(GetParam().name));
    }
};

TEST_P(Golden, InSoftware) {
    const OdGsLayoutHelperPtr device = show(false);
    device->update();
    EXPECT_TRUE(matches(device->frame()));
}

TEST_P(Golden, ThroughOpenGL) {
    const OdGsLayoutHelperPtr device = show(true);
    device->update();
    EXPECT_TRUE(matches(device->frame()));
}

/// However it is cut: plots come in tiles, and each processor paints bands, which may begin at any row.
TEST_P(Golden, InTiles) {
    const OdGsLayoutHelperPtr device = show(false);
    device->update();
    const QRect all({0, 0}, device->frame().size());
    const QImage whole = device->renderTile(all);
    // The first size divides neither side: in a frame of 600 by 400 the last tiles are 35 wide and
    // 15 high. The others are bands of the full width, down to a single row.
    for (const QSize size : {QSize(113, 77), QSize(all.width(), 200), QSize(all.width(), 1)}) {
        int differing = 0;
        for (int y = 0; y < all.height(); y += size.height()) {
            for (int x = 0; x < all.width(); x += size.width()) {
                const QRect tile = QRect({x, y}, size) & all;
                // The absolute value keeps a negative result for one tile from cancelling the
                // differences of others.
                differing += std::abs(differingPixels(device->renderTile(tile), whole.copy(tile)));
            }
        }
        // The short pieces of a curve are joined from where a tile or band begins, which may change a shade. The bands
        // of the whole picture go by time.
        EXPECT_LE(differing, 3) << size.width() << " x " << size.height();
    }
}

TEST(Perspective, AGradientLooksOnPaperAsOnTheScreen) {
    Sketch sketch;
    drawPerspective(sketch);
    const OdGsLayoutHelperPtr device =
        odgsSetUpPicture(*sketch.database, {{600, 400}, sketch.database->currentLayoutId()});
    device->update();
    QImage paper(device->frame().size(), QImage::Format_RGB32);
    QPainter painter(&paper);
    constexpr double kPixelsPerInch = 100;
    // The recording is in its own units per inch, so this scale brings it to 100 pixels per inch,
    // the resolution passed to record().
    painter.scale(kPixelsPerInch / OdGsVectorPicture::kUnitsPerInch, kPixelsPerInch / OdGsVectorPicture::kUnitsPerInch);
    device->record(kPixelsPerInch).paint(painter, nullptr);
    // Just a patch within the gradient is compared, but without tolerance; edges and letters may
    // differ between the two ways.
    const QRect onGradient(450, 190, 50, 120);
    EXPECT_EQ(differingPixels(paper.copy(onGradient), device->frame().copy(onGradient)), 0);
}

INSTANTIATE_TEST_SUITE_P(Pictures, Golden, testing::ValuesIn(kSubjects),
                         [](const auto& info) { return info.param.name; });

} // namespace
