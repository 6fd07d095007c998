#pragma once

#include "kit/gs/surface.h"

#include <QTimer>
#include <QWidget>

class OdGsDevice;
class OdqView;

/// Shows the device of a view: through OpenGL where there is a graphics card, else as the image that the kit paints
/// by itself. Input on it is the view's business.
class WfRenderArea : public QWidget, public OdGsSurface {
    Q_OBJECT

public:
    explicit WfRenderArea(OdqView& view);
    ~WfRenderArea() override;

    /// Makes a new device draw here.
    void attach(OdGsDevice& device);
    /// Paints soon. When only the camera has moved and drawing takes long, that is the last picture, moved and scaled,
    /// and the true one follows when the hand rests.
    void requestPaint();
    /// Paints the true picture before it returns.
    void paintNow();
    /// The true picture, whether or not the area is on the screen.
    QPixmap picture();

    QSize sizeHint() const override { return {400, 400}; }
    QSize minimumSizeHint() const override { return {50, 50}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    class OpenGLCanvas;

    QWidget* canvas();
    void sizeDevice(OdGsDevice& device) const;
    QRect placeInWindow() const;
    /// Like sizeDevice(), but the drawing keeps its scale and, in a single tile, its place in the window.
    void sizeDeviceUnderPicture(OdGsDevice& device);
    /// Null when there is nothing to show.
    OdGsDevice* updateDevice();

    OdqView& m_view;
    OpenGLCanvas* m_openGL = nullptr;
    QTimer m_rest;
    QRect m_shownPlace;      ///< Where in the window the user has seen the picture.
    QSize m_shownWindowSize; ///< Invalid before the first picture.
    bool m_wantsTruePicture = false;
    bool m_hasFailed = false;
};
