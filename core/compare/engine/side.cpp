#include "core/compare/engine/side_p.h"

#include "core/compare/engine/parallel_sort_p.h"
#include "kit/base/error.h"
#include "kit/db/database.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/shapes.h"

namespace WfDiffTr {

namespace {

constexpr size_t batch = 1000; ///< Entities between two looks at the progress.

/// A block that is worth all processors for itself.
constexpr size_t largeBlock = 10000;

/// The name of a class that shares its kind with others.
QString subclassOf(const EntityData& entity) {
    if (const auto* surface = entity.as<SurfaceData>())
        return QString::number(surface->type);
    const auto* proxy = entity.as<ProxyEntityData>();
    return proxy ? QString(proxy->originalClass.className) : QString();
}

bool hasSubclasses(const EntityData& entity) {
    return entity.kind == OdDbKind::Surface || entity.kind == OdDbKind::ProxyEntity;
}

void addClassTo(EntityHash& hash, const EntityData& entity) {
    hash.addExact(uint64_t(entity.kind));
    if (hasSubclasses(entity))
        addTo(hash, subclassOf(entity));
}

bool isFinite(const OdGePoint2d& point) {
    return std::isfinite(point.x) && std::isfinite(point.y);
}

/// The valid entities of a block by rising handle.
std::vector<std::pair<OdDbHandle, OdDbObjectId>> sortedEntities(OdDbObjectId block) {
    std::vector<std::pair<OdDbHandle, OdDbObjectId>> entities;
    const auto* record = block.data<BlockRecordData>();
    if (!record)
        return entities;
    entities.reserve(record->entities.size());
    for (const OdDbObjectId id : record->entities) {
        if (id.data<EntityData>())
            entities.emplace_back(id.handle(), id);
    }
    sortInParallel(entities, [](auto& a, auto& b) { return a.first < b.first; });
    entities.erase(std::unique(entities.begin(), entities.end()), entities.end());
    return entities;
}

OdDbObjectIdArray blocksIn(OdDbObjectId block) {
    OdDbObjectIdArray blocks;
    const auto* record = block.data<BlockRecordData>();
    if (!record)
        return blocks;
    for (const OdDbObjectId id : record->entities) {
        const auto* reference = id.data<BlockReferenceData>();
        if (reference && reference->block.data<BlockRecordData>() &&
            (blocks.empty() || blocks.back() != reference->block))
            blocks.push_back(reference->block);
    }
    std::sort(blocks.begin(), blocks.end());
    blocks.erase(std::unique(blocks.begin(), blocks.end()), blocks.end());
    return blocks;
}

} // namespace

Selections::Selections(const WfDiffOptions& options) : named(options) {
    m_selections.reserve(comparedKinds().size());
    for (const ComparedKind& kind : comparedKinds())
        m_byKind[size_t(kind.kind)] = &m_selections.emplace_back(kind, options);
}

bool isSameClass(const EntityData& a, const EntityData& b) {
    return a.kind == b.kind && (!hasSubclasses(a) || subclassOf(a) == subclassOf(b));
}

Side::Side(const OdDbDatabase& database, const Selections& selections, OdProgress& progress)
    : m_selections(selections), m_progress(progress), m_facts(database) {
    gatherBlocks(database.getModelSpaceId());
    digestBlocks();
}

void Side::gatherBlocks(OdDbObjectId modelSpace) {
    OdDbObjectIdArray found = blocksIn(modelSpace);
    while (!found.empty()) {
        OdDbObjectIdArray next;
        for (const OdDbObjectId id : found)
            m_blocks[id];
        forPieces(found.size(), 1, [&](size_t index, size_t) {
            m_blocks.find(found[index])->second.innerBlocks = blocksIn(found[index]);
        });
        for (const OdDbObjectId id : found) {
            m_facts.prepare(id);
            for (const OdDbObjectId inner : m_blocks.find(id)->second.innerBlocks) {
                if (!m_blocks.count(inner))
                    next.push_back(inner);
            }
        }
        std::sort(next.begin(), next.end());
        next.erase(std::unique(next.begin(), next.end()), next.end());
        found = std::move(next);
    }
}

void Side::digestBlocks() {
    // Inner blocks first. Those of a ring are never ready; they are done last, with what is known of the others by
    // then.
    std::unordered_map<OdDbObjectId, OdDbObjectIdArray> users;
    std::unordered_map<OdDbObjectId, size_t> missing;
    OdDbObjectIdArray ready, inRings;
    for (const auto& [id, facts] : m_blocks) {
        missing[id] = facts.innerBlocks.size();
        if (facts.innerBlocks.empty())
            ready.push_back(id);
        for (const OdDbObjectId inner : facts.innerBlocks)
            users[inner].push_back(id);
    }
    while (!ready.empty()) {
        const auto isLarge = [](OdDbObjectId id) { return id.data<BlockRecordData>()->entities.size() > largeBlock; };
        const auto small = std::partition(ready.begin(), ready.end(), isLarge);
        for (auto block = ready.begin(); block != small; ++block)
            digestBlock(*block, m_blocks.find(*block)->second);
        odParallelFor(size_t(ready.end() - small), [&](size_t index, unsigned) {
            digestBlock(small[ptrdiff_t(index)], m_blocks.find(small[ptrdiff_t(index)])->second);
        });
        OdDbObjectIdArray next;
        for (const OdDbObjectId id : ready) {
            missing.erase(id);
            for (const OdDbObjectId user : users[id]) {
                if (--missing[user] == 0)
                    next.push_back(user);
            }
        }
        ready = std::move(next);
    }
    for (const auto& [id, count] : missing)
        inRings.push_back(id);
    std::sort(inRings.begin(), inRings.end());
    for (const OdDbObjectId id : inRings)
        digestBlock(id, m_blocks.find(id)->second);
}

void Side::digestBlock(OdDbObjectId id, BlockFacts& facts) const {
    const Entries entries = entriesOf(id);
    Digest digest, exact;
    OdGeVector2d sum;
    size_t count = 0;
    for (const Entry& entry : entries) {
        digest += entry.digest;
        Digest member;
        member.add(entry.exact);
        exact += member;
        const EntityData& entity = entry.entity();
        if (const Selection* selection = m_selections.of(entity.kind); selection && selection->isOn) {
            sum += entry.anchor - OdGePoint2d();
            ++count;
        }

        const auto* layer = entity.layer.data<LayerData>();
        const bool isOnLayerZero = layer && layer->name == "0", isOnVisibleLayer = layer && !layer->off;
        const auto* reference = entity.as<BlockReferenceData>();
        const BlockFacts* inner = reference ? &factsOf(reference->block) : nullptr;
        facts.hasVisible |= inner ? inner->hasVisible || (inner->hasOnLayerZero && !isOnLayerZero && isOnVisibleLayer)
                                  : !isOnLayerZero && isOnVisibleLayer;
        facts.hasOnLayerZero |= isOnLayerZero && (!inner || inner->hasOnLayerZero);
    }
    const auto* record = id.data<BlockRecordData>();
    EntityHash base;
    addTo(base, record->basePoint);
    digest.add(base.all);
    facts.digest = digest;
    facts.exact = exact;
    facts.center = count ? OdGePoint2d() + sum / double(count) : OdGePoint2d();
    if (!isFinite(facts.center))
        facts.center = {};
}

const BlockFacts& Side::factsOf(OdDbObjectId block) const {
    static const BlockFacts none;
    const auto found = m_blocks.find(block);
    return found == m_blocks.end() ? none : found->second;
}

Entries Side::entriesOf(OdDbObjectId block) const {
    const auto entities = sortedEntities(block);
    Entries entries(entities.size());
    forPieces(entities.size(), batch, [&](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            entries[i] = entryOf(entities[i].second);
        m_progress.advance(end - begin);
    });
    return entries;
}

Entry Side::entryOf(OdDbObjectId id) const {
    const Subject subject(id, m_facts);
    const Selection* selection = m_selections.of(subject.entity.kind);
    Entry entry{id, id.handle(), {}, 0, {}, {}, false};
    EntityHash hash;
    addClassTo(hash, subject.entity);
    try {
        if (selection)
            addContentTo(hash, *selection, subject);
        if (selection && selection->isOn)
            entry.anchor = selection->kind.anchor(subject);
    } catch (const OdError&) {
        entry.isUnreadable = true;
        hash = {};
        addClassTo(hash, subject.entity);
    }
    if (!isFinite(entry.anchor))
        entry.anchor = {};
    entry.spot = entry.anchor;
    // Many references may stand at one point. Two points that are both close have means that are, too.
    if (subject.entity.kind == OdDbKind::BlockReference)
        entry.spot += (factsOf(subject.data<BlockReferenceData>().block).center - entry.anchor) / 2;
    entry.digest = hash.all;
    entry.exact = hash.exact.word();
    return entry;
}

void Side::addContentTo(EntityHash& hash, const Selection& selection, const Subject& subject) const {
    for (const PropertyRow* row : selection.rows) {
        if (!(row->traits & Derived))
            row->hash(subject, hash);
    }
    if (subject.entity.kind != OdDbKind::BlockReference)
        return;
    // What the block holds counts even when nothing else does.
    const BlockFacts& block = factsOf(subject.data<BlockReferenceData>().block);
    hash.all.add(block.digest);
    hash.exact.add(block.exact);
    m_selections.named.addTo(hash, subject);
}

bool Side::isVisible(const EntityData& entity) const {
    if (entity.invisible)
        return false;
    // What lies on layer "0" all the way up goes by that layer's state.
    const auto* layer = entity.layer.data<LayerData>();
    const bool isOn = layer && !layer->off;
    const auto* reference = entity.as<BlockReferenceData>();
    if (!reference)
        return isOn;
    const BlockFacts& block = factsOf(reference->block);
    return block.hasVisible || (block.hasOnLayerZero && isOn);
}

} // namespace WfDiffTr
