/*
 * Moves the cameras of Gs views and keeps the viewports of the drawing in step with them. The
 * basic moves work in eye coordinates, where the middle of the view is the origin: a dolly shifts
 * the camera, then a zoom scales the field. panView(), zoomView() and zoomViewExtents() take the
 * view from navigatedGsView(), move it and end with finishCameraMove(), which stores the camera
 * before it notifies and repaints. A basic move called by itself stores nothing.
 */
#include "core/drawing/navigation.h"

#include "core/drawing/view_queries.h"
#include "core/services/iq_view.h"
#include "kit/db/accessors/object.h"
#include "kit/db/records/views.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/device.h"

namespace {

constexpr double kSmallestField = 1e-5;

void zoomAtEyePoint(OdGsView& view, double factor, const OdGePoint2d& base) {
    // At the limit only zooming in is refused, so there is a way back out.
    if (!std::isfinite(factor) || factor < 1e-10 || (factor > 1 && isAtZoomLimit(view)))
        return;
    // A point at p is at (p - d) * factor after a dolly by d and the zoom, which is p again for d
    // = p * (1 - 1 / factor). With factor 2 and p = 10 the dolly is 5, and the 5 that remain are
    // doubled to 10.
    view.dolly(OdGeVector3d(base.asVector() * (1 - 1 / factor)));
    view.zoom(factor);
}

void zoomToEyeBox(const OdGeExtents3d& box, OdGsView& view) {
    const OdGeVector3d size = box.diagonal();
    if (size.x <= 1e-10 || size.y <= 1e-10)
        return;
    // The smaller ratio lets both sides fit: a field of 100 by 50 and a box of 20 by 25 give 5 and
    // 2, so the factor is 2.
    const double factor = std::min(view.fieldWidth() / size.x, view.fieldHeight() / size.y);
    view.dolly(box.center().asVector());
    view.zoom(factor);
}

/// From device pixels to the plane of the target.
OdGeVector2d eyeVector(const OdGsView& view, const QPointF& pixels) {
    const QRectF shown = view.deviceRect();
    // Device y runs down and eye y up, hence the minus. With a field 50 wide on 1000 pixels, 100
    // pixels are 5 units.
    return {pixels.x() * view.fieldWidth() / shown.width(), -pixels.y() * view.fieldHeight() / shown.height()};
}

double sizeInSight(const OdGsView& view) {
    const OdGeExtents2d seen = view.extentsInSight();
    return seen.isValidExtents() ? seen.diagonal().length() : 0;
}

/// Null for a print preview, which moves its page, not the drawing.
OdDbObjectPtr storedViewport(const IqView& view, const OdGsView& gsView) {
    return view.viewMode() == IqView::kPrintPreview ? OdDbObjectPtr()
                                                    : gsView.clientViewInfo().viewportObjectId.openObject();
}

} // namespace

void zoomToBox(const OdGeExtents3d& box, OdGsView& view, double margin) {
    if (!box.isValidExtents())
        return;
    // The least size of 0.01 gives a point or an upright line some width, which zoomToEyeBox()
    // needs: a margin of 0.5 adds 0.005 on each side.
    const OdGeVector3d border(margin * std::max(0.01, box.diagonal().x), margin * std::max(0.01, box.diagonal().y), 0);
    OdGeExtents3d eyeBox(box.minPoint() - border, box.maxPoint() + border);
    eyeBox.transformBy(view.viewingMatrix());
    zoomToEyeBox(eyeBox, view);
}

OdGeExtents3d eyeBoxOf(const OdGePoint3d& corner, const OdGePoint3d& opposite, const OdGsView& view) {
    OdGeExtents3d eyeBox;
    // The corners are turned into eye coordinates before the box is made; a box made in the world
    // and then turned would be larger than the window.
    for (const OdGePoint3d& point : {corner, opposite})
        eyeBox.addPoint(view.viewingMatrix() * point);
    return eyeBox;
}

void zoomToWindow(const OdGePoint3d& corner, const OdGePoint3d& opposite, OdGsView& view) {
    zoomToEyeBox(eyeBoxOf(corner, opposite, view), view);
}

void zoomAtPoint(OdGsView& view, double factor, const OdGePoint3d& base) {
    OdGePoint3d inEye = view.viewingMatrix() * base;
    if (!view.isPerspective() || view.doPerspective(inEye))
        zoomAtEyePoint(view, factor, inEye.convert2d());
}

bool isAtZoomLimit(const OdGsView& view) {
    return view.fieldWidth() <= kSmallestField;
}

