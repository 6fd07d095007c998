#include "kit/gs/paint/shape_meshes.h"

#include "kit/base/parallel.h"

#include <map>

namespace gs {
namespace {

double deviationFor(const Place& place, const PlacedShape& placed) {
    constexpr double kPixels = 0.2;
    const double scale = (place.projection * placed.transform).scaleNear(placed.shape->extents());
    return scale > 0 ? kPixels / scale : HUGE_VAL;
}

double depthOf(const Shot& shot, const Place& from, OdGePoint3d point) {
    for (const Place* place = &from; place->outer; place = place->outer)
        point = place->instance->transform * point;
    return (shot.shading->worldToDevice * point).z;
}

class ReliefSeeker : public Walker {
public:
    explicit ReliefSeeker(const Shot& shot) : Walker(shot) {
        m_facesOnly = m_prunes = true;
        setWindow(extentsOf(shot.window), 0);
    }

    using Walker::walk;
    bool hasFound() const { return m_hasFound; }

private:
    bool skips(const ScreenBox&) const override { return m_hasFound; }

    void visit(const Sighting& sighting) override {
        constexpr double kFlat = 1; // In pixels.
        double least = HUGE_VAL, most = -HUGE_VAL;
        const auto add = [&](const OdGePoint3d& point) {
            const double depth = depthOf(m_shot, sighting.place, point);
            least = std::min(least, depth);
            most = std::max(most, depth);
        };
        const Batch& batch = sighting.batch;
        if (sighting.primitive.kind == Primitive::Kind::Shape) {
            const PlacedShape& placed = batch.shapes[sighting.primitive.detail];
            for (const OdGePoint3d& point : placed.shape->mesh(HUGE_VAL)->points)
                add(placed.transform * point);
        } else {
            for (const OdGePoint3d& point : batch.path(batch.loops[sighting.primitive.range.first]).points)
                add(point);
        }
        m_hasFound |= most - least > kFlat;
    }

    bool m_hasFound = false;
};

class FaceFinder : public Walker {
public:
    explicit FaceFinder(const Shot& shot) : Walker(shot) {
        m_facesOnly = true;
        m_thinsOut = true;
        setWindow(extentsOf(shot.window), shot.margin);
        for (const Item& item : shot.items)
            walk(item);
    }

    /// What is finest of each decides.
    std::map<const OdGiShape*, double> deviations;
    std::vector<double> depths; ///< Of one place on each face or shape.

private:
    void visit(const Sighting& sighting) override {
        const Batch& batch = sighting.batch;
        if (sighting.primitive.kind != Primitive::Kind::Shape) {
            const PathView outline = batch.path(batch.loops[sighting.primitive.range.first]);
            if (!outline.points.empty())
                addDepth(sighting.place, outline.points[0]);
            return;
        }
        const PlacedShape& placed = batch.shapes[sighting.primitive.detail];
        addDepth(sighting.place, placed.transform * placed.shape->extents().center());
        const double deviation = deviationFor(sighting.place, placed);
        const auto [entry, isNew] = deviations.emplace(placed.shape.get(), deviation);
        if (!isNew)
            entry->second = std::min(entry->second, deviation);
    }

    void addDepth(const Place& from, const OdGePoint3d& point) {
        if (const double depth = depthOf(m_shot, from, point); std::isfinite(depth))
            depths.push_back(depth);
    }
};

/// Far from where a view looks at, as in plans with coordinates of a country, depths would be too large to tell what
/// lies in front. Those of a perspective aren't.
void centerDepths(Shading& shading, std::vector<double> depths) {
    if (depths.empty() || shading.worldToDevice.isPerspective())
        return;
    const auto middle = depths.begin() + ptrdiff_t(depths.size() / 2);
    std::nth_element(depths.begin(), middle, depths.end());
    shading.worldToDevice[2][3] -= *middle;
}

} // namespace

std::shared_ptr<const OdGiMesh> meshFor(const Place& place, const PlacedShape& placed) {
    return placed.shape->mesh(deviationFor(place, placed));
}

bool hasRelief(const Shot& shot) {
    ReliefSeeker seeker(shot);
    for (const Item& item : shot.items)
        if (!seeker.hasFound())
            seeker.walk(item);
    return seeker.hasFound();
}

void prepareFaces(std::vector<Shot>& shots) {
    // A large one shares out its own work.
    constexpr size_t kManyFaces = 200;
    for (Shot& shot : shots) {
        if (!shot.shading)
            continue;
        FaceFinder seen(shot);
        centerDepths(*shot.shading, std::move(seen.depths));
        std::vector<std::pair<const OdGiShape*, double>> small;
        for (const auto& [shape, deviation] : seen.deviations)
            if (shape->faceCount() >= kManyFaces)
                shape->mesh(deviation);
            else
                small.emplace_back(shape, deviation);
        odParallelFor(small.size(), [&](size_t i, unsigned) { small[i].first->mesh(small[i].second); });
    }
}

} // namespace gs
