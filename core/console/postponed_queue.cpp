#include "core/console/postponed_queue.h"

#include "core/console/console.h"
#include "core/console/input_wait.h"

#include <algorithm>

namespace {

bool sameDrawing(const OdDbDatabase* a, const OdDbDatabase* b) {
    return a == b || a == IqConsole::anyDatabase() || b == IqConsole::anyDatabase();
}

bool isQuit(const PostponedCommand& entry) {
    return entry.command.commandName() == u"quit";
}

OdDbDatabase* databaseOf(const PostponedCommand& entry) {
    return entry.database == IqConsole::anyDatabase() ? nullptr : entry.database;
}

} // namespace

PostponedQueue::PostponedQueue(OdqConsole& console) : m_console(console) {
    m_retry.setSingleShot(true);
    m_retry.setInterval(OdqConsole::kRetryMs);
    connect(&m_retry, &QTimer::timeout, this, &PostponedQueue::executePostponedCommands, Qt::QueuedConnection);
}

void PostponedQueue::post(const PostponedCommand& entry, int delayMs) {
    const auto isSame = [&entry](const PostponedCommand& running) {
        return running.command == entry.command && sameDrawing(running.database, entry.database);
    };
    if (std::any_of(m_running.begin(), m_running.end(), isSame))
        return;
    if (isQuit(entry) || entry.command.commandName() == u"close")
        m_entries.clear();
    m_entries.push_back(entry);
    m_entries.back().depth = m_running.size();
    QTimer::singleShot(std::max(delayMs, 0), this, &PostponedQueue::executePostponedCommands);
}

QString PostponedQueue::find(const QString& prefix, OdDbDatabase* database) const {
    for (const PostponedCommand& entry : m_entries) {
        if (const QString text = entry.command.text(); sameDrawing(entry.database, database) && text.startsWith(prefix))
            return text;
    }
    return {};
}

void PostponedQueue::forget(OdDbDatabase* database) {
    const auto isGone = [database](const PostponedCommand& entry) {
        return entry.database == database && !isQuit(entry);
    };
    m_entries.erase(std::remove_if(m_entries.begin(), m_entries.end(), isGone), m_entries.end());
    for (PostponedCommand& entry : m_entries) {
        if (entry.database == database)
            entry.database = nullptr;
    }
}

void PostponedQueue::executePostponedCommands() {
    const QPointer<PostponedQueue> self = this;
    while (self && !m_entries.empty()) {
        if (m_console.isBusy())
            return m_retry.start();
        const auto next = nextCommand();
        const bool isUnderDialog = !m_running.empty() && !InputWait::isForInput();
        if (isUnderDialog && next != m_entries.end())
            m_retry.start();
        if (isUnderDialog || next == m_entries.end())
            return makeWayForUrgentCommands();
        if (isQuit(*next) && m_console.abortAllCommands())
            return m_retry.start();
        const PostponedCommand entry = *next;
        m_entries.erase(next);
        run(entry);
    }
}

/// The first that doesn't have to wait for the end of the running one.
std::deque<PostponedCommand>::iterator PostponedQueue::nextCommand() {
    return std::find_if(m_entries.begin(), m_entries.end(),
                        [this](const PostponedCommand& entry) { return entry.depth >= m_running.size(); });
}

void PostponedQueue::run(const PostponedCommand& entry) {
    const QPointer<PostponedQueue> self = this;
    m_running.push_back(entry);
    if (OdDbDatabase* database = databaseOf(entry); !database || m_console.activateDatabase(database))
        m_console.execute(entry.command, database);
    if (self)
        m_running.pop_back();
}

/// What is held up must not keep the user from closing or quitting.
void PostponedQueue::makeWayForUrgentCommands() {
    for (const PostponedCommand& entry : m_entries) {
        if (isQuit(entry))
            m_console.abortAllCommands();
        else if (entry.command.cancelsFirst())
            m_console.abortCommand(databaseOf(entry));
    }
}
