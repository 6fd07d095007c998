#include "kit/gi/entities/body_records_p.h"
#include "kit/gi/entities/entities_p.h"

#include <unordered_map>
#include <unordered_set>

namespace {

const BodyRecord::Word* findWord(const BodyRecord& record, std::initializer_list<std::string_view> texts) {
    const auto found = std::find_if(record.words.begin(), record.words.end(), [&](const BodyRecord::Word& word) {
        return std::find(texts.begin(), texts.end(), word.text) != texts.end();
    });
    return found == record.words.end() ? nullptr : &*found;
}

/// 0 behind the last one.
double numberAt(const BodyRecord& record, size_t index) {
    return index < record.numbers.size() ? record.numbers[index] : 0;
}

OdGeVector3d vectorAt(const BodyRecord& record, size_t index) {
    return {numberAt(record, index), numberAt(record, index + 1), numberAt(record, index + 2)};
}

OdGePoint3d pointAt(const BodyRecord& record, size_t index) {
    return OdGePoint3d() + vectorAt(record, index);
}

/// The spline that a free curve stores of itself: degree, knots with their multiplicities, control points.
OdGeNurbCurve3d splineOf(const BodyRecord& curve) {
    const BodyRecord::Word* start = findWord(curve, {"nubs", "nurbs"});
    if (!start)
        return {};
    size_t next = start->position;
    const auto count = [&](double most) { return size_t(std::clamp(numberAt(curve, next++), 0.0, most)); };
    const size_t degree = count(OdGeNurbCurve3d::kMaxDegree);
    OdGeDoubleArray knots, weights;
    for (size_t left = count(double(curve.numbers.size())); left > 0; --left) {
        const double knot = numberAt(curve, next++);
        knots.insert(knots.end(), count(double(degree + 1)), knot);
    }
    if (knots.size() <= degree)
        return {};
    knots.insert(knots.begin(), knots.front()); // The ends are stored once less than they count.
    knots.push_back(knots.back());
    OdGePoint3dArray points;
    while (points.size() + degree + 1 < knots.size() && next + 3 <= curve.numbers.size()) {
        points.push_back(pointAt(curve, next));
        next += 3;
        if (start->text == "nurbs")
            weights.push_back(numberAt(curve, next++));
    }
    return {int(degree), knots, points, weights};
}

/// 0 where none was given.
OdGiStyle withStoredColor(OdGiStyle style, int color) {
    if (color > 0 && color < 256)
        style.color = OdCmEntityColor::fromIndex(color);
    return style;
}

/// Draws the edges of a stored body.
class BodyEdges {
public:
    BodyEdges(Painter& painter, const ModelerData& body, const OdGiStyle& style)
        : m_painter(painter), m_bodyStyle(style), m_style(style),
          m_records(readBodyRecords(body.body, body.binaryBody)), m_colors(colors()) {}

