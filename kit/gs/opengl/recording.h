#pragma once

#include "kit/gs/paint/brush_images.h"
#include "kit/gs/paint/line_pieces.h"

namespace gs {

/// A canvas that writes down what the card is to paint, as instances of one quad. Its coordinates are pixels, so
/// single precision is enough wherever in the world the drawing lies.
class Recording : public PixelCanvas {
public:
    /// Values of `Piece::shape`; above 0 it is the width of a capsule. The shaders know them too.
    static constexpr float kRectangle = 0, kFlatHairline = -1, kSteepHairline = -2, kTextured = -3;

    struct Piece {
        float geometry[4]; ///< Two corners, two ends, or the numbers of a Hairline.
        float shape;
        uint32_t color; ///< 0xAARRGGBB.
    };
    /// Pieces that are painted with one call, up to the first of the next pass.
    struct Pass {
        size_t first;
        QRect window;
        QImage texture;
        PlaneMap toUnitSquare;
    };

    explicit Recording(BrushImages& images) : m_images(images) {}

    std::vector<Piece> pieces;
    std::vector<Pass> passes;

    void setWindow(const QRect& window) override;
    void stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) override;
    void fillRuns(OdSpan<const PixelRun> runs, const Brush& brush) override;
    void clear(OdRgb color) override;

    // For cutStroke().
    void hairline(const Hairline& line);
    void dot(int x, int y) { add(x, y, x + 1, y + 1, kRectangle); }
    void capsule(const OdGePoint2d& a, const OdGePoint2d& b) { add(a.x, a.y, b.x, b.y, m_width); }

private:
    void add(double a, double b, double c, double d, float shape) {
        pieces.push_back({{float(a), float(b), float(c), float(d)}, shape, m_color});
    }

    BrushImages& m_images;
    uint32_t m_color = 0;
    float m_width = 1;
};

} // namespace gs
