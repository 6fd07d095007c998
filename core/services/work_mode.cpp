#include "core/services/work_mode.h"

#include "core/services/text_helpers.h"

#include <algorithm>
#include <utility>

namespace {

WorkMode::Mode current = WorkMode::Watched;
bool anyFailure = false;
bool isUserExpected = false;
bool anyDeadEnd = false;

} // namespace

/// Who answers a command watches what comes of it; but one script within another changes nothing.
WorkMode::WorkMode(Mode mode)
    : m_outer(std::exchange(current, mode == Watched && !isBatch() ? Watched : std::max(current, mode))) {}

WorkMode::~WorkMode() {
    current = m_outer;
}

bool WorkMode::isWatched() {
    return current == Watched;
}

bool WorkMode::isUnattended() {
    return current == Unattended && !isUserExpected;
}

bool WorkMode::isBatch() {
    return current == Batch;
}

void WorkMode::expectUser() {
    isUserExpected = true;
}

void WorkMode::noteFailure(const QString& text) {
    if (isWatched())
        return;
    anyFailure = true;
    logInfo(text);
}

bool WorkMode::hasFailed() {
    return anyFailure;
}

void WorkMode::noteDeadEnd() {
    anyDeadEnd |= !isWatched();
}

bool WorkMode::isAtDeadEnd() {
    return anyDeadEnd;
}
