#pragma once

#include <QByteArrayList>
#include <QString>

#include <optional>
#include <vector>

/// A worksheet of texts in bordered, centred cells. Rows and columns count from 0.
struct WfTextSheet {
    struct Cell {
        int row, column, rowSpan, columnSpan;
        QString text; ///< Stays a text, whatever it looks like.
    };
    std::vector<Cell> cells;
    std::vector<double> columnWidths; ///< In characters; 0 for the usual width.
    std::vector<double> rowHeights;   ///< In points; the same.
};

/// The part of a workbook that holds the sheet; nothing when it is larger than a worksheet may be. `style` is that of
/// all cells in the workbook's table, 0 for none.
std::optional<QByteArray> sheetXml(const WfTextSheet& sheet, int style, const QString& mainNamespace);
