/*
 * Runs the line measuring tool through its modes, its preview, its options and its ways to end, on
 * the model, on sheets and in tiled views. Clicks, keys and checks are queued first, and run()
 * then starts the tool that works through them, so an expectation inside atWait sees the tool
 * between two inputs. The results are mostly compared as the list of lengths in the table, which
 * shows at once whether an item is missing, doubled or measured from the wrong point.
 */
#include "tests/core_support/hand.h"
#include "tests/core_support/measure_test.h"

#include "core/drawing/navigation.h"
#include "core/layers/layer_operations.h"
#include "core/mainwindow/main_window.h"
#include "core/measure/option_panel.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/selection/entity_picker.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/options.h"
#include "kit/db/records/symbols.h"

#include <QAbstractButton>
#include <QMessageBox>
#include <QTabBar>
#include <QTabWidget>
#include <QtTest/qtestkeyboard.h>

using Lengths = std::vector<double>;
using MeasureLine = MeasureTest;

// The first pair is caught by the corners 200 apart. The doubled click at (70, -30) is one point,
// and from there to (100, -10) it is sqrt(30² + 20²) = 36.056. The last click begins a third line,
// which Esc drops.
TEST_F(MeasureLine, EachPairOfClicksIsAnItemAndEscDropsOnlyTheUnfinishedOne) {
    const Qt::CursorShape cursor = view().cursor().shape();
    const bool wasEdited = plan.database->isEdited();
    clickAt({{0.5, 0.5}, {199.5, -0.5}}); // The corners of the room catch these.
    clickAt({{70, -30}, {70, -30}, {100, -10}});
    atWait([&] {
        EXPECT_EQ(table().options()->value("CurrentMeasuerCmd"), 1);
        EXPECT_NE(view().cursor().shape(), cursor);
        EXPECT_TRUE(option("直线")->isVisible());
        EXPECT_FALSE(option("拾取多段线"));
    });
    clickAt({{100, 20}});
    escape();
    run("measure_line");

    EXPECT_EQ(lengths(), (Lengths{200, 36.056}));
    EXPECT_EQ(table().highlightedItem(), table().itemAt(1));
    EXPECT_FALSE(table().itemAt(0)->value("elev").isValid());
    EXPECT_EQ(table().options()->value("CurrentMeasuerCmd"), 11);
    EXPECT_EQ(view().cursor().shape(), cursor);
    EXPECT_EQ(view().hintText(), "");
    // Measuring must not turn an unchanged drawing into an edited one.
    EXPECT_EQ(plan.database->isEdited(), wasEdited);
    // Waits, since the option panel may go a little after the tool has ended.
    EXPECT_TRUE(waitFor([] { return !console().drawToolbar()->findChild<WfMeasureOptionPanel*>(); }));
}

// The point is delivered and the mode changed within the same wait, before the tool can take the
// point. It must not count as the arc's start: the three clicks alone give a half circle of radius
// 10, which is 31.416 long.
TEST_F(MeasureLine, AModeThatIsChosenRightBehindAClickBeginsWithoutAPoint) {
    atWait([] {
        tab().deliverPoint({150, -30, 0});
        option("三点画弧")->click();
    });
    clickAt({{60, -30}, {70, -20}, {80, -30}});
    escape();
    run("measure_line");
    EXPECT_EQ(lengths(), Lengths{31.416});
}

TEST_F(MeasureLine, TheTableAndAllMarksAreShownBeforeTheFirstPoint) {
    run("hidemark");
    atWait([] {
        EXPECT_TRUE(getIqQuantityTableSystem()->isPanelVisible());
        EXPECT_TRUE(getIqQuantityTableSystem()->isMarkVisible(console().currentDatabase()));
    });
    escape();
    run("measure_line");
}

