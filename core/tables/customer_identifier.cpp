/*
 * Recognises framed sheets among picked entities and reads the tables, the name and the notes of
 * each. Texts and lines from the entity set lead to the borders, and the borders share out the
 * pooled content among the frames. Within a frame the order counts: the title block comes before
 * the tables, which copy its name, and the notes come last, because texts that no cell took go
 * back to the frame first.
 */
#include "core/tables/customer_identifier.h"

#include "core/tables/recognition/cells.h"
#include "core/tables/recognition/debug_images.h"
#include "core/tables/recognition/frame_content.h"
#include "core/tables/recognition/frames/frame_finder.h"
#include "core/tables/recognition/grid.h"
#include "core/tables/recognition/regions.h"
#include "core/tables/recognition/titles.h"

#include <QDebug>

namespace {

// The title block is stored once it yields a name; otherwise the frame keeps its corner table as
// it was, and later steps pass over one without cells. A name must come with a set `cornerArea`,
// which is dereferenced here.
void nameFrame(WfTableFrame& frame, const WfTableIdentifyOptions& options) {
    WfTableData table = buildCornerTable(frame, options);
    table.name = cornerTableName(table.cells);
    if (table.name.isEmpty())
        return;
    table.rect = *frame.cornerArea;
    frame.cornerTable = std::move(table);
}

/// Builds the grid of a region. One that lacks a side is closed and built again with wide tolerance; then nothing tells
/// which borders are missing on purpose, so its cells stay apart.
WfTableGridBuilder gridOf(WfTableFrame& frame, WfTableRegion& region, WfTableIdentifyOptions& options) {
    constexpr double kClosedTolerance = 1.5;
    WfTableGridBuilder grid;
    grid.build(region.lines, region.texts, options.tolerance, /*moveToOrigin*/ false, /*cleanUp*/ true);
    const WfTableLines added = grid.addMissingBorders(frame.texts);
    if (added.empty())
        return grid;
    // The new borders join the region's own lines, so that the second build gets them as well.
    region.lines.insert(region.lines.end(), added.begin(), added.end());
    growRegion(frame, region);
    grid.build(region.lines, region.texts, kClosedTolerance, /*moveToOrigin*/ false, /*cleanUp*/ true);
    options.mergeCells = false;
    return grid;
}

// `options` is taken by value: gridOf may switch merging off for this region, and the next region
// must start from the caller's choice again.
void addTable(WfTableFrame& frame, WfTableRegion& region, WfTableIdentifyOptions options) {
    const WfTableGridBuilder grid = gridOf(frame, region, options);
    std::vector<size_t> unplaced;
    WfTableData table = buildTableFromGrid(grid, options, &unplaced);
    if (!tableHasText(table.cells))
        return;
    if (!options.mergeCells)
        splitTwoTextColumns(table, options.tolerance);
    joinSlashTexts(table.cells);
    // Read after gridOf, which may have grown the region.
    table.rect = region.rect;
    // They may be part of a title or a note.
    for (const size_t i : unplaced)
        frame.texts.push_back(grid.texts[i]);
    addTitleRow(frame, table, options);
    table.name = frame.cornerTable.name;
    frame.tables.push_back(std::move(table));
}

void dumpSummary(const std::vector<WfTableFrame>& frames, const QString& folder) {
    std::vector<OdGeExtents2d> sheets, tables;
    OdGeExtents2d area;
    size_t named = 0;
    for (const WfTableFrame& frame : frames) {
        sheets.push_back(frame.frameRect);
        area.addExt(frame.frameRect);
        for (const WfTableData& table : frame.tables)
            tables.push_back(table.rect);
        // `++named` is never zero here, so it merely counts. Three tables and one title block give
        // four rectangles, printed as 3 and 1.
        if (!frame.cornerTable.cells.empty() && ++named)
            tables.push_back(frame.cornerTable.rect);
    }
    WfDebugImage image(folder, "1_final_table_rects", area);
    image.drawRects(sheets, Qt::red);
    image.drawRects(tables, Qt::green);
    qDebug() << "==================================== Frame Count =" << frames.size()
             << " Table Count=" << tables.size() - named << "Anno Count=" << named;
}

} // namespace

std::vector<WfTableFrame> identifyTableFrames(const WfPickRecords& entities, const OdGeMatrix3d& toPlane,
                                              const WfTableIdentifyOptions& options) {
    clearDebugImages(options.debugFolder);
    WfTableEntitySet set(entities, toPlane);
    const WfTableTexts stars = set.collectSymbolTexts();
    WfTablePools pools;
    pools.texts = set.collectTexts(options);
    pools.texts.insert(pools.texts.end(), stars.begin(), stars.end());

    WfEntityIds borderEntities;
    // Fills `borderEntities`, so it must run before collectAllLines, which takes them.
    const std::vector<WfFrameBorder> borders =
        findFrames(set, set.collectLines(), pools.texts, options, borderEntities);
    if (borders.empty())
        return {};
    pools.lines = set.collectAllLines(borderEntities, pools.arrowheads);
    pools.arcs = set.collectArcs();

    std::vector<WfTableFrame> frames = collectFrameContent(borders, pools, options.tolerance);
    for (WfTableFrame& frame : frames) {
        identifyRegions(frame, options);
        nameFrame(frame, options);
        for (WfTableRegion& region : frame.regions)
            addTable(frame, region, options);
        collectFrameNotes(frame);
    }
    if (!options.debugFolder.isEmpty())
        dumpSummary(frames, options.debugFolder);
    return frames;
}
