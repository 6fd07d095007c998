#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/frame.h"
#include "core/tables/recognition/options.h"

#include <array>
#include <functional>

// Recognition along the axes of the world and, where that finds little, along those of the user's coordinate system.

/// What a user has opened a window around.
struct WfTablePick {
    WfPickRecords entities;
    std::array<OdGePoint3d, 4> window; ///< Its corners, in order.
};

/// The table that the picked entities draw.
std::optional<WfTableData> extractTable(const WfTablePick& pick, const OdDbDatabase& database);

/// The framed sheets that they draw. `beforeRetry` is called before the user's axes are tried.
std::vector<WfTableFrame> extractTableFrames(
    const WfPickRecords& entities, const OdDbDatabase& database, const WfTableIdentifyOptions& options,
    const std::function<void()>& beforeRetry = [] {});

/// A worksheet for each table and each title block that has a name. Unless `createNew` is set, they go to the end of
/// the workbook that is there. On false the file is as it was, and `error` may tell why.
[[nodiscard]] bool saveTableFrames(const std::vector<WfTableFrame>& frames, const QString& path, bool createNew,
                                   QString* error = nullptr);