// The marks are hidden in two ways, by the command and by their layer. In both cases recording the
// next line has to bring them back, so each check follows a new pair of clicks.
TEST_F(MeasureLine, WhatIsRecordedShowsThoughMarksOrTheirLayerWereHiddenMeanwhile) {
    clickAt({{60, -30}, {100, -30}});
    atWait([] { run("hidemark"); });
    clickAt({{60, -20}, {100, -20}});
    atWait([this] {
        EXPECT_TRUE(shows(kMarkColor, {70, -20}));
        hideItemLayer(*plan.database, *table().itemAt(0));
        EXPECT_FALSE(shows(kMarkColor, {70, -20}));
    });
    clickAt({{60, -10}, {100, -10}});
    atWait([] { EXPECT_TRUE(shows(kMarkColor, {70, -10})); });
    escape();
    run("measure_line");
}

TEST_F(MeasureLine, APointMayLieNearTheOneBeforeButAnUnsteadyHandGivesNone) {
    // The size of a pixel in drawing units here: 12 pixels below the corner are 3 units, the first
    // expected length.
    constexpr double kPixel = 0.25;
    const OdGePoint2d corner(200, 0);
    const auto beside = [&](double x, double y) { return corner + OdGeVector2d(x, y) * kPixel; };
    // The corner catches the first. Whoever clicks there again, or a pixel beside it, means the same point.
    clickAt({beside(4, -4), beside(4, -4), beside(5, -4), beside(0, -12)});
    // These are 6 pixels apart, enough for two separate points. The line is 1.5 long.
    clickAt({{100, -30}, {101.5, -30}});
    escape();
    run("measure_line");
    EXPECT_EQ(lengths(), (Lengths{3, 1.5}));
}

TEST_F(MeasureLine, ThePreviewFollowsThePointerAndGivesWayToTheMark) {
    clickAt({{60, -30}});
    atWait([] {
        // From (60, -30) to here the preview passes through (90, -20), its middle. With the
        // pointer at (120, -30) it has to leave that spot.
        point({120, -10});
        EXPECT_TRUE(shows(kPreviewColor, {90, -20}));
        point({120, -30});
        EXPECT_FALSE(shows(kPreviewColor, {90, -20}));
    });
    clickAt({{120, -30}});
    rightClick();
    run("measure_line");
    EXPECT_TRUE(shows(kMarkColor, {90, -30}));
    EXPECT_FALSE(shows(kPreviewColor, {90, -30}));
}

// The larger distance decides the direction. The first end is 60 across and 10 up, so the line is
// level and 60 long; the second is 10 across and 25 up, so it is upright and 25 long.
TEST_F(MeasureLine, ShiftKeepsTheLineLevelOrUpright) {
    for (const OdGePoint3d end : {OdGePoint3d(120, -20, 0), OdGePoint3d(70, -5, 0)}) {
        clickAt({{60, -30}});
        atWait([end] { Hand::click(*view().renderWidget(), pixelOf(end), Qt::LeftButton, Qt::ShiftModifier); });
    }
    escape();
    run("measure_line");
    EXPECT_EQ(lengths(), (Lengths{60, 25}));
}

TEST_F(MeasureLine, AnotherModeStartsTheFigureAnewAndSpaceTakesBackOnePoint) {
    clickAt({{10, -30}});
    // Changing the mode discards the point at (10, -30) and asks for the start of an arc.
    pressKey(Qt::Key_A);
    expectHint("圆弧起点");
    clickAt({{60, -10}, {100, -35}});
    // Takes back (100, -35), so the arc is waiting for its second point again. Neither choosing
    // the same mode once more nor Return may change that.
    pressKey(Qt::Key_Space);
    pressKey(Qt::Key_A); // It is the mode already.
    pressKey(Qt::Key_Return);
    expectHint("圆弧第二点");
    clickAt({{80, -30}, {90, -40}}); // The third is in line with the others.
    expectHint("圆弧终点");
    // Together with (60, -10) and (80, -30) this makes a half circle of radius 20, which is 62.832
    // long. The point in line with the others was refused without losing the first two.
    clickAt({{100, -10}});
    clickOption("直线");
    expectHint("线段起点");
    escape();
    run("measure_line");
    EXPECT_EQ(lengths(), Lengths{62.832});
}

