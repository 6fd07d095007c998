/*
 * Joins six command tables into one group when the module is initialised and drops that group when
 * it is uninitialised.
 */
#include "core/app/app_module.h"

#include "core/console/variables.h"
#include "core/customization/commands.h"
#include "core/layers/layer_commands.h"
#include "core/mainwindow/shell_commands.h"
#include "core/print/batch_print_command.h"
#include "core/print/plot_command.h"

namespace {

class OdqAppModule : public OdRxModule {
public:
    void initApp() override {
        m_commands.emplace("OdqAppModule", joinTables({customizationCommands(), layerDialogCommands(), resetCommands(),
                                                       informationCommands(), plotCommands(), batchPrintCommands()}));
    }
    void uninitApp() override { m_commands.reset(); }

private:
    // Optional, so that the group's life follows initApp and uninitApp rather than that of the
    // module object.
    std::optional<CommandGroup> m_commands;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqAppModule() {
    return std::make_unique<OdqAppModule>();
}
