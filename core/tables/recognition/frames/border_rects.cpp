#include "core/tables/recognition/frames/border_rects.h"

#include "core/tables/recognition/entity_shapes.h"
#include "core/tables/recognition/geometry.h"
#include "kit/db/geometry/geometry.h"

namespace {

/// The four corners of a closed outline; nothing for any other.
std::optional<WfPlanePoints> fourCorners(WfPlanePoints points, bool isClosed) {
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
    BorderCollector(double tolerance, WfTableLines& lines) : m_tolerance(tolerance), m_lines(lines) {}

    void add(const EntityData& entity, OdDbObjectId id, const OdGeMatrix3d& toPlane) {
        if (const auto* polyline = entity.as<PolylineData>())
            addPolyline(*polyline, id, verticesOf(*polyline, toPlane));
        else if (const auto* heavy = entity.as<Polyline2dData>())
            addHeavyPolyline(*heavy, id, plainVerticesOf(*heavy, toPlane));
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

    void addPolyline(const PolylineData& polyline, OdDbObjectId id, const WfPlanePoints& vertices) {
        const auto isBent = [&](size_t index) { return std::abs(polyline.bulgeAt(index)) > 1e-10; };
        WfPlanePoints straight;
        for (size_t i = 0; i < vertices.size(); ++i) {
            if (!isBent(i))
                straight.push_back(vertices[i]);
        }
        if (const auto corners = fourCorners(straight, polyline.closed)) {
            double height = 0;
            for (const int i : {1, 2, 3})
                height = std::max(height, std::abs((*corners)[0].y - (*corners)[i].y));
            const Slack slack{std::max(m_tolerance, kTableSlope * height), m_tolerance, kTableSlope};
            if (const auto rect = rectOfCorners(*corners, slack)) {
                const OdRgb color = polyline.color.isByACI() ? polyline.color.rgb() : 0xFFFFFF;
                rects.push_back({*rect, id, greatestWidthOf(polyline), color});
                return;
            }
        }
        size_t count = 0;
        while (count < vertices.size() && !isBent(count))
            ++count;
        appendSegments({vertices.begin(), vertices.begin() + count}, false, m_lines);
    }

    void addHeavyPolyline(const Polyline2dData& polyline, OdDbObjectId id, const WfPlanePoints& vertices) {
        if (!isSimple(polyline))
            return;
        // A closed one comes with its first point repeated, as an open outline has it.
        const auto corners = fourCorners(vertices, false);
        if (const auto rect = corners ? rectOfCorners(*corners, {0.1, 0.1, 0}) : std::nullopt)
            rects.push_back({*rect, id, std::max(polyline.startWidth, polyline.endWidth)});
        else
            appendSegments(vertices, false, m_lines);
    }

    double m_tolerance;
    WfTableLines& m_lines;
};

} // namespace

std::vector<WfBorderRect> collectBorderRects(const WfTableEntitySet& entities, double tolerance, WfTableLines& lines) {
    BorderCollector collector(tolerance, lines);
    entities.forEach([&](const OdDbEntity& entity, const OdGeMatrix3d& toPlane) {
        collector.add(entity.data(), entity.objectId(), toPlane);
    });
    const auto isBad = [](const WfBorderRect& border) {
        return !isUsable(border.rect.minPoint()) || !isUsable(border.rect.maxPoint());
    };
    collector.rects.erase(std::remove_if(collector.rects.begin(), collector.rects.end(), isBad), collector.rects.end());
    dropUnusable(lines);
    return std::move(collector.rects);
}
