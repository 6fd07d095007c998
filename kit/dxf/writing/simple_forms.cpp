/*
 * Breaks an entity that an old version can't hold into records that it can, with simpleFormOf as
 * the way in. Simplifier::simplify picks a path by kind: curves are sampled to points, points
 * become polylines, fills become solids or outlines, tables and dimensions with a block become
 * references, and other kinds go through the explode service. Pieces of an unknown kind pass
 * through simplify once more but aren't exploded again. Records made by add take their properties
 * from m_source and their color from m_color, so simplify sets both before it branches. An empty
 * result tells the caller that there is no simpler form.
 */
#include "kit/dxf/writing/simple_forms.h"

#include "kit/db/exchange/older_forms.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/transform.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/all.h"

namespace dxf {
namespace {

using Kind = OdDbKind;

/// How far a polyline may stray from its curve, as a part of the curve's size.
constexpr double kDeviation = 1e-4;

/// The bulge of the arc from `start` through `on` to `end`.
double bulgeThrough(const OdGePoint2d& start, const OdGePoint2d& on, const OdGePoint2d& end) {
    // The path turns at `on` by half the angle that the arc spans, and a bulge is the tangent of a
    // quarter of that angle, hence the division by two. From (0,0) through (1,1) to (2,0) the
    // cross product is -2 and the dot product 0, so the turn is -90 degrees and the bulge -1: a
    // half circle, clockwise.
    const OdGeVector2d before = on - start, after = end - on;
    return std::tan(std::atan2(before.crossProduct(after), before.dotProduct(after)) / 2);
}

/// From the circle of a segment with a bulge. Precise also where that is nearly a line.
double distanceFromSegment(const OdGePoint2d& point, const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
    // This is the power of the point divided by the diameter, which comes close to the distance
    // only near the circle. No radius is computed, so a bulge of 0 works too and leaves the
    // distance from the line through both ends. The ends must differ, as the length of the chord
    // is a divisor.
    const OdGeVector2d chord = end - start, fromStart = point - start;
    const double rise = chord.crossProduct(fromStart), power = fromStart.dotProduct(point - end);
    return std::abs(2 * bulge * power - (1 - bulge * bulge) * rise) / (chord.length() * (1 + bulge * bulge));
}

/// The bulge of an arc that can stand for a run of chords.
std::optional<double> bulgeOfRun(OdSpan<const OdGePoint2d> run, double deviation) {
    const OdGePoint2d &start = run.front(), &end = run.back();
    // Needs at least three points, so that the middle one is neither end. It alone fixes the arc;
    // the loop then tests how well the others fit.
    const double bulge = bulgeThrough(start, run[run.size() / 2], end);
    for (size_t i = 1; i < run.size(); ++i) {
        // The middle of each chord is tested as well as its end, because two points can lie on the
        // circle while the chord between them cuts off too much of it. The comparisons are negated
        // so that a NaN refuses the run. If the run ends where it began, the first test fails
        // before anything is divided by a chord of no length.
        const OdGeVector2d chord = run[i] - run[i - 1];
        // All go ahead, or it would be a loop or more than half a circle. A straight part has no points but its ends.
        if (!(chord.dotProduct(end - start) > 0) || !(distanceFromSegment(run[i], start, end, bulge) <= deviation) ||
            !(distanceFromSegment(run[i] - chord / 2, start, end, bulge) <= deviation))
            return {};
    }
    return bulge;
}

/// As few arcs as follow the chords, each as long as possible.
PolylineData arcsAlong(const OdGePoint2dArray& points, double deviation) {
    constexpr size_t kLongestRun = 64; // It is looked through for each point that joins it.
    PolylineData arcs;
    // Each arc starts at the point where the last one ended. A pair of points that no longer run
    // fits stays a straight segment with bulge 0, so the loop moves on by at least one point each
    // time.
    for (size_t first = 0, next; first + 1 < points.size(); first = next) {
        double bulge = 0;
        next = first + 1;
        while (next + 1 < points.size() && next - first < kLongestRun) {
            // Tries the run with one more point: with first 0 and next 1 these are the three
            // points 0, 1 and 2. The bulge is kept only on success, so it belongs to the longest
            // run that was accepted.
            const auto longer = bulgeOfRun({&points[first], next - first + 2}, deviation);
            if (!longer)
                break;
            bulge = *longer;
            ++next;
        }
        arcs.points.push_back(points[first]);
        arcs.bulges.push_back(bulge);
    }
    // There is one bulge less than there are points, since the last point starts no segment. The
    // list must not be empty.
    arcs.points.push_back(points.back());
    return arcs;
}

class Simplifier {
public:
    Simplifier(const OdDbDatabase& database, OdDb::DwgVersion version) : m_database(database), m_version(version) {}

