#include "core/services/iq_main_window.h"

#include <QTabWidget>

QTabWidget* viewTabWidget() {
    if (const IqMainWindow* window = getIqMainWindow())
        return window->drawingTabs();
    const QMainWindow* foreign = getIqApplication() ? getIqApplication()->mainWindow() : nullptr;
    return foreign ? foreign->findChild<QTabWidget*>("WFViewTabWidget") : nullptr;
}

void focusDrawing() {
    const QTabWidget* tabs = viewTabWidget();
    if (QWidget* view = tabs ? tabs->currentWidget() : nullptr)
        view->setFocus();
}
