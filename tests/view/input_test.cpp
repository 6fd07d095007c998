#include "tests/core_support/hand.h"
#include "tests/core_support/view_test.h"

#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"

#include "kit/gs/abstract_view.h"

#include <QApplication>
#include <QLineEdit>
#include <QMenu>
#include <QStatusBar>
#include <QtTest/qtestkeyboard.h>
#include <QtTest/qtesttouch.h>

namespace {

using ViewInput = ShownViewTest;

TEST_F(ViewInput, TheWheelZoomsAboutTheCursorAndAHundredStepsEndWhereTheyBegan) {
    // Where a site plan lies, six digits are not enough.
    run("pan 0,0 -3500000,-5400000");
    const QPoint cursor(310, 70);
    const OdGePoint3d underCursor = worldAt(cursor);
    const OdGsCamera before = gsView().camera();

    turnWheel(cursor, 1);
    EXPECT_NEAR(gsView().fieldWidth(), before.fieldWidth * 0.75, 1e-9);
    turnWheel(cursor, 49);
    EXPECT_TRUE(isNear(worldAt(cursor), underCursor, 1e-6));
    // These go far beyond the limit of zooming in.
    turnWheel(cursor, 50);
    turnWheel(cursor, -100);
    EXPECT_NEAR(gsView().fieldWidth(), before.fieldWidth, 1e-9);
    EXPECT_TRUE(isNear(gsView().target(), before.target, 1e-5));

    // So far out, the digits of a number only suffice for the pixel.
    turnWheel(cursor, -100);
    turnWheel(cursor, 100);
    EXPECT_EQ(pixelOf(underCursor), cursor);
}

TEST_F(ViewInput, DragsPanAndTheDrawingKeepsTheCameraWithoutBeingEdited) {
    show(plan.database = getHostServices()->createDatabase(), "/plans/Empty.dwg");
    for (const Qt::MouseButton button : {Qt::MiddleButton, Qt::LeftButton}) {
        const OdGePoint3d grabbed = worldAt({100, 100});
        drag({100, 100}, {180, 40}, button);
        EXPECT_TRUE(isNear(worldAt({180, 40}), grabbed));
        move({10, 10});
        EXPECT_TRUE(isNear(worldAt({180, 40}), grabbed)) << "the release has ended the drag";
    }
    EXPECT_EQ(view().cursor().shape(), Qt::OpenHandCursor);
    EXPECT_TRUE(
        isNear(OdAbstractViewPE(plan.database->activeViewportId().openObject()).camera().target, gsView().target()));
    EXPECT_FALSE(plan.database->isEdited());
}

TEST_F(ViewInput, AMiddleDoubleClickShowsEverythingAsTheFirstPictureDid) {
    EXPECT_TRUE(isNear(gsView().target(), {100, 50, 0}));
    turnWheel({20, 20}, 5);
    Hand::doubleClick(*view().renderWidget(), {200, 150}, Qt::MiddleButton);
    EXPECT_TRUE(isNear(gsView().target(), {100, 50, 0}));
    EXPECT_NEAR(gsView().fieldWidth(), 204, 1);
}

TEST_F(ViewInput, PanAndZoomWorkWhileAPostedCommandWaitsForAPoint) {
    std::optional<OdGePoint3d> picked;
    define("pick", [&](OdDbCommandContext& context) { picked = context.userIO().getPoint("Point"); });
    const OdGePoint3d corner = worldAt({300, 100});
    atWait([&] {
        turnWheel({300, 100}, 3);
        drag({300, 100}, {120, 200}, Qt::MiddleButton);
        click({5, 5}, Qt::RightButton);
        click({120, 200});
    });
    console().postponeCommand("pick");
    ASSERT_TRUE(waitFor([&] { return picked.has_value(); }));
    EXPECT_TRUE(isNear(*picked, corner));
    EXPECT_FALSE(QApplication::activePopupWidget());
}

TEST_F(ViewInput, ButtonsAndKeysEndARequestAsItAsks) {
    define("ask", [&](OdDbCommandContext& context) {
        context.userIO().getPoint("Point", OdEd::kInpThrowEmpty | OdEd::kGptOnRelease);
        note("point");
    });
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[] {
             click({50, 50}, Qt::RightButton);
         },
         "ask(467)"},
        {[] { key(Qt::Key_Return); }, "ask(empty)"},
        {[] {
             press({50, 50});
             EXPECT_TRUE(tab().isWaitingForInput());
             release({50, 50});
         },
         "ask(point)"},
    };
    for (const auto& [act, expected] : cases) {
        notes.clear();
        atWait(act);
        run("ask");
        EXPECT_EQ(notes, expected);
    }
}

TEST_F(ViewInput, TheStatusBarFollowsTheCursor) {
    run("zoom w 0,0 400,300");
    move({100, 100});
    EXPECT_EQ(mainWindow().statusBar()->currentMessage(), "(100, 200, 0)");
}

