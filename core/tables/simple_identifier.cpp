/*
 * Builds a single grid from the lines in the window and the texts, and reads the table from it,
 * without looking for several tables.
 */
#include "core/tables/simple_identifier.h"

#include "core/tables/recognition/cells.h"
#include "core/tables/recognition/entity_set.h"
#include "core/tables/recognition/grid.h"

std::optional<WfTableData> identifySimpleTable(const WfPickRecords& entities, const WfTableWindow& window,
                                               const OdGeMatrix3d& toPlane) {
    const WfTableIdentifyOptions options;
    const WfTableEntitySet set(entities, toPlane);
    WfTableLines arrowheads;
    // The window limits the lines alone; the texts are collected without it. Arrowheads come back
    // in their own list, which is not used further.
    const WfTableLines lines = linesInWindow(set.collectAllLines({}, arrowheads), window);
    WfTableGridBuilder grid;
    grid.build(lines, set.collectTexts(options), /*tolerance*/ 0, /*moveToOrigin*/ true, /*cleanUp*/ true);
    grid.closeOpenCells();
    if (grid.areAllTextsTurned())
        grid.straightenRotation();
    WfTableData table = buildTableFromGrid(grid, options);
    return tableHasText(table.cells) ? std::optional(std::move(table)) : std::nullopt;
}
