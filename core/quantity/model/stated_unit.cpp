#include "core/quantity/model/stated_unit.h"

#include "kit/db/database.h"

const WfDiffTr::BlockUnit* statedUnit(const OdDbDatabase& database) {
    constexpr double kLargest = 1e6;
    constexpr int kInch = 1;
    const auto& vars = database.header().vars;
    const WfDiffTr::BlockUnit& unit = WfDiffTr::blockUnit(vars.insunits);
    const bool isDoubtful = vars.insunits == kInch && vars.measurement != 0;
    return unit.millimetres > 1 && unit.millimetres <= kLargest && !isDoubtful ? &unit : nullptr;
}

double statedMillimetres(const OdDbDatabase& database) {
    const WfDiffTr::BlockUnit* unit = statedUnit(database);
    return unit ? unit->millimetres : 1;
}
