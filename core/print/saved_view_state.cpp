#include "core/print/saved_view_state.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"

WfSavedViewState::WfSavedViewState(OdDbDatabase& database)
    : m_database(&database), m_isGray(getIqQuantityTableSystem() && getIqQuantityTableSystem()->isGrayMode(m_database)),
      m_viewMode(getIqConsole()->viewMode(m_database)), m_activeViewport(m_database->activeViewportId()) {
    constexpr int kPans = 1;
    getIqConsole()->setViewMode(m_database, kPans);
}

WfSavedViewState::~WfSavedViewState() {
    guarded([this] {
        if (m_activeViewport.isValid())
            m_database->setActiveViewport(m_activeViewport);
        if (viewOf(m_database))
            getIqViewSystem()->setGrayMode(m_database, m_isGray);
        getIqConsole()->setViewMode(m_database, m_viewMode);
    });
}
