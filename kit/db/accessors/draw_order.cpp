/*
 * Moves entities that replaced another one to its place in the drawing order of their block. The
 * block's own list is rearranged first; a stored sort table, where one with entries exists, is
 * then brought into line. The table first lets the successors share the sort handle of their
 * predecessor, and is then rewritten with distinct handles. That second step reads the order that
 * the first one produced, so the two can't be swapped.
 */
#include "kit/db/accessors/draw_order.h"

#include "kit/db/database_p.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/all.h"
#include "kit/db/xdata.h"

#include <unordered_map>
#include <unordered_set>

namespace {

using Places = std::unordered_map<OdDbObjectId, const OdDbObjectIdArray*>;

/// No step of undo: that erases the successors and brings the entity back, which has kept its place.
void reorderEntities(OdDbObjectId block, const Places& places) {
    // All successors are gathered beforehand, so that the loop leaves them out at their present
    // places; otherwise they would be listed twice.
    std::unordered_set<OdDbObjectId> moved;
    for (const auto& [entity, successors] : places)
        moved.insert(successors->begin(), successors->end());
    auto& entities = rawRecord<BlockRecordData>(block)->entities;
    OdDbObjectIdArray order;
    order.reserve(entities.size());
    for (const OdDbObjectId id : entities) {
        if (moved.count(id))
            continue;
        // The entity itself stays, followed by its successors: with A replaced by X and Y, the
        // list A, B, X, Y becomes A, X, Y, B.
        order.push_back(id);
        if (const auto found = places.find(id); found != places.end())
            order.insert(order.end(), found->second->begin(), found->second->end());
    }
    entities = std::move(order);
    block.database()->privateData().announce({block, std::make_unique<UndoLog::Values>()});
}

/// The order that is stored beside a block goes by the handles that its entities are said to have.
void addToTable(OdDbObjectId table, const Places& places) {
    const OdDbEdit<SortentsTableData> edit(table);
    std::unordered_map<OdDbObjectId, OdDbHandle> listed;
    for (const SortentsTableData::Entry& entry : edit->entries)
        listed[entry.entity] = entry.sortHandle;
    for (const auto& [entity, successors] : places) {
        const auto found = listed.find(entity);
        // An entity the table doesn't list sorts by its own handle, so its successors take that
        // one.
        for (const OdDbObjectId successor : *successors)
            edit->entries.push_back({successor, found == listed.end() ? entity.handle() : found->second});
    }
}

/// Each entity gets a handle of its own again.
void renumberTable(OdDbObjectId block, OdDbObjectId table) {
    // Without this service the shared handles stay as they are.
    const auto drawOrder = odDbGraphicsServices().drawOrder;
    if (!drawOrder)
        return;
    const OdDbObjectIdArray order = drawOrder(block);
    // The sorted ids are dealt out in drawing order: for an order of 30, 10, 20, entity 30 gets
    // handle 10, entity 10 gets 20 and entity 20 gets 30.
    OdDbObjectIdArray byHandle = order;
    std::sort(byHandle.begin(), byHandle.end());
    const OdDbEdit<SortentsTableData> edit(table);
    edit->entries.clear();
    for (size_t i = 0; i < order.size(); ++i)
        edit->entries.push_back({order[i], byHandle[i].handle()});
}

} // namespace

void odKeepDrawOrder(OdDbObjectId block, const std::vector<OdDbReplacement>& replacements) {
    const auto* record = block.data<BlockRecordData>();
    if (!record || replacements.empty())
        return;
    Places places;
    // Keeps pointers into the caller's replacements, which have to stay unchanged until the end of
    // the call. If an entity is named twice, the last entry counts.
    for (const OdDbReplacement& replacement : replacements)
        places[replacement.entity] = &replacement.successors;
    reorderEntities(block, places);
    const OdDbObjectId table = findExtension(*record, {"ACAD_SORTENTS"});
    if (const auto* stored = table.data<SortentsTableData>(); stored && !stored->entries.empty()) {
        // Lives across both calls, so it spans the shared handles as well as the renumbering.
        const OdDbUndoBlock step(*block.database());
        addToTable(table, places);
        renumberTable(block, table);
    }
}
