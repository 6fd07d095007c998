/*
 * Carries what the kit reports to the user: traces into a file, geometry errors into the status
 * bar, warnings into the console and the status bar, audit findings into the console. Traces are
 * written on the thread they come from, under a mutex; the rest is shown through the GUI thread.
 * Traces and geometry errors arrive here only after installKitHooks().
 */
#include "core/services/kit_diagnostics.h"

#include "core/services/exception_guard.h"
#include "core/services/gui_thread.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/kit_texts.h"
#include "core/services/work_mode.h"
#include "kit/base/system_services.h"
#include "kit/db/audit.h"
#include "kit/ed/user_io.h"

#include <QCoreApplication>
#include <QDir>

#include <mutex>

namespace {

constexpr int kStatusMs = 400;

/// At once on the GUI thread, else on a later turn of its event loop.
template <class Work> void onGuiThread(Work work) {
    // The application is looked up when the work runs, not when it is queued, as it may be gone by
    // then.
    QMetaObject::invokeMethod(QCoreApplication::instance(), [work] {
        if (getIqApplication())
            guarded(work);
    });
}

void printLine(const QString& line) {
    onGuiThread([line] {
        if (IqConsole* console = getIqConsole())
            console->putString(line);
    });
}

/// The log of a script is read, and its console isn't.
void printFinding(const QString& line) {
    printLine(line);
    WorkMode::noteNews(line.trimmed());
}

void traceToFile(const OdString& text) {
    static QFile file(QDir::home().filePath("ODA/trace/trace.txt"));
    // Tried once, at the first trace: an earlier file is emptied, and without the folder all
    // traces of this run are dropped. Unbuffered, so that the last lines before a crash are in the
    // file.
    static const bool isOpen = file.open(QIODevice::WriteOnly | QIODevice::Text | QIODevice::Unbuffered);
    static std::mutex mutex;
    if (!isOpen)
        return;
    const std::lock_guard lock(mutex);
    file.write(text.toUtf8() + '\n');
}

void reportGeometryError(OdResult code) {
    // A drawing may cause thousands of them on the workers; one message on its way is enough.
    static std::atomic<bool> isOnItsWay = false;
    // exchange() reads and sets in one step, so of several threads just one goes on.
    if (isOnItsWay.exchange(true))
        return;
    QMetaObject::invokeMethod(QCoreApplication::instance(), [code] {
        // Comes before the checks: a message that can't be shown must not hold back the later
        // ones.
        isOnItsWay = false;
        const IqConsole* console = getIqConsole();
        if (console && console->currentDatabase())
            getIqApplication()->showStatusMessage(
                QObject::tr("错误: %1\n").arg(translatedKitText(odResultText(code))).trimmed(), kStatusMs);
    });
}

class ReportingSystemServices : public OdRxSystemServices {
public:
    using OdRxSystemServices::warning;

    void warning(const char*, const OdString& text) override {
        const QString message = QObject::tr("提示: %1\n").arg(text).trimmed();
        printLine(message);
        onGuiThread([message] { getIqApplication()->showStatusMessage(message, kStatusMs); });
    }
};

} // namespace

void installKitHooks() {
    odHooks().trace = traceToFile;
    odHooks().geometryError = reportGeometryError;
}

OdRxSystemServices* reportingSystemServices() {
    static OdStaticRxObject<ReportingSystemServices> services;
    return &services;
}

void warnUser(const QString& text) {
    reportingSystemServices()->warning("", OdString(text));
    WorkMode::noteFailure(text);
}

void refuse(OdEdUserIO& io, const QString& text) {
    io.putString(text);
    WorkMode::noteFailure(text);
}

void printAuditMessage(const OdAuditInfo& info) {
    const OdAuditInfo::MsgInfo& message = info.getLastInfo();
    if (!message.isError) {
        printFinding("  " + translatedKitText(message.name));
        return;
    }
    // The count has to include this finding already, and every finding needs its own call, or the
    // heading is missed.
    if (info.numErrors() == 1)
        printFinding("  " + QCoreApplication::translate("Kit", "Name\t\t\tValue\t\tValidation\tDefault value"));
    QStringList columns{message.name, message.value, message.validation, message.defaultValue};
    std::transform(columns.begin(), columns.end(), columns.begin(), translatedKitText);
    printFinding("  " + columns.join('\t'));
}