TEST_F(MeasureLine, PickedSegmentsAndCirclesBringTheirLengthAndElevation) {
    LineData raised = line({60, -20}, {110, -20});
    raised.start.z = raised.end.z = 500;
    plan.add(raised, 7);
    pressKey(Qt::Key_P);
    // The whole edge lights up, not just the place under the pointer, and the neighbouring edge
    // stays dark.
    atWait([] {
        point({201, 30});
        EXPECT_TRUE(shows(kPreviewColor, {200, 80}));
        EXPECT_FALSE(shows(kPreviewColor, {120, 0}));
    });
    clickAt({{201, 30}, {100, 30}});
    // Neither the click at (100, 30) nor this key changes the result: the edge of 100 stays,
    // followed by the circle of radius 25 with 157.08 and the raised line with 50.
    pressKey(Qt::Key_Space);
    clickAt({{125, 50}, {70, -20}});
    rightClick();
    run("measure_line");
    ASSERT_EQ(lengths(), (Lengths{100, 157.08, 50}));
    EXPECT_EQ(table().itemAt(2)->value("elev"), 0.5);

    // With this factor the same height of 500 is recorded as 500 instead of 0.5.
    table().scaleManager()->setScaleFactor(table().scaleManager()->currentScaleId(0), 1000);
    pressKey(Qt::Key_P);
    clickAt({{70, -20}});
    escape();
    run("measure_line");
    EXPECT_EQ(table().itemAt(3)->value("elev"), 500) << "in metres";
}

TEST_F(MeasureLine, AClickOnACurveThatCantBeMeasuredIsExplainedOnce) {
    EllipseData ellipse;
    ellipse.center = {80, -25, 0};
    ellipse.majorAxis = {20, 0, 0};
    ellipse.axisRatio = 0.5;
    plan.add(ellipse, 7);
    for (const char* command : {"measure_line", "measure_lines", "measure_area"}) {
        SCOPED_TRACE(command);
        command == QLatin1String("measure_area") ? clickOption("拾取面") : pressKey(Qt::Key_P);
        // Checked before the first click, so that a hint left over from the previous command would
        // show.
        atWait([] { EXPECT_FALSE(view().hintText().contains("无法测量")); });
        // The right end of the ellipse: its centre at x = 80 plus the half axis of 20.
        clickAt({{100, -25}});
        expectHint("无法测量");
        clickAt({{150, -30}});
        atWait([] { EXPECT_FALSE(view().hintText().contains("无法测量")); });
        escape();
        run(command);
    }
    EXPECT_EQ(table().itemCount(), 0);
}

TEST_F(MeasureLine, SeenFromTheSideItSaysThatItMeasuresThePlanAndRecordsNoUprightEdge) {
    LineData edge = line({60, -20}, {60, -20});
    edge.end.z = 40;
    plan.add(edge, 7);
    plan.add(line({60, -20}, {60, -70}), 7);
    // Rises 40 over 30 in plan, so it is 50 long in space. The expected 30 shows that the plan is
    // measured.
    LineData slope = line({70, -20}, {100, -20});
    slope.end.z = 40;
    plan.add(slope, 7);
    const WfCurvePtr atFoot = WfEntityPicker(&view(), {60, -20, 0}).pickGeometry(nullptr);
    EXPECT_NEAR(atFoot->length(), 50, 1e-9) << "from above, the upright edge is in the way of no other";

    gsView().setView({80, -60, 100}, {80, 40, 0}, OdGeVector3d::kYAxis, 320, 180);
    finishCameraMove(view());
    // The pixels are taken after the camera has moved, because the same points lay elsewhere on
    // the screen before.
    const QPoint onEdge = pixelOf({60, -20, 10}), onSlope = pixelOf({85, -20, 20});
    for (const char* command : {"measure_line", "measure_lines"}) {
        pressKey(Qt::Key_P);
        expectHint("当前不是俯视图");
        atWait([=] { click(onEdge); });
        atDialog([](QDialog& box) {
            EXPECT_TRUE(static_cast<QMessageBox&>(box).text().contains("从上往下看"));
            QMetaObject::invokeMethod(&box, "accept", Qt::QueuedConnection);
        });
        atWait([=] { click(onSlope); });
        rightClick();
        // In this tool the first right click ends the figure and another one ends the tool.
        if (command == QLatin1String("measure_lines"))
            rightClick();
        run(command);
    }
    EXPECT_EQ(lengths(), (Lengths{30, 30}));
}

