#pragma once

#include "core/console/command_text.h"

#include <QTimer>

#include <deque>
#include <vector>

class OdDbDatabase;
class OdqConsole;

struct PostponedCommand {
    CommandText command;
    OdDbDatabase* database; ///< null and IqConsole::anyDatabase() run in the drawing that is current by then
    size_t depth = 0;       ///< how many commands of the queue were running when it was posted
};

/// Commands that wait for a later turn of the event loop. They run one after the other, and never in the middle of
/// another command's work: only while none runs, or while it waits for the user. What was posted together stays in
/// order, but a command that waits for a point or a text holds up nothing that comes after it has begun.
class PostponedQueue : public QObject {
public:
    explicit PostponedQueue(OdqConsole& console);

    void post(const PostponedCommand& entry, int delayMs);
    QString find(const QString& prefix, OdDbDatabase* database) const;
    /// For a drawing that closes: another one may get its address.
    void forget(OdDbDatabase* database);

private:
    void executePostponedCommands();
    std::deque<PostponedCommand>::iterator nextCommand();
    void run(const PostponedCommand& entry);
    void makeWayForUrgentCommands();

    OdqConsole& m_console;
    std::deque<PostponedCommand> m_entries;
    std::vector<PostponedCommand> m_running; ///< innermost last
    QTimer m_retry;
};
