#include "core/measure/annotations/annotation_trackers.h"

#include "core/quantity/marks/draw_flags_guard.h"
#include "core/quantity/marks/mark_drawing.h"

void WfCustomDimensionTracker::placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) {
    if (cursor != m_stroke.back())
        m_stroke.push_back(cursor);
    part.setPointList(m_stroke);
}

/// While only one point is given, the line is white.
bool WfLinearDimensionTracker::worldDraw(OdGiWorldDraw* context) const {
    if (isMarkReady())
        return WfSpanTracker::worldDraw(context);
    const WfDrawFlagsGuard guard(*context);
    context->subEntityTraits().setTrueColor(entityColorOf(Qt::white));
    drawFigure(context->geometry());
    return true;
}

void WfLinearDimensionTracker::fillItem(WfQuantityDetailItem& item) const {
    item.setValue("_ldcolor_", QColor(Qt::yellow));
}

void WfLinearDimensionTracker::placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) {
    if (!isMarkReady())
        return;
    m_data.p1 = points()[0];
    m_data.p2 = points()[1];
    m_data.linePoint = cursor;
    m_data.size = item().value("_theight_").toDouble();
    m_data.updateOrientation(!std::exchange(m_isOriented, true), m_data.horizontal);
    part.setLinearDimension(m_data);
}

void WfTextDimensionTracker::placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) {
    part.setPosition(cursor.x, cursor.y);
    part.setText(m_text);
}