    std::vector<RecordPtr> records;

    // The order of the tests matters: tables and dimensions count as references only if their
    // block is valid, and otherwise fall through to be exploded, as do hatches that are mere
    // patterns. Infinite lines and viewports yield nothing. For a piece of an explosion
    // `mayExplode` is false, which ends the recursion after one level.
    void simplify(const EntityData& entity, bool mayExplode) {
        m_source = &entity;
        const int index = olderColorIndex(entity);
        // The color is kept as it is if the older index is the same, and otherwise replaced by the
        // plain index.
        m_color = index == entity.color.colorIndex() ? entity.color : OdCmEntityColor::fromIndex(index);
        const auto* dimension = entity.as<DimensionData>();
        if (const auto* polyline = entity.as<PolylineData>())
            addPolyline(*polyline);
        else if (entity.is<EllipseData>() || entity.is<SplineData>())
            addCurve(entity);
        else if (const auto* heavy = entity.as<Polyline3dData>())
            addPoints(pointsOf(*heavy), heavy->flags & VertexOwnerData::Closed);
        else if (const auto* hatch = entity.as<HatchData>(); hatch && (hatch->solidFill || hatch->gradient->enabled))
            addFill(*hatch);
        else if (const auto* table = entity.as<TableData>(); table && table->block.isValid())
            addReference(table->block, table->position, table->rotation, table->normal);
        else if (dimension && dimension->block.isValid())
            addReference(dimension->block, {}, 0, OdGeVector3d::kZAxis);
        else if (mayExplode && !entity.is<InfiniteLineData>() && !entity.is<ViewportData>())
            addPieces(entity);
    }

private:
    // The reference stays good while `records` grows, because the vector holds pointers.
    // Edge::solid relies on that.
    template <class Data> Data& add() {
        auto& entity = static_cast<Data&>(*records.emplace_back(makeRecord<Data>()));
        copyProperties(*m_source, entity);
        // Must follow copyProperties, which would otherwise put the color of the source back.
        entity.color = m_color;
        return entity;
    }

    void addPieces(const EntityData& entity) {
        // The service may not be set, and then there are no pieces. A piece of a known kind is
        // taken over as it is. For another, simplify points m_source at the piece, which is gone
        // after its turn, so nothing may be added for the outer entity after this loop.
        const auto explode = odDbGraphicsServices().explode;
        for (RecordPtr& piece : explode ? explode(entity, &m_database) : std::vector<RecordPtr>()) {
            if (knowsKind(m_version, piece->kind))
                records.push_back(std::move(piece));
            else
                simplify(*piece->as<EntityData>(), false);
        }
    }

    // A dimension comes here with the origin, no rotation and the z axis, as its block is drawn in
    // place already.
    void addReference(OdDbObjectId block, const OdGePoint3d& position, double rotation, const OdGeVector3d& normal) {
        auto& reference = add<BlockReferenceData>();
        reference.block = block;
        reference.position = position;
        reference.rotation = rotation;
        reference.normal = normal;
    }

    void addPolyline(const PolylineData& light) {
        auto& heavy = add<Polyline2dData>();
        heavy.flags = int16_t((light.closed ? VertexOwnerData::Closed : 0) |
                              (light.linetypeRunsThrough ? VertexOwnerData::LinetypeRunsThrough : 0));
        heavy.elevation = light.elevation;
        heavy.thickness = light.thickness;
        heavy.normal = light.normal;
        for (size_t i = 0; i < light.points.size(); ++i) {
            auto& vertex = add<Vertex2dData>();
            // The height is in the elevation of the polyline itself, so the vertices stay at 0.
            vertex.position = OdGePoint3d(light.points[i], 0);
            vertex.bulge = light.bulgeAt(i);
            vertex.startWidth = light.widthsAt(i).start;
            vertex.endWidth = light.widthsAt(i).end;
        }
        add<SequenceEndData>();
    }

