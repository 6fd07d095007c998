/*
 * Keeps the registered commands and runs them, telling the reactors of each step. A run by name
 * goes through lookupCmd(), or else the reactors' unknownCommand(), to the overload that takes a
 * command and reports its start and outcome. Commands and reactors may change both lists while
 * they are called, so the methods hold references and copies of their own.
 */
#include "kit/ed/command_stack.h"

#include <algorithm>

namespace {

bool sameName(const QString& a, const QString& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

// The codes from eModeChanged to eStepBack count as cancels too, so the order of that enumeration
// matters here.
bool isCancel(const OdError& error) {
    return dynamic_cast<const OdEdCancel*>(&error) || (error.code() >= eModeChanged && error.code() <= eStepBack);
}

template <class T> void eraseAll(std::vector<T>& items, const T& item) {
    items.erase(std::remove(items.begin(), items.end(), item), items.end());
}

} // namespace

/// Reactors may add and remove reactors while they are called.
template <class Call> void OdEdCommandStack::notify(Call call) {
    // Goes through a copy, yet asks the live list before each call: a reactor that an earlier one
    // removed may be gone already, and one added now waits for the next notice.
    for (OdEdCommandStackReactor* reactor : std::vector(m_reactors)) {
        if (std::count(m_reactors.begin(), m_reactors.end(), reactor))
            call(*reactor);
    }
}

void OdEdCommandStack::addCommand(OdEdCommand* command) {
    // Adding a registered command again could otherwise let removeCmd() drop its last reference.
    const OdEdCommandPtr held = command;
    removeCmd(command->groupName(), command->globalName());
    m_commands.push_back(held);
    notify([&](auto& reactor) { reactor.commandAdded(*command); });
}

void OdEdCommandStack::removeCmd(const QString& groupName, const QString& globalName) {
    const auto found = std::find_if(m_commands.begin(), m_commands.end(), [&](const OdEdCommandPtr& command) {
        return sameName(command->globalName(), globalName) && sameName(command->groupName(), groupName);
    });
    if (found == m_commands.end())
        return;
    // Reactors may change m_commands, which would leave `found` dangling; hence a pointer of its
    // own and the search by value afterwards.
    const OdEdCommandPtr command = *found;
    notify([&](auto& reactor) { reactor.commandWillBeRemoved(*command); });
    eraseAll(m_commands, command);
}

OdEdCommandPtr OdEdCommandStack::lookupCmd(const QString& name, LookupFlags flags) const {
    const auto found = std::find_if(m_commands.rbegin(), m_commands.rend(), [&](const OdEdCommandPtr& command) {
        return ((flags & kGlobal) && sameName(command->globalName(), name)) ||
               ((flags & kLocal) && sameName(command->localName(), name));
    });
    return found == m_commands.rend() ? nullptr : *found;
}

void OdEdCommandStack::executeCommand(OdEdCommand& command, OdEdCommandContext& context) {
    const OdEdCommandPtr keptWhileRunning = &command;
    notify([&](auto& reactor) { reactor.commandWillStart(command, context); });
    try {
        command.execute(context);
    } catch (const OdError& error) {
        if (isCancel(error))
            notify([&](auto& reactor) { reactor.commandCancelled(command, context); });
        else
            notify([&](auto& reactor) { reactor.commandFailed(command, context); });
        throw;
    } catch (...) {
        notify([&](auto& reactor) { reactor.commandFailed(command, context); });
        throw;
    }
    // Outside the try block: an exception from a reactor here isn't reported as a failure of the
    // command.
    notify([&](auto& reactor) { reactor.commandEnded(command, context); });
}

void OdEdCommandStack::executeCommand(const QString& name, OdEdCommandContext& context) {
    OdEdCommandPtr command = lookupCmd(name);
    notify([&](auto& reactor) {
        // The first answer is taken; without one nothing runs and nothing is thrown.
        if (!command)
            command = reactor.unknownCommand(name, context);
    });
    if (command)
        executeCommand(*command, context);
}

void OdEdCommandStack::addReactor(OdEdCommandStackReactor* reactor) {
    removeReactor(reactor);
    m_reactors.push_back(reactor);
}

void OdEdCommandStack::removeReactor(OdEdCommandStackReactor* reactor) {
    eraseAll(m_reactors, reactor);
}

OdEdCommandStack* odedRegCmds() {
    // Made at the first call, so that static objects elsewhere can register commands during
    // start-up.
    static OdEdCommandStack stack;
    return &stack;
}
