/*
 * Writes tables as worksheets into a new or an existing workbook, which is saved as the last step.
 */
#include "core/tables/table_sheets.h"

#include "core/spreadsheet/sheet_names.h"
#include "core/spreadsheet/workbook_file.h"

#include <QFileInfo>

namespace {

WfTextSheet textSheetOf(const WfTableData& table) {
    WfTextSheet sheet;
    sheet.cells.reserve(table.cells.size());
    for (const WfTableCell& cell : table.cells)
        sheet.cells.push_back({cell.row, cell.column, cell.rowSpan, cell.columnSpan, cell.text()});
    sheet.columnWidths = tableColumnWidths(table.cells);
    sheet.rowHeights = tableRowHeights(table.cells);
    return sheet;
}

} // namespace

bool saveTableSheets(const std::vector<WfTableSheet>& sheets, const QString& path, bool createNew, QString* error) {
    // An empty file is what a save dialog may leave of a new name.
    const bool isNew = createNew || QFileInfo(path).size() == 0;
    // A path without a file has size 0 too, so it also starts a new workbook.
    std::optional<WfWorkbookFile> book = isNew ? WfWorkbookFile::createEmpty() : WfWorkbookFile::open(path);
    if (!book) {
        if (error)
            *error = QFileInfo(path).isReadable() ? "Damaged file" : "Permission denied";
        return false;
    }
    // Starts from the names already in the workbook, so that new sheets can be named with regard
    // to them.
    WfSheetNames names(book->sheetNames());
    // A workbook needs at least one worksheet, hence the empty one.
    if (sheets.empty() && !book->addSheet(names.next({}), {}))
        return false;
    // A sheet that cannot be added returns before the save, and leaves `error` untouched.
    for (const auto& [table, suffix] : sheets) {
        if (!book->addSheet(names.next(table->name, suffix), textSheetOf(*table)))
            return false;
    }
    return book->save(path, error);
}
