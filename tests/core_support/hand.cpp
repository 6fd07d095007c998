/*
 * Plays mouse input into Qt through one queue that all gestures share. A gesture adds its moves,
 * presses and releases and then runs `work()`, which turns the event loop while a timer takes one
 * event at a time from the front and sends it to the window. A handler may open a loop of its own,
 * so the next timer is started before an event is sent, and the rest can arrive in there. Held
 * buttons and the simulated clock live on from one gesture to the next.
 */
#include "tests/core_support/hand.h"

#include "core/console/input_wait.h"

#include <QApplication>
#include <QPointer>
#include <QScopedValueRollback>
#include <QThread>
#include <QWidget>
#include <QWindow>
#include <QtTest/qtestmouse.h>
#include <gtest/gtest.h>

#include <deque>

namespace {

// Real time between two events. Double clicks depend on the time stamps instead, which
// `msSinceLast` advances.
constexpr int kPauseMs = 3;
constexpr QPoint kSlip(2, 0);

struct MouseEvent {
    QPointer<QWidget> widget;
    QPoint position;
    QEvent::Type type;
    Qt::MouseButton button = Qt::NoButton;
    Qt::KeyboardModifiers modifiers;
    int msSinceLast = 1000; ///< no double click, as long as nothing else is said
};

class Mouse : public QObject {
public:
    void add(const MouseEvent& event) { m_events.push_back(event); }
    // With `work()` called at loop level 1, a timer that fires in its loop finds 1 == 1 and has to
    // wait. In a dialog opened by a click the level is 2, so there only the queue decides.
    bool isBusy() const { return !m_events.empty() || m_workingLevel == QThread::currentThread()->loopLevel(); }

    void work() {
        const QPointer<QWidget> dialog = QApplication::activeModalWidget();
        // Whoever acts by a timer waits until this has returned, but not for the loops that start meanwhile.
        const QScopedValueRollback working(m_workingLevel, QThread::currentThread()->loopLevel());
        // Still set when an earlier call returned before its events were through. A second timer
        // would overwrite the id, and `timerEvent` could no longer kill the first.
        if (!m_timer)
            m_timer = startTimer(0);
        while (!m_events.empty() && !InputWait::isEnding() && dialog == QApplication::activeModalWidget())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

private:
    void timerEvent(QTimerEvent*) override {
        // A new timer, since this one is silent until the event has been handled.
        killTimer(m_timer);
        // Copied and taken out before it is sent, since `send` can run a nested loop that calls
        // this method again, and that call must find the next event in front.
        const MouseEvent event = m_events.front();
        m_events.pop_front();
        // Zero tells `work()` that it must start a timer for the events added next.
        m_timer = !m_events.empty() ? startTimer(kPauseMs) : 0;
        send(event);
    }

    void send(const MouseEvent& event) {
        // Clock and buttons come before the check of the widget: when that has died, its release
        // is dropped but still clears the held button.
        m_clock += event.msSinceLast;
        if (event.button != Qt::NoButton)
            m_heldButtons.setFlag(event.button, event.type == QEvent::MouseButtonPress);
        if (!event.widget)
            return;
        QWidget& window = *event.widget->window();
        if (!window.windowHandle()) {
            ADD_FAILURE() << "nobody can click into a window that isn't shown";
            return;
        }
        qt_handleMouseEvent(window.windowHandle(), event.widget->mapTo(&window, event.position),
                            event.widget->mapToGlobal(event.position), m_heldButtons, event.button, event.type,
                            event.modifiers, m_clock);
    }

    std::deque<MouseEvent> m_events;
    Qt::MouseButtons m_heldButtons;
    int m_clock = 0;
    int m_timer = 0;
    int m_workingLevel = -1;
};

Mouse& mouse() {
    static Mouse mouse;
    return mouse;
}

} // namespace

void Hand::move(QWidget& widget, const QPoint& position) {
    mouse().add({&widget, position, QEvent::MouseMove});
    mouse().work();
}

void Hand::press(QWidget& widget, const QPoint& position, Qt::MouseButton button, Qt::KeyboardModifiers modifiers) {
    mouse().add({&widget, position, QEvent::MouseMove, Qt::NoButton, modifiers});
    mouse().add({&widget, position, QEvent::MouseButtonPress, button, modifiers});
    mouse().work();
}

void Hand::release(QWidget& widget, const QPoint& position, Qt::MouseButton button, Qt::KeyboardModifiers modifiers) {
    mouse().add({&widget, position, QEvent::MouseMove, Qt::NoButton, modifiers});
    mouse().add({&widget, position, QEvent::MouseButtonRelease, button, modifiers});
    mouse().work();
}

void Hand::click(QWidget& widget, const QPoint& position, Qt::MouseButton button, Qt::KeyboardModifiers modifiers) {
    mouse().add({&widget, position, QEvent::MouseMove, Qt::NoButton, modifiers});
    mouse().add({&widget, position, QEvent::MouseButtonPress, button, modifiers});
    mouse().add({&widget, position + kSlip, QEvent::MouseMove, Qt::NoButton, modifiers, 40});
    mouse().add({&widget, position + kSlip, QEvent::MouseButtonRelease, button, modifiers, 40});
    mouse().work();
}

void Hand::click(QWidget& widget) {
    click(widget, widget.rect().center());
}

void Hand::doubleClick(QWidget& widget, const QPoint& position, Qt::MouseButton button) {
    mouse().add({&widget, position, QEvent::MouseMove});
    mouse().add({&widget, position, QEvent::MouseButtonPress, button});
    // By the clock the second press comes 80 + 100 = 180 ms after the first, whatever the real
    // time between them.
    mouse().add({&widget, position, QEvent::MouseButtonRelease, button, {}, 80});
    clickAgain(widget, position, button);
}

void Hand::clickAgain(QWidget& widget, const QPoint& position, Qt::MouseButton button) {
    mouse().add({&widget, position, QEvent::MouseButtonPress, button, {}, 100});
    mouse().add({&widget, position, QEvent::MouseButtonRelease, button, {}, 80});
    mouse().work();
}

void Hand::drag(QWidget& widget, const QPoint& from, const QPoint& to, Qt::MouseButton button) {
    mouse().add({&widget, from, QEvent::MouseMove});
    mouse().add({&widget, from, QEvent::MouseButtonPress, button});
    // A stop halfway gives the widget two moves with the button held: from (10, 10) to (30, 20) by
    // way of (20, 15).
    mouse().add({&widget, (from + to) / 2, QEvent::MouseMove});
    mouse().add({&widget, to, QEvent::MouseMove});
    mouse().add({&widget, to, QEvent::MouseButtonRelease, button});
    mouse().work();
}

bool Hand::isBusy() {
    return mouse().isBusy();
}
