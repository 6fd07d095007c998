#pragma once

#include "core/console/command_text.h"

#include <QTimer>

#include <deque>
#include <optional>

class OdDbDatabase;
class OdqConsole;

struct PostponedCommand {
    CommandText command;
    OdDbDatabase* database; ///< null and IqConsole::anyDatabase() run in the drawing that is current by then
};

/// Commands that wait for a later turn of the event loop. They run one after the other, and never in the middle of
/// another command's work: only while none runs, or while it waits for the user.
class PostponedQueue : public QObject {
public:
    explicit PostponedQueue(OdqConsole& console);

    void post(const PostponedCommand& entry, int delayMs);
    QString find(const QString& prefix, OdDbDatabase* database) const;
    /// For a drawing that closes: another one may get its address.
    void forget(OdDbDatabase* database);

private:
    void executePostponedCommands();
    void makeWayForUrgentCommands();

    OdqConsole& m_console;
    std::deque<PostponedCommand> m_entries;
    std::optional<PostponedCommand> m_running;
    QTimer m_retry;
};
