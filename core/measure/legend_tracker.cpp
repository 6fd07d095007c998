#include "core/measure/legend_tracker.h"

#include "core/drawing/view_queries.h"
#include "core/measure/symbols/symbol_search.h"
#include "core/measure/tool_input.h"
#include "core/selection/view_cursor.h"
#include "kit/db/database.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/records/texts.h"
#include "kit/db/records/views.h"

#include <functional>
#include <map>
#include <unordered_set>

namespace {

bool isOnPaper(const WfPickRecord& record) {
    return record.path.back() != record.path.back().database()->getModelSpaceId();
}

/// A viewport has a frame there, but is the window through which the model is seen.
bool isDrawnOnPaper(const WfPickRecord& record) {
    return isOnPaper(record) && !record.entity->data().is<ViewportData>();
}

bool isShapeOnPaper(const WfPickRecord& record) {
    const EntityData& entity = record.entity->data();
    return isDrawnOnPaper(record) && !entity.is<TextData>() && !entity.is<MTextData>() && !entity.is<LeaderData>() &&
           !entity.is<MLeaderData>() && !entity.is<DimensionData>();
}

/// Of some of the records, as one sees it in the layout.
template <class Test> OdGeExtents2d boxOf(const WfPickRecords& records, const IqView& view, Test isWanted) {
    std::map<int, OdDbObjectIdArray> byViewport;
    for (const WfPickRecord& record : records)
        if (isWanted(record))
            byViewport[record.viewportIndex].push_back(record.entityId());
    OdGeExtents3d all;
    for (const auto& [viewport, entities] : byViewport) {
        const OdGeExtents2d box = entitiesExtents(entities);
        OdGeExtents3d seen(OdGePoint3d(box.minPoint()), OdGePoint3d(box.maxPoint()));
        seen.transformBy(WfViewCursor(view, viewport, {}).worldToLayout());
        all.addExt(seen);
    }
    return all.convert2d();
}

/// What lies on the paper over a plan mostly tells of it, as a tag does. But where it is drawn around all that the plan
/// has in the same window, it is what was framed.
bool isSymbolOnPaper(const WfPickRecords& records, const IqView& view, const OdGeExtents2d& window) {
    if (std::none_of(records.begin(), records.end(), isShapeOnPaper))
        return false;
    const OdGeExtents2d symbol = boxOf(records, view, isShapeOnPaper);
    return window.contains(symbol) && symbol.contains(boxOf(records, view, std::not_fn(isOnPaper)));
}

} // namespace

WfMeasureLegendTracker::~WfMeasureLegendTracker() {
    for (const WfPickRecord& record : m_picked)
        record.highlight(false);
    m_hovered.highlight(false);
}

void WfMeasureLegendTracker::askPoint(const QString& prompt) {
    const OdGePoint3d point = m_input.getPoint(prompt, this, pointOptions());
    if (const std::optional<WfFrame> frame = endFrame(point))
        toggleIn(*frame);
    else
        pressAt(point);
    invalidate();
    m_input.view().requestPaint();
}

void WfMeasureLegendTracker::pressAt(const OdGePoint3d& point) {
    m_pressed = pickAt(point);
    if (m_pressed.entity)
        togglePick(m_pressed);
    beginFrame(point, m_pressed.entity);
}

void WfMeasureLegendTracker::toggleIn(const WfFrame& frame) {
    WfPickRecords records = pickIn(frame);
    if (records.empty() && frame.maySlip)
        return;
    // The press has begun the frame and meant no pick.
    if (m_pressed.entity)
        togglePick(m_pressed);
    m_picked.reserve(m_picked.size() + records.size());
    m_places.reserve(m_places.size() + records.size());
    for (WfPickRecord& record : records)
        togglePick(std::move(record));
}

WfPickRecords WfMeasureLegendTracker::pickedRecords() const {
    WfPickRecords records;
    std::copy_if(m_picked.begin(), m_picked.end(), std::back_inserter(records),
                 [](const WfPickRecord& record) { return record.entity; });
    return records;
}

void WfMeasureLegendTracker::followCursor(const OdGePoint3d& point) {
    if (m_isHoverHighlight)
        updateHover(isFraming() ? WfPickRecord() : pickAt(point));
}

void WfMeasureLegendTracker::drawFigure(OdGiWorldGeometry& geometry) const {
    if (isFraming())
        drawFrame(geometry);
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

WfPickRecords WfMeasureLegendTracker::pickIn(const WfFrame& frame) const {
    WfEntityPicker picker = pickerAt(frame.first);
    picker.setMaxCount(-1);
    WfPickRecords records = picker.pickWindow(frame.second);
    if (!m_isWholeBlockPick)
        return records;
    std::unordered_set<OdDbObjectId> known;
    const auto isRepeated = [&](WfPickRecord& record) {
        record.setTopLevelEntity();
        return !known.insert(record.path.front()).second;
    };
    records.erase(std::remove_if(records.begin(), records.end(), isRepeated), records.end());
    if (std::all_of(records.begin(), records.end(), isOnPaper))
        return records;
    OdGeExtents2d window;
    window.addPoint(frame.first.convert2d());
    window.addPoint(frame.second.convert2d());
    const bool keepsPaper = m_isPaperFirst ? std::any_of(records.begin(), records.end(), isDrawnOnPaper)
                                           : isSymbolOnPaper(records, m_input.view(), window);
    const auto isElsewhere = [&](const WfPickRecord& record) { return isOnPaper(record) != keepsPaper; };
    records.erase(std::remove_if(records.begin(), records.end(), isElsewhere), records.end());
    return records;
}

WfMeasureLegendTracker::Places::const_iterator WfMeasureLegendTracker::placeOf(const OdDbObjectIdArray& path) const {
    const auto [first, last] = m_places.equal_range(WfPathHash()(path));
    const auto place =
        std::find_if(first, last, [&](const auto& entry) { return m_picked[entry.second].path == path; });
    return place == last ? m_places.end() : place;
}

void WfMeasureLegendTracker::togglePick(WfPickRecord record) {
    const auto place = placeOf(record.path);
    const bool isNew = place == m_places.end();
    record.highlight(isNew);
    if (!isNew) {
        m_picked[place->second] = {};
        m_places.erase(place);
        return;
    }
    m_places.emplace(WfPathHash()(record.path), m_picked.size());
    if (m_hovered.path == record.path)
        m_hovered = {};
    m_picked.push_back(std::move(record));
}

void WfMeasureLegendTracker::updateHover(WfPickRecord record) {
    if (m_hovered.path == record.path)
        return;
    m_hovered.highlight(false);
    m_hovered = {};
    if (record.entity && placeOf(record.path) == m_places.end()) {
        m_hovered = std::move(record);
        m_hovered.highlight(true);
    }
}
