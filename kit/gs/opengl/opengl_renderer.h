#pragma once

#include "kit/gs/renderer.h"
#include "kit/gs/surface.h"

namespace gs {

/// Has all processors find what is to be seen, and the graphics card paint it. The drawing stays in a texture. Every
/// call needs the surface's context current.
class OpenGLRenderer : public Renderer {
public:
    /// With `ownFrame` the frame goes into a framebuffer of ours, where frame() finds it; else into the surface's.
    OpenGLRenderer(const OdGsSurface& surface, bool ownFrame);
    ~OpenGLRenderer() override;

    void paintDrawing(const QRect& area, OdRgb background, std::vector<Shot> shots) override;
    void paintFrame(const std::vector<Shot>& overlay) override { paintMovedFrame({}, 0, overlay); }
    void paintMovedFrame(const OdGeMatrix2d& toDrawing, OdRgb background, const std::vector<Shot>& overlay) override;
    const QImage& frame() override;
    void releaseContext() override;

private:
    struct Private;
    std::unique_ptr<Private> m_private;
};

} // namespace gs
