#pragma once

#include <QHeaderView>

/// A header on which several sections carry a sort indicator, all of one order. A click marks one section, Ctrl+click
/// adds one, and a click on a marked one turns the order.
class WfHeaderView : public QHeaderView {
    Q_OBJECT

public:
    WfHeaderView(Qt::Orientation orientation, QWidget* parent);

    /// In the order of their marking.
    const QVector<int>& sortIndicators() const { return m_marked; }
    /// Sends no signal.
    void setSortIndicators(const QVector<int>& logicalIndexes, Qt::SortOrder order);

signals:
    void sortIndicatorsChanged(QVector<int> logicalIndexes, Qt::SortOrder order);

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintSection(QPainter* painter, const QRect& rect, int logicalIndex) const override;

private:
    void mark(int section);

    QVector<int> m_marked;
    Qt::SortOrder m_order = Qt::DescendingOrder;
    bool m_isAdding = false;
};
