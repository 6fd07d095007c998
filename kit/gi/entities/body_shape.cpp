/*
 * Builds the edges, faces and rims of a body from its records and decides whether they can be
 * shown as faces. The constructor reads edges first, then faces, then loops, because a rim needs
 * the indexes of both; afterwards it checks the ends of the curves, marks seams and counts how
 * often edges are used. Any failure on the way clears m_isSound, which stays false. Shapes with
 * faces are shared between bodies of the same fingerprint. The costly tests, whether rims lie on
 * their surfaces and whether a coarse mesh succeeds, wait for the first hasFaces() and are kept.
 */
#include "kit/gi/entities/body_shape_p.h"

#include "kit/ge/angle.h"

#include <map>
#include <unordered_map>

namespace {

/// How far, as a part of the body's size, a rim may lie beside its surface and an edge beside its end.
constexpr double kTolerance = 5e-3;
/// The same as a part of the surface's size, for large ones with small rims.
constexpr double kToleranceOfSurface = 1e-5;

/// Whether a part runs or faces against what it lies on. The oldest versions write that as a number behind the link.
bool isReversed(const BodyRecords& body, const BodyRecord& part, std::string_view base) {
    if (!part.words.empty())
        return part.words[0].text == "reversed";
    // A link's position is the index of the first number behind it, so this reads the number that
    // directly follows the link to the base.
    for (const BodyRecord::Link& link : part.links)
        if (const BodyRecord* target = body.target(link); target && target->kind == base)
            return part.number(link.position) == 1;
    return false;
}

bool isSheet(const BodyRecords& body, const BodyRecord& face) {
    // The first word is the direction that isReversed() reads, the second tells the sides. The
    // switch of the binary form reads "reversed" here instead of "double". In the oldest form it
    // is likewise the second number behind the surface link.
    if (!face.words.empty())
        return face.words.size() > 1 && (face.words[1].text == "double" || face.words[1].text == "reversed");
    for (const BodyRecord::Link& link : face.links)
        if (const BodyRecord* target = body.target(link); target && target->kind == "surface")
            return face.number(link.position + 1) == 1;
    return false;
}

/// 0 for an endless one.
double sizeOf(const BodySurface& surface) {
    // Measures the box around a grid of 17 by 17 points. A round direction is followed for one
    // whole period, and an infinite lower end is replaced by 0.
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
    // Put this way round, the comparison also turns NaN into 0.
    return size < kOdGiFar ? size : 0;
}

} // namespace

// Shapes without faces are made anew each time and never enter the map, where they would be
// mistaken for complete ones. The map holds weak pointers, so it keeps no shape alive.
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
    // Made without the lock, so that a large body does not hold up other threads. Two threads may
    // thus make the same shape, and the second look into the map lets both end up with one.
    const std::shared_ptr<const BodyShape> made(new BodyShape(body, true));
    const std::lock_guard lock(mutex);
    std::weak_ptr<const BodyShape>& entry = shapes[body.fingerprint()];
    if (std::shared_ptr<const BodyShape> shape = entry.lock())
        return shape; // Somebody was quicker.
    entry = made;
    // Expired entries go only when the map has more than doubled, which keeps the average cost per
    // call low. The first cleaning comes at 65 entries; if 40 survive, the next comes at 145.
    if (shapes.size() > 2 * sizeAfterCleaning + 64) {
        for (auto shape = shapes.begin(); shape != shapes.end();)
            shape = shape->second.expired() ? shapes.erase(shape) : std::next(shape);
        sizeAfterCleaning = shapes.size();
    }
    return made;
}

