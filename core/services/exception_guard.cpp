#include "core/services/exception_guard.h"

#include "core/services/gui_thread.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/kit_texts.h"
#include "core/services/work_mode.h"
#include "kit/base/error.h"

bool currentExceptionIsInputCondition() {
    try {
        throw;
    } catch (const OdError& error) {
        return error.isInputCondition();
    } catch (...) {
        return false;
    }
}

QString currentExceptionText() {
    try {
        throw;
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    } catch (...) {
        return QObject::tr("未知错误");
    }
}

void reportCurrentException() noexcept {
    if (currentExceptionIsInputCondition())
        return;
    const QString message = errorLine(currentExceptionText());
    IqConsole* console = isGuiThread() ? getIqConsole() : nullptr;
    if (!console) {
        qWarning("%s", qUtf8Printable(message));
        return;
    }
    console->putString(message);
    WorkMode::noteFailure(message);
    // The console is closed most of the time.
    constexpr int kStatusMs = 5000;
    getIqApplication()->showStatusMessage(message, kStatusMs);
}
