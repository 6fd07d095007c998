/*
 * Reads picked entities as lines, arrowheads and star texts in one plane. The constructor keeps
 * pointers to the records, so these must outlive the set. The line methods go through the records
 * with forEach, hand the entities to helpers by type, and finish with cleaning and sorting.
 * collectSymbolTexts takes records out of the set: it has to run before the others if the strokes
 * of marks are not to turn up among their lines.
 */
#include "core/tables/recognition/entity_set.h"

#include "core/tables/recognition/entity_shapes.h"
#include "core/tables/recognition/geometry.h"
#include "kit/db/records/symbols.h"
#include "kit/db/records/texts.h"

#include <set>

namespace {

bool isDashed(const EntityData& entity) {
    const auto* linetype = entity.linetype.data<LinetypeData>();
    // A linetype without data, or with a single dash entry, counts as continuous.
    return linetype && linetype->dashes.size() > 1;
}

bool addLine(const EntityData& entity, const OdGeMatrix3d& toPlane, WfTableLines& lines) {
    const auto* line = entity.as<LineData>();
    if (line)
        lines.push_back({(toPlane * line->start).convert2d(), (toPlane * line->end).convert2d(), 0, isDashed(entity)});
    // Tells whether it was a line at all, so that collectAllLines need not try the other types.
    return line;
}

/// In the plane, of three points between which the width tapers off to the middle one: an arrowhead at each end.
double taperedWidth(const PolylineData& polyline, const OdGeMatrix3d& toPlane) {
    if (polyline.closed || polyline.points.size() != 3)
        return 0;
    const PolylineData::Widths first = polyline.widthsAt(0), second = polyline.widthsAt(1);
    const bool tapers = first.end == 0 && second.start == 0 && isWithin(first.start, second.end, kTableSame);
    // Widths are in the polyline's own units, so the scale of the map is applied: 2 in a block
    // drawn at half size gives 1. A result of 0 means no arrowhead.
    const double width = first.start * toPlane.getCsXAxis().length();
    return tapers && width > 0.1 ? width : 0;
}

void addPolyline(const PolylineData& polyline, const OdGeMatrix3d& toPlane, WfTableLines& lines,
                 WfTableLines& arrowheads) {
    const WfPlanePoints points = verticesOf(polyline, toPlane);
    const bool dashed = isDashed(polyline);
    // Such a polyline gives only its axis with the width, and no lines.
    if (const double width = taperedWidth(polyline, toPlane); width > 0) {
        arrowheads.push_back({points.front(), points.back(), width, dashed});
        return;
    }
    appendStraightPieces(polyline, points, dashed, lines);
}

/// A filled triangle that points to the left or right.
void addSolidArrowhead(const SolidData& solid, const OdGeMatrix3d& toPlane, WfTableLines& arrowheads) {
    const std::array<OdGePoint2d, 4> corners = cornersOf(solid, toPlane);
    if (!pointsNear(corners[2], corners[3], 0.001))
        return;
    // The corners are tried as the tip in turn. Of (0, 0), (0, 2) and (3, 1) the first two share
    // their x and their middle lies level with the third, so the axis runs from (0, 1) to (3, 1).
    constexpr std::array<int, 3> kOrders[] = {{0, 1, 2}, {0, 2, 1}, {1, 2, 0}};
    for (const auto& [a, b, tip] : kOrders) {
        const OdGePoint2d base(corners[a].x, corners[tip].y);
        if (isWithin(corners[a].x, corners[b].x, 0.1) && isWithin(odMidpoint(corners[a], corners[b]).y, base.y, 0.1)) {
            arrowheads.push_back({base, corners[tip]});
            return;
        }
    }
}

void addOtherLines(const EntityData& entity, const OdGeMatrix3d& toPlane, WfTableLines& lines,
                   WfTableLines& arrowheads) {
    if (const auto* polyline = entity.as<PolylineData>())
        addPolyline(*polyline, toPlane, lines, arrowheads);
    else if (const auto* spatial = entity.as<Polyline3dData>())
        appendSegments(verticesOf(*spatial, toPlane), isDashed(entity), lines);
    else if (const auto* trace = entity.as<TraceData>()) {
        if (const auto centreLine = centreLineOf(*trace, toPlane))
            lines.push_back(*centreLine);
    } else if (const auto* solid = entity.as<SolidData>())
        addSolidArrowhead(*solid, toPlane, arrowheads);
}

WfTableLines finished(WfTableLines lines) {
    // The order matters: a NaN would upset the sort, and the sort key p1 is the left end only
    // after orientLine.
    dropUnusable(lines);
    std::for_each(lines.begin(), lines.end(), orientLine);
    std::stable_sort(lines.begin(), lines.end(), [](const auto& a, const auto& b) { return a.p1.x < b.p1.x; });
    return lines;
}

/// What the strokes and dots of a block come to. It stops taking things at the first that no mark has.
class MarkTest {
public:
    bool takes(const EntityData& entity) {
        if (const auto* line = entity.as<LineData>())
            return takesStroke(odMidpoint(line->start, line->end));
        // The first definition passes, a second is refused.
        if (entity.as<AttributeDefinitionData>())
            return !std::exchange(m_hasDefinition, true);
        if (const auto* heavy = entity.as<Polyline2dData>())
            return takes(lightPolylineOf(*heavy));
        const auto* polyline = entity.as<PolylineData>();
        if (!polyline || polyline->points.size() != 2)
            return false;
        const OdGePoint2d middle = odMidpoint(polyline->points[0], polyline->points[1]);
        // The middle goes into the block's coordinates, as those of lines are already, so that
        // isMark can compare them.
        const OdGePoint3d inBlock = planePointToWorld(OdGePoint3d(middle, polyline->elevation), polyline->normal);
        if (!polyline->closed)
            return takesStroke(inBlock);
        if (m_dotCount == 4 || !isWithin(std::abs(polyline->bulgeAt(0)), 1, 1e-10))
            return false;
        ++m_dotCount;
        m_dotSum += inBlock.asVector();
        return true;
    }

