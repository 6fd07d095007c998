#include "core/console/postponed_queue.h"

#include "core/console/console.h"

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
    if (m_running && m_running->command == entry.command && sameDrawing(m_running->database, entry.database))
        return;
    if (isQuit(entry) || entry.command.commandName() == u"close")
        m_entries.clear();
    m_entries.push_back(entry);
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
    while (!m_entries.empty()) {
        if (m_console.isBusy())
            return m_retry.start();
        if (m_running)
            return makeWayForUrgentCommands();
        if (isQuit(m_entries.front()) && m_console.abortAllCommands())
            return m_retry.start();

        m_running = m_entries.front();
        m_entries.pop_front();
        if (OdDbDatabase* database = databaseOf(*m_running); !database || m_console.activateDatabase(database))
            m_console.execute(CommandText(m_running->command), database);
        if (!self)
            return;
        m_running.reset();
    }
}

/// The queue stands still while its command waits, but that must not keep the user from closing or quitting.
void PostponedQueue::makeWayForUrgentCommands() {
    for (const PostponedCommand& entry : m_entries) {
        if (isQuit(entry))
            m_console.abortAllCommands();
        else if (entry.command.cancelsFirst())
            m_console.abortCommand(databaseOf(entry));
    }
}