TEST_F(ViewInput, LettersStartToolsFromTheViewAndFromItsMenu) {
    for (const auto& [name, letter] : {std::pair("measure_line", "L"), {"text_dim", "T"}, {"text_index_dim", "Ctrl+T"}})
        define(
            name, [](OdDbCommandContext&) {}, 0, letter);
    key(Qt::Key_T, Qt::ShiftModifier);
    key(Qt::Key_T, Qt::ControlModifier);
    EXPECT_TRUE(waitFor([&] { return !notes.isEmpty(); }));
    QTest::keyPress(&view(), Qt::Key_T, Qt::ControlModifier);
    QTest::keyRelease(&view(), Qt::Key_Control);
    QTest::keyRelease(&view(), Qt::Key_T);
    EXPECT_TRUE(waitFor([&] { return notes == "text_index_dim()text_index_dim()"; }));
    notes.clear();

    click({50, 50}, Qt::RightButton);
    auto* menu = view().findChild<QMenu*>();
    ASSERT_TRUE(menu);
    const QList<QAction*> actions = menu->actions();
    const auto area = std::find_if(actions.begin(), actions.end(), [](auto* action) { return action->data() == "A"; });
    ASSERT_NE(area, actions.end());
    EXPECT_EQ((*area)->isEnabled(), bool(odedRegCmds()->lookupCmd("measure_area", OdEdCommandStack::kGlobal)));
    QTest::keyPress(menu, Qt::Key_L);
    QTest::keyRelease(&view(), Qt::Key_L);
    QApplication::processEvents();
    EXPECT_EQ(notes, "measure_line()");
}

TEST_F(ViewInput, ALetterThatIsLetGoOfElsewhereStartsNothing) {
    define("measure_line", [](OdDbCommandContext&) {});
    QLineEdit elsewhere(&mainWindow());
    elsewhere.show();
    QApplication::setActiveWindow(&mainWindow());
    view().setFocus();
    QTest::keyPress(&view(), Qt::Key_L);
    elsewhere.setFocus();
    QTest::keyRelease(&elsewhere, Qt::Key_L);
    view().setFocus();
    QTest::keyClick(&view(), Qt::Key_Shift);
    QApplication::processEvents();
    EXPECT_EQ(notes, "");
}

TEST_F(ViewInput, AnAnswerMayBeTypedAfterAPanInTheDrawing) {
    define("ask", [this](auto& context) { note(context.userIO().getString("Name", 0, "none")); });
    run("commandline");
    atWait([this] {
        drag({50, 50}, {90, 50}, Qt::MiddleButton);
        view().setFocus();
        // The one of the window, since there may be no window manager that activates it.
        for (const QChar letter : QString("my view"))
            QTest::sendKeyEvent(QTest::Click, mainWindow().focusWidget(), Qt::Key(letter.toUpper().unicode()), letter,
                                {});
        QTest::keyClick(mainWindow().focusWidget(), Qt::Key_Return);
    });
    run("ask");
    EXPECT_EQ(notes, "ask(my view)");
    EXPECT_EQ(mainWindow().focusWidget(), &view());
}

TEST_F(ViewInput, TheMenuOfAPreviewHoldsNoTools) {
    QWidget* widget = nullptr;
    IqView* preview = views().createPrintPreviewView(plan.database, &widget);
    widget->show();
    Hand::click(*preview->renderWidget(), {20, 20}, Qt::RightButton);
    QStringList texts;
    for (const QAction* action : widget->findChild<QMenu*>()->actions())
        texts.append(action->text().section(u'\t', 0, 0));
    EXPECT_EQ(texts.join(u' '), " 查找 重生成 显示填充 显示线宽");

    widget->findChild<QMenu*>()->actions().last()->trigger();
    EXPECT_TRUE(waitFor([] { return view().switches().lineWeightsOff; }));
}

TEST_F(ViewInput, TwoFingersZoomAboutTheirMiddle) {
    QWidget* area = view().renderWidget();
    QTouchDevice* glass = QTest::createTouchDevice();
    const OdGePoint3d middle = worldAt({150, 100});
    const double field = gsView().fieldWidth();
    QTest::touchEvent(&mainWindow(), glass).press(0, {130, 100}, area).press(1, {170, 100}, area);
    QTest::touchEvent(&mainWindow(), glass).move(0, {110, 100}, area).move(1, {190, 100}, area);
    QTest::touchEvent(&mainWindow(), glass).release(0, {110, 100}, area).release(1, {190, 100}, area);
    EXPECT_NEAR(gsView().fieldWidth(), field / 2, 1e-6);
    EXPECT_TRUE(isNear(worldAt({150, 100}), middle));
}

} // namespace