// Until the label has its position the line is not recorded, and neither Space nor a right click
// gets around that. The click at (90, 30) places it. The second pair of points gets no position
// before Esc, so 60 is the only length.
TEST_F(MeasureLine, WithManualPlacementOnlyAPositionRecordsTheItem) {
    clickOption("手动放置标注");
    clickAt({{60, -30}, {120, -30}});
    pressKey(Qt::Key_Space);
    rightClick();
    expectHint("文字位置");
    atWait([] { EXPECT_EQ(table().itemCount(), 0); });
    clickAt({{90, 30}, {60, -20}, {100, -20}});
    escape();
    run("measure_line");
    ASSERT_EQ(lengths(), Lengths{60});
    const WfQuantityDetailSubItem& part = *table().itemAt(0)->subItems().first();
    EXPECT_TRUE(part.isLabelPlaced());
    EXPECT_TRUE(isNear(part.labelPosition(), {90, 30, 0}));
}

TEST_F(MeasureLine, AScriptGivesItsPointsAndIsNotAskedForAScale) {
    table().scaleManager()->clear();
    // The third coordinate does not count: 30 and 40 give 50. The items get a scale without the
    // layout's scale being marked as set.
    run("measure_line 0,0 30,40,7 ^C");
    table().setSelectedItems(table().items());
    run("measure_line 1 0,0 0,10 ^C");
    EXPECT_EQ(lengths(), (Lengths{50, 10}));
    EXPECT_TRUE(table().selectedItems().isEmpty());
    EXPECT_EQ(table().scaleManager()->scaleName(table().itemAt(0)->scaleId()), "比例1");
    EXPECT_FALSE(table().scaleManager()->isScaleSetForLayout(0));

    EXPECT_FALSE(tab().transcript().contains("测量比例"));
    // With INSUNITS at 6, which is metres, there is a scale to suggest, and the transcript names
    // it. Before this the transcript says nothing of a scale.
    plan.database->setSysVar("INSUNITS", {OdResBuf::kRtInt16, int64_t(6)});
    run("measure_line 0,0 30,40 ^C");
    EXPECT_TRUE(tab().transcript().contains("尚未设置测量比例，测量结果按比例1计算。建议的比例值是1000。"));
}

TEST_F(MeasureLine, TheLetterKeysStartTheToolsAndOneToolMakesWayForTheNext) {
    bool ended = false;
    atWait([] {
        EXPECT_EQ(console().runningCommandName(), "measure_line");
        // Starts the second tool from inside the first one's wait. A single state on the context
        // and a single option panel show below that the first has ended and was not left
        // underneath.
        run("measure_lines");
    });
    atWait([&] {
        EXPECT_EQ(tab().commandContext().states().size(), 1u);
        EXPECT_EQ(console().drawToolbar()->findChildren<WfMeasureOptionPanel*>().size(), 1);
        EXPECT_TRUE(option("拾取多段线"));
        // Closing the panel has to end the tool too, not just hide its options.
        ended = console().drawToolbar()->findChild<WfMeasureOptionPanel*>()->close();
    });
    key(Qt::Key_L);
    EXPECT_TRUE(waitFor([&] { return ended && !console().isCommandRunning(); }));
}

