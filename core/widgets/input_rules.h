#pragma once

#include <QObject>
#include <QPointer>
#include <QWindow>

class QKeyEvent;
class QMouseEvent;

/// What holds for mouse and keyboard in the whole program, so that no widget has to see to it by itself:
/// - Keys belong to the drawing. Who chooses something beside it by mouse goes on there, and so does who presses Esc.
///   Text fields and open cells keep the keyboard; tables do while no command runs.
/// - Esc takes back what was typed into a field, and closes an open list alone.
/// - The wheel changes no list that is closed, and gives nobody the keyboard. Neither does a click into a scroll area.
/// - Enter presses the button of a dialog that has the focus. In modal ones only Tab gives it to buttons and lists: a
///   click leaves the keyboard in the field that is being filled in.
/// - The second of two quick Enters is for the window that took the first, not for what has come up unread.
/// - The second press of a double click is for the widget that took the first, not for what has come in its place.
class WfInputRules : public QObject {
public:
    explicit WfInputRules(QObject* parent);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool filterMouse(QWindow& window, const QMouseEvent& event);
    bool filterEscape(QObject* watched, QKeyEvent& event);
    /// Pressed right after another one that was for another window.
    bool isSecondEnter(QWindow& window, const QKeyEvent& key);

    QPointer<QWidget> m_pressed;
    bool m_dropsRelease = false;
    QPointer<QWindow> m_entered;
    ulong m_enterTime = 0;
};

/// Gives the keyboard to the drawing, unless somebody types beside it or works in a table while no command runs.
void goOnInDrawing();

/// For a button that removes the row it stands for: the next row takes its place, and the second press of a double
/// click would remove that, too.
void ignoreSecondPress(QWidget& button);
