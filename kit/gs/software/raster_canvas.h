#pragma once

#include "kit/gs/paint/brush_images.h"
#include "kit/gs/paint/line_pieces.h"

namespace gs {

/// Paints into memory. Several may work on one image at once, each in a window of its own.
class RasterCanvas : public PixelCanvas {
public:
    /// `pixels` are the rows of `area`, without gaps.
    RasterCanvas(uint32_t* pixels, const QRect& area, BrushImages& images)
        : m_pixels(pixels), m_area(area), m_stride(area.width()), m_images(images) {}

    void stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) override;
    void fillRuns(OdSpan<const PixelRun> runs, const Brush& brush) override;
    void clear(OdRgb color) override;

    // For cutStroke().
    void hairline(const Hairline& line);
    void dot(int x, int y);
    void capsule(const OdGePoint2d& a, const OdGePoint2d& b);

private:
    uint32_t* pixel(int x, int y) const { return m_pixels + (y - m_area.top()) * m_stride + (x - m_area.left()); }
    void fillWithImage(OdSpan<const PixelRun> runs, const Brush& brush);

    uint32_t* m_pixels;
    QRect m_area;
    ptrdiff_t m_stride;
    BrushImages& m_images;

    // Of the present pen.
    uint32_t m_color = 0;
    uint32_t m_weight = 256;
    double m_radius = 0;
};

} // namespace gs
