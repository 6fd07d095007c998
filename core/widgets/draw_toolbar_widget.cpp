#include "core/widgets/draw_toolbar_widget.h"

#include "core/widgets/fitting_scroll_area.h"

#include <QEvent>
#include <QTabBar>
#include <QTabWidget>
#include <QVBoxLayout>

WfDrawToolbarWidget::WfDrawToolbarWidget(QTabWidget& drawingTabs) : QFrame(&drawingTabs), m_drawingTabs(drawingTabs) {
    auto* content = new QWidget;
    (new QVBoxLayout(content))->setContentsMargins({});
    m_panels = new WfFittingScrollArea(content, WfFittingScrollArea::OnlyVertically);
    m_panels->setFocusPolicy(Qt::NoFocus);
    for (QWidget* transparent : {content, m_panels->viewport()})
        transparent->setAutoFillBackground(false);
    auto* frame = new QVBoxLayout(this);
    frame->setContentsMargins(6, 6, 6, 6);
    frame->addWidget(m_panels);
    drawingTabs.installEventFilter(this);
    drawingTabs.tabBar()->installEventFilter(this);
    adjustToContents();
}

void WfDrawToolbarWidget::attach(QWidget& panel) {
    if (panel.layout())
        panel.layout()->setContentsMargins(0, 0, 0, 0);
    m_panels->widget()->layout()->addWidget(&panel);
    panel.show();
    m_panels->updateGeometry();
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
    const QPoint corner(2, m_drawingTabs.tabBar()->height() + 1);
    const QSize size = layout()->totalSizeHint();
    // The tabs of the layouts, at the bottom, stay free.
    const int room = m_drawingTabs.height() - 2 * corner.y();
    setGeometry({corner, QSize(size.width(), std::min(size.height(), room))});
    setVisible(!m_panels->widget()->layout()->isEmpty());
    raise();
}
