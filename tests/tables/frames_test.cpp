/*
 * Checks the steps that find sheets and what belongs to them, on plain strokes and texts instead
 * of a drawing. findFrames() takes lines and texts and gives the outer border, the inner border
 * and the title block of every sheet. The later steps, identifyRegions(), removeSymbols() and
 * collectFrameNotes(), work in place on a WfTableFrame that a test fills by hand: they add regions
 * or notes and take away strokes or texts.
 */
#include "core/tables/recognition/frame_content.h"
#include "core/tables/recognition/frames/frame_finder.h"
#include "core/tables/recognition/region_outlines.h"
#include "core/tables/recognition/regions.h"
#include "core/tables/recognition/titles.h"
#include "tests/tables/plain_data.h"

#include <gtest/gtest.h>

namespace {

const WfTableIdentifyOptions kOptions = vardellOrmTableOptions();

WfTableLines box(double x, double y, double width, double height) {
    return edgesOf({{x, y}, {x + width, y + height}});
}

// The entity set is empty, so the result rests on the given lines and texts alone. The ids that
// findFrames() hands out are dropped.
std::vector<WfFrameBorder> framesOf(const WfTableLines& lines, const WfTableTexts& texts) {
    WfEntityIds entities;
    return findFrames(WfTableEntitySet({}, {}), lines, texts, kOptions, entities);
}

// Takes the lower left corner and the size. The ASSERT leaves this helper before an empty optional
// is dereferenced, but the calling test goes on.
void expectRect(const std::optional<OdGeExtents2d>& rect, double x, double y, double width, double height) {
    ASSERT_TRUE(rect);
    EXPECT_TRUE(pointsNear(rect->minPoint(), {x, y}, 0.01)) << rect->minPoint().x << ' ' << rect->minPoint().y;
    EXPECT_TRUE(pointsNear(rect->maxPoint(), {x + width, y + height}, 0.01))
        << rect->maxPoint().x << ' ' << rect->maxPoint().y;
}

/// Two of the labels of a title block.
WfTableTexts labelsAt(double x, double y) {
    return {textAt("图 号", x, y, 0, 3), textAt("比例尺", x, y + 10, 0, 3)}; // not translated
}

TEST(TableFrames, TitleBlocksOfLooseLinesAreFoundInSheetsOfOneBorder) {
    // The whole sheet is the only closed rectangle; the title block is drawn with two lines.
    const struct {
        const char* name;
        WfTableLines titleBlock;
        WfTableTexts labels;
        // Each title block borrows its other two sides from the inner border: strokes at x = 700
        // and y = 500 close with x = 840 and y = 560 to a box of 140 by 60. The last member holds
        // x, y, width and height.
        std::array<double, 4> rect;
    } cases[] = {
        {"upper right",
         {stroke(700, 500, 700, 560), stroke(700, 500, 840, 500)},
         labelsAt(760, 530),
         {700, 500, 140, 60}},
        {"lower right", {stroke(700, 0, 700, 60), stroke(700, 60, 840, 60)}, labelsAt(760, 20), {700, 0, 140, 60}},
    };
    for (const auto& [name, titleBlock, labels, rect] : cases) {
        SCOPED_TRACE(name);
        WfTableLines lines = box(0, 0, 840, 560);
        append(lines, box(-30, -30, 900, 620));
        append(lines, titleBlock);
        const std::vector<WfFrameBorder> frames = framesOf(lines, labels);
        ASSERT_EQ(frames.size(), 1u);
        expectRect(frames[0].cornerRect, rect[0], rect[1], rect[2], rect[3]);
        expectRect(frames[0].innerRect, 0, 0, 840, 560);
        expectRect(frames[0].frameRect, -30, -30, 900, 620);
    }
}

// The strip takes 415 of the 420 units of width and has labels near both ends, so neither its
// width nor labels far apart may rule it out.
TEST(TableFrames, AStripAcrossTheBottomIsATitleBlock) {
    WfTableLines lines = box(-10, -10, 440, 307);
    append(lines, box(0, 0, 420, 287));
    append(lines, {stroke(5, 30, 420, 30), stroke(5, 0, 5, 30)});
    WfTableTexts labels = labelsAt(30, 10);
    for (const WfTableText& label : labelsAt(400, 10))
        labels.push_back(label);
    const std::vector<WfFrameBorder> frames = framesOf(lines, labels);
    ASSERT_EQ(frames.size(), 1u);
    expectRect(frames[0].cornerRect, 5, 0, 415, 30);
}

TEST(TableFrames, TheInnerBorderOfASheetIsFoundByItsLines) {
    // The border runs on beyond the title block, which is the only other closed rectangle.
    WfTableLines lines = box(0, 0, 420, 297);
    append(lines, {stroke(25, 5, 25, 292), stroke(25, 292, 415, 292), stroke(415, 5, 415, 292), stroke(25, 5, 415, 5)});
    // The right and lower sides of this box lie on the border strokes, at x = 415 and y = 5, so
    // lines overlap there.
    append(lines, box(235, 5, 180, 32));
    const std::vector<WfFrameBorder> frames = framesOf(lines, labelsAt(300, 15));
    ASSERT_EQ(frames.size(), 1u);
    expectRect(frames[0].innerRect, 25, 5, 390, 287);
    expectRect(frames[0].cornerRect, 235, 5, 180, 32);
}

// The open side has to be worked out from where the uprights end, at y = 292. The right side is
// the upright at x = 410, giving a width of 385, although the lower line goes on to 415.
TEST(TableFrames, ASheetOfTheUsualHeightMayHaveAnOpenInnerBorder) {
    // No line runs along the top, and the lower one runs on beyond the right side.
    WfTableLines lines = box(0, 0, 420, 297);
    append(lines, {stroke(25, 5, 25, 292), stroke(410, 5, 410, 292), stroke(25, 5, 415, 5)});
    append(lines, {stroke(235, 5, 235, 37), stroke(235, 37, 410, 37)});
    const std::vector<WfFrameBorder> frames = framesOf(lines, labelsAt(300, 15));
    ASSERT_EQ(frames.size(), 1u);
    expectRect(frames[0].frameRect, 0, 0, 420, 297);
    expectRect(frames[0].innerRect, 25, 5, 385, 287);
    expectRect(frames[0].cornerRect, 235, 5, 175, 32);
}

// The title block takes 100 of the 287 units of width, more than a third. The same drawing made 3
// units wider must give no frame at all.
TEST(TableFrames, ASingleBorderWithAWideTitleBlockCountsOnlyAtTheUsualWidth) {
    for (const double width : {287.0, 290.0}) {
        WfTableLines lines = box(0, 0, width, 410);
        append(lines, box(width - 100, 0, 100, 32));
        const std::vector<WfFrameBorder> frames = framesOf(lines, labelsAt(width - 50, 10));
        ASSERT_EQ(frames.size(), width == 287 ? 1u : 0u);
        if (!frames.empty())
            expectRect(frames[0].innerRect, 0, 0, 287, 410);
    }
}

// Sheets are drawn in another order than expected: the upper one comes first, then the lower ones
// from left to right. The right one stands 0.05 higher than its neighbour, which must not bring it
// forward.
TEST(TableFrames, SheetsComeInReadingOrderAndTablesAreNone) {
    WfTableLines lines;
    WfTableTexts texts;
    for (const OdGePoint2d& at : {OdGePoint2d(500, 0.05), OdGePoint2d(0, 0), OdGePoint2d(0, 400)}) {
        append(lines, box(at.x, at.y, 420, 297));
        append(lines, box(at.x + 25, at.y + 5, 390, 287));
        append(lines, box(at.x + 235, at.y + 5, 180, 32));
        for (const WfTableText& label : labelsAt(at.x + 300, at.y + 15))
            texts.push_back(label);
    }
    // An ordinary table of 90 by 20 inside the sheet at the origin; it must not count as a fourth
    // sheet.
    append(lines, rules(50, 100, {30, 30, 30}, {10, 10}));
    const std::vector<WfFrameBorder> frames = framesOf(lines, texts);
    ASSERT_EQ(frames.size(), 3u);
    expectRect(frames[0].frameRect, 0, 400, 420, 297);
    expectRect(frames[1].frameRect, 0, 0, 420, 297);
    expectRect(frames[2].frameRect, 500, 0.05, 420, 297);
}

TEST(TableRegions, AnOutlineIsConvexAndHasNoIdleCorners) {
    // (5, 0) and (0, 5) lie on straight sides, (5, 5) lies inside and (10, 0) comes twice, so four
    // corners remain, counterclockwise from the origin.
    const std::vector<OdGePoint2d> points{{0, 0}, {5, 0}, {10, 0}, {10, 10}, {5, 5}, {0, 10}, {0, 5}, {10, 0}};
    EXPECT_EQ(hullPolygon(points), (std::vector<OdGePoint2d>{{0, 0}, {10, 0}, {10, 10}, {0, 10}}));
}

TEST(TableRegions, OverlappingTablesShareTheirTextsByOutline) {
    // A table of steps, and a plain one in its bay.
    WfTableFrame frame;
    frame.frameRect = frame.innerRect = {{-50, -50}, {250, 250}};
    // A row 200 wide and 20 high, and on its left end a column 50 wide that goes up to y = 200,
    // form an L.
    frame.lines = rules(0, 0, {50, 50, 50, 50}, {20});
    append(frame.lines,
           {stroke(0, 20, 0, 200), stroke(50, 20, 50, 200), stroke(0, 200, 50, 200), stroke(0, 100, 50, 100)});
    // This table covers 100 to 190 by 120 to 180, within the bounding box of the L but outside its
    // outline. Going by boxes, "plain" would fall to both.
    append(frame.lines, rules(100, 120, {30, 30, 30}, {30, 30}));
    std::sort(frame.lines.begin(), frame.lines.end(), [](const auto& a, const auto& b) { return a.p1.x < b.p1.x; });
    frame.texts = {textAt("plain", 115, 135), textAt("step", 25, 150), textAt("foot", 175, 10)};
    identifyRegions(frame, kOptions);
    ASSERT_EQ(frame.regions.size(), 2u);
    EXPECT_EQ(frame.regions[0].texts.size(), 2u);
    ASSERT_EQ(frame.regions[1].texts.size(), 1u);
    EXPECT_EQ(frame.regions[1].texts[0].text, "plain");
}

TEST(TableSymbols, WhatHangsOnASymbolGoesWithItAndTablesStay) {
    const WfTableLines table = rules(0, 0, {30, 30}, {10, 10});
    // The last member tells how many of the added strokes stay. The circle has a radius of 5
    // around (100, 100), so a stroke from x = 105 touches it and the next one hangs on that. Barbs
    // at 1 above and 1 below make an arrow, those at 2 and 1 do not, and a circle 20 higher has no
    // contact.
    const struct {
        const char* name;
        WfTableLines strokes;
        std::vector<WfTableArc> arcs;
        WfTableLines arrowheads;
        size_t left;
    } cases[] = {
        {"circle with a chain of lines",
         {stroke(105, 100, 120, 100), stroke(120, 100, 120, 130)},
         {{{100, 100}, {100, 100}, 5, true}},
         {},
         0},
        {"cross in a circle",
         {stroke(97, 100, 103, 100), stroke(103, 100, 120, 100.05)},
         {{{100, 100}, {100, 100}, 5, true}},
         {},
         0},
        {"open arrow", {stroke(100, 100, 120, 100), stroke(116, 101, 120, 100), stroke(116, 99, 120, 100)}, {}, {}, 0},
        {"arrow with uneven barbs",
         {stroke(100, 100, 120, 100), stroke(116, 102, 120, 100), stroke(116, 99, 120, 100)},
         {},
         {},
         3},
        {"filled arrow", {stroke(100, 100, 120, 100)}, {}, {stroke(120, 100, 124, 100)}, 0},
        {"far circle", {stroke(105, 100, 120, 100)}, {{{100, 120}, {100, 120}, 5, true}}, {}, 1},
    };
    for (const auto& [name, strokes, arcs, arrowheads, left] : cases) {
        WfTableFrame frame;
        frame.lines = table;
        append(frame.lines, strokes);
        std::sort(frame.lines.begin(), frame.lines.end(), [](const auto& a, const auto& b) { return a.p1.x < b.p1.x; });
        frame.arcs = arcs;
        frame.arrowheads = arrowheads;
        removeSymbols(frame, kOptions.tolerance);
        // The lines of the table are counted as well, so a removal that reaches into it fails
        // here.
        EXPECT_EQ(frame.lines.size(), table.size() + left) << name;
    }
}

// "next" stands on the line of the heading and "below" 4 under it. "far" is 40 beyond "next" and
// "low" is 16 under "below", so these two are left out.
TEST(TableNotes, AParagraphRunsOnBesideAndBelow) {
    WfTableFrame frame;
    frame.texts = {textAt("说明", 10, 100), textAt("next", 20, 100), textAt("far", 60, 100), // not translated
                   textAt("below", 12, 96), textAt("low", 12, 80)};
    collectFrameNotes(frame);
    QStringList notes;
    for (const WfTableText& note : frame.notes)
        notes << note.text;
    EXPECT_EQ(notes.mid(1), (QStringList{"next", "below"}));
    // Notes are moved and not copied: of five texts, the heading and its two followers are gone.
    EXPECT_EQ(frame.texts.size(), 2u);
}

} // namespace
