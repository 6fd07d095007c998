#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/records.h"

#include <optional>

/// The table that the picked entities of a drawing draw: along the axes of the world, else along those of the user's
/// coordinate system.
std::optional<WfTableData> extractTable(const WfPickRecords& entities, const OdDbDatabase& database);
