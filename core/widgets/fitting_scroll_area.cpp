#include "core/widgets/fitting_scroll_area.h"

#include <QEvent>
#include <QScrollBar>

WfFittingScrollArea::WfFittingScrollArea(QWidget* content, Directions directions) {
    setWidget(content);
    setWidgetResizable(true);
    setFrameShape(NoFrame);
    if (directions == OnlyVertically)
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // The bar takes room beside the content.
    connect(verticalScrollBar(), &QScrollBar::rangeChanged, this, &QWidget::updateGeometry);
}

QSize WfFittingScrollArea::sizeHint() const {
    const QScrollBar* bar = verticalScrollBar();
    return widget()->sizeHint() + QSize(bar->maximum() > 0 ? bar->sizeHint().width() : 0, 0);
}

QSize WfFittingScrollArea::minimumSizeHint() const {
    const bool isWhole = horizontalScrollBarPolicy() == Qt::ScrollBarAlwaysOff;
    return {isWhole ? sizeHint().width() : 0, 0};
}

/// Comes from the content when that wants another size.
bool WfFittingScrollArea::event(QEvent* event) {
    const bool isHandled = QScrollArea::event(event);
    if (event->type() == QEvent::LayoutRequest)
        updateGeometry();
    return isHandled;
}
