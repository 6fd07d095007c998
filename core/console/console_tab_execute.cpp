#include "core/console/console_tab.h"

#include "core/console/console.h"
#include "core/console/prompt.h"
#include "core/console/script.h"
#include "core/console/variables.h"
#include "core/host/host_services.h"
#include "core/services/command.h"
#include "core/services/iq_rev_system.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "core/services/work_mode.h"

#include <QFile>
#include <QFileInfo>

namespace {

/// A script's name may lack its suffix, and any file may be one. Empty when there is none.
QString findScript(const QString& name, const OdDbDatabase* database) {
    const QString withSuffix = name.endsWith(".scr", Qt::CaseInsensitive) ? name : name + ".scr";
    for (const QString& path : {withSuffix, name}) {
        if (const QFileInfo file(path); file.exists() && !file.isDir())
            return path;
    }
    return getHostServices()->findFile(withSuffix, database);
}

OdqConsoleTab* currentTab() {
    const OdqConsole* console = getOdqConsole();
    return console ? console->currentTab() : nullptr;
}

bool isEditingCommand(const QString& name) {
    const OdEdCommandPtr command = odedRegCmds()->lookupCmd(name);
    return command && !(command->flags() & OdEdCommand::kNoUndoMarker);
}

/// What is measured or saved in a copy that is only there to be compared would never be seen again.
bool isForComparedDrawings(const OdEdCommand& command) {
    return (command.flags() & (OdEdCommand::kNoUndoMarker | kSavesDrawing)) == OdEdCommand::kNoUndoMarker;
}

/// Edits that are under way in the other drawings end, and those drawings close.
void closeOtherDrawings(const OdqConsoleTab* except) {
    for (OdqConsoleTab* tab : getOdqConsole()->tabs()) {
        if (tab != except && tab->database())
            tab->commandContext().cancelForCommand(CommandText::fromText("close", false),
                                                   CommandContextImpl::EditingCommands);
    }
}

} // namespace

/// A command line on its way. It moves on to another tab when one of its commands opens or closes a drawing.
struct OdqConsoleTab::Run {
    Run(const CommandText& text, int depth) : command(text), input(text.createStream()), nestingDepth(depth) {}

    CommandText command;
    ExStringIOPtr input;
    int nestingDepth;
    bool started = false;
    OdVariant result;
};

OdVariant OdqConsoleTab::executeCommand(const CommandText& command, bool nested) {
    if (m_closed || (!nested && makeWayFor(command)))
        return {};
    Run run(command, nested && isCommandRunning() ? commandState().nestingDepth + 1 : 0);
    for (OdqConsoleTab* tab = this; tab;)
        tab = tab->runLevel(run);
    if (OdqConsole* console = getOdqConsole(); console && run.command.isTyped())
        console->goOnTyping();
    return run.result;
}

/// True when running commands were cancelled; `command` then runs after they have ended.
bool OdqConsoleTab::makeWayFor(const CommandText& command) {
    const QString name = command.commandName();
    if (!command.cancelsFirst())
        return isEditingCommand(name) && m_context->cancelForCommand(command, CommandContextImpl::EditingCommands);
    if (name == u"quit" || name == u"closeall")
        closeOtherDrawings(this);
    return m_context->cancelForCommand(command, CommandContextImpl::AllCommands);
}

/// Runs the commands of `run` that belong in this tab. Returns the tab in which the run goes on, if any.
OdqConsoleTab* OdqConsoleTab::runLevel(Run& run) {
    m_frame.reset();
    const bool withEcho = run.command.echo();
    const bool isTyped = run.command.isTyped() || (run.nestingDepth > 0 && commandState().isTyped);
    CommandState& state = m_context->beginLevel(run.input, run.nestingDepth, withEcho);
    state.isTyped = isTyped;
    if (!std::exchange(run.started, true))
        echo(commandPromptText(), run.command.text());

    const OdqConsoleTab* const currentAtStart = currentTab();
    QString lastCommand;
    while (!run.input->isEmpty() && !state.cancelReason && currentTab() == currentAtStart) {
        if (skipCancelMarks(*run.input) || run.input->skip("'"))
            continue;
        const WorkMode::Place place(run.command.placeIn(*run.input));
        lastCommand = run.input->nextWord();
        if (!lastCommand.isEmpty())
            runWord(state, lastCommand);
        // Answers that weren't asked for came from outside, and must never be taken for commands.
        if (run.command.isWords())
            run.input->setText({});
    }

    const CommandText followUp = state.cancelReason ? state.cancelReason->command() : CommandText();
    if (!state.result.isEmpty())
        run.result = state.result;
    m_context->endLevel(withEcho);

    if (!m_closed && !followUp.isEmpty()) {
        const QString message = tr("Command \"%1\" was canceled by next one").arg(lastCommand.toLower());
        if (withEcho)
            putString(message);
        getIqApplication()->showStatusMessage(message, 1000);
        run = Run(followUp, 0);
        return this;
    }
    if (m_closed && !isCommandRunning())
        delete this;
    return run.input->isEmpty() ? nullptr : currentTab();
}

