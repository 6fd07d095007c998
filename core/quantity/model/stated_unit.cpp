#include "core/quantity/model/stated_unit.h"

#include "kit/db/database.h"

bool statesUnit(const OdDbDatabase& database) {
    constexpr int kNone = 0, kInch = 1;
    const auto& vars = database.header().vars;
    return vars.insunits != kNone && (vars.insunits != kInch || vars.measurement == 0);
}

const WfDiffTr::BlockUnit* statedUnit(const OdDbDatabase& database) {
    constexpr double kLargest = 1e6;
    const WfDiffTr::BlockUnit& unit = WfDiffTr::blockUnit(database.header().vars.insunits);
    return statesUnit(database) && unit.millimetres > 1 && unit.millimetres <= kLargest ? &unit : nullptr;
}

double statedMillimetres(const OdDbDatabase& database) {
    const WfDiffTr::BlockUnit* unit = statedUnit(database);
    return unit ? unit->millimetres : 1;
}