TEST_F(MeasureLine, OfTwoQuickKeysTheSecondIsForTheToolOfTheFirst) {
    bool ended = false;
    expectHint("拾取线段");
    clickAt({{201, 30}});
    atWait([&] { ended = tab().cancelRunning(); });
    // The second key goes down before the first is released. L starts the tool and P must reach it
    // as its pick mode, so the queued click takes the edge of 100.
    QTest::keyPress(&view(), Qt::Key_L);
    QTest::keyPress(&view(), Qt::Key_P);
    QTest::keyRelease(&view(), Qt::Key_L);
    QTest::keyRelease(&view(), Qt::Key_P);
    EXPECT_TRUE(waitFor([&] { return ended && !console().isCommandRunning(); }));
    EXPECT_EQ(lengths(), Lengths{100});
}

// Backspace takes back the first point. The click that follows is the second half of a double
// click at the same place, which would otherwise be ignored as a repetition; here it must begin
// the line, which then ends 40 further on.
TEST_F(MeasureLine, AKeyBetweenTwoQuickClicksMakesTheSecondAFirstOne) {
    clickAt({{60, -30}});
    atWait([this] { QTest::keyClick(mainWindow().windowHandle(), Qt::Key_Backspace); });
    atWait([] { Hand::clickAgain(*view().renderWidget(), pixelOf({60, -30, 0})); });
    clickAt({{100, -30}});
    escape();
    run("measure_line");
    EXPECT_EQ(lengths(), Lengths{40});
}

TEST_F(MeasureLine, ItEndsWithItsLayoutAndASheetHasItsOwnItemsAndScale) {
    clickAt({{60, -30}});
    // Switching the layout ends the tool with one point set, so nothing is recorded and the hint
    // is cleared.
    atWait([] { view().findChild<QTabBar*>("DrawingLayoutBar")->setCurrentIndex(1); });
    run("measure_line");
    EXPECT_TRUE(waitFor([] { return !view().isModelLayoutShown(); }));
    EXPECT_EQ(view().hintText(), "");
    EXPECT_EQ(table().itemCount(), 0);

    // 30 across and 40 up give 50. Both the item and its scale have to carry the handle of this
    // sheet.
    run("measure_line 60,60 90,100 ^C");
    ASSERT_EQ(lengths(), Lengths{50});
    EXPECT_EQ(table().itemAt(0)->layoutHandle(), view().activeLayoutBlockId().handle());
    EXPECT_EQ(table().scaleManager()->scaleLayout(table().itemAt(0)->scaleId()), table().itemAt(0)->layoutHandle());
}

TEST_F(MeasureLine, OnASheetItTakesThePapersPointsThoughAViewportWasActive) {
    clickLayoutTab(1);
    table().scaleManager()->markScaleSetForLayout(view().activeLayoutBlockId().handle());
    // Computed while the sheet itself is active, before the viewport is entered, so that both
    // pixels stand for points on the paper.
    const QPoint from = pixelOf({20, 20, 0}), to = pixelOf({120, 20, 0});
    const auto enterViewport = [this] { plan.database->setSysVar("CVPORT", {OdResBuf::kRtInt16, int64_t(2)}); };
    enterViewport();
    atWait([=] { click(from); });
    atWait([=] { click(to); });
    escape();
    run("measure_line");
    ASSERT_EQ(table().itemCount(), 1);
    const OdGeCurve3d& line = *table().itemAt(0)->subItem(1)->curve();
    // The two distances are added and may reach 2 units, which leaves room for rounding to whole
    // pixels.
    EXPECT_LT(line.startPoint().distanceTo({20, 20, 0}) + line.endPoint().distanceTo({120, 20, 0}), 2);

    enterViewport();
    view().updateLayoutTabs();
    plan.database->setSysVar("CVPORT", {OdResBuf::kRtInt16, int64_t(1)});
    EXPECT_TRUE(shows(kMarkColor, {30, 20})) << "the mark lies on the sheet, whichever viewport was active";
}

