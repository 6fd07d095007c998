/*
 * Sorts the outlines of a drawing into rectangles and loose lines. Each entity comes with the
 * matrix that brings it into the common plane; a closed polyline whose straight corners form a
 * nearly level rectangle becomes a border candidate, and a polyline that fails this test goes to
 * the caller's list as line pieces. The collector writes into that list through a reference, so
 * both results grow in one pass. Unusable coordinates are dropped from both only after it.
 */
#include "core/tables/recognition/frames/border_rects.h"

#include "core/tables/recognition/entity_shapes.h"
#include "core/tables/recognition/geometry.h"
#include "kit/db/geometry/geometry.h"

namespace {

/// The four corners of a closed outline; nothing for any other.
std::optional<WfPlanePoints> fourCorners(WfPlanePoints points, bool isClosed) {
    // An open polyline counts as closed when its fifth point returns to the first within 0.001;
    // the repeated point is then taken off, so that four corners remain.
    if (!isClosed) {
        if (points.size() != 5 || points.front().distanceTo(points.back()) > 0.001)
            return std::nullopt;
        points.pop_back();
    }
    return points.size() == 4 ? std::optional(std::move(points)) : std::nullopt;
}

struct Slack {
    double upright; ///< How far the sides may lean.
    double level;   ///< The same for the other two when the first side is upright.
    double perLength;
};

// The side from corner 0 to corner 1 is either upright or level, and this decides the opposite
// corner. (0,0), (0,50), (100,50), (100,0) takes x from corner 2 and y from corner 1; (0,0),
// (100,0), (100,50), (0,50) takes x from corner 1 and y from corner 3. Both give 100 by 50.
std::optional<OdGeExtents2d> rectOfCorners(const WfPlanePoints& p, const Slack& slack) {
    const auto sameX = [&](int a, int b, double tolerance) { return isWithin(p[a].x, p[b].x, tolerance); };
    const auto sameY = [&](int a, int b, double tolerance) { return isWithin(p[a].y, p[b].y, tolerance); };
    OdGeExtents2d rect(p[0], p[0]);
    if (sameX(0, 1, slack.upright) && sameX(2, 3, slack.upright)) {
        rect.addPoint({p[2].x, p[1].y});
        return sameY(1, 2, slack.level) && sameY(0, 3, slack.level) ? std::optional(rect) : std::nullopt;
    }
    const double lean = std::max(slack.level, slack.perLength * std::abs(p[0].x - p[1].x));
    rect.addPoint({p[1].x, p[3].y});
    const bool isRect =
        sameX(0, 3, slack.upright) && sameX(1, 2, slack.upright) && sameY(0, 1, lean) && sameY(2, 3, lean);
    return isRect ? std::optional(rect) : std::nullopt;
}

class BorderCollector {
public:
    BorderCollector(const WfTableIdentifyOptions& options, WfTableLines& lines) : m_options(options), m_lines(lines) {}

    void add(const EntityData& entity, OdDbObjectId id, const OdGeMatrix3d& toPlane) {
        if (const auto* polyline = entity.as<PolylineData>())
            addPolyline(*polyline, id, toPlane);
        else if (const auto* spatial = entity.as<Polyline3dData>(); spatial && isSimple(*spatial))
            appendSegments(verticesOf(*spatial, toPlane), false, m_lines);
        else if (const auto* trace = entity.as<TraceData>()) {
            if (const auto centreLine = centreLineOf(*trace, toPlane))
                m_lines.push_back(*centreLine);
        }
    }

    std::vector<WfBorderRect> rects;

private:
    static bool isSimple(const VertexOwnerData& polyline) {
        return !(polyline.flags & (VertexOwnerData::CurveFit | VertexOwnerData::SplineFit));
    }

    bool isMarker(const PolylineData& polyline) const {
        constexpr OdRgb kColor = 0xFF00FF;
        return isWithin(greatestWidthOf(polyline), m_options.frameMarkerWidth, 0.1) && polyline.color.isByACI() &&
               polyline.color.rgb() == kColor;
    }

    void addPolyline(const PolylineData& polyline, OdDbObjectId id, const OdGeMatrix3d& toPlane) {
        const WfPlanePoints vertices = verticesOf(polyline, toPlane);
        WfPlanePoints straight;
        // A vertex with a bulge starts an arc and is left out, so a rounded corner adds one point
        // instead of two. The eight vertices of a rounded rectangle leave four, which pass if the
        // radius is within the slack.
        for (size_t i = 0; i < vertices.size(); ++i) {
            if (std::abs(polyline.bulgeAt(i)) <= 1e-10)
                straight.push_back(vertices[i]);
        }
        if (const auto corners = fourCorners(straight, polyline.closed)) {
            double height = 0;
            // The greatest height difference from the first corner serves as the height, whichever
            // side comes first; taller outlines may lean further.
            for (const int i : {1, 2, 3})
                height = std::max(height, std::abs((*corners)[0].y - (*corners)[i].y));
            const double tolerance = m_options.tolerance;
            const Slack slack{std::max(tolerance, kTableSlope * height), tolerance, kTableSlope};
            if (const auto rect = rectOfCorners(*corners, slack)) {
                const double width = greatestWidthOf(polyline) * toPlane.getCsXAxis().length();
                rects.push_back({*rect, id, width, isMarker(polyline)});
                return;
            }
        }
        appendStraightPieces(polyline, vertices, false, m_lines);
    }

    const WfTableIdentifyOptions& m_options;
    WfTableLines& m_lines;
};

} // namespace

std::vector<WfBorderRect> collectBorderRects(const WfTableEntitySet& entities, const WfTableIdentifyOptions& options,
                                             WfTableLines& lines) {
    BorderCollector collector(options, lines);
    entities.forEach([&](const EntityData& entity, OdDbObjectId id, const OdGeMatrix3d& toPlane) {
        collector.add(entity, id, toPlane);
    });
    const auto isBad = [](const WfBorderRect& border) {
        return !isUsable(border.rect.minPoint()) || !isUsable(border.rect.maxPoint());
    };
    collector.rects.erase(std::remove_if(collector.rects.begin(), collector.rects.end(), isBad), collector.rects.end());
    dropUnusable(lines);
    // A member of a local object is not moved on return by itself; without std::move the whole
    // list would be copied.
    return std::move(collector.rects);
}
