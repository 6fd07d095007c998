/*
 * Draws solids, regions and surfaces from their stored records and wires. BodyPainter parses the
 * records once, derives the shape, the looks and the inner placement from them, and then shows
 * faces before edges. Faces are grouped by look, while edges go out in chains. Isolines come from
 * the stored wires or, if a curved body other than a region has none, are computed from its faces.
 * Both parts apply the placement found in the records on top of the entity's own; stored wires get
 * only the latter.
 */
#include "kit/db/database.h"
#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"
#include "kit/gi/entities/body_isolines_p.h"
#include "kit/gi/entities/entities_p.h"

#include <map>
#include <unordered_map>

namespace {

/// What a face or an edge was given in place of the body's own look.
struct BodyLook {
    uint32_t color = 0; ///< As an OdCmEntityColor's word; 0 for none.
    OdDbHandle material = 0;

    bool operator==(const BodyLook& other) const { return color == other.color && material == other.material; }
    // Makes looks usable as map keys, by which drawFaces() groups the faces.
    bool operator<(const BodyLook& other) const {
        return std::tie(color, material) < std::tie(other.color, other.material);
    }
};

// Takes the first transform record that is long enough, and counts from its end, because other
// numbers may come first. With 16 numbers and no words the last three are switches: the axes start
// at 0, the origin at 9, and the scale is number 12. The scale applies to the axes but not to the
// origin.
OdGeMatrix3d placementOf(const BodyRecords& body) {
    constexpr size_t kCount = 13; // Three axes, the origin, a scale.
    for (const BodyRecord& record : body.all()) {
        if (record.kind != "transform" || record.numbers.size() < kCount)
            continue;
        // In the oldest texts the switches behind them are numbers, too.
        const size_t switches = record.words.empty() && record.numbers.size() == kCount + 3 ? 3 : 0;
        const size_t first = record.numbers.size() - kCount - switches;
        const double scale = record.number(first + 12);
        return OdGeMatrix3d::coordSystem(record.point(first + 9), record.vector(first) * scale,
                                         record.vector(first + 3) * scale, record.vector(first + 6) * scale);
    }
    return {};
}

/// The looks of edges and faces, by their records. An edge without its own colour has that of its faces if they agree.
class BodyLooks {
public:
    // Works in two passes, since the colours of all faces must be known before edges can inherit
    // them. Only the colour is inherited, not the material.
    explicit BodyLooks(const BodyRecords& body) {
        for (const BodyRecord& record : body.all())
            if (record.kind == "attrib" && !record.links.empty())
                readAttribute(body, record);
        if (m_looks.empty())
            return;
        std::unordered_map<size_t, BodyLook> inherited;
        for (const BodyRecord& record : body.all()) {
            const BodyRecord* loop = record.kind == "coedge" ? body.linked(record, "loop") : nullptr;
            const BodyRecord *face = loop ? body.linked(*loop, "face") : nullptr, *edge = body.linked(record, "edge");
            if (!face || !edge)
                continue;
            const BodyLook given{of(body.indexOf(*face)).color};
            // The first face sets the colour and a different one clears it. It stays cleared: a
            // red, a blue and another red face leave the edge without a colour. A face without its
            // own colour counts as different from a coloured one.
            if (const auto [entry, isNew] = inherited.emplace(body.indexOf(*edge), given);
                !isNew && !(entry->second == given))
                entry->second = {};
        }
        // Inserting doesn't replace entries, so an edge with attributes of its own keeps them.
        m_looks.insert(inherited.begin(), inherited.end());
    }

    BodyLook of(size_t record) const {
        const auto found = m_looks.find(record);
        return found == m_looks.end() ? BodyLook() : found->second;
    }

private:
    void readAttribute(const BodyRecords& body, const BodyRecord& record) {
        // The last link of an attribute leads to the record that it describes.
        const BodyRecord* owner = body.target(record.links.back());
        const bool isIndex = record.special == "color", isTrueColor = record.special == "truecolor";
        if (!owner || !(isIndex || isTrueColor || record.special == "material"))
            return;
        const auto number = [&](size_t i) {
            const double value = record.number(record.dataStart() + i);
            // Goes through a signed number because words may be stored as negative ones: -1
            // becomes 4294967295. NaN and anything too large for 32 bits give 0, which means none.
            return std::abs(value) <= UINT32_MAX ? uint32_t(int64_t(value)) : 0;
        };
        const uint32_t value = number(0);
        BodyLook& look = m_looks[body.indexOf(*owner)];
        if (isTrueColor)
            look.color = value;
        else if (!isIndex)
            look.material = OdDbHandle(number(1)) << 32 | value;
        else if (look.color == 0 && value <= OdCmEntityColor::kACIbyLayer)
            look.color = OdCmEntityColor::fromIndex(int(value)).color();
    }

