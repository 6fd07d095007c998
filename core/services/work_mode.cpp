#include "core/services/work_mode.h"

#include "core/services/text_helpers.h"

#include <utility>

namespace {

WorkMode::Mode current = WorkMode::Watched;
bool anyFailure = false;

} // namespace

WorkMode::WorkMode(Mode mode) : m_outer(std::exchange(current, isBatch() ? Batch : mode)) {}

WorkMode::~WorkMode() {
    current = m_outer;
}

bool WorkMode::isWatched() {
    return current == Watched;
}

bool WorkMode::isBatch() {
    return current == Batch;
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
