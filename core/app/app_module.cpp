#include "core/app/app_module.h"

#include "core/console/variables.h"
#include "core/customization/commands.h"
#include "core/layers/layer_commands.h"
#include "core/mainwindow/shell_commands.h"
#include "core/print/batch_print_command.h"
#include "core/print/plot_command.h"

namespace {

/// A new command is a class derived from WfBaseCommand and a line here.
std::vector<CommandEntry> commandTable() {
    return {
        command<WfCmd_Menu>("menu"),
        command<WfCmd_Menu>("cuiload"),
        command<WfCmd_CuiUnload>("cuiunload"),
        command<WfCmd_Layer>("layer"),
        command<WfCmd_ResetVars>("resetvars"),
        command<WfCmd_About>("about"),
        command<WfCmd_Help>("help"),
        command<WfCmd_Feedback>("feedback"),
        command<WfCmd_EULA>("eula"),
        command<WfCmd_Privacy>("privacy"),
        editingCommand<WfCmd_Plot>("plot"),
        editingCommand<WfCmd_Plot>("print"),
        command<WfCmd_PageSetup>("pagesetup"),
        command<WfCmd_PrintPreview>("print_preview"),
        command<WfCmd_BatchPrint>("batch_print"),
    };
}

class OdqAppModule : public OdRxModule {
public:
    void initApp() override { m_commands.emplace("OdqAppModule", this, commandTable()); }
    void uninitApp() override { m_commands.reset(); }

private:
    std::optional<CommandGroup> m_commands;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqAppModule() {
    return std::make_unique<OdqAppModule>();
}