    void addCurve(const EntityData& entity) {
        const auto curve = curveOf(entity);
        if (!curve)
            return;
        const OdGeExtents3d box = curve->extents();
        // Relative to the diagonal of the box: a curve in a box of 30 by 40 has a diagonal of 50
        // and may be missed by 0.005.
        const double deviation = kDeviation * box.minPoint().distanceTo(box.maxPoint());
        OdGePoint3dArray points;
        curve->appendSamplePoints(deviation, points);
        // Measured on the first samples, with their last point still there. The later steps remove
        // the repeated point and set the flag instead.
        const bool closed = points.size() > 2 && points.front().distanceTo(points.back()) < deviation;
        if (isFlat(points)) {
            // The first samples served to tell whether the curve is closed and flat. The new ones
            // are four times as fine, because the arcs may stray from them by the full deviation
            // on top of their own error. Without the clearing they would be appended to the old
            // ones.
            points.clear();
            curve->appendSamplePoints(deviation / 4, points);
            PolylineData arcs = arcsAlong(inPlane(points), deviation);
            // The last point repeats the first. Without it there are as many bulges as points, and
            // the last bulge belongs to the segment that closes the ring.
            if (closed)
                arcs.points.pop_back();
            return addFlat(std::move(arcs), closed, points.front().z);
        }
        if (closed)
            points.pop_back();
        addPoints(points, closed);
    }

    // Fewer than two points add nothing, so that the caller sees no simple form rather than a
    // polyline without length.
    void addPoints(const OdGePoint3dArray& points, bool closed) {
        if (points.size() < 2)
            return;
        if (isFlat(points)) {
            PolylineData lines;
            lines.points = inPlane(points);
            return addFlat(std::move(lines), closed, points.front().z);
        }
        add<Polyline3dData>().flags = closed;
        for (const OdGePoint3d& point : points)
            add<Vertex3dData>().position = point;
        add<SequenceEndData>();
    }

    /// Whether a flat polyline can stand for them. The oldest versions have no other.
    bool isFlat(const OdGePoint3dArray& points) const {
        // The heights have to be exactly equal. Before R10 everything with two points or more
        // counts as flat: the heights are then given up, and that of the first point serves for
        // all.
        return points.size() > 1 && (m_version < OdDb::vR10 || std::all_of(points.begin(), points.end(), [&](auto& p) {
                                         return p.z == points.front().z;
                                     }));
    }

    static OdGePoint2dArray inPlane(const OdGePoint3dArray& points) {
        OdGePoint2dArray flat;
        for (const OdGePoint3d& point : points)
            flat.push_back(point.convert2d());
        return flat;
    }

    void addFlat(PolylineData polyline, bool closed, double elevation) {
        polyline.closed = closed;
        // Lets dashes run on across the vertices from R12 on, instead of starting anew on each of
        // the many short segments.
        polyline.linetypeRunsThrough = m_version >= OdDb::vR12;
        polyline.elevation = elevation;
        addPolyline(polyline);
    }

    // One side of an outline, and what addQuadrangles remembers of it from strip to strip. `low`
    // lies strictly below `high`, so xAt never divides by zero; slopedEdgesOf sees to that.
    struct Edge {
        OdGePoint2d low, high;
        double x = 0; ///< In the middle of the present strip.
        /// The solid on its right, which grows as long as it ends at the same edge.
        SolidData* solid = nullptr;
        // The neighbor on the right in the last strip where this edge was a left side, and the
        // number of that strip. Null until then, which is what makes the first solid start: strips
        // count from 1, so `strip` alone would look like a match in the first one.
        const Edge* right = nullptr;
        size_t strip = 0;

        double xAt(double y) const { return low.x + (high.x - low.x) * (y - low.y) / (high.y - low.y); }
    };

