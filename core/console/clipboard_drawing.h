#pragma once

#include "kit/ge/point.h"

#include <QString>
#include <optional>

class QMimeData;

/// A piece of a drawing that another program hands over by the clipboard or a drag: as a file of its own.
struct ClipboardDrawing {
    QString file;
    OdGePoint3d insertionPoint; ///< Comes to lie where the user drops the piece.
};

bool hasClipboardDrawing(const QMimeData* data);
/// Only what hasClipboardDrawing() looks for. The caller owns the result.
QMimeData* copyClipboardDrawing(const QMimeData& data);
/// Nothing for other data, and for a record of the wrong size. Raises eInvalidInput for one that can't be meant.
std::optional<ClipboardDrawing> readClipboardDrawing(const QMimeData* data);
