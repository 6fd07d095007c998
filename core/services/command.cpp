#include "core/services/command.h"

#include <QScopedValueRollback>

std::vector<CommandEntry> joinTables(std::initializer_list<std::vector<CommandEntry>> tables) {
    std::vector<CommandEntry> all;
    for (const std::vector<CommandEntry>& table : tables)
        all.insert(all.end(), table.begin(), table.end());
    return all;
}

WfEdCommand::WfEdCommand(const QString& group, const CommandEntry& entry)
    : m_group(group), m_name(entry.name), m_entry(entry) {}

void WfEdCommand::execute(OdEdCommandContext& context) {
    const OdDbCommandContextPtr drawingContext = &context;
    const std::unique_ptr<WfBaseCommand> work = m_entry.create();
    const QScopedValueRollback running(m_running, work.get());
    work->run(*drawingContext);
}

bool WfEdCommand::keyPress(QKeyEvent* event, OdResult& code) {
    return m_running && m_running->keyPress(event, code);
}

bool WfEdCommand::keyRelease(QKeyEvent* event, OdResult& code) {
    return m_running && m_running->keyRelease(event, code);
}

CommandGroup::CommandGroup(const QString& name, std::vector<CommandEntry> entries)
    : m_name(name), m_entries(std::move(entries)) {
    for (const CommandEntry& entry : m_entries)
        odedRegCmds()->addCommand(odCreate<WfEdCommand>(m_name, entry));
}

CommandGroup::~CommandGroup() {
    for (const CommandEntry& entry : m_entries)
        odedRegCmds()->removeCmd(m_name, entry.name);
}
