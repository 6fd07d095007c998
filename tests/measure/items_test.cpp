/*
 * Drives the angle, count, continue, area and delete tools with simulated clicks, drags and keys,
 * and checks what they leave in the quantity table. A test queues its input with clickAt, atWait
 * and atDialog before run(), because the tool consumes it while it is running; the checks after
 * run() see the finished result. Expectations inside atWait look at the state between two inputs.
 * Most deletion tests add their items directly to the table, so that they depend on no measuring
 * tool.
 */
#include "tests/core_support/hand.h"
#include "tests/core_support/measure_test.h"

#include "core/mainwindow/main_window.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/selection/snap_modes.h"
#include "core/services/options.h"

#include <QAbstractButton>
#include <QLineEdit>

class Items : public MeasureTest {
protected:
    // Queues the answer to the name dialog, so it has to be called before the run() that opens it.
    // The click is posted, not made directly, so that this handler has returned before the dialog
    // closes.
    void startCount(const QString& name) {
        atDialog([name](QDialog& dialog) {
            dialog.findChild<QLineEdit*>()->setText(name);
            QMetaObject::invokeMethod(button(dialog, "开始测量"), "click", Qt::QueuedConnection);
        });
    }
    static int parts(int row) { return table().itemAt(row)->subItems().size(); }
};

// The line from (20, -10) to (40, -10) has its middle at (30, -10), which is where the view goes.
// While the second tool holds the point (0, 0), the same click on the row must leave the view
// where it was.
TEST_F(Items, ARowLeadsToItsMarkUnlessAToolHasPoints) {
    clickAt({{20, -10}, {40, -10}});
    escape();
    run("measure_line");
    const OdGePoint3d middle = gsView().target();
    const auto clickRow = [this] {
        for (auto* tree : mainWindow().findChildren<WfQuantityDetailTableTree*>())
            if (tree->isVisible())
                Hand::click(*tree->viewport(), tree->visualRect(tree->rows().indexOf(table().itemAt(0))).center());
        return gsView().target();
    };
    clickAt({{0, 0}});
    atWait([&] { EXPECT_TRUE(isNear(clickRow(), middle)); });
    escape();
    run("measure_line");
    EXPECT_TRUE(isNear(clickRow(), {30, -10, middle.z}));
}

// The repeated clicks count once, so the first point is (100, -10), the corner (60, -10) and the
// third point (60, -35), which makes 90 degrees. The click at (20, -10) begins another angle that
// the right click drops.
TEST_F(Items, AnglesAreMeasuredAtTheSecondPoint) {
    clickAt({{100, -10}, {100, -10}, {60, -10}, {60, -10}});
    atWait([] {
        point({60, -35});
        EXPECT_TRUE(shows(kPreviewColor, {60, -20}) || shows(0xFFFFFF, {60, -20}) || shows(kMarkColor, {60, -20}));
    });
    clickAt({{60, -35}, {20, -10}});
    rightClick();
    run("measure_angle");
    ASSERT_EQ(table().itemCount(), 1);
    EXPECT_NEAR(table().itemAt(0)->value("angle").toDouble(), 90, 1e-9);
    EXPECT_TRUE(isNear(table().itemAt(0)->subItems().first()->point2(), {60, -10, 0}));
}

// The legs are 180 long and 1.5 apart at their ends: atan(1.5 / 180) is about 0.48 degrees. The
// third point must not be taken for a repetition of the first, though it lies close to it.
TEST_F(Items, ASmallAngleEndsBesideItsFirstPoint) {
    clickAt({{200, -30}, {20, -30}, {200, -28.5}});
    rightClick();
    run("measure_angle");
    ASSERT_EQ(table().itemCount(), 1);
    EXPECT_NEAR(table().itemAt(0)->value("angle").toDouble(), 0.48, 0.05);
}

