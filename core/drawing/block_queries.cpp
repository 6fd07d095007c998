/*
 * Reads names, values and outlines from the records of block references and hatches. Attributes
 * and dynamic properties come out in the same form, a list of named values, where attributes start
 * with the texts of the block's definitions and then take those of the reference. Hatch loops
 * become polygons by one of two ways, depending on whether a loop is stored as a polyline or as
 * edges. Ids of the wrong kind mostly lead to empty results, as each record is tested before use.
 */
#include "core/drawing/block_queries.h"

#include "core/drawing/entity_text.h"
#include "kit/base/dxf_code.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/dynamic_properties.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/symbols.h"
#include "kit/db/records/texts.h"
#include "kit/ge/polygon.h"

#include <QCoreApplication>

namespace {

constexpr int kArcSamples = 24;

template <class Points> void append(QPolygonF& polygon, const Points& points) {
    for (const auto& point : points)
        polygon << QPointF(point.x, point.y);
}

// Each segment adds both of its ends, so every corner comes twice until the near duplicates are
// removed. A square gives 8 points, of which 5 remain, the last being the first again; without
// that one there are 4.
QPolygonF polylineLoopPolygon(const HatchLoopData& loop) {
    const size_t count = loop.points.size();
    if (count < 2)
        return {};
    QPolygonF polygon;
    for (size_t index = 0; index < count; ++index) {
        // The modulo joins the last point to the first.
        const OdGePoint2d &start = loop.points[index], &end = loop.points[(index + 1) % count];
        // The list of bulges may be shorter than that of the points; the segments beyond it are
        // straight.
        const double bulge = index < loop.bulges.size() ? loop.bulges[index] : 0;
        append(polygon, odIsArcSegment(start, end, bulge)
                            ? OdGeCircArc2d(start, end, bulge).getSamplePoints(kArcSamples)
                            : OdGePoint2dArray{start, end});
    }
    const auto isNear = [](const QPointF& a, const QPointF& b) { return (a - b).manhattanLength() < 0.01; };
    // std::unique compares with the last point it kept, so a run of tiny steps collapses until one
    // is 0.01 away.
    polygon.erase(std::unique(polygon.begin(), polygon.end(), isNear), polygon.end());
    if (polygon.size() > 1 && polygon.isClosed())
        polygon.removeLast();
    return polygon;
}

// Edges are joined in their stored order, and their shared ends stay doubled here. Where an edge
// of another type is left out, the polygon runs straight from the edge before to the edge after.
QPolygonF edgeLoopPolygon(const HatchLoopData& loop) {
    QPolygonF polygon;
    for (const HatchEdgeData& edge : loop.edges) {
        if (edge.type == HatchEdgeData::Line)
            append(polygon, OdGePoint2dArray{edge.start, edge.end});
        else if (const auto arc = edge.type == HatchEdgeData::CircularArc ? curveOf(edge) : nullptr)
            append(polygon, arc->getSamplePoints(kArcSamples));
    }
    return polygon;
}

} // namespace

OdDbObjectId dynamicBlockDefinition(OdDbObjectId reference) {
    const OdDbObjectId block = OdDbDynBlockReference(reference).dynamicBlockTableRecord();
    return OdDbDynBlockTableRecord(block).isDynamicBlock() ? block : OdDbObjectId();
}

// Null when the id is no block reference at all.
OdDbObjectId effectiveBlockId(OdDbObjectId reference) {
    const OdDbObjectId definition = dynamicBlockDefinition(reference);
    const auto* record = reference.data<BlockReferenceData>();
    return definition.isNull() && record ? record->block : definition;
}

// Works in two passes: the definitions give the list its order, tags and default texts, then the
// reference's attributes overwrite the values by tag. An attribute whose tag has no definition is
// ignored. Where two attributes share a tag, the later one wins.
QList<WfBlockPropertyValue> blockAttributeDefinitions(OdDbObjectId reference) {
    const auto* record = reference.data<BlockReferenceData>();
    const auto* block = record ? record->block.data<BlockRecordData>() : nullptr;
    if (!block)
        return {};
    QList<WfBlockPropertyValue> values;
    for (const OdDbObjectId id : block->entities) {
        // The text goes in twice, as the value for now and as the default to keep.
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

QList<WfBlockPropertyValue> dynamicBlockProperties(OdDbObjectId reference) {
    QList<WfBlockPropertyValue> values;
    for (const OdDbDynBlockReferenceProperty& property : dynamicPropertiesOf(reference)) {
        // A property without a value gets an empty text here and isn't formatted.
        const bool hasValue = property.value.restype() != OdResBuf::kRtNone;
        values.append({property.name,
                       hasValue ? dynamicPropertyValueText(property, property.value) : QString(),
                       {},
                       property.description});
    }
    return values;
}

QString dynamicPropertyValueText(const OdDbDynBlockReferenceProperty& property, const OdResBuf& value) {
    const OdDxfCode::Type type = OdDxfCode::type(value.restype());
    // Must precede the integer case, which would show the flip state as a plain number.
    if (property.connectionName == property.kFlipConnection && type == OdDxfCode::Integer16)
        return value.getBool() ? QCoreApplication::translate("WfBlockPropertyValue", "已翻转")
                               : QCoreApplication::translate("WfBlockPropertyValue", "未翻转");
    if (type == OdDxfCode::Bool)
        return value.getBool() ? "true" : "false";
    if (OdDxfCode::isText(type))
        return value.getString();
    if (OdDxfCode::isInteger(type))
        return QString::number(value.getInt64());
    if (type == OdDxfCode::Point) {
        const OdGePoint3d point = value.getPoint3d();
        // The point (1.5, 0, -2) reads "1.5,0,-2".
        return QString("%1,%2,%3").arg(point.x, 0, 'g', -1).arg(point.y, 0, 'g', -1).arg(point.z, 0, 'g', -1);
    }
    if (!OdDxfCode::isReal(type))
        return "a";
    // Either the value's own type or the property's unit makes it an angle. It is stored in
    // radians, so pi gives "180.000000".
    const bool isAngle = type == OdDxfCode::Angle || property.unitsType == property.kAngular;
    return QString::number(isAngle ? odToDegrees(value.getDouble()) : value.getDouble(), 'f', 6);
}

QList<QPolygonF> hatchLoopsToPolygons(const HatchData& hatch) {
    QList<QPolygonF> polygons;
    // The flag tells which members of the loop are filled: points and bulges, or edges. A loop
    // that yields nothing still adds an empty polygon, so positions match those in hatch.loops.
    for (const HatchLoopData& loop : hatch.loops)
        polygons << (loop.flags & HatchLoopData::Polyline ? polylineLoopPolygon(loop) : edgeLoopPolygon(loop));
    return polygons;
}
