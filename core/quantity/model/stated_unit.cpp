#include "core/quantity/model/stated_unit.h"

#include "kit/db/database.h"
#include "kit/db/units_formatter.h"

namespace {

constexpr int kNone = 0, kInch = 1;

int statedUnitCode(const OdDbDatabase& database) {
    const auto& vars = database.header().vars;
    if (vars.insunits != kNone && vars.insunits != kInch)
        return vars.insunits;
    const bool countsInches =
        OdDbUnitsFormatter(database).writesFeet() || (vars.insunits == kInch && vars.measurement == 0);
    return countsInches ? kInch : kNone;
}

} // namespace

bool statesUnit(const OdDbDatabase& database) {
    return statedUnitCode(database) != kNone;
}

const WfDiffTr::BlockUnit* statedUnit(const OdDbDatabase& database) {
    constexpr double kLargest = 1e6;
    const WfDiffTr::BlockUnit& unit = WfDiffTr::blockUnit(statedUnitCode(database));
    return unit.millimetres > 1 && unit.millimetres <= kLargest ? &unit : nullptr;
}

double statedMillimetres(const OdDbDatabase& database) {
    const WfDiffTr::BlockUnit* unit = statedUnit(database);
    return unit ? unit->millimetres : 1;
}