// The last click is on the line, but not at the foot of the perpendicular from (60, -10), which is
// near (102.45, -33.58), about 1.1 away. Only if the snap moves the point there does the product
// with the line's direction (20, 36) vanish.
TEST_F(Items, TheSecondLegOfAnAngleMeetsALineSquarely) {
    plan.add(line({100, -38}, {120, -2}), 7);
    setSnapModeBits(modeBit(OdDb::kOsModePerp));
    clickAt({{60, -4}, {60, -10}, {103, -32.6}});
    rightClick();
    run("measure_angle");
    ASSERT_EQ(table().itemCount(), 1);
    const OdGeVector3d leg = table().itemAt(0)->subItems().first()->point3() - OdGePoint3d(60, -10, 0);
    EXPECT_NEAR(leg.dotProduct({20, 36, 0}), 0, 1e-6);
}

TEST_F(Items, AllClicksOfACountGoToOneItemWhichCanBeContinued) {
    atDialog([](QDialog& dialog) {
        auto& name = *dialog.findChild<QLineEdit*>();
        EXPECT_EQ(name.text(), "个数");
        name.setText("  ");
        // The refusal box opens inside the click, so its handler must be in place beforehand. This
        // click can be direct, because the name dialog stays open after it.
        const AtNextDialog refusal([](QDialog& box) { box.accept(); });
        button(dialog, "开始测量")->click();
        EXPECT_TRUE(dialog.isVisible()) << "a count needs a name";
        // The blanks around the name are trimmed, as the category checked below shows.
        name.setText(" 灯 ");
        QMetaObject::invokeMethod(button(dialog, "开始测量"), "click", Qt::QueuedConnection);
    });
    clickAt({{60, -30}, {100, -30}, {140, -30}});
    rightClick();
    run("measure_count");
    ASSERT_EQ(table().itemCount(), 1);
    EXPECT_EQ(table().itemAt(0)->category(), "灯");
    EXPECT_FALSE(table().itemAt(0)->image().isNull());
    EXPECT_EQ(parts(0), 3);

    // The selection tells measure_continue which item to go on with. The new mark becomes its
    // fourth part, and the selection is empty afterwards.
    table().setSelectedItems(table().items());
    clickAt({{60, -10}});
    escape();
    run("measure_continue");
    EXPECT_EQ(parts(0), 4);
    EXPECT_TRUE(table().selectedItems().isEmpty());

    // The stored category is offered as the name of the next count. Rejecting the dialog must
    // leave the table as it was.
    table().options()->setValue("category", "门");
    atDialog([](QDialog& dialog) {
        EXPECT_EQ(dialog.findChild<QLineEdit*>()->text(), "门");
        QMetaObject::invokeMethod(&dialog, "reject", Qt::QueuedConnection);
    });
    run("measure_count");
    EXPECT_EQ(table().itemCount(), 1);

    const QString elsewhere = home.path("symbol.png");
    ASSERT_TRUE(QImage(9, 9, QImage::Format_RGB32).save(elsewhere));
    table().itemAt(0)->setValue("_legend_", elsewhere);
    EXPECT_EQ(table().itemAt(0)->imagePath(), elsewhere);
    EXPECT_TRUE(table().itemAt(0)->image().isNull()) << "a stranger's data make the program read no files";
}

// The length is added first, so the count is item 1. Selecting the length between the two clicks
// must neither survive the second mark nor take the highlight from the count.
TEST_F(Items, WhatWasSelectedWhileAToolRanIsDroppedByItsNextMark) {
    WfQuantityDetailItem* other = addLength({20, -20, 0}, {50, -20, 0});
    startCount("Lamp");
    clickAt({{60, -30}});
    atWait([=] { table().setSelectedItems({other}); });
    clickAt({{100, -30}});
    escape();
    run("measure_count");
    EXPECT_TRUE(table().selectedItems().isEmpty());
    EXPECT_EQ(table().highlightedItem(), table().itemAt(1));
}

TEST_F(Items, ACountOfAnotherLayoutIsNotContinued) {
    startCount("Lamp");
    clickAt({{60, -30}});
    escape();
    run("measure_count");
    clickLayoutTab(1);
    // Marks the scale of the sheet as set, so that the tool has no reason to ask for one before
    // the click.
    table().scaleManager()->markScaleSetForLayout(view().activeLayoutBlockId().handle());
    startCount("Lamp on paper");
    atWait([] { click(pixelOf({20, 20, 0})); });
    escape();
    run("measure_count 1");
    // The click on the sheet makes a second item, and the first keeps its single part.
    ASSERT_EQ(table().itemCount(), 2);
    EXPECT_EQ(parts(0), 1);
    EXPECT_NE(table().itemAt(1)->layoutHandle(), 0u);
}

