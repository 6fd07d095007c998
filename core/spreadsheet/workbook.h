#pragma once

#include <QRect>
#include <QString>

#include <memory>

/// How a cell looks.
struct WfCellStyle {
    Qt::Edges borders;
    Qt::Alignment alignment;
    /// A spreadsheet's format code, such as "0.00", or "@" for text; empty for the general one.
    QString numberFormat;
};

/// A new .xlsx workbook of one sheet, kept in memory until it is saved. Rows and columns count from 0. What lies
/// outside the limits of a sheet makes save() fail.
class WfWorkbook {
public:
    /// Good for the workbook that made it.
    enum class Style : size_t {};

    /// Without a name, or with one that spreadsheets refuse, the sheet gets one that they accept.
    explicit WfWorkbook(const QString& sheetName = {});
    ~WfWorkbook();

    Style addStyle(const WfCellStyle& style);
    /// The same, blue and underlined.
    Style addLinkStyle(const WfCellStyle& style);

    /// Stays a text, whatever it looks like. An empty one gives a blank cell.
    void writeText(int row, int column, const QString& text, Style style);
    void writeNumber(int row, int column, double number, Style style);
    /// `result` is for readers that don't calculate. Spreadsheets run formulas: never pass on a stranger's text.
    void writeFormula(int row, int column, const QString& formula, double result, Style style);
    /// Only the text, once the sheet has as many links as it may hold.
    void writeLink(int row, int column, const QString& url, const QString& text, Style style);
    /// x is the column, y the row. Write the top left cell afterwards.
    void mergeCells(const QRect& cells, Style style);
    /// In digits.
    void setColumnWidth(int column, double width);
    /// The rows fold away under the one above them.
    void groupRows(int first, int last);

    /// Replaces the file only by a complete one. The workbook is used up afterwards. `error` gets what the kit says of
    /// a file that can't be written.
    [[nodiscard]] bool save(const QString& fileName, QString* error = nullptr);

private:
    struct Data;
    std::unique_ptr<Data> m_data;
};
