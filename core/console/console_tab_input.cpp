/*
 * Lets a running command sleep until the user answers, and turns clicks, typed text and prompt
 * links into that answer. waitForInput() keeps an InputWait on its own stack and hangs it into the
 * current CommandState, where deliverPoint(), executeCommandByInput() and keywordByParam() hand it
 * an answer; rightClick(), offerKey() and cancelRunning() interrupt it through the context
 * instead. acceptAnswer() then splits, records and echoes what came. m_typesFromDrawing ties the
 * typing together: typeAnswer() sets it, and leaveCommandLine() clears it and gives the focus back
 * to the drawing.
 */
#include "core/console/console_tab.h"

#include "core/console/command_line_edit.h"
#include "core/console/console.h"
#include "core/console/prompt.h"
#include "core/selection/view_cursor.h"
#include "core/services/command.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_main_window.h"
#include "core/services/iq_view_system.h"
#include "core/services/work_mode.h"
#include "core/widgets/input/drawing_keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPointer>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTimer>

namespace {

/// With enough digits for the coordinates of a site plan to be the same point when they are typed again.
QString pointText(const OdGePoint3d& point) {
    // Qt's default of six digits would turn 4512345.678 into 4.51235e+06.
    const auto number = [](double value) { return QString::number(value, 'g', 15); };
    const QString inPlane = number(point.x) + u',' + number(point.y);
    // A height of exactly zero is left out: (1.5, 2, 0) becomes "1.5,2", and (1.5, 2, 3) becomes
    // "1.5,2,3".
    return point.z == 0 ? inPlane : inPlane + u',' + number(point.z);
}

/// Whether text that is typed at a prompt is no answer but a command: "^C..." or "'zoom".
bool isCommandAtPrompt(const QString& typed) {
    const CommandText command = CommandText::fromText(typed, true);
    // Without the cancel marks the name must also be registered; otherwise the text stays an
    // answer.
    return command.cancelsFirst() || (!command.echo() && odedRegCmds()->lookupCmd(command.commandName()));
}

} // namespace

InputWait::Answer OdqConsoleTab::waitForInput(InputWait::Kind kind, const QString& prompt, OdEd::Options options,
                                              OdEdStringTracker* tracker) {
    CommandState& state = commandState();
    // Only a running command keeps this tab alive, and has a level to itself.
    if (!state.running)
        throw OdError(eNotApplicable);
    // Only the last line goes to the prompt: of "A\nB\nC", "A\nB" is put out and "C" is asked.
    // Without a break lastBreak is -1, and the whole text is the prompt.
    const int lastBreak = prompt.lastIndexOf(u'\n');
    if (lastBreak > 0)
        putString(prompt.left(lastBreak));
    const QString line = promptLine(prompt.mid(lastBreak + 1));
    // Nobody is there to end a wait in these modes, so the scripts are given up and the exception
    // unwinds the command.
    if (WorkMode::isBatch() || WorkMode::isUnattended()) {
        giveUpScripts(tr("无人回答：%1").arg(line));
        throw OdEdCancel();
    }

    // Waits can nest, when a command runs at the prompt of another. The guard captures the outer
    // prompt before it is replaced, and brings it back on every way out, exceptions included.
    const auto restore = qScopeGuard([this, outerPrompt = m_prompt->text(), outerType = m_commandLine->inputType()] {
        showPrompt(outerPrompt);
        m_commandLine->setInputType(outerType);
        leaveCommandLine();
    });
    showPrompt(promptHtml(line, state.keywords));
    m_commandLine->setInputType(state.inputType.value_or(InputType::String));
    leaveCommandLine();

    // Only who types goes on in the command line, not who has taken the tool from the ribbon.
    if (getOdqConsole()->isTyping() && !state.isTyped)
        focusDrawing();
    else
        goOnInDrawing();
    // Also in a script: whoever shall answer sees what else happens meanwhile.
    const WorkMode mode(WorkMode::Watched);
    InputWait wait(kind, options);
    // Destroyed before `wait`, so the state never keeps a pointer to an InputWait that is gone.
    const QScopedValueRollback waiting(state.wait, &wait);
    // Its end cuts the connections and the blink timer of showTyping(), which hold a reference to
    // the tracker.
    QObject duration;
    if (tracker)
        showTyping(*tracker, duration);
    try {
        // Stands inside the try, so that a cancel thrown here empties the pending input too.
        state.throwMissedEsc();
        return acceptAnswer(wait.run(), line, options);
    } catch (const OdEdCancel&) {
        // A script that paused for this answer ends with it.
        state.pending->setText({});
        throw;
    }
}

