#include "core/drawing/box_index.h"
#include "core/measure/symbols/geometry_collector_p.h"
#include "core/measure/symbols/searches_p.h"
#include "kit/db/records/curves.h"
#include "kit/ge/line_seg.h"
#include "kit/gi/vectorizer.h"

#include <unordered_map>

namespace {

struct Side : OdGeLineSeg2d {
    size_t owner;
    OdRgb color;
    bool isOfFill; ///< The border of an area that hides what lies under it.
};

/// The straight sides of what is seen of entities, and how many things each of them draws.
std::vector<Side> sidesOf(const OdDbObjectIdArray& entities, double tolerance, std::vector<size_t>& partCounts) {
    const WfEntityGeometryCollector collector(entities, tolerance, WfCompared::Drawings);
    const WfGeometryItems& drawn = collector.sampleItems();
    std::vector<Side> sides;
    size_t owner = 0;
    for (const WfGeometryItem& item : drawn.items) {
        while (entities[owner] != drawn.pathOf(item)[0])
            ++owner;
        ++partCounts[owner];
        if (item.isFrozen)
            continue;
        const OdSpan<const OdGePoint2d> points = drawn.pointsOf(item);
        if (item.kind == WfGeometryItem::Side && !item.isRound)
            sides.push_back({{points[0], points[2]}, owner, item.color, false});
        for (size_t i = 1; i < points.size() && item.kind == WfGeometryItem::Area && item.name == 0; ++i)
            sides.push_back({{points[i], points[i + 1 < points.size() ? i + 1 : 1]}, owner, item.color, true});
    }
    return sides;
}

bool mayBeUnseen(OdDbObjectId entity) {
    const auto* polyline = entity.data<PolylineData>();
    // A wide one is a bar or a dot, but without a length it draws nothing.
    const bool isWide = polyline && polyline->widthsAt(0).start + polyline->widthsAt(0).end > 0 &&
                        entitiesExtents({entity}).diagonal().length() > 0;
    return entity.data<LineData>() || entity.data<ArcData>() || (polyline && !isWide);
}

/// With a weight it would be a dot.
bool isSpeck(OdDbObjectId id, double size) {
    constexpr int kLastThin = 25;
    const auto* entity = id.data<EntityData>();
    return mayBeUnseen(id) &&
           odgiResolve({entity->layer, {}, {}, {}, 1, entity->lineWeight}, nullptr).lineWeight <= kLastThin &&
           entitiesExtents({id}).diagonal().length() < size;
}

/// By some entities of one space: what has a higher number is drawn over the others.
std::vector<size_t> drawOrderOf(const OdDbObjectIdArray& entities) {
    std::unordered_map<OdDbObjectId, size_t> numbers;
    for (const OdDbObjectId entity : entities)
        numbers.emplace(entity, numbers.size());
    std::vector<size_t> order(entities.size());
    size_t next = 0;
    for (const OdDbObjectId entity : odgiDrawOrder(entities[0].ownerId()))
        if (const auto found = numbers.find(entity); found != numbers.end())
            order[found->second] = next++;
    return order;
}

} // namespace

OdDbObjectIdArray withoutUnseenLines(const OdDbObjectIdArray& sample, double tolerance, double speck) {
    // One reference may hold a whole plan.
    if (sample.size() < 2 || std::none_of(sample.begin(), sample.end(), mayBeUnseen))
        return sample;
    std::vector<size_t> partCounts(sample.size());
    const std::vector<Side> sides = sidesOf(sample, tolerance, partCounts);
    const WfBoxIndex index(sides, [](const Side& side) { return side.convert3d().extents().convert2d(); });
    std::vector<size_t> order; // Empty until it is asked for: a space may hold millions.
    const auto isOver = [&](size_t upper, size_t lower) {
        if (order.empty())
            order = drawOrderOf(sample);
        return order[upper] > order[lower];
    };
    std::vector<bool> isCovered(sample.size());
    for (const Side& line : sides) {
        if (line.isOfFill || partCounts[line.owner] != 1 || !mayBeUnseen(sample[line.owner]))
            continue;
        // All that cover it reach its end. The boxes of long lines meet everywhere.
        OdGeExtents2d end(line.startPoint(), line.startPoint());
        end.inflate(tolerance);
        bool isOnSide = false, isHidden = false;
        index.forEachNear(end, [&](size_t number) {
            const Side& side = sides[number];
            // Of two equal lines neither covers the other.
            const bool isMore = partCounts[side.owner] > 1 || side.length() > line.length() + tolerance;
            if (!(isMore || side.isOfFill) || side.distanceTo(line.startPoint()) >= tolerance ||
                side.distanceTo(line.endPoint()) >= tolerance)
                return;
            isOnSide |= !side.isOfFill;
            // A line of another colour is seen where it lies on the side, unless an area lies over both.
            isHidden |= (line.color == side.color && !side.isOfFill) || !isOver(line.owner, side.owner);
        });
        if (isOnSide && isHidden)
            isCovered[line.owner] = true;
    }
    OdDbObjectIdArray seen, specks;
    for (size_t i = 0; i < sample.size(); ++i)
        if (!isCovered[i])
            (isSpeck(sample[i], speck) ? specks : seen).push_back(sample[i]);
    if (seen.empty() || specks.size() > 4) // A window takes a few ends. More are a curve in pieces, or a pattern.
        seen.insert(seen.end(), specks.begin(), specks.end());
    return seen;
}
