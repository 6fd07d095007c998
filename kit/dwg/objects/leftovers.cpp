/*
 * Erases records that have lost their owner, using the homeless entities that the linker reports.
 * It first gathers the orphans, then searches the other records for ids that name them or their
 * owners, and from that decides what goes and what counts as lost. Erasing only sets a flag in the
 * record; nothing is freed here.
 */
#include "kit/dwg/objects/leftovers.h"

#include "kit/base/parallel.h"
#include "kit/db/record_ops.h"

namespace dwg {
namespace {

// A null owner is normal for a root object, but not for an entity. An owner that is set but not
// valid marks any record as an orphan.
bool lacksOwner(const ObjectData& record) {
    const bool isRoot = record.owner.isNull() && !record.is<EntityData>();
    return !record.erased && !record.owner.isValid() && !isRoot;
}

/// With all that lies in them, which names them in turn.
IdSet withContents(IdSet ids, OdSpan<const LinkEntry> entries) {
    // An owner can stand behind its contents in `entries`, so passes repeat until one adds
    // nothing. If C lies in B and B in A, and C is listed before B, the first pass adds B, the
    // second C, and the third ends the loop.
    for (size_t before = 0; before != ids.size();) {
        before = ids.size();
        for (const LinkEntry& entry : entries) {
            const ObjectData* record = OdDbLoader::record(entry.id);
            if (record && !record->is<EntityData>() && ids.count(record->owner))
                ids.insert(entry.id);
        }
    }
    return ids;
}

/// Which of the wanted ids other records name, the owners that they have aside. What is missing must be named by an
/// entity: tables and data go on naming blocks that were deleted.
IdSet namedOf(const IdSet& wanted, const IdSet& orphans, OdSpan<const LinkEntry> entries) {
    constexpr size_t kBatch = 4096;
    // One set for each worker, so that inserting needs no lock.
    std::vector<IdSet> found(odWorkerCount());
    odParallelFor((entries.size() + kBatch - 1) / kBatch, [&](size_t batch, unsigned worker) {
        for (const LinkEntry& entry : entries.subspan(batch * kBatch, kBatch)) {
            ObjectData* record = orphans.count(entry.id) ? nullptr : OdDbLoader::record(entry.id);
            if (!record || record->erased)
                continue;
            forEachId(*record, [&](OdDbObjectId& id) {
                // Compared by address, not by value: only the owner field itself is skipped, and
                // another field that names the owner still counts.
                if (&id != &record->owner && wanted.count(id) && (id.data() || record->is<EntityData>()))
                    found[worker].insert(id);
            });
        }
    });
    IdSet all;
    for (const IdSet& part : found)
        all.insert(part.begin(), part.end());
    return all;
}

} // namespace

void dropLeftovers(OdDbLoader& loader, OdSpan<const LinkEntry> entries, const IdSet& homeless) {
    IdSet orphans, wanted;
    for (const LinkEntry& entry : entries) {
        const ObjectData* record = OdDbLoader::record(entry.id);
        if (!record || !(lacksOwner(*record) || homeless.count(entry.id)))
            continue;
        orphans.insert(entry.id);
        wanted.insert({entry.id, record->owner});
    }
    if (orphans.empty())
        return;

    const bool isDamaged = loader.notices().count(OdDbNotices::Skipped) > 0;
    // The orphans and their contents don't count as witnesses, or leftovers that name each other
    // would keep themselves alive.
    const IdSet named = namedOf(wanted, withContents(orphans, entries), entries);
    size_t lost = 0;
    IdSet useless;
    for (const OdDbObjectId id : orphans) {
        ObjectData& record = *OdDbLoader::record(id);
        const bool isLost = isDamaged || named.count(record.owner);
        // Homeless entities go in any case; isLost only decides whether they are reported.
        if (homeless.count(id)) {
            record.erased = true;
            lost += isLost;
        } else if (!isLost && !named.count(id) && roleOf(record) == Role::None) {
            useless.insert(id);
        }
    }
    // What lies in a useless object goes with it, even if another record names it.
    for (const OdDbObjectId id : withContents(std::move(useless), entries))
        OdDbLoader::record(id)->erased = true;
    if (lost > 0)
        loader.notices().add(OdDbNotices::Skipped, "entity whose owner is missing", lost);
}

} // namespace dwg