    std::unordered_map<size_t, BodyLook> m_looks;
};

/// Whether files should bring isolines for it.
bool isCurved(const BodyRecords& body) {
    return std::any_of(body.all().begin(), body.all().end(), [](const BodyRecord& record) {
        return record.kind == "surface" && record.special != "plane" && record.special != "spline";
    });
}

/// Wires are the isolines across curved faces; they don't repeat the edges.
void drawWire(Painter& painter, const ModelerData::Wire& wire, const OdGiStyle& style) {
    // A circle is rebuilt without the ends of the arc through its three points, so that it closes.
    // If no arc can be found, the points are joined as a polyline.
    if ((wire.type == kCircleWire || wire.type == kArcWire) && wire.points.size() == 3)
        if (const auto arc = OdGeCircArc3d::through(wire.points[0], wire.points[1], wire.points[2]))
            return painter.sink.arc(
                painter.at, wire.type == kArcWire ? *arc : OdGeCircArc3d(arc->center(), arc->normal(), arc->radius()),
                style);
    painter.polyline(wire.points, style);
}

/// Draws a stored body.
class BodyPainter {
public:
    // The members depend on each other in the order of their declaration: the records come first,
    // then whether isolines are lacking, then the shape, which needs its faces for either purpose.
    // The style is held by reference and must outlive the painter.
    BodyPainter(Painter& painter, const ModelerData& body, const OdGiStyle& style)
        : m_painter(painter), m_style(style), m_records(body.body, body.binaryBody),
          m_lacksIsolines(body.wires.empty() && !body.is<RegionData>() && isCurved(m_records)),
          m_shape(BodyShape::of(m_records, painter.options.withFaces || m_lacksIsolines)), m_looks(m_records),
          m_placement(placementOf(m_records)), m_mayBeOpen(!body.is<Solid3dData>()) {}

    /// False where there are none to show.
    bool drawFaces() {
        if (!m_painter.options.withFaces || !m_shape->hasFaces(m_mayBeOpen))
            return false;
        const TransformScope placed(m_painter.at, m_placement);
        // One call to the sink per look: ten faces of which two are red give two calls, not ten.
        std::map<BodyLook, std::vector<uint32_t>> facesOf;
        for (size_t i = 0; i < m_shape->faces().size(); ++i)
            facesOf[m_looks.of(m_shape->faces()[i].record)].push_back(uint32_t(i));
        for (const auto& [look, faces] : facesOf)
            m_painter.sink.shape(m_painter.at, m_shape, faces, undashed(styleOf(look)));
        return true;
    }

    void drawEdges() {
        const TransformScope placed(m_painter.at, m_placement);
        for (const size_t index : edgesInChains()) {
            const BodyShape::Edge& edge = m_shape->edges()[index];
            const ValueScope<bool> acrossFaces(m_painter.at.acrossFaces, edge.isSeam);
            if (edge.curve)
                drawEdge(edge, styleOf(m_looks.of(edge.record)));
        }
        const ValueScope<bool> acrossFaces(m_painter.at.acrossFaces, true);
        // Without a single edge nothing would show of a whole sphere or ring, so its surfaces are
        // drawn directly.
        if (m_shape->edges().empty())
            for (const BodyRecord& record : m_records.all())
                if (record.kind == "surface")
                    drawClosedSurface(record);
        if (m_lacksIsolines)
            for (const BodyShape::Face& face : m_shape->faces())
                for (const ModelerData::Wire& line : isolinesOf(*m_shape, face, m_painter.vars().isolines))
                    drawWire(m_painter, line, styleOf(m_looks.of(face.record)));
    }

private:
    // Starts from the body's style and replaces only what can be resolved. An invalid colour word,
    // or a handle that doesn't lead to a material in the database, leaves the body's value in
    // place.
    OdGiStyle styleOf(const BodyLook& look) const {
        OdGiStyle style = m_style;
        if (look.color != 0)
            style.color = OdCmEntityColor::fromWord(look.color).value_or(style.color);
        const OdDbDatabase* database = look.material != 0 ? m_painter.database() : nullptr;
        if (const OdDbObjectId id = database ? database->getOdDbObjectId(look.material) : OdDbObjectId();
            id.data<MaterialData>())
            style.material = id;
        return style;
    }

    /// Each is followed by one that begins or ends where it ends, so that the outline of a region can be put together.
    std::vector<size_t> edgesInChains() const {
        const std::vector<BodyShape::Edge>& edges = m_shape->edges();
        std::unordered_multimap<size_t, size_t> edgesAt; // by vertex
        for (size_t i = 0; i < edges.size(); ++i)
            for (const size_t vertex : edges[i].ends)
                edgesAt.emplace(vertex, i);

        std::vector<size_t> chains;
        // Not a vector of bool, whose elements std::exchange can't take by reference.
        std::vector<char> isTaken(edges.size(), false);
        // Returns an edge at the vertex that isn't taken yet, or the number of edges if there is
        // none. Entries are erased as they are met, so that none is looked at twice.
        const auto takeEdgeAt = [&](size_t vertex) {
            for (auto found = edgesAt.find(vertex); found != edgesAt.end(); found = edgesAt.find(vertex)) {
                const size_t edge = found->second;
                edgesAt.erase(found);
                if (!std::exchange(isTaken[edge], true))
                    return edge;
            }
            return edges.size();
        };
        for (size_t first = 0; first < edges.size(); ++first) {
            if (std::exchange(isTaken[first], true))
                continue;
            size_t reached = edges[first].ends[0];
            for (size_t edge = first; edge < edges.size(); edge = takeEdgeAt(reached)) {
                chains.push_back(edge);
                // Goes on to the other end, whichever way round the edge is stored. With the edges
                // (1, 2), (3, 2) and (3, 1) the walk reaches 2, 3 and 1, and stops there because
                // both edges at 1 are taken.
                reached = edges[edge].ends[edges[edge].ends[0] == reached];
            }
        }
        return chains;
    }

