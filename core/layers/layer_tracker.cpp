/*
 * Searches the viewports of the drawing's view for the entity or mark at a point and keeps the
 * highlight on it. Each setValue() replaces the current pick, which togglePick() then puts on or
 * takes off the list that stays lit.
 */
#include "core/layers/layer_tracker.h"

#include "core/quantity/marks/mark_manager.h"
#include "core/selection/entity_picker.h"
#include "core/selection/view_cursor.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"

namespace {

/// Takes the nearest entity or mark.
class WfSelectionReactor : public WfSelectBaseReactor {
public:
    explicit WfSelectionReactor(OdDbDatabase* drawing) : m_drawing(drawing) {}

    using OdGsSelectionReactor::selected;
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        if (WfQuantityDetailSubItem* subItem = subItemOfHit(node, m_drawing))
            records.emplace_back().subItem = subItem;
        else if (isDrawingEntity(node))
            records.emplace_back().setFromPathNode(node);
        return records.empty() ? kSkipDrawable : kStop;
    }

private:
    OdDbDatabase* m_drawing;
};

} // namespace

WfLayerTracker::WfLayerTracker(const IqView& view) : m_drawing(view.getDatabase()) {}

WfLayerTracker::~WfLayerTracker() {
    m_current.highlight(false);
}

WfPickRecord WfLayerTracker::pickAt(const OdGePoint3d& point) const {
    // Looked up on every call, as the view may be gone by now; without one, the pick is empty.
    const IqView* view = viewOf(m_drawing);
    WfSelectionReactor reactor(m_drawing);
    for (const int viewport : view ? viewportsToSearch(*view) : std::vector<int>()) {
        pickEntitiesAt(*view, viewport, point, reactor);
        if (!reactor.records.empty())
            return reactor.records.front();
    }
    return {};
}

void WfLayerTracker::setValue(const OdGePoint3d& point) {
    // The pick is replaced even when the path turns out the same, so currentPick() is up to date
    // after the early return below.
    const WfPickRecord before = std::exchange(m_current, pickAt(point));
    // By path, since one entity shows in every reference to its block.
    if (before.path == m_current.path)
        return;
    before.highlight(containsPick(m_picked, before));
    m_current.highlight(true);
}

void WfLayerTracker::togglePick(bool add) {
    if (!m_current.entity)
        return;
    // Removing first also when adding keeps an entity from being listed twice.
    removePick(m_picked, m_current);
    if (add)
        m_picked.push_back(m_current);
}
