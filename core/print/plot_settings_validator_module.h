#pragma once

#include "kit/base/module.h"

#include <QPageSize>

/// The module that tells the kit's validator which printers, papers and plot style tables there are.
std::unique_ptr<OdRxModule> createPlotSettingsValidatorModule();

/// What a printer takes, or the file that stands among them: all usual papers where it doesn't say.
QList<QPageSize> papersOf(const QString& device);

/// What follows the name of a paper that doesn't tell its size, in millimetres.
QString paperSizeText(const QSizeF& size);

/// A field of the paper table, by Qt's number of the paper: 0 the label, 1 the units, 2 and 3 width and height in
/// tenths of a millimetre. Empty where the table has none.
QString paperSizeField(int paper, int field);
