#pragma once

#include "kit/ge/extents.h"

class OdDbObjectId;
class OdGsDevice;
struct PlotSettingsData;

/// What goes on paper of a model as long as nobody says otherwise.
struct OdPlotPiece {
    OdGeExtents3d box; ///< In the eye coordinates of the view.
    bool isWhole = false;
};

/// Of what view 0 shows: all when most of it is in sight, or nothing; else the plan there, or a detail once moved to.
OdPlotPiece odplotPieceToPropose(const OdGsDevice& device);

/// What who looks at a sheet means by that.
enum OdPlotSheetUse {
    kPlotPartOfSheet,  ///< What is in sight, on any paper.
    kPlotSheetFitted,  ///< The same, on paper of the sheet's size, whose edge would cut it where it lies.
    kPlotSheetInPlace, ///< The paper of the set-up, with what lies on it.
};

/// All of the sheet as it lies, if the rim of its paper cuts nothing, until somebody moves the view; and then as long
/// as that shows most of it. Until then, an author's set-up says what is cut.
OdPlotSheetUse odplotSheetUseToPropose(OdDbObjectId layout, const OdGsDevice& device);

/// Turns a sheet so that it lies as a drawing of that size does.
void odplotLaySheet(PlotSettingsData& settings, const OdGeVector2d& drawing);

/// Completes a copy of the layout's set-up, once it has a device and a paper. What somebody has chosen stays, as long
/// as it shows anything; else the drawing fills the sheet.
void odplotPropose(OdDbObjectId layout, PlotSettingsData& settings);