    void draw() {
        const TransformScope placed(m_painter.at, transform());
        const std::vector<const BodyRecord*> edges = edgesInChains();
        for (const BodyRecord* edge : edges) {
            m_style = withColorOf(*edge);
            drawEdge(*edge);
        }
        if (!edges.empty())
            return;
        for (const BodyRecord& record : m_records) {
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
        Colors colors;
        for (const BodyRecord& record : m_records)
            if (record.type == "color-adesk-attrib" && !record.links.empty() &&
                size_t(record.links.back()) < m_records.size())
                colors[&m_records[size_t(record.links.back())]] = int(std::clamp(numberAt(record, 0), 0.0, 256.0));
        if (colors.empty())
            return colors;

        Colors inherited;
        const auto inherit = [&](const BodyRecord* part, const BodyRecord* face) {
            const auto color = colors.find(face);
            const int given = color == colors.end() ? 0 : color->second;
            if (const auto [entry, isNew] = inherited.emplace(part, given); !isNew && entry->second != given)
                entry->second = 0;
        };
        for (const BodyRecord& record : m_records) {
            if (record.type == "face")
                for (const BodyRecord* surface : linked(record, "surface"))
                    inherit(surface, &record);
            if (!record.is("coedge"))
                continue;
            for (const BodyRecord* loop : linked(record, "loop"))
                for (const BodyRecord* face : linked(*loop, "face"))
                    for (const BodyRecord* edge : linked(record, "edge"))
                        inherit(edge, face);
        }
        colors.insert(inherited.begin(), inherited.end());
        return colors;
    }

    OdGeMatrix3d transform() const {
        constexpr size_t kCount = 13; // Three axes, the origin, a scale.
        for (const BodyRecord& record : m_records) {
            if (!record.is("transform") || record.numbers.size() < kCount)
                continue;
            const size_t first = record.numbers.size() - kCount;
            const double scale = record.numbers.back();
            return OdGeMatrix3d::coordSystem(pointAt(record, first + 9), vectorAt(record, first) * scale,
                                             vectorAt(record, first + 3) * scale, vectorAt(record, first + 6) * scale);
        }
        return {};
    }

    /// The linked records of a type, in order. Their places among the links differ between versions.
    std::vector<const BodyRecord*> linked(const BodyRecord& record, std::string_view type) const {
        std::vector<const BodyRecord*> found;
        for (const int link : record.links)
            if (size_t(link) < m_records.size() && m_records[size_t(link)].is(type))
                found.push_back(&m_records[size_t(link)]);
        return found;
    }

    /// Each is followed by one that begins or ends where it ends, so that the outline of a region can be put together.
    std::vector<const BodyRecord*> edgesInChains() const {
        using Record = const BodyRecord*;
        std::unordered_multimap<Record, Record> edgesAt; // by vertex
        for (const BodyRecord& record : m_records)
            for (Record vertex : isEdge(record) ? linked(record, "vertex") : std::vector<Record>())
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
        for (const BodyRecord& first : m_records) {
            if (!isEdge(first) || !taken.insert(&first).second)
                continue;
            Record reached = nullptr;
            for (Record edge = &first; edge; edge = takeEdgeAt(reached)) {
                chains.push_back(edge);
                const std::vector<Record> ends = linked(*edge, "vertex");
                if (ends.size() != 2)
                    break;
                const bool goesBack = edge == &first ? isReversed(*edge) : ends[1] == reached;
                reached = ends[goesBack ? 0 : 1];
            }
        }
        return chains;
    }

    static bool isEdge(const BodyRecord& record) { return record.is("edge") && !record.is("coedge"); }

    /// Whether the edge runs against its curve. Old versions write that as a number.
    static bool isReversed(const BodyRecord& edge) {
        return edge.words.empty() ? numberAt(edge, 0) == 1 : edge.words[0].text == "reversed";
    }

    void drawEdge(const BodyRecord& edge) {
        OdGePoint3dArray ends;
        for (const BodyRecord* vertex : linked(edge, "vertex"))
            for (const BodyRecord* point : linked(*vertex, "point"))
                ends.push_back(pointAt(*point, 0));
        const auto curves = linked(edge, "curve");
        if (ends.size() != 2 || curves.empty())
            return;
        if (isReversed(edge))
            std::swap(ends[0], ends[1]);
        if (curves[0]->is("ellipse-curve"))
            drawEllipse(*curves[0], ends[0], ends[1]);
        else if (const OdGeNurbCurve3d spline = splineOf(*curves[0]); !spline.isEmpty())
            drawSpline(spline, ends[0], ends[1]);
        else
            m_painter.line(ends[0], ends[1], m_style);
    }

    void drawEllipse(const BodyRecord& curve, const OdGePoint3d& start, const OdGePoint3d& end) {
        const OdGePoint3d center = pointAt(curve, 0);
        const OdGeVector3d normal = vectorAt(curve, 3), u = vectorAt(curve, 6),
                           v = normal.crossProduct(u) * numberAt(curve, 9);
        if (!(v.lengthSqrd() > 0))
            return;
        const auto parameterOf = [&](const OdGePoint3d& point) {
            return std::atan2((point - center).dotProduct(v) / v.lengthSqrd(),
                              (point - center).dotProduct(u) / u.lengthSqrd());
        };
        const double from = parameterOf(start), to = from + odSweepAngle(from, parameterOf(end));
        if (numberAt(curve, 9) == 1)
            m_painter.sink.arc(m_painter.at, OdGeCircArc3d(center, normal, u.normal(), u.length(), from, to), m_style);
        else
            m_painter.sink.ellipse(m_painter.at, OdGeEllipArc3d(center, u, v, from, to), m_style);
    }

    void drawSpline(const OdGeNurbCurve3d& spline, const OdGePoint3d& start, const OdGePoint3d& end) {
        OdGeInterval range = spline.interval();
        if (start != end && !spline.isClosed(OdGeTol()))
            std::tie(range.lower, range.upper) =
                std::minmax({spline.closestParamTo(start), spline.closestParamTo(end)});
        OdGiPath path;
        appendSpline(path, spline, range);
        m_painter.path(path, m_style);
    }

    /// Whole spheres and rings have no edges: they show as a few circles.
    void drawClosedSurface(const BodyRecord& surface) {
        const OdGePoint3d center = pointAt(surface, 0);
        const auto circle = [&](const OdGePoint3d& at, const OdGeVector3d& normal, double radius) {
            m_painter.sink.arc(m_painter.at, OdGeCircArc3d(at, normal, std::abs(radius)), m_style);
        };
        if (surface.is("sphere-surface")) {
            for (const OdGeVector3d& axis : {OdGeVector3d::kXAxis, OdGeVector3d::kYAxis, OdGeVector3d::kZAxis})
                circle(center, axis, numberAt(surface, 3));
        } else if (surface.is("torus-surface")) {
            const OdGeVector3d axis = vectorAt(surface, 3), x = axis.perpVector(), y = axis.crossProduct(x);
            const double ring = numberAt(surface, 6), tube = numberAt(surface, 7);
            circle(center, axis, ring + tube);
            circle(center, axis, ring - tube);
            for (const OdGeVector3d& spoke : {x, y, -x, -y})
                circle(center + spoke * ring, axis.crossProduct(spoke), tube);
        }
    }

    Painter& m_painter;
    const OdGiStyle& m_bodyStyle;
    OdGiStyle m_style; ///< Of what is being drawn.
    const std::vector<BodyRecord> m_records;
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
    BodyEdges(painter, body, style).draw();
    if (body.is<RegionData>() && !body.body.isEmpty())
        return;
    for (const ModelerData::Wire& wire : body.wires)
        drawWire(painter, wire, style);
}
