#include "core/console/input_scope.h"

#include "core/drawing/view_queries.h"
#include "core/selection/snap_manager.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/gs/view.h"

InputScope::InputScope(OdDbDatabase* database, OdEdInputTrackerPtr& current, OdEdInputTracker* tracker)
    : m_database(database), m_current(current), m_previous(current) {
    if (const IqView* view = viewOf(database)) {
        for (OdGsView* gsView : gsViewsSharingSpace(*view, view->getActiveModelGsView()))
            m_gsViews.emplace_back(gsView);
    }
    if (!tracker || tracker == m_previous)
        return;
    for (OdGsView* gsView : m_gsViews) {
        tracker->addDrawables(gsView);
        m_shown = tracker;
    }
    // Some show themselves before the hand moves.
    if (m_shown)
        updateViewsOf(database);
    m_current = tracker;
}

InputScope::~InputScope() {
    m_current = m_previous;
    if (!m_shown && !m_snap)
        return;
    guarded([this] {
        for (OdGsView* gsView : m_gsViews) {
            if (m_shown)
                m_shown->removeDrawables(gsView);
            if (m_snap)
                gsView->erase(m_snap);
        }
        if (m_snap)
            m_snap->restart({});
        updateViewsOf(m_database);
    });
}

void InputScope::showSnap(WfSnapManager& snap, std::optional<OdGePoint3d> basePoint) {
    if (m_gsViews.empty())
        return;
    if (const auto* tracker = odCast<OdEdPointDefTracker>(m_current.get()); tracker && !basePoint)
        basePoint = tracker->basePoint();
    m_snap = &snap;
    m_snap->restart(basePoint);
    for (OdGsView* gsView : m_gsViews)
        gsView->add(m_snap, viewOf(m_database)->getGsModel(true));
}
