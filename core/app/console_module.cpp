#include "core/app/console_module.h"

#include "core/console/appload.h"
#include "core/console/console.h"
#include "core/console/reactors.h"
#include "core/console/selection_commands.h"
#include "core/console/undo_commands.h"
#include "core/console/utility_commands.h"
#include "core/console/variables.h"
#include "core/customization/module_menus.h"
#include "core/filecmds/edited_drawing.h"
#include "core/filecmds/file_commands.h"
#include "core/host/sys_var_pe.h"
#include "core/mainwindow/shell_commands.h"
#include "core/measure/command_table.h"
#include "core/measure/find/command_table.h"
#include "core/services/module_names.h"
#include "core/tables/command_table.h"

namespace {

/// The general commands. A new one is a class derived from WfBaseCommand and a line here.
std::vector<CommandEntry> commandTable() {
    return {
        command<WfCmd_Script>("script"),
        command<WfCmd_AppLoad>("appload"),
        command<WfCmd_SetVar>("setvar"),
        command<WfCmd_SetVar>("_setvar"),
        command<WfCmd_UiConsoleShow>("commandline"),
        command<WfCmd_UiConsoleHide>("commandlinehide"),
        command<WfCmd_SnapBar<true>>("show_snap_settings_bar"),
        command<WfCmd_SnapBar<false>>("hide_snap_settings_bar"),
        command<WfCmd_ReloadQSS>("reload_qss"),
        command<WfCmd_Undo>("_u"),
        command<WfCmd_Redo>("_mredo"),
        command<WfCmd_Diesel>("diesel"),
        command<WfCmd_Handle>("handle"),
        editingCommand<WfCmd_OSnap>("osnap"),
        command<WfCmd_Settings>("settings"),
        command<WfCmd_SwitchLanguage>("switch_language"),
    };
}

class OdqConsoleModule : public OdRxModule {
public:
    void initApp() override {
        odedRegCmds()->addReactor(&m_commandReactor);
        odedRegCmds()->addReactor(&m_lastReactor);
        registerSysVarPEs();
        odrxDynamicLinker()->addReactor(&m_linkerReactor);
        m_console.emplace(m_commandReactor.commandNames());
        getIqApplication()->registerSharedObject(kServiceName, &*m_console);
        m_editedDrawings.emplace();
        for (std::vector<CommandEntry> table : {commandTable(), selectionCommands(), fileCommandTable(),
                                                measureCommandTable(), findCommandTable(), tableCommandTable()})
            m_commands.push_back(std::make_unique<CommandGroup>("OdqConsoleModule", this, std::move(table)));
    }

    void uninitApp() override {
        m_commands.clear();
        // Views and panels still find the console while they hear of their drawings' end.
        odrxDynamicLinker()->unloadModule(ModuleName::viewSystem);
        m_console->closeAllTabs();
        getIqApplication()->unregisterSharedObject(kServiceName, nullptr);
        m_console.reset();
        m_editedDrawings.reset();
        unregisterSysVarPEs();
        odrxDynamicLinker()->removeReactor(&m_linkerReactor);
        odedRegCmds()->removeReactor(&m_lastReactor);
        odedRegCmds()->removeReactor(&m_commandReactor);
    }

private:
    static constexpr char kServiceName[] = "oda.IqConsole";

    OdqCommandReactor m_commandReactor;
    OdqCommandLastReactor m_lastReactor;
    OdqDynLinkerReactor m_linkerReactor{m_lastReactor};
    std::optional<OdqConsole> m_console;
    std::optional<WfEditedDrawings> m_editedDrawings;
    std::vector<std::unique_ptr<CommandGroup>> m_commands;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqConsoleModule() {
    return std::make_unique<OdqConsoleModule>();
}