// Must run while the wait still hangs in the state, because its kind decides how the text is
// split.
InputWait::Answer OdqConsoleTab::acceptAnswer(InputWait::Answer answer, const QString& prompt, OdEd::Options options) {
    CommandState& state = commandState();
    state.throwIfCancelled();
    const bool takesWholeLine =
        state.wait->kind() == InputWait::Text && (m_commandLine->takesBlanks() || (options & OdEd::kGstAllowSpaces));
    if (answer.point) {
        answer.text = pointText(*answer.point);
    } else if (!answer.finished && !takesWholeLine) {
        // "10 20 30" answers with "10". The rest goes in front of what is already pending, so that
        // the next requests get it first.
        const ExStringIOPtr typed = ExStringIO::create(answer.text);
        answer.text = typed->nextWord();
        state.pending->prepend(typed->text());
    }
    m_commandLine->addToHistory(answer.text);
    echo(prompt, answer.text);
    // Two quotes stand for an empty answer. They are replaced only after the echo, so that the
    // output shows what was typed.
    if (!answer.finished && answer.text == u"\"\"")
        answer.text.clear();
    return answer;
}

void OdqConsoleTab::showTyping(OdEdStringTracker& tracker, QObject& untilDeathOf) {
    // Both users of this are called by Qt signals, through which no exception may pass.
    const auto change = [db = database()](auto work) {
        guarded([&] {
            work();
            updateViewsOf(db);
        });
    };
    connect(m_commandLine, &QLineEdit::textChanged, &untilDeathOf,
            [&tracker, change](const QString& text) { change([&] { tracker.setValue(text); }); });

    tracker.setCursor(true);
    auto* blink = new QTimer(&untilDeathOf);
    connect(blink, &QTimer::timeout, &untilDeathOf,
            [&tracker, change, visible = true]() mutable { change([&] { tracker.setCursor(visible = !visible); }); });
    // Qt reports zero or less when the cursor doesn't blink; a timer with interval 0 would fire at
    // every turn of the event loop.
    blink->start(QApplication::cursorFlashTime() > 0 ? QApplication::cursorFlashTime() : 1000);
}

bool OdqConsoleTab::isWaitingForInput() const {
    return commandState().awaits(InputWait::Text) || commandState().awaits(InputWait::Point);
}

bool OdqConsoleTab::deliverPoint(const OdGePoint3d& point, PointSource source) {
    CommandState& state = commandState();
    if (!state.awaits(InputWait::Point))
        return false;
    // Noted before the answer is delivered, since frameFrom() judges by it when the command goes
    // on.
    state.pointSource = source;
    state.wait->deliver({point});
    return true;
}

void OdqConsoleTab::rightClick() {
    if (isWaitingForInput() && (commandState().wait->options() & OdEd::kInpThrowEmpty))
        m_context->interruptInput(std::make_exception_ptr(OdError(eRightClick)));
}

bool OdqConsoleTab::offerKey(QKeyEvent* event) {
    // The smart pointer keeps the command object alive while its key handler runs.
    const OdSmartPtr<WfEdCommand> command = odCast<WfEdCommand>(commandState().command.get());
    OdResult code = eOk;
    bool used = false;
    if (command) {
        guarded([&] {
            used =
                event->type() == QEvent::KeyPress ? command->keyPress(event, code) : command->keyRelease(event, code);
        });
    }
    // A code other than eOk counts only together with a used key, and reaches the waiting command
    // as an OdError.
    if (used && code != eOk)
        m_context->interruptInput(std::make_exception_ptr(OdError(code)));
    return used;
}

/// An answer that is typed after a click or a pan in the drawing. Letters are left to the keys of tools, unless they
/// may be one.
bool OdqConsoleTab::typeAnswer(const QKeyEvent& event) {
    const QChar first = event.text().isEmpty() ? QChar() : event.text().front();
    // A digit or "-" may answer any request, but "L" only one for text or one with keywords. Enter
    // counts as a space here, and keys without text, such as the arrows, are refused.
    const bool mayAnswer = first.isLetter() || first.isSpace()
                               ? commandState().awaits(InputWait::Text) || !commandState().keywords.isEmpty()
                               : first.isPrint();
    if (!isWaitingForInput() || !mayAnswer || !getIqConsole()->isConsoleOpen())
        return false;
    m_commandLine->setFocus();
    // Set before the key is sent on, because whatever handles the line reads it.
    m_typesFromDrawing = true;
    QKeyEvent typed(event);
    return QCoreApplication::sendEvent(m_commandLine, &typed);
}

