#include "core/measure/legend_tracker.h"

#include "core/drawing/view_queries.h"
#include "core/measure/tool_input.h"

#include <set>

WfMeasureLegendTracker::~WfMeasureLegendTracker() {
    for (const auto& entry : m_picked)
        entry.second.highlight(false);
    m_hovered.highlight(false);
}

void WfMeasureLegendTracker::addPoint(const OdGePoint3d& point) {
    if (m_firstCorner) {
        for (const WfPickRecord& record : pickInWindow(point))
            togglePick(record);
        m_firstCorner.reset();
    } else if (const WfPickRecord record = pickAt(point); record.entity) {
        togglePick(record);
    } else {
        m_firstCorner = point;
    }
    invalidate();
    m_input.view().requestPaint();
}

WfPickRecords WfMeasureLegendTracker::pickedRecords() const {
    WfPickRecords records;
    for (const auto& entry : m_picked)
        records.push_back(entry.second);
    return records;
}

void WfMeasureLegendTracker::followCursor(const OdGePoint3d& point) {
    if (m_isHoverHighlight && !m_firstCorner)
        updateHover(pickAt(point));
}

/// Upright on the screen, also in a turned view.
void WfMeasureLegendTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    if (!m_firstCorner || !cursor())
        return;
    OdGePoint3d second, fourth;
    screenRectCorners(&m_input.view(), *m_firstCorner, *cursor(), second, fourth);
    const OdGePoint3d box[] = {*m_firstCorner, second, *cursor(), fourth, *m_firstCorner};
    geometry.polyline(box);
}

WfPickRecord WfMeasureLegendTracker::pickAt(const OdGePoint3d& point) const {
    for (WfPickRecord& record : pickerAt(point).pick()) {
        if (!record.entity)
            continue;
        if (m_isWholeBlockPick)
            record.setTopLevelEntity();
        return record;
    }
    return {};
}

WfPickRecords WfMeasureLegendTracker::pickInWindow(const OdGePoint3d& corner) const {
    WfEntityPicker picker = pickerAt(*m_firstCorner);
    picker.setMaxCount(-1);
    WfPickRecords records = picker.pickWindow(corner);
    std::set<OdDbObjectIdArray> known;
    const auto isRepeated = [&](WfPickRecord& record) {
        if (m_isWholeBlockPick)
            record.setTopLevelEntity();
        return !record.entity || !known.insert(record.path).second;
    };
    records.erase(std::remove_if(records.begin(), records.end(), isRepeated), records.end());
    return records;
}

void WfMeasureLegendTracker::togglePick(const WfPickRecord& record) {
    const auto [entry, isNew] = m_numbers.try_emplace(record.path, m_nextNumber);
    record.highlight(isNew);
    if (!isNew) {
        m_picked.erase(entry->second);
        m_numbers.erase(entry);
        return;
    }
    m_picked.emplace(m_nextNumber++, record);
    if (m_hovered.path == record.path)
        m_hovered = {};
}

void WfMeasureLegendTracker::updateHover(WfPickRecord record) {
    if (m_hovered.path == record.path)
        return;
    m_hovered.highlight(false);
    m_hovered = {};
    if (record.entity && !m_numbers.count(record.path)) {
        m_hovered = std::move(record);
        m_hovered.highlight(true);
    }
}
