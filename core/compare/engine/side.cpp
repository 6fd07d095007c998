/*
 * Prepares one drawing for comparison by finding the blocks it shows and reducing their contents
 * to hashes, centers and visibility. The constructor of Side first gathers the blocks that model
 * space reaches, external drawings included, and then digests them from the inside out, as the
 * hash of a reference contains the digest of its block. After that, the public methods only read
 * the shared maps, so that pieces of a space can be hashed in parallel without locks. Selections
 * tells them which rows count for each kind.
 */
#include "core/compare/engine/side_p.h"

#include "kit/base/error.h"
#include "kit/db/database.h"
#include "kit/db/records/shapes.h"
#include "kit/gi/external_references.h"

namespace WfDiffTr {

namespace {

constexpr size_t kEntitiesAtOnce = 1000; ///< Entities between two looks at the progress.

/// The name of a class that shares its kind with others.
QString subclassOf(const EntityData& entity) {
    // A surface is told apart by its type number, a proxy by the class it stands for; other
    // entities give an empty string.
    if (const auto* surface = entity.as<SurfaceData>())
        return QString::number(surface->type);
    const auto* proxy = entity.as<ProxyEntityData>();
    return proxy ? QString(proxy->originalClass.className) : QString();
}

// Must name the same kinds as subclassOf(). A kind handled only there would be ignored by both
// addClassTo() and isSameClass().
bool hasSubclasses(OdDbKind kind) {
    return kind == OdDbKind::Surface || kind == OdDbKind::ProxyEntity;
}

void addClassTo(EntityHash& hash, const EntityData& entity) {
    hash.addExact(uint64_t(entity.kind));
    if (hasSubclasses(entity.kind))
        addTo(hash, subclassOf(entity));
}

// False for NaN and for infinities, either of which would spoil a sum of anchors.
bool isFinite(const OdGePoint2d& point) {
    return std::isfinite(point.x) && std::isfinite(point.y);
}

void removeRepetitions(OdDbObjectIdArray& ids) {
    // unique() drops only equal neighbours, so sorting has to come first.
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
}

OdDbObjectIdArray blocksIn(OdDbObjectId block) {
    OdDbObjectIdArray blocks;
    const auto* record = block.data<BlockRecordData>();
    // An id that leads to no block record gives an empty list.
    if (!record)
        return blocks;
    for (const OdDbObjectId id : record->entities) {
        const auto* reference = id.data<BlockReferenceData>();
        // Only blocks with a record get into the list; lookUpExternal() and digestBlock() rely on
        // that and don't check again. Comparing with the last one keeps runs of the same block
        // short: A A B A is stored as A B A, and removeRepetitions() makes it A B.
        if (reference && reference->block.data<BlockRecordData>() &&
            (blocks.empty() || blocks.back() != reference->block))
            blocks.push_back(reference->block);
    }
    removeRepetitions(blocks);
    return blocks;
}

} // namespace

Selections::Selections(const WfDiffOptions& options) : named(options) {
    // m_byKind points into this vector. Without the reserve, growing would move the selections and
    // leave those pointers dangling.
    m_selections.reserve(comparedKinds().size() + m_drawnKinds.size());
    // A kind found in both lists ends up with the selection from the second. of() dereferences the
    // pointer unchecked, so a kind must be in one of the lists before it is asked for.
    for (const auto* kinds : {&comparedKinds(), &m_drawnKinds}) {
        for (const ComparedKind& kind : *kinds)
            m_byKind[size_t(kind.kind)] = &m_selections.emplace_back(kind, options);
    }
}

OdGePoint3d basePointOf(OdDbObjectId block) {
    const OdDbDatabase& drawing = *block.database();
    // A model space takes its base point from the header of its own drawing, which for an external
    // reference is the external one.
    return block == drawing.getModelSpaceId() ? drawing.header().model.insbase
                                              : block.data<BlockRecordData>()->basePoint;
}

const Selection& Selections::ofBoth(const Entry& a, const Entry& b) const {
    // After isSameClass() has said yes, kinds can differ only as Polyline and Polyline2d, and that
    // pair goes by the selection of Polyline2d.
    return of(a.kind == b.kind ? a.kind : OdDbKind::Polyline2d);
}

bool isSameClass(const Entry& a, const Entry& b) {
    // Old versions know only one kind of polylines, and new ones write the other.
    const auto isPolyline = [](OdDbKind kind) { return kind == OdDbKind::Polyline || kind == OdDbKind::Polyline2d; };
    if (isPolyline(a.kind) && isPolyline(b.kind))
        return true;
    // The kinds are in the entries already; the entities are read only for kinds that have
    // subclasses.
    return a.kind == b.kind && (!hasSubclasses(a.kind) || subclassOf(a.entity()) == subclassOf(b.entity()));
}

Side::Side(const OdDbDatabase& database, const Selections& selections, OdProgress& progress)
    : m_selections(selections), m_progress(progress) {
    // Must come first: gatherBlocks() looks up the drawing of each block and uses the result
    // unchecked.
    m_drawings.try_emplace(&database, database);
    gatherBlocks(database.getModelSpaceId());
    digestBlocks();
}

// Goes down level by level. When model space shows A, A holds B and B holds A, the rounds are A,
// then B, then nothing. Model space itself gets no facts unless a reference leads to it.
void Side::gatherBlocks(OdDbObjectId modelSpace) {
    OdDbObjectIdArray found = blocksIn(modelSpace);
    lookUpExternal(found);
    while (!found.empty()) {
        OdDbObjectIdArray next;
        // Creates all entries before the parallel step, which may then only find and fill its own;
        // inserting from several threads would be a data race.
        for (const OdDbObjectId id : found)
            m_blocks[id];
        forPieces(found.size(), 1, [&](size_t index, size_t) {
            m_blocks.find(found[index])->second.innerBlocks = blocksIn(found[index]);
        });
        // Back on one thread, since looking up external drawings adds to m_externalSpaces and
        // m_drawings.
        for (const OdDbObjectId id : found) {
            m_drawings.find(id.database())->second.prepare(id);
            OdDbObjectIdArray& innerBlocks = m_blocks.find(id)->second.innerBlocks;
            lookUpExternal(innerBlocks);
            for (const OdDbObjectId inner : innerBlocks) {
                // Skipping known blocks is what ends the search in a ring. They stay in
                // innerBlocks, which digestBlocks() needs.
                if (!m_blocks.count(inner))
                    next.push_back(inner);
            }
        }
        // Several blocks of one round may hold the same new one.
        removeRepetitions(next);
        found = std::move(next);
    }
}

void Side::lookUpExternal(OdDbObjectIdArray& blocks) {
    for (OdDbObjectId& block : blocks) {
        const auto* record = block.data<BlockRecordData>();
        // An external reference whose block has entities of its own is left as it is.
        if (!record->isXref || !record->entities.empty())
            continue;
        // The block is first entered as standing for itself. If no external space is found, that
        // remains, and the block is neither looked up again nor replaced.
        const auto [known, isNew] = m_externalSpaces.try_emplace(block, block);
        if (const OdDbObjectId space = isNew ? odgiExternalModelSpace(block) : OdDbObjectId(); !space.isNull()) {
            known->second = space;
            m_drawings.try_emplace(space.database(), *space.database());
        }
        block = known->second;
    }
    // Two blocks may lead to the same external space, and the replaced ids are no longer in order.
    removeRepetitions(blocks);
}

// Blocks that were never looked up as external show themselves. Callers of factsOf() come through
// here, because m_blocks knows the external space and not the block that stands for it.
OdDbObjectId Side::blockShownBy(const BlockReferenceData& reference) const {
    const auto external = m_externalSpaces.find(reference.block);
    return external == m_externalSpaces.end() ? reference.block : external->second;
}

void Side::digestBlocks() {
    // Inner blocks first. Those of a ring are never ready; they are done last, with what is known of the others by
    // then.
    std::unordered_map<OdDbObjectId, OdDbObjectIdArray> users;
    // Counts the inner blocks not yet digested, while users leads from a block to those that hold
    // it. If A holds B, and C holds A and B, the counts are A 1, B 0, C 2. B goes first and lowers
    // A to 0 and C to 1; then A makes C ready.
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
        // A large block takes all processors for itself; small ones take one each.
        const auto isLarge = [](OdDbObjectId id) {
            return id.data<BlockRecordData>()->entities.size() > 10 * kEntitiesAtOnce;
        };
        // Large blocks, those above 10000 entities, move to the front and are done one after
        // another, each split up by digestBlock(). The rest are shared out whole.
        const auto small = std::partition(ready.begin(), ready.end(), isLarge);
        const auto digest = [this](OdDbObjectId id) { digestBlock(id, m_blocks.find(id)->second); };
        std::for_each(ready.begin(), small, digest);
        forPieces(size_t(ready.end() - small), 1, [&](size_t index, size_t) { digest(small[ptrdiff_t(index)]); });
        OdDbObjectIdArray next;
        // Counts are lowered only after the whole round is done, so a block starts when the facts
        // of its inner blocks are complete.
        for (const OdDbObjectId id : ready) {
            missing.erase(id);
            for (const OdDbObjectId user : users[id]) {
                if (--missing[user] == 0)
                    next.push_back(user);
            }
        }
        ready = std::move(next);
    }
    // What is left are the blocks of rings and also those that hold such a block, however deep.
    for (const auto& [id, count] : missing)
        inRings.push_back(id);
    // The map has no defined order, and here each digest depends on those done before it.
    std::sort(inRings.begin(), inRings.end());
    Digest all;
    for (const OdDbObjectId id : inRings) {
        BlockFacts& facts = m_blocks.find(id)->second;
        digestBlock(id, facts);
        all += facts.digest;
    }
    // A change in any of them may show in all.
    for (const OdDbObjectId id : inRings)
        m_blocks.find(id)->second.digest.add(all);
}

