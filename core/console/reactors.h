#pragma once

#include "core/console/command_names.h"
#include "kit/base/module.h"
#include "kit/ed/command_stack.h"

/// Follows the command stack: keeps the table of names, announces which group's command is visible, and makes one
/// undo step of every outermost editing command.
class OdqCommandReactor : public OdEdCommandStackReactor {
public:
    const CommandNames& commandNames() const { return m_names; }

    void commandAdded(OdEdCommand& command) override;
    void commandWillBeRemoved(OdEdCommand& command) override;
    void commandWillStart(OdEdCommand& command, OdEdCommandContext& context) override;
    void commandEnded(OdEdCommand& command, OdEdCommandContext& context) override;
    void commandCancelled(OdEdCommand& command, OdEdCommandContext& context) override {
        commandEnded(command, context);
    }
    void commandFailed(OdEdCommand& command, OdEdCommandContext& context) override { commandEnded(command, context); }

private:
    CommandNames m_names;
};

/// Takes a name that is no command for that of a system variable. It has to be the last reactor to be asked.
class OdqCommandLastReactor : public OdEdCommandStackReactor {
public:
    OdEdCommandPtr unknownCommand(const QString& name, OdEdCommandContext& context) override;
};
