#pragma once

#include "kit/ge/extents.h"

#include <optional>

class OdDbObjectId;
class OdGsView;
struct PlotSettingsData;

/// What goes on paper of a model as long as nobody says otherwise: all of the drawing, in the eye coordinates of the
/// view, when most of it is in sight, or nothing. Without an answer, it is what the view shows.
std::optional<OdGeExtents3d> odplotWholeDrawing(const OdGsView& view);

/// Turns a sheet so that it lies as a drawing of that size does.
void odplotLaySheet(PlotSettingsData& settings, const OdGeVector2d& drawing);

/// Completes a copy of the layout's set-up, once it has a device and a paper. What somebody has chosen stays, as long
/// as it shows anything; else the drawing fills the sheet.
void odplotPropose(OdDbObjectId layout, PlotSettingsData& settings);