void Side::digestBlock(OdDbObjectId id, BlockFacts& facts) const {
    // Each piece writes to its own part, so the threads share nothing until the parts are added
    // up.
    struct Part {
        BlockFacts facts;
        OdGeVector2d anchors;
        size_t anchorCount = 0;
    };
    const OdDbObjectIdArray& entities = id.data<BlockRecordData>()->entities;
    const DrawingFacts& drawing = drawingOf(id);
    const ExternalDrawing* external = findExternalDrawing(id.database());
    // Rounds up: 2500 entities need 3 parts. The piece that begins at 2000 then uses part 2.
    std::vector<Part> parts((entities.size() + kEntitiesAtOnce - 1) / kEntitiesAtOnce);
    forPieces(entities.size(), kEntitiesAtOnce, [&](size_t begin, size_t end) {
        Part& part = parts[begin / kEntitiesAtOnce];
        for (size_t i = begin; i < end; ++i) {
            if (!entities[i].data<EntityData>())
                continue;
            const Subject subject(entities[i], drawing);
            const EntityHash hash = hashOf(subject);
            part.facts.digest += hash.all;
            part.facts.exact += hash.exact;
            const Selection& selection = m_selections.of(subject.entity.kind);
            // Only kinds that are selected and not drawn count towards the center.
            if (selection.isOn && !selection.kind.isDrawn) {
                part.anchors += anchorOf(subject) - OdGePoint2d();
                ++part.anchorCount;
            }
            // For a block of an external drawing, the state of the layer is taken from its
            // counterpart in the host.
            const OdDbObjectId layer = subject.entity.layer;
            addVisibility(subject.entity, external ? external->layerInHost(layer) : layer, part.facts);
        }
        m_progress.advance(end - begin);
    });

    OdGeVector2d anchors;
    size_t anchorCount = 0;
    for (const Part& part : parts) {
        facts.digest += part.facts.digest;
        facts.exact += part.facts.exact;
        facts.hasVisible |= part.facts.hasVisible;
        facts.hasOnLayerZero |= part.facts.hasOnLayerZero;
        anchors += part.anchors;
        anchorCount += part.anchorCount;
    }
    // The base point goes into the digest but not into the exact hash, so blocks that differ only
    // there still share the latter.
    EntityHash basePoint;
    addTo(basePoint, basePointOf(id));
    facts.digest.add(basePoint.all);
    // Anchors at (0, 0) and (4, 2) give the center (2, 1). Without any anchor, dividing by 1 keeps
    // the origin instead of giving NaN.
    const OdGePoint2d center = OdGePoint2d() + anchors / double(std::max<size_t>(anchorCount, 1));
    facts.center = isFinite(center) ? center : OdGePoint2d();
}

