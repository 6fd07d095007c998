#include "core/app/module_table.h"

#include "kit/base/module.h"

void installStaticModuleTable() {
    // One row for each module that is linked in. Any other name loads as null.
    const std::map<OdString, OdRxModuleFactory> staticModuleTable = {};
    for (const auto& [name, factory] : staticModuleTable)
        odrxDynamicLinker()->addStaticModule(name, factory);
}
