/*
 * Draws a table from its block when that holds entities, and otherwise from the group codes of its
 * cells. Grid replays those groups in order: what comes before the first 171 describes the head,
 * and each 171 opens a cell that the groups after it fill. The borders gathered there then become
 * a box for each cell that isn't covered, and drawCell strokes the box and sets the text into it
 * as a paragraph.
 */
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/text_drawing_p.h"

namespace {

struct Cell {
    OdString text;
    bool covered = false; ///< By a neighbour that spans it.
    size_t columns = 1, rows = 1;
    double textHeight = 0;
    int16_t attachment = 5;
};

/// What the groups of a table say of its cells.
struct Grid {
    explicit Grid(const OdResBufChain& groups) {
        for (const OdResBuf& group : groups) {
            if (group.restype() == 171)
                cells.emplace_back();
            else if (cells.empty())
                readHead(group);
            else
                readCell(group, cells.back());
        }
    }

    OdGeVector3d direction = OdGeVector3d::kXAxis;
    // Both begin with 0, so each has one border more than there are columns or rows. Row heights 2
    // and 3 give ys of 0, -2 and -5.
    std::vector<double> xs{0}, ys{0}; ///< The borders, from the upper left corner.
    double lowestRow = HUGE_VAL;
    std::vector<Cell> cells; ///< Row by row.

private:
    void readHead(const OdResBuf& group) {
        switch (group.restype()) {
        case 11: direction = group.getPoint3d().asVector(); break;
        case 141:
            ys.push_back(ys.back() - group.getDouble());
            lowestRow = std::min(lowestRow, group.getDouble());
            break;
        case 142: xs.push_back(xs.back() + group.getDouble()); break;
        }
    }

    static void readCell(const OdResBuf& group, Cell& cell) {
        switch (group.restype()) {
        case 1:
        case 2:
        case 3: cell.text += group.getString(); break;
        case 302: cell.text = group.getString(); break; // The value as it is shown.
        // The first positive height of a cell wins over later ones.
        case 140: cell.textHeight = cell.textHeight > 0 ? cell.textHeight : group.getDouble(); break;
        case 170: cell.attachment = std::clamp<int16_t>(group.getInt16(), 1, 9); break;
        case 173: cell.covered = group.getBool(); break;
        case 175: cell.columns = std::max(1, group.getInt32()); break;
        case 176: cell.rows = std::max(1, group.getInt32()); break;
        }
    }
};

void drawCell(Painter& painter, const Cell& cell, const TextPlane& plane, const OdTextBox& box, double usualHeight,
              const OdGiStyle& style) {
    painter.path(plane.outline(box), undashed(style));
    MTextData data;
    data.text = cell.text;
    data.textHeight = cell.textHeight > 0 ? cell.textHeight : usualHeight;
    data.attachment = cell.attachment;
    const double margin = data.textHeight / 3;
    data.width = box.width() - 2 * margin;
    // Attachments count row by row from the upper left: 6 gives across 2 and down 1, which hangs
    // the text on the right margin, half way down.
    const int across = (cell.attachment - 1) % 3, down = (cell.attachment - 1) / 3;
    ParagraphText text(painter, data);
    text.plane = plane.movedTo(box.left + margin + data.width * across / 2,
                               box.top - margin - (box.top - box.bottom - 2 * margin) * down / 2);
    text.draw(style);
}

} // namespace

void draw(Painter& painter, const TableData& table, const OdGiStyle& style) {
    if (const auto* block = table.block.data<BlockRecordData>(); block && !block->entities.empty())
        return draw(painter, static_cast<const BlockReferenceData&>(table), style);

    const Grid grid(table.cells.groups);
    const size_t columns = grid.xs.size() - 1, rows = grid.ys.size() - 1;
    const TextPlane plane =
        TextPlane::along(OdGeMatrix3d::planeToWorld(table.normal) * table.position, table.normal, grid.direction);
    // Surplus cells are ignored. Without columns or rows the product is 0, so the division by
    // columns isn't reached.
    for (size_t i = 0; i < std::min(grid.cells.size(), columns * rows); ++i) {
        const Cell& cell = grid.cells[i];
        if (cell.covered)
            continue;
        const size_t column = i % columns, row = i / columns;
        // A span that reaches past the table ends at its last border: 3 rows from row 1 of 3 stop
        // at border 3, not 4.
        const OdTextBox box{grid.xs[column], grid.ys[std::min(row + cell.rows, rows)],
                            grid.xs[std::min(column + cell.columns, columns)], grid.ys[row]};
        drawCell(painter, cell, plane, box, grid.lowestRow / 2, style);
    }
}
