/*
 * Keeps a dock panel with one page per drawing, each holding a layer list from WfLayerServices.
 * Broadcasts arrive in refresh, which shows or adds the current drawing's page, deletes it on
 * closing, or has its list read again. Turning a page goes the other way and activates its
 * drawing. showTab blocks the tab widget's signals, so that following the current drawing doesn't
 * activate one in turn.
 */
#include "core/layers/layer_system.h"

#include "core/layers/layer_operations.h"
#include "core/layers/layer_services.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/refresh_events.h"
#include "kit/ed/command_context.h"

#include <QTabWidget>
#include <QVBoxLayout>

/// The page of one drawing. While it is hidden it only notes that layers have changed.
class WfLayerTab : public QWidget {
public:
    explicit WfLayerTab(OdDbCommandContext& context)
        : database(context.database()), onStates(layerOnStates(database)), thawedStates(layerThawedStates(database)),
          m_services(WfLayerServices::cast(&context)) {
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins({});
        if (m_services)
            m_viewId = m_services->createLayerView("Layers", *layout, database);
    }

    // The view is a child of this page and goes with it; the service only has to forget the id.
    ~WfLayerTab() override {
        if (m_services)
            m_services->releaseLayerView(m_viewId);
    }

    void refreshView() {
        m_isStale = !isVisible();
        if (m_services && !m_isStale)
            m_services->refreshLayerView(m_viewId);
    }

    QSize sizeHint() const override { return {300, 1024}; }

    // Declared before the states, because their initialisers read it and members are initialised
    // in the order of declaration.
    OdDbDatabase* const database;
    // Captured once, when the page is made. Later switching doesn't alter them.
    const WfLayerStates onStates, thawedStates;

private:
    void showEvent(QShowEvent*) override {
        // An exception must not escape from an event handler into Qt.
        if (m_isStale)
            guarded([this] { refreshView(); });
    }

    const OdSmartPtr<WfLayerServices> m_services;
    QString m_viewId;
    // True from the start, so that the first showing fills the list, which is created empty.
    bool m_isStale = true;
};

namespace {

// Registering and unregistering use this same string, so that both name the same keys.
QString registrationNames() {
    return QStringList{qobject_interface_iid<IqLayerSystem*>(), RefreshEvent::databaseClosed,
                       RefreshEvent::databaseChanged, RefreshEvent::layerChanged}
        .join('|');
}

} // namespace

WfLayerSystem::WfLayerSystem() : m_panel(dialogParent(), tr("图层"), "LayerSystem") {
    m_panel.dockHidden("LayerSystem", Qt::RightDockWidgetArea);
    connect(m_panel.tabWidget(), &QTabWidget::currentChanged, this, &WfLayerSystem::currentTabChanged);

    getIqApplication()->registerSharedObject(registrationNames(), this);
    if (const IqConsole* console = getIqConsole()) {
        for (OdDbDatabase* drawing : console->openDatabases())
            showTab(drawing);
        // Comes after the others, since each showTab brings its page to the front and the current
        // drawing's should stay there.
        showTab(console->currentDatabase());
    }
}

WfLayerSystem::~WfLayerSystem() {
    getIqApplication()->unregisterSharedObject(registrationNames(), this);
    // The panel is destroyed only after this body, and a page turned by then must no longer reach
    // currentTabChanged.
    if (QTabWidget* tabs = m_panel.tabWidget())
        tabs->disconnect(this);
}

QMap<QString, bool> WfLayerSystem::capturedOnStates(OdDbDatabase* drawing) const {
    return layerTab(drawing) ? layerTab(drawing)->onStates : WfLayerStates();
}

QMap<QString, bool> WfLayerSystem::capturedThawedStates(OdDbDatabase* drawing) const {
    return layerTab(drawing) ? layerTab(drawing)->thawedStates : WfLayerStates();
}

void WfLayerSystem::refresh(const QString& key, const QString&) {
    if (!getIqConsole() || !m_panel.tabWidget())
        return;
    guarded([&] {
        OdDbDatabase* drawing = getIqConsole()->currentDatabase();
        if (key == RefreshEvent::databaseChanged)
            return showTab(drawing);
        if (key == RefreshEvent::databaseClosed) {
            // Deleting a page makes the tab widget choose another, which would otherwise activate
            // that page's drawing.
            const QSignalBlocker quiet(m_panel.tabWidget());
            delete layerTab(drawing);
        } else if (WfLayerTab* tab = layerTab(drawing)) {
            tab->refreshView();
        }
    });
}

WfLayerTab* WfLayerSystem::layerTab(OdDbDatabase* drawing) const {
    const QTabWidget* tabs = m_panel.tabWidget();
    // The cast relies on showTab, which adds no other kind of page.
    for (int index = 0; tabs && index < tabs->count(); ++index)
        if (auto* tab = static_cast<WfLayerTab*>(tabs->widget(index)); tab->database == drawing)
            return tab;
    return nullptr;
}

void WfLayerSystem::showTab(OdDbDatabase* drawing) {
    QTabWidget& tabs = *m_panel.tabWidget();
    const QSignalBlocker quiet(tabs);
    // A drawing that has its page already, or has no command context, gets no new one.
    if (OdDbCommandContext* context = layerTab(drawing) ? nullptr : getIqConsole()->commandContext(drawing))
        tabs.addTab(new WfLayerTab(*context), getIqConsole()->tabTitle(drawing));
    tabs.setCurrentWidget(layerTab(drawing));
}

/// The tabs are hidden, but keys still turn the pages.
void WfLayerSystem::currentTabChanged(int index) {
    // When the last page goes, the index is -1 and the widget null.
    const auto* tab = static_cast<WfLayerTab*>(m_panel.tabWidget()->widget(index));
    if (IqConsole* console = getIqConsole(); console && tab && tab->database)
        console->activateDatabase(tab->database);
}
