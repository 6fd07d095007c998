/*
 * Wraps QImages in kit objects; the maker for BGRA bytes ends in the plain one.
 */
#include "kit/gi/raster_image.h"

OdGiRasterImagePtr OdGiRasterImage::createObject(const QImage& image) {
    OdGiRasterImagePtr result = odCreate<OdGiRasterImage>();
    result->m_image = image;
    return result;
}

OdGiRasterImagePtr OdGiRasterImageBGRA32Holder::createObject(int width, int height, const uchar* pixels) {
    // copy() detaches from the caller's bytes; mirrored() puts the top row first.
    return OdGiRasterImage::createObject(QImage(pixels, width, height, QImage::Format_ARGB32).copy().mirrored());
}
