#include "core/console/command_context.h"

#include "core/selection/snap_manager.h"
#include "core/services/iq_app_props.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/kit_texts.h"
#include "kit/db/database.h"

#include <QDialog>
#include <QScopedValueRollback>
#include <QThread>

namespace {

void cancelLevel(CommandState& state, const CommandText& next) {
    if (!state.cancelReason || state.cancelReason->command().isEmpty())
        state.cancelReason = std::make_shared<OdErrorExecuteCommandAfterCancelContext>(next);
    if (state.wait)
        state.wait->interrupt(std::make_exception_ptr(OdEdCancel(state.cancelReason)));
}

} // namespace

CommandContextImpl::CommandContextImpl(OdEdBaseIO* io, OdDbDatabase* database) : ExDbCommandContext(io, database) {}

CommandContextImpl::~CommandContextImpl() = default;

QString CommandContextImpl::translated(const char* english) const {
    return translatedKitText(english);
}

void CommandContextImpl::complain(const QString& text) {
    refuse(*this, text);
}

WfSnapManager* CommandContextImpl::snapManager() {
    const IqAppProps* variables = getIqAppProps();
    if (!database() || (variables && !variables->getBool("Vars/snap", true)))
        return nullptr;
    if (!m_snapManager)
        m_snapManager = odCreate<WfSnapManager>();
    return m_snapManager;
}

CommandState& CommandContextImpl::beginLevel(ExStringIO* input, int nestingDepth, bool echo) {
    CommandState& state = currentState().running ? m_states.emplace_back() : currentState();
    state.running = true;
    state.nestingDepth = nestingDepth;
    state.loopLevel = QThread::currentThread()->loopLevel();
    state.pending = input;
    if (!echo)
        --m_echoDepth;
    return state;
}

void CommandContextImpl::endLevel(bool echo) {
    if (!echo)
        ++m_echoDepth;
    if (m_states.size() > 1)
        return m_states.pop_back();

    CommandState idle;
    idle.tracker = currentState().tracker;
    currentState() = std::move(idle);
}

bool CommandContextImpl::cancelForCommand(const CommandText& next, CancelScope scope) {
    bool any = false;
    for (CommandState& state : m_states) {
        if (!state.running || (!any && scope == EditingCommands && !state.isEditing()))
            continue;
        state.pending->setText({});
        cancelLevel(state, any ? CommandText() : next);
        any = true;
    }
    return any;
}

void CommandContextImpl::cancelForClose() {
    for (CommandState& state : m_states) {
        if (state.running)
            cancelLevel(state, {});
    }
}

bool CommandContextImpl::isClosing() const {
    return std::any_of(m_states.begin(), m_states.end(), [](const CommandState& state) {
        return state.cancelReason && state.cancelReason->command().commandName().startsWith("close");
    });
}

CommandState* CommandContextImpl::waitingState() {
    const auto waiting = std::find_if(m_states.rbegin(), m_states.rend(), [](const auto& state) { return state.wait; });
    return waiting == m_states.rend() ? nullptr : &*waiting;
}

void CommandContextImpl::interruptInput(std::exception_ptr error) {
    if (const CommandState* waiting = waitingState())
        waiting->wait->interrupt(std::move(error));
}

void CommandContextImpl::cancelInput() {
    if (CommandState* waiting = waitingState())
        waiting->isEscMissed = !waiting->wait->interrupt(std::make_exception_ptr(OdEdCancel()));
}

int CommandContextImpl::execDialog(QDialog& dialog) {
    CommandState& state = currentState();
    if (!state.running)
        return dialog.exec();
    state.throwIfCancelled();
    state.throwMissedEsc();
    InputWait wait(InputWait::Dialog);
    const QScopedValueRollback waiting(state.wait, &wait);
    return wait.run(dialog);
}

void CommandContextImpl::beginUndoStep() {
    if (!database() || m_undoDepth++ > 0)
        return;
    m_undoStepIsNested = database()->isUndoBlockStarted();
    database()->blockUndoRecording(true);
}

bool CommandContextImpl::endUndoStep() {
    if (m_undoDepth == 0 || --m_undoDepth > 0)
        return false;
    // A command that failed may have left blocks of its own open.
    while (database()->isUndoBlockStarted()) {
        database()->blockUndoRecording(false);
        if (m_undoStepIsNested)
            break;
    }
    return true;
}
