#pragma once

#include "kit/base/variant.h"
#include "kit/gs/vector_picture.h"
#include "kit/gs/view.h"

#include <QImage>

namespace gs {
struct DeviceState;
}

/// Paints its views, in the order of adding, for a widget (see OdGsSurface) or into an image. The drawing and what
/// lies over it (transient drawables, highlights, borders) are kept apart, so that changing the second costs little.
/// Made by OdGsBaseModule. Lives on one thread, which must own the databases that it shows; it processes no events.
class OdGsDevice : public OdRxObject {
    OD_RX_CLASS(OdGsDevice, OdRxObject, "OdGsDevice");

    explicit OdGsDevice(std::shared_ptr<gs::DeviceState> state);
    ~OdGsDevice() override;

    /// It is not shown before addView().
    OdGsViewPtr createView(const OdGsClientViewInfo& info = {});
    void addView(OdGsView* view);
    bool eraseView(OdGsView* view);
    void eraseAllViews();
    int numViews() const;
    /// Raises eInvalidIndex.
    OdGsView* viewAt(int index) const;
    OdGsModelPtr createModel();

    /// In device pixels. An empty size changes nothing.
    void onSize(const QSize& size);
    QSize size() const;
    /// Device pixels per pixel of an ordinary screen, for line weights.
    void setPixelRatio(double ratio);

    /// In place of what a paper layout itself says: its viewports lie under what is drawn on the paper.
    void setDrawViewportsFirst(bool first);

    /// Also chooses the standard palette for that ground, unless one was set.
    void setBackgroundColor(OdRgb color);
    OdRgb getBackgroundColor() const;
    void setLogicalPalette(const OdPalette& palette);
    void setUserGiContext(OdGiDefaultContext* context);
    OdGiDefaultContext* userGiContext() const;

    /// Draws everything again at the next update(), without vectorizing the drawing.
    void invalidate();
    /// Asks the transient drawables of direct models to draw again; all that lies under them is kept.
    void invalidate(const QRect& region);
    /// True when update() has nothing to draw.
    bool isValid() const;
    /// Brings the frame up to date, as far as it isn't. Raises eNotInitializedYet for a screen device without widget.
    void update();
    /// The same, but vectorizes for about so long only and paints what there is by then. False: the frame shows a part
    /// of the drawing, and the next call goes on. Image files are decoded meanwhile. Picking and measuring in between
    /// make the rest at once.
    bool updateWithin(double seconds);
    /// For the hand on the wheel: when the camera alone has changed and the last picture took `slow` seconds or more,
    /// moves and scales that in place of drawing, and answers true. The device stays invalid: call update() when the
    /// hand rests.
    bool updateFromLastFrame(double slow = 0.035);
    /// What update() painted. A copy that is kept costs the next update() a copy of the pixels.
    const QImage& frame();
    /// Paints one rectangle of the picture by itself.
    QImage renderTile(const QRect& tile);
    /// The drawing with the transient drawables of main models, as strokes and areas. The device's pixels only say how
    /// finely curves are cut and how thin a pen may be. `meter` may be null; a cancelled one raises OdEdCancel.
    OdGsVectorPicture record(double pixelsPerInch, OdDbHostAppProgressMeter* meter = nullptr);
    /// Frees what is held in the widget's OpenGL context; call it before that goes away.
    void releaseContext();

    /// Properties: "QGLWidget" (see OdGsSurface; reads as whether a live one is attached), and of a bitmap device
    /// "QImageFrame" (address of a QImage that gets each frame), "RasterImage" (the frame as OdGiRasterImage) and
    /// "UseOpenGL" (draw through an off-screen context). device_properties.cpp lists the rest.
    bool hasProperty(const OdString& name) const;
    /// Both raise eKeyNotFound; a value of another type raises OdError_NotThatKindOfClass.
    OdVariant property(const OdString& name);
    void setProperty(const OdString& name, const OdVariant& value);

protected:
    /// Another face of the same device.
    explicit OdGsDevice(OdGsDevice& device);

    std::shared_ptr<gs::DeviceState> m_state;
};

using OdGsDevicePtr = OdSmartPtr<OdGsDevice>;
