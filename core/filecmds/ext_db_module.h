#pragma once

#include "kit/base/color.h"
#include "kit/base/module.h"

#include <QStringList>

class OdDbDatabase;

/// A module that brings files of foreign formats into a drawing, or writes what a drawing shows into such files.
class OdExtDbModule : public OdRxModule {
    OD_RX_CLASS(OdExtDbModule, OdRxModule, "OdExtDbModule");

    enum Direction { kImport, kExport };

    /// In lower case.
    virtual QStringList extensions(const OdDbDatabase& drawing, Direction direction) const = 0;
    /// "PNG (*.png)|*.png|" for number 0, and so on; empty behind the last.
    virtual QString filter(const QString& extension, int number, Direction direction) const = 0;
    /// Both raise OdError with the reason, and leave an old file and the drawing whole.
    virtual void exportDrawing(OdDbDatabase& drawing, const QString& path, const QString& extension, int filter,
                               OdRgb background) = 0;
    virtual void importFile(OdDbDatabase& drawing, const QString& path, OdRgb background) = 0;
};
