#include "core/view/view.h"

#include "kit/db/accessors/object.h"
#include "kit/db/database.h"
#include "kit/ge/plane.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/layout_helper.h"

bool OdqView::isModelLayoutShown() const {
    return activeLayoutBlockId().isNull();
}

OdDbObjectId OdqView::activeLayoutBlockId() const {
    if (!m_database || m_database->getActiveLayoutBTRId() == m_database->getModelSpaceId())
        return {};
    return m_database->getActiveLayoutBTRId();
}

OdGsView* OdqView::getActiveGsView() const {
    if (const auto* helper = odCast<OdGsLayoutHelper>(m_device.get()))
        return helper->activeView();
    return gsViewAt(0);
}

/// The kit's active view already is that of the active viewport, in whatever order a layout draws them.
OdGsView* OdqView::getActiveModelGsView() const {
    return getActiveGsView();
}

OdGsView* OdqView::gsViewAt(int viewport) const {
    if (viewport == kActiveViewport)
        return getActiveModelGsView();
    return m_device && viewport >= 0 && viewport < m_device->numViews() ? m_device->viewAt(viewport) : nullptr;
}

bool OdqView::getUcsPlane(OdGePlane& plane) const {
    const OdGsView* view = getActiveModelGsView();
    if (!view)
        return false;
    plane = {};
    if (const OdDbObjectPtr viewport = view->clientViewInfo().viewportObjectId.openObject()) {
        const OdDbAbstractViewportData data(viewport);
        OdGePoint3d origin;
        OdGeVector3d xAxis, yAxis;
        data.getUcs(origin, xAxis, yAxis);
        if (std::abs(data.elevation()) > 1e-10)
            origin += xAxis.crossProduct(yAxis) * data.elevation();
        plane = {origin, xAxis, yAxis};
    }
    return true;
}

bool OdqView::widgetToWorld(const QPointF& position, uint32_t flags, int viewport, OdGePoint3d& point,
                            const OdGePlane* plane) const {
    const OdGsView* view = gsViewAt(viewport);
    const std::optional<OdGeMatrix3d> toWorld = view ? view->worldToDeviceMatrix().tryInverse() : std::nullopt;
    if (!toWorld)
        return false;
    const QPointF pixel = position * devicePixelRatioF();
    point = *toWorld * OdGePoint3d(pixel.x(), pixel.y(), 0);
    if (flags & kNoPlane)
        return true;

    OdGePlane ucsPlane;
    if (!plane && !getUcsPlane(ucsPlane))
        return false;
    const OdGeVector3d sight = (view->isPerspective() ? point : view->target()) - view->position();
    const std::optional<OdGePoint3d> hit = (plane ? *plane : ucsPlane).project(point, sight.normal());
    if (hit)
        point = *hit;
    return hit.has_value();
}

/// Moving a point along the line of sight leaves its pixel as it is, so the flags make no difference.
bool OdqView::worldToWidget(const OdGePoint3d& point, uint32_t, int viewport, QPointF& position) const {
    const OdGsView* view = gsViewAt(viewport);
    if (!view)
        return false;
    const OdGePoint3d pixel = view->worldToDeviceMatrix() * point;
    position = QPointF(pixel.x, pixel.y) / devicePixelRatioF();
    return true;
}

bool OdqView::worldToViewPlane(const OdGePoint3d& point, OdGePoint2d& inPlane) const {
    const OdGsView* view = getActiveModelGsView();
    if (view)
        inPlane = (view->viewingMatrix() * point).convert2d();
    return view;
}

bool OdqView::projectToPlane(OdGePoint3d& point, int fromViewport, int toViewport, uint32_t flags,
                             const OdGePlane* plane) const {
    QPointF position;
    return worldToWidget(point, flags, fromViewport, position) &&
           widgetToWorld(position, flags, toViewport, point, plane);
}
