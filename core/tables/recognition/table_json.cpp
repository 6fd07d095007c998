/*
 * Turns recognised sheets into one JSON document. tableFramesJson walks the sheets, tableArray the
 * tables of a sheet, and tableObject and cellObject build what lies below; finished values are
 * handed upwards and no state is kept between calls. Sheets and tables are numbered from 1 in the
 * order of the output.
 */
#include "core/tables/recognition/table_json.h"

#include "core/tables/recognition/geometry.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

// Gives the lower left corner and then the size, not the opposite corner: a box from (1, 2) to (4,
// 6) becomes "1.0000, 2.0000, 3.0000, 4.0000".
QString rectText(const OdGeExtents2d& rect) {
    const auto number = [](double value) { return QString::number(value, 'f', 4); };
    return QStringList{number(rect.minPoint().x), number(rect.minPoint().y), number(widthOf(rect)),
                       number(heightOf(rect))}
        .join(", ");
}

template <class Texts> QJsonArray textArray(const Texts& texts, QJsonArray array = {}) {
    for (const auto& text : texts)
        array.append(QJsonObject{{"Rect", rectText(text.rect)}, {"Text", text.text}});
    return array;
}

QJsonObject cellObject(const WfTableCell& cell) {
    QJsonArray texts;
    // Passing the array back in joins the texts of all lines into one flat list, so the grouping
    // by line is lost.
    for (const auto& line : cell.textLines)
        texts = textArray(line, texts);
    const QString index =
        QString("%1, %2, %3, %4").arg(cell.row).arg(cell.column).arg(cell.rowSpan).arg(cell.columnSpan);
    return {{"Index", index}, {"Rect", rectText(cell.rect)}, {"Texts", texts}};
}

QJsonObject tableObject(const WfTableData& table, int index) {
    QJsonArray cells;
    for (const WfTableCell& cell : table.cells) {
        // The counts below still come from the full cell list, so they can exceed what "Cells"
        // shows.
        if (!cell.textLines.empty())
            cells.append(cellObject(cell));
    }
    return {{"Cells", cells},
            {"ColCount", tableColumnCount(table.cells)},
            {"RowCount", tableRowCount(table.cells)},
            {"TableIndex", index},
            {"TableRect", rectText(table.rect)}};
}

QJsonArray tableArray(const WfTableFrame& frame) {
    QJsonArray tables;
    for (const WfTableData& table : frame.tables)
        tables.append(tableObject(table, tables.size() + 1));
    // The title block comes last and takes the next number, 3 after two tables. It counts towards
    // "TableCount" too.
    if (!frame.cornerTable.cells.empty())
        tables.append(tableObject(frame.cornerTable, tables.size() + 1));
    return tables;
}

} // namespace

QByteArray tableFramesJson(const std::vector<WfTableFrame>& frames) {
    QJsonArray sheets;
    int tableCount = 0;
    for (const WfTableFrame& frame : frames) {
        const QJsonArray tables = tableArray(frame);
        tableCount += tables.size();
        QJsonObject sheet{
            {"FrameIndex", sheets.size() + 1}, {"FrameRect", rectText(frame.frameRect)}, {"Tables", tables}};
        if (!frame.notes.empty())
            sheet["FrameTexts"] = textArray(frame.notes);
        sheets.append(sheet);
    }
    const QJsonObject root{{"FrameCount", sheets.size()},
                           {"Message", "此文件由翎岫生成。"}, // not translated: programs read it
                           {"NotInFrameElements", QJsonArray()},
                           {"TableCount", tableCount},
                           {"TableFrames", sheets}};
    return QJsonDocument(root).toJson();
}
