#include "kit/gi/entities/body_faces_p.h"
#include "kit/gi/entities/entities_p.h"

#include <unordered_map>
#include <unordered_set>

namespace {

/// 0 where none was given.
OdGiStyle withStoredColor(OdGiStyle style, int color) {
    if (color > 0 && color < 256)
        style.color = OdCmEntityColor::fromIndex(color);
    return style;
}

/// Draws a stored body.
class BodyPainter {
public:
    BodyPainter(Painter& painter, const ModelerData& body, const OdGiStyle& style)
        : m_painter(painter), m_bodyStyle(style), m_style(style), m_body(body.body, body.binaryBody),
          m_colors(colors()) {}

    /// False where there are none to show.
    bool drawFaces() {
        if (!m_painter.options.withFaces)
            return false;
        const TransformScope placed(m_painter.at, m_body.transform());
        const std::vector<BodyFace> faces = facesOf(m_body);
        for (const BodyFace& face : faces)
            m_painter.face(face.loops, withColorOf(*face.record));
        return !faces.empty();
    }

    void drawEdges() {
        const TransformScope placed(m_painter.at, m_body.transform());
        const std::vector<const BodyRecord*> edges = edgesInChains();
        for (const BodyRecord* edge : edges) {
            m_style = withColorOf(*edge);
            drawEdge(*edge);
        }
        if (!edges.empty())
            return;
        for (const BodyRecord& record : m_body.records()) {
            m_style = withColorOf(record);
            drawClosedSurface(record);
        }
    }

private:
    using Colors = std::unordered_map<const BodyRecord*, int>;

    OdGiStyle withColorOf(const BodyRecord& record) const {
        const auto found = m_colors.find(&record);
        return found == m_colors.end() ? m_bodyStyle : withStoredColor(m_bodyStyle, found->second);
    }

    /// Those that edges and faces were given. An edge without its own has that of its faces if they agree.
    Colors colors() const {
        const std::vector<BodyRecord>& records = m_body.records();
        Colors colors;
        for (const BodyRecord& record : records)
            if (record.type == "color-adesk-attrib" && !record.links.empty() &&
                size_t(record.links.back()) < records.size())
                colors[&records[size_t(record.links.back())]] = int(std::clamp(record.number(0), 0.0, 256.0));
        if (colors.empty())
            return colors;

        Colors inherited;
        const auto inherit = [&](const BodyRecord* part, const BodyRecord* face) {
            const auto color = colors.find(face);
            const int given = color == colors.end() ? 0 : color->second;
            if (const auto [entry, isNew] = inherited.emplace(part, given); !isNew && entry->second != given)
                entry->second = 0;
        };
        for (const BodyRecord& record : m_body.records()) {
            if (record.type == "face")
                for (const BodyRecord* surface : m_body.linked(record, "surface"))
                    inherit(surface, &record);
            if (!record.is("coedge"))
                continue;
            for (const BodyRecord* loop : m_body.linked(record, "loop"))
                for (const BodyRecord* face : m_body.linked(*loop, "face"))
                    for (const BodyRecord* edge : m_body.linked(record, "edge"))
                        inherit(edge, face);
        }
        colors.insert(inherited.begin(), inherited.end());
        return colors;
    }

    /// Each is followed by one that begins or ends where it ends, so that the outline of a region can be put together.
    std::vector<const BodyRecord*> edgesInChains() const {
        using Record = const BodyRecord*;
        std::unordered_multimap<Record, Record> edgesAt; // by vertex
        for (const BodyRecord& record : m_body.records())
            for (Record vertex : StoredBody::isEdge(record) ? m_body.linked(record, "vertex") : std::vector<Record>())
                edgesAt.emplace(vertex, &record);

        std::vector<Record> chains;
        std::unordered_set<Record> taken;
        const auto takeEdgeAt = [&](Record vertex) -> Record {
            for (auto found = edgesAt.find(vertex); found != edgesAt.end(); found = edgesAt.find(vertex)) {
                Record edge = found->second;
                edgesAt.erase(found);
                if (taken.insert(edge).second)
                    return edge;
            }
            return nullptr;
        };
        for (const BodyRecord& first : m_body.records()) {
            if (!StoredBody::isEdge(first) || !taken.insert(&first).second)
                continue;
            Record reached = nullptr;
            for (Record edge = &first; edge; edge = takeEdgeAt(reached)) {
                chains.push_back(edge);
                const std::vector<Record> ends = m_body.linked(*edge, "vertex");
                if (ends.size() != 2)
                    break;
                const bool goesBack = edge == &first ? StoredBody::isReversed(*edge) : ends[1] == reached;
                reached = ends[goesBack ? 0 : 1];
            }
        }
        return chains;
    }

