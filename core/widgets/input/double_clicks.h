#pragma once

#include <QPoint>
#include <QPointer>
#include <QWidget>

class QMouseEvent;

/// For a button that removes the row it stands for: the next row takes its place, and the second press of a double
/// click would remove that, too.
void ignoreSecondPress(QWidget& button);

/// Sees to it that the second press of a double click means what the first did. `target` is what lies under the mouse.
class DoubleClicks {
public:
    void typeKey() { m_hasTyped = true; }
    void press(QWidget& target, const QMouseEvent& event);
    bool filterSecondPress(QWidget& target, QWindow& window, const QMouseEvent& event);
    bool filterRelease();
    /// What the press was for, to which the release belongs, too.
    const QWidget* pressed() const { return m_pressed; }

    /// A double click into a number takes all of it, and keeps it when the hand slips before it lets go.
    bool filterWord(QWidget& widget, QMouseEvent& event);

private:
    QPointer<QWidget> m_pressed;
    bool m_hasTyped = false; ///< Since then.
    bool m_dropsRelease = false;
    QPointer<QWidget> m_word; ///< The field in which a double click has taken a word, until it ends.
    QPoint m_wordAt;
};
