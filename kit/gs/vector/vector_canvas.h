#pragma once

#include "kit/gs/paint/brush_images.h"
#include "kit/gs/vector_picture.h"

namespace gs {

/// Records what is painted as whole units of the page, leaving out what lies outside of a window.
class VectorCanvas : public Canvas {
public:
    /// `picture` outlives the canvas.
    VectorCanvas(OdGsVectorPicture& picture, double unitsPerPixel) : m_picture(picture), m_scale(unitsPerPixel) {}

    void setWindow(const QRect& window);
    void stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) override;
    void fill(const OdGiRings& rings, Clips clips, const Brush& brush) override;

private:
    using Mark = OdGsVectorPicture::Mark;

    QPoint toUnits(const OdGePoint2d& point) const { return {qRound(point.x * m_scale), qRound(point.y * m_scale)}; }
    QPainterPath pathOf(const OdGiRings& rings) const;
    Mark& strokesWith(const Pen& pen);
    bool addRings(const OdGiRings& rings, const OdGeExtents2d& reach);
    uint32_t addClips(std::vector<QPainterPath> paths);

    OdGsVectorPicture& m_picture;
    const double m_scale;
    QRect m_window;
    QPainterPath m_windowPath;
    uint32_t m_windowClips = 0;
    BrushImages m_images;
    ScanConverter m_converter;
    std::vector<OdGePoint2d> m_ring, m_cut;
};

} // namespace gs
