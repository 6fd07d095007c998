#include "kit/gs/software/raster_canvas.h"

namespace gs {
namespace {

constexpr uint32_t kOpaque = 0xFF000000;

uint32_t weightOf(uint8_t alpha) {
    return alpha + (alpha >> 7);
}

constexpr std::array<uint16_t, 257> kStrength = [] {
    std::array<uint16_t, 257> table{};
    for (int i = 0; i <= 256; ++i)
        table[i] = uint16_t(256 * hairlineStrength(i / 256.0) + 0.5);
    return table;
}();

void cover(uint32_t* first, uint32_t* end, uint32_t color, uint32_t weight) {
    if (weight == 256)
        std::fill(first, end, color);
    else
        std::transform(first, end, first, [&](uint32_t under) { return mix(under, color, weight); });
}

/// Between the four nearest pixels; the image's edge goes on outwards.
uint32_t sample(const uint32_t* pixels, int width, int height, double x, double y) {
    const int64_t fixedX = int64_t(std::clamp(x - 0.5, 0.0, width - 1.0) * 256);
    const int64_t fixedY = int64_t(std::clamp(y - 0.5, 0.0, height - 1.0) * 256);
    const uint32_t* upper = pixels + (fixedY >> 8) * width + (fixedX >> 8);
    const uint32_t* lower = fixedY & 255 ? upper + width : upper;
    const int next = fixedX & 255 ? 1 : 0;
    return mix(mix(upper[0], upper[next], fixedX & 255), mix(lower[0], lower[next], fixedX & 255), fixedY & 255);
}

} // namespace

void RasterCanvas::stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) {
    m_color = pen.color | kOpaque;
    m_weight = weightOf(pen.alpha);
    m_radius = pen.width / 2;
    cutStroke(points, pen.width, m_window, *this);
}

void RasterCanvas::dot(int x, int y) {
    uint32_t& target = *pixel(x, y);
    target = m_weight == 256 ? m_color : mix(target, m_color, m_weight);
}

void RasterCanvas::hairline(const Hairline& line) {
    const int low = line.steep ? m_window.left() : m_window.top();
    const uint32_t lanes = uint32_t(line.steep ? m_window.width() : m_window.height());
    const ptrdiff_t along = line.steep ? m_stride : 1, across = line.steep ? 1 : m_stride;
    uint32_t* origin = line.steep ? pixel(low, line.first) : pixel(line.first, low);

    constexpr double kOne = 4294967296.0;
    const double start = line.at - 0.5 - low;
    const int64_t step = int64_t(line.slope * kOne);
    int64_t at = int64_t(start * kOne);
    int count = line.end - line.first;
    const auto shade = [color = m_color, weight = m_weight](uint32_t& target, uint32_t covered) {
        target = mix(target, color, kStrength[covered] * weight >> 8);
    };

    // Most lines stay clear of the window's edges, and need no question at each pixel.
    if (uint32_t(at >> 32) < lanes - 1 && uint32_t((at + (count - 1) * step) >> 32) < lanes - 1) {
        for (; count > 0; --count, at += step, origin += along) {
            uint32_t* const target = origin + (at >> 32) * across;
            const uint32_t part = uint32_t(at >> 24) & 255;
            shade(target[0], 256 - part);
            shade(target[across], part);
        }
        return;
    }

    // A long flat line crosses a band in a small part of its columns.
    int first = 0;
    if (count > 16 && line.slope != 0) {
        const auto [from, to] = std::minmax({(-1 - start) / line.slope, (lanes - start) / line.slope});
        first = firstPixelFrom(from, 0, count);
        count = firstPixelFrom(to + 1, 0, count);
    }
    at += first * step;
    for (int i = first; i < count; ++i, at += step) {
        const uint32_t lane = uint32_t(at >> 32), part = uint32_t(at >> 24) & 255;
        if (lane < lanes)
            shade(origin[i * along + lane * across], 256 - part);
        if (lane + 1 < lanes)
            shade(origin[i * along + (lane + 1) * across], part);
    }
}

