#pragma once

#include "kit/db/object_id.h"
#include "kit/gs/camera.h"
#include "kit/gs/surface.h"

#include <QTimer>
#include <QWidget>

#include <map>

class OdGsDevice;
class OdqView;

/// Shows the device of a view: through OpenGL where there is a graphics card, else as the image that the kit paints
/// by itself. Input on it is the view's business.
class WfRenderArea : public QWidget, public OdGsSurface {
    Q_OBJECT

public:
    explicit WfRenderArea(OdqView& view);

    /// Makes a new device draw here, for now in the size in which the layout was seen last.
    void attach(OdGsDevice& device, OdDbObjectId layout);
    /// Sizes the view's device like the area. What shows all of the drawing goes on doing so. A detail grows and
    /// shrinks with the window alone, and panels only cover it: the next corner must still be where the hand is going.
    void followWindow();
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

    /// Where the user has seen a picture.
    struct Stage {
        QSize room; ///< What drawing and panels share; invalid before the first picture.
        QRect place;
    };

    QWidget* canvas();
    Stage stage() const;
    void sizeDevice(OdGsDevice& device, const QSize& size) const;
    /// A detail that was shown keeps its scale and, in a single tile, its place in the window.
    void sizeDeviceUnderPicture(OdGsDevice& device, const QRect& shownPlace);
    /// Null when there is nothing to show.
    OdGsDevice* updateDevice();

    OdqView& m_view;
    OpenGLCanvas* m_openGL = nullptr;
    QTimer m_rest;
    OdDbObjectId m_layout;
    std::map<OdDbObjectId, Stage> m_stages; ///< By layout: panels open and close while another one is shown.
    std::map<OdDbObjectId, OdGsCamera> m_underHint, m_belowHint; ///< Before and since it left room for hints.
    bool m_wantsTruePicture = false;
    bool m_hasFailed = false;
};
