#include "core/properties/dock/prop_system.h"

#include "core/properties/dock/property_panel_widget.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/panel/quantity_table_system.h"
#include "core/services/analytics.h"
#include "core/services/iq_console.h"
#include "core/services/refresh_events.h"
#include "kit/db/database.h"

#include <QTabWidget>

namespace {

QString registrationNames() {
    return QStringList{qobject_interface_iid<IqPropSystem*>(), RefreshEvent::databaseChanged}.join('|');
}

class WfCmd_UiPropertyShow : public WfBaseCommand {
    void run(OdDbCommandContext&) override {
        const bool wasVisible = getIqPropSystem()->isPanelVisible();
        getIqPropSystem()->showPanel();
        if (!wasVisible)
            trackUsage("UI", "ShowProperty");
    }
};

class WfCmd_UiPropertyHide : public WfBaseCommand {
    void run(OdDbCommandContext&) override {
        const bool wasVisible = getIqPropSystem()->isPanelVisible();
        getIqPropSystem()->hidePanel();
        if (wasVisible)
            trackUsage("UI", "HideProperty");
    }
};

/// Menus and scripts may name it, but the panel shows no entities whose properties it could set.
class WfCmd_SetFilteredSelectionPropValue : public WfBaseCommand {
    void run(OdDbCommandContext&) override {}
};

} // namespace

std::vector<CommandEntry> propertyDockCommands() {
    return {
        command<WfCmd_UiPropertyShow>("properties"),
        command<WfCmd_UiPropertyHide>("propertiesclose"),
        editingCommand<WfCmd_SetFilteredSelectionPropValue>("setprop"),
    };
}

OdqPropSystem::OdqPropSystem(WfQuantityTableSystem& quantities) : m_dock(dialogParent(), tr("属性"), "PropSystem") {
    m_dock.dockHidden("PropSystem", Qt::RightDockWidgetArea);

    addTab(nullptr, nullptr);
    if (const IqConsole* console = getIqConsole()) {
        for (OdDbDatabase* drawing : console->openDatabases())
            addTab(drawing, quantities.detailTable(drawing));
    }
    connect(&quantities, &WfQuantityTableSystem::sigModelAdded, this,
            [this](OdDbDatabase* drawing, const WfQuantityModel* model) { addTab(drawing, model->detailTable()); });
    connect(&quantities, &WfQuantityTableSystem::sigModelRemoved, this,
            [this](OdDbDatabase* drawing) { delete m_tabs.take(drawing); });
    getIqApplication()->registerSharedObject(registrationNames(), this);
}

OdqPropSystem::~OdqPropSystem() {
    getIqApplication()->unregisterSharedObject(registrationNames(), this);
}

void OdqPropSystem::showPanelOnce() {
    if (!std::exchange(m_wasShownOnce, true))
        showPanel();
}

WfPropertyPanelWidget* OdqPropSystem::currentPanel() const {
    return m_dock.tabWidget() ? static_cast<WfPropertyPanelWidget*>(m_dock.tabWidget()->currentWidget()) : nullptr;
}

void OdqPropSystem::refresh(const QString&, const QString&) {
    showCurrentTab();
}

void OdqPropSystem::addTab(OdDbDatabase* drawing, WfQuantityDetailTable* table) {
    if (!m_dock.tabWidget())
        return;
    m_tabs[drawing] = new WfPropertyPanelWidget(table);
    m_dock.tabWidget()->addTab(m_tabs[drawing], {});
    showCurrentTab();
    if (!table)
        return;
    connect(table, &WfQuantityDetailTable::sigSelectedItemsChanged, this, [this, table] {
        if (!table->selectedItems().isEmpty())
            showPanelOnce();
    });
}

void OdqPropSystem::showCurrentTab() {
    const IqConsole* console = getIqConsole();
    if (WfPropertyPanelWidget* panel = m_tabs.value(console ? console->currentDatabase() : nullptr))
        m_dock.tabWidget()->setCurrentWidget(panel);
}