TEST_F(Items, ADoubleClickIsOnePointInEveryTool) {
    // The pixel is worked out when the tool waits, not when the step is queued, so it fits the
    // view of that moment.
    const auto doubleClickAt = [this](const std::vector<OdGePoint2d>& points) {
        for (const OdGePoint2d& at : points)
            atWait([at] { Hand::doubleClick(*view().renderWidget(), pixelOf(OdGePoint3d(at))); });
    };
    startCount("Lamp");
    doubleClickAt({{60, -30}, {100, -30}});
    escape();
    run("measure_count");
    EXPECT_EQ(parts(0), 2);

    doubleClickAt({{100, -10}, {60, -10}, {60, -35}});
    escape();
    run("measure_angle");
    clickOption("拾取面");
    doubleClickAt({{0, 50}});
    escape();
    run("measure_area");
    ASSERT_EQ(table().itemCount(), 3);
    EXPECT_NEAR(table().itemAt(1)->value("angle").toDouble(), 90, 1e-9);

    // The second press of the double click must not go on to delete another item: of the four now
    // in the table, three remain.
    const int inArea = addLength({60, 90, 0}, {120, 90, 0})->id();
    doubleClickAt({{70, 90}});
    escape();
    run("delete_measure");
    EXPECT_EQ(table().itemCount(), 3);
    EXPECT_FALSE(table().itemById(inArea));
}

TEST_F(Items, DeletingTakesThePartUnderTheCursorAlsoWithoutAMoveAndAllInAWindow) {
    // Makes one item with a part for each pair of neighbouring corners, so three corners give a
    // chain of two segments. It returns the id and not the pointer, since the tool deletes the
    // items and the later checks look them up again.
    const auto addLength = [](const std::vector<OdGePoint3d>& corners) {
        WfQuantityDetailItem* added = addItem(WfItemType::length);
        added->setValue("_ltvisible_", false);
        for (size_t index = 1; index < corners.size(); ++index)
            added->createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d(corners[index - 1], corners[index]));
        return added->id();
    };
    const int single = addLength({{20, -20, 0}, {50, -20, 0}});
    const int chain = addLength({{70, -35, 0}, {70, -10, 0}, {95, -10, 0}});
    const int inside = addLength({{120, -30, 0}, {150, -30, 0}}), sticksOut = addLength({{120, -20, 0}, {200, -20, 0}});
    const auto expectGone = [this](int id) { atWait([id] { EXPECT_FALSE(table().itemById(id)); }); };
    const auto tap = [this](const OdGePoint3d& at) { atWait([at] { click(pixelOf(at)); }); };
    table().setSelectedItems(table().items());
    tap({40, -20, 0});
    expectGone(single);
    // A click on a chain takes one segment: after this one a single part is left, and the tap on
    // that last part removes the whole item.
    clickAt({{70, -20}});
    atWait([=] {
        ASSERT_TRUE(table().itemById(chain));
        EXPECT_EQ(table().itemById(chain)->subItems().size(), 1);
    });
    tap({80, -10, 0});
    expectGone(chain);
    // The frame holds the line from 120 to 150 completely. The other one runs on to x = 200,
    // beyond the frame's edge at 160, and stays.
    clickAt({{110, -38}, {160, -12}});
    expectGone(inside);
    rightClick();
    run("delete_measure");
    ASSERT_EQ(table().itemCount(), 1);
    EXPECT_EQ(table().itemAt(0)->id(), sticksOut);
    EXPECT_TRUE(table().selectedItems().isEmpty());
}

