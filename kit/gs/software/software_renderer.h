#pragma once

#include "kit/gs/paint/bands.h"
#include "kit/gs/paint/brush_images.h"
#include "kit/gs/renderer.h"

namespace gs {

/// Paints on all processors, into memory. Without a graphics card it is many times faster than OpenGL.
class SoftwareRenderer : public Renderer {
public:
    void paintDrawing(const QRect& area, OdRgb background, std::vector<Shot> shots) override;
    void paintFrame(const std::vector<Shot>& overlay) override;
    void paintMovedFrame(const OdGeMatrix2d& toDrawing, OdRgb background, const std::vector<Shot>& overlay) override;
    const QImage& frame() override { return m_hasOverlay ? m_frame.image : m_drawing.image; }

private:
    /// A picture, and what makes painting it again cheaper.
    struct Plate {
        QImage image;
        BrushImages brushes;
        Bands bands;
    };

    /// `ground` fills one row, counted from the top of the image, before the shots are painted on it.
    void paint(Plate& plate, const std::function<void(int, uint32_t*)>& ground, const std::vector<Shot>& shots);
    void paintOver(const QImage& ground, Plate& plate, const std::vector<Shot>& shots);
    /// The drawing with these shots on it. It is kept, so that a rubber band costs the same over thousands of marks.
    const QImage& drawingWith(const std::vector<Shot>& resting);
    const uint32_t* drawingRow(int y) const {
        return reinterpret_cast<const uint32_t*>(m_drawing.image.constScanLine(y));
    }

    QRect m_area;
    Plate m_drawing, m_resting, m_frame;
    std::vector<uint64_t> m_restingRevisions; ///< What m_resting shows.
    bool m_hasOverlay = false;
};

} // namespace gs