// m_edgeOf leads from a record to its edge and stays -1 for other records and for edges that could
// not be read.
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
    // The binary search works because faces were added in the order of their records. Each face
    // record has an entry, even without a surface, so an owner is always found.
    const auto faceAt = [&](size_t record) {
        return std::lower_bound(m_faces.begin(), m_faces.end(), record,
                                [](const Face& face, size_t wanted) { return face.record < wanted; });
    };
    for (const BodyRecord& record : body.all()) {
        if (record.kind != "loop")
            continue;
        const BodyRecord* owner = body.linked(record, "face");
        // The order matters: without an owner there is no face to dereference, and after the first
        // failure no more rims are read.
        m_isSound = m_isSound && owner && readRim(splines, record, *faceAt(body.indexOf(*owner)));
    }
    // The size comes from the edges alone, as nothing is meshed yet. With a diagonal of 200, a
    // curve may end up to 1 away from its vertex.
    const double tolerance = kTolerance * m_extents.diagonal().length();
    for (const Edge& edge : m_edges)
        m_isSound = m_isSound && (!edge.curve || (edge.curve->at(edge.from).distanceTo(edge.points[0]) <= tolerance &&
                                                  edge.curve->at(edge.to).distanceTo(edge.points[1]) <= tolerance));
    for (const Face& face : m_faces) {
        // findSeams() uses the surface without asking, so it must run only while the body is
        // sound.
        m_isSound = m_isSound && face.surface;
        if (m_isSound)
            findSeams(face);
    }
    m_isClosed = m_isSound && areEdgesClosed(false);
}

// Finds the two vertices among the links, and the parameters by where numbers stand between the
// links. An edge that lacks a vertex or its point is left out, which makes readRim() fail for
// loops that use it.
void BodyShape::readEdge(BodySplines& splines, const BodyRecord& record) {
    const BodyRecords& body = splines.body;
    Edge edge{body.indexOf(record), {}, {}, {}};
    size_t count = 0, positions[3] = {};
    for (const BodyRecord::Link& link : record.links) {
        const BodyRecord* vertex = body.target(link);
        // The link behind the second vertex, whatever it leads to, only marks where the second
        // parameter would end. count becomes 3, so later vertices are ignored.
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
        // Two reversals cancel out: an edge against a curve that is itself reversed runs forward.
        line.isReversed ^= isReversed(body, record, "curve");
        // For a vertex, 0.5, a vertex, 2 and another link the positions are 0, 1 and 2, so numbers
        // 0 and 1 are the parameters. Without them the positions are equal and the parameters come
        // from the end points.
        const bool hasParams = positions[1] > positions[0] && positions[2] > positions[1];
        edge.from = hasParams ? record.number(positions[0]) : line.paramOf(edge.points[0]);
        edge.to = hasParams ? record.number(positions[1]) : line.paramOf(edge.points[1]);
        // Parameters found from points lose count of turns. On a circle, 3 to 1 becomes 3 to about
        // 7.28, and a closed edge from 0 to 0 becomes a whole turn. The small margin keeps
        // rounding from leaving such an edge almost without length.
        if (const double turn = line.period(); !hasParams && turn > 0 && edge.to <= edge.from + 1e-9 * turn)
            edge.to += turn;
        constexpr double kMostTurns = 2000; // Of a helix.
        const double most = line.period() > 0               ? line.period() * (1 + 1e-6)
                            : line.kind == BodyCurve::Helix ? kMostTurns * Od2PI
                                                            : HUGE_VAL;
        // The negated comparisons also catch NaN. Without its curve the edge remains, but
        // areEdgesClosed() accepts it only as a tip, with the same vertex at both ends.
        if (!std::isfinite(edge.from) || !(edge.to > edge.from) || !(edge.to - edge.from <= most))
            edge.curve.reset();
    }
    constexpr int kSamples = 16;
    for (const OdGePoint3d& point : edge.points)
        m_extents.addPoint(point);
    // A bent edge may reach far beyond its ends, as a nearly full circle does, so points between
    // them count for the size.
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
    // Leaves side.trimming null where no curve is found; areRimsOnSurfaces() then turns the body
    // down if the surface needs one.
    const BodyRecords& body = splines.body;
    const BodyRecord* record = body.linked(coedge, "pcurve");
    if (!record || record->links.empty())
        return;
    // Either it has a spline of its own, or it names one of the two that a curve has besides that in space.
    const BodyRecord::Link& last = record->links.back();
    const BodyRecord* curve = body.target(last);
    // In the shared case the number just before the link to the curve says which trimming curve is
    // meant, and its sign the direction.
    const bool isShared = curve && curve->kind == "curve" && last.position > 0;
    const double which = isShared ? record->number(last.position - 1) : 1;
    const BodyRecord& holder = isShared ? *curve : *record;
    const BodyRecords::Part part = body.firstPart(holder);
    if (!part)
        return;
    // Each of the three turns the direction round, so only an odd number of them counts. words[0]
    // exists, since a part was found among the holder's words.
    const bool turns[] = {side.isReversed, which < 0, holder.words[0].text == "reversed"};
    side.direction = std::count(std::begin(turns), std::end(turns), true) % 2 == 0 ? 1 : -1;
    // That in space comes first; a helix has none.
    const size_t index =
        size_t(std::clamp(std::abs(which), 1.0, 2.0)) - (isShared && part.kind() != "helix_int_cur" ? 0 : 1);
    // A shared curve with -2 gives index 2, the entry after the curve in space and the first
    // trimming curve. In a helix_int_cur the same -2 gives 1, and a pcurve with its own spline
    // gives 0.
    const std::vector<const BodyRecord::Word*>& stored = splines.within(part);
    if (index < stored.size() && BodySplines::isStored(*stored[index]))
        side.trimming = splines.curve(part, *stored[index], 2);
    // The last two numbers of the pcurve record itself, not of the shared curve, move the trimming
    // curve in both parameters.
    if (const size_t count = record->numbers.size(); count >= 2)
        side.shift = {record->number(count - 2), record->number(count - 1)};
}

