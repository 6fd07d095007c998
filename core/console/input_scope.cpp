#include "core/console/input_scope.h"

#include "core/app/exception_guard.h"
#include "core/selection/snap_manager.h"
#include "core/view/iq_view.h"
#include "core/view/iq_view_system.h"
#include "kit/gs/view.h"

InputScope::InputScope(OdDbDatabase* database, OdEdInputTrackerPtr& current, OdEdInputTracker* tracker)
    : m_database(database), m_current(current), m_previous(current) {
    const IqView* view = viewOf(database);
    m_gsView = view ? view->getActiveModelGsView() : nullptr;
    if (!tracker || tracker == m_previous)
        return;
    if (m_gsView) {
        tracker->addDrawables(m_gsView);
        m_shown = tracker;
    }
    m_current = tracker;
}

InputScope::~InputScope() {
    m_current = m_previous;
    if (!m_shown && !m_snap)
        return;
    guarded([this] {
        if (m_shown)
            m_shown->removeDrawables(m_gsView);
        if (m_snap) {
            m_gsView->erase(m_snap);
            m_snap->restart({});
        }
        updateViewsOf(m_database);
    });
}

void InputScope::showSnap(WfSnapManager& snap, std::optional<OdGePoint3d> basePoint) {
    if (!m_gsView)
        return;
    // Trackers that have no base point answer the origin.
    const auto* tracker = odCast<OdEdPointDefTracker>(m_current.get());
    if (!basePoint && tracker && tracker->basePoint() != OdGePoint3d())
        basePoint = tracker->basePoint();
    m_snap = &snap;
    m_snap->restart(basePoint);
    m_gsView->add(m_snap, viewOf(m_database)->getGsModel(true));
}
