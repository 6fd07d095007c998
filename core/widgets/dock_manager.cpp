#include "core/widgets/dock_manager.h"

#include <QLayout>
#include <qtadvanceddocking/DockAreaWidget.h>

namespace {

using Manager = ads::CDockManager;

/// The library's menus and tips, which it looks up in our catalogue.
[[maybe_unused]] constexpr const char* kLibraryTexts[] = {
    QT_TRANSLATE_NOOP("ads::CDockAreaTitleBar", "List All Tabs"),
    QT_TRANSLATE_NOOP("ads::CDockAreaTitleBar", "Detach Group"),
    QT_TRANSLATE_NOOP("ads::CDockAreaTitleBar", "Close Active Tab"),
    QT_TRANSLATE_NOOP("ads::CDockAreaTitleBar", "Close Group"),
    QT_TRANSLATE_NOOP("ads::CDockAreaTitleBar", "Close Other Groups"),
    QT_TRANSLATE_NOOP("ads::CDockWidgetTab", "Close Tab"),
    QT_TRANSLATE_NOOP("ads::CDockWidgetTab", "Detach"),
    QT_TRANSLATE_NOOP("ads::CDockWidgetTab", "Close"),
    QT_TRANSLATE_NOOP("ads::CDockWidgetTab", "Close Others"),
};

/// The flags are process-wide and must be set before a manager is built.
QWidget* withLibraryConfigured(QWidget* window) {
    Manager::setConfigFlags(Manager::DockAreaHasCloseButton | Manager::DockAreaCloseButtonClosesTab |
                            Manager::DockAreaHasUndockButton | Manager::DockAreaHideDisabledButtons |
                            Manager::OpaqueSplitterResize | Manager::DragPreviewShowsContentPixmap |
                            Manager::FloatingContainerHasWidgetTitle | Manager::MiddleMouseButtonClosesTab);
    return window;
}

} // namespace

WfDockManager::WfDockManager(QWidget* window, const QString& centerTitle, QWidget* center)
    : CDockManager(withLibraryConfigured(window)) {
    // The library's own sheet would hold over the application's.
    setStyleSheet({});
    layout()->setContentsMargins({});
    auto* dock = new ads::CDockWidget(centerTitle, this);
    dock->setWidget(center, ads::CDockWidget::ForceNoScrollArea);
    setCentralWidget(dock)->setAllowedAreas(ads::NoDockWidgetArea);
}

void WfDockManager::addPanel(Qt::DockWidgetArea side, ads::CDockWidget* panel) {
    QPointer<ads::CDockAreaWidget>& area = m_areas[side];
    if (area && area->dockContainer() == this)
        addDockWidgetTabToArea(panel, area);
    else
        area = addDockWidget(ads::DockWidgetArea(side), panel);
}
