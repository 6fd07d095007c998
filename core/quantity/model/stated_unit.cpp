#include "core/quantity/model/stated_unit.h"

#include "kit/db/database.h"
#include "kit/db/units_formatter.h"

namespace {

constexpr int kNone = 0, kInch = 1;

int declaredUnitCode(const OdDbDatabase& database) {
    const auto& vars = database.header().vars;
    return vars.insunits == kInch && vars.measurement != 0 ? kNone : vars.insunits;
}

int statedUnitCode(const OdDbDatabase& database) {
    return isUnitKnownByFeet(database) ? kInch : declaredUnitCode(database);
}

} // namespace

bool isUnitKnownByFeet(const OdDbDatabase& database) {
    return declaredUnitCode(database) == kNone && OdDbUnitsFormatter(database).writesFeet();
}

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
