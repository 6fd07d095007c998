#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/frame.h"

// The lengths that recognition goes by suit sheets in millimetres. Drawings in larger units are enlarged for it.

/// The unit of what was picked in millimetres, as far as the size of its texts tells; 1 when they are large enough.
double sheetUnitOf(const WfPickRecords& entities);

/// A table that was found in an enlarged drawing, in the drawing's own units.
WfTableData reduced(WfTableData table, double unit);
/// The same of a sheet: its place, tables and notes. What the stages have left over stays behind.
WfTableFrame reduced(WfTableFrame frame, double unit);
