/*
 * Ties the life of the quantity table system to that of a module: it exists from initApp() until
 * uninitApp(), not from the module's construction.
 */
#include "core/layers/panel_system_module.h"

#include "core/quantity/marks/quantity_table_system.h"

#include <optional>

namespace {

class OdqPropSystemModule : public OdRxModule {
public:
    void initApp() override { m_quantityTables.emplace(); }
    void uninitApp() override { m_quantityTables.reset(); }

private:
    std::optional<WfQuantityTableSystem> m_quantityTables;
};

} // namespace

std::unique_ptr<OdRxModule> createOdqPropSystemModule() {
    return std::make_unique<OdqPropSystemModule>();
}
