#pragma once

#include <QImage>

// Results are cached for the process, so that asking twice gives the same image. Thread-safe.

/// Null for a file that is missing, broken or too large.
QImage imageOfFile(const QString& path);

/// Brightness and contrast are neutral at 50; fade runs from 0 to 100 and lets the ground show through.
QImage adjustedImage(const QImage& image, int brightness, int contrast, int fade);

/// The largest bitmap in the compound file of an embedded object, also inside a metafile; null if there is none.
QImage previewOfEmbeddedObject(const QByteArray& contents);