void RasterCanvas::capsule(const OdGePoint2d& a, const OdGePoint2d& b) {
    const OdGeVector2d way = b - a;
    const double halfLength = way.length() / 2;
    const OdGeVector2d axis = halfLength > 0 ? way / (2 * halfLength) : OdGeVector2d::kXAxis;
    const OdGePoint2d middle = odMidpoint(a, b);
    const double reach = m_radius + 0.5;
    const auto innerSquared = float((reach - 1) * (reach - 1));
    const bool slanted = std::abs(way.y) > 1;
    const double shear = slanted ? way.x / way.y : 0, halfRun = slanted ? reach / std::abs(axis.y) : 0;
    const double leftmost = std::min(a.x, b.x) - reach + kNudge, rightmost = std::max(a.x, b.x) + reach;

    const int top = m_window.top(), bottom = m_window.bottom() + 1, left = m_window.left(),
              right = m_window.right() + 1;
    const uint32_t color = m_color, weight = m_weight;
    const int endRow = firstPixelFrom(std::max(a.y, b.y) + reach, top, bottom);
    for (int y = firstPixelFrom(std::min(a.y, b.y) - reach + kNudge, top, bottom); y < endRow; ++y) {
        const double dy = y + 0.5 - middle.y, onAxis = middle.x + dy * shear;
        int first = firstPixelFrom(slanted ? std::max(leftmost, onAxis - halfRun) : leftmost, left, right);
        int end = firstPixelFrom(slanted ? std::min(rightmost, onAxis + halfRun) : rightmost, left, right);
        uint32_t* const row = pixel(left, y) - left;
        // False, and paints nothing, where the pen covers the whole pixel.
        const auto shadeRim = [&](int x) {
            const OdGeVector2d offset(x + 0.5 - middle.x, dy);
            const double along = std::abs(offset.dotProduct(axis)), across = offset.crossProduct(axis);
            const double beyond = along - std::min(along, halfLength);
            const float distanceSquared = float(beyond * beyond + across * across);
            if (distanceSquared <= innerSquared)
                return false;
            const float distance = std::min(std::sqrt(distanceSquared), float(reach));
            row[x] = mix(row[x], color, uint32_t(int((float(reach) - distance) * float(weight) + 0.5f)));
            return true;
        };
        // The shape is convex: between its two rims all is covered.
        while (first < end && shadeRim(first))
            ++first;
        while (first < end && shadeRim(end - 1))
            --end;
        cover(row + first, row + std::max(first, end), color, weight);
    }
}

void RasterCanvas::fillRuns(OdSpan<const PixelRun> runs, const Brush& brush) {
    if (brush.gradient || brush.picture)
        return fillWithImage(runs, brush);
    const uint32_t color = brush.color | kOpaque, weight = weightOf(brush.alpha);
    for (const PixelRun& run : runs)
        cover(pixel(run.left, run.y), pixel(run.right, run.y), color, weight);
}

void RasterCanvas::fillWithImage(OdSpan<const PixelRun> runs, const Brush& brush) {
    const QImage image = m_images.imageOf(brush);
    if (image.isNull())
        return;
    const auto* pixels = reinterpret_cast<const uint32_t*>(image.constBits());
    const int width = image.width(), height = image.height();
    const uint32_t weight = weightOf(brush.alpha);
    for (const PixelRun& run : runs) {
        uint32_t* target = pixel(run.left, run.y);
        for (int x = run.left; x < run.right; ++x, ++target) {
            const OdGePoint2d at = brush.toUnitSquare * OdGePoint2d(x + 0.5, run.y + 0.5);
            if (!(at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1))
                continue;
            const uint32_t over = mix(0, sample(pixels, width, height, at.x * width, (1 - at.y) * height), weight);
            *target = (over + mix(*target, 0, weightOf(uint8_t(over >> 24)))) | kOpaque;
        }
    }
}

void RasterCanvas::clear(OdRgb color) {
    for (int y = m_window.top(); y <= m_window.bottom(); ++y)
        std::fill_n(pixel(m_window.left(), y), m_window.width(), color | kOpaque);
}

} // namespace gs
