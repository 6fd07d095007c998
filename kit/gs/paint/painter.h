#pragma once

#include "kit/gs/paint/shot.h"

#include <memory>

namespace gs {

/// Paints shots, one over the other, on the tiles that it is given. One per thread and frame.
class Painter {
public:
    /// Both outlive the painter.
    Painter(const std::vector<Shot>& shots, PixelCanvas& canvas);
    ~Painter();

    void paint(const QRect& tile);

private:
    class ShotPainter;
    std::vector<std::unique_ptr<ShotPainter>> m_painters;
};

/// Cuts a rectangle into bands of whole rows, a few for each processor. Every band is painted by one thread in drawing
/// order, so no two threads share a pixel and nothing has to be sorted or kept in between.
std::vector<QRect> bandsOf(const QRect& area);

} // namespace gs
