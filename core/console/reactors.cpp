#include "core/console/reactors.h"

#include "core/console/command_context.h"
#include "core/console/variables.h"
#include "core/services/iq_application.h"
#include "core/services/refresh_events.h"
#include "core/services/work_mode.h"

namespace {

void announce(const char* event, const QString& group, const QString& name) {
    if (!group.isEmpty())
        getIqApplication()->refresh(event, group + u'|' + name);
}

CommandContextImpl* contextForUndo(const OdEdCommand& command, OdEdCommandContext& context) {
    return command.flags() & OdEdCommand::kNoUndoMarker ? nullptr : odCast<CommandContextImpl>(&context);
}

} // namespace

void OdqCommandReactor::commandAdded(OdEdCommand& command) {
    const QString name = command.globalName().toLower();
    const QString hidden = m_names[name].value(0);
    m_names[name].prepend(command.groupName());
    announce(RefreshEvent::commandRemoved, hidden, name);
    announce(RefreshEvent::commandAdded, command.groupName(), name);
}

void OdqCommandReactor::commandWillBeRemoved(OdEdCommand& command) {
    const QString name = command.globalName().toLower();
    QStringList groups = m_names.take(name);
    const bool wasVisible = groups.indexOf(command.groupName()) == 0;
    groups.removeOne(command.groupName());
    if (!groups.isEmpty())
        m_names[name] = groups;
    if (!wasVisible)
        return;
    announce(RefreshEvent::commandRemoved, command.groupName(), name);
    announce(RefreshEvent::commandAdded, groups.value(0), name);
}

void OdqCommandReactor::commandWillStart(OdEdCommand& command, OdEdCommandContext& context) {
    if (CommandContextImpl* console = contextForUndo(command, context))
        console->beginUndoStep();
}

void OdqCommandReactor::commandEnded(OdEdCommand& command, OdEdCommandContext& context) {
    if (CommandContextImpl* console = contextForUndo(command, context); console && console->endUndoStep())
        getIqApplication()->refresh(RefreshEvent::undoStateChanged);
}

OdEdCommandPtr OdqCommandLastReactor::unknownCommand(const QString& name, OdEdCommandContext& context) {
    auto* console = odCast<CommandContextImpl>(&context);
    if (!console || editVariable(*console, name))
        return nullptr;
    const QString failure = WfBaseCommand::tr("未知命令\"%1\"。").arg(name);
    console->putString(failure);
    WorkMode::noteFailure(failure);
    return nullptr;
}
