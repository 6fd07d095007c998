/*
 * Gathers facts about one drawing into a JSON object and prints it. The helpers turn parts of the
 * open database into JSON values, and runInfo() puts these under fixed keys. Entities are tallied
 * in a walk over the block table, which assigns each block to model space, the layouts or the
 * other blocks.
 */
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/objects.h"
#include "tools/drawing/subcommand.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

/// Counts entities by the names that DXF gives them.
class Census {
public:
    void add(const BlockRecordData& block) {
        // A name costs more than a count: most kinds have only one.
        std::map<OdDbKind, std::pair<const ObjectData*, qint64>> plain;
        for (const OdDbObjectId id : block.entities) {
            const ObjectData* entity = id.data();
            if (!entity)
                continue;
            // From Underlay on, entities of one kind may differ in name, so each is asked for its
            // own. This rests on the order of OdDbKind: a kind with several names that stood
            // before Underlay would be counted wholly under the name of its first entity.
            if (entity->kind >= OdDbKind::Underlay)
                ++m_counts[dxfName(*entity)];
            else
                ++plain.try_emplace(entity->kind, entity, 0).first->second.second;
        }
        // Adds instead of assigning, as one census collects many blocks: 3 lines in one block and
        // 2 in the next make 5.
        for (const auto& [kind, found] : plain)
            m_counts[dxfName(*found.first)] += found.second;
    }

    QJsonObject json() const {
        QJsonObject counts;
        for (const auto& [name, count] : m_counts)
            counts[name] = count;
        return counts;
    }

private:
    std::map<QString, qint64> m_counts;
};

// An entity in a block definition counts once, however often the block is inserted. Model space is
// told by its id first, so that it can't fall among the layouts.
QJsonObject entityCounts(const OdDbDatabase& database) {
    Census model, layouts, blocks;
    for (const OdDbObjectId id : database.symbols(OdDbTableType::Block)) {
        const BlockRecordData& block = *id.data<BlockRecordData>();
        (id == database.getModelSpaceId() ? model : block.layout.isValid() ? layouts : blocks).add(block);
    }
    return {{"model", model.json()}, {"layouts", layouts.json()}, {"blocks", blocks.json()}};
}

template <class Data> QJsonArray namesOf(const OdDbObjectIdArray& ids) {
    QJsonArray names;
    for (const OdDbObjectId id : ids)
        names.append(id.data<Data>()->name);
    return names;
}

QJsonValue extents(const OdDbDatabase& database) {
    const OdGeExtents3d box = extentsOfBlock(database.getModelSpaceId());
    const auto json = [](const OdGePoint3d& point) { return QJsonArray{point.x, point.y, point.z}; };
    // Without valid extents the value is JSON null, so the key "extents" is there in either case.
    if (!box.isValidExtents())
        return {};
    return QJsonObject{{"min", json(box.minPoint())}, {"max", json(box.maxPoint())}};
}

QJsonObject notices(const OdDbNotices& all) {
    // These three types are set beforehand, so a file without notices still gives three empty
    // objects. Other types appear only if they occur.
    std::map<OdDbNotices::Type, QJsonObject> byType{
        {OdDbNotices::Skipped, {}}, {OdDbNotices::Repaired, {}}, {OdDbNotices::Unknown, {}}};
    for (const OdDbNotices::Notice& notice : all.all())
        byType[notice.type][notice.text] = qint64(notice.count);
    QJsonObject result;
    for (const auto& [type, counts] : byType)
        result[QString(OdDbNotices::typeName(type)).toLower()] = counts;
    return result;
}

QString textOf(std::string_view latin1) {
    // A string_view need not end in a zero, so the length goes along.
    return QString::fromLatin1(latin1.data(), int(latin1.size()));
}

} // namespace

int runInfo(Arguments& arguments) {
    const OdDbDatabasePtr database = openDrawing(arguments.takeFiles(1).first());
    const OdDbFileInfo& file = database->fileInfo();
    // QJsonObject sorts its keys, so the output begins with "codePage" and doesn't follow this
    // order.
    const QJsonObject info{
        {"format", file.type == OdDb::kDwg   ? "DWG"
                   : file.type == OdDb::kDxf ? "DXF"
                                             : "binary DXF"},
        {"version", textOf(OdDb::versionTag(file.version))},
        {"release", textOf(OdDb::releaseName(file.version))},
        {"codePage", odCodePageName(file.codePage)},
        {"entities", entityCounts(*database)},
        {"layers", namesOf<LayerData>(database->symbols(OdDbTableType::Layer))},
        {"layouts", namesOf<LayoutData>(database->layouts())},
        {"extents", extents(*database)},
        {"notices", notices(file.notices)},
    };
    print(QJsonDocument(info).toJson());
    return 0;
}
