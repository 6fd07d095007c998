/*
 * Finds the tabs that hold the drawings, in our main window or a host's, and hands the keyboard to
 * the view in front.
 */
#include "core/services/iq_main_window.h"

#include <QApplication>
#include <QTabWidget>

QTabWidget* viewTabWidget() {
    if (const IqMainWindow* window = getIqMainWindow())
        return window->drawingTabs();
    const QMainWindow* foreign = getIqApplication() ? getIqApplication()->mainWindow() : nullptr;
    return foreign ? foreign->findChild<QTabWidget*>("WFViewTabWidget") : nullptr;
}

void focusDrawing() {
    const QTabWidget* tabs = viewTabWidget();
    QWidget* view = tabs ? tabs->currentWidget() : nullptr;
    if (!view)
        return;
    // From a floating panel, but not from another program.
    if (QApplication::activeWindow())
        view->activateWindow();
    // While no window is active, this only settles which widget gets the keys once its window
    // becomes active.
    view->setFocus();
}