// Follows the coedges from one to the next until the first comes round again; a circle may be a
// single coedge that leads to itself. A loop without any gives false.
bool BodyShape::readRim(BodySplines& splines, const BodyRecord& loop, Face& face) {
    const BodyRecords& body = splines.body;
    const BodyRecord* first = body.linked(loop, "coedge");
    std::vector<Side> rim;
    // A damaged chain may run in a circle that misses the first coedge, as a, b, c, b does. No rim
    // has more coedges than the body has records, so this ends it.
    size_t left = body.all().size();
    for (const BodyRecord* coedge = first; coedge; coedge = body.linked(*coedge, "coedge")) {
        if (left-- == 0 || body.linked(*coedge, "loop") != &loop)
            return false;
        const BodyRecord* edge = body.linked(*coedge, "edge");
        const int index = edge ? m_edgeOf[body.indexOf(*edge)] : -1;
        if (index < 0)
            return false;
        Side side{size_t(index), isReversed(body, *coedge, "edge"), nullptr, 1, {}};
        // The origin serves only to ask whether this surface can work out parameters from points.
        // If it can, trimming curves are not needed.
        if (face.surface && !face.surface->placeOf({}))
            readTrimming(splines, *coedge, side);
        rim.push_back(std::move(side));
        if (body.linked(*coedge, "coedge") == first)
            break;
    }
    face.rims.push_back(std::move(rim));
    return first;
}

// A seam is an edge that occurs twice in the same rim, as where a cylinder closes. Edges between
// different faces or different rims are not considered.
void BodyShape::findSeams(const Face& face) {
    constexpr double kSmooth = 0.98; // A cosine.
    const auto normalAt = [&](const Side& side, double param) {
        const BodySurface::Place place = face.surface->at(side.placeAt(param));
        return place.alongU.crossProduct(place.alongV).normalOr({});
    };
    const bool isFree = !face.surface->placeOf({});
    for (const std::vector<Side>& rim : face.rims) {
        std::unordered_map<size_t, const Side*> sides;
        for (const Side& side : rim) {
            const auto [known, isNew] = sides.emplace(side.edge, &side);
            if (isNew)
                continue;
            const Side& other = *known->second;
            Edge& edge = m_edges[side.edge];
            // One comparison in the middle of the edge decides. The normals of both sides may
            // differ by about 11 degrees; without both trimming curves the edge is no seam.
            const double middle = (edge.from + edge.to) / 2;
            // A free surface may close with a bend.
            edge.isSeam = !isFree || (side.trimming && other.trimming &&
                                      normalAt(side, middle).dotProduct(normalAt(other, middle)) > kSmooth);
        }
    }
}

