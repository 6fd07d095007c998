#pragma once

#include <QString>

#include <optional>

class WfQuantityBaseTreeModel;

/// Writes a table as it is shown to an .xlsx file; false when that fails, and then an older file stays. With
/// `linkedDrawing` a title row names that drawing, and a last column links each item back to its mark. The sheet is
/// named after the layout, which is all that a table covers.
[[nodiscard]] bool writeQuantityWorkbook(const WfQuantityBaseTreeModel& rows, const QString& path,
                                         const std::optional<QString>& linkedDrawing = {}, QString* error = nullptr);
