#pragma once

#include <QObject>
#include <QPoint>
#include <QRect>
#include <QTimer>

#include <memory>

class QMouseEvent;
class QRubberBand;
class QWidget;

/// Lets a window without a frame be moved by its title area and resized at its edges. The window manager does both
/// where there is one; without one, the window is moved by hand and a rubber band resizes it.
class FramelessHelper : public QObject {
    Q_OBJECT

public:
    /// Both belong to the same window. The title area gets the events that none of its children takes.
    FramelessHelper(QWidget* window, QWidget* titleArea);
    ~FramelessHelper() override;

    /// What a double click in the title area does.
    void toggleMaximized();

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    enum class Drag { None, Title, MoveByHand, ResizeByHand };

    void followState();
    void fillScreenByHand();
    bool filterTitle(const QEvent& event);
    bool filterWholeWindow(const QEvent& event);
    void dragTitle(const QMouseEvent& event);
    bool pressEdge(const QMouseEvent& event);
    void resizeBand(QPoint mouse);
    void finishResize();
    void releaseMouse(const QMouseEvent& event);
    Qt::Edges edgesAt(QPoint mouse) const;
    bool showEdgeCursor(Qt::Edges edges);

    QWidget* m_window;
    QWidget* m_titleArea;
    std::unique_ptr<QRubberBand> m_band;
    Drag m_drag = Drag::None;
    /// Where the drag began, on the screen, and what it has taken hold of.
    QPoint m_pressed;
    QPoint m_windowAtPress;
    Qt::Edges m_pressedEdges;
    QTimer m_patience;      ///< With a window manager, which may be about to give a maximised window its size.
    QRect m_sizeBefore;     ///< Of the window when it was maximised.
    QRect m_normalGeometry; ///< Of a window that fillScreenByHand() has enlarged.
    bool m_hasEdgeCursor = false;
};
