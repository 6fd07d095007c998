#include "core/filecmds/block_queries.h"

#include "core/view/entity_text.h"
#include "kit/db/block_reference.h"
#include "kit/db/records/symbols.h"
#include "kit/db/records/texts.h"
#include "kit/ge/polygon.h"

namespace {

constexpr int arcSamples = 24;

template <class Points> void append(QPolygonF& polygon, const Points& points) {
    for (const auto& point : points)
        polygon << QPointF(point.x, point.y);
}

QPolygonF polylineLoopPolygon(const HatchLoopData& loop) {
    const size_t count = loop.points.size();
    if (count < 2)
        return {};
    QPolygonF polygon;
    for (size_t index = 0; index < count; ++index) {
        const OdGePoint2d &start = loop.points[index], &end = loop.points[(index + 1) % count];
        const double bulge = index < loop.bulges.size() ? loop.bulges[index] : 0;
        append(polygon, odIsArcSegment(start, end, bulge) ? OdGeCircArc2d(start, end, bulge).getSamplePoints(arcSamples)
                                                          : OdGePoint2dArray{start, end});
    }
    const auto isNear = [](const QPointF& a, const QPointF& b) { return (a - b).manhattanLength() < 0.01; };
    polygon.erase(std::unique(polygon.begin(), polygon.end(), isNear), polygon.end());
    if (polygon.size() > 1 && polygon.isClosed())
        polygon.removeLast();
    return polygon;
}

QPolygonF edgeLoopPolygon(const HatchLoopData& loop) {
    QPolygonF polygon;
    for (const HatchEdgeData& edge : loop.edges) {
        if (edge.type == HatchEdgeData::Line)
            append(polygon, OdGePoint2dArray{edge.start, edge.end});
        else if (const auto arc = edge.type == HatchEdgeData::CircularArc ? curveOf(edge) : nullptr)
            append(polygon, arc->getSamplePoints(arcSamples));
    }
    return polygon;
}

} // namespace

OdDbObjectId dynamicBlockDefinition(OdDbObjectId reference) {
    const OdDbObjectId block = OdDbDynBlockReference(reference).dynamicBlockTableRecord();
    return OdDbDynBlockTableRecord(block).isDynamicBlock() ? block : OdDbObjectId();
}

OdDbObjectId effectiveBlockId(OdDbObjectId reference) {
    const OdDbObjectId definition = dynamicBlockDefinition(reference);
    const auto* record = reference.data<BlockReferenceData>();
    return definition.isNull() && record ? record->block : definition;
}

QList<WfBlockPropertyValue> blockAttributeDefinitions(OdDbObjectId reference) {
    const auto* record = reference.data<BlockReferenceData>();
    const auto* block = record ? record->block.data<BlockRecordData>() : nullptr;
    if (!block)
        return {};
    QList<WfBlockPropertyValue> values;
    for (const OdDbObjectId id : block->entities) {
        if (const auto* definition = id.data<AttributeDefinitionData>())
            values.append({definition->tag, definition->text, definition->text, definition->prompt});
    }
    for (const OdDbObjectId id : record->attributes) {
        const auto* attribute = id.data<AttributeData>();
        for (WfBlockPropertyValue& value : values) {
            if (attribute && value.name == attribute->tag)
                value.value = entityText(*id.open<OdDbEntity>());
        }
    }
    return values;
}

QList<QPolygonF> hatchLoopsToPolygons(const HatchData& hatch) {
    QList<QPolygonF> polygons;
    for (const HatchLoopData& loop : hatch.loops)
        polygons << (loop.flags & HatchLoopData::Polyline ? polylineLoopPolygon(loop) : edgeLoopPolygon(loop));
    return polygons;
}
