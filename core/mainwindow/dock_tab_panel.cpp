/*
 * Wraps a dock whose content is a tab widget with its tab bar hidden, so that pages are switched
 * by code alone. Both pointers turn null when the main window destroys the widgets first.
 */
#include "core/mainwindow/dock_tab_panel.h"

#include "core/mainwindow/main_window.h"

#include <QAction>
#include <QDockWidget>
#include <QTabBar>
#include <QTabWidget>

WfDockTabPanel::WfDockTabPanel(QWidget* parent, const QString& title, const QString& objectName)
    : m_dock(new QDockWidget(title, parent)), m_tabWidget(new QTabWidget) {
    m_dock->setObjectName(objectName);
    m_dock->setWidget(m_tabWidget);
    m_tabWidget->tabBar()->hide();
}

WfDockTabPanel::~WfDockTabPanel() {
    // Takes the tab widget along. If the dock is gone already, this deletes null, which does
    // nothing.
    delete m_dock;
}

QTabWidget* WfDockTabPanel::tabWidget() const {
    return m_tabWidget;
}

void WfDockTabPanel::dockPanel(Qt::DockWidgetArea area) {
    addDockToMainWindow(area, m_dock);
}

void WfDockTabPanel::setPanelSize(int pixels) {
    auto* window = qobject_cast<QMainWindow*>(m_dock->parentWidget());
    if (!window)
        return;
    // Docks at a side share out the width, those at the top or bottom the height.
    const bool atSide = window->dockWidgetArea(m_dock) & (Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea);
    window->resizeDocks({m_dock}, {pixels}, atSide ? Qt::Horizontal : Qt::Vertical);
}

void WfDockTabPanel::setPanelMinimumHeight(int pixels) {
    m_dock->setMinimumHeight(pixels);
}

void WfDockTabPanel::setPanelMaximumHeight(int pixels) {
    m_dock->setMaximumHeight(pixels * 9 / 10);
}

void WfDockTabPanel::hideToggleViewAction() {
    m_dock->toggleViewAction()->setVisible(false);
}

void WfDockTabPanel::showPanel(bool shown) {
    if (!m_dock)
        return;
    m_dock->setVisible(shown);
    if (shown)
        m_dock->raise();
}

bool WfDockTabPanel::isPanelOpen() const {
    // Not isVisible(), which would also be false while the main window itself is hidden.
    return m_dock && !m_dock->isHidden();
}
