#include "core/filecmds/geometry_json.h"

#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/symbols.h"
#include "kit/db/records/texts.h"

#include <QDateTime>
#include <QJsonArray>

namespace {

QString formatJsonPoint(const OdGePoint3d& point) {
    return QString("%1,%2,%3").arg(point.x, 0, 'f', 6).arg(point.y, 0, 'f', 6).arg(point.z, 0, 'f', 6);
}

QString formatPlanePoint(const OdGePoint2d& point, double elevation, const OdGeVector3d& normal) {
    return formatJsonPoint(planePointToWorld({point.x, point.y, elevation}, normal));
}

QJsonObject polylineJson(const PolylineData& polyline) {
    QJsonObject json{{"type", "polyline"}};
    for (size_t index = 0; index < polyline.points.size(); ++index)
        json["vertex" + QString::number(index)] =
            formatPlanePoint(polyline.points[index], polyline.elevation, polyline.normal);
    return json;
}

/// Empty for a kind that isn't exported. A block that it shows is added to `usedBlocks`.
QJsonObject entityJson(OdDbObjectId id, OdDbObjectIdArray& usedBlocks) {
    if (const auto* line = id.data<LineData>())
        return {{"type", "line"}, {"start", formatJsonPoint(line->start)}, {"end", formatJsonPoint(line->end)}};
    if (const auto* polyline = id.data<PolylineData>())
        return polylineJson(*polyline);
    if (const auto* circle = id.data<CircleData>())
        return {{"type", "circle"},
                {"center", formatJsonPoint(planePointToWorld(circle->center, circle->normal))},
                {"radius", circle->radius}};
    if (const auto* text = id.data<TextData>()) {
        const auto* definition = id.data<AttributeDefinitionData>();
        return {{"type", "text"},
                {"position", formatPlanePoint(text->position, text->elevation, text->normal)},
                {"string", QString(definition ? definition->tag : text->text)}};
    }
    const auto* reference = id.data<BlockReferenceData>();
    if (const auto* block = reference ? reference->block.data<BlockRecordData>() : nullptr) {
        usedBlocks.push_back(reference->block);
        return {{"type", "block_ref"},
                {"position", formatJsonPoint(planePointToWorld(reference->position, reference->normal))},
                {"block_name", QString(block->name)}};
    }
    const char* type = id.data<SolidData>()   ? "solid"
                       : id.data<HatchData>() ? "hatch"
                       : id.data<TraceData>() ? "trace"
                                              : nullptr;
    return type ? QJsonObject{{"type", type}} : QJsonObject();
}

QJsonObject exportBlockJson(OdDbObjectId id, OdDbObjectIdArray& usedBlocks) {
    const BlockRecordData& block = *id.data<BlockRecordData>();
    QJsonArray entities;
    for (const OdDbObjectId member : block.entities) {
        const auto* entity = member.data<EntityData>();
        if (!entity || entity->invisible)
            continue;
        if (const QJsonObject json = entityJson(member, usedBlocks); !json.isEmpty())
            entities.append(json);
    }
    return {{"block_name", QString(block.name)}, {"entities", entities}};
}

} // namespace

QJsonObject exportDrawingGeometryJson(const OdDbDatabase& database) {
    OdDbObjectIdArray usedBlocks;
    const QJsonObject modelSpace = exportBlockJson(database.getModelSpaceId(), usedBlocks);

    // No recursion: blocks may be nested to any depth, and contain themselves.
    std::map<OdDbObjectId, QJsonObject> blocks;
    while (!usedBlocks.empty()) {
        const OdDbObjectId block = usedBlocks.back();
        usedBlocks.pop_back();
        if (!blocks.count(block))
            blocks[block] = exportBlockJson(block, usedBlocks);
    }
    QJsonArray blockTables;
    for (const auto& [id, json] : blocks)
        blockTables.append(json);
    return {{"export_date", QDateTime::currentDateTime().toString("yyyy.MM.dd hh:mm:ss")},
            {"ModelSpace", modelSpace},
            {"BlockTables", blockTables}};
}
