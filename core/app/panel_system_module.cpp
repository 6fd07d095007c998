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
        m_quantityCommands.emplace("OdqPropSystemModule", this, quantityDockCommands());
        m_properties.emplace(*m_quantityTables, this);
        m_layers.emplace();
        m_layerCommands.emplace("OdqPropSystemModule", this, layerCommandTable());
    }

    void uninitApp() override {
        m_layerCommands.reset();
        m_layers.reset();
        m_properties.reset();
        m_quantityCommands.reset();
        m_quantityTables.reset();
    }

private:
    std::optional<WfQuantityTableSystem> m_quantityTables;
    std::optional<CommandGroup> m_quantityCommands;
    std::optional<OdqPropSystem> m_properties;
    std::optional<WfLayerSystem> m_layers;
    std::optional<CommandGroup> m_layerCommands;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqPropSystemModule() {
    return std::make_unique<OdqPropSystemModule>();
}
