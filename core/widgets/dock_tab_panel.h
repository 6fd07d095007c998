#pragma once

#include <QPointer>

class QDockWidget;
class QTabWidget;

namespace ads {
class CDockWidget;
}

/// A docked panel with one page per drawing, of which the user sees one and never a tab. Its widgets belong to the
/// main window too, so either may die first. In a host's own window it is a plain QDockWidget, which the host may size.
class WfDockTabPanel {
public:
    /// `objectName` must be unique in the main window.
    WfDockTabPanel(QWidget* parent, const QString& title, const QString& objectName);
    ~WfDockTabPanel();
    Q_DISABLE_COPY(WfDockTabPanel)

    /// Null once the main window has gone.
    QTabWidget* tabWidget() const;

    /// Docks and sizes it as the settings in "Ui/<settingsGroup>" say, and leaves it closed. A panel that is usually at
    /// a side keeps a width there, the others a height. Without `usualSize` it takes a share of the window.
    void dockHidden(const QString& settingsGroup, Qt::DockWidgetArea usualArea, int usualSize = 0);
    /// Panels of one side share it as tabs.
    void dockPanel(Qt::DockWidgetArea area);
    /// The width of a panel at a side, the height of one at the top or bottom. A hidden panel gets it when it is shown.
    void setPanelSize(int pixels);
    void setPanelMaximumHeight(int pixels);
    /// Keeps the panel out of the menus that list the docks.
    void hideToggleViewAction();
    /// Showing also brings it to the front.
    void showPanel(bool shown);
    /// False also for one that lies behind another: who asks for that wants to see it.
    bool isPanelInFront() const;

private:
    void fillDock(const QString& title, QWidget* parent);
    void fillPlainDock(const QString& title, QWidget* parent);
    QWidget* dockWidget() const;
    void applyWantedSize();

    // One of the two.
    QPointer<ads::CDockWidget> m_dock;
    QPointer<QDockWidget> m_plainDock;
    QPointer<QTabWidget> m_tabWidget;
    int m_wantedSize = 0;
};

/// Whether the widget holds the pages of such a panel.
bool isPanelPages(const QWidget& widget);
