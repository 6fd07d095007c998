/*
 * Runs each recognition in a plane scaled by the sheet's unit and turns the result back into
 * drawing units. The world's axes are tried first. A single table is then also sought along the
 * user's axes and the two results are compared, whereas sheets get a second run only if the first
 * found none.
 */
#include "core/tables/extraction.h"

#include "core/tables/customer_identifier.h"
#include "core/tables/recognition/sheet_unit.h"
#include "core/tables/recognition/user_system.h"
#include "core/tables/simple_identifier.h"
#include "core/tables/table_sheets.h"

namespace {

// A missing table counts as zero. The user's axes win with more than twice the filled cells:
// against 3 in the world, 6 are too few and 7 suffice.
size_t filledCells(const std::optional<WfTableData>& table) {
    const auto isFilled = [](const WfTableCell& cell) { return !cell.textLines.empty(); };
    return table ? size_t(std::count_if(table->cells.begin(), table->cells.end(), isFilled)) : 0;
}

} // namespace

std::optional<WfTableData> extractTable(const WfTablePick& pick, const OdDbDatabase& database) {
    const double unit = sheetUnitOf(pick.entities);
    const auto identify = [&](const OdGeMatrix3d& toAxes) -> std::optional<WfTableData> {
        // The right factor acts first: points are turned to the axes, then scaled. The window
        // takes the same matrix as the entities, so both lie in one plane.
        const OdGeMatrix3d toPlane = OdGeMatrix3d::scaling(unit) * toAxes;
        WfTableWindow window;
        std::transform(pick.window.begin(), pick.window.end(), window.begin(),
                       [&](const OdGePoint3d& corner) { return (toPlane * corner).convert2d(); });
        std::optional<WfTableData> table = identifySimpleTable(pick.entities, window, toPlane);
        return table ? std::optional(inDrawingUnits(std::move(*table), unit)) : std::nullopt;
    };
    std::optional<WfTableData> inWorld = identify({});
    const std::optional<OdGeMatrix3d> toUser = worldToUserSystem(database);
    std::optional<WfTableData> inUserSystem = toUser ? identify(*toUser) : std::nullopt;
    // Of a table that stands askew in the world, a few cells seem to lie along its axes, too.
    return filledCells(inUserSystem) > 2 * filledCells(inWorld) ? inUserSystem : inWorld;
}

std::vector<WfTableFrame> extractTableFrames(const WfPickRecords& entities, const OdDbDatabase& database,
                                             const WfTableIdentifyOptions& options,
                                             const std::function<void()>& beforeRetry) {
    const double unit = sheetUnitOf(entities);
    const auto identify = [&](const OdGeMatrix3d& toAxes) {
        std::vector<WfTableFrame> frames = identifyTableFrames(entities, OdGeMatrix3d::scaling(unit) * toAxes, options);
        for (WfTableFrame& frame : frames)
            frame = inDrawingUnits(std::move(frame), unit);
        return frames;
    };
    std::vector<WfTableFrame> frames = identify({});
    // Empty both when frames were found and when there is no user system to try; either way the
    // first result stands.
    const std::optional<OdGeMatrix3d> toUser = frames.empty() ? worldToUserSystem(database) : std::nullopt;
    if (!toUser)
        return frames;
    // Must hold a callable, as an empty std::function throws.
    beforeRetry();
    return identify(*toUser);
}

bool saveTableFrames(const std::vector<WfTableFrame>& frames, const QString& path, bool createNew, QString* error) {
    // Holds pointers into `frames`, which must stay put until saving ends.
    std::vector<WfTableSheet> sheets;
    for (const WfTableFrame& frame : frames) {
        for (const WfTableData& table : frame.tables)
            sheets.push_back({&table, {}});
        if (!frame.cornerTable.cells.empty())
            sheets.push_back({&frame.cornerTable, "C"});
    }
    return saveTableSheets(sheets, path, createNew, error);
}
