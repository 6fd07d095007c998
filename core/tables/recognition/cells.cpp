#include "core/tables/recognition/cells.h"

#include "core/drawing/box_index.h"
#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/grid.h"

#include <QDebug>

namespace {

/// A window over a whole plan would ask for many millions.
constexpr size_t kMostCells = 1'000'000, kMostColumns = 16'384;

/// Finds the pieces of a grid line that cover an interval.
class Border {
public:
    explicit Border(const WfGridLine& line) : m_line(line) {
        double reach = -HUGE_VAL;
        for (const WfGridSegment& segment : line)
            m_reach.push_back(reach = std::max(reach, segment.to));
        const auto [low, high] =
            std::minmax_element(line.begin(), line.end(), [](const auto& a, const auto& b) { return a.at < b.at; });
        m_middle = (low->at + high->at) / 2;
    }

    /// The first piece that covers so much of it; null when none does.
    const WfGridSegment* covering(double from, double to, double length) const {
        const size_t first = std::lower_bound(m_reach.begin(), m_reach.end(), from) - m_reach.begin();
        for (size_t i = first; i < m_line.size() && m_line[i].from <= to; ++i) {
            if (std::min(m_line[i].to, to) - std::max(m_line[i].from, from) >= length)
                return &m_line[i];
        }
        return nullptr;
    }
    double placeOf(const WfGridSegment* piece) const { return piece ? piece->at : m_middle; }

private:
    const WfGridLine& m_line;
    std::vector<double> m_reach; ///< The furthest end up to each piece.
    double m_middle;
};

std::vector<Border> bordersOf(const WfGridLines& lines) {
    return {lines.begin(), lines.end()};
}

WfTableCell cellBetween(const Border& above, const Border& below, const Border& right, double left, double end) {
    // The upper border may be a mere stub, the lower one must cover half the cell.
    const WfGridSegment* top = above.covering(left, end, 0.01);
    const WfGridSegment* bottom = below.covering(left, end, (end - left) / 2);
    const double low = below.placeOf(bottom), high = above.placeOf(top);
    WfTableCell cell;
    cell.topBorderFound = top;
    cell.bottomBorderFound = bottom;
    cell.bottomOpen = !bottom;
    cell.rightOpen = !right.covering(low, high, (high - low) / 2);
    cell.rect = {{left, low}, {end, high}};
    return cell;
}

/// Row by row.
WfTableCells buildCells(const WfTableGridBuilder& grid) {
    const WfGridLines &rows = grid.horizontalGroups, &columns = grid.verticalGroups;
    if (rows.size() < 2 || columns.size() < 2)
        return {};
    const size_t width = columns.size() - 1, height = rows.size() - 1;
    if (width > kMostColumns || width * height > kMostCells) {
        qInfo("A table of %zu by %zu cells is left out.", height, width);
        return {};
    }
    const std::vector<Border> rowBorders = bordersOf(rows), columnBorders = bordersOf(columns);
    WfTableCells cells;
    cells.reserve(width * height);
    for (size_t row = 0; row < height; ++row) {
        for (size_t column = 0; column < width; ++column) {
            cells.push_back(cellBetween(rowBorders[row], rowBorders[row + 1], columnBorders[column + 1],
                                        columns[column].front().at, columns[column + 1].front().at));
            cells.back().row = int(row);
            cells.back().column = int(column);
        }
    }
    return cells;
}

/// Joins each cell with its right neighbour where no border lies between, then with the one below of equal width.
/// The cells lie in a full grid of `width` columns.
void mergeCells(WfTableCells& cells, size_t width) {
    std::vector<bool> isTaken(cells.size());
    for (size_t i = 0; i < cells.size(); ++i) {
        WfTableCell& cell = cells[i];
        for (size_t next = i + 1; !isTaken[i] && cell.rightOpen && next % width != 0; ++next) {
            const WfTableCell& right = cells[next];
            cell.columnSpan += right.columnSpan;
            cell.rightOpen = right.rightOpen;
            cell.rect.addPoint({right.rect.maxPoint().x, cell.rect.minPoint().y});
            isTaken[next] = true;
        }
    }
    for (size_t i = 0; i < cells.size(); ++i) {
        WfTableCell& cell = cells[i];
        for (size_t next = i + width; !isTaken[i] && cell.bottomOpen && next < cells.size(); next += width) {
            const WfTableCell& below = cells[next];
            if (isTaken[next] || below.columnSpan != cell.columnSpan)
                break;
            cell.rowSpan += below.rowSpan;
            cell.bottomOpen = below.bottomOpen;
            cell.rect.addPoint({cell.rect.minPoint().x, below.rect.minPoint().y});
            isTaken[next] = true;
        }
    }
    removeMarked(cells, isTaken);
}

/// Puts texts into cells, each into the first that takes it. Cells level with its middle come first, since a text may
/// be a little taller than its row.
class TextPlacer {
public:
    TextPlacer(WfTableCells& cells, const WfTableIdentifyOptions& options)
        : m_cells(cells), m_options(options),
          m_index(cells, [](const WfTableCell& cell) { return validRectOf(cell); }) {}

