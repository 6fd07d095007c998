#include "ribbon/frameless_helper.h"

#include <QApplication>
#include <QMouseEvent>
#include <QRubberBand>
#include <QScreen>
#include <QStyleHints>
#include <QWindow>

#include <cmath>

namespace {

/// The width of the band along each edge in which a press resizes the window.
constexpr int kEdgeWidth = 5;

Qt::CursorShape cursorFor(Qt::Edges edges) {
    if (edges == (Qt::TopEdge | Qt::LeftEdge) || edges == (Qt::BottomEdge | Qt::RightEdge))
        return Qt::SizeFDiagCursor;
    if (edges == (Qt::TopEdge | Qt::RightEdge) || edges == (Qt::BottomEdge | Qt::LeftEdge))
        return Qt::SizeBDiagCursor;
    return edges & (Qt::LeftEdge | Qt::RightEdge) ? Qt::SizeHorCursor : Qt::SizeVerCursor;
}

/// A side that would make the window too small stays where it was.
QRect withEdgesAt(const QRect& old, Qt::Edges edges, QPoint mouse, QSize least) {
    QRect moved = old;
    if (edges & Qt::LeftEdge)
        moved.setLeft(mouse.x());
    if (edges & Qt::RightEdge)
        moved.setRight(mouse.x());
    if (edges & Qt::TopEdge)
        moved.setTop(mouse.y());
    if (edges & Qt::BottomEdge)
        moved.setBottom(mouse.y());
    if (!moved.isValid())
        return old;
    if (moved.width() < least.width()) {
        moved.setLeft(old.left());
        moved.setRight(old.right());
    }
    if (moved.height() < least.height()) {
        moved.setTop(old.top());
        moved.setBottom(old.bottom());
    }
    return moved;
}

} // namespace

FramelessHelper::FramelessHelper(QWidget* window, QWidget* titleArea)
    : QObject(window), m_window(window), m_titleArea(titleArea) {
    constexpr int kPatienceMs = 150;
    m_patience.setSingleShot(true);
    m_patience.setInterval(kPatienceMs);
    connect(&m_patience, &QTimer::timeout, this, &FramelessHelper::fillScreenByHand);
    window->setWindowFlag(Qt::FramelessWindowHint);
    window->installEventFilter(this);
    titleArea->installEventFilter(this);
}

FramelessHelper::~FramelessHelper() = default;

void FramelessHelper::toggleMaximized() {
    if (m_window->isMaximized())
        m_window->showNormal();
    else
        m_window->showMaximized();
}

bool FramelessHelper::eventFilter(QObject* watched, QEvent* event) {
    if (watched == m_titleArea)
        return filterTitle(*event);
    if (watched != m_window)
        return filterWholeWindow(*event);
    if (event->type() == QEvent::WindowStateChange)
        followState();
    // News of earlier sizes may come late, and end with the one that the window had when it was maximised.
    if ((event->type() == QEvent::Resize || event->type() == QEvent::Move) && m_window->isMaximized())
        m_patience.start();
    // The children cover the edges and would take their presses, so these are caught before they are handed out.
    if (event->type() == QEvent::WinIdChange && m_window->windowHandle())
        m_window->windowHandle()->installEventFilter(this);
    return false;
}

void FramelessHelper::followState() {
    m_patience.stop();
    if (m_window->isMaximized()) {
        m_sizeBefore = m_window->geometry();
        m_patience.start();
    } else if (!m_window->isMinimized() && m_normalGeometry.isValid()) {
        m_window->setGeometry(std::exchange(m_normalGeometry, {}));
    }
}

/// Without a window manager, nobody gives a maximised window its size.
void FramelessHelper::fillScreenByHand() {
    if (!m_window->isMaximized() || m_window->isHidden() || m_window->geometry() != m_sizeBefore)
        return;
    m_normalGeometry = m_sizeBefore;
    QRect screen = m_window->screen()->availableGeometry();
    // At a broken scale it is rounded, perhaps to less than there is.
    const double scale = m_window->devicePixelRatioF();
    if (scale != std::floor(scale))
        screen.adjust(0, 0, 1, 1);
    // The widget's own function would end the maximised state.
    m_window->windowHandle()->setGeometry(screen);
}

