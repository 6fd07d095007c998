#include "core/app/panel_system_module.h"

#include "core/layers/layer_commands.h"
#include "core/layers/layer_system.h"
#include "core/properties/dock/prop_system.h"
#include "core/quantity/panel/quantity_dock.h"
#include "core/quantity/panel/quantity_table_system.h"
#include "core/services/command.h"

#include <optional>

namespace {

class OdqPropSystemModule : public OdRxModule {
public:
    void initApp() override {
        m_quantityTables.emplace();
        m_properties.emplace(*m_quantityTables);
        m_layers.emplace();
        m_commands.emplace("OdqPropSystemModule",
                           joinTables({quantityDockCommands(), propertyDockCommands(), layerCommands()}));
    }

    void uninitApp() override {
        m_commands.reset();
        m_layers.reset();
        m_properties.reset();
        m_quantityTables.reset();
    }

private:
    std::optional<WfQuantityTableSystem> m_quantityTables;
    std::optional<OdqPropSystem> m_properties;
    std::optional<WfLayerSystem> m_layers;
    std::optional<CommandGroup> m_commands;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqPropSystemModule() {
    return std::make_unique<OdqPropSystemModule>();
}
