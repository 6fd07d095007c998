#pragma once

#include "kit/gs/paint/tracer.h"

namespace gs {

/// Paints one shot as a wireframe, tile by tile.
class ShotPainter : public Walker {
public:
    ShotPainter(const Shot& shot, PixelCanvas& canvas);

    void paint(const QRect& tile);

protected:
    virtual void paintItems();
    void visit(const Sighting& sighting) override;

private:
    void paintBorder(const Pen& pen);

    PixelCanvas& m_canvas;
    Tracer m_tracer;
    const bool m_colorsByPath;
};

} // namespace gs