void OdqConsoleTab::leaveCommandLine(bool forGood) {
    m_commandLine->clear(forGood);
    if (std::exchange(m_typesFromDrawing, false))
        focusDrawing();
}

bool OdqConsoleTab::isFigureBegun() const {
    const auto* tracker = odCast<OdEdPointDefTracker>(commandState().tracker.get());
    return tracker && tracker->basePoint();
}

std::optional<OdGePoint3d> OdqConsoleTab::frameFrom(const OdGePoint3d& point,
                                                    const std::function<OdGePoint3d(OdEd::Options)>& ask) const {
    // A dialog that a press has opened takes its release away.
    if (!m_isPressed || commandState().pointSource == PointSource::Typed)
        return {};
    // The request is made for a mere click too. It overwrites pointSource, which is therefore read
    // again below: only a dragged end that makes a frame counts.
    const OdGePoint3d end = ask(OdEd::kGptRectFrame | OdEd::kGptOnRelease | OdEd::kGptNoOSnap);
    const IqView* view = viewOf(database());
    const bool isDrawn = view && commandState().pointSource == PointSource::Dragged && isFrame(*view, point, end);
    return isDrawn ? std::optional(end) : std::nullopt;
}

void OdqConsoleTab::whenIdle(const std::function<void()>& work) {
    // The frame goes even when a command runs and `work` is skipped.
    m_frame.reset();
    if (!isCommandRunning())
        guarded(work);
}

bool OdqConsoleTab::cancelRunning() {
    // One call takes away either the frame or the wait, never both.
    if (m_frame) {
        m_frame.reset();
        return true;
    }
    m_context->cancelInput();
    return isCommandRunning();
}

uint32_t OdqConsoleTab::keyState() const {
    const Qt::MouseButtons buttons = QApplication::mouseButtons();
    const Qt::KeyboardModifiers modifiers = QApplication::keyboardModifiers();
    return (buttons & Qt::LeftButton ? OdEd::kLeftButtonIsDown : 0) |
           (buttons & Qt::RightButton ? OdEd::kRightButtonIsDown : 0) |
           (modifiers & Qt::ShiftModifier ? OdEd::kShiftIsDown : 0) |
           (modifiers & Qt::ControlModifier ? OdEd::kControlIsDown : 0);
}

// Each press of Esc does one step, so typed text has to go before a wait can be cancelled, and the
// selection comes last.
void OdqConsoleTab::cancelCommand() {
    if (!m_commandLine->text().isEmpty())
        leaveCommandLine(false);
    else if (!cancelRunning())
        guarded([this] { deselectAll(); });
}

void OdqConsoleTab::executeCommandByInput() {
    const QString typed = m_commandLine->text();
    const bool isAnswer = isWaitingForInput() && !isCommandAtPrompt(typed);
    if (isAnswer) {
        // Once typed in the command line itself, the command stays marked so, and waitForInput()
        // then leaves the focus there.
        commandState().isTyped |= !m_typesFromDrawing;
        return commandState().wait->deliver({std::nullopt, typed});
    }

    // Read first, because leaveCommandLine() resets it.
    const bool isFromDrawing = m_typesFromDrawing;
    leaveCommandLine();
    // The command may close this tab, and then there is nothing left to print to.
    const QPointer<OdqConsoleTab> self = this;
    const OdVariant result =
        executeCommand(isFromDrawing ? CommandText::fromText(typed, true) : CommandText::fromTyping(typed));
    if (self)
        printResult(result);
}

void OdqConsoleTab::keywordByParam(const QString& qsParam) {
    QString answer = qsParam.trimmed();
    // Some prompts show their default in quotes, which are no part of it.
    if (answer.size() > 1 && answer.startsWith(u'"') && answer.endsWith(u'"'))
        answer = answer.mid(1, answer.size() - 2);
    // The `true` marks the answer as finished, so acceptAnswer() doesn't split it at blanks. A
    // click on a link is dropped when nothing waits.
    if (isWaitingForInput())
        commandState().wait->deliver({std::nullopt, answer, true});
}
