#include "core/tables/extraction.h"

#include "core/tables/recognition/simple_identifier.h"
#include "core/tables/recognition/user_system.h"

std::optional<WfTableData> extractTable(const WfPickRecords& entities, const OdDbDatabase& database) {
    std::optional<WfTableData> table;
    identifyInWorldOrUserSystem(database, [&](const OdGeMatrix3d& toPlane) {
        table = identifySimpleTable(entities, toPlane);
        return table.has_value();
    });
    return table;
}
