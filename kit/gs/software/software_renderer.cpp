#include "kit/gs/software/software_renderer.h"

#include "kit/base/parallel.h"
#include "kit/gs/paint/painter.h"
#include "kit/gs/paint/shape_meshes.h"
#include "kit/gs/software/raster_canvas.h"

#include <cstring>

namespace gs {

void SoftwareRenderer::paint(Plate& plate, const std::function<void(int, uint32_t*)>& ground,
                             const std::vector<Shot>& shots) {
    QImage& image = plate.image;
    // Somebody who kept the last image keeps it: its pixels are not worth copying.
    if (image.size() != m_area.size() || !image.isDetached())
        image = QImage(m_area.size(), QImage::Format_RGB32);
    if (image.isNull())
        throw OdError(eOutOfMemory);
    auto* const pixels = reinterpret_cast<uint32_t*>(image.bits());

    struct Worker {
        Worker(uint32_t* pixels, const QRect& area, BrushImages& images, const std::vector<Shot>& shots)
            : canvas(pixels, area, images), painter(shots, canvas) {}
        RasterCanvas canvas;
        Painter painter;
    };
    std::vector<std::unique_ptr<Worker>> workers(odWorkerCount());
    plate.bands.forEach(m_area, [&](const QRect& band, unsigned worker) {
        for (int y = band.top() - m_area.top(); y <= band.bottom() - m_area.top(); ++y)
            ground(y, pixels + ptrdiff_t(y) * m_area.width());
        if (!workers[worker])
            workers[worker] = std::make_unique<Worker>(pixels, m_area, plate.brushes, shots);
        workers[worker]->painter.paint(band);
    });
    plate.brushes.sweep();
}

void SoftwareRenderer::paintDrawing(const QRect& area, OdRgb background, std::vector<Shot> shots) {
    m_area = area;
    m_restingRevisions.clear();
    const auto ground = [&](int, uint32_t* row) { std::fill_n(row, area.width(), background | 0xFF000000); };
    prepareFaces(shots);
    paint(m_drawing, ground, shots);
}

void SoftwareRenderer::paintOver(const QImage& ground, Plate& plate, const std::vector<Shot>& shots) {
    const auto copyRow = [&](int y, uint32_t* row) {
        std::memcpy(row, ground.constScanLine(y), size_t(ground.bytesPerLine()));
    };
    paint(plate, copyRow, shots);
}

const QImage& SoftwareRenderer::drawingWith(const std::vector<Shot>& resting) {
    std::vector<uint64_t> revisions;
    for (const Shot& shot : resting)
        revisions.push_back(*shot.restingRevision);
    if (!resting.empty() && revisions != m_restingRevisions)
        paintOver(m_drawing.image, m_resting, resting);
    m_restingRevisions = revisions;
    return resting.empty() ? m_drawing.image : m_resting.image;
}

void SoftwareRenderer::paintFrame(const std::vector<Shot>& overlay) {
    const auto moving =
        std::find_if(overlay.begin(), overlay.end(), [](const Shot& shot) { return !shot.restingRevision; });
    const QImage& ground = drawingWith({overlay.begin(), moving});
    m_hasOverlay = !overlay.empty();
    if (m_hasOverlay)
        paintOver(ground, m_frame, {moving, overlay.end()});
}

void SoftwareRenderer::paintMovedFrame(const OdGeMatrix2d& toDrawing, OdRgb background,
                                       const std::vector<Shot>& overlay) {
    const int width = m_area.width(), height = m_area.height();
    const auto ground = [&](int y, uint32_t* row) {
        for (int x = 0; x < width; ++x) {
            const OdGePoint2d at = toDrawing * OdGePoint2d(x + 0.5, y + 0.5);
            const bool known = at.x >= 0 && at.x < width && at.y >= 0 && at.y < height;
            row[x] = known ? drawingRow(int(at.y))[int(at.x)] : background | 0xFF000000;
        }
    };
    m_hasOverlay = true;
    paint(m_frame, ground, overlay);
}

} // namespace gs