    bool place(const WfTableText& text) const {
        std::vector<size_t> near = m_index.near(text.rect);
        std::stable_partition(near.begin(), near.end(),
                              [&](size_t i) { return isLevelWith(m_cells[i].rect, text.rect); });
        const int mode = m_options.textInCellMode;
        for (const size_t i : near) {
            if (!takes(m_cells[i], text.rect))
                continue;
            const bool mayBeTitle = m_cells[i].row == 0 && mode != WfTableIdentifyOptions::kMostlyInside;
            return !(mayBeTitle && liesAbove(text.rect, m_cells[i])) && put(text, m_cells[i]);
        }
        const auto touches = [&](size_t i) { return m_cells[i].rect.intersects(text.rect); };
        const auto found = std::find_if(near.begin(), near.end(), touches);
        return found != near.end() && !liesAbove(text.rect, m_cells[*found]) && put(text, m_cells[*found]);
    }

private:
    /// Uneven borders may leave a cell less than nothing.
    static OdGeExtents2d validRectOf(const WfTableCell& cell) {
        OdGeExtents2d rect(cell.rect.minPoint(), cell.rect.minPoint());
        rect.addPoint(cell.rect.maxPoint());
        return rect;
    }

    /// A text on the line between two cells belongs to the upper one, however its middle is rounded.
    static bool isLevelWith(const OdGeExtents2d& cell, const OdGeExtents2d& text) {
        const double middle = text.center().y, slack = 0.01 * heightOf(text);
        return middle >= cell.minPoint().y - slack && middle <= cell.maxPoint().y + slack;
    }

    static bool liesAbove(const OdGeExtents2d& text, const WfTableCell& cell) {
        return !cell.rect.contains(text.center()) && text.center().y > cell.rect.maxPoint().y;
    }

    static bool put(const WfTableText& text, WfTableCell& cell) {
        cell.addText(text.rect, text.text);
        return true;
    }

    bool takes(const WfTableCell& cell, const OdGeExtents2d& text) const {
        if (!cell.containsText(text, m_options.textInCellMode))
            return false;
        return m_options.mergeCells || cell.topBorderFound || cell.bottomBorderFound ||
               cell.containsText(text, WfTableIdentifyOptions::kCentreInside);
    }

    WfTableCells& m_cells;
    const WfTableIdentifyOptions& m_options;
    WfBoxIndex m_index;
};

/// Lone dots come last, so that they find the line that they belong to.
std::vector<size_t> placeTexts(const WfTableTexts& texts, WfTableCells& cells, const WfTableIdentifyOptions& options) {
    const TextPlacer placer(cells, options);
    std::vector<size_t> unplaced;
    for (const bool areDots : {false, true}) {
        for (size_t i = 0; i < texts.size(); ++i) {
            if ((texts[i].text == ".") == areDots && !placer.place(texts[i]))
                unplaced.push_back(i);
        }
    }
    std::sort(unplaced.begin(), unplaced.end());
    return unplaced;
}

} // namespace

WfTableData buildTableFromGrid(const WfTableGridBuilder& grid, const WfTableIdentifyOptions& options,
                               std::vector<size_t>* unplaced) {
    WfTableData table;
    table.cells = buildCells(grid);
    if (options.mergeCells && !table.cells.empty())
        mergeCells(table.cells, grid.verticalGroups.size() - 1);
    for (WfTableCell& cell : table.cells)
        cell.rightOpen = cell.bottomOpen = false;
    if (!table.cells.empty()) {
        for (const WfGridLine& column : grid.verticalGroups)
            table.columnEdges.push_back(column.front().at);
    }
    const std::vector<size_t> left = placeTexts(grid.texts, table.cells, options);
    if (!options.debugFolder.isEmpty()) {
        for (const size_t i : left)
            qDebug() << "text not in cell:" << grid.texts[i].text;
    }
    if (unplaced)
        *unplaced = left;
    return table;
}
