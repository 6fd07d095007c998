// The triangles of BodyShape.

#include "kit/base/parallel.h"
#include "kit/ge/line_seg.h"
#include "kit/gi/entities/body_shape_p.h"
#include "kit/gi/entities/face_mesher_p.h"

#include <atomic>
#include <map>

/// Each level is twice as fine as the one before.
std::shared_ptr<const OdGiMesh> BodyShape::meshAt(int level) const {
    constexpr size_t kMostLevels = 3;
    const auto known =
        std::find_if(m_levels.begin(), m_levels.end(), [&](const Level& l) { return l.fineness == level; });
    if (known != m_levels.end()) {
        std::rotate(known, known + 1, m_levels.end());
        return m_levels.back().mesh;
    }
    // The first one also tells how large the faces are, which may be much larger than their rims.
    const double deviation = std::ldexp(kCoarsest * m_size, -level);
    std::shared_ptr<const OdGiMesh> mesh =
        level == 0 ? makeMesh(m_extents.diagonal().length(), HUGE_VAL) : makeMesh(deviation, deviation);
    if (!mesh)
        return nullptr;
    if (m_levels.size() == kMostLevels)
        m_levels.erase(m_levels.begin());
    m_levels.push_back({level, mesh});
    return mesh;
}

std::shared_ptr<const OdGiMesh> BodyShape::mesh(double deviation) const {
    constexpr double kMostTriangles = 2e5;
    const std::lock_guard lock(m_mutex);
    const double times = kCoarsest * m_size / deviation;
    int level = times > 1 ? int(std::min(std::ceil(std::log2(times)), double(kFinestLevel))) : 0;
    // A level has up to twice as many triangles as the one before, but far fewer where most faces are flat.
    while (m_modestLevel < std::min(level, m_finestLevel)) {
        const std::shared_ptr<const OdGiMesh> mesh = meshAt(m_modestLevel);
        const double reserve = mesh ? std::log2(kMostTriangles * 3 / double(mesh->corners.size())) : 1;
        if (reserve < 1)
            m_finestLevel = m_modestLevel;
        m_modestLevel += int(std::max(reserve, 0.0));
    }
    // Rims that are fine together may cross when they are finer.
    for (level = std::min(level, m_finestLevel); level > 0; m_finestLevel = --level)
        if (std::shared_ptr<const OdGiMesh> mesh = meshAt(level))
            return mesh;
    return meshAt(0);
}

bool BodyShape::EdgePoints::areNear(const OdGePoint3d& point, size_t guess, double distance) const {
    bool isNear = point.distanceTo(points[guess]) <= distance;
    for (size_t i = 1; i < points.size() && !isNear; ++i)
        isNear = OdGeLineSeg3d(points[i - 1], points[i]).distanceTo(point) <= distance;
    return isNear;
}

BodyShape::EdgePoints BodyShape::pointsOf(const Edge& edge, double deviation) const {
    if (!edge.curve)
        return {{0}, {edge.points[0]}};
    EdgePoints result;
    // However small it is, a bent edge keeps its bend, or faces would lose their area.
    constexpr int kSamples = 16;
    constexpr double kLeastBend = 0.05;
    if (edge.curve->kind == BodyCurve::Spline) {
        OdGeExtents3d box;
        for (int i = 0; i <= kSamples; ++i)
            box.addPoint(edge.curve->at(odLerp(edge.from, edge.to, double(i) / kSamples)));
        deviation = std::min(deviation, kLeastBend * box.diagonal().length());
    }
    result.params = edge.curve->stepsBetween(edge.from, edge.to, deviation);
    for (const double param : result.params)
        result.points.push_back(edge.curve->at(param));
    result.points.front() = edge.points[0];
    result.points.back() = edge.points[1];
    return result;
}

/// Trimming curves end a little beside each other, on small faces by a larger part of the parameters: the first that
/// comes to a vertex decides for all. A vertex that has two places, where the surface closes or ends in a point, has
/// them far apart.
class BodyShape::Joints {
public:
    explicit Joints(const BodySurface& surface) : m_surface(surface) {}

    void join(size_t vertex, OdGePoint2d& place) {
        constexpr double kNear = 1e-2;
        const auto isNear = [](const BodySurface::Reach& reach, double way) {
            if (reach.period > 0)
                way = std::remainder(way, reach.period);
            return std::abs(way) <= kNear * (reach.high - reach.low);
        };
        const auto [first, last] = m_places.equal_range(vertex);
        for (auto known = first; known != last; ++known)
            if (isNear(m_surface.u, known->second.x - place.x) && isNear(m_surface.v, known->second.y - place.y)) {
                place = known->second;
                return;
            }
        m_places.emplace(vertex, place);
    }

private:
    const BodySurface& m_surface;
    std::multimap<size_t, OdGePoint2d> m_places;
};

/// Some bodies have faces without any width, between two edges that lie on each other.
static bool isSlit(const BodyShape::Face& face, const std::vector<BodyShape::EdgePoints>& edges, double bodySize) {
    constexpr double kNoWidth = 1e-7;
    if (face.rims.size() != 1 || face.rims[0].size() != 2 || face.rims[0][0].edge == face.rims[0][1].edge)
        return false;
    const auto liesOn = [&](const BodyShape::EdgePoints& edge, const BodyShape::EdgePoints& other) {
        return std::all_of(edge.points.begin(), edge.points.end(),
                           [&](const OdGePoint3d& point) { return other.areNear(point, 0, kNoWidth * bodySize); });
    };
    // The ends of a straight one lie on any arc between them.
    const BodyShape::EdgePoints &first = edges[face.rims[0][0].edge], &second = edges[face.rims[0][1].edge];
    return liesOn(first, second) && liesOn(second, first);
}