    bool isMark() const {
        // The sum of the dots must be four times the common middle of the strokes, so that they
        // lie about it on average: dots at (6, 5), (4, 5), (5, 6) and (5, 4) add up to (20, 20),
        // which fits strokes with the middle (5, 5).
        return m_strokes.size() == 2 && m_dotCount == 4 && m_strokes[0].isEqualTo(m_strokes[1]) &&
               (m_dotSum - m_strokes[0].asVector() * 4).isZeroLength();
    }

private:
    bool takesStroke(const OdGePoint3d& middle) {
        if (m_strokes.size() == 2)
            return false;
        m_strokes.push_back(middle);
        return true;
    }

    std::vector<OdGePoint3d> m_strokes;
    int m_dotCount = 0;
    OdGeVector3d m_dotSum;
    bool m_hasDefinition = false;
};

bool isMarkBlock(OdDbObjectId block) {
    const auto* record = block.data<BlockRecordData>();
    if (!record)
        return false;
    MarkTest test;
    for (const OdDbObjectId id : record->entities) {
        if (const auto* entity = id.data<EntityData>(); entity && !test.takes(*entity))
            break;
    }
    return test.isMark();
}

/// Where one reference is drawn: an array shows it many times, and one block may hold many.
using DrawnReference = std::pair<OdDbObjectIdArray, std::array<double, 16>>;

DrawnReference drawnReferenceOf(const WfPickRecord& record) {
    DrawnReference reference;
    // The first two ids are left out, so that the entities of one block reference can share a key.
    // The path must have at least two, which isPartOfMark checks first.
    reference.first.assign(record.path.begin() + 2, record.path.end());
    std::copy_n(&record.transform->entry[0][0], 16, reference.second.begin());
    return reference;
}

} // namespace

WfTableEntitySet::WfTableEntitySet(const WfPickRecords& records, const OdGeMatrix3d& toPlane) : m_toPlane(toPlane) {
    m_records.reserve(records.size());
    for (const WfPickRecord& record : records) {
        // Later methods follow the entity pointer without a check.
        if (record.entity)
            m_records.push_back(&record);
    }
}

WfTableTexts WfTableEntitySet::collectSymbolTexts() {
    WfTableTexts stars;
    std::unordered_map<OdDbObjectId, bool> knownBlocks;
    std::set<DrawnReference> marks;
    const auto isPartOfMark = [&](const WfPickRecord* record) {
        if (record->path.size() < 4)
            return false;
        const OdDbObjectId block = record->path[1];
        // A block is tested once, however many records come from it.
        const auto [known, isNew] = knownBlocks.emplace(block, false);
        if (isNew)
            known->second = isMarkBlock(block);
        if (!known->second)
            return false;
        const OdGePoint2d place = (m_toPlane * (*record->transform * OdGePoint3d())).convert2d();
        // The first record of a drawn reference adds the star, the others just leave the set: six
        // entities picked through one reference give one star.
        if (isUsable(place) && marks.insert(drawnReferenceOf(*record)).second)
            stars.push_back({grown({place, place}, 0.5), "*"});
        return true;
    };
    m_records.erase(std::remove_if(m_records.begin(), m_records.end(), isPartOfMark), m_records.end());
    return stars;
}

void WfTableEntitySet::forEach(
    const std::function<void(const EntityData&, OdDbObjectId, const OdGeMatrix3d&)>& visit) const {
    for (const WfPickRecord* record : m_records) {
        const EntityData& entity = record->entity->data();
        // The right-hand map acts first: from own coordinates to the world, then from the world to
        // the plane.
        const OdGeMatrix3d toPlane = m_toPlane * *record->transform;
        const auto* heavy = entity.as<Polyline2dData>();
        if (!heavy)
            visit(entity, record->entityId(), toPlane);
        else if (!(heavy->flags & VertexOwnerData::SplineFit))
            visit(lightPolylineOf(*heavy), record->entityId(), toPlane);
    }
}

WfTableLines WfTableEntitySet::collectLines() const {
    WfTableLines lines;
    forEach(
        [&](const EntityData& entity, OdDbObjectId, const OdGeMatrix3d& toPlane) { addLine(entity, toPlane, lines); });
    return finished(std::move(lines));
}

WfTableLines WfTableEntitySet::collectAllLines(const WfEntityIds& excluded, WfTableLines& arrowheads) const {
    WfTableLines lines;
    forEach([&](const EntityData& entity, OdDbObjectId id, const OdGeMatrix3d& toPlane) {
        // An excluded id hides the entity in all places where it is drawn.
        if (!excluded.count(id) && !addLine(entity, toPlane, lines))
            addOtherLines(entity, toPlane, lines, arrowheads);
    });
    // Arrowheads are neither turned round nor sorted, so those of solids still run from base to
    // tip.
    dropUnusable(arrowheads);
    return finished(std::move(lines));
}
