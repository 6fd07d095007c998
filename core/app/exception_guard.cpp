#include "core/app/exception_guard.h"

#include "kit/base/error.h"

#include <QObject>

namespace {

bool isInputCondition() {
    try {
        throw;
    } catch (const OdError& error) {
        return error.isInputCondition();
    } catch (...) {
        return false;
    }
}

} // namespace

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
    if (isInputCondition())
        return;
    qWarning("Error: %s", qUtf8Printable(currentExceptionText()));
}
