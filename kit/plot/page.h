#pragma once

#include "kit/db/records/objects.h"
#include "kit/gs/layout_paper.h"

#include <QMarginsF>

/// Where a piece of a drawing goes. Lengths on the sheet are millimetres from the lower left corner of its printable
/// area, as the sheet is read.
struct OdPlotPlace {
    OdGeExtents2d shown; ///< On the sheet.
    OdGeVector2d field;  ///< What is shown there, in drawing units.
    OdGeVector2d shift;  ///< From the middle of the piece to that of what is shown, in drawing units.
};

/// The page of a set-up. Of its own margins and the printer's, in millimetres of the paper as that takes it, the larger
/// count.
OdGsPage odplotPageOf(const PlotSettingsData& settings, const QMarginsF& printer = {});
OdGeVector2d odplotPrintableSize(const OdGsPage& page);

/// Paper units for one drawing unit, as far as it isn't fitted.
double odplotScaleOf(const PlotSettingsData& settings);
bool odplotFits(const PlotSettingsData& settings);

/// Puts a piece of `size` drawing units on the page: scaled, fitted, centred and moved as the set-up says. With
/// `isCut` only the piece shows, else all that the page has room for. Of a layout, the piece is the origin of its paper
/// space. Raises eInvalidInput with the reason when nothing can be plotted that way.
OdPlotPlace odplotPlace(const PlotSettingsData& settings, const OdGsPage& page, const OdGeVector2d& size, bool isCut);
