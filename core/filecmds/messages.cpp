#include "core/filecmds/messages_p.h"
#include "core/services/iq_console.h"

void printList(OdDbDatabase* database, const QString& heading, const QStringList& lines) {
    if (!lines.isEmpty())
        getIqConsole()->putString(heading + '\n' + lines.join('\n'), database);
}

StatusMessage::StatusMessage(const QString& text) {
    getIqApplication()->showStatusMessage(text, 0);
}

StatusMessage::~StatusMessage() {
    getIqApplication()->showStatusMessage({}, 0);
}
