#pragma once

#include "kit/base/rx_object.h"

#include <QImage>

/// A picture as a kit object.
class OdGiRasterImage : public OdRxObject {
public:
    static OdSmartPtr<OdGiRasterImage> createObject(const QImage& image);

    const QImage& image() const { return m_image; }
    int pixelWidth() const { return m_image.width(); }
    int pixelHeight() const { return m_image.height(); }

protected:
    QImage m_image;
};
using OdGiRasterImagePtr = OdSmartPtr<OdGiRasterImage>;

/// A picture made from rows of blue, green, red and alpha bytes, the lowest row first. The pixels are copied.
class OdGiRasterImageBGRA32Holder : public OdGiRasterImage {
public:
    static OdGiRasterImagePtr createObject(int width, int height, const uchar* pixels);
};
