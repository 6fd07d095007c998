#include "core/filecmds/messages_p.h"
#include "core/services/iq_console.h"
#include "core/services/work_mode.h"

void printList(OdDbDatabase* database, const QString& heading, const QStringList& lines) {
    if (!lines.isEmpty())
        getIqConsole()->putString(heading + '\n' + lines.join('\n'), database);
}

void printNews(OdDbDatabase* database, const QString& text) {
    getIqConsole()->putString(text, database);
    WorkMode::noteNews(text);
}

StatusMessage::StatusMessage(const QString& text) {
    getIqApplication()->showStatusMessage(text, 0);
}

StatusMessage::~StatusMessage() {
    getIqApplication()->showStatusMessage({}, 0);
}
