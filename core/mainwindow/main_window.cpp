#include "core/mainwindow/main_window.h"

#include "core/app/command_line_arguments.h"
#include "core/app/entry_points.h"
#include "core/app/exception_guard.h"
#include "core/app/iq_application.h"
#include "core/console/iq_console.h"
#include "core/mainwindow/dock_manager.h"
#include "core/mainwindow/widget_geometry.h"
#include "core/quantity/model/options.h"
#include "core/view/view_tab_widget.h"

#include <QCloseEvent>
#include <QStackedWidget>
#include <QTabWidget>

namespace {

WfMainWindow* theMainWindow() {
    return qobject_cast<WfMainWindow*>(dialogParent());
}

} // namespace

WfMainWindow::WfMainWindow() {
    m_dockManager = new WfDockManager(this, tr("图纸预览"), createCenter());
    setWindowTitle(tr("翎岫(%1)").arg(WfOptions::appVersion()));
    restoreWidgetGeometry(this, {}, 1200, 600);
    WFFunc03(this);
}

WfMainWindow::~WfMainWindow() {
    guarded(WFFunc04);
    WfOptions::instance()->toJson();
    getIqApplication()->setMainWindow(nullptr);
}

QWidget* WfMainWindow::createCenter() {
    auto* stack = new QStackedWidget;
    stack->addWidget(new QWidget);

    m_drawingTabs = new WfViewTabWidget;

    stack->addWidget(m_drawingTabs);
    connect(m_drawingTabs, &QTabWidget::currentChanged, stack, [stack](int tab) { stack->setCurrentIndex(tab >= 0); });
    return stack;
}

void WfMainWindow::takeHandedOverDrawing(const QString& drawing) {
    if (isMinimized())
        showMaximized();
    raise();
    activateWindow();
    IqConsole* console = getIqConsole();
    if (console && !drawing.isEmpty())
        guarded([&] { console->postponeWords(commandForDrawing(drawing), true, nullptr, 100); });
}

void WfMainWindow::closeEvent(QCloseEvent* event) {
    guarded([&] { event->setAccepted(prepareToClose()); });
}

bool WfMainWindow::prepareToClose() {
    IqConsole* console = getIqConsole();
    if (console && console->isOpenRunning()) {
        getIqApplication()->requestRestart(false);
        return false;
    }
    if (console && !console->openDatabases().empty()) {
        // The command closes the drawings, which may ask questions, and then closes this window again.
        WFFunc10();
        return false;
    }
    if (console)
        console->abortCommand();
    saveWidgetGeometry(this, {});
    return true;
}

QTabWidget* viewTabWidget() {
    const WfMainWindow* window = theMainWindow();
    return window ? window->drawingTabs() : nullptr;
}

void addDockToMainWindow(Qt::DockWidgetArea area, ads::CDockWidget* dock) {
    if (const WfMainWindow* window = theMainWindow())
        window->dockManager()->addPanel(area, dock);
}
