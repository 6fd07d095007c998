#pragma once

#include "kit/gs/paint/shot.h"

namespace gs {

/// What a device paints with. It holds two pictures of one rectangle of the device: the drawing, and the frame, which
/// is the drawing with all that lies over it.
class Renderer {
public:
    virtual ~Renderer() = default;

    virtual void paintDrawing(const QRect& area, OdRgb background, std::vector<Shot> shots) = 0;
    /// Makes the frame from the drawing as it was last painted.
    virtual void paintFrame(const std::vector<Shot>& overlay) = 0;
    /// The same, with the drawing moved and scaled: `toDrawing` maps the pixels of the frame to its pixels.
    virtual void paintMovedFrame(const OdGeMatrix2d& toDrawing, OdRgb background, const std::vector<Shot>& overlay) = 0;
    virtual const QImage& frame() = 0;
    /// Before its end, with its OpenGL context current.
    virtual void releaseContext() {}
};

} // namespace gs