// Layer "0" is passed upwards rather than judged here. A line on "0" sets only hasOnLayerZero; a
// reference to its block on another layer that is on then sets hasVisible, while one that is on
// "0" too passes the question on.
void Side::addVisibility(const EntityData& entity, OdDbObjectId layerId, BlockFacts& facts) const {
    const auto* layer = layerId.data<LayerData>();
    const bool isOn = layer && !layer->off, isLayerZero = layer && layer->name == "0";
    const auto* reference = entity.as<BlockReferenceData>();
    const BlockFacts* inner = reference ? &factsOf(blockShownBy(*reference)) : nullptr;
    const bool goesByLayer = !inner || inner->hasOnLayerZero;
    facts.hasVisible |= (inner && inner->hasVisible) || (goesByLayer && !isLayerZero && isOn);
    facts.hasOnLayerZero |= goesByLayer && isLayerZero;
}

const BlockFacts& Side::factsOf(OdDbObjectId block) const {
    static const BlockFacts none;
    const auto found = m_blocks.find(block);
    return found == m_blocks.end() ? none : found->second;
}

Entries Side::entriesOf(OdDbObjectId block) const {
    const auto* record = block.data<BlockRecordData>();
    Entries entries(record ? record->entities.size() : 0);
    if (entries.empty())
        return entries;
    const DrawingFacts& drawing = drawingOf(block);
    // In stored order, which is mostly that in memory, too.
    forPieces(entries.size(), kEntitiesAtOnce, [&](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i) {
            const OdDbObjectId id = record->entities[i];
            const auto* entity = id.data<EntityData>();
            const EntityHash hash = entity ? hashOf({id, drawing}) : EntityHash();
            // Every slot must be written, as an id without an entity would otherwise leave one
            // unset; it gets an empty entry, to be removed below.
            entries[i] = entity ? Entry{id, id.handle(), entity->kind, hash.isBlank, hash.all} : Entry();
        }
        m_progress.advance(end - begin);
    });
    sortInParallel(entries, [](const Entry& a, const Entry& b) { return a.handle < b.handle; });
    // Those without a handle aren't valid, and a damaged file may list one twice.
    const auto isSame = [](const Entry& a, const Entry& b) { return a.handle == b.handle; };
    entries.erase(std::unique(entries.begin(), entries.end(), isSame), entries.end());
    // Sorting has put handle 0 first and unique() has left one of it at most, so a single erase is
    // enough.
    if (!entries.empty() && entries.front().handle == 0)
        entries.erase(entries.begin());
    return entries;
}

