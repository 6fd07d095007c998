#include "core/print/saved_view_state.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"

namespace {
constexpr int kPans = 1;
} // namespace

WfSavedViewState::~WfSavedViewState() {
    guarded([this] { restore(); });
}

void WfSavedViewState::capture() {
    m_isGray = getIqQuantityTableSystem() && getIqQuantityTableSystem()->isGrayMode(m_database);
    m_viewMode = getIqConsole()->viewMode(m_database);
    m_activeViewport = m_database->activeViewportId();
    m_isCaptured = true;
    getIqConsole()->setViewMode(m_database, kPans);
}

void WfSavedViewState::restore() {
    if (!std::exchange(m_isCaptured, false))
        return;
    if (m_activeViewport.isValid())
        m_database->setActiveViewport(m_activeViewport);
    if (viewOf(m_database))
        getIqViewSystem()->setGrayMode(m_database, m_isGray);
    getIqConsole()->setViewMode(m_database, m_viewMode);
}
