#pragma once

#include <QPointer>

class QDockWidget;
class QTabWidget;

/// A docked panel with one page per drawing, of which the user sees one and never a tab. Its widgets belong to the
/// main window too, so either may die first.
class WfDockTabPanel {
public:
    WfDockTabPanel(QWidget* parent, const QString& title, const QString& objectName);
    ~WfDockTabPanel();
    Q_DISABLE_COPY(WfDockTabPanel)

    /// Null once the main window has gone.
    QTabWidget* tabWidget() const;

    void dockPanel(Qt::DockWidgetArea area);
    /// The width of a panel at a side, the height of one at the top or bottom.
    void setPanelSize(int pixels);
    void setPanelMinimumHeight(int pixels);
    void setPanelMaximumHeight(int pixels);
    /// Keeps the panel out of the menus that list the docks.
    void hideToggleViewAction();
    void showPanel(bool shown);
    bool isPanelOpen() const;

private:
    QPointer<QDockWidget> m_dock;
    QPointer<QTabWidget> m_tabWidget;
};
