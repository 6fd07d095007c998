#include "core/console/view_gesture.h"

#include "core/drawing/navigation.h"
#include "core/services/iq_view.h"

#include <QApplication>
#include <QLineF>
#include <QWheelEvent>

#include <cmath>
#include <utility>

namespace {

constexpr double kZoomPerNotch = 4.0 / 3;

} // namespace

bool ViewGesture::isClick(const QPointF& press, const QPointF& release) {
    return (release - press).manhattanLength() < QApplication::startDragDistance();
}

void ViewGesture::beginDrag(IqView& view, const QPointF& position, Qt::MouseButton button) {
    endDrag(view, m_button);
    m_button = button;
    m_start = m_last = position;
}

bool ViewGesture::drag(IqView& view, const QPointF& position, Qt::MouseButtons held) {
    // The release may have gone to a dialog.
    if (!(held & m_button)) {
        endDrag(view, m_button);
        return false;
    }
    if (!m_outerCursor) {
        if (isClick(m_start, position))
            return true;
        m_outerCursor = view.cursor();
        view.setCursor(Qt::ClosedHandCursor);
    }
    panView(view, position - std::exchange(m_last, position));
    return true;
}

bool ViewGesture::endDrag(IqView& view, Qt::MouseButton button) {
    if (button != m_button || button == Qt::NoButton)
        return false;
    m_button = Qt::NoButton;
    const std::optional<QCursor> outer = std::exchange(m_outerCursor, std::nullopt);
    // A command that has started or ended meanwhile has set its own cursor.
    if (outer && view.cursor().shape() == Qt::ClosedHandCursor)
        view.setCursor(*outer);
    return !outer;
}

void ViewGesture::zoom(IqView& view, double factor, const QPointF& position) {
    // What went beyond the limit is taken back first, so that as much out as in ends where it began.
    if (const OdGsView* zoomed = navigatedGsView(view); zoomed && isAtZoomLimit(*zoomed)) {
        factor *= m_beyondLimit;
        m_beyondLimit = std::max(factor, 1.0);
    } else {
        m_beyondLimit = 1;
    }
    if (factor < 1 || (factor > 1 && m_beyondLimit == 1))
        zoomView(view, factor, position);
}

/// A touch pad or a fine wheel sends parts of a notch.
void ViewGesture::wheel(IqView& view, const QWheelEvent& event) {
    const double notches = double(event.angleDelta().y()) / QWheelEvent::DefaultDeltasPerStep;
    zoom(view, std::pow(kZoomPerNotch, notches), event.position());
}

void ViewGesture::touch(IqView& view, const QTouchEvent& event) {
    const QList<QTouchEvent::TouchPoint>& fingers = event.touchPoints();
    if (fingers.isEmpty() || fingers.size() > 2 || (event.touchPointStates() & Qt::TouchPointPressed))
        return;
    const QLineF now(fingers.first().pos(), fingers.last().pos());
    const QLineF before(fingers.first().lastPos(), fingers.last().lastPos());
    panView(view, now.center() - before.center());
    if (now.length() > 0 && before.length() > 0)
        zoom(view, now.length() / before.length(), now.center());
}
