#include "kit/gi/entities/body_shape_p.h"

#include "kit/base/parallel.h"
#include "kit/ge/angle.h"
#include "kit/ge/line_seg.h"
#include "kit/gi/entities/face_mesher_p.h"

#include <atomic>
#include <map>

namespace {

/// How far, as a part of the body's size, a rim may lie beside its surface and an edge beside its end.
constexpr double kTolerance = 5e-3;
/// The same as a part of the surface's size, for large ones with small rims.
constexpr double kToleranceOfSurface = 1e-5;
/// The deviation of the first triangles, as a part of the same.
constexpr double kCoarsest = 1.0 / 16;

/// Whether a part runs or faces against what it lies on. The oldest versions write that as a number behind the link.
bool isReversed(const BodyRecords& body, const BodyRecord& part, std::string_view base) {
    if (!part.words.empty())
        return part.words[0].text == "reversed";
    for (const BodyRecord::Link& link : part.links)
        if (const BodyRecord* target = body.target(link); target && target->kind == base)
            return part.number(link.position) == 1;
    return false;
}

bool isSheet(const BodyRecords& body, const BodyRecord& face) {
    if (!face.words.empty())
        return face.words.size() > 1 && (face.words[1].text == "double" || face.words[1].text == "reversed");
    for (const BodyRecord::Link& link : face.links)
        if (const BodyRecord* target = body.target(link); target && target->kind == "surface")
            return face.number(link.position + 1) == 1;
    return false;
}

/// 0 for an endless one.
double sizeOf(const BodySurface& surface) {
    constexpr int kSamples = 16;
    const auto paramOf = [](const BodySurface::Reach& reach, int i) {
        const double low = std::isfinite(reach.low) ? reach.low : 0;
        return odLerp(low, reach.period > 0 ? low + reach.period : reach.high, double(i) / kSamples);
    };
    OdGeExtents3d box;
    for (int i = 0; i <= kSamples; ++i)
        for (int k = 0; k <= kSamples; ++k)
            box.addPoint(surface.at({paramOf(surface.u, i), paramOf(surface.v, k)}).point);
    const double size = box.diagonal().length();
    return size < kOdGiFar ? size : 0;
}

} // namespace

std::shared_ptr<const BodyShape> BodyShape::of(const BodyRecords& body, bool withFaces) {
    if (!withFaces)
        return std::shared_ptr<const BodyShape>(new BodyShape(body, false));
    static std::mutex mutex;
    static std::map<QByteArray, std::weak_ptr<const BodyShape>> shapes;
    static size_t sizeAfterCleaning = 0;
    {
        const std::lock_guard lock(mutex);
        if (const auto known = shapes.find(body.fingerprint()); known != shapes.end())
            if (std::shared_ptr<const BodyShape> shape = known->second.lock())
                return shape;
    }
    const std::shared_ptr<const BodyShape> made(new BodyShape(body, true));
    const std::lock_guard lock(mutex);
    std::weak_ptr<const BodyShape>& entry = shapes[body.fingerprint()];
    if (std::shared_ptr<const BodyShape> shape = entry.lock())
        return shape; // Somebody was quicker.
    entry = made;
    if (shapes.size() > 2 * sizeAfterCleaning + 64) {
        for (auto shape = shapes.begin(); shape != shapes.end();)
            shape = shape->second.expired() ? shapes.erase(shape) : std::next(shape);
        sizeAfterCleaning = shapes.size();
    }
    return made;
}

BodyShape::BodyShape(const BodyRecords& body, bool withFaces) : m_edgeOf(body.all().size(), -1) {
    BodySplines splines(body);
    for (const BodyRecord& record : body.all())
        if (record.kind == "edge")
            readEdge(splines, record);
    if (!withFaces)
        return;
    m_isSound = body.isComplete();
    for (const BodyRecord& record : body.all())
        if (record.kind == "face")
            readFace(splines, record);
    const auto faceAt = [&](size_t record) {
        return std::lower_bound(m_faces.begin(), m_faces.end(), record,
                                [](const Face& face, size_t wanted) { return face.record < wanted; });
    };
    for (const BodyRecord& record : body.all()) {
        if (record.kind != "loop")
            continue;
        const BodyRecord* owner = body.linked(record, "face");
        m_isSound = m_isSound && owner && readRim(splines, record, *faceAt(body.indexOf(*owner)));
    }
    const double tolerance = kTolerance * m_extents.diagonal().length();
    for (const Edge& edge : m_edges)
        m_isSound = m_isSound && (!edge.curve || (edge.curve->at(edge.from).distanceTo(edge.points[0]) <= tolerance &&
                                                  edge.curve->at(edge.to).distanceTo(edge.points[1]) <= tolerance));
    for (const Face& face : m_faces)
        m_isSound = m_isSound && face.surface;
    m_isClosed = m_isSound && areEdgesClosed(false);
}

