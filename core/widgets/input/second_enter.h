#pragma once

#include <QPointer>
#include <QWindow>

#include <optional>

class QKeyEvent;

bool isEnter(const QKeyEvent& key);

/// Finds an Enter that comes right after another one which was for another window, with nothing done in between: it
/// would answer what has come up unread.
class SecondEnter {
public:
    bool isIt(QWindow& window, const QKeyEvent& key);
    void forgetFirst() { m_time.reset(); }

private:
    QPointer<QWindow> m_window;
    std::optional<ulong> m_time;
};
