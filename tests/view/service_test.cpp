#include "tests/core_support/view_test.h"

#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/subent_path.h"
#include "kit/ge/plane.h"
#include "kit/gs/abstract_view.h"
#include "tests/support/pictures.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QApplication>
#include <QLineEdit>
#include <QMessageBox>
#include <QOpenGLContext>
#include <QTabWidget>
#include <QTemporaryDir>
#include <malloc.h>

namespace {

class ViewService : public ShownViewTest {
protected:
    static OdRgb shownAt(const OdGePoint3d& point) { return screen().pixel(pixelOf(point)) & kWhite; }
    static constexpr OdGePoint3d kInFill{30, 20, 0};
};

TEST_F(ViewService, ShowsModelAndSheetAndComesBackToTheSameCamera) {
    EXPECT_TRUE(matchesGolden(screen(), "tests/view/goldens/model.png"));
    turnWheel({100, 200}, 2);
    const QImage zoomed = screen();
    clickLayoutTab(1);
    run("zoom e");
    EXPECT_FALSE(view().isModelLayoutShown());
    EXPECT_TRUE(matchesGolden(screen(), "tests/view/goldens/sheet.png"));
    clickLayoutTab(0);
    EXPECT_EQ(differingPixels(screen(), zoomed), 0);
}

TEST_F(ViewService, ASheetThatWasZoomedComesBackAsLarge) {
    clickLayoutTab(1);
    turnWheel({100, 200}, 2);
    const double width = gsView().fieldWidth();
    for (int round = 0; round < 2; ++round) {
        clickLayoutTab(0);
        clickLayoutTab(1);
        EXPECT_NEAR(gsView().fieldWidth(), width, 1e-6);
        drag({100, 100}, {150, 120}, Qt::MiddleButton);
    }
}

TEST_F(ViewService, AGraphicsCardShowsTheSame) {
    const QImage bySoftware = screen();
    qputenv("WRENFEL_RENDERER", "opengl");
    views().createViews(plan.database)->renderWidget()->setFixedSize(400, 300);
    qputenv("WRENFEL_RENDERER", "software");
    ASSERT_TRUE(waitFor([] { return view().getGsDevice()->isValid(); }));
    // Without a display there is no OpenGL, and the window would be black.
    const auto* canvas = view().renderWidget()->findChild<QWidget*>();
    EXPECT_EQ(canvas && canvas->inherits("QOpenGLWidget"), QOpenGLContext().create());
    EXPECT_LT(differingPixels(screen(), bySoftware), 50);
    drag({100, 100}, {150, 120}, Qt::MiddleButton);
    clickLayoutTab(1);
    clickLayoutTab(0);
    EXPECT_TRUE(isNear(worldAt({250, 170}), {100, 50, 0}));
    EXPECT_EQ(shownAt(kInFill), kRed);
}

TEST_F(ViewService, OrbitCirclesLieOverTheDrawing) {
    run("view swiso");
    atWait([] {
        EXPECT_TRUE(matchesGolden(screen(), "tests/view/goldens/orbit.png"));
        tab().cancelCommand();
    });
    run("3dforbit");
}

TEST_F(ViewService, DisplaySwitchesActAtOnceWithoutVectorizingAndOutlastALayoutChange) {
    const size_t batches = view().getGsModel(false)->batchesBuilt();
    const QImage atFirst = screen();
    views().setGrayMode(plan.database, true);
    EXPECT_EQ(shownAt(kInFill), 0x808080u);
    views().setGrayMode(plan.database, false);
    run("show_line_width");
    EXPECT_GT(differingPixels(screen(), atFirst), 100);
    run("show_line_width");
    EXPECT_EQ(differingPixels(screen(), atFirst), 0);
    run("show_hatch_fill");
    EXPECT_EQ(shownAt(kInFill), kBlack);
    WfOptions::instance()->setValue("BackgroundColor", QColor(Qt::white));
    EXPECT_EQ(shownAt(kInFill), kWhite);
    EXPECT_EQ(view().getGsModel(false)->batchesBuilt(), batches);

    EXPECT_FALSE(quantityModelOf(plan.database)->options()->value("FillAreaEnabled").toBool());
    clickLayoutTab(1);
    run("model");
    EXPECT_EQ(shownAt(kInFill), kWhite);
}

TEST_F(ViewService, LineWeightsShowAsTheDrawingSaysUntilTheUserChooses) {
    Sketch thin;
    thin.database->setSysVar("LWDISPLAY", {OdResBuf::kDxfBool, int64_t(0)});
    show(thin.database, "Thin.dwg");
    const auto state = [] { return std::pair(view().switches().lineWeightsOff, view().switches().polylineWidthsOff); };
    EXPECT_EQ(state(), std::pair(true, false)) << "the author saw wide polylines";
    EXPECT_FALSE(quantityModelOf(thin.database)->options()->value("LineWeightEnabled").toBool());
    run("show_line_width");
    EXPECT_EQ(state(), std::pair(false, false));
    run("show_line_width");
    EXPECT_EQ(state(), std::pair(true, true));

    // What was said last holds, for the switch, too.
    for (const auto& [answer, isShown] : {std::pair("on", true), {"off", false}, {"on", true}}) {
        run(QString("setvar lwdisplay ") + answer);
        EXPECT_EQ(state(), std::pair(!isShown, false)) << answer;
        EXPECT_EQ(quantityModelOf(thin.database)->options()->value("LineWeightEnabled").toBool(), isShown) << answer;
    }
    run("show_line_width");
    EXPECT_EQ(state(), std::pair(true, true));
    // Enter changes nothing.
    run("setvar lwdisplay ^J");
    EXPECT_EQ(state(), std::pair(true, true));
}

TEST_F(ViewService, ALayoutsNameIsNeverACommand) {
    define("harm", [](OdDbCommandContext&) {});
    plan.database->edit<LayoutData>(plan.database->layouts()[1])->name = "A&B\" harm \"";
    view().updateLayoutTabs();
    QApplication::processEvents();
    clickLayoutTab(1);
    EXPECT_EQ(notes, "");
    run("qvlayout nowhere");
    EXPECT_TRUE(tab().transcript().contains("未知布局名称\"nowhere\""));
}

TEST_F(ViewService, TheWheelZoomsInTheActiveViewportUnlessItIsLocked) {
    clickLayoutTab(1);
    const OdDbObjectId window = plan.database->currentLayoutId().open<OdDbLayout>()->viewportIds().front();
    plan.database->setActiveViewport(window);
    turnWheel({200, 150}, -1);
    EXPECT_NEAR(window.data<ViewportData>()->camera.height, 200, 1e-6);

    plan.database->edit<ViewportData>(window)->locked = true;
    const double paperField = view().getGsDevice()->viewAt(0)->fieldWidth();
    turnWheel({200, 150}, 1);
    EXPECT_NEAR(window.data<ViewportData>()->camera.height, 200, 1e-6);
    EXPECT_NEAR(view().getGsDevice()->viewAt(0)->fieldWidth(), paperField * 0.75, 1e-6);
}

TEST_F(ViewService, TheLastPictureOfASheetServesWhileItIsZoomed) {
    clickLayoutTab(1);
    screen();
    turnWheel({200, 150}, 1);
    EXPECT_TRUE(view().getGsDevice()->updateFromLastFrame(0));
}

TEST_F(ViewService, AMarkOutlastsALayoutChangeAndGoesWithTheDeleteKey) {
    WfQuantityDetailTable& table = *quantityModelOf(plan.database)->detailTable();
    const QImage plain = screen();
    atWait([] { tab().cancelCommand(); });
    run("measure_line 70,20 120,20");
    ASSERT_EQ(table.items().size(), 1);
    table.setSelectedItems({});
    const QImage marked = screen();
    EXPECT_GT(differingPixels(marked, plain), 0);
    clickLayoutTab(1);
    clickLayoutTab(0);
    EXPECT_EQ(differingPixels(screen(), marked), 0);

    table.setSelectedItems(table.items());
    for (const QMessageBox::StandardButton answer : {QMessageBox::No, QMessageBox::Yes}) {
        EXPECT_EQ(table.items().size(), 1);
        const AtNextDialog user([=](QDialog& box) { static_cast<QMessageBox&>(box).button(answer)->click(); });
        tab().eraseCommand();
    }
    // Its grips go a moment later.
    EXPECT_TRUE(waitFor([&] { return differingPixels(screen(), plain) == 0; }));
}

TEST_F(ViewService, PointsLieOnThePlaneOfTheUserCoordinateSystem) {
    OdDbAbstractViewportData(plan.database->activeViewportId().openObject()).setElevation(7);
    run("view swiso");
    const OdGePoint3d point = worldAt({123, 77});
    EXPECT_NEAR(point.z, 7, 1e-9);
    EXPECT_EQ(pixelOf(point), QPoint(123, 77));
    run("view front");
    OdGePoint3d edgeOn;
    EXPECT_FALSE(view().widgetToWorld({123, 77}, 0, IqView::kActiveViewport, edgeOn));
    EXPECT_TRUE(view().widgetToWorld({123, 77}, IqView::kNoPlane, IqView::kActiveViewport, edgeOn));
}

TEST_F(ViewService, PostedWorkIsDoneLaterAndDiesWithItsView) {
    const OdDbObjectId fill = plan.database->getModelSpaceId().data<BlockRecordData>()->entities[1];
    const QImage plain = screen();
    const auto overlay = odCreate<Overlay>([](OdGiWorldDraw&) {});
    EXPECT_TRUE(views().postHighlight(true, fill, {}));
    EXPECT_TRUE(views().postAddOrEraseDrawable(true, overlay, plan.database));
    EXPECT_EQ(differingPixels(screen(), plain), 0);
    EXPECT_TRUE(waitFor([&] { return overlay->timesDrawn > 0; }));
    EXPECT_GT(differingPixels(screen(), plain), 0);

    const OdDbDatabasePtr other = getHostServices()->createDatabase();
    EXPECT_FALSE(views().updateViews(other));
    show(other, "/plans/Other.dwg");
    EXPECT_TRUE(views().postAddOrEraseDrawable(true, overlay, other));
    EXPECT_TRUE(console().closeDatabase(other));
    EXPECT_EQ(other->numRefs(), 1);
    EXPECT_EQ(viewTabWidget()->count(), 1);
}

TEST_F(ViewService, ADrawingThatIsPaintedWhileItOpensKeepsTheHeightThatItWasSavedWith) {
    const OdDbDatabasePtr other = getIqApplication()->hostServices()->createDatabase();
    console().addDatabase(other.get(), "/plans/Other.dwg");
    const double saved = other->activeViewportId().data<ViewportRecordData>()->camera.height;
    views().createViews(other.get());
    view().repaintNow();
    QApplication::processEvents();
    EXPECT_NEAR(gsView().fieldHeight(), saved, 1e-6);
}

TEST_F(ViewService, FiftyRoundsOfOpenDrawCloseLeaveTheMemoryWhereItWas) {
    for (int i = 0; i < 500; ++i)
        plan.add(text(QString::number(i), {i * 0.4, 50}, 2));
    const QTemporaryDir folder;
    const QString path = folder.filePath("rounds.dwg");
    plan.database->writeFile(odCreateFile(path), {});

    const auto used = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
    double whileOpen = 0;
    const auto rounds = [&](int count) {
        for (int i = 0; i < count; ++i) {
            console().executeWords({"open", path});
            ASSERT_TRUE(waitFor([] { return viewTabWidget()->count() == 2 && !console().isOpenRunning(); }));
            screen();
            whileOpen = used();
            ASSERT_TRUE(console().closeDatabase(console().currentDatabase()));
            QApplication::processEvents();
            QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    };
    rounds(10);
    const double before = used();
    rounds(50);
    if (before == 0)
        GTEST_SKIP() << "this allocator keeps no figures";
    EXPECT_GT(whileOpen - used(), 1e6);
    // The console's history grows, and the allocator keeps a little for each thread.
    EXPECT_LT(used() - before, 5e5);
}

TEST_F(ViewService, ChangingTabsCancelsWhatWaitsInTheDrawingThatIsLeft) {
    show(getHostServices()->createDatabase(), "/plans/R&D.dwg");
    EXPECT_EQ(viewTabWidget()->tabText(1), "R&&D.dwg");
    define("ask", [](OdDbCommandContext& context) { context.userIO().getPoint("Point"); });
    atWait([] { viewTabWidget()->setCurrentIndex(0); });
    run("ask");
    EXPECT_EQ(notes, "ask(cancel)");
    EXPECT_TRUE(waitFor([&] { return console().currentDatabase() == plan.database.get(); }));
    run("syswindow R&D.dwg");
    EXPECT_EQ(viewTabWidget()->currentIndex(), 1);
}

TEST_F(ViewService, TheKeysWorkInTheDrawingThatShowsAfterAnotherOneIsClosed) {
    show(getHostServices()->createDatabase(), "/plans/other.dwg");
    views().requestCloseTab(console().currentDatabase());
    EXPECT_TRUE(waitFor([] { return viewTabWidget()->count() == 1; }));
    EXPECT_TRUE(waitFor([this] { return mainWindow().focusWidget() == &view(); }));
}

TEST_F(ViewService, APanelThatClosesGivesTheKeysBackToTheDrawing) {
    const std::tuple<const char*, const char*, const char*> panels[] = {
        {"commandline", "commandlinehide", "Console"},
        {"layers", "layersclose", "LayerSystem"},
        {"qty", "qtyclose", "QuantityTableSystem"},
    };
    for (const auto& [show, hide, name] : panels) {
        run(show);
        const QWidget* page = mainWindow().findChild<QWidget*>(name)->findChild<QTabWidget*>()->currentWidget();
        auto* list = page->findChild<QAbstractScrollArea*>();
        ASSERT_TRUE(list) << name;
        list->setFocus();
        ASSERT_EQ(mainWindow().focusWidget(), list) << name;
        run(hide);
        EXPECT_EQ(mainWindow().focusWidget(), &view()) << name;
    }
}

TEST_F(ViewService, WhoTypesStaysInTheCommandLineWhenADrawingOpensOrCloses) {
    run("commandline");
    type("open \"" + home.write("other.dxf", "0\nSECTION\n2\nENTITIES\n0\nENDSEC\n0\nEOF\n") + '"');
    ASSERT_TRUE(waitFor([] { return viewTabWidget()->count() == 2 && !console().isOpenRunning(); }));
    EXPECT_EQ(mainWindow().focusWidget(), &commandLine());
    type("close");
    ASSERT_TRUE(waitFor([&] { return console().currentDatabase() == plan.database.get(); }));
    EXPECT_EQ(mainWindow().focusWidget(), &commandLine());
}

TEST_F(ViewService, ACancelledCloseLeavesTheViewAsItWas) {
    const QImage before = screen();
    const auto closeTab = [&](QMessageBox::StandardButton answer) {
        bool wasAsked = false;
        const AtNextDialog user([&](QDialog& box) {
            wasAsked = true;
            static_cast<QMessageBox&>(box).button(answer)->click();
        });
        views().requestCloseTab(plan.database);
        EXPECT_TRUE(waitFor([&] { return wasAsked; }));
    };
    closeTab(QMessageBox::Cancel);
    EXPECT_EQ(differingPixels(screen(), before), 0);
    closeTab(QMessageBox::No);
    EXPECT_EQ(viewTabWidget()->count(), 0);
    EXPECT_TRUE(console().isTabClosed(plan.database));
}

TEST_F(ViewService, APreviewStandsForTheDrawingUntilItIsClosedOrDies) {
    IqView* const tabView = &view();
    QWidget* widget = nullptr;
    IqView* preview = views().createPrintPreviewView(plan.database, &widget);
    EXPECT_EQ(views().createPrintPreviewView(plan.database, &widget), preview);
    EXPECT_EQ(views().getView(plan.database), preview);
    EXPECT_EQ(views().views(plan.database), QList<IqView*>{tabView});

    views().setGrayMode(plan.database, true);
    const QImage printed = preview->renderPixmap(800, 600).toImage();
    EXPECT_EQ(printed.size(), QSize(800, 600));
    EXPECT_EQ(printed.pixel(1, 1) & kWhite, kWhite);
    EXPECT_EQ(printed.pixel(130, 420) & kWhite, kBlack);

    delete widget;
    EXPECT_EQ(views().getView(plan.database), tabView);
    EXPECT_EQ(shownAt(kInFill), kRed);
    views().createPrintPreviewView(plan.database, &widget);
    views().closePrintPreviewView(plan.database);
    EXPECT_EQ(views().getView(plan.database), tabView);
}

} // namespace
