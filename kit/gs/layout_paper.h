#pragma once

#include "kit/db/object_id.h"
#include "kit/ge/extents.h"

struct PlotSettingsData;
struct ViewportData;

/// The paper of a page set-up turned to how the sheet is read, with the drawing upright. In millimetres.
struct OdGsPage {
    OdGeVector2d size;
    OdGeVector2d before, after; ///< The margins: left and bottom, right and top.
    OdGeVector2d offset;        ///< Of the plot from the corner of the printable area.
    int turns = 0;              ///< Quarter turns clockwise that bring the finished sheet onto the stored paper.
};

OdGsPage odgsPageOf(const PlotSettingsData& settings);

/// Where the sheet of a paper layout lies in its paper space. The boxes are empty when it has no size.
struct OdGsSheet {
    OdGeExtents2d paper, printable;
    double millimetresPerUnit = 1;
};

OdGsSheet odgsSheetOf(OdDbObjectId layout);

/// What a viewport covers of its paper space; empty for one that is off.
OdGeExtents2d odgsPlaceOf(const ViewportData& viewport);
