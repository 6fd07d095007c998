#include "core/measure/area_trackers.h"

#include "core/drawing/view_queries.h"

void WfMeasureShapeTracker::setFirstPoint(const std::optional<OdGePoint3d>& point) {
    m_first = point;
    invalidate();
}

void WfMeasureShapeTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    if (m_first && cursor() && !m_first->isEqualTo(*cursor()))
        drawCurves(geometry, outlineTo(*cursor()).segmentCurves());
}

WfPolygon2d WfMeasureRectTracker::outlineTo(const OdGePoint3d& opposite) const {
    OdGePoint3d second, fourth;
    screenRectCorners(&view(), *firstPoint(), opposite, second, fourth);
    return WfPolygon2d::fromPoints({*firstPoint(), second, opposite, fourth}, {0, 0, 0, 0}, true);
}

WfPolygon2d WfMeasureCircleTracker::outlineTo(const OdGePoint3d& second) const {
    const OdGeVector3d radius(firstPoint()->distanceTo(second), 0, 0);
    return WfPolygon2d::fromPoints({*firstPoint() + radius, *firstPoint() - radius}, {1, 1}, true);
}

std::optional<WfPolygon2d> WfMeasurePickAreaTraker2::outlineAt(const OdGePoint3d& point,
                                                               WfElevationCheck* elevation) const {
    const WfEntityPicker picker = pickerAt(point);
    return picker.pickArea(elevation, [&](const WfPolygon2d& outline) {
        return m_isTaken(outline, kShortestLength * picker.drawingUnit(point));
    });
}

void WfMeasurePickAreaTraker2::followCursor(const OdGePoint3d& point) {
    m_underCursor = outlineAt(point, nullptr);
}

void WfMeasurePickAreaTraker2::drawFigure(OdGiWorldGeometry& geometry) const {
    if (!m_underCursor)
        return;
    WfPolygon2d closed = *m_underCursor;
    closed.setClosed(true);
    drawCurves(geometry, closed.segmentCurves());
}
