#include "kit/gs/paint/painter.h"

#include "kit/gs/paint/tracer.h"

namespace gs {

class Painter::ShotPainter : public Walker {
public:
    ShotPainter(const Shot& shot, PixelCanvas& canvas)
        : Walker(shot), m_canvas(canvas), m_tracer(shot, canvas, Tracer::Detail::Picture),
          m_colorsByPath(shot.hook && shot.hook->colorsByPath()) {
        m_thinsOut = true;
    }

    void paint(const QRect& tile) {
        const QRect window = tile & m_shot.window;
        if (window.isEmpty())
            return;
        m_canvas.setWindow(window);
        if (m_shot.backdrop)
            m_canvas.clear(*m_shot.backdrop);
        setWindow(extentsOf(window), m_shot.margin);
        m_tracer.setWindow(extentsOf(window));
        for (const Item& item : m_shot.items)
            walk(item);
        if (m_shot.border)
            paintBorder(*m_shot.border);
    }

private:
    void visit(const Sighting& sighting) override {
        const Look& look = m_colorsByPath ? m_looks.along(sighting.path, sighting.look) : sighting.look;
        // A symbol has about three times the detail of a letter.
        if (look.pen.width == 1 || m_shot.plotting || look.pen.width <= widestPenFor(sighting.place.size / 3))
            return m_tracer.trace(sighting, look, clips());
        Look narrowed = look;
        narrowed.pen.width = widestPenFor(sighting.place.size / 3);
        m_tracer.trace(sighting, narrowed, clips());
    }

    void paintBorder(const Pen& pen) {
        OdGeExtents2d frame = extentsOf(m_shot.window);
        frame.inflate(-pen.width / 2);
        std::vector<OdGePoint2d> points =
            m_shot.boundary.ends.empty() ? ringAround(frame).points : m_shot.boundary.points;
        points.push_back(OdGePoint2d(points.front()));
        m_canvas.stroke(points, pen);
    }

    PixelCanvas& m_canvas;
    Tracer m_tracer;
    const bool m_colorsByPath;
};

Painter::Painter(const std::vector<Shot>& shots, PixelCanvas& canvas) {
    for (const Shot& shot : shots)
        m_painters.push_back(std::make_unique<ShotPainter>(shot, canvas));
}

Painter::~Painter() = default;

void Painter::paint(const QRect& tile) {
    for (const auto& painter : m_painters)
        painter->paint(tile);
}

} // namespace gs
