#pragma once

#include "core/services/command.h"
#include "core/services/iq_prop_system.h"
#include "core/widgets/dock_tab_panel.h"

#include <QHash>

class OdDbDatabase;
class WfPropertyPanelWidget;
class WfQuantityDetailTable;
class WfQuantityTableSystem;

/// The property dock: a panel for each drawing, of which the current drawing's is seen. The service is registered
/// for as long as it lives.
class OdqPropSystem : public QObject, public IqPropSystem {
    Q_OBJECT
    Q_INTERFACES(IqPropSystem)

public:
    explicit OdqPropSystem(WfQuantityTableSystem& quantities);
    ~OdqPropSystem() override;

    bool isPanelVisible() const override { return m_dock.isPanelInFront(); }
    void showPanelOnce() override;
    void showPanel() override { m_dock.showPanel(true); }
    void hidePanel() override { m_dock.showPanel(false); }

    /// Null once the main window has gone.
    WfPropertyPanelWidget* currentPanel() const;

public slots:
    void refresh(const QString& key, const QString& argument);

private:
    void addTab(OdDbDatabase* drawing, WfQuantityDetailTable* table);
    void showCurrentTab();

    WfDockTabPanel m_dock;
    /// The null drawing has an empty panel.
    QHash<OdDbDatabase*, QPointer<WfPropertyPanelWidget>> m_tabs;
    bool m_wasShownOnce = false;
};

/// "properties", "propertiesclose" and "setprop".
std::vector<CommandEntry> propertyDockCommands();
