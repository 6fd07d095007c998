#pragma once

#include "kit/gs/layout_helper.h"
#include "kit/plot/page.h"

/// A device that shows a layout as it is plotted.
OdGsLayoutHelperPtr odplotDevice(OdDbObjectId layout, const PlotSettingsData& settings, OdGiPlotStyles styles, int dpi);

/// Makes a device the printable area of a page, with the piece of the drawing on it that the set-up names. Raises
/// eInvalidInput with the reason when nothing can be plotted that way.
void odplotPlaceDrawing(OdGsLayoutHelper& device, const PlotSettingsData& settings, const OdGsPage& page, int dpi);
