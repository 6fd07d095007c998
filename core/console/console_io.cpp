#include "core/console/console_io.h"

#include "core/console/console_tab.h"
#include "core/services/work_mode.h"

using namespace OdEd;

namespace {

/// Whether an answer is there. The "quit" at the end of a script is none where nobody is there to close the program,
/// nor is what may follow it for a question about unsaved changes.
bool hasAnswer(const ExStringIO& pending) {
    static const QStringList kEnds{"quit", "quit y", "quit yes", "quit n", "quit no"};
    return !pending.isEmpty() && !(WorkMode::isUnattended() && pending.isOnly(kEnds));
}

} // namespace

ConsoleIoImpl::ConsoleIoImpl(OdqConsoleTab* tab) : m_tab(tab) {}

OdqConsoleTab& ConsoleIoImpl::tab() const {
    if (!m_tab)
        throw OdError(eNoDatabase);
    return *m_tab;
}

CommandState& ConsoleIoImpl::beginRequest() {
    CommandState& state = tab().commandState();
    state.throwIfCancelled();
    state.pointSource = PointSource::Typed;
    m_lastWasFinished = false;
    return state;
}

/// In a script "^C" is what Esc is to the user.
QString ConsoleIoImpl::takePendingWord(CommandState& state, Options options) {
    if (skipCancelMarks(*state.pending))
        throw OdEdCancel();
    const QString word = state.pending->nextWord(options);
    m_lastWasFinished = state.pending->lastAnswerWasFinished();
    return !m_lastWasFinished && word == u"\"\"" ? QString() : word;
}

QString ConsoleIoImpl::getString(const QString& prompt, Options options, OdEdStringTracker* tracker) {
    CommandState& state = beginRequest();
    // What a command may take stands on its line. The next one is a command.
    const bool isOnItsLine = options != kGstNeverWait || !state.pending->isAtLineStart();
    if (isOnItsLine && hasAnswer(*state.pending))
        return takePendingWord(state, options);
    if (options == kGstNeverWait)
        return {};
    const InputWait::Answer answer = tab().waitForInput(InputWait::Text, prompt, options, tracker);
    m_lastWasFinished = answer.finished;
    return answer.text;
}

OdGePoint3d ConsoleIoImpl::getPoint(const QString& prompt, Options options, OdEdPointTracker*) {
    CommandState& state = beginRequest();
    while (hasAnswer(*state.pending)) {
        // A backslash stands for one point that the user gives by hand.
        if (state.pending->skip("\\")) {
            WorkMode::expectUser();
            break;
        }
        const QString word = takePendingWord(state, 0);
        if (!word.isEmpty())
            throw OdEdOtherInput(word);
        if (options & kInpThrowEmpty)
            throw OdEdEmptyInput();
    }
    const InputWait::Answer answer = tab().waitForInput(InputWait::Point, prompt, options, nullptr);
    if (!answer.point)
        throw OdEdOtherInput(answer.text);
    return *answer.point;
}

void ConsoleIoImpl::putString(const QString& text) {
    if (m_tab)
        m_tab->putString(text);
}

uint32_t ConsoleIoImpl::getKeyState() const {
    return m_tab ? m_tab->keyState() : 0;
}
