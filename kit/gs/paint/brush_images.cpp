/*
 * Turns gradients and pictures into 32-bit images with ever smaller copies, and hands out the copy
 * that suits the size at which a brush is painted. imageOf() makes entries and copies when they
 * are first needed and marks the entry as used; sweep() drops those not asked for since the sweep
 * before. Both hold the mutex, as several workers paint at once.
 */
#include "kit/gs/paint/brush_images.h"

namespace gs {
namespace {

/// How far a point of the unit square is on the way to the gradient's second colour.
double progressAt(const OdGiGradient& gradient, double x, double y) {
    // Rises along a quarter of a sine from 0 to 1; values outside that range are held at its ends.
    const auto eased = [](double t) { return std::sin(std::clamp(t, 0.0, 1.0) * OdPI2); };
    const double shift = std::isfinite(gradient.shift) ? gradient.shift / 4 : 0;
    switch (gradient.shape) {
    case OdGiGradient::Shape::Linear: return std::pow(eased(x + shift), 2);
    // Without a shift, the middle at x = 0.5 gives 1 and both edges give 0.
    case OdGiGradient::Shape::Cylinder: return eased(1 - 2 * std::abs(x - 0.5 + shift));
    case OdGiGradient::Shape::Spherical: return eased(1 - std::hypot(x - 0.5 + shift, y - 0.5 - shift) / 0.7);
    case OdGiGradient::Shape::Hemispherical: return eased(1 - std::hypot(x - 0.5 + shift, y));
    case OdGiGradient::Shape::Curved: return eased(1 - (std::hypot(x - 0.5 + shift, y + 0.5) - 0.5));
    }
    return 0;
}

QImage gradientImage(const OdGiGradient& gradient) {
    constexpr int kSize = 64;
    QImage image(kSize, kSize, QImage::Format_RGB32);
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < kSize; ++x) {
            // Samples the pixel's centre. Rows run downwards and y upwards, so row 0 stands for y
            // = 0.992.
            const double t = progressAt(gradient, (x + 0.5) / kSize, 1 - (y + 0.5) / kSize);
            const auto mixed = [&](int (*channel)(QRgb)) {
                return qRound(channel(gradient.from) * (1 - t) + channel(gradient.to) * t);
            };
            image.setPixel(x, y, qRgb(mixed(qRed), mixed(qGreen), mixed(qBlue)));
        }
    }
    return image;
}

/// A picture that is nothing but ink takes the colour of its entity.
QImage inked(const QImage& ink, OdRgb color) {
    QImage result(ink.size(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < ink.height(); ++y) {
        const uchar* alpha = ink.constScanLine(y);
        auto* row = reinterpret_cast<QRgb*>(result.scanLine(y));
        // Alpha is stretched from 0..255 to 0..256, so that 255 becomes 256 and full ink gives the
        // full colour.
        for (int x = 0; x < ink.width(); ++x)
            row[x] = mix(0, color | 0xFF000000, alpha[x] + (alpha[x] >> 7));
    }
    return result;
}

/// Halves the image, each pixel the mean of four.
QImage halved(const QImage& image) {
    // Odd sizes round up and the last row or column counts twice: a width of 5 becomes 3, and its
    // last pixel takes column 4 for both sides.
    QImage result((image.width() + 1) / 2, (image.height() + 1) / 2, image.format());
    for (int y = 0; y < result.height(); ++y) {
        const auto* upper = reinterpret_cast<const QRgb*>(image.constScanLine(2 * y));
        const auto* lower = reinterpret_cast<const QRgb*>(image.constScanLine(std::min(2 * y + 1, image.height() - 1)));
        auto* row = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x < result.width(); ++x) {
            const int left = 2 * x, right = std::min(left + 1, image.width() - 1);
            row[x] = mix(mix(upper[left], upper[right], 128), mix(lower[left], lower[right], 128), 128);
        }
    }
    return result;
}

} // namespace

QImage BrushImages::imageOf(const Brush& brush) {
    const std::lock_guard lock(m_mutex);
    const OdGiGradient* gradient = brush.gradient;
    const bool isInk = !gradient && brush.picture->format() == QImage::Format_Alpha8;
    // The colour belongs to the key for ink alone, as other pictures look the same in any colour.
    // A shift that is not finite becomes 0 here as in progressAt(); a NaN would upset the map's
    // order.
    Entry& entry = m_entries[gradient ? Key(0, int(gradient->shape), gradient->from, gradient->to,
                                            std::isfinite(gradient->shift) ? gradient->shift : 0)
                                      : Key(brush.picture->cacheKey(), 0, isInk ? brush.color : 0, 0, 0)];
    entry.used = true;
    std::vector<QImage>& steps = entry.steps;
    if (steps.empty()) {
        const QImage source = gradient ? gradientImage(*gradient)
                              : isInk  ? inked(*brush.picture, brush.color)
                                       : *brush.picture;
        // Premultiplied alpha keeps the colour of transparent pixels out of the means that
        // halved() takes.
        steps.push_back(source.convertToFormat(source.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                                                        : QImage::Format_RGB32));
    }

    const OdGeMatrix2d toDevice = brush.toUnitSquare.inverse().value_or(PlaneMap()).near(brush.nearest);
    const double texelsPerPixel = double(steps[0].width()) * steps[0].height() / std::abs(toDevice.det());
    size_t step = 0;
    // Each step has a quarter of the texels. A picture of 1024 x 1024 on 256 x 256 pixels has 16
    // texels per pixel, then 4, then 1, so step 2 is returned. If the determinant is 0 the density
    // is infinite, and the loop ends at a single texel.
    for (double density = texelsPerPixel; density > 3 && steps[step].width() * steps[step].height() > 1; density /= 4) {
        if (++step == steps.size())
            steps.push_back(halved(steps.back()));
    }
    return steps[step];
}

// Clears the mark of each entry it keeps, so an entry must be asked for again before the next
// sweep to survive that one.
void BrushImages::sweep() {
    const std::lock_guard lock(m_mutex);
    for (auto entry = m_entries.begin(); entry != m_entries.end();)
        entry = std::exchange(entry->second.used, false) ? std::next(entry) : m_entries.erase(entry);
}

} // namespace gs
