#pragma once

#include <QDeadlineTimer>
#include <QObject>
#include <QPoint>

#include <deque>
#include <functional>

class QWidget;

/// A user with a list of things to do. Commands and dialogs wait in event loops of their own, so the steps are noted
/// first and then done by a timer, one at each turn of whichever loop is running.
class User : public QObject {
public:
    /// Answers null while the widget isn't there yet.
    using Finder = std::function<QWidget*()>;

    /// Does all steps noted so far; false when one of them has waited in vain.
    [[nodiscard]] bool walk();

    void then(std::function<void()> act);
    void waitsFor(const QString& what, std::function<bool()> condition);
    /// A button or tab of the topmost dialog, else of the main window, by the start of its caption.
    void clicks(const QString& caption);
    void clicks(const QString& what, const Finder& find);
    /// Replaces the text of a field and presses Enter.
    void enters(const QString& text, const Finder& field);

    // These act at once.

    static void turnWheelForward(QWidget& widget, const QPoint& position);
    static void type(QWidget& field, const QString& text);
    static void press(QWidget& widget, Qt::Key key, Qt::KeyboardModifiers modifiers = {}, const QString& text = {});

private:
    struct Step {
        QString what;
        std::function<bool()> isDue;
        std::function<void()> act;
    };

    void timerEvent(QTimerEvent* event) override;
    void giveUp();

    std::deque<Step> m_steps;
    QDeadlineTimer m_patience;
    bool m_hasGivenUp = false;
};

/// The topmost dialog, else the main window.
QWidget& frontWindow();
