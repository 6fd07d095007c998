#pragma once

#include "kit/gs/paint/shot.h"

#include <memory>

namespace gs {

class ShotPainter;

/// Paints shots, one over the other, on the tiles that it is given. One per thread and frame.
class Painter {
public:
    /// Both outlive the painter.
    Painter(const std::vector<Shot>& shots, PixelCanvas& canvas);
    ~Painter();

    void paint(const QRect& tile);

private:
    PixelCanvas& m_canvas;
    std::vector<std::unique_ptr<ShotPainter>> m_painters;
};

} // namespace gs
