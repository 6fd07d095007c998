#pragma once

#include "kit/gs/layout_paper.h"
#include "kit/gs/scene/batch.h"

namespace gs {

/// The sheet has the colour of the ground, so that colour 7 and wipeouts are right on it.
struct SheetColors {
    explicit SheetColors(OdRgb ground);
    OdRgb paper, desk, shadow, lines;
};

Batch sheetBatch(OdDbObjectId layout, const SheetColors& colors, double pixelsPerUnit);

/// The curve of an entity that clips a viewport; empty when it has none.
OdGiPath outlineOf(OdDbObjectId entity);

} // namespace gs
