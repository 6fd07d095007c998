#pragma once

#include "core/services/iq_main_window.h"
#include "ribbon/main_window.h"

class WfDockManager;

/// The program's window: the start page or the drawing tabs in the middle, panels docked around them. Building it
/// starts the core context, and destroying it stops that.
class WfMainWindow : public SARibbonMainWindow, public IqMainWindow {
    Q_OBJECT
    Q_INTERFACES(IqMainWindow)

public:
    WfMainWindow();
    ~WfMainWindow() override;

    QTabWidget* drawingTabs() const override { return m_drawingTabs; }
    WfDockManager* dockManager() const { return m_dockManager; }
    void addPanel(Qt::DockWidgetArea area, ads::CDockWidget* panel) override;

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
    void openHandedOverDrawings();

    QTabWidget* m_drawingTabs = nullptr;
    WfDockManager* m_dockManager = nullptr;
    QStringList m_handedOver; ///< drawings that wait for the end of a question
};