void panByScreenOffset(OdGsView& view, double dx, double dy) {
    // The camera goes the opposite way to the picture.
    view.dolly(OdGeVector3d(eyeVector(view, {-dx, -dy})));
}

bool zoomToExtents(const IqView& view, OdGsView& gsView) {
    if (view.viewMode() != IqView::kComparison)
        return gsView.zoomExtents();
    OdGsCamera camera = gsView.camera();
    OdGeExtents3d inEye;
    for (OdGsView* shown : gsViewsSharingSpace(view, &gsView)) {
        // All views get the same camera first, so that their boxes share one eye space and can be
        // joined.
        shown->setCamera(camera);
        inEye.addExt(shown->viewExtents(false).value_or(OdGeExtents3d()));
    }
    if (!inEye.isValidExtents())
        return false;
    camera.frame(inEye, 1.02);
    gsView.setCamera(camera);
    return true;
}

void storeViewInDrawing(const IqView& view, const OdGsView& gsView) {
    if (const OdDbObjectPtr viewport = storedViewport(view, gsView))
        OdAbstractViewPE(viewport).setCamera(gsView.chosenCamera());
}

void storeMove(const IqView& view, OdGsView& gsView) {
    // Makes the current camera the chosen one, which is what storeViewInDrawing() writes; it has
    // to come first.
    gsView.setCamera(gsView.camera());
    storeViewInDrawing(view, gsView);
    if (const OdDbObjectPtr viewport = storedViewport(view, gsView))
        OdDbAbstractViewportData(viewport).setMoved();
}

void keepDrawingInSight(IqView& view) {
    constexpr double kSame = 1e-6, kLeast = 0.1;
    OdGsDevice* device = view.isModelLayoutShown() ? view.getGsDevice() : nullptr;
    for (int i = 0; device && i < device->numViews(); ++i) {
        OdGsView& gsView = *device->viewAt(i);
        const OdDbObjectPtr viewport = storedViewport(view, gsView);
        if (!viewport)
            continue;
        const OdGsCamera shown = gsView.chosenCamera(), stored = OdAbstractViewPE(viewport).camera();
        // How far the stored target lies from the middle of the screen, leaving out depth. With a
        // field 200 wide, up to 0.0002 counts as the same place.
        const double way = (shown.worldToEye() * stored.target).convert2d().asVector().length();
        if (way <= kSame * shown.fieldWidth)
            continue;
        const double seen = sizeInSight(gsView);
        gsView.setCamera(stored);
        // The stored camera is set on trial to compare how much of the drawing each one sees. With
        // 5 against 80 it stays; with 20 against 80 the shown one returns and is stored. It also
        // stays when neither sees anything.
        if (seen <= kLeast * sizeInSight(gsView))
            continue;
        gsView.setCamera(shown);
        storeViewInDrawing(view, gsView);
    }
}

OdGsView* navigatedGsView(const IqView& view) {
    OdGsView* active = view.getActiveModelGsView();
    const auto* viewport = active ? active->clientViewInfo().viewportObjectId.data<ViewportData>() : nullptr;
    // The first view of the device is the paper. The result is null when no view is active, which
    // callers check.
    return viewport && viewport->locked ? view.getGsDevice()->viewAt(0) : active;
}

void finishCameraMove(IqView& view) {
    if (OdGsView* moved = navigatedGsView(view))
        storeMove(view, *moved);
    view.callCallback();
    view.requestPaint();
}

void panView(IqView& view, const QPointF& offset) {
    OdGsView* moved = navigatedGsView(view);
    if (!moved)
        return;
    // The widget's pixels become device pixels: at a ratio of 2, an offset of 10 is 20.
    const QPointF pixels = offset * view.pixelRatio();
    panByScreenOffset(*moved, pixels.x(), pixels.y());
    finishCameraMove(view);
}

void zoomView(IqView& view, double factor, const QPointF& position) {
    OdGsView* moved = navigatedGsView(view);
    if (!moved)
        return;
    // Measured from the middle, the origin of eye coordinates, so zooming there moves nothing
    // sideways.
    const QPointF fromMiddle = position * view.pixelRatio() - moved->deviceRect().center();
    zoomAtEyePoint(*moved, factor, OdGePoint2d() + eyeVector(*moved, fromMiddle));
    finishCameraMove(view);
}

void zoomViewExtents(IqView& view) {
    if (OdGsView* moved = navigatedGsView(view); moved && zoomToExtents(view, *moved))
        finishCameraMove(view);
}
