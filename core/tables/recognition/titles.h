#pragma once

#include "core/tables/recognition/frame.h"
#include "core/tables/recognition/options.h"

/// The title block as a table, read upright.
WfTableData buildCornerTable(const WfTableFrame& frame, const WfTableIdentifyOptions& options);
/// What the sheet is called, by where the usual title blocks have it; empty when no cell looks like a name.
QString cornerTableName(const WfTableCells& cells);

/// Makes the texts just above a table its first row.
void addTitleRow(WfTableFrame& frame, WfTableData& table, const WfTableIdentifyOptions& options);

/// Moves the paragraphs that begin as notes do from the sheet's texts to its notes.
void collectFrameNotes(WfTableFrame& frame);
