#pragma once

#include "kit/ed/input_options.h"
#include "kit/ge/point.h"

#include <QString>

#include <exception>
#include <functional>
#include <optional>

class QDialog;

/// One wait of a command for its user, and the only place where a command runs an event loop of its own.
///
/// Whoever ends the wait only stores an answer or an error and wakes it. The error is thrown by the waiting function
/// after its loop has returned, so it never passes through Qt's event dispatch. The first reason counts. Waits nest on
/// the call stack, across all drawings; since an outer one can't return before the inner ones, ending it cancels them.
class InputWait {
public:
    enum Kind { Text, Point, Dialog };
    struct Answer {
        std::optional<OdGePoint3d> point;
        QString text;
        bool finished = false; ///< the text is one word in which no character has a meaning
    };

    explicit InputWait(Kind kind, OdEd::Options options = 0) : m_kind(kind), m_options(options) {}
    Q_DISABLE_COPY(InputWait)

    Kind kind() const { return m_kind; }
    OdEd::Options options() const { return m_options; }
    bool hasEnded() const { return m_answer || m_error; }
    /// Whether the innermost wait has ended and its command is yet to go on.
    static bool isEnding();
    /// Whether nothing goes on but a wait in the view or the command line. A dialog would stand over what is started.
    static bool isForInput();

    /// Sleeps until the wait is ended. The end of the program is an OdEdCancel.
    Answer run();
    /// Waits in a modal dialog instead; an interrupt rejects it.
    int run(QDialog& dialog);

    void deliver(Answer answer);
    /// False when an answer has come before, though nobody has taken it yet.
    bool interrupt(std::exception_ptr error);

private:
    int sleep(const std::function<int()>& loop, std::function<void()> wake);
    void end();

    Kind m_kind;
    OdEd::Options m_options;
    std::optional<Answer> m_answer;
    std::exception_ptr m_error;
    std::function<void()> m_wake; ///< set while it sleeps
    InputWait* m_outer = nullptr;
    int m_loopLevel = 0; ///< that of its own event loop
};