    void drawEdge(const BodyShape::Edge& edge, const OdGiStyle& style) {
        const BodyCurve& curve = *edge.curve;
        if (curve.kind == BodyCurve::Straight)
            return m_painter.line(edge.points[0], edge.points[1], style);
        if (curve.kind != BodyCurve::Ellipse)
            return m_painter.path(curve.pathBetween(edge.from, edge.to), style);
        // A reversed curve is evaluated at the negated parameter, so its range is mirrored: 0 to
        // 1.5 becomes -1.5 to 0 on the curve as stored.
        const double from = curve.isReversed ? -edge.to : edge.from, to = curve.isReversed ? -edge.from : edge.to;
        const double radius = curve.x.length();
        // Axes of equal length make a circle, which the sink gets as a true arc. The tolerance is
        // relative, so it works for any size of body.
        if (std::abs(curve.y.length() - radius) <= 1e-12 * radius)
            m_painter.sink.arc(
                m_painter.at,
                OdGeCircArc3d(curve.origin, curve.x.crossProduct(curve.y).normal(), curve.x / radius, radius, from, to),
                style);
        else
            m_painter.sink.ellipse(m_painter.at, OdGeEllipArc3d(curve.origin, curve.x, curve.y, from, to), style);
    }

    /// Whole spheres and rings have no edges: they show as a few circles.
    void drawClosedSurface(const BodyRecord& surface) {
        const size_t start = surface.dataStart();
        const OdGePoint3d center = surface.point(start);
        const OdGiStyle style = styleOf(lookOn(surface));
        const auto circle = [&](const OdGePoint3d& at, const OdGeVector3d& normal, double radius) {
            // Radii can be negative, for instance ring less tube where the tube is the thicker
            // one: 2 and 3 give 1.
            m_painter.sink.arc(m_painter.at, OdGeCircArc3d(at, normal, std::abs(radius)), style);
        };
        if (surface.special == "sphere") {
            for (const OdGeVector3d& axis : {OdGeVector3d::kXAxis, OdGeVector3d::kYAxis, OdGeVector3d::kZAxis})
                circle(center, axis, surface.number(start + 3));
        } else if (surface.special == "torus") {
            const OdGeVector3d axis = surface.vector(start + 3), x = axis.perpVector(), y = axis.crossProduct(x);
            const double ring = surface.number(start + 6), tube = surface.number(start + 7);
            circle(center, axis, ring + tube);
            circle(center, axis, ring - tube);
            for (const OdGeVector3d& spoke : {x, y, -x, -y})
                circle(center + spoke * ring, axis.crossProduct(spoke), tube);
        }
    }

    /// That of the face on a surface.
    BodyLook lookOn(const BodyRecord& surface) const {
        // Compares addresses, so the surface has to be one of the painter's own records, not a
        // copy.
        for (const BodyRecord& record : m_records.all())
            if (record.kind == "face" && m_records.linked(record, "surface") == &surface)
                return m_looks.of(m_records.indexOf(record));
        return {};
    }

    Painter& m_painter;
    const OdGiStyle& m_style;
    const BodyRecords m_records;
    const bool m_lacksIsolines;
    const std::shared_ptr<const BodyShape> m_shape;
    const BodyLooks m_looks;
    const OdGeMatrix3d m_placement;
    const bool m_mayBeOpen;
};

} // namespace

void draw(Painter& painter, const ModelerData& body, const OdGiStyle& style) {
    const TransformScope moved(painter.at, matrixOfRows(body.placement));
    BodyPainter parts(painter, body, style);
    // The faces are drawn before the flag is set, so it concerns only the edges and wires that
    // follow them.
    const ValueScope<bool> alongFaces(painter.at.alongFaces, parts.drawFaces());
    parts.drawEdges();
    // If body.body is empty, the wires are drawn even for regions or with isolines switched off.
    if ((body.is<RegionData>() || !painter.options.withIsolines) && !body.body.isEmpty())
        return;
    const ValueScope<bool> acrossFaces(painter.at.acrossFaces, true);
    for (const ModelerData::Wire& wire : body.wires) {
        OdGiStyle own = style;
        if (wire.color != style.color.colorIndex()) // Else it has the colour of the body, which may be finer.
            own.color = OdCmEntityColor::fromIndex(wire.color);
        drawWire(painter, wire, own);
    }
}