EntityHash Side::hashOf(const Subject& subject) const {
    EntityHash hash;
    addClassTo(hash, subject.entity);
    // An error may come midway through the rows; what was added before it stays in the hash.
    try {
        for (const PropertyRow* row : m_selections.of(subject.entity.kind).rows) {
            if (!(row->traits & Derived))
                row->hash(subject, hash);
        }
        if (subject.entity.is<BlockReferenceData>()) {
            // What the block holds counts even when nothing else does.
            const BlockFacts& block = factsOf(blockShownBy(subject.data<BlockReferenceData>()));
            hash.all.add(block.digest);
            hash.exact.add(block.exact);
            m_selections.named.addTo(hash, subject);
        }
    } catch (const OdError&) {
        // Like no other entity, so that the comparison comes upon the same error.
        hash.all.add(uint64_t(reinterpret_cast<uintptr_t>(subject.id.stub())));
    }
    return hash;
}

OdGePoint2d Side::anchorOf(const Subject& subject) const {
    const Selection& selection = m_selections.of(subject.entity.kind);
    // A kind that isn't selected stands at the origin, and so does an anchor that isn't finite.
    const OdGePoint2d anchor = selection.isOn ? selection.kind.anchor(subject) : OdGePoint2d();
    return isFinite(anchor) ? anchor : OdGePoint2d();
}

Place Side::placeOf(const Entry& entry) const {
    const Subject subject = this->subject(entry);
    const OdGePoint2d anchor = anchorOf(subject);
    // The hash is worked out anew because an entry keeps only the digest. For a reference, the
    // spot then moves halfway to the center of its block: an anchor of (10, 0) and a center of (4,
    // 2) give (7, 1).
    Place place{hashOf(subject).exact.word(), anchor, anchor};
    // Many references may stand at one point. Where two points are close on both sides, so are their means.
    if (subject.entity.is<BlockReferenceData>())
        place.spot += (factsOf(blockShownBy(subject.data<BlockReferenceData>())).center - anchor) / 2;
    return place;
}

bool Side::isVisible(const EntityData& entity) const {
    if (entity.invisible)
        return false;
    // What lies on layer "0" all the way up goes by that layer's state.
    const auto* layer = entity.layer.data<LayerData>();
    // A layer that can't be found counts as off.
    const bool isOn = layer && !layer->off;
    const auto* reference = entity.as<BlockReferenceData>();
    if (!reference)
        return isOn;
    const BlockFacts& block = factsOf(blockShownBy(*reference));
    // A reference on a layer that is off still shows if its block has something on another layer
    // that is on. Its own layer matters only for contents on layer "0".
    return block.hasVisible || (block.hasOnLayerZero && isOn);
}

} // namespace WfDiffTr