// With the pointer on one segment, a spot 5 units further along it must be white and a spot on the
// other segment must not. The loop then does the same with the roles exchanged.
TEST_F(Items, OfAChainOnlyTheSegmentThatWillGoLightsUp) {
    WfQuantityDetailItem* chain = addItem(WfItemType::length);
    chain->setValue("_ltvisible_", false);
    const std::vector<OdGePoint3d> corners = {{70, -35, 0}, {70, -10, 0}, {130, -10, 0}};
    for (size_t index = 1; index < corners.size(); ++index)
        chain->createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d(corners[index - 1], corners[index]));
    for (const OdGePoint2d& at : {OdGePoint2d(70, -25), {120, -10}}) {
        atWait([=] {
            point(at);
            EXPECT_EQ(shows(kWhite, {70, -30}), at.x == 70);
            EXPECT_EQ(shows(kWhite, {125, -10}), at.x == 120);
        });
    }
    escape();
    run("delete_measure");
}

TEST_F(Items, AClickAtAMarkDeletesItAlsoAfterAMissWhileADragMayEndThere) {
    const auto addAt = [](double x, double y) { return addLength({x, y, 0}, {x + 20, y, 0})->id(); };
    const int between = addAt(40, -25), atEnd = addAt(120, -10);
    addAt(80, -10);
    const auto remaining = [] {
        std::vector<int> ids;
        for (const WfQuantityDetailItem* item : table().items())
            ids.push_back(item->id());
        return ids;
    };
    // The first click hits nothing and could open a frame. The second is on the mark from 80 to
    // 100, so that mark goes and nothing else, although a frame between the clicks would have held
    // the one from 40 to 60.
    clickAt({{10, -38}, {90, -10}});
    atWait([=] { EXPECT_EQ(remaining(), (std::vector<int>{between, atEnd})); });
    // A drag is different: it is a frame even if it ends on a mark. It takes the mark from 40 to
    // 60 and leaves the one it ends on, which reaches to 140.
    dragBetween({10, -38}, {130, -10});
    rightClick();
    run("delete_measure");
    EXPECT_EQ(remaining(), std::vector<int>{atEnd});
}

TEST_F(Items, AClickOnASignTakesThatAndNotALineOrAnAreaAtTheSamePlace) {
    const auto countAt = [](const OdGePoint2d& at) {
        WfQuantityDetailItem* count = addItem(WfItemType::count);
        count->createSubItem(WfItemType::count)->setPosition(at.x, at.y);
        return count->id();
    };
    const int beside = countAt({60, -20}), onLine = countAt({90, -20}), inArea = countAt({150, -20});
    const int line = addLength({20, -20, 0}, {110, -20, 0})->id();
    WfQuantityDetailItem* room = addItem(WfItemType::area);
    const int area = room->id();
    const OdGePoint2dArray corners{{130, -38}, {170, -38}, {170, -5}, {130, -5}};
    room->createSubItem(WfItemType::area)->setPolygon(WfPolygon2d(corners, OdGeDoubleArray(4)));
    // The length of one screen pixel in drawing units, so that the first click lands 4 pixels
    // above its sign at whatever zoom the view has.
    const double pixel = 1 / gsView().getNumPixelsInUnitSquare({60, -20, 0}).x;
    clickAt({{60, -20 + 4 * pixel}, {90, -20}, {150, -20}});
    atWait([=] {
        for (const int id : {beside, onLine, inArea})
            EXPECT_FALSE(table().itemById(id));
        EXPECT_TRUE(table().itemById(line) && table().itemById(area));
    });
    escape();
    run("delete_measure");
}

// The text is made 16 pixels high and the click goes 4 pixels left of and 8 above its position,
// inside the area too. The note has to win over the area that surrounds it.
TEST_F(Items, AClickBesideTheLettersOfANoteTakesThatAndNotTheAreaBehindIt) {
    const int area = addItem(WfItemType::area)->id(), note = addItem(WfItemType::text)->id();
    table()
        .itemById(area)
        ->createSubItem(WfItemType::area)
        ->setPolygon(WfPolygon2d(rectangle(60, -38, 100, 30), OdGeDoubleArray(4)));
    const double pixel = 1 / gsView().getNumPixelsInUnitSquare({60, -20, 0}).x;
    table().itemById(note)->setValue("_theight_", 16 * pixel);
    WfQuantityDetailSubItem& text = *table().itemById(note)->createSubItem(WfItemType::text);
    text.setPosition(100, -20);
    text.setText("1");
    clickAt({{100 - 4 * pixel, -20 + 8 * pixel}});
    atWait([=] { EXPECT_TRUE(table().itemById(area) && !table().itemById(note)); });
    escape();
    run("delete_measure");
}

