#include "core/drawing/pick_record.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/records/shapes.h"

namespace {

/// Of another program, of whose objects nothing but the name tells what they are.
bool isDimensionClass(const ClassData& type) {
    return type.className.contains(QLatin1String("Dim")) || type.dxfName.contains(QLatin1String("DIMENSION"));
}

} // namespace

void WfPickRecord::setFromPathNode(const OdGiPathNode& node) {
    size_t steps = 0;
    for (const OdGiPathNode* step = &node; step; step = step->parent())
        ++steps;
    path.clear();
    path.reserve(steps);
    for (const OdGiPathNode* step = &node; step; step = step->parent())
        path.push_back(step->persistentDrawableId());
    gsMarker = node.selectionMarker();
    transform.reset();
    if (node.modelToWorld())
        transform.ensure() = *node.modelToWorld();
    entity = path.front().open<OdDbEntity>();
}

void WfPickRecord::setTopLevelEntity() {
    if (path.size() <= 2)
        return;
    path.erase(path.begin(), path.end() - 2);
    entity = path.front().open<OdDbEntity>();
    transform.reset();
    subItem = nullptr;
    gsMarker = 0;
}

bool WfPickRecord::isInDimension() const {
    return std::any_of(path.begin(), path.end(), [](OdDbObjectId step) {
        const auto* foreign = step.data<ProxyEntityData>();
        return step.data<DimensionData>() || (foreign && isDimensionClass(foreign->originalClass));
    });
}

void WfPickRecord::setDimension() {
    OdGeMatrix3d fromPiece;
    for (auto step = path.begin(); step != path.end(); ++step) {
        if (const auto* reference = step->data<BlockReferenceData>())
            fromPiece = blockTransformOf(*reference) * fromPiece;
        const auto* dimension = step->data<DimensionData>();
        if (!dimension)
            continue;
        if (step != path.begin())
            transform.ensure() = *transform * (blockTransformOf(*dimension) * fromPiece).inverse();
        path.erase(path.begin(), step);
        entity = path.front().open<OdDbEntity>();
        gsMarker = 0;
        return;
    }
}

bool WfPickRecord::isSamePick(const WfPickRecord& other) const {
    return subItem ? subItem == other.subItem : entityId() == other.entityId();
}

void WfPickRecord::highlight(bool on) const {
    if (!entity)
        return;
    if (path.size() <= 2)
        return entity->highlight(on);
    const bool isPiece = path.size() >= 4 && path[2].data<DimensionData>();
    const OdDbObjectIdArray fromOutside(path.rbegin() + 1, path.rend() - (isPiece ? 2 : 0));
    entity->highlight(on, &fromOutside);
}

size_t WfPathHash::operator()(const OdDbObjectIdArray& path) const {
    size_t hash = 0;
    for (const OdDbObjectId id : path)
        hash = hash * 31 + std::hash<OdDbObjectId>()(id);
    return hash;
}

OdDbObjectIdArray entitiesOf(const WfPickRecords& records) {
    OdDbObjectIdArray entities;
    for (const WfPickRecord& record : records)
        entities.push_back(record.entityId());
    return entities;
}

bool containsPick(const WfPickRecords& records, const WfPickRecord& record) {
    return std::any_of(records.begin(), records.end(), [&](const auto& known) { return known.isSamePick(record); });
}

void removePick(WfPickRecords& records, const WfPickRecord& record) {
    const auto isSame = [&](const WfPickRecord& known) { return known.isSamePick(record); };
    records.erase(std::remove_if(records.begin(), records.end(), isSame), records.end());
}

bool isDrawingEntity(const OdGiPathNode& node) {
    return node.parent() && node.persistentDrawableId().data<EntityData>();
}
