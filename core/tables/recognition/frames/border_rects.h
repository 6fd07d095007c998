#pragma once

#include "core/tables/recognition/entity_set.h"

/// A rectangle that may be the border of a sheet or of its title block.
struct WfBorderRect {
    OdGeExtents2d rect;
    OdDbObjectId entity; ///< Null for one that was traced or made up.
    double lineWidth = 0;
    bool isMarker = false; ///< A frame, whatever it holds.
};

/// The polylines that draw rectangles. `lines` gets the pieces of all others, and the centre lines of traces.
std::vector<WfBorderRect> collectBorderRects(const WfTableEntitySet& entities, const WfTableIdentifyOptions& options,
                                             WfTableLines& lines);
