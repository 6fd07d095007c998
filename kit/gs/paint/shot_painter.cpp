#include "kit/gs/paint/shot_painter.h"

namespace gs {

ShotPainter::ShotPainter(const Shot& shot, PixelCanvas& canvas)
    : Walker(shot), m_canvas(canvas), m_tracer(shot, canvas, Tracer::Detail::Picture),
      m_colorsByPath(shot.hook && shot.hook->colorsByPath()) {
    m_thinsOut = true;
}

void ShotPainter::paint(const QRect& tile) {
    const QRect window = tile & m_shot.window;
    if (window.isEmpty())
        return;
    m_canvas.setWindow(window);
    if (m_shot.backdrop)
        m_canvas.clear(*m_shot.backdrop);
    setWindow(extentsOf(window), m_shot.margin);
    m_tracer.setWindow(extentsOf(window));
    paintItems();
    if (m_shot.border)
        paintBorder(*m_shot.border);
}

void ShotPainter::paintItems() {
    for (const Item& item : m_shot.items)
        walk(item);
}

void ShotPainter::visit(const Sighting& sighting) {
    const Look& look = m_colorsByPath ? m_looks.along(sighting.path, sighting.look) : sighting.look;
    // A symbol has about three times the detail of a letter.
    if (look.pen.width == 1 || m_shot.plotting || look.pen.width <= widestPenFor(sighting.place.size / 3))
        return m_tracer.trace(sighting, look, clips());
    Look narrowed = look;
    narrowed.pen.width = widestPenFor(sighting.place.size / 3);
    m_tracer.trace(sighting, narrowed, clips());
}

void ShotPainter::paintBorder(const Pen& pen) {
    OdGeExtents2d frame = extentsOf(m_shot.window);
    frame.inflate(-pen.width / 2);
    std::vector<OdGePoint2d> points = m_shot.boundary.ends.empty() ? ringAround(frame).points : m_shot.boundary.points;
    points.push_back(OdGePoint2d(points.front()));
    m_canvas.stroke(points, pen);
}

} // namespace gs