bool FramelessHelper::filterTitle(const QEvent& event) {
    const auto& mouse = static_cast<const QMouseEvent&>(event);
    switch (event.type()) {
    case QEvent::MouseButtonPress:
        if (mouse.button() != Qt::LeftButton)
            return false;
        m_drag = Drag::Title;
        m_pressed = mouse.globalPos();
        m_windowAtPress = m_window->pos();
        return true;
    case QEvent::MouseButtonDblClick:
        if (mouse.button() != Qt::LeftButton)
            return false;
        m_drag = Drag::None;
        toggleMaximized();
        return true;
    case QEvent::MouseMove:
        if (m_drag == Drag::None)
            return false;
        dragTitle(mouse);
        return true;
    case QEvent::MouseButtonRelease:
        if (mouse.button() == Qt::LeftButton)
            m_drag = Drag::None;
        return false;
    default: return false;
    }
}

void FramelessHelper::dragTitle(const QMouseEvent& event) {
    const QPoint distance = event.globalPos() - m_pressed;
    if (m_drag == Drag::MoveByHand) {
        m_window->move(m_windowAtPress + distance);
        return;
    }
    // Not at the press: the window manager takes the pointer, and a double click would never arrive.
    if (distance.manhattanLength() < QGuiApplication::styleHints()->startDragDistance())
        return;
    if (m_window->windowHandle()->startSystemMove())
        releaseMouse(event);
    else
        m_drag = m_window->isMaximized() ? Drag::None : Drag::MoveByHand;
}

bool FramelessHelper::filterWholeWindow(const QEvent& event) {
    const auto& mouse = static_cast<const QMouseEvent&>(event);
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: return mouse.button() == Qt::LeftButton && pressEdge(mouse);
    case QEvent::MouseMove:
        if (m_drag == Drag::ResizeByHand)
            resizeBand(mouse.globalPos());
        else if (mouse.buttons() == Qt::NoButton)
            return showEdgeCursor(edgesAt(mouse.globalPos()));
        return m_drag == Drag::ResizeByHand;
    case QEvent::MouseButtonRelease:
        if (mouse.button() != Qt::LeftButton || m_drag != Drag::ResizeByHand)
            return false;
        finishResize();
        return true;
    case QEvent::Leave: showEdgeCursor({}); return false;
    default: return false;
    }
}

bool FramelessHelper::pressEdge(const QMouseEvent& event) {
    m_pressedEdges = edgesAt(event.globalPos());
    if (!m_pressedEdges)
        return false;
    if (m_window->windowHandle()->startSystemResize(m_pressedEdges))
        return true;
    m_drag = Drag::ResizeByHand;
    if (!m_band)
        m_band = std::make_unique<QRubberBand>(QRubberBand::Rectangle);
    m_band->setGeometry(m_window->geometry());
    m_band->show();
    return true;
}

void FramelessHelper::resizeBand(QPoint mouse) {
    const QSize least = m_window->minimumSizeHint().expandedTo(m_window->minimumSize());
    m_band->setGeometry(withEdgesAt(m_band->geometry(), m_pressedEdges, mouse, least));
}

void FramelessHelper::finishResize() {
    m_drag = Drag::None;
    m_band->hide();
    m_window->setGeometry(m_band->geometry());
}

/// The window manager keeps the release to itself, and Qt would go on sending all mouse events to the title area.
void FramelessHelper::releaseMouse(const QMouseEvent& event) {
    m_drag = Drag::None;
    QMouseEvent release(QEvent::MouseButtonRelease, event.windowPos(), event.windowPos(), event.screenPos(),
                        Qt::LeftButton, Qt::NoButton, event.modifiers());
    QCoreApplication::sendEvent(m_window->windowHandle(), &release);
}

Qt::Edges FramelessHelper::edgesAt(QPoint mouse) const {
    if (m_window->isMaximized() || m_window->isFullScreen())
        return {};
    const QRect frame = m_window->geometry();
    const QRect inner = frame.adjusted(kEdgeWidth, kEdgeWidth, -kEdgeWidth, -kEdgeWidth);
    Qt::Edges edges;
    edges.setFlag(Qt::LeftEdge, mouse.x() < inner.left());
    edges.setFlag(Qt::RightEdge, mouse.x() > inner.right());
    edges.setFlag(Qt::TopEdge, mouse.y() < inner.top());
    edges.setFlag(Qt::BottomEdge, mouse.y() > inner.bottom());
    return edges;
}

/// Whether there is an edge. Widgets below the mouse must not see it then, or they would set their own cursors.
bool FramelessHelper::showEdgeCursor(Qt::Edges edges) {
    if (edges)
        m_window->windowHandle()->setCursor(cursorFor(edges));
    else if (m_hasEdgeCursor)
        m_window->unsetCursor(); // which shows that of the widget below the mouse again
    m_hasEdgeCursor = bool(edges);
    return m_hasEdgeCursor;
}
