#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/frame.h"

// The lengths that recognition goes by suit sheets in millimetres. Drawings in larger units are enlarged for it.

/// The unit of what was picked in millimetres, as far as the size of its texts tells; 1 when they are large enough.
double sheetUnitOf(const WfPickRecords& entities);

/// Takes a table that was found in the enlarged drawing back to where it lies.
WfTableData inDrawingUnits(WfTableData table, double unit);
/// The same for a sheet: its place, tables and notes. What the stages have left over stays behind.
WfTableFrame inDrawingUnits(WfTableFrame frame, double unit);
