#include "core/widgets/input/places.h"

#include "core/services/iq_console.h"
#include "core/services/iq_main_window.h"
#include "core/widgets/dialog.h"
#include "core/widgets/dock_tab_panel.h"

#include <QAbstractItemView>
#include <QDockWidget>
#include <QTabBar>
#include <QTabWidget>

const QWidget* panelAround(const QWidget& widget) {
    const QWidget* ancestor = &widget;
    while (ancestor && !isPanelPages(*ancestor) && ancestor != getIqConsole()->drawToolbar())
        ancestor = ancestor->parentWidget();
    return ancestor;
}

bool isOurs(const QWidget& widget) {
    return getIqMainWindow() || panelAround(widget) || dynamic_cast<const WfDialog*>(widget.window());
}

bool isInDrawing(const QWidget& widget) {
    const QWidget* drawings = viewTabWidget();
    return drawings && drawings->isAncestorOf(&widget) && !panelAround(widget) &&
           !qobject_cast<const QTabBar*>(&widget);
}

bool isBesideDrawing(const QWidget& widget) {
    const QWidget* window = widget.window();
    const QWidget* drawings = viewTabWidget();
    return drawings && (window == drawings->window() || qobject_cast<const QDockWidget*>(window)) && isOurs(widget) &&
           !isInDrawing(widget) && !getIqConsole()->isInConsole(widget);
}

QAbstractItemView* tableAround(const QWidget& editor) {
    const QWidget* viewport = editor.parentWidget();
    return viewport ? qobject_cast<QAbstractItemView*>(viewport->parentWidget()) : nullptr;
}
