#pragma once

#include "kit/base/rx_object.h"
#include "kit/db/object_id.h"
#include "kit/ge/extents.h"

#include <array>

class OdDbLayout;
class OdGiWorldDraw;
struct PlotSettingsData;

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

/// Draws the sheet of a paper layout. Attach a derived object to OdDbLayout's class; whatever answers false, or all
/// without such an object, is drawn the kit's way: a sheet in the ground's colour on a grey desk, a shadow, dashed
/// margins.
class OdDbLayoutPaperPE : public OdRxObject {
    OD_RX_CLASS(OdDbLayoutPaperPE, OdRxObject, "OdDbLayoutPaperPE");

    /// Counter-clockwise from the lower left corner.
    using Corners = std::array<OdGePoint3d, 4>;

    virtual bool drawPaper(const OdDbLayout*, OdGiWorldDraw*, const Corners&) { return false; }
    virtual bool drawBorder(const OdDbLayout*, OdGiWorldDraw*, const Corners&) { return false; }
    virtual bool drawMargins(const OdDbLayout*, OdGiWorldDraw*, const Corners&) { return false; }
};
