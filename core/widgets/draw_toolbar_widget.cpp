#include "core/widgets/draw_toolbar_widget.h"

#include <QEvent>
#include <QTabBar>
#include <QTabWidget>
#include <QVBoxLayout>

WfDrawToolbarWidget::WfDrawToolbarWidget(QTabWidget& drawingTabs) : QFrame(&drawingTabs), m_drawingTabs(drawingTabs) {
    (new QVBoxLayout(this))->setContentsMargins(6, 6, 6, 6);
    drawingTabs.tabBar()->installEventFilter(this);
    adjustToContents();
}

void WfDrawToolbarWidget::attach(QWidget& panel) {
    if (panel.layout())
        panel.layout()->setContentsMargins(0, 0, 0, 0);
    layout()->addWidget(&panel);
    panel.show();
    // Queued, so that the panel has left the layout by then.
    connect(&panel, &QObject::destroyed, this, &WfDrawToolbarWidget::adjustToContents, Qt::QueuedConnection);
    adjustToContents();
}

/// A panel may grow while it is shown.
bool WfDrawToolbarWidget::event(QEvent* event) {
    const bool isHandled = QFrame::event(event);
    if (event->type() == QEvent::LayoutRequest)
        adjustToContents();
    return isHandled;
}

bool WfDrawToolbarWidget::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize)
        adjustToContents();
    return false;
}

void WfDrawToolbarWidget::adjustToContents() {
    layout()->activate();
    setGeometry({QPoint(2, m_drawingTabs.tabBar()->height() + 1), layout()->totalSizeHint()});
    setVisible(!layout()->isEmpty());
    raise();
}
