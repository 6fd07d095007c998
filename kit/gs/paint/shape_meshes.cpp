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

class ShapeFinder : public Walker {
public:
    explicit ShapeFinder(const Shot& shot) : Walker(shot) {
        m_facesOnly = true;
        m_thinsOut = true;
        setWindow(extentsOf(shot.window), shot.margin);
        for (const Item& item : shot.items)
            walk(item);
    }

    /// What is finest of each decides.
    std::map<const OdGiShape*, double> deviations;

private:
    void visit(const Sighting& sighting) override {
        if (sighting.primitive.kind != Primitive::Kind::Shape)
            return;
        const PlacedShape& placed = sighting.batch.shapes[sighting.primitive.detail];
        const double deviation = deviationFor(sighting.place, placed);
        const auto [entry, isNew] = deviations.emplace(placed.shape.get(), deviation);
        if (!isNew)
            entry->second = std::min(entry->second, deviation);
    }
};

} // namespace

std::shared_ptr<const OdGiMesh> meshFor(const Place& place, const PlacedShape& placed) {
    return placed.shape->mesh(deviationFor(place, placed));
}

void prepareMeshes(const std::vector<Shot>& shots) {
    // A large one shares out its own work.
    constexpr size_t kManyFaces = 200;
    for (const Shot& shot : shots) {
        if (!shot.shading)
            continue;
        std::vector<std::pair<const OdGiShape*, double>> small;
        for (const auto& [shape, deviation] : ShapeFinder(shot).deviations)
            if (shape->faceCount() >= kManyFaces)
                shape->mesh(deviation);
            else
                small.emplace_back(shape, deviation);
        odParallelFor(small.size(), [&](size_t i, unsigned) { small[i].first->mesh(small[i].second); });
    }
}

} // namespace gs
