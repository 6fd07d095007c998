#pragma once

#include "core/services/iq_layer_system.h"
#include "core/widgets/dock_tab_panel.h"

class WfLayerTab;

/// The layer dock: a page for each open drawing and one for none, of which that of the console's current drawing is
/// shown. It is registered for as long as it lives.
class WfLayerSystem : public QObject, public IqLayerSystem {
    Q_OBJECT
    Q_INTERFACES(IqLayerSystem)

public:
    WfLayerSystem();
    ~WfLayerSystem() override;

    bool isPanelVisible() const override { return m_panel.isPanelInFront(); }
    void setPanelVisible(bool visible) override { m_panel.showPanel(visible); }
    QMap<QString, bool> capturedOnStates(OdDbDatabase* drawing) const override;
    QMap<QString, bool> capturedThawedStates(OdDbDatabase* drawing) const override;

public slots:
    void refresh(const QString& key, const QString& argument);

private:
    /// Null when the drawing has none.
    WfLayerTab* layerTab(OdDbDatabase* drawing) const;
    void showTab(OdDbDatabase* drawing);
    void currentTabChanged(int index);

    WfDockTabPanel m_panel;
};
