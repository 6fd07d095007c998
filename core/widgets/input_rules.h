#pragma once

#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QTimer>
#include <QWindow>

#include <optional>

class QKeyEvent;
class QMouseEvent;

/// What holds for mouse and keyboard in the whole program, so that no widget has to see to it by itself:
/// - Keys belong to the drawing. Who chooses something beside it goes on there, and so does who leaves a field by
///   Enter, Esc or a click elsewhere. Text fields and open cells keep the keyboard; tables do while no tool is at work.
///   What takes no text passes letters on.
/// - Del is for what has the keyboard, and deletes measurements only in the drawing.
/// - Esc takes back what was typed into a field, and closes an open list or cell alone.
/// - The wheel changes a number only where somebody works on it, and nothing else. It gives nobody the keyboard, and
///   neither does a click into a scroll area.
/// - A double click into a number takes all of it.
/// - A click beside what a field offers to who types closes that, and means what lies there.
/// - Enter presses the button of a dialog that has the focus. In modal ones only Tab gives it to buttons and lists: a
///   click leaves the keyboard in the field that is being filled in.
/// - When a dialog closes, the next keys are for the window that it belongs to. A modal one closes with that window,
///   and isn't deleted before whoever runs it has done with it.
/// - The second of two quick Enters is for the window that took the first, not for what has come up unread.
/// - The second press of a double click is for the widget that took the first, not for what has come in its place. A
///   key in between makes it a first one.
/// In a host's own window they hold for our panels and dialogs only.
class WfInputRules : public QObject {
public:
    explicit WfInputRules(QObject* parent);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool filterWindow(QWindow& window, const QEvent& event);
    bool filterWidget(QWidget& widget, QEvent& event);
    bool filterMouse(QWindow& window, const QMouseEvent& event);
    bool filterWord(QWidget& widget, QMouseEvent& event);
    bool filterShortcut(QWidget& widget, QKeyEvent& event);
    bool filterEscape(QWidget& widget, QKeyEvent& event);
    bool filterKey(QWidget& widget, QKeyEvent& event);
    /// Pressed right after another one that was for another window, with nothing done in between.
    bool isSecondEnter(QWindow& window, const QKeyEvent& key);
    void returnFromDialog(const QWidget& dialog);
    void returnOnceMore();
    void noteClosedList(const QWidget& popup);

    /// Settles who has the keys once the widgets have done with an event: Qt closes cells and lists late. `left`, or
    /// what has the focus in it, is done with, though one may type into it.
    void afterwards(const QWidget* left = nullptr);
    void settle();

    QTimer m_afterwards;
    QPointer<const QWidget> m_left;
    bool m_isKeyOnItsWay = false;  ///< The widgets have yet to see the key for which it is.
    QPointer<QWidget> m_halfTyped; ///< Its list was closed by Esc, and the text goes on.
    QPointer<QWidget> m_word;      ///< The field in which a double click has taken a word, until it ends.
    QPoint m_wordAt;
    QPointer<QWidget> m_returnedTo; ///< When a dialog closed, until the next key.
    QPointer<QWidget> m_pressed;
    bool m_hasTypedSincePress = false;
    bool m_dropsRelease = false;
    QPointer<QWindow> m_entered;
    std::optional<ulong> m_enterTime;
};

/// Gives the keyboard to the drawing, unless somebody types beside it or works in a table while no tool is at work.
void goOnInDrawing();

/// For a button that removes the row it stands for: the next row takes its place, and the second press of a double
/// click would remove that, too.
void ignoreSecondPress(QWidget& button);
