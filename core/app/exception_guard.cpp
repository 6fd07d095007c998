#include "core/app/exception_guard.h"

#include "core/app/gui_thread.h"
#include "core/console/iq_console.h"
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
    const QString message = "Error: " + currentExceptionText();
    IqConsole* console = isGuiThread() ? getIqConsole() : nullptr;
    if (console)
        console->putString(message);
    else
        qWarning("%s", qUtf8Printable(message));
}
