#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/window.h"

#include <optional>

/// The one table that the entities draw with lines and texts in a window; nothing when there is none with a text in it.
/// `toPlane` is from the world of the picks to the plane in which rows are level, and `window` lies in that plane.
std::optional<WfTableData> identifySimpleTable(const WfPickRecords& entities, const WfTableWindow& window,
                                               const OdGeMatrix3d& toPlane);
