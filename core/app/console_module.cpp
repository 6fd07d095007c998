/*
 * Brings up the console, publishes it as a shared object and registers the general commands, then
 * takes all this down again. Reactors come first and commands last, so a command finds its console
 * when it runs. Shutting down starts with the commands and lets the views close while the console
 * can still be found.
 */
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
#include "core/measure/adjustments/command_table.h"
#include "core/measure/annotations/command_table.h"
#include "core/measure/command_table.h"
#include "core/measure/find/command_table.h"
#include "core/services/module_names.h"
#include "core/tables/command_table.h"

namespace {

class OdqConsoleModule : public OdRxModule {
public:
    void initApp() override {
        // Added before the command group is made below, so the reactor also hears of those
        // commands.
        odedRegCmds()->addReactor(&m_commandReactor);
        odedRegCmds()->addReactor(&m_lastReactor);
        registerSysVarPEs();
        odrxDynamicLinker()->addReactor(&m_linkerReactor);
        // Built in place from the names that the command reactor has gathered; its address stays
        // valid until the reset in uninitApp.
        m_console.emplace(m_commandReactor.commandNames());
        getIqApplication()->registerSharedObject(kServiceName, &*m_console);
        m_editedDrawings.emplace();
        // Comes last, because these commands may use the console and the edited drawings as soon
        // as they are registered.
        m_commands.emplace("OdqConsoleModule",
                           joinTables({utilityCommands(), appLoadCommands(), variableCommands(), undoCommands(),
                                       settingsCommands(), selectionCommands(), fileCommands(), measureCommands(),
                                       annotationCommands(), adjustmentCommands(), findCommands(), tableCommands()}));
    }

    void uninitApp() override {
        // Commands go first, so that none can be started while the things they work with
        // disappear.
        m_commands.reset();
        // Views and panels still find the console while they hear of their drawings' end.
        odrxDynamicLinker()->unloadModule(ModuleName::viewSystem);
        // Tabs are closed while the console is still registered, since closing them may lead to
        // code that looks it up.
        m_console->closeAllTabs();
        // Null frees the name whoever holds it. This must come before the reset, after which the
        // pointer would lead nowhere.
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
    // Keeps hold of m_lastReactor, which therefore has to be declared before it.
    OdqDynLinkerReactor m_linkerReactor{m_lastReactor};
    std::optional<OdqConsole> m_console;
    std::optional<WfEditedDrawings> m_editedDrawings;
    std::optional<CommandGroup> m_commands;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqConsoleModule() {
    return std::make_unique<OdqConsoleModule>();
}