void BodyShape::readEdge(BodySplines& splines, const BodyRecord& record) {
    const BodyRecords& body = splines.body;
    Edge edge{body.indexOf(record), {}, {}, {}};
    size_t count = 0, positions[3] = {};
    for (const BodyRecord::Link& link : record.links) {
        const BodyRecord* vertex = body.target(link);
        if (count == 2)
            positions[count++] = link.position;
        if (!vertex || vertex->kind != "vertex" || count > 2)
            continue;
        const BodyRecord* point = body.linked(*vertex, "point");
        if (!point)
            break;
        positions[count] = link.position;
        edge.ends[count] = body.indexOf(*vertex);
        edge.points[count++] = point->point(point->dataStart());
    }
    if (count < 2)
        return;
    m_edgeOf[edge.record] = int(m_edges.size());
    const BodyRecord* curve = body.linked(record, "curve");
    edge.curve = curve ? BodyCurve::of(splines, *curve) : std::nullopt;
    if (edge.curve) {
        BodyCurve& line = *edge.curve;
        line.isReversed ^= isReversed(body, record, "curve");
        const bool hasParams = positions[1] > positions[0] && positions[2] > positions[1];
        edge.from = hasParams ? record.number(positions[0]) : line.paramOf(edge.points[0]);
        edge.to = hasParams ? record.number(positions[1]) : line.paramOf(edge.points[1]);
        if (const double turn = line.period(); !hasParams && turn > 0 && edge.to <= edge.from + 1e-9 * turn)
            edge.to += turn;
        constexpr double kMostTurns = 2000; // Of a helix.
        const double most = line.period() > 0               ? line.period() * (1 + 1e-6)
                            : line.kind == BodyCurve::Helix ? kMostTurns * Od2PI
                                                            : HUGE_VAL;
        if (!std::isfinite(edge.from) || !(edge.to > edge.from) || !(edge.to - edge.from <= most))
            edge.curve.reset();
    }
    constexpr int kSamples = 16;
    for (const OdGePoint3d& point : edge.points)
        m_extents.addPoint(point);
    for (int i = 1; edge.curve && edge.curve->kind != BodyCurve::Straight && i < kSamples; ++i)
        m_extents.addPoint(edge.curve->at(odLerp(edge.from, edge.to, double(i) / kSamples)));
    m_edges.push_back(std::move(edge));
}

void BodyShape::readFace(BodySplines& splines, const BodyRecord& record) {
    const BodyRecords& body = splines.body;
    const BodyRecord* surface = body.linked(record, "surface");
    m_faces.push_back({body.indexOf(record),
                       surface ? BodySurface::of(splines, *surface) : nullptr,
                       isReversed(body, record, "surface"),
                       isSheet(body, record),
                       {}});
}

/// Where the edge runs in the parameters of the surface.
static void readTrimming(BodySplines& splines, const BodyRecord& coedge, BodyShape::Side& side) {
    const BodyRecords& body = splines.body;
    const BodyRecord* record = body.linked(coedge, "pcurve");
    if (!record || record->links.empty())
        return;
    // Either it has a spline of its own, or it names one of the two that a curve has besides that in space.
    const BodyRecord::Link& last = record->links.back();
    const BodyRecord* curve = body.target(last);
    const bool isShared = curve && curve->kind == "curve" && last.position > 0;
    const double which = isShared ? record->number(last.position - 1) : 1;
    const BodyRecord& holder = isShared ? *curve : *record;
    const BodyRecords::Part part = body.firstPart(holder);
    if (!part)
        return;
    const bool turns[] = {side.isReversed, which < 0, holder.words[0].text == "reversed"};
    side.direction = std::count(std::begin(turns), std::end(turns), true) % 2 == 0 ? 1 : -1;
    // That in space comes first; a helix has none.
    const size_t index =
        size_t(std::clamp(std::abs(which), 1.0, 2.0)) - (isShared && part.kind() != "helix_int_cur" ? 0 : 1);
    const std::vector<const BodyRecord::Word*>& stored = splines.within(part);
    if (index < stored.size() && BodySplines::isStored(*stored[index]))
        side.trimming = splines.curve(part, *stored[index], 2);
    if (const size_t count = record->numbers.size(); count >= 2)
        side.shift = {record->number(count - 2), record->number(count - 1)};
}

bool BodyShape::readRim(BodySplines& splines, const BodyRecord& loop, Face& face) {
    const BodyRecords& body = splines.body;
    const BodyRecord* first = body.linked(loop, "coedge");
    std::vector<Side> rim;
    size_t left = body.all().size();
    for (const BodyRecord* coedge = first; coedge; coedge = body.linked(*coedge, "coedge")) {
        if (left-- == 0 || body.linked(*coedge, "loop") != &loop)
            return false;
        const BodyRecord* edge = body.linked(*coedge, "edge");
        const int index = edge ? m_edgeOf[body.indexOf(*edge)] : -1;
        if (index < 0)
            return false;
        Side side{size_t(index), isReversed(body, *coedge, "edge"), nullptr, 1, {}};
        if (face.surface && !face.surface->placeOf({}))
            readTrimming(splines, *coedge, side);
        rim.push_back(std::move(side));
        if (body.linked(*coedge, "coedge") == first)
            break;
    }
    face.rims.push_back(std::move(rim));
    return first;
}

