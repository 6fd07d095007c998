#include "kit/gs/query/measurer.h"

#include "kit/base/parallel.h"
#include "kit/gs/paint/tracer.h"
#include "kit/gs/query/probe.h"

namespace gs {
namespace {

/// Passes over whatever lies within what it has found so far, so it looks at little but the rim of a drawing.
class Measurer : public Walker {
public:
    Measurer(const Shot& shot, const OdGeExtents2d& field) : Walker(shot), m_field(field) {
        m_prunes = true;
        m_withShapes = true; // They bulge out between their edges.
        setWindow(field, 0);
    }

    using Walker::walk;
    const OdGeExtents2d& extents() const { return m_extents; }
    const OdGeExtents2d& basePoints() const { return m_basePoints; }

private:
    bool skips(const ScreenBox& box) const override { return m_extents.contains(box.extents()); }

    void visit(const Sighting& sighting) override {
        OdGeExtents2d box = odgiCommonPart(exactExtents(sighting), m_field);
        for (const Clip& clip : clips())
            box = odgiCommonPart(box, clip.extents());
        const Primitive::Kind kind = sighting.primitive.kind;
        if (box.isValidExtents())
            (kind == Primitive::Kind::Ray || kind == Primitive::Kind::InfiniteLine ? m_basePoints : m_extents)
                .addExt(box);
    }

    OdGeExtents2d exactExtents(const Sighting& sighting) {
        const Projection& projection = sighting.place.projection;
        const Batch& batch = sighting.batch;
        const Primitive& primitive = sighting.primitive;
        OdGeExtents2d box;
        switch (primitive.kind) {
        case Primitive::Kind::Path: return pathExtents(projection, batch.path(primitive));
        case Primitive::Kind::Area:
            for (const StoredPath& loop : primitive.range.of(batch.loops))
                box.addExt(pathExtents(projection, batch.path(loop)));
            break;
        case Primitive::Kind::Text:
            box = {batch.texts[primitive.detail].low, batch.texts[primitive.detail].high};
            box.transformBy(projection(batch.texts[primitive.detail].plane).near({}));
            break;
        case Primitive::Kind::Shape: return shapeExtents(projection, batch.shapes[primitive.detail]);
        default: box.addPoint(projection(batch.anchors[primitive.detail].position));
        }
        return box;
    }

    static OdGeExtents2d shapeExtents(const Projection& projection, const PlacedShape& placed) {
        constexpr double kDeviation = 1.0 / 300;
        const double size = placed.shape->extents().diagonal().length();
        const Projection ofShape = projection * placed.transform;
        OdGeExtents2d box;
        for (const OdGePoint3d& point : placed.shape->mesh(kDeviation * size)->points)
            box.addPoint(ofShape(point));
        return box;
    }

    OdGeExtents2d pathExtents(const Projection& projection, const PathView& path) {
        m_points.clear();
        m_bends.clear();
        for (const OdGePoint3d& point : path.points)
            m_points.emplace_back(projection(point));
        for (const OdGiBend& bend : path.bends)
            m_bends.push_back({OdGeVector3d(projection(bend.side)), bend.bulge});
        return odgiPathExtents(m_points, m_bends).convert2d();
    }

    const OdGeExtents2d m_field;
    OdGeExtents2d m_extents, m_basePoints;
    std::vector<OdGePoint3d> m_points;
    std::vector<OdGiBend> m_bends;
};

/// Ends with the first primitive that touches the region of its probe.
class Seeker : public Walker {
public:
    Seeker(const Shot& shot, Probe& probe)
        : Walker(shot), m_probe(probe), m_tracer(shot, probe, Tracer::Detail::Touch) {
        m_prunes = true;
        setWindow(probe.extents(), 0);
        m_tracer.setWindow(probe.extents());
    }

    using Walker::walk;
    bool hasFound() const { return m_hasFound; }

private:
    bool skips(const ScreenBox&) const override { return m_hasFound; }
    void visit(const Sighting& sighting) override {
        m_tracer.trace(sighting, sighting.look, clips());
        m_hasFound = m_probe.take().touched;
    }

    Probe& m_probe;
    Tracer m_tracer;
    bool m_hasFound = false;
};

constexpr double kEverywhere = 1e19;

OdGeExtents2d measureFlat(const Shot& shot,
                          const OdGeExtents2d& field = {{-kEverywhere, -kEverywhere}, {kEverywhere, kEverywhere}}) {
    std::vector<std::optional<Measurer>> measurers(odWorkerCount());
    odParallelFor(shot.items.size(), [&](size_t i, unsigned worker) {
        if (!measurers[worker])
            measurers[worker].emplace(shot, field);
        measurers[worker]->walk(shot.items[i]);
    });
    OdGeExtents2d extents, basePoints;
    for (const std::optional<Measurer>& measurer : measurers) {
        if (!measurer)
            continue;
        extents.addExt(measurer->extents());
        basePoints.addExt(measurer->basePoints());
    }
    return extents.isValidExtents() ? extents : basePoints;
}

} // namespace

OdGeExtents3d measure(Shot shot, const OdGeMatrix3d& axes) {
    shot.boundary.clear();
    shot.projection = Projection(axes);
    const OdGeExtents2d front = measureFlat(shot);
    if (!front.isValidExtents())
        return {};
    // Once more from the side, for the depth.
    shot.projection = Projection(OdGeMatrix3d::coordSystem({}, {}, {}, {1, 0, 0}) * axes);
    const OdGeExtents2d depth = measureFlat(shot);
    const bool hasDepth = depth.isValidExtents();
    return {OdGePoint3d(front.minPoint(), hasDepth ? depth.minPoint().x : 0),
            OdGePoint3d(front.maxPoint(), hasDepth ? depth.maxPoint().x : 0)};
}

OdGeExtents2d measureWithin(Shot shot, const OdGeMatrix3d& axes, const OdGeExtents2d& field) {
    shot.boundary.clear();
    shot.projection = Projection(axes);
    return measureFlat(shot, field);
}

bool reachesInto(Shot shot, const OdGeMatrix3d& axes, const OdGeExtents2d& field) {
    // As on a screen, so that curves are as smooth as they would be there.
    constexpr double kPixels = 1000;
    const double scale = kPixels / field.diagonal().length();
    shot.boundary.clear();
    shot.projection = Projection(OdGeMatrix3d::scaling(scale) * axes);
    const auto onScreen = [&](const OdGePoint2d& point) {
        return OdGsDCPoint(int(std::lround(point.x * scale)), int(std::lround(point.y * scale)));
    };
    const OdGsDCPoint corners[] = {onScreen(field.minPoint()), onScreen(field.maxPoint())};
    Probe probe(corners, OdGsView::kCrossing);
    Seeker seeker(shot, probe);
    for (const Item& item : shot.items) {
        if (!seeker.hasFound())
            seeker.walk(item);
    }
    return seeker.hasFound();
}

} // namespace gs
