#include "core/print/saved_view_state.h"

#include "core/drawing/navigation.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/gs/device.h"

namespace {
constexpr int kPans = 1;
} // namespace

WfSavedViewState::~WfSavedViewState() {
    guarded([this] { restore(); });
}

void WfSavedViewState::capture() {
    const IqView* view = viewOf(m_database);
    const OdGsDevice* device = view ? view->getGsDevice() : nullptr;
    m_cameras.clear();
    for (int i = 0; device && i < device->numViews(); ++i) {
        m_cameras.push_back(device->viewAt(i)->camera());
        // Until somebody moves it, the drawing knows a view as it was in its author's window.
        storeViewInDrawing(*device->viewAt(i));
    }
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
    const IqView* view = viewOf(m_database);
    OdGsDevice* device = view ? view->getGsDevice() : nullptr;
    for (int i = 0; device && i < std::min(device->numViews(), int(m_cameras.size())); ++i) {
        device->viewAt(i)->setCamera(m_cameras[size_t(i)]);
        storeViewInDrawing(*device->viewAt(i));
    }
    if (view)
        getIqViewSystem()->setGrayMode(m_database, m_isGray);
    getIqConsole()->setViewMode(m_database, m_viewMode);
}
