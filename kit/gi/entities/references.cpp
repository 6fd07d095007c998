/*
 * Draws block references: the block once for each cell of an array, the clip frame where it is
 * wanted, then the attributes. forEachCell() supplies the transform of each cell to both
 * drawCells() and drawAttributes(), so the two agree on the cells. The attributes don't depend on
 * the block and are drawn even if it can't be.
 */
#include "kit/db/database.h"
#include "kit/db/xdata.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/external_references.h"

namespace {

/// The boundary that a reference is clipped to, in the coordinates of its block; empty when it isn't clipped.
OdGiPath clipOf(const BlockReferenceData& reference) {
    const auto* filter = spatialFilterOf(reference).data<SpatialFilterData>();
    if (!filter || !filter->enabled || filter->points.size() < 2)
        return {};
    // The stored matrix leads to the boundary's plane, so its inverse brings the points out of it,
    // and the second matrix then takes them into the block. The identity stands in for a matrix
    // that can't be inverted.
    const OdGeMatrix3d fromBoundary = matrixOfRows(filter->toBoundary).tryInverse().value_or(OdGeMatrix3d());
    return boundaryOf(filter->points, matrixOfRows(filter->inverseInsert) * fromBoundary);
}

// The frame is taken by value because it is transformed here, while the caller uses the same clip
// for further cells.
void drawClipFrame(Painter& painter, OdGiPath frame, const OdGeMatrix3d& transform, const OdGiStyle& style) {
    const int mode = painter.vars().xclipframe; // 0 hidden, 1 shown and plotted, 2 only shown.
    if (mode == 0 || frame.empty() || painter.options.regenType != kOdGiStandardDisplay)
        return;
    frame.transformBy(transform);
    painter.path(frame, withRole(undashed(style), mode == 1 ? OdGiRole::Frame : OdGiRole::ScreenFrame));
}

/// One for each cell of an array; a plain reference has a single one.
template <class Draw> void forEachCell(const BlockReferenceData& reference, Draw draw) {
    const auto* array = reference.as<MInsertBlockData>();
    // A count of 0 is taken as 1, so that the reference still shows.
    const int columns = array ? std::max<int>(1, array->columns) : 1, rows = array ? std::max<int>(1, array->rows) : 1;
    // Cells run along the rows: with 3 columns, cell 4 is column 1 of row 1. The limit cuts off
    // the last cells.
    for (int cell = 0; cell < std::min(columns * rows, kMostArrayCells); ++cell)
        draw(blockTransformOf(reference, cell % columns, cell / columns));
}

void drawCells(Painter& painter, const BlockReferenceData& reference, const BlockRecordData& block,
               const OdGiStyle& style) {
    OdGiInstance instance{reference.block};
    OdGeMatrix3d fromExternal;
    // An external reference without entities of its own borrows the model space of the other
    // drawing.
    if (block.isXref && block.entities.empty()) {
        instance.block = odgiExternalModelSpace(reference.block);
        if (instance.block.isNull())
            return;
        // Moves that drawing's insertion base onto the block's base point: from (3, 0, 0) to the
        // origin is a shift of -3 in x.
        fromExternal = OdGeMatrix3d::translation(block.basePoint - instance.block.database()->header().model.insbase);
    }
    const OdGiPath clip = clipOf(reference);
    // Only points to the local path, which must therefore outlive the loop below.
    instance.clip = {&clip, clip.empty() ? 0u : 1u};

    forEachCell(reference, [&](const OdGeMatrix3d& transform) {
        instance.transform = block.isXref ? transform * fromExternal : transform;
        painter.showBlock(instance, style);
        drawClipFrame(painter, clip, instance.transform, style);
    });
}

/// They are stored for the first cell.
void drawAttributes(Painter& painter, const BlockReferenceData& reference, const OdGiStyle& style) {
    const OdGePoint3d first = blockTransformOf(reference, 0, 0).getCsOrigin();
    forEachCell(reference, [&](const OdGeMatrix3d& transform) {
        // Only the distance between cell origins is applied, which is zero for the first cell.
        const TransformScope moved(painter.at, OdGeMatrix3d::translation(transform.getCsOrigin() - first));
        painter.drawParts(reference.attributes, style);
    });
}

} // namespace

void draw(Painter& painter, const BlockReferenceData& reference, const OdGiStyle& style) {
    if (const auto* block = reference.block.data<BlockRecordData>())
        drawCells(painter, reference, *block, style);
    if (!reference.attributes.empty())
        drawAttributes(painter, reference, style);
}
