#pragma once

#include "core/spreadsheet/sheet_xml.h"

#include <QStringList>

#include <memory>

/// An .xlsx workbook of any program, to which worksheets are added at the end. All else stays as it is: formulas,
/// charts, styles.
class WfWorkbookFile {
public:
    /// Without worksheets, of which a finished workbook needs one.
    static WfWorkbookFile createEmpty();
    /// Nothing for what is no workbook that we can add to.
    static std::optional<WfWorkbookFile> open(const QString& path);

    /// Of all its sheets.
    QStringList sheetNames() const;
    /// The name must be free and allowed: see WfSheetNames.
    [[nodiscard]] bool addSheet(const QString& name, const WfTextSheet& sheet);
    /// Replaces the file only by a complete one. The workbook is used up afterwards. `error` gets what the kit says of
    /// a file that can't be written.
    [[nodiscard]] bool save(const QString& path, QString* error = nullptr);

private:
    struct Parts;
    explicit WfWorkbookFile(std::shared_ptr<Parts> parts) : m_parts(std::move(parts)) {}

    std::shared_ptr<Parts> m_parts;
};
