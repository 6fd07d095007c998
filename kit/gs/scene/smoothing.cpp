#include "kit/gs/scene/smoothing.h"

namespace gs {
namespace {

/// Of the angle from which on two faces meet in an edge: 40 degrees.
constexpr double kEdgeCosine = 0.77;
/// At the tip of a fan all faces would be compared with each other.
constexpr size_t kMostNeighbours = 64;

struct Corner {
    OdGePoint3d position;
    uint32_t normal; ///< Of m_batch.normals; there lies that of the face at first.
};

bool isLess(const OdGePoint3d& a, const OdGePoint3d& b) {
    return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z);
}

/// Faces of one surface may run either way round.
OdGeVector3d meanNormal(const OdGeVector3d& own, OdSpan<const Corner> around, const std::vector<OdGeVector3d>& flat) {
    OdGeVector3d sum;
    for (const Corner& corner : around) {
        const double cosine = own.dotProduct(flat[corner.normal]);
        if (std::abs(cosine) >= kEdgeCosine)
            sum += cosine < 0 ? -flat[corner.normal] : flat[corner.normal];
    }
    return sum.normalOr(own);
}

} // namespace

OdGeVector3d areaVector(OdSpan<const OdGePoint3d> ring) {
    OdGeVector3d sum;
    for (size_t i = 2; i < ring.size(); ++i)
        sum += (ring[i - 1] - ring[0]).crossProduct(ring[i] - ring[0]);
    return sum;
}

void smoothFaces(Batch& batch) {
    std::vector<Corner> corners;
    for (Primitive& primitive : batch.primitives) {
        if (primitive.kind != Primitive::Kind::Face || primitive.range.count != 1)
            continue;
        const PathView outline = batch.path(batch.loops[primitive.range.first]);
        const auto isFinite = [](const OdGePoint3d& point) { return point.isFinite(); };
        if (outline.points.size() > 4 || !outline.bends.empty() ||
            !std::all_of(outline.points.begin(), outline.points.end(), isFinite))
            continue;
        primitive.detail = uint32_t(batch.normals.size());
        const OdGeVector3d normal = areaVector(outline.points).normalOr({});
        for (const OdGePoint3d& point : outline.points) {
            corners.push_back({point, uint32_t(batch.normals.size())});
            batch.normals.push_back(normal);
        }
    }

    std::sort(corners.begin(), corners.end(),
              [](const Corner& a, const Corner& b) { return isLess(a.position, b.position); });
    const std::vector<OdGeVector3d> flat = batch.normals;
    for (auto first = corners.begin(); first != corners.end();) {
        const auto end = std::find_if(first, corners.end(),
                                      [&](const Corner& corner) { return corner.position != first->position; });
        const OdSpan<const Corner> around(&*first, std::min(size_t(end - first), kMostNeighbours));
        for (; first != end; ++first)
            batch.normals[first->normal] = meanNormal(flat[first->normal], around, flat);
    }
}

} // namespace gs
