#include "core/selection/drag_tracker.h"

#include "core/selection/grip_manager.h"
#include "kit/db/accessors/grip_points.h"
#include "kit/gi/draw_context.h"

OdqDragTracker::OdqDragTracker(const WfGripManager& grips, const OdGePoint3d& basePoint, OdGsModel* model)
    : GraphTrackerBase(model), m_basePoint(basePoint) {
    for (const WfExGripData& grip : grips.grips()) {
        if (grip.isHot && !grip.entity.isNull())
            m_draggedGrips[grip.entity].push_back(grip.index);
    }
}

bool OdqDragTracker::setDragPoint(const OdGePoint3d& point) {
    for (const auto& [id, indexes] : m_draggedGrips) {
        if (const auto entity = id.open<OdDbEntity>())
            moveGripPointsAt(*entity, indexes, point - m_basePoint);
    }
    return !m_draggedGrips.empty();
}

void OdqDragTracker::setValue(const OdGePoint3d& point) {
    m_previews.clear();
    for (const auto& [id, indexes] : m_draggedGrips) {
        if (const auto entity = id.open<OdDbEntity>())
            moveGripPointsAt(*m_previews.emplace_back(entity->clone()), indexes, point - m_basePoint);
    }
    invalidate();
}

bool OdqDragTracker::worldDraw(OdGiWorldDraw* context) const {
    context->subEntityTraits().setFillType(kOdGiFillNever);
    for (const OdDbEntityPtr& preview : m_previews)
        context->geometry().draw(preview);
    return true;
}
