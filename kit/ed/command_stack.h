#pragma once

#include "kit/base/rx_object.h"

#include <vector>

class OdEdCommandContext;

/// Something that can be run by name.
class OdEdCommand : public OdRxObject {
    OD_RX_CLASS(OdEdCommand, OdRxObject, "AcEdCommand");

    /// The command opens no undo block, may run inside another command's wait and isn't cancelled by a later one.
    static constexpr uint32_t kNoUndoMarker = 0x1000000;

    virtual QString groupName() const = 0;
    virtual QString globalName() const = 0;
    virtual QString localName() const { return globalName(); }
    virtual uint32_t flags() const { return 0; }
    /// What starts it in a view, such as "Ctrl+T".
    virtual QString key() const { return {}; }
    /// May also be called directly: a command can't rely on having been announced to the reactors.
    virtual void execute(OdEdCommandContext& context) = 0;
};

using OdEdCommandPtr = OdSmartPtr<OdEdCommand>;

class OdEdCommandStackReactor {
public:
    virtual ~OdEdCommandStackReactor() = default;

    virtual void commandAdded(OdEdCommand&) {}
    virtual void commandWillBeRemoved(OdEdCommand&) {}
    virtual void commandWillStart(OdEdCommand&, OdEdCommandContext&) {}
    virtual void commandEnded(OdEdCommand&, OdEdCommandContext&) {}
    virtual void commandCancelled(OdEdCommand&, OdEdCommandContext&) {}
    virtual void commandFailed(OdEdCommand&, OdEdCommandContext&) {}
    /// May answer a command to run for a name that nobody registered.
    virtual OdEdCommandPtr unknownCommand(const QString& /*name*/, OdEdCommandContext&) { return nullptr; }
};

/// The registered commands, by group and global name in any letter case. A later group hides an earlier group's
/// command of the same name until it is removed. For the thread that runs commands only.
class OdEdCommandStack {
public:
    enum LookupFlags { kGlobal = 1, kLocal = 2, kGlobalOrLocal = 3 };

    /// Replaces the command of the same group and name.
    void addCommand(OdEdCommand* command);
    void removeCmd(const QString& groupName, const QString& globalName);
    OdEdCommandPtr lookupCmd(const QString& name, LookupFlags flags = kGlobalOrLocal) const;
    const std::vector<OdEdCommandPtr>& commands() const { return m_commands; }

    /// Tells the reactors how the command starts and ends; what it throws is thrown on.
    void executeCommand(OdEdCommand& command, OdEdCommandContext& context);
    /// An unknown name is offered to the reactors.
    void executeCommand(const QString& name, OdEdCommandContext& context);

    /// Reactors are called in the order of adding; adding one again makes it the last.
    void addReactor(OdEdCommandStackReactor* reactor);
    void removeReactor(OdEdCommandStackReactor* reactor);

private:
    template <class Call> void notify(Call call);

    std::vector<OdEdCommandPtr> m_commands;
    std::vector<OdEdCommandStackReactor*> m_reactors;
};

OdEdCommandStack* odedRegCmds();
