#pragma once

#include "ribbon/main_window.h"

class QTabWidget;
class WfDockManager;

namespace ads {
class CDockWidget;
}

/// The program's window: the start page or the drawing tabs in the middle, panels docked around them. Building it
/// starts the core context, and destroying it stops that.
class WfMainWindow : public SARibbonMainWindow {
    Q_OBJECT

public:
    WfMainWindow();
    ~WfMainWindow() override;

    QTabWidget* drawingTabs() const { return m_drawingTabs; }
    WfDockManager* dockManager() const { return m_dockManager; }

public slots:
    /// A second start of the program has sent its drawing, or nothing: comes to the front and opens it.
    void takeHandedOverDrawing(const QString& drawing);
    void revertConsoleVisibility();
    void showHelp();

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    QWidget* createCenter();
    bool prepareToClose();

    QTabWidget* m_drawingTabs = nullptr;
    WfDockManager* m_dockManager = nullptr;
};

/// The tab widget that holds the views of the drawings; null without a main window.
QTabWidget* viewTabWidget();

/// Docks a panel at a side of the main window, which then owns it.
void addDockToMainWindow(Qt::DockWidgetArea area, ads::CDockWidget* dock);
