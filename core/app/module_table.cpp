#include "core/app/module_table.h"

#include "core/app/app_module.h"
#include "core/app/console_module.h"
#include "core/app/panel_system_module.h"
#include "core/compare/compare_module.h"
#include "core/print/plot_settings_validator_module.h"
#include "core/services/module_names.h"
#include "core/view/view_module.h"
#include "kit/base/module.h"

void installStaticModuleTable() {
    // One row for each module that is linked in. Any other name loads as null.
    const std::map<OdString, OdRxModuleFactory> staticModuleTable = {
        {ModuleName::console, createOdqConsoleModule},
        {ModuleName::applicationCommands, createOdqAppModule},
        {ModuleName::plotSettingsValidator, createPlotSettingsValidatorModule},
        {ModuleName::propSystem, createOdqPropSystemModule},
        {ModuleName::viewSystem, createOdqViewSystemModule},
        {ModuleName::diffView, createTigDbModule},
    };
    for (const auto& [name, factory] : staticModuleTable)
        odrxDynamicLinker()->addStaticModule(name, factory);
}
