/*
 * Guesses from the size of letters how much a drawing must be enlarged to look like a sheet in
 * millimetres, and brings results back by dividing their lengths by the same factor. Lengths and
 * places are scaled, while texts, spans and angles stay as they are.
 */
#include "core/tables/recognition/sheet_unit.h"

#include "core/tables/recognition/geometry.h"
#include "kit/db/records/texts.h"

namespace {

// Counts the letters as large as their transform shows them. 0 means that there is no usable
// height, and sheetUnitOf() then leaves the record out. `entity` must not be null.
double letterHeightOf(const WfPickRecord& record) {
    const EntityData& entity = record.entity->data();
    const auto* text = entity.as<TextData>();
    const auto* paragraph = entity.as<MTextData>();
    const double height = text ? text->height : paragraph ? paragraph->textHeight : 0;
    return height > 0 ? height * record.transform->getCsYAxis().length() : 0;
}

void scaleBack(OdGeExtents2d& rect, double unit) {
    // A box that was never filled has no corners to scale and stays invalid.
    if (rect.isValidExtents())
        rect = {rect.minPoint() * (1 / unit), rect.maxPoint() * (1 / unit)};
}

} // namespace

double sheetUnitOf(const WfPickRecords& entities) {
    constexpr double kUnits[] = {1, 10, 25.4, 100, 304.8, 1000}, kUsualHeight = 3.16;
    std::vector<double> heights;
    for (const WfPickRecord& record : entities) {
        if (const double height = record.entity ? letterHeightOf(record) : 0; height > 0)
            heights.push_back(height);
    }
    if (heights.empty())
        return 1;
    const double middle = middleOne(std::move(heights));
    // So letters from 1 to 10 count as those of a sheet in millimetres.
    const auto misfit = [&](double unit) { return std::abs(std::log(middle * unit / kUsualHeight)); };
    // The logarithm makes half and double the usual height equally bad. Letters 0.125 high become
    // 3.175 with 25.4, but 1.25 with 10 and 12.5 with 100, so 25.4 is chosen. On a tie the smaller
    // unit wins.
    return *std::min_element(std::begin(kUnits), std::end(kUnits),
                             [&](double a, double b) { return misfit(a) < misfit(b); });
}

WfTableData inDrawingUnits(WfTableData table, double unit) {
    scaleBack(table.rect, unit);
    for (double& edge : table.columnEdges)
        edge /= unit;
    for (WfTableCell& cell : table.cells) {
        scaleBack(cell.rect, unit);
        for (auto& line : cell.textLines) {
            for (WfCellText& piece : line)
                scaleBack(piece.rect, unit);
        }
    }
    return table;
}

WfTableFrame inDrawingUnits(WfTableFrame frame, double unit) {
    // Starts from an empty frame, so a field that isn't set below is lost.
    WfTableFrame result;
    result.frameRect = frame.frameRect;
    scaleBack(result.frameRect, unit);
    for (WfTableData& table : frame.tables)
        result.tables.push_back(inDrawingUnits(std::move(table), unit));
    result.cornerTable = inDrawingUnits(std::move(frame.cornerTable), unit);
    result.notes = std::move(frame.notes);
    for (WfTableText& note : result.notes) {
        scaleBack(note.rect, unit);
        // An unknown height is below 0 and stays so after the division.
        note.height /= unit;
    }
    return result;
}
