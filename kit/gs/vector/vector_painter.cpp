#include "kit/gs/vector/vector_painter.h"

#include "kit/gs/paint/tracer.h"
#include "kit/gs/vector/vector_canvas.h"

namespace gs {
namespace {

size_t entitiesOf(const Item& item) {
    return item.entities.empty() ? item.batch->entities.size() : item.entities.size();
}

/// Unlike the painter of pixels, it leaves out nothing that is small.
class VectorPainter : public Walker {
public:
    VectorPainter(const Shot& shot, VectorCanvas& canvas, OdProgress& progress)
        : Walker(shot), m_tracer(shot, canvas, Tracer::Detail::Picture), m_progress(progress),
          m_colorsByPath(shot.hook && shot.hook->colorsByPath()) {
        const OdGeExtents2d window = extentsOf(shot.window);
        canvas.setWindow(shot.window);
        setWindow(window, shot.margin);
        m_tracer.setWindow(window);
    }

    void paint() {
        for (const Item& item : m_shot.items) {
            m_counts = item.entities.empty();
            m_counted = 0;
            walk(item);
            m_progress.advance(entitiesOf(item) - m_counted);
        }
    }

private:
    void visit(const Sighting& sighting) override {
        m_tracer.trace(sighting, m_colorsByPath ? m_looks.along(sighting.path, sighting.look) : sighting.look, clips());
        constexpr uint32_t kOften = 1024;
        if (++m_visits % kOften != 0)
            return;
        const size_t done = m_counts ? std::max<size_t>(topEntity(), m_counted) : 0;
        m_progress.advance(done - std::exchange(m_counted, done));
    }

    Tracer m_tracer;
    OdProgress& m_progress;
    const bool m_colorsByPath;
    bool m_counts = true;
    size_t m_counted = 0;
    uint32_t m_visits = 0;
};

} // namespace

OdGsVectorPicture recordShots(const std::vector<Shot>& shots, double unitsPerPixel, OdDbHostAppProgressMeter* meter) {
    size_t total = 0;
    for (const Shot& shot : shots) {
        for (const Item& item : shot.items)
            total += entitiesOf(item);
    }
    OdProgress progress(meter, {}, total);
    OdGsVectorPicture picture;
    VectorCanvas canvas(picture, unitsPerPixel);
    for (const Shot& shot : shots) {
        if (!shot.window.isEmpty())
            VectorPainter(shot, canvas, progress).paint();
    }
    return picture;
}

} // namespace gs
