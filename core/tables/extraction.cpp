#include "core/tables/extraction.h"

#include "core/tables/customer_identifier.h"
#include "core/tables/recognition/user_system.h"
#include "core/tables/simple_identifier.h"
#include "core/tables/table_sheets.h"

std::optional<WfTableData> extractTable(const WfTablePick& pick, const OdDbDatabase& database) {
    std::optional<WfTableData> table;
    identifyInWorldOrUserSystem(database, [&](const OdGeMatrix3d& toPlane) {
        WfTableWindow window;
        std::transform(pick.window.begin(), pick.window.end(), window.begin(),
                       [&](const OdGePoint3d& corner) { return (toPlane * corner).convert2d(); });
        table = identifySimpleTable(pick.entities, window, toPlane);
        return table.has_value();
    });
    return table;
}

std::vector<WfTableFrame> extractTableFrames(const WfPickRecords& entities, const OdDbDatabase& database,
                                             const WfTableIdentifyOptions& options,
                                             const std::function<void()>& beforeRetry) {
    std::vector<WfTableFrame> frames;
    identifyInWorldOrUserSystem(database, [&](const OdGeMatrix3d& toPlane) {
        if (!toPlane.isIdentity())
            beforeRetry();
        frames = identifyTableFrames(entities, toPlane, options);
        return !frames.empty();
    });
    return frames;
}

bool saveTableFrames(const std::vector<WfTableFrame>& frames, const QString& path, bool createNew, QString* error) {
    std::vector<WfTableSheet> sheets;
    for (const WfTableFrame& frame : frames) {
        for (const WfTableData& table : frame.tables)
            sheets.push_back({&table, {}});
        if (!frame.cornerTable.cells.empty())
            sheets.push_back({&frame.cornerTable, "C"});
    }
    return saveTableSheets(sheets, path, createNew, error);
}
