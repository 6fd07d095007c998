#pragma once

#include "kit/plot/plot.h"

class QPageLayout;

/// What Qt makes of a page, which it rounds to whole points.
QSizeF odplotPageMillimetres(const QPageLayout& layout);

/// One page of the size of the plot's paper. Raises OdEdCancel when `meter` is cancelled. Nothing is replaced before
/// the file is whole.
void odplotWritePdf(const OdPlot& plot, const OdString& target, OdDbHostAppProgressMeter* meter = nullptr);

/// Puts a PDF file that Qt has written in the place of `target`. Qt reports neither a full disk nor a failed write:
/// a file that was cut short raises eFileWriteError and replaces nothing.
void odplotReplacePdf(const OdString& written, const OdString& target);
