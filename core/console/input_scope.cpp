#include "core/console/input_scope.h"

#include "core/app/exception_guard.h"
#include "core/view/iq_view.h"
#include "core/view/iq_view_system.h"
#include "kit/gs/view.h"

InputScope::InputScope(OdDbDatabase* database, OdEdInputTrackerPtr& current, OdEdInputTracker* tracker)
    : m_database(database), m_current(current), m_previous(current) {
    if (!tracker || tracker == m_previous)
        return;
    const IqView* view = viewOf(database);
    m_gsView = view ? view->getActiveModelGsView() : nullptr;
    if (m_gsView) {
        tracker->addDrawables(m_gsView);
        m_shown = tracker;
    }
    m_current = tracker;
}

InputScope::~InputScope() {
    m_current = m_previous;
    if (!m_shown)
        return;
    guarded([this] {
        m_shown->removeDrawables(m_gsView);
        updateViewsOf(m_database);
    });
}
