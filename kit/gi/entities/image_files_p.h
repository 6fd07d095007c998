#pragma once

#include "kit/gi/entities/metafile_p.h"
#include "kit/gi/vectorizer.h"

#include <QImage>

// Results are cached for the process, so that asking twice gives the same image. Thread-safe.

/// Null for a file that is missing, broken or too large. With `inWork` it doesn't wait: nothing, and an entry there,
/// for a file that is still being decoded.
std::optional<QImage> imageOfFile(const QString& path, std::vector<OdGiImageInWork>* inWork);

/// Brightness and contrast are neutral at 50; fade runs from 0 to 100 and lets the ground show through.
QImage adjustedImage(const QImage& image, int brightness, int contrast, int fade);

/// The bitmap in the compound file of an embedded object, also inside a metafile; null if there is none.
QImage previewOfEmbeddedObject(const QByteArray& contents);
/// For objects without a bitmap, such as tables.
MetafilePicture drawingOfEmbeddedObject(const QByteArray& contents);
