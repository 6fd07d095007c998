#pragma once

#include <QCursor>
#include <QPointF>

#include <optional>

class IqView;
class QTouchEvent;
class QWheelEvent;

/// Pans and zooms a view under the hand. This moves the camera at once and is no command: so no turn of the wheel is
/// lost, and it works whatever runs or waits.
class ViewGesture {
public:
    /// Whether a press and its release are so near to each other that they mean a click.
    static bool isClick(const QPointF& press, const QPointF& release);

    void beginDrag(IqView& view, const QPointF& position, Qt::MouseButton button);
    /// False when nothing is dragged.
    bool drag(IqView& view, const QPointF& position, Qt::MouseButtons held);
    /// True when the drag of that button has ended as a click: near to where it began.
    bool endDrag(IqView& view, Qt::MouseButton button);

    void wheel(IqView& view, const QWheelEvent& event);
    /// One finger pans, two also zoom.
    void touch(IqView& view, const QTouchEvent& event);

private:
    void zoom(IqView& view, double factor, const QPointF& position);

    Qt::MouseButton m_button = Qt::NoButton;
    QPointF m_start, m_last;
    std::optional<QCursor> m_outerCursor;
    double m_beyondLimit = 1; ///< The factor by which the hand has zoomed in while that had no effect.
};