    void drawEdge(const BodyRecord& edge) {
        const StoredBody::Stretch stretch = m_body.stretchOf(edge);
        if (!stretch.curve)
            return;
        switch (const OdGeCurve3d& curve = *stretch.curve; curve.type()) {
        case OdGe::kCircArc3d:
            return m_painter.sink.arc(m_painter.at, static_cast<const OdGeCircArc3d&>(curve), m_style);
        case OdGe::kEllipArc3d:
            return m_painter.sink.ellipse(m_painter.at, static_cast<const OdGeEllipArc3d&>(curve), m_style);
        case OdGe::kLineSeg3d: return m_painter.line(curve.startPoint(), curve.endPoint(), m_style);
        default: m_painter.path(stretch.path(), m_style);
        }
    }

    /// Whole spheres and rings have no edges: they show as a few circles.
    void drawClosedSurface(const BodyRecord& surface) {
        const OdGePoint3d center = surface.point(0);
        const auto circle = [&](const OdGePoint3d& at, const OdGeVector3d& normal, double radius) {
            m_painter.sink.arc(m_painter.at, OdGeCircArc3d(at, normal, std::abs(radius)), m_style);
        };
        if (surface.is("sphere-surface")) {
            for (const OdGeVector3d& axis : {OdGeVector3d::kXAxis, OdGeVector3d::kYAxis, OdGeVector3d::kZAxis})
                circle(center, axis, surface.number(3));
        } else if (surface.is("torus-surface")) {
            const OdGeVector3d axis = surface.vector(3), x = axis.perpVector(), y = axis.crossProduct(x);
            const double ring = surface.number(6), tube = surface.number(7);
            circle(center, axis, ring + tube);
            circle(center, axis, ring - tube);
            for (const OdGeVector3d& spoke : {x, y, -x, -y})
                circle(center + spoke * ring, axis.crossProduct(spoke), tube);
        }
    }

    Painter& m_painter;
    const OdGiStyle& m_bodyStyle;
    OdGiStyle m_style; ///< Of what is being drawn.
    const StoredBody m_body;
    const Colors m_colors;
};

/// Wires are the isolines across curved faces; they don't repeat the edges.
void drawWire(Painter& painter, const ModelerData::Wire& wire, const OdGiStyle& bodyStyle) {
    constexpr uint8_t kCircle = 2, kArc = 3; // Both by three of their points.
    const OdGiStyle style = withStoredColor(bodyStyle, wire.color);
    if ((wire.type == kCircle || wire.type == kArc) && wire.points.size() == 3)
        if (const auto arc = OdGeCircArc3d::through(wire.points[0], wire.points[1], wire.points[2]))
            return painter.sink.arc(
                painter.at, wire.type == kArc ? *arc : OdGeCircArc3d(arc->center(), arc->normal(), arc->radius()),
                style);
    painter.polyline(wire.points, style);
}

} // namespace

void draw(Painter& painter, const ModelerData& body, const OdGiStyle& style) {
    const TransformScope moved(painter.at, matrixOfRows(body.placement));
    BodyPainter parts(painter, body, style);
    const ValueScope<bool> alongFaces(painter.at.alongFaces, parts.drawFaces());
    parts.drawEdges();
    if ((body.is<RegionData>() || !painter.options.withIsolines) && !body.body.isEmpty())
        return;
    for (const ModelerData::Wire& wire : body.wires)
        drawWire(painter, wire, style);
}