    static std::vector<OdGePoint2dArray> outlinesOf(const HatchData& hatch) {
        std::vector<OdGePoint2dArray> outlines;
        for (const HatchLoopData& loop : hatch.loops) {
            // The first polygon, with no limit to its deviation, serves only to learn the size.
            // The one that is kept may stray by a thousandth of the diagonal, ten times as far as
            // a polyline, since each corner can cost one more strip. A loop without points is left
            // out.
            OdGeExtents2d box;
            for (const OdGePoint2d& point : polygonOf(loop, std::numeric_limits<double>::max()))
                box.addPoint(point);
            if (box.isValidExtents())
                outlines.push_back(polygonOf(loop, 10 * kDeviation * box.minPoint().distanceTo(box.maxPoint())));
        }
        return outlines;
    }

    static std::vector<Edge> slopedEdgesOf(const std::vector<OdGePoint2dArray>& outlines) {
        std::vector<Edge> edges;
        for (const OdGePoint2dArray& ring : outlines) {
            // The ring closes by itself, from the last point back to the first. Level edges are
            // left out: they bound no strip from the side, and their ends are corners of other
            // edges anyway. Points that are not finite would spoil the order of the heights.
            for (size_t i = 0; i < ring.size(); ++i)
                if (const OdGePoint2d& a = ring[i], &b = ring[(i + 1) % ring.size()];
                    a.y != b.y && a.isFinite() && b.isFinite())
                    edges.push_back(a.y < b.y ? Edge{a, b} : Edge{b, a});
        }
        // addQuadrangles takes up the edges in a single pass and needs them by their lower ends.
        std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.low.y < b.low.y; });
        return edges;
    }

    void addFill(const HatchData& hatch) {
        const std::vector<OdGePoint2dArray> outlines = outlinesOf(hatch);
        // The count is taken before the attempt, as a failed one leaves its solids behind. They
        // are removed, and the outlines stand in for the fill.
        if (const size_t first = records.size(); !addQuadrangles(hatch, slopedEdgesOf(outlines))) {
            records.erase(records.begin() + ptrdiff_t(first), records.end());
            for (const OdGePoint2dArray& outline : outlines) {
                PolylineData polyline;
                polyline.closed = true;
                polyline.elevation = hatch.elevation;
                polyline.normal = hatch.normal;
                polyline.points.assign(outline.begin(), outline.end());
                addPolyline(polyline);
            }
        }
    }

    /// Cuts the area into trapezoids at the height of each corner. False where edges cross each other so often, or lie
    /// side by side in such numbers, that this would fill the memory or take long.
    bool addQuadrangles(const HatchData& hatch, std::vector<Edge> edges) {
        constexpr size_t kMostWork = 200'000'000; // Two seconds.
        // For 100 edges this allows 10,800 solids beyond the records that are there already.
        const size_t most = records.size() + 8 * edges.size() + 10'000;
        size_t work = 0;
        std::vector<double> heights;
        for (const Edge& edge : edges)
            heights.insert(heights.end(), {edge.low.y, edge.high.y});
        std::sort(heights.begin(), heights.end());
        // Without duplicates, each strip has a height above zero.
        heights.erase(std::unique(heights.begin(), heights.end()), heights.end());

        // This looks at every edge in every strip that it passes, which must cost next to nothing.
        std::vector<Edge*> crossed;
        const auto isBefore = [](const Edge* a, const Edge* b) { return a->x < b->x; };
        auto next = edges.begin();
        for (size_t strip = 1; strip < heights.size(); ++strip) {
            // Halved before adding, so that huge coordinates don't overflow. The order is judged
            // in the middle of the strip because at its top or bottom two edges may meet in a
            // corner and have the same x.
            const double bottom = heights[strip - 1], top = heights[strip], middle = bottom / 2 + top / 2;
            // Edges that end at the bottom leave before those that begin there join. As each end
            // of an edge is one of the heights, those that remain span the whole strip.
            crossed.erase(
                std::remove_if(crossed.begin(), crossed.end(), [&](auto* edge) { return edge->high.y <= bottom; }),
                crossed.end());
            for (; next != edges.end() && next->low.y <= bottom; ++next)
                crossed.push_back(&*next);
            work += crossed.size();
            if (records.size() > most || work > kMostWork)
                return false;
            for (Edge* edge : crossed)
                edge->x = edge->xAt(middle);
            // From one strip to the next the order mostly stays, and checking that is cheaper than
            // sorting.
            if (!std::is_sorted(crossed.begin(), crossed.end(), isBefore))
                std::stable_sort(crossed.begin(), crossed.end(), isBefore);
            // Edges pair up by the even-odd rule: at x = 0, 2, 5 and 9 the fill covers 0 to 2 and
            // 5 to 9, and the gap between is a hole. An edge without a partner is passed over.
            for (size_t k = 1; k < crossed.size(); k += 2) {
                Edge& left = *crossed[k - 1];
                const Edge& right = *crossed[k];
                // If the same two edges were neighbors in the strip just below, their solid only
                // gets a higher top. A square from 0 to 2 beside a shape with a corner at height 1
                // thus stays one solid, though it is passed in two strips.
                if (left.right != &right || left.strip != strip - 1) {
                    left.solid = &add<SolidData>();
                    left.solid->normal = hatch.normal;
                    left.solid->elevation = hatch.elevation;
                    left.solid->corners = {{{left.xAt(bottom), bottom}, {right.xAt(bottom), bottom}}};
                }
                left.right = &right;
                left.strip = strip;
                // The corners of a solid go in a zigzag: the third lies above the first, not above
                // the second. In the order of a ring the solid would look like a bow tie.
                left.solid->corners[2] = {left.xAt(top), top};
                left.solid->corners[3] = {right.xAt(top), top};
            }
        }
        return true;
    }

