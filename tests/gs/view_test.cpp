#include "kit/gi/raster_image.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/module.h"
#include "kit/gs/surface.h"
#include "tests/support/near.h"
#include "tests/support/sketch.h"

#include <QObject>
#include <gtest/gtest.h>

namespace {

void fillSquare(OdGiWorldDraw& context, double x, double y) {
    const OdGePoint3d corners[] = {{x - 9, y - 9, 0}, {x + 9, y - 9, 0}, {x + 9, y + 9, 0}, {x - 9, y + 9, 0}};
    context.subEntityTraits().setFillType(kOdGiFillAlways);
    context.geometry().polygon(corners);
}

TEST(Camera, WidensItsFieldMovesAndRefusesNonsense) {
    const OdGsLayoutHelperPtr device = Sketch().show();
    OdGsView& view = *device->activeView();
    device->onSize({400, 200});
    device->onSize({0, 50});
    EXPECT_DOUBLE_EQ(view.fieldWidth(), 400);
    EXPECT_TRUE(isNear(view.worldToDeviceMatrix() * OdGePoint3d(-100, 0, 0), {0, 200, 0}));
    device->onSize({200, 200});
    EXPECT_DOUBLE_EQ(view.fieldWidth(), 200);

    const OdGsCamera before = view.camera();
    for (const double factor : {0.0, -1.0, HUGE_VAL, std::nan("")})
        view.zoom(factor);
    view.dolly({std::nan(""), 0, 0});
    EXPECT_TRUE(view.camera() == before);

    view.roll(OdPI2);
    EXPECT_TRUE(isNear(view.worldToDeviceMatrix() * OdGePoint3d(150, 100, 0), {100, 50, 0}));
    view.dolly({0, 50, 0});
    EXPECT_TRUE(isNear(view.target(), {150, 100, 0}));
}

TEST(Camera, ExtentsAreThoseOfWhatIsShown) {
    Sketch sketch;
    const OdDbObjectId frozen = sketch.layer("frozen", 1);
    sketch.database->edit<LayerData>(frozen)->frozen = true;
    const OdDbObjectId block = sketch.beginBlock("B");
    sketch.add(circle({}, 10));
    sketch.add(circle({500, 0}, 10), 256, frozen);
    sketch.add(XlineData());
    sketch.endBlock();
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    EXPECT_FALSE(view.zoomExtents());

    sketch.add(reference(block, {1000, 2000}, OdGeScale3d(2), OdPI4));
    ASSERT_TRUE(view.zoomExtents(1));
    EXPECT_TRUE(isNear(view.target(), {1000, 2000, 0}));
    EXPECT_NEAR(view.fieldWidth(), 40, 1e-6);

    // A note beside it belongs to what is shown, unless it is hidden; what follows the hand doesn't.
    const OdDbObjectId notes = sketch.layer("notes", 3);
    const auto note = odCreate<Overlay>([&](OdGiWorldDraw& context) {
        context.subEntityTraits().setLayer(notes);
        fillSquare(context, 3011, 2000);
    });
    const auto cursor = odCreate<Overlay>([](OdGiWorldDraw& context) { fillSquare(context, 9000, 0); });
    const OdGsModelPtr main = device->createModel(), direct = device->createModel();
    direct->setRenderType(OdGsModel::kDirect);
    view.add(note, main);
    view.add(cursor, direct);
    ASSERT_TRUE(view.zoomExtents(1));
    EXPECT_TRUE(isNear(view.target(), {2000, 2000, 0}));
    EXPECT_NEAR(view.extentsWithin({{-1e5, -1e5}, {1e5, 1e5}}).diagonal().x, 2040, 1e-6);
    EXPECT_NEAR(view.viewExtents(false)->diagonal().x, 40, 1e-6);
    EXPECT_NEAR(view.extentsInSight().diagonal().x, 40, 1e-6);
    sketch.database->edit<LayerData>(notes)->off = true;
    ASSERT_TRUE(view.zoomExtents(1));
    EXPECT_TRUE(isNear(view.target(), {1000, 2000, 0}));
}

TEST(Camera, GoesToRaysOnlyWhereThereIsNothingElse) {
    Sketch sketch;
    RayData ray;
    ray.basePoint = {5000, -3000, 0};
    sketch.add(ray);
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    ASSERT_TRUE(view.zoomExtents());
    EXPECT_TRUE(isNear(view.target(), ray.basePoint));

    sketch.add(circle({7, 8}, 10));
    ASSERT_TRUE(view.zoomExtents());
    EXPECT_TRUE(isNear(view.target(), {7, 8, 0}));
}

TEST(Camera, IsStoredQuietlyAndComesBackTheSame) {
    Sketch sketch;
    const OdGsLayoutHelperPtr device = sketch.show();
    OdGsView& view = *device->activeView();
    const OdDbObjectPtr record = sketch.database->activeViewportId().openObject();
    for (const OdGeVector3d direction : {OdGeVector3d(0, 0, 1), {1, -2, 3}, {0, 0, -1}}) {
        view.setView(OdGePoint3d(5, 6, 0) + direction, {5, 6, 0}, {1, 1, 0}, 30, 30);
        OdDbAbstractViewportData(record).setView(&view);
        const OdGsCamera stored = OdAbstractViewPE(record).camera();
        EXPECT_TRUE(stored.worldToEye().isEqualTo(view.viewingMatrix(), 1e-9));
        EXPECT_DOUBLE_EQ(stored.fieldHeight, 30);
    }
    EXPECT_FALSE(sketch.database->hasUndo());
    EXPECT_THROW(OdAbstractViewPE{sketch.database.get()}, OdError_NotThatKindOfClass);
}

class Transients : public testing::TestWithParam<bool> {};

TEST_P(Transients, LieOverTheDrawingAndAreOnlyDrawnWhenTheyChange) {
    Sketch sketch;
    const OdDbObjectId layer = sketch.layer("marks", 3);
    sketch.add(solidHatch({rectangle(0, 0, 200, 100)}), 5);
    const OdGsLayoutHelperPtr device = sketch.show(GetParam());
    OdGsView& view = *device->activeView();
    const OdGsModelPtr model = device->createModel();
    double x = 50;
    const auto plain = odCreate<Overlay>([&](OdGiWorldDraw& context) {
        context.subEntityTraits().setColor(1);
        fillSquare(context, x, 50);
    });
    const auto mark = odCreate<Overlay>([&](OdGiWorldDraw& context) {
        const bool gray = std::exchange(context.vectorizerOverride()->gray, false);
        context.subEntityTraits().setLayer(layer);
        context.subEntityTraits().setColor(3);
        fillSquare(context, 150, 50);
        context.vectorizerOverride()->gray = gray;
    });
    view.add(plain, model);
    view.add(mark, model);
    EXPECT_EQ(colorAt(*device, 50, 50), kRed);
    EXPECT_EQ(colorAt(*device, 50, 150), kWhite);

    x = 100;
    for (int i = 0; i < 100; ++i)
        model->onModified(plain);
    EXPECT_EQ(colorAt(*device, 50, 50), kBlue);
    view.zoom(0.9);
    EXPECT_EQ(colorAt(*device, 100, 50), kRed);
    EXPECT_EQ(plain->timesDrawn, 2);
    EXPECT_EQ(mark->timesDrawn, 1);

    view.vectorizerOverride()->gray = true;
    EXPECT_EQ(colorAt(*device, 100, 50), 0x808080u);
    EXPECT_EQ(colorAt(*device, 150, 50), kGreen);
    sketch.database->edit<LayerData>(layer)->off = true;
    EXPECT_EQ(colorAt(*device, 150, 50), 0x808080u);

    model->onErased(plain);
    EXPECT_EQ(plain->numRefs(), 1);
}

TEST_P(Transients, OfADirectModelMoveOverThoseOfAMainOneWithoutDrawingThemAgain) {
    Sketch sketch;
    const OdGsLayoutHelperPtr device = sketch.show(GetParam());
    OdGsView& view = *device->activeView();
    const OdGsModelPtr main = device->createModel(), direct = device->createModel();
    direct->setRenderType(OdGsModel::kDirect);
    double bandX = 50, markX = 50;
    const auto squareAt = [](int color, const double& x) {
        return odCreate<Overlay>([color, &x](OdGiWorldDraw& context) {
            context.subEntityTraits().setColor(color);
            fillSquare(context, x, 50);
        });
    };
    const auto band = squareAt(1, bandX), mark = squareAt(3, markX);
    view.add(band, direct);
    view.add(mark, main);
    EXPECT_EQ(colorAt(*device, 50, 50), kRed);

    bandX = 100;
    device->invalidate(QRect(0, 0, 200, 200));
    EXPECT_EQ(colorAt(*device, 50, 50), kGreen);
    EXPECT_EQ(colorAt(*device, 100, 50), kRed);
    EXPECT_EQ(mark->timesDrawn, 1);

    markX = 150;
    main->onModified(mark);
    EXPECT_EQ(colorAt(*device, 50, 50), kWhite);
    EXPECT_EQ(colorAt(*device, 150, 50), kGreen);
    main->onErased(mark);
    EXPECT_EQ(colorAt(*device, 150, 50), kWhite);
}

TEST_P(Transients, OneThatFailsIsAskedOnceAndKeepsNoOtherAway) {
    const OdGsLayoutHelperPtr device = Sketch().show(GetParam());
    const OdGsModelPtr model = device->createModel();
    const auto broken = odCreate<Overlay>([](OdGiWorldDraw&) { throw OdError(eInvalidInput); });
    const auto erased = odCreate<Overlay>([](OdGiWorldDraw&) {});
    const auto mark = odCreate<Overlay>([](OdGiWorldDraw& context) {
        context.subEntityTraits().setColor(3);
        fillSquare(context, 50, 50);
    });
    for (const auto& overlay : {broken, erased, mark})
        device->activeView()->add(overlay, model);
    model->onErased(erased);
    EXPECT_THROW(device->update(), OdError);
    EXPECT_EQ(colorAt(*device, 50, 50), kGreen);
    EXPECT_EQ(broken->timesDrawn, 1);
    EXPECT_EQ(erased->timesDrawn, 0);
}

TEST_P(Transients, InEyeCoordinatesFollowTheCamera) {
    struct Badge : OdGiDrawable {
        bool worldDraw(OdGiWorldDraw*) const override { return false; }
        void viewportDraw(OdGiViewportDraw* context) const override {
            const uchar bottomRedTopBlue[] = {0, 0, 255, 255, 255, 0, 0, 255};
            const double pixel = 1 / context->viewport().getNumPixelsInUnitSquare({}).x;
            context->geometry().pushModelTransform(context->viewport().getEyeToWorldTransform());
            context->geometry().rasterImage({}, {40 * pixel, 0, 0}, {0, 40 * pixel, 0},
                                            *OdGiRasterImageBGRA32Holder::createObject(1, 2, bottomRedTopBlue), true,
                                            0);
        }
    };
    const OdGsLayoutHelperPtr device = Sketch().show(GetParam());
    device->activeView()->add(odCreate<Badge>(), nullptr);
    for (const double zoom : {1.0, 7.0}) {
        device->activeView()->zoom(zoom);
        device->activeView()->dolly({13, 5, 0});
        device->update();
        EXPECT_EQ(device->frame().pixel(120, 95) & kWhite, kRed);
        EXPECT_EQ(device->frame().pixel(120, 25) & kWhite, kBlue);
        EXPECT_EQ(device->frame().pixel(145, 25) & kWhite, kWhite);
    }
}

TEST_P(Transients, StaySharpOverTheLastPictureWhileThatIsMoved) {
    Sketch sketch;
    sketch.add(solidHatch({rectangle(120, 120, 20, 20)}), 5);
    sketch.add(solidHatch({rectangle(210, 120, 20, 20)}), 5);
    const OdGsLayoutHelperPtr device = sketch.show(GetParam());
    OdGsView& view = *device->activeView();
    view.add(odCreate<Overlay>([](OdGiWorldDraw& context) { fillSquare(context, 220, 100); }), nullptr);
    device->update();
    const auto shownAt = [&](int x, int y) { return device->frame().pixel(x, y) & kWhite; };

    view.dolly({70, 20, 0});
    view.zoom(1.5);
    EXPECT_FALSE(device->updateFromLastFrame(1e9));
    ASSERT_TRUE(device->updateFromLastFrame(0));
    EXPECT_EQ(shownAt(40, 85), kBlue);
    EXPECT_EQ(shownAt(175, 85), kWhite);
    EXPECT_EQ(shownAt(175, 130), kBlack);
    EXPECT_FALSE(device->isValid());
    device->update();
    EXPECT_EQ(shownAt(175, 85), kBlue);

    view.zoom(2);
    view.vectorizerOverride()->gray = true;
    EXPECT_FALSE(device->updateFromLastFrame(0));
}

INSTANTIATE_TEST_SUITE_P(Renderers, Transients, testing::Bool(),
                         [](const auto& info) { return info.param ? "OpenGL" : "Software"; });

TEST(Device, ForAScreenNeedsALiveWidget) {
    struct Widget : QObject, OdGsSurface {};
    const OdGsDevicePtr device = OdGsBaseModule().createDevice();
    QObject stranger;
    auto widget = std::make_unique<Widget>();
    const auto attach = [&](QObject* object) {
        device->setProperty("QGLWidget", OdVariant::fromAddress(object));
        return device->property("QGLWidget").getBool();
    };
    EXPECT_FALSE(attach(&stranger));
    EXPECT_THROW(device->update(), OdError);
    EXPECT_TRUE(attach(widget.get()));
    device->onSize({30, 20});
    device->update();
    EXPECT_EQ(device->frame().size(), QSize(30, 20));

    widget.reset();
    EXPECT_FALSE(device->property("QGLWidget").getBool());
    EXPECT_THROW(device->update(), OdError);
}

TEST(Picture, MayShowTheTilesOfModelSpaceAsTheyWereSaved) {
    Sketch sketch;
    LineData upright = line({0, 0}, {0, 0});
    upright.end.z = 100;
    sketch.add(upright);
    ViewportRecordData front;
    front.name = "*Active";
    front.lowerLeft = {0.5, 0};
    front.camera.direction = {0, -1, 0};
    front.camera.center = {0, 50};
    front.camera.height = front.camera.width = 200;
    sketch.database->addSymbol(std::move(front));
    const OdDbEdit<ViewportRecordData> above =
        sketch.database->edit<ViewportRecordData>(sketch.database->activeViewportId());
    above->upperRight = {0.5, 1};
    above->camera.center = {300, 0};

    const auto inkAt = [&](int x, int y, bool savedView) {
        OdGsPictureOptions options{{400, 200}};
        options.savedView = savedView;
        const OdGsLayoutHelperPtr device = odgsSetUpPicture(*sketch.database, options);
        device->update();
        return (device->frame().pixel(x, y) & 0xFFFFFF) != kWhite;
    };
    EXPECT_TRUE(inkAt(300, 60, true));
    EXPECT_FALSE(inkAt(300, 40, true));
    EXPECT_FALSE(inkAt(100, 60, true));
    EXPECT_FALSE(inkAt(300, 60, false));
}

TEST(Device, HasThePropertiesOfItsKind) {
    OdGsBaseModule module;
    const OdGsDevicePtr screen = module.createDevice(), bitmap = module.createBitmapDevice();
    EXPECT_FALSE(screen->hasProperty("QImageFrame"));
    EXPECT_FALSE(bitmap->hasProperty("DiscardBackFaces"));
    screen->setProperty("LineweightOptimization", int32_t(7));
    EXPECT_EQ(screen->property("LineweightOptimization").getInt32(), 3);
    EXPECT_THROW(screen->setProperty("ClearScreen", "yes"), OdError_NotThatKindOfClass);

    QImage target;
    bitmap->setProperty("QImageFrame", OdVariant::fromAddress(&target));
    bitmap->onSize({5, 2});
    bitmap->setBackgroundColor(0x102030);
    bitmap->update();
    EXPECT_EQ(target.pixel(4, 1), 0xFF102030);
    const OdGiRasterImagePtr raster = bitmap->property("RasterImage").getRxObjectPtr();
    EXPECT_EQ(raster->image().pixel(4, 1), 0xFF102030);
}

} // namespace
