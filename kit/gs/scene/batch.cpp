#include "kit/gs/scene/batch.h"

#include "kit/gs/scene/scene.h"

namespace gs {
namespace {

const OdGeExtents3d kEverywhere({-kOdGiFar, -kOdGiFar, -kOdGiFar}, {kOdGiFar, kOdGiFar, kOdGiFar});

OdGeExtents3d pathExtents(const PathView& path) {
    const auto isNear = [](const OdGePoint3d& point) { return kEverywhere.contains(point); };
    if (!std::all_of(path.points.begin(), path.points.end(), isNear))
        return {};
    return odgiPathExtents(path.points, path.bends);
}

OdGeExtents3d areaExtents(const Batch& batch, Range loops) {
    OdGeExtents3d extents;
    for (const StoredPath& loop : loops.of(batch.loops)) {
        const OdGeExtents3d ofLoop = pathExtents(batch.path(loop));
        if (!ofLoop.isValidExtents())
            return {};
        extents.addExt(ofLoop);
    }
    return extents;
}

OdGeExtents3d textExtents(const Text& text) {
    const OdGeVector2d reach(text.strokeWidth / 2, text.strokeWidth / 2);
    const OdGePoint2d low = text.low - reach, high = text.high + reach;
    const OdGePoint3d corners[] = {text.plane.at(low.x, low.y), text.plane.at(high.x, low.y),
                                   text.plane.at(low.x, high.y), text.plane.at(high.x, high.y)};
    return pathExtents({corners, {}});
}

OdGeExtents3d shapeExtents(const PlacedShape& placed) {
    OdGeExtents3d extents = placed.shape->extents();
    extents.transformBy(placed.transform);
    return extents;
}

OdGeExtents3d instanceExtents(const Instance& instance) {
    if (!instance.block)
        return {};
    OdGeExtents3d extents = instance.block->extents;
    if (extents.diagonal().x >= kOdGiFar)
        return kEverywhere;
    extents.transformBy(instance.transform);
    return extents;
}

OdGeExtents3d extentsOf(const Batch& batch, const Primitive& primitive) {
    switch (primitive.kind) {
    case Primitive::Kind::Path: return pathExtents(batch.path(primitive));
    case Primitive::Kind::Area:
    case Primitive::Kind::Face: return areaExtents(batch, primitive.range);
    case Primitive::Kind::Shape: return shapeExtents(batch.shapes[primitive.detail]);
    case Primitive::Kind::Text: return textExtents(batch.texts[primitive.detail]);
    case Primitive::Kind::Instance: return instanceExtents(batch.instances[primitive.detail]);
    case Primitive::Kind::Point: return pathExtents({{&batch.anchors[primitive.detail].position, 1}, {}});
    case Primitive::Kind::Ray:
    case Primitive::Kind::InfiniteLine: return kEverywhere;
    }
    return {};
}

void mendHeight(Batch& batch, const Primitive& primitive) {
    const auto mend = [](double& z) { z = odgiUsableZ(z); };
    const auto mendPoints = [&](Range points) {
        for (uint32_t i = 0; i < points.count; ++i)
            mend(batch.points[points.first + i].z);
    };
    switch (primitive.kind) {
    case Primitive::Kind::Path: return mendPoints(primitive.range);
    case Primitive::Kind::Area:
        if (primitive.detail != kNone)
            mend(batch.fillings[primitive.detail].plane.origin.z);
        [[fallthrough]];
    case Primitive::Kind::Face:
        for (const StoredPath& loop : primitive.range.of(batch.loops))
            mendPoints(loop.points);
        return;
    case Primitive::Kind::Text: return mend(batch.texts[primitive.detail].plane.origin.z);
    case Primitive::Kind::Instance: return mend(batch.instances[primitive.detail].transform[2][3]);
    case Primitive::Kind::Shape: return mend(batch.shapes[primitive.detail].transform[2][3]);
    default: return mend(batch.anchors[primitive.detail].position.z);
    }
}

OdGeExtents3d mendedExtentsOf(Batch& batch, const Primitive& primitive) {
    const OdGeExtents3d extents = extentsOf(batch, primitive);
    if (kEverywhere.contains(extents))
        return extents;
    mendHeight(batch, primitive);
    return extentsOf(batch, primitive);
}

double largestScale(const OdGeMatrix3d& matrix) {
    return std::sqrt(std::max(
        {matrix.getCsXAxis().lengthSqrd(), matrix.getCsYAxis().lengthSqrd(), matrix.getCsZAxis().lengthSqrd()}));
}

} // namespace

Range Batch::primitivesOf(uint32_t entity) const {
    const uint32_t first = entity == 0 ? 0 : entityEnds[entity - 1];
    return {first, entityEnds[entity] - first};
}

void Batch::buildIndex() {
    // Any point of the drawing will do to keep single precision useful far from (0, 0).
    const OdGeExtents3d sample =
        primitives.empty() ? OdGeExtents3d() : mendedExtentsOf(*this, primitives[primitives.size() / 2]);
    origin = kEverywhere.contains(sample.center()) ? sample.center() : OdGePoint3d();

    boxes.clear();
    boxes.reserve(primitives.size());
    for (const Primitive& primitive : primitives) {
        const OdGeExtents3d extents = mendedExtentsOf(*this, primitive);
        boxes.push_back(kEverywhere.contains(extents) ? Box(extents, origin) : Box());
    }
    tree.build(boxes);

    weight = double(primitives.size());
    pointSize = 0;
    for (const Anchor& anchor : anchors)
        pointSize = std::max(pointSize, anchor.size);
    linetypeScale = 0;
    for (const Style& style : styles)
        linetypeScale = std::max<double>(linetypeScale, style.style.linetypeScale);
    for (const Instance& instance : instances) {
        if (!instance.block)
            continue;
        linetypeScale = std::max(linetypeScale, instance.block->linetypeScale * largestScale(instance.transform));
        weight += instance.block->weight;
        pointSize = std::max(pointSize, instance.block->pointSize);
    }
    indexed = true;
}

} // namespace gs
