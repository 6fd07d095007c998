/*
 * Keeps the latest answers of each input type, newest first, and carries them between sessions in
 * the settings. load replaces all that is in memory; save writes the lists in the order of the
 * InputType numbers, and that order is what load relies on.
 */
#include "core/console/command_history.h"

#include <QSettings>

namespace {

// In the order of InputType, whose first number is 1. The names are only written; load goes by
// position.
const char* const kTypeNames[] = {"command",  "string", "text", "keyword", "point",
                                  "distance", "angle",  "int",  "real",    "color"};

QString key(const QString& name) {
    return "Ui/console/history/" + name;
}

QString entryKey(int list, int position) {
    return key(QStringLiteral("%1/%2").arg(list).arg(position));
}

} // namespace

CommandHistory& CommandHistory::instance() {
    static CommandHistory history;
    return history;
}

void CommandHistory::add(InputType type, const QString& text) {
    if (text.isEmpty())
        return;
    QStringList& list = m_lists[indexOf(type)];
    // A repeated answer moves to the front: "a" added to b, a gives a, b.
    list.removeAll(text);
    list.prepend(text);
    if (list.size() > m_maximum)
        list.removeLast();
}

void CommandHistory::load(const QSettings& settings) {
    m_lists = {};
    bool readable = false;
    const int maximum = settings.value(key("max")).toInt(&readable);
    m_maximum = readable ? maximum : kDefaultMaximum;

    // Keeps the index inside the array when more lists are stored than there are types.
    const int count = std::min(settings.value(key("count")).toInt(), kTypeCount);
    for (int list = 0; list < count; ++list) {
        for (int position = 0; position < m_maximum; ++position) {
            const QString text = settings.value(entryKey(list, position)).toString();
            if (text.isEmpty())
                break;
            m_lists[list].append(text);
        }
    }
}

void CommandHistory::save(QSettings& settings) const {
    // Empty lists at the end are left out; those in between keep their number.
    int count = kTypeCount;
    while (count > 0 && m_lists[count - 1].isEmpty())
        --count;
    if (count == 0)
        return;

    settings.setValue(key("max"), m_maximum);
    settings.setValue(key("count"), count);
    for (int list = 0; list < count; ++list) {
        settings.setValue(key(QStringLiteral("%1/type").arg(list)), kTypeNames[list]);
        // One more than there are: an empty entry ends the list for the reader.
        for (int position = 0; position <= m_lists[list].size(); ++position)
            settings.setValue(entryKey(list, position), m_lists[list].value(position, ""));
    }
}
