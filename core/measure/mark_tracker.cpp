#include "core/measure/mark_tracker.h"

#include "core/measure/tool_input.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"

WfMarkTracker::WfMarkTracker(const WfToolInput& input, WfItemType::Code type)
    : WfMeasureTracker(input), m_table(&input.table()), m_item(input.table(), 0, type) {
    m_item.createSubItem(type);
}

void WfMarkTracker::followCursor(const OdGePoint3d& point) {
    WfQuantityDetailTable& table = input().table();
    table.prepareItem(&m_item, &view());
    fillItem(m_item);
    WfQuantityDetailSubItem& part = *m_item.subItems().first();
    placePart(part, point);
    if (m_mark)
        m_mark->rebuild();
    else if (WfQuantityMarkManager* marks = marksOf(table.model()))
        m_mark = WfQuantityEntity::create(*marks, part, false);
}

bool WfMarkTracker::worldDraw(OdGiWorldDraw* context) const {
    // The view may paint once more while its drawing closes.
    const bool isMarkShown = m_table && m_mark && isMarkReady();
    return isMarkShown ? m_mark->worldDraw(context) : WfMeasureTracker::worldDraw(context);
}

void WfSpanTracker::addPoint(const OdGePoint3d& point) {
    m_points.push_back(point);
    invalidate();
}

void WfSpanTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    if (m_points.empty() || !cursor())
        return;
    const OdGePoint3d line[] = {m_points.front(), *cursor()};
    geometry.polyline(line);
}
