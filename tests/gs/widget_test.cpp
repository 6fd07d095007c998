#include "kit/gs/module.h"
#include "kit/gs/surface.h"
#include "tests/support/sketch.h"
#include "tests/support/virtual_display.h"

#include <QApplication>
#include <QOpenGLContext>
#include <QOpenGLWidget>
#include <gtest/gtest.h>

namespace {

/// The least that a widget has to do to show a device through OpenGL.
class DrawingWidget : public QOpenGLWidget, public OdGsSurface {
public:
    explicit DrawingWidget(OdGsDevice& device) : m_device(device) {
        QSurfaceFormat format;
        format.setVersion(3, 3);
        format.setProfile(QSurfaceFormat::CoreProfile);
        setFormat(format);
        device.setProperty("QGLWidget", OdVariant::fromAddress(static_cast<QObject*>(this)));
    }

    bool usesOpenGL() const override { return true; }
    bool makeCurrent() override {
        QOpenGLWidget::makeCurrent();
        return isValid();
    }
    unsigned framebuffer() const override { return defaultFramebufferObject(); }
    Function openGLFunction(const char* name) const override { return context()->getProcAddress(name); }

private:
    void paintGL() override {
        m_device.onSize(size() * devicePixelRatioF());
        m_device.update();
    }

    OdGsDevice& m_device;
};

TEST(Widget, ShowsTheDrawingThroughOpenGLAndMayDieFirst) {
    const VirtualDisplay display;
    int argc = 1;
    char name[] = "gs_tests";
    char* argv[] = {name, nullptr};
    const QApplication application(argc, argv);
    if (!QOpenGLContext().create())
        GTEST_SKIP() << "no OpenGL";

    Sketch sketch;
    const OdDbObjectId locked = sketch.layer("locked", 5);
    sketch.database->edit<LayerData>(locked)->locked = true;
    sketch.add(solidHatch({rectangle(0, 100, 100, 100)}), 1);
    sketch.add(solidHatch({rectangle(100, 0, 100, 100)}), 256, locked);
    const OdGsLayoutHelperPtr device = OdGsLayoutHelper::setupActiveLayoutViews(
        OdGsBaseModule().createDevice(), OdGiContextForDbDatabase::createObject(sketch.database));
    device->activeView()->zoomExtents();

    auto widget = std::make_unique<DrawingWidget>(*device);
    device->update();
    EXPECT_FALSE(device->isValid());
    widget->resize(200, 200);
    widget->show();
    // The second paint finds a cleared framebuffer and a valid device.
    for (int paint = 0; paint < 2; ++paint) {
        const QImage image = widget->grabFramebuffer();
        EXPECT_TRUE(device->isValid());
        EXPECT_EQ(image.pixel(50, 50) & kWhite, kRed);
        EXPECT_EQ(image.pixel(50, 150) & kWhite, kBlack);
        EXPECT_NEAR(qBlue(image.pixel(150, 150)), 128, 2) << "a locked layer is faded";
    }
    widget.reset();
    EXPECT_THROW(device->update(), OdError);
}

} // namespace
