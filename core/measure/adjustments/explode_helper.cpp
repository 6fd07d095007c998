/*
 * Replaces entities by their pieces, each entity in a transaction of its own and all of them under
 * one undo block. explodeEntities() passes an empty map to explodeEach(), which fills it by way of
 * explodeEntity() and the helper for the kind at hand. The map says which pieces stand for which
 * entity, and from it the pieces get their place in the draw order, even when the loop was left by
 * an exception.
 */
#include "core/measure/adjustments/explode_helper.h"

#include "core/drawing/hatch_loops.h"
#include "core/services/exception_guard.h"
#include "core/services/text_helpers.h"
#include "kit/db/host_services.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/shapes.h"

void WfExplodeHelper::explodeEntities(const OdDbObjectIdArray& entities) {
    const OdDbUndoBlock step(m_database);
    Replacements exploded;
    const auto keepDrawOrder = [&] {
        for (const auto& [block, replacements] : exploded)
            odKeepDrawOrder(block, replacements);
    };
    try {
        explodeEach(entities, exploded);
    } catch (...) {
        keepDrawOrder(); // The user may have cancelled the rest.
        throw;
    }
    keepDrawOrder();
}

void WfExplodeHelper::explodeEach(const OdDbObjectIdArray& entities, Replacements& exploded) {
    constexpr size_t kFewEntities = 10;
    const OdDbScopedMeter meter(m_database.appServices());
    OdProgress progress(entities.size() > kFewEntities ? meter.get() : nullptr, {}, entities.size());
    for (const OdDbObjectId id : entities) {
        // This stands outside the try below, so a cancel thrown here ends the whole loop, between
        // two transactions. An exception from a single entity costs only that entity.
        progress.advance();
        const OdDbEntityPtr entity = id.open<OdDbEntity>();
        const auto* block = id.ownerId().data<BlockRecordData>();
        if (!entity || !block)
            continue;
        // New pieces are told by their position: with 40 entries before and 43 after, those at 40
        // to 42 are the pieces. This relies on new entities going to the end of the list and on
        // erase() leaving the old entry in it.
        const size_t before = block->entities.size();
        bool isExploded = false;
        m_database.startTransaction();
        try {
            isExploded = explodeEntity(*entity) && m_database.erase(id) == eOk;
        } catch (...) {
            isExploded = false;
            logInfo("Error: unknown error type. " + QString::number(id.handle(), 16) + ' ' + currentExceptionText());
        }
        // Without its erasure the drawing would hold everything twice.
        isExploded ? m_database.endTransaction() : m_database.abortTransaction();
        if (!isExploded)
            continue;
        ++m_explodedCount;
        exploded[id.ownerId()].push_back({id, {block->entities.begin() + long(before), block->entities.end()}});
    }
}

bool WfExplodeHelper::explodeEntity(const OdDbEntity& entity) {
    if (entity.data().is<BlockReferenceData>())
        return explodeBlockReference(entity);
    if (const auto* hatch = entity.data().as<HatchData>())
        return splitHatch(*hatch);
    return entity.data().kind == OdDbKind::ProxyEntity && explodeProxy(entity);
}

bool WfExplodeHelper::explodeBlockReference(const OdDbEntity& reference) {
    const OdResult result = reference.explodeToOwnerSpace();
    if (result != eOk)
        logInfo("******Error: explode block failed. " + QString::number(reference.objectId().handle(), 16));
    return result == eOk;
}

bool WfExplodeHelper::splitHatch(const HatchData& hatch) {
    const std::vector<std::vector<size_t>> groups = hatchLoopGroups(hatch);
    // A single group would only give the same hatch again, so it is refused before anything is
    // appended.
    if (groups.size() < 2)
        return false;
    // The loops are taken out first, so that each part copies the hatch without them. Groups {0,
    // 2} and {1} give two hatches, one with loops 0 and 2, one with loop 1. As loops are moved, an
    // index may occur in one group only.
    const RecordPtr emptied = detachedCopy(hatch);
    std::vector<HatchLoopData> loops = std::exchange(emptied->as<HatchData>()->loops, {});
    for (const std::vector<size_t>& group : groups) {
        const RecordPtr part = detachedCopy(*emptied);
        auto& partHatch = *part->as<HatchData>();
        for (const size_t index : group)
            partHatch.loops.push_back(std::move(loops[index]));
        m_database.appendEntity(hatch.owner, std::move(partHatch));
    }
    return true;
}

bool WfExplodeHelper::explodeProxy(const OdDbEntity& proxy) {
    std::vector<OdDbEntityPtr> pieces;
    // An empty result counts as failure, or the proxy would be erased with nothing in its place.
    if (proxy.explode(pieces) != eOk || pieces.empty())
        return false;
    for (const OdDbEntityPtr& piece : pieces)
        m_database.appendEntity(proxy.ownerId(), std::move(*piece->edit()));
    return true;
}