TEST_F(MeasureLine, EveryTileTakesPointsAndShowsPreviewsAndMarks) {
    // The left tile has the origin in its middle and a unit to the pixel, the right one (1000, 0) and ten.
    {
        const OdDbChangeScope quiet(*plan.database, OdDbChangeMode::Quiet);
        const auto left = plan.database->edit<ViewportRecordData>(plan.database->activeViewportId());
        left->upperRight = {0.5, 1};
        left->camera = {};
        left->camera.height = 720;
        left->camera.width = 640;
        ViewportRecordData right;
        right.name = "*Active";
        right.lowerLeft = {0.5, 0};
        right.camera = left->camera;
        right.camera.center = {1000, 0};
        right.camera.width = 6400;
        right.camera.height = 7200;
        plan.database->addSymbol(std::move(right));
    }
    view().updateLayoutTabs();
    const auto expectInBothTiles = [](OdRgb color) {
        for (const QPoint onLine : {QPoint(400, 560), QPoint(920, 380)})
            EXPECT_TRUE(shows(color, worldAt(onLine).convert2d())) << onLine.x();
    };
    // This pixel is (0, -200) in the left tile. The second click, 50 pixels right of the other
    // tile's middle and 20 below it, is (1500, -200), so the line is 1500 long. The tolerance of
    // 10 is one pixel of the right tile.
    atWait([] { click({320, 560}); });
    atWait([&] {
        move({1010, 380});
        expectInBothTiles(kPreviewColor);
        click({1010, 380});
    });
    escape();
    run("measure_line");
    ASSERT_EQ(table().itemCount(), 1);
    EXPECT_NEAR(lengths().front(), 1500, 10);
    expectInBothTiles(kMarkColor);

    // Lets marks light up under the pointer without a running tool, which the loop below tries in
    // both tiles.
    WfOptions::instance()->setValue("RealtimePick", true);
    const auto hovered = [&] { return marksOf(table().model())->highlightedSubItem(); };
    for (const QPoint onMark : {QPoint(400, 560), QPoint(920, 380)}) {
        const OdGsView* const active = view().getActiveModelGsView();
        move(onMark);
        EXPECT_TRUE(hovered()) << onMark.x();
        move(onMark + QPoint(0, 60));
        EXPECT_FALSE(hovered()) << onMark.x();
        EXPECT_EQ(view().getActiveModelGsView(), active) << "an idle move has entered a tile";
        // Emptied first, so that the one selected item must come from this tile's click and not
        // from the previous one's.
        table().setSelectedItems({});
        click(onMark);
        EXPECT_EQ(table().selectedItems().size(), 1) << onMark.x();
    }
}

// The drawing is closed while a point is set and the preview is being drawn. The handler for the
// question about saving must exist before closeDatabase, since the question comes up within that
// call.
TEST_F(MeasureLine, ItEndsWithItsDrawing) {
    clickAt({{60, -30}});
    atWait([this] {
        point({90, -30});
        const AtNextDialog noSaving([](QDialog& question) { button(question, "&No")->click(); });
        EXPECT_TRUE(console().closeDatabase(plan.database));
    });
    run("measure_line");
    EXPECT_TRUE(console().isTabClosed(plan.database));
    EXPECT_FALSE(console().drawToolbar()->findChild<WfMeasureOptionPanel*>());
}

// Clicking an option must not move the focus to the panel, or the letter keys and Space would no
// longer reach the tool.
TEST_F(MeasureLine, TheOptionsStandUnderTheTabBarAndLeaveTheKeyboardToTheView) {
    clickOption("三点画弧");
    atWait([this] {
        EXPECT_EQ(console().drawToolbar()->pos(), QPoint(2, mainWindow().drawingTabs()->tabBar()->height() + 1));
        EXPECT_EQ(mainWindow().focusWidget(), &view());
    });
    escape();
    run("measure_line");
}
