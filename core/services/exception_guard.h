#pragma once

#include <QString>

/// What the exception that is being handled says, for the user. Only inside a catch block.
QString currentExceptionText();

/// Whether the exception that is being handled is a cancel or the like, rather than a failure. Only inside a catch
/// block.
bool currentExceptionIsInputCondition();

/// Prints the exception that is being handled in the console; a cancel and the like stay silent. Only inside a catch
/// block.
void reportCurrentException() noexcept;

/// Runs `work` and reports whatever it throws; false when it threw. Every slot, event handler and timer that can reach
/// the kit or a command wraps its body in this, since no exception may pass through Qt's event dispatch.
template <class Work> bool guarded(Work&& work) noexcept {
    try {
        work();
        return true;
    } catch (...) {
        reportCurrentException();
        return false;
    }
}