void OdqConsoleTab::runWord(CommandState& state, const QString& word) {
    const OdEdCommandPtr command = odedRegCmds()->lookupCmd(word);
    if (command && isOnlyCompared(database()) && !isForComparedDrawings(*command))
        return putString(tr("对比窗口中的图纸只能查看，不能执行命令\"%1\"。").arg(word));
    state.command = command;
    state.commandName = command ? command->globalName() : word;
    lightMark(nullptr);
    try {
        offerPickfirst();
        getIqApplication()->refresh(RefreshEvent::topCommandChanged, state.commandName);
        odedRegCmds()->executeCommand(word, *m_context);
    } catch (...) {
        reportError();
        if (command && command->flags() & kShowsDrawing && !state.cancelReason && !WorkMode::isWatched())
            giveUpScripts(tr("没有打开新的图纸，脚本已停止。"));
    }
    state.command = nullptr;
    state.commandName.clear();
    if (!m_closed)
        lightMark(nullptr);
    // The command may have led to another drawing, which has a mode of its own.
    getIqApplication()->refresh(RefreshEvent::topCommandChanged, getIqConsole()->currentCommandName());
    if (command && !m_closed)
        updateViewsOf(database());
}

void OdqConsoleTab::offerPickfirst() {
    const OdDbSelectionSetPtr selected = workingSelectionSet();
    const bool offered =
        selected && !selected->isEmpty() && variableText(*m_context, "PICKFIRST").value_or("0") != u"0";
    m_context->setPickfirst(offered ? selected.get() : nullptr);
}

QString OdqConsoleTab::currentCommandName() const {
    const std::list<CommandState>& states = m_context->states();
    for (auto state = states.rbegin(); state != states.rend(); ++state) {
        if (!state->commandName.isEmpty())
            return state->commandName;
    }
    return m_viewMode == PanMode ? "viewmode" : "select";
}

void OdqConsoleTab::giveUpScripts(const QString& reason) {
    reportFailure(reason);
    WorkMode::noteDeadEnd();
    getOdqConsole()->abortAllCommands();
}

OdVariant OdqConsoleTab::runScript(const QString& fileName, bool* opened) {
    constexpr int kMaxNesting = 32;
    const WorkMode mode(WorkMode::Script);
    const QString path = findScript(fileName, database());
    QFile file(path);
    const bool readable = !path.isEmpty() && file.open(QIODevice::ReadOnly);
    if (opened)
        *opened = readable;
    if (!readable)
        return {};
    if (commandState().nestingDepth >= kMaxNesting) {
        giveUpScripts(tr("脚本\"%1\"嵌套过深。").arg(path));
        return {};
    }

    // The next line of a script that runs this one is a command, and no argument.
    const ExStringIOPtr arguments = commandState().pending;
    const auto nextArgument = [&] { return arguments->isAtLineStart() ? QString() : arguments->nextWord(); };
    const QByteArray contents = file.readAll();
    ScriptText script = expandScript(contents, path, nextArgument);
    // Without the "quit" of the outermost one, the program would stand open for ever. And a file without a byte is no
    // script that has nothing to do, but one whose writing has failed.
    const bool isOutermost = commandState().nestingDepth == 0 && (WorkMode::isUnattended() || WorkMode::isBatch());
    if ((isOutermost || contents.isEmpty()) && script.text.isEmpty() && script.error.isEmpty())
        script.error = tr("脚本\"%1\"中没有命令。").arg(path);
    if (!script.error.isEmpty()) {
        reportFailure(script.error);
        throw OdEdCancel();
    }
    return executeCommand(CommandText::fromScript(script, path), true);
}
