#pragma once

#include "kit/gi/entities/metafile_p.h"
#include "kit/gi/vectorizer.h"

#include <QImage>

// Results are cached for the process, so that asking twice gives the same image. Thread-safe.

/// Null for a file that is missing, broken or too large. With `inWork` it doesn't wait: nothing, and an entry there,
/// for a file that is still being decoded. Of a scan in black and white, it is the ink alone, as Format_Alpha8.
std::optional<QImage> imageOfFile(const QString& path, std::vector<OdGiImageInWork>* inWork);

/// Brightness and contrast are neutral at 50; fade runs from 0 to 100 and lets the ground show through.
QImage adjustedImage(const QImage& image, int brightness, int contrast, int fade);

/// The largest device-independent bitmap that lies among other bytes; null if there is none.
QImage largestBitmapIn(dwg::ByteSpan bytes);
QImage imageOfBitmap(const MetafilePicture::Bitmap& bitmap);

/// The bitmap in the compound file of an embedded object; null if there is none.
QImage previewOfEmbeddedObject(const QByteArray& contents);
/// For objects with a metafile, such as tables and charts.
MetafilePicture drawingOfEmbeddedObject(const QByteArray& contents);
