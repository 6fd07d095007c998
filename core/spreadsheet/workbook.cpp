#include "core/spreadsheet/workbook.h"

#include "core/spreadsheet/cell_text.h"
#include "core/spreadsheet/sheet_names.h"
#include "kit/base/error.h"
#include "kit/base/stream.h"

#include <QTemporaryDir>

#include <xlsxwriter.h>

#include <cerrno>

namespace {

constexpr int kMostLinks = 65530;

constexpr std::pair<Qt::Edge, void (*)(lxw_format*, uint8_t)> kBorderSetters[] = {{Qt::LeftEdge, format_set_left},
                                                                                  {Qt::RightEdge, format_set_right},
                                                                                  {Qt::TopEdge, format_set_top},
                                                                                  {Qt::BottomEdge, format_set_bottom}};

constexpr std::pair<Qt::AlignmentFlag, lxw_format_alignments> kAlignments[] = {
    {Qt::AlignLeft, LXW_ALIGN_LEFT},
    {Qt::AlignHCenter, LXW_ALIGN_CENTER},
    {Qt::AlignRight, LXW_ALIGN_RIGHT},
    {Qt::AlignTop, LXW_ALIGN_VERTICAL_TOP},
    {Qt::AlignVCenter, LXW_ALIGN_VERTICAL_CENTER},
    {Qt::AlignBottom, LXW_ALIGN_VERTICAL_BOTTOM}};

/// The library's columns have 16 bits: one beyond them must stay out of range.
lxw_col_t sheetColumn(int column) {
    return lxw_col_t(std::min<unsigned>(column, LXW_COL_MAX));
}

} // namespace

struct WfWorkbook::Data {
    explicit Data(const QString& sheetName)
        : sheet(workbook_add_worksheet(book.get(), qUtf8Printable(WfSheetNames({}).next(sheetName)))) {}

    void check(lxw_error error) { hasFailed |= error != LXW_NO_ERROR; }
    lxw_format* format(Style style) const { return formats.at(size_t(style)); }

    /// The library writes to a file only, and in place.
    QTemporaryDir folder;
    QString draft = folder.filePath("draft.xlsx");
    std::unique_ptr<lxw_workbook, void (*)(lxw_workbook*)> book{workbook_new(QFile::encodeName(draft).constData()),
                                                                lxw_workbook_free};
    lxw_worksheet* sheet;
    std::vector<lxw_format*> formats;
    int linkCount = 0;
    bool hasFailed = !folder.isValid();
};

WfWorkbook::WfWorkbook(const QString& sheetName) : m_data(std::make_unique<Data>(sheetName)) {
    // Printed, a row stays on one page.
    worksheet_fit_to_pages(m_data->sheet, 1, 0);
}

WfWorkbook::~WfWorkbook() = default;

WfWorkbook::Style WfWorkbook::addStyle(const WfCellStyle& style) {
    lxw_format* format = workbook_add_format(m_data->book.get());
    for (const auto& [edge, setBorder] : kBorderSetters)
        if (style.borders & edge)
            setBorder(format, LXW_BORDER_THIN);
    for (const auto& [flag, alignment] : kAlignments)
        if (style.alignment & flag)
            format_set_align(format, alignment);
    constexpr int kBuiltInTextFormat = 49;
    if (style.numberFormat == "@")
        format_set_num_format_index(format, kBuiltInTextFormat);
    else if (!style.numberFormat.isEmpty())
        format_set_num_format(format, qUtf8Printable(style.numberFormat));
    m_data->formats.push_back(format);
    return Style(m_data->formats.size() - 1);
}

WfWorkbook::Style WfWorkbook::addLinkStyle(const WfCellStyle& style) {
    const Style added = addStyle(style);
    format_set_font_color(m_data->format(added), LXW_COLOR_BLUE);
    format_set_underline(m_data->format(added), LXW_UNDERLINE_SINGLE);
    return added;
}

void WfWorkbook::writeText(int row, int column, const QString& text, Style style) {
    m_data->check(worksheet_write_string(m_data->sheet, row, sheetColumn(column), qUtf8Printable(storableText(text)),
                                         m_data->format(style)));
}

void WfWorkbook::writeNumber(int row, int column, double number, Style style) {
    m_data->check(worksheet_write_number(m_data->sheet, row, sheetColumn(column), number, m_data->format(style)));
}

void WfWorkbook::writeFormula(int row, int column, const QString& formula, double result, Style style) {
    m_data->check(worksheet_write_formula_num(m_data->sheet, row, sheetColumn(column), qUtf8Printable(formula),
                                              m_data->format(style), result));
}

void WfWorkbook::writeLink(int row, int column, const QString& url, const QString& text, Style style) {
    if (++m_data->linkCount > kMostLinks) {
        writeText(row, column, text, style);
        return;
    }
    m_data->check(worksheet_write_url_opt(m_data->sheet, row, sheetColumn(column), qUtf8Printable(url),
                                          m_data->format(style), qUtf8Printable(storableText(text)), nullptr));
}

void WfWorkbook::mergeCells(const QRect& cells, Style style) {
    if (cells.size() != QSize(1, 1))
        m_data->check(worksheet_merge_range(m_data->sheet, cells.top(), sheetColumn(cells.left()), cells.bottom(),
                                            sheetColumn(cells.right()), "", m_data->format(style)));
}

void WfWorkbook::setColumnWidth(int column, double width) {
    m_data->check(worksheet_set_column(m_data->sheet, sheetColumn(column), sheetColumn(column), width, nullptr));
}

void WfWorkbook::groupRows(int first, int last) {
    worksheet_outline_settings(m_data->sheet, /*visible*/ true, /*symbols below*/ false, /*symbols right*/ true,
                               /*automatic styles*/ false);
    lxw_row_col_options options{};
    options.level = 1;
    for (int row = first; row <= last; ++row)
        m_data->check(worksheet_set_row_opt(m_data->sheet, row, LXW_DEF_ROW_HEIGHT, nullptr, &options));
}

bool WfWorkbook::save(const QString& fileName, QString* error) {
    const std::unique_ptr<Data> data = std::move(m_data);
    QFile draft(data->draft);
    errno = 0;
    if (data->hasFailed || workbook_close(data->book.release()) != LXW_NO_ERROR || !draft.open(QIODevice::ReadOnly)) {
        if (error && errno != 0)
            *error = QString("Can't write file \"%1\": %2").arg(data->draft, qt_error_string(errno));
        return false;
    }
    const QByteArray bytes = draft.readAll();
    if (bytes.size() != draft.size())
        return false;
    try {
        odReplaceFile(fileName, bytes);
        return true;
    } catch (const OdError& failure) {
        if (error)
            *error = failure.description();
        return false;
    }
}
