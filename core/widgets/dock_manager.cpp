#include "core/widgets/dock_manager.h"

#include <QApplication>
#include <QLayout>
#include <QTimer>
#include <qtadvanceddocking/DockAreaWidget.h>
#include <qtadvanceddocking/FloatingDockContainer.h>
#include <qtadvanceddocking/FloatingDragPreview.h>

namespace {

using Manager = ads::CDockManager;

constexpr int kResizeBorder = 3;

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
                            Manager::FloatingContainerHasWidgetTitle | Manager::FloatingContainerForceQWidgetTitleBar |
                            Manager::MiddleMouseButtonClosesTab);
    return window;
}

/// While it drops a panel, the library handles waiting events, and goes on with the preview of the drag after them. A
/// command that starts there keeps it waiting, and meanwhile another program in front, or Esc in a dialog, would still
/// cancel the drag and delete the preview. So nothing cancels it once the button is up.
class DropGuard : public QObject {
public:
    explicit DropGuard(QObject* parent) : QObject(parent) { qApp->installEventFilter(this); }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::MouseButtonRelease)
            return false;
        for (QWidget* window : QApplication::topLevelWidgets()) {
            // Later, since the application's filters are being asked right now.
            if (auto* preview = qobject_cast<ads::CFloatingDragPreview*>(window))
                QTimer::singleShot(0, preview, [preview] { letFinish(preview); });
        }
        return false;
    }

    static void letFinish(ads::CFloatingDragPreview* preview) {
        qApp->removeEventFilter(preview);
        disconnect(qApp, nullptr, preview, nullptr);
    }
};

} // namespace

WfDockManager::WfDockManager(QWidget* window, const QString& centerTitle, QWidget* center)
    : CDockManager(withLibraryConfigured(window)) {
    // The library's own sheet would hold over the application's.
    setStyleSheet({});
    layout()->setContentsMargins({});
    auto* dock = new ads::CDockWidget(centerTitle, this);
    dock->setWidget(center, ads::CDockWidget::ForceNoScrollArea);
    setCentralWidget(dock)->setAllowedAreas(ads::NoDockWidgetArea);
    new DropGuard(this);

    connect(this, &CDockManager::floatingWidgetCreated, this, [this](ads::CFloatingDockContainer* floating) {
        // Once more, since only a panel that has its own title by then gets a border to resize it by.
        floating->setFloating(true);
        floating->setContentsMargins(kResizeBorder, kResizeBorder, kResizeBorder, kResizeBorder);
        // As a dialog it stays over the window by itself.
        floating->setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);
        // A panel that a tool opens leaves it the keyboard.
        floating->setAttribute(Qt::WA_ShowWithoutActivating);
        floating->installEventFilter(this);
    });
}

/// The library would keep floating panels in front by raising them whenever the window loses the keyboard, and some
/// window managers then give it to them. It would also take a panel for dragged that the window manager has moved.
bool WfDockManager::eventFilter(QObject* watched, QEvent* event) {
    return watched != window() && event->type() == QEvent::Move && event->spontaneous();
}

void WfDockManager::addPanel(Qt::DockWidgetArea side, ads::CDockWidget* panel) {
    QPointer<ads::CDockAreaWidget>& area = m_areas[side];
    if (area && area->dockContainer() == this)
        addDockWidgetTabToArea(panel, area);
    else
        area = addDockWidget(ads::DockWidgetArea(side), panel);
}
