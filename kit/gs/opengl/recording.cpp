/*
 * Turns canvas calls into pieces in drawing order, and opens a pass wherever the window or the
 * texture changes.
 */
#include "kit/gs/opengl/recording.h"

namespace gs {

void Recording::setWindow(const QRect& window) {
    PixelCanvas::setWindow(window);
    passes.push_back({pieces.size(), window});
}

void Recording::stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) {
    m_color = uint32_t(pen.alpha) << 24 | pen.color;
    m_width = pen.width;
    // Calls back hairline(), dot() and capsule(), which take the colour and width from the
    // members, so these are set first.
    cutStroke(points, pen.width, m_window, *this);
}

void Recording::hairline(const Hairline& line) {
    add(line.first, line.end, line.at, line.slope, line.steep ? kSteepHairline : kFlatHairline);
}

void Recording::fillRuns(OdSpan<const PixelRun> runs, const Brush& brush) {
    const bool textured = brush.gradient || brush.picture;
    // Plain pieces that follow stay in this pass, since the shader samples the texture for
    // kTextured alone.
    if (textured)
        passes.push_back({pieces.size(), m_window, m_images.imageOf(brush), brush.toUnitSquare});
    m_color = uint32_t(brush.alpha) << 24 | brush.color;
    for (const PixelRun& run : runs)
        add(run.left, run.y, run.right, run.y + 1, textured ? kTextured : kRectangle);
}

void Recording::clear(OdRgb color) {
    m_color = 0xFF000000 | color;
    add(m_window.left(), m_window.top(), m_window.right() + 1, m_window.bottom() + 1, kRectangle);
}

} // namespace gs
