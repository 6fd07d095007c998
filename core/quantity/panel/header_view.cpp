#include "core/quantity/panel/header_view.h"

#include <QMouseEvent>
#include <QPainter>

WfHeaderView::WfHeaderView(Qt::Orientation orientation, QWidget* parent) : QHeaderView(orientation, parent) {
    connect(this, &QHeaderView::sectionClicked, this, &WfHeaderView::mark);
}

void WfHeaderView::setSortIndicators(const QVector<int>& logicalIndexes, Qt::SortOrder order) {
    m_marked = logicalIndexes;
    m_order = order;
    viewport()->update();
}

void WfHeaderView::mouseReleaseEvent(QMouseEvent* event) {
    m_isAdding = event->modifiers() & Qt::ControlModifier;
    QHeaderView::mouseReleaseEvent(event);
}

void WfHeaderView::mark(int section) {
    if (m_marked.removeAll(section))
        m_order = m_order == Qt::AscendingOrder ? Qt::DescendingOrder : Qt::AscendingOrder;
    if (!m_isAdding)
        m_marked.clear();
    m_marked << section;
    viewport()->update();
    emit sortIndicatorsChanged(m_marked, m_order);
}

void WfHeaderView::paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const {
    painter->save();
    QHeaderView::paintSection(painter, rect, logicalIndex);
    painter->restore();
    if (!m_marked.contains(logicalIndex))
        return;
    // Qt's own indicator can stand on one section only.
    const double half = fontMetrics().height() / 4.0;
    const double rise = (m_order == Qt::AscendingOrder ? half : -half) * 0.6;
    const QPointF middle(rect.right() - 2.5 * half, rect.center().y() + 0.5);
    const QPointF arrow[] = {middle + QPointF(-half, rise), middle + QPointF(half, rise), middle - QPointF(0, rise)};
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush(palette().link());
    painter->drawPolygon(arrow, int(std::size(arrow)));
    painter->restore();
}