bool BodyShape::addFace(OdGiMesh& mesh, const Face& face, const std::vector<EdgePoints>& edges,
                        double deviation) const {
    const bool turned = face.surface->facesInwards != face.isReversed;
    if (isSlit(face, edges, m_extents.diagonal().length()))
        return true;
    FaceMesher mesher(*face.surface, deviation);
    Joints joints(*face.surface);
    for (const std::vector<Side>& sides : face.rims) {
        FaceMesher::Rim rim;
        for (const Side& side : sides) {
            const EdgePoints& edge = edges[side.edge];
            const size_t last = edge.points.size() - 1;
            for (size_t i = 0; i <= last && last > 0; ++i) { // One point is a tip.
                const size_t index = side.isReversed ? last - i : i;
                FaceMesher::RimPoint point{{}, edge.points[index]};
                if (const std::optional<OdGePoint2d> place = face.surface->placeOf(point.point)) {
                    point.place = *place;
                } else {
                    point.place = side.placeAt(edge.params[index]);
                    if (index == 0 || index == last)
                        joints.join(m_edges[side.edge].ends[index > 0], point.place);
                }
                rim.push_back(point);
            }
        }
        if (turned)
            std::reverse(rim.begin(), rim.end());
        mesher.addRim(std::move(rim));
    }
    return mesher.addTo(mesh, turned);
}

std::shared_ptr<const OdGiMesh> BodyShape::makeMesh(double ofEdges, double ofFaces) const {
    constexpr int kAttempts = 5;
    constexpr double kFiner = 0.1;
    std::vector<double> deviations(m_edges.size(), ofEdges);
    std::vector<EdgePoints> points(m_edges.size());
    std::vector<OdGiMesh> meshes(m_faces.size());
    std::vector<char> isMade(m_faces.size(), false);
    // Most bodies are so small that sharing them out takes longer than making them.
    constexpr size_t kWorthSharing = 200;
    const auto forEach = [&](size_t count, const std::function<void(size_t, unsigned)>& work) {
        if (count >= kWorthSharing)
            return odParallelFor(count, work);
        for (size_t i = 0; i < count; ++i)
            work(i, 0);
    };
    constexpr size_t kMostCorners = 9'000'000; // What needs more is damaged.
    std::atomic<size_t> cornerCount = 0;
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        forEach(m_edges.size(), [&](size_t i, unsigned) {
            if (points[i].points.empty())
                points[i] = pointsOf(m_edges[i], deviations[i]);
        });
        forEach(m_faces.size(), [&](size_t i, unsigned) {
            if (isMade[i] || cornerCount > kMostCorners)
                return;
            meshes[i] = {};
            isMade[i] = addFace(meshes[i], m_faces[i], points, ofFaces);
            cornerCount += meshes[i].corners.size();
        });
        if (cornerCount > kMostCorners)
            return nullptr;
        if (std::all_of(isMade.begin(), isMade.end(), [](char made) { return made; }))
            break;
        // Where chords cross, finer ones may not.
        std::vector<char> isRefined(m_edges.size(), false);
        for (size_t i = 0; i < m_faces.size(); ++i)
            for (const std::vector<Side>& rim : m_faces[i].rims)
                for (const Side& side : rim)
                    isRefined[side.edge] |= !isMade[i];
        for (size_t i = 0; i < m_edges.size(); ++i)
            if (isRefined[i]) {
                deviations[i] *= kFiner;
                points[i] = {};
            }
        for (size_t i = 0; i < m_faces.size(); ++i)
            for (const std::vector<Side>& rim : m_faces[i].rims)
                for (const Side& side : rim)
                    if (isRefined[side.edge])
                        isMade[i] = false;
    }
    const auto hasTriangles = [](const OdGiMesh& part) { return !part.corners.empty(); };
    if (!std::all_of(isMade.begin(), isMade.end(), [](char made) { return made; }) ||
        std::none_of(meshes.begin(), meshes.end(), hasTriangles))
        return nullptr;

    auto whole = std::make_shared<OdGiMesh>();
    for (const OdGiMesh& part : meshes) {
        OdGiMesh::Face face{uint32_t(whole->points.size()), 0, uint32_t(whole->corners.size()), 0, {}};
        for (const OdGePoint3d& point : part.points)
            face.extents.addPoint(point);
        for (const uint32_t corner : part.corners)
            whole->corners.push_back(face.firstPoint + corner);
        whole->points.insert(whole->points.end(), part.points.begin(), part.points.end());
        whole->normals.insert(whole->normals.end(), part.normals.begin(), part.normals.end());
        if (!part.points.empty() && !(face.extents.diagonal().length() < kOdGiFar))
            return nullptr;
        face.endOfPoints = uint32_t(whole->points.size());
        face.endOfCorners = uint32_t(whole->corners.size());
        whole->faces.push_back(face);
    }
    return whole;
}
