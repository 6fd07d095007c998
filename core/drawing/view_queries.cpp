#include "core/drawing/view_queries.h"

#include "core/drawing/navigation.h"
#include "core/services/iq_application.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "kit/db/accessors/layout.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

namespace {

OdGsView* modelViewOf(OdDbDatabase* database) {
    const IqView* view = viewOf(database);
    return view ? view->getActiveModelGsView() : nullptr;
}

} // namespace

bool isTopView(OdDbDatabase* database) {
    const OdGsView* view = modelViewOf(database);
    return !view || (view->position() - view->target()).normalOr(OdGeVector3d::kZAxis).z > 1 - 0.001;
}

bool setTopView(OdDbDatabase* database) {
    OdGsView* view = modelViewOf(database);
    if (!view)
        return false;
    const OdGePoint3d target = view->target();
    view->setView(target + OdGeVector3d::kZAxis * view->position().distanceTo(target), target, OdGeVector3d::kYAxis,
                  view->fieldWidth(), view->fieldHeight());
    if (!view->hasDrawingInSight())
        zoomToExtents(*viewOf(database), *view);
    finishCameraMove(*viewOf(database));
    return true;
}

OdGsView* layoutGsView(const IqView& view) {
    OdGsView* active = view.getActiveModelGsView();
    return !active || view.isModelLayoutShown() ? active : view.getGsDevice()->viewAt(0);
}

std::vector<OdGsView*> gsViewsSharingSpace(const IqView& view, OdGsView* gsView) {
    if (!gsView)
        return {};
    if (!view.isModelLayoutShown())
        return {gsView};
    std::vector<OdGsView*> tiles;
    for (int index = 0; index < view.getGsDevice()->numViews(); ++index)
        tiles.push_back(view.getGsDevice()->viewAt(index));
    return tiles;
}

bool activateViewport(IqView& view, const OdGsView& gsView) {
    if (&gsView == view.getActiveModelGsView())
        return false;
    view.getDatabase()->setActiveViewport(gsView.clientViewInfo().viewportObjectId);
    view.updateViewportBorders();
    view.requestPaint();
    getIqApplication()->refresh(RefreshEvent::dwgCvportChanged);
    return true;
}

int viewportAt(const IqView& view, const OdGePoint2d& pixel) {
    // The views of a comparison lie on each other, and the upper one shows another drawing.
    const OdGsDevice* device = view.viewMode() == IqView::kComparison ? nullptr : view.getGsDevice();
    for (int index = device ? device->numViews() - 1 : -1; index >= 0; --index) {
        const OdGsView* gsView = device->viewAt(index);
        const bool isSheet = index == 0 && !view.isModelLayoutShown();
        if (isSheet || (gsView->isVisible() && gsView->pointInViewport(pixel)))
            return gsView == view.getActiveModelGsView() ? IqView::kActiveViewport : index;
    }
    return IqView::kActiveViewport;
}

bool activateViewportAt(IqView& view, const OdGePoint2d& pixel) {
    const int viewport = viewportAt(view, pixel);
    return viewport != IqView::kActiveViewport && activateViewport(view, *view.getGsDevice()->viewAt(viewport));
}

OdGeMatrix3d matrixBetween(const OdGsView& from, const OdGsView& to) {
    if (&from == &to)
        return {};
    const OdGeMatrix3d flatten = OdGeMatrix3d::scaling(OdGeScale3d(1, 1, 0));
    return to.worldToDeviceMatrix().inverse() * flatten * from.worldToDeviceMatrix();
}

OdGeExtents2d viewFieldRect(const OdGsView& view) {
    const OdGePoint2d centre = view.target().convert2d();
    const OdGeVector2d half(view.fieldWidth() / 2, view.fieldHeight() / 2);
    return {centre - half, centre + half};
}

bool isPointInViewField(const IqView& view, int viewport, const OdGePoint3d& point) {
    const OdGsView* gsView = view.getGsDevice() ? view.getGsDevice()->viewAt(viewport) : nullptr;
    if (!gsView)
        return false;
    OdGsCamera camera = gsView->camera();
    if (std::abs(std::abs(camera.up.x) - 1) <= 1e-10)
        std::swap(camera.fieldWidth, camera.fieldHeight);
    return std::abs(point.x - camera.target.x) <= camera.fieldWidth / 2 &&
           std::abs(point.y - camera.target.y) <= camera.fieldHeight / 2;
}

std::vector<WfLayoutViewport> layoutViewports(OdDbDatabase* database) {
    const IqView* view = viewOf(database);
    const OdGsDevice* device = view && !view->isModelLayoutShown() ? view->getGsDevice() : nullptr;
    const auto layout = device ? database->currentLayoutId().open<OdDbLayout>() : nullptr;
    if (!layout)
        return {};
    const OdDbObjectId overall = layout->overallVportId();
    std::vector<WfLayoutViewport> viewports;
    for (int index = 0; index < device->numViews(); ++index) {
        const OdGsView& gsView = *device->viewAt(index);
        const OdDbObjectId id = gsView.clientViewInfo().viewportObjectId;
        if (id.data<ViewportData>() && id != overall)
            viewports.push_back({id, index, viewFieldRect(gsView)});
    }
    return viewports;
}

void screenRectCorners(const IqView* view, const OdGePoint3d& first, const OdGePoint3d& opposite, OdGePoint3d& second,
                       OdGePoint3d& fourth) {
    second = {first.x, opposite.y, first.z};
    fourth = {opposite.x, first.y, first.z};
    constexpr int kActive = IqView::kActiveViewport;
    QPointF a, b;
    if (!view || !view->worldToWidget(first, 0, kActive, a) || !view->worldToWidget(opposite, 0, kActive, b))
        return;
    view->widgetToWorld({a.x(), b.y()}, 0, kActive, second);
    view->widgetToWorld({b.x(), a.y()}, 0, kActive, fourth);
}
