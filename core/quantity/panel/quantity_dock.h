#pragma once

#include "core/widgets/dock_tab_panel.h"

#include <QHash>

#include <vector>

class OdDbDatabase;
class WfQuantityTableSystem;
class WfQuantityTableTab;
struct CommandEntry;

/// The dock "表格", with a page for each document of the service that owns it, and an empty one. Closed at first.
class WfQuantityDock : public QObject {
    Q_OBJECT

public:
    explicit WfQuantityDock(WfQuantityTableSystem& service);

    WfDockTabPanel& panel() { return m_panel; }
    void showDrawing(OdDbDatabase* drawing);

private:
    void followPage();

    WfDockTabPanel m_panel;
    QHash<OdDbDatabase*, QPointer<WfQuantityTableTab>> m_tabs;
};

/// "qty", "qtyclose" and "showcollecttable".
std::vector<CommandEntry> quantityDockCommands();
