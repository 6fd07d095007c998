#include "core/measure/continue_command.h"

#include "core/quantity/model/detail_table.h"
#include "core/services/analytics.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"

namespace {

const char* toolOf(int type) {
    switch (type) {
    case WfItemType::count: return "measure_count";
    case WfItemType::length: return "measure_line";
    case WfItemType::area: return "measure_area";
    default: return nullptr;
    }
}

} // namespace

void WfMeasureContinueCommand::run(OdDbCommandContext& context) {
    const WfQuantityDetailTable* table = getIqQuantityTableSystem()->detailTable(context.database());
    if (!table)
        return;
    trackUsage("Measure", "MeasureContinue");
    const WfQuantityItemList selected = table->selectedItems();
    const char* tool = selected.size() == 1 ? toolOf(selected.front()->type()) : nullptr;
    if (tool)
        getIqConsole()->executeWords({tool, QString::number(selected.front()->id())}, false, context.database());
}