bool BodyShape::areEdgesClosed(bool mayBeOpen) const {
    struct Use {
        int forward = 0, backward = 0;
    };
    std::vector<Use> uses(m_edges.size());
    for (const Face& face : m_faces)
        for (const std::vector<Side>& rim : face.rims)
            for (const Side& side : rim)
                ++(side.isReversed ? uses[side.edge].backward : uses[side.edge].forward);
    for (size_t i = 0; i < m_edges.size(); ++i) {
        const bool isTip = !m_edges[i].curve && m_edges[i].ends[0] == m_edges[i].ends[1];
        const bool isUsed = uses[i].forward + uses[i].backward > 0;
        if (!isTip && (!m_edges[i].curve || !isUsed || (!mayBeOpen && uses[i].forward != uses[i].backward)))
            return false;
    }
    return true;
}

/// Where a trimming curve has the edge's parameter. Beyond the end of a closed one it goes on at its start.
static OdGePoint2d placeOn(const BodyShape::Side& side, double param) {
    const OdGeInterval range = side.trimming->interval();
    param *= side.direction;
    if (!range.contains(param, 1e-6 * range.length()))
        param -= range.length() * std::floor((param - range.lower) / range.length());
    return side.trimming->evalPoint(std::clamp(param, range.lower, range.upper)).convert2d() + side.shift;
}

/// Whether rims lie on their surfaces. A trimming curve may run at another pace than the edge, so what counts is how
/// far the edge passes by.
bool BodyShape::areRimsOnSurfaces() const {
    constexpr int kSamples = 8;
    const double tolerance = kTolerance * m_extents.diagonal().length();
    for (const Face& face : m_faces)
        for (const std::vector<Side>& rim : face.rims)
            for (const Side& side : rim) {
                const Edge& edge = m_edges[side.edge];
                for (int i = 0; edge.curve && i <= kSamples; ++i) {
                    const double param = odLerp(edge.from, edge.to, double(i) / kSamples);
                    std::optional<OdGePoint2d> place = face.surface->placeOf(edge.curve->at(param));
                    if (!place && !side.trimming)
                        return false;
                    if (!place)
                        place = placeOn(side, param);
                    else if (std::isnan(place->x))
                        place->x = 0;
                    const OdGePoint3d point = face.surface->at(*place).point;
                    const auto passes = [&](double distance) {
                        return edge.curve->passes(param, (edge.to - edge.from) / kSamples, point, distance);
                    };
                    if (!passes(tolerance) && !passes(kToleranceOfSurface * sizeOf(*face.surface)))
                        return false;
                }
            }
    return true;
}

bool BodyShape::hasFaces(bool mayBeOpen) const {
    const auto isSheet = [](const Face& face) { return face.isSheet; };
    if (!m_isSound || m_faces.empty())
        return false;
    if (!m_isClosed && !((mayBeOpen || std::all_of(m_faces.begin(), m_faces.end(), isSheet)) && areEdgesClosed(true)))
        return false;
    const std::lock_guard lock(m_mutex);
    if (!m_canBeMeshed) {
        const std::shared_ptr<const OdGiMesh> coarse = areRimsOnSurfaces() ? meshAt(0) : nullptr;
        m_canBeMeshed = coarse != nullptr;
        for (const OdGiMesh::Face& face : coarse ? coarse->faces : std::vector<OdGiMesh::Face>())
            m_faceExtents.addExt(face.extents);
        m_size = m_faceExtents.diagonal().length();
        // Round faces reach beyond their triangles.
        m_faceExtents.inflate(kCoarsest * m_size);
    }
    return *m_canBeMeshed;
}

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
    constexpr int kModest = 4;
    constexpr double kMostTriangles = 1e6;
    const std::lock_guard lock(m_mutex);
    const double times = kCoarsest * m_size / deviation;
    int level = times > 1 ? int(std::min(std::ceil(std::log2(times)), double(kFinestLevel))) : 0;
    if (level > kModest) {
        // How many triangles there would be is told from a level that has few.
        if (m_modestCount == 0)
            if (const auto modest = meshAt(kModest))
                m_modestCount = modest->corners.size() / 3;
        const double reserve = std::log2(kMostTriangles / double(std::max<size_t>(m_modestCount, 1)));
        level = std::min(level, kModest + int(std::max(reserve, 0.0)));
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

/// Trimming curves end a little beside each other: the first that comes to a vertex decides for all.
class BodyShape::Joints {
public:
    explicit Joints(const BodySurface& surface) : m_surface(surface) {}

    void join(size_t vertex, OdGePoint2d& place) {
        const auto isNear = [](const BodySurface::Reach& reach, double way) {
            if (reach.period > 0)
                way = std::remainder(way, reach.period);
            return std::abs(way) <= 1e-4 * (reach.high - reach.low);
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
    const BodyShape::EdgePoints &first = edges[face.rims[0][0].edge], &second = edges[face.rims[0][1].edge];
    return std::all_of(first.points.begin(), first.points.end(),
                       [&](const OdGePoint3d& point) { return second.areNear(point, 0, kNoWidth * bodySize); });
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
                    point.place = placeOn(side, edge.params[index]);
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
