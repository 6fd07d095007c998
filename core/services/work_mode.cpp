/*
 * Keeps, for the whole program, who is watching and where a script stands, and logs news and
 * failures while nobody watches. WorkMode and Place objects save the value they replace and put it
 * back when they die, so they must die in the reverse order of their creation. The flags for a
 * failure and a dead end stay set once raised.
 */
#include "core/services/work_mode.h"

#include "core/services/gui_thread.h"
#include "core/services/iq_console.h"
#include "core/services/text_helpers.h"

#include <QGuiApplication>

#include <algorithm>
#include <utility>

namespace {

// The order of the modes counts, since the stricter one is kept: Script inside Unattended stays
// Unattended. Watched replaces all but Batch.
WorkMode::Mode current = WorkMode::Watched;
bool anyFailure = false;
bool isUserExpected = false;
bool anyDeadEnd = false;
QString currentPlace;

/// With the drawing that is current there.
QString placeText() {
    if (currentPlace.isEmpty())
        return {};
    // On other threads the console isn't asked, and the place is noted without a drawing.
    const IqConsole* console = isGuiThread() ? getIqConsole() : nullptr;
    const QString drawing = console ? console->filePath(console->currentDatabase()) : QString();
    return currentPlace + (drawing.isEmpty() ? ": " : ' ' + drawing + ": ");
}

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

bool WorkMode::isHidden() {
    return QGuiApplication::platformName() == "offscreen";
}

void WorkMode::expectUser() {
    isUserExpected = !isHidden();
}

void WorkMode::noteNews(const QString& text) {
    if (!isWatched())
        logInfo(placeText() + text);
}

void WorkMode::noteFailure(const QString& text) {
    anyFailure |= !isWatched();
    noteNews(text);
}

WorkMode::Place::Place(const QString& text) : m_outer(currentPlace) {
    if (!text.isEmpty())
        currentPlace = text;
}

WorkMode::Place::~Place() {
    currentPlace = m_outer;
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