    const OdDbDatabase& m_database;
    OdDb::DwgVersion m_version;
    const EntityData* m_source = nullptr;
    OdCmEntityColor m_color; ///< What is left of a fill doesn't tell that it was one.
};

} // namespace

// A kind that isn't listed counts as known from R13 on. One that R12 or older can hold has to be
// listed, or it is broken up or dropped there. The write plan asks this for kinds as well as for
// single records.
bool knowsKind(OdDb::DwgVersion version, OdDbKind kind) {
    switch (kind) {
    case Kind::Line:
    case Kind::Circle:
    case Kind::Arc:
    case Kind::Polyline2d:
    case Kind::Vertex2d:
    case Kind::SequenceEnd:
    case Kind::BlockBegin:
    case Kind::BlockEnd:
    case Kind::Point:
    case Kind::Solid:
    case Kind::Trace:
    case Kind::Face:
    case Kind::Shape:
    case Kind::Text:
    case Kind::Attribute:
    case Kind::AttributeDefinition:
    case Kind::RotatedDimension:
    case Kind::AlignedDimension:
    case Kind::Angular2LineDimension:
    case Kind::RadialDimension:
    case Kind::DiametricDimension:
    case Kind::BlockReference:
    case Kind::MInsertBlock:
    case Kind::SymbolTable:
    case Kind::BlockRecord:
    case Kind::Layer:
    case Kind::Linetype:
    case Kind::TextStyle:
    case Kind::View: return true;
    case Kind::Polyline3d:
    case Kind::Vertex3d:
    case Kind::PolygonMesh:
    case Kind::PolygonMeshVertex:
    case Kind::Ucs:
    case Kind::ViewportRecord: return version >= OdDb::vR10;
    case Kind::PolyFaceMesh:
    case Kind::PolyFaceMeshVertex:
    case Kind::FaceRecord:
    case Kind::Angular3PointDimension:
    case Kind::OrdinateDimension:
    case Kind::Viewport:
    case Kind::DimStyle:
    case Kind::RegApp: return version >= OdDb::vR12;
    default: return version >= OdDb::vR13;
    }
}

std::vector<RecordPtr> simpleFormOf(const EntityData& entity, const OdDbDatabase& database, OdDb::DwgVersion version) {
    Simplifier simplifier(database, version);
    simplifier.simplify(entity, true);
    // The first one inherits the handle, and so the extended data.
    if (!simplifier.records.empty() && !entity.extra->xdata.empty())
        simplifier.records.front()->extra.ensure().xdata = entity.extra->xdata;
    // A member of a local object isn't moved by itself on return, so this has to be said.
    return std::move(simplifier.records);
}

} // namespace dxf
