#include "core/filecmds/messages_p.h"
#include "core/services/iq_console.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/work_mode.h"
#include "kit/base/system_services.h"

void warnUser(const QString& text) {
    reportingSystemServices()->warning("", OdString(text));
    WorkMode::noteFailure(text);
}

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