// In a closed body each edge is used as often forward as backward, usually once each by two
// neighbouring faces. The border of a sheet has 1 and 0, which passes only with mayBeOpen. Even
// then an edge must have a curve and be used, unless it is a tip.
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

// Needs a trimming curve, so callers ask for one or know that placeOf() has no answer.
OdGePoint2d BodyShape::Side::placeAt(double param) const {
    const OdGeInterval range = trimming->interval();
    // A curve that runs against the edge has its parameters negated: an edge from 2 to 5 then lies
    // on -5 to -2.
    param *= direction;
    // Beyond the end of a closed one it goes on at its start.
    if (!range.contains(param, 1e-6 * range.length()))
        param -= range.length() * std::floor((param - range.lower) / range.length());
    // With a range of 0 to 6, a parameter of 7 has become 1 by now. One that is beyond the end
    // only by rounding was not moved, or the end would jump to the start; clamping brings it back.
    return trimming->evalPoint(std::clamp(param, range.lower, range.upper)).convert2d() + shift;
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
                // Edges without a curve are passed over, since a tip has no course to compare.
                for (int i = 0; edge.curve && i <= kSamples; ++i) {
                    const double param = odLerp(edge.from, edge.to, double(i) / kSamples);
                    std::optional<OdGePoint2d> place = face.surface->placeOf(edge.curve->at(param));
                    if (!place && !side.trimming)
                        return false;
                    // A trimming curve is used only where the surface has no answer. An x of NaN
                    // is replaced by 0, as it would otherwise carry on into the point.
                    if (!place)
                        place = side.placeAt(param);
                    else if (std::isnan(place->x))
                        place->x = 0;
                    const OdGePoint3d point = face.surface->at(*place).point;
                    const auto passes = [&](double distance) {
                        return edge.curve->passes(param, (edge.to - edge.from) / kSamples, point, distance);
                    };
                    // For a body of size 100 the first distance is 0.5, while a surface of size
                    // 1e6 allows 10. sizeOf() computes 289 points, so it is asked only when the
                    // first test fails.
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
    // A body that is not closed passes if the caller allows it or if all its faces are sheets, and
    // its edges must still hold apart from being open.
    if (!m_isClosed && !((mayBeOpen || std::all_of(m_faces.begin(), m_faces.end(), isSheet)) && areEdgesClosed(true)))
        return false;
    // The tests below fill members that mesh() uses as well, and meshAt() relies on the caller to
    // hold this lock.
    const std::lock_guard lock(m_mutex);
    if (!m_canBeMeshed) {
        // Level 0 is the one that can be made before m_size is known, as it takes its deviation
        // from the edges' extents. A failure is remembered too, so the tests run once per shape.
        const std::shared_ptr<const OdGiMesh> coarse = areRimsOnSurfaces() ? meshAt(0) : nullptr;
        m_canBeMeshed = coarse != nullptr;
        for (const OdGiMesh::Face& face : coarse ? coarse->faces : std::vector<OdGiMesh::Face>())
            m_faceExtents.addExt(face.extents);
        // Taken before the box is inflated, so that the margin does not count towards the size
        // from which mesh() works out its levels.
        m_size = m_faceExtents.diagonal().length();
        // Round faces reach beyond their triangles.
        m_faceExtents.inflate(kCoarsest * m_size);
    }
    return *m_canBeMeshed;
}