// Press and release are 3 and 2 pixels apart, which still counts as a click. It sets the first
// corner, and the click at (160, -12) completes the frame around the line.
TEST_F(Items, AClickThatSlipsEndsNoFrame) {
    addLength({120, -30, 0}, {150, -30, 0});
    const QPoint corner = pixelOf({110, -38, 0});
    atWait([corner] { press(corner); });
    atWait([corner] { release(corner + QPoint(3, 2)); });
    clickAt({{160, -12}});
    escape();
    run("delete_measure");
    EXPECT_EQ(table().itemCount(), 0);
}

TEST_F(Items, AFrameThatBeginsAtAMarkDeletesWhatItHoldsButASlipOnlyThatMark) {
    const int inside = addLength({120, -30, 0}, {150, -30, 0})->id();
    const int inNext = addLength({170, -30, 0}, {190, -30, 0})->id();
    const OdGePoint3d at(60, -20, 0);
    const int begun = addLength({20, -20, 0}, {100, -20, 0})->id();
    for (WfQuantityDetailItem* item : table().items())
        item->setValue("_ltvisible_", false);
    const auto has = [](int id) { return table().itemById(id) != nullptr; };
    // This drag starts on a mark that sticks out of the frame to the left, so that mark stays
    // while the line from 120 to 150 goes.
    dragBetween({60, -20}, {160, -38});
    atWait([=] { EXPECT_TRUE(has(begun) && !has(inside) && has(inNext)); });
    // After a click on nothing, too.
    clickAt({{60, -5}});
    dragBetween({60, -20}, {200, -38});
    atWait([=] { EXPECT_TRUE(has(begun) && !has(inNext)); });
    // The press alone deletes nothing, because a frame may still follow. The release 12 and 7
    // pixels away spans a frame that holds no item, so it is treated as a slip and the mark under
    // the press goes.
    atWait([at] { press(pixelOf(at)); });
    atWait([=] { EXPECT_TRUE(has(begun)); });
    atWait([at] { release(pixelOf(at) + QPoint(12, 7)); });
    escape();
    run("delete_measure");
    EXPECT_EQ(table().itemCount(), 0);
}

// The first run ends with the button still down. In the second the typed point 60,-20 lies on the
// line and must delete it like a click, not become the corner of a frame.
TEST_F(Items, ATypedPointBeginsNoFrameAfterAPressWhoseReleaseWasLost) {
    addLength({20, -20, 0}, {100, -20, 0});
    atWait([] { press(pixelOf({60, -5, 0})); });
    escape();
    run("delete_measure");
    escape();
    console().executeWords({"delete_measure", "60,-20"}, false);
    EXPECT_EQ(table().itemCount(), 0);
}

TEST_F(Items, AFrameWhoseFirstCornerIsOutOfSightDeletesNothing) {
    addLength({120, -30, 0}, {150, -30, 0});
    clickAt({{110, -38}});
    // Zooming in around the second corner pushes the first one out of the view. The next click
    // would complete a frame around the line, yet the line has to stay.
    atWait([] { turnWheel(pixelOf({160, -12, 0}), 6); });
    clickAt({{160, -12}});
    escape();
    run("delete_measure");
    EXPECT_EQ(table().itemCount(), 1);
}

TEST_F(Items, ADraggedFrameEndsWithTheDragAndNoMarkStaysLit) {
    addLength({120, -30, 0}, {150, -30, 0});
    const WfQuantityDetailItem* kept = addLength({20, -20, 0}, {50, -20, 0});
    dragBetween({110, -38}, {160, -12});
    // The release has already ended the frame, so the pointer lights up the mark it is on. Leaving
    // the tool has to put that light out again.
    atWait([kept] {
        EXPECT_EQ(table().items(), WfQuantityItemList{table().itemById(kept->id())});
        point({30, -20});
        EXPECT_TRUE(kept->drawFlag());
    });
    escape();
    run("delete_measure");
    EXPECT_FALSE(kept->drawFlag());
}
