#pragma once

#include "kit/gs/camera.h"
#include "kit/gs/vector_picture.h"

#include <QSizeF>

class IqView;
class OdGsView;
class QPrinter;

/// The camera of what a print preview shows.
using WfViewParameters = OdGsCamera;

/// The Gs view that fills the page: that of the model, or of the paper. Null without a device.
OdGsView* pageGsView(const IqView& view);
WfViewParameters captureViewParameters(const IqView& view);
/// The printable part of the page in millimetres.
QSizeF printableSizeOf(const QPrinter& printer);
/// How many drawing units lie on a millimetre of paper, across and down.
QSizeF paperScaleOfView(const IqView& view, const QPrinter& printer);

/// Has the preview show a detail of a sheet with lines as they will be printed: at their own weights.
void showWeightsOfPaper(IqView& view, const QPrinter& printer);

/// The page as strokes, from the preview's own device, which is as before when this returns or throws. The thinnest pen
/// is one dot of `dotsPerInch`. `meter` may be null; a cancelled one raises OdEdCancel.
OdGsVectorPicture renderPageImages(const QPrinter& printer, IqView& view, const WfViewParameters& parameters,
                                   int dotsPerInch, OdDbHostAppProgressMeter* meter = nullptr);
/// Makes one print job, or one file. Raises OdEdCancel when the printer can't be painted on.
void paintPageImages(QPrinter& printer, const OdGsVectorPicture& page, OdDbHostAppProgressMeter* meter = nullptr);
