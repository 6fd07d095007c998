#include "core/quantity/panel/quantity_dock.h"

#include "core/quantity/model/detail_item.h"
#include "core/quantity/panel/classification_panel.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/quantity/panel/quantity_table_system.h"
#include "core/quantity/panel/table_tab.h"
#include "core/services/analytics.h"
#include "core/services/command.h"
#include "core/services/iq_console.h"
#include "kit/db/database.h"

#include <QTabWidget>

namespace {

constexpr int kDefaultHeight = 280;

template <bool shown> class WfCmd_UiQuantity : public WfBaseCommand {
    void run(OdDbCommandContext&) override {
        IqQuantityTableSystem* service = getIqQuantityTableSystem();
        if (!service)
            return;
        const bool wasVisible = service->isPanelVisible();
        service->setPanelVisible(shown);
        if (wasVisible != shown)
            trackUsage("UI", shown ? "ShowQuantity" : "HideQuantity");
    }
};

class WfCmd_ShowCollectTable : public WfBaseCommand {
    void run(OdDbCommandContext&) override {
        const QWidget* toolbar = getIqConsole()->drawToolbar();
        if (auto* panel = toolbar ? toolbar->findChild<WfClassificationPanel*>() : nullptr)
            panel->showCollectTable();
        trackUsage("Drawing", "ShowCollectTable");
    }
};

} // namespace

std::vector<CommandEntry> quantityDockCommands() {
    return {command<WfCmd_UiQuantity<true>>("qty"), command<WfCmd_UiQuantity<false>>("qtyclose"),
            command<WfCmd_ShowCollectTable>("showcollecttable")};
}

WfQuantityDock::WfQuantityDock(WfQuantityTableSystem& service)
    : m_panel(dialogParent(), tr("表格"), "QuantityTableSystem") {
    m_panel.dockHidden("Qty", Qt::BottomDockWidgetArea, kDefaultHeight);
    m_panel.tabWidget()->addTab(new QWidget, {});
    connect(m_panel.tabWidget(), &QTabWidget::currentChanged, this, &WfQuantityDock::followPage);

    using Service = WfQuantityTableSystem;
    connect(&service, &Service::sigModelAdded, this, [this](OdDbDatabase* drawing, WfQuantityModel* document) {
        if (QTabWidget* pages = m_panel.tabWidget())
            pages->addTab(m_tabs[drawing] = new WfQuantityTableTab(drawing, *document->detailTable()), {});
    });
    connect(&service, &Service::sigModelRemoved, this, [this](OdDbDatabase* drawing) {
        const QSignalBlocker notTheUsersChoice(m_panel.tabWidget());
        delete m_tabs.take(drawing);
    });
    connect(&service, &Service::sigTablesRefreshed, this, [this](OdDbDatabase* drawing) {
        if (const WfQuantityTableTab* tab = m_tabs.value(drawing))
            tab->tree().restoreColumnWidths();
    });
    connect(&service, &Service::sigItemLocated, this, [this](OdDbDatabase* drawing, WfQuantityDetailItem* item) {
        if (const WfQuantityTableTab* tab = m_tabs.value(drawing))
            tab->tree().scrollToItem(item);
    });
}

void WfQuantityDock::showDrawing(OdDbDatabase* drawing) {
    if (QTabWidget* pages = m_panel.tabWidget()) {
        const QSignalBlocker notTheUsersChoice(pages);
        pages->setCurrentIndex(std::max(pages->indexOf(m_tabs.value(drawing)), 0));
    }
}

/// The pages have no tabs: whoever turns them means the drawing.
void WfQuantityDock::followPage() {
    IqConsole* console = getIqConsole();
    const QTabWidget* pages = m_panel.tabWidget();
    if (!console || !pages)
        return;
    if (const auto* tab = qobject_cast<WfQuantityTableTab*>(pages->currentWidget()))
        console->activateDatabase(tab->database());
    showDrawing(console->currentDatabase());
}
