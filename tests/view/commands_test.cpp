#include "tests/core_support/view_test.h"

#include "core/drawing/view_queries.h"
#include "core/services/iq_app_props.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/layer_states.h"
#include "kit/gs/abstract_view.h"

#include <QAbstractButton>
#include <QMessageBox>

namespace {

class ViewCommands : public ShownViewTest {
protected:
    /// One unit is one pixel.
    ViewCommands() { run("zoom w -100,-100 300,200"); }

    static OdGeVector3d direction() { return (gsView().position() - gsView().target()).normal(); }
    static bool wasPrinted(const QString& text) { return tab().transcript().contains(text); }
    OdSmartPtr<OdDbViewTableRecord> named(const QString& name) const {
        return plan.database->findSymbol(OdDbTableType::View, name).open<OdDbViewTableRecord>();
    }
};

TEST_F(ViewCommands, TypedAnswersMoveTheCamera) {
    const struct {
        const char* command;
        OdGePoint3d target;
        double width;
        OdGeVector3d up{0, 1, 0};
    } cases[] = {
        {"zoom 2x", {100, 50, 0}, 200},
        {"zoom scale 0.5", {100, 50, 0}, 800},
        {"zoom 4at 0,0", {25, 12.5, 0}, 100},
        {"zoom 30,20 10,10", {20, 15, 0}, 20},
        {"zoom 5,5 5,5", {100, 50, 0}, 400},
        {"zoom 0", {100, 50, 0}, 400},
        {"zoom -2", {100, 50, 0}, 400},
        {"zoom 1e999", {100, 50, 0}, 400},
        {"zoom 2xp", {100, 50, 0}, 400},
        {"zoomw 0,0 40,30", {20, 15, 0}, 40},
        {"pan 0,0 10,-5", {90, 55, 0}, 400},
        {"rotateview_90", {100, 50, 0}, 400, {1, 0, 0}},
        {"rotateview_a90", {100, 50, 0}, 400, {-1, 0, 0}},
        {"rotateview_90 restore_ucs", {100, 50, 0}, 400},
        {"rotateview 0,0 3,4", {100, 50, 0}, 400, {-0.8, 0.6, 0}},
        {"rotateview 0,0 0,0.001", {100, 50, 0}, 400},
        {"zoom w 0,0 0.4,0.3 rotateview 0,0 0.003,0.004", {0.2, 0.15, 0}, 0.4, {-0.8, 0.6, 0}},
        {"zoom w 0,0 4e5,3e5 rotateview 0,0 3,4", {2e5, 1.5e5, 0}, 4e5, {-0.8, 0.6, 0}},
        {"rotateview 0,0 3,4 zoom 0,0 7,26", {3.5, 13, 0}, 25, {-0.8, 0.6, 0}},
    };
    for (const auto& [command, target, width, up] : cases) {
        SCOPED_TRACE(command);
        run("rotateview_0 zoom w -100,-100 300,200");
        run(command);
        EXPECT_TRUE(isNear(gsView().target(), target));
        EXPECT_NEAR(gsView().fieldWidth(), width, 1e-6);
        EXPECT_TRUE(isNear(gsView().upVector(), up));
    }
    EXPECT_TRUE(wasPrinted("Requires a distance, numberX, or option keyword."));
    EXPECT_TRUE(wasPrinted("Not implemented yet"));
}

TEST_F(ViewCommands, APlanAtSurveyCoordinatesStaysInTheMiddleWhenSeenFromTheSide) {
    const OdGePoint2d corner(5e8, 3.5e9);
    Sketch survey;
    survey.add(line(corner, corner + OdGeVector2d(4000, 3000)));
    show(survey.database, "/plans/survey.dwg");
    run("view swiso");
    const QPoint middle = pixelOf(OdGePoint3d(corner + OdGeVector2d(2000, 1500)));
    EXPECT_LE((middle - QPoint(200, 150)).manhattanLength(), 2);
}

TEST_F(ViewCommands, ZoomWindowTakesTwoClicksAndLeavesNoHintBehind) {
    atWait([] { click({100, 200}); });
    atWait([] {
        EXPECT_EQ(view().hintText(), "移动鼠标到另一个点，点击左键确认。");
        move({180, 140});
        click({180, 140});
    });
    run("zoomw");
    EXPECT_TRUE(isNear(gsView().target(), {40, 30, 0}));
    EXPECT_NEAR(gsView().fieldWidth(), 80, 1e-6);

    atWait([] { tab().cancelCommand(); });
    run("zoomw");
    EXPECT_EQ(view().hintText(), "");
    EXPECT_EQ(view().cursor().shape(), Qt::OpenHandCursor);
}

TEST_F(ViewCommands, PanAndRealTimeZoomFollowDragsUntilTheyAreEnded) {
    dragAtWait({100, 100}, {130, 120});
    dragAtWait({100, 100}, {110, 100});
    atWait([] {
        move({300, 200});
        click({300, 200}, Qt::RightButton);
    });
    run("pan");
    EXPECT_TRUE(isNear(gsView().target(), {60, 70, 0}));

    atWait([] { key(Qt::Key_Return); });
    dragAtWait({100, 250}, {100, 50});
    atWait([] { key(Qt::Key_Return); });
    run("zoom");
    EXPECT_NEAR(gsView().fieldWidth(), 200, 1e-6);
}

TEST_F(ViewCommands, AReleaseInOneBatchWithItsPressEndsTheDrag) {
    const OdGePoint3d grabbed = worldAt({100, 100});
    atWait([] {
        press({100, 100});
        release({130, 120});
    });
    atWait([] { QTimer::singleShot(0, [] { tab().cancelCommand(); }); });
    run("pan");
    EXPECT_TRUE(isNear(worldAt({130, 120}), grabbed));
}

TEST_F(ViewCommands, WhereAnOrbitStartsDecidesHowItTurns) {
    // The circle has a radius of 116.7 about (200, 150), so 117 pixels are a quarter turn.
    const struct {
        QPoint from, to;
        OdGeVector3d direction, up;
    } cases[] = {
        {{200, 267}, {260, 150}, {0, -1, 0}, {0, 0, 1}}, // the lower handle
        {{83, 150}, {200, 100}, {-1, 0, 0}, {0, 1, 0}},  // the left handle
        {{200, 150}, {83, 150}, {1, 0, 0}, {0, 1, 0}},   // inside
        {{340, 150}, {200, 10}, {0, 0, 1}, {1, 0, 0}},   // outside
    };
    for (const auto& turn : cases) {
        run("view top zoom w -100,-100 300,200");
        dragAtWait(turn.from, turn.to);
        atWait([] { tab().cancelCommand(); });
        run("3dforbit");
        EXPECT_TRUE(isNear(direction(), turn.direction, 0.01));
        EXPECT_TRUE(isNear(gsView().upVector(), turn.up, 0.01));
    }
}

TEST_F(ViewCommands, AnOrbitKeepsInSightWhatWasZoomed) {
    LineData mast = line({190, 90}, {190, 90});
    mast.end.z = 900;
    plan.add(mast);
    run("zoom w 50,20 70,35");
    dragAtWait({200, 150}, {200, 33});
    atWait([] { tab().cancelCommand(); });
    run("3dorbit");
    EXPECT_NEAR(direction().z, 0, 0.01);
    EXPECT_LT((pixelOf({60, 27.5, 0}) - QPoint(200, 150)).manhattanLength(), 3);
}

TEST_F(ViewCommands, TheHandMovesTheTileWhereItStarts) {
    const OdDbObjectId left = plan.database->activeViewportId();
    {
        const OdDbChangeScope quiet(*plan.database, OdDbChangeMode::Quiet);
        ViewportRecordData right = *left.data<ViewportRecordData>();
        plan.database->edit<ViewportRecordData>(left)->upperRight = {0.5, 1};
        right.lowerLeft = {0.5, 0};
        plan.database->addSymbol(std::move(right));
    }
    view().updateLayoutTabs();
    const auto clickTwice = [&](const QPoint& from, const QPoint& to) {
        for (const QPoint& at : {from, to})
            atWait([=] {
                move(at);
                click(at);
            });
    };
    const auto dragOnce = [&](const QPoint& from, const QPoint& to) {
        atWait([=] { move(from); });
        dragAtWait(from, to);
        atWait([] { tab().cancelCommand(); });
    };
    const struct {
        const char* command;
        std::function<void(const QPoint&, const QPoint&)> act;
    } cases[] = {{"zoomw", clickTwice},
                 {"rotateview", clickTwice},
                 {"zoom", clickTwice},
                 {"pan", dragOnce},
                 {"3dorbit", dragOnce}};
    int middle = 300; // Of the tile where the hand is.
    for (const auto& [command, act] : cases) {
        SCOPED_TRACE(command);
        const OdGsView* const before = view().getActiveModelGsView();
        const OdGsCamera camera = before->camera();
        act({middle, 150}, {middle + 30, 190});
        run(command);
        EXPECT_NE(&gsView(), before);
        EXPECT_EQ(before->camera(), camera);
        EXPECT_FALSE(gsView().camera() == camera);
        middle = 400 - middle;
    }

    // Both in one go of the command: each is still there when the layout comes back.
    for (const int x : {100, 300}) {
        atWait([=] { move({x, 150}); });
        dragAtWait({x, 150}, {x + 40, 100});
    }
    atWait([] { tab().cancelCommand(); });
    run("pan");
    const auto target = [&](int tile) { return view().getGsDevice()->viewAt(tile)->target(); };
    const OdGePoint3d first = target(0), second = target(1);
    view().updateLayoutTabs();
    EXPECT_TRUE(isNear(target(0), first) && isNear(target(1), second));
}

TEST_F(ViewCommands, TheTopViewOfADrawingThatLiesAsideShowsAllOfIt) {
    gsView().setView({100, -900, 50}, {100, -800, 50}, OdGeVector3d::kZAxis, 400, 300);
    ASSERT_TRUE(gsView().hasDrawingInSight());
    ASSERT_TRUE(setTopView(plan.database));
    EXPECT_TRUE(isTopView(plan.database));
    EXPECT_TRUE(isNear(gsView().target().convert2d(), {100, 50}));
}

TEST_F(ViewCommands, TheContinuousOrbitGoesOnByItselfAndSurvivesTheEndOfItsDrawing) {
    dragAtWait({200, 150}, {210, 150});
    atWait([&] {
        const OdGeVector3d afterDrag = direction();
        EXPECT_TRUE(waitFor([&] { return !isNear(direction(), afterDrag); }));
        const AtNextDialog discard(
            [](QDialog& box) { static_cast<QMessageBox&>(box).button(QMessageBox::No)->click(); });
        EXPECT_TRUE(views().closeViews(plan.database));
    });
    run("3dcorbit");
    EXPECT_FALSE(viewOf(plan.database));
}

TEST_F(ViewCommands, PaperSpaceRefusesOrbitAndVisualStyles) {
    clickLayoutTab(1);
    run("3dorbit 1,1 vscurrent view Front");
    EXPECT_TRUE(wasPrinted("Front only valid in Model Space."));
    EXPECT_GT(gsView().position().z, gsView().target().z);
    EXPECT_TRUE(wasPrinted("3dforbit only valid in Model Space."));
    EXPECT_TRUE(wasPrinted("** Cannot set a visual style in paper space **"));
}

TEST_F(ViewCommands, AVisualStyleIsShownAndStoredAndComesBackWithANamedView) {
    const OdAbstractViewPE viewport(plan.database->activeViewportId().openObject());
    console().executeWords({"vscurrent", "nonsense", "Other", "?", "hidden", "Realistic"});
    EXPECT_TRUE(wasPrinted("Invalid option keyword."));
    EXPECT_TRUE(wasPrinted("  Conceptual"));
    EXPECT_TRUE(wasPrinted("The \"hidden\" visual style does not exist."));
    EXPECT_EQ(gsView().mode(), OdGsView::kGouraudShaded);
    EXPECT_EQ(viewport.visualStyle().data<VisualStyleData>()->name, "Realistic");

    run("vscurrent w");
    EXPECT_EQ(viewport.renderMode(), OdGsView::kWireframe);
    EXPECT_EQ(gsView().mode(), OdGsView::kWireframe);

    for (const QStringList& words : {QStringList{"vscurrent", "Conceptual"},
                                     {"view", "save", "Solid"},
                                     {"vscurrent", "Wireframe"},
                                     {"view", "restore", "Solid"}})
        console().executeWords(words);
    EXPECT_EQ(viewport.renderMode(), OdGsView::kGouraudShadedWithWireframe);
    EXPECT_EQ(gsView().mode(), OdGsView::kGouraudShadedWithWireframe);
}

TEST_F(ViewCommands, TheVariablesOfTheScreenReachItsDevice) {
    getIqAppProps()->setValue("Vars/discardbackfaces", true);
    getIqAppProps()->setValue("Vars/renddump", true);
    view().updateLayoutTabs();
    EXPECT_TRUE(view().getGsDevice()->property("DiscardBackFaces").getBool());
    EXPECT_TRUE(waitFor([] { return wasPrinted("enBusy_PaintGL"); }));
}

TEST_F(ViewCommands, NamedViewsAreSavedListedRestoredAndDeleted) {
    run("view save All");
    run("view window Corner 0,0 40,30 swiso");
    EXPECT_TRUE(isNear(direction(), OdGeVector3d(-1, -1, 1).normal()));
    console().executeWords({"view", "save", "All", "No"});
    console().executeWords({"view", "restore", "missing"});
    EXPECT_TRUE(wasPrinted("Error: Cannot find view \"missing\"."));
    atWait([] { type("corne"); });
    atWait([] { type("corner"); });
    run("view restore");
    EXPECT_TRUE(isNear(gsView().target(), {20, 15, 0}));
    EXPECT_NEAR(gsView().fieldWidth(), 40.8, 1e-6);
    run("view restore All");
    EXPECT_TRUE(isNear(direction(), {0, 0, 1}));
    EXPECT_NEAR(gsView().fieldWidth(), 400, 1e-6);

    run("view ? c*");
    EXPECT_TRUE(wasPrinted(QString("Corner").leftJustified(35) + u'M'));
    atWait([] { type(""); });
    run("view delete");
    run("view delete a*");
    EXPECT_FALSE(named("All"));
    EXPECT_TRUE(named("Corner"));
    plan.database->undo();
    EXPECT_TRUE(named("All"));
}

TEST_F(ViewCommands, ANamedViewBringsItsLayersBack) {
    const OdDbObjectId walls = plan.layer("Walls", 1);
    OdDbLayerState::save(*plan.database, "ACAD_VIEWS_Plan", 0);
    run("view save Plan");
    console().executeWords({"view", "layer", "Plan", "save", "categorize", "Plan", "Ground floor", "top"});
    EXPECT_EQ(named("Plan")->getLayerState(), "ACAD_VIEWS_Plan(1)");
    EXPECT_EQ(named("Plan")->getCategoryName(), "Ground floor");

    plan.database->edit<LayerData>(walls)->off = true;
    run("view restore Plan");
    EXPECT_FALSE(walls.data<LayerData>()->off);
}

} // namespace
