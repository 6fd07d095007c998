#pragma once

#include "core/tables/recognition/options.h"
#include "core/tables/recognition/records.h"

struct WfTableGridBuilder;

/// Reads a table off a finished grid. `unplaced` gets the positions of the texts that no cell took. A grid with more
/// cells than a worksheet could hold gives none.
WfTableData buildTableFromGrid(const WfTableGridBuilder& grid, const WfTableIdentifyOptions& options,
                               std::vector<size_t>* unplaced = nullptr);

/// Makes two columns of one whose cells mostly hold two texts with a gap between them.
void splitTwoTextColumns(WfTableData& table, double tolerance);
/// Makes "12/34" of "12 34" with a "/" drawn over the blank.
void joinSlashTexts(WfTableCells& cells);
/// Makes room for a row above all others, up to `top`, and returns its cells, one for each column. They are to be put
/// before the others.
WfTableCells prependTableRow(WfTableData& table, double top);
