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

/// Of what view 0 shows: all of the drawing when most of it is in sight, or nothing; else what is seen.
OdPlotPiece odplotPieceToPropose(const OdGsDevice& device);

/// Whether a device that shows a sheet means the paper of its set-up: always, until somebody moves it, if anything lies
/// there; and then as long as it shows most of that, and the edge of the paper cuts nothing.
bool odplotTakesPaper(OdDbObjectId layout, const OdGsDevice& device);

/// Turns a sheet so that it lies as a drawing of that size does.
void odplotLaySheet(PlotSettingsData& settings, const OdGeVector2d& drawing);

/// Completes a copy of the layout's set-up, once it has a device and a paper. What somebody has chosen stays, as long
/// as it shows anything; else the drawing fills the sheet.
void odplotPropose(OdDbObjectId layout, PlotSettingsData& settings);
