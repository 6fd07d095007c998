#pragma once

#include "core/tables/recognition/records.h"

/// A table on its way to a worksheet.
struct WfTableSheet {
    const WfTableData* table;
    QString nameSuffix;
};

/// Writes a worksheet for each table, or one that is empty. Unless `createNew` is set, they go to the end of the
/// workbook that is there. On false the file is as it was, and `error` may tell why; so it is when it is no workbook.
[[nodiscard]] bool saveTableSheets(const std::vector<WfTableSheet>& sheets, const QString& path, bool createNew,
                                   QString* error = nullptr);
