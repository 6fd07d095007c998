/*
 * Turns blocks into batches of drawn primitives and keeps them in step with their databases. A
 * change only marks blocks as stale; refresh later cuts those into batches, draws the pending ones
 * in parallel and repeats for blocks that the drawing brought up. Then all blocks are ranked by
 * nesting and indexed from the innermost outwards, since outer boxes are made from inner ones. A
 * registry shared by all scenes, guarded by its mutex, lets one highlight call reach every scene
 * that watches a database.
 */
#include "kit/gs/scene/scene.h"

#include "kit/base/parallel.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/vectorizer.h"
#include "kit/gs/scene/batch_builder.h"

namespace gs {
namespace {

/// Entities in a batch: few enough to make it anew after an edit, many enough for its index to pay.
constexpr size_t kBatchSize = 4096;
/// So much of a solid's body takes as long as another entity.
constexpr size_t kBytesPerEntity = 100;
/// Blocks that nest deeper, or unfold to more primitives, are the work of an attacker and are not followed.
constexpr int kDeepestLevel = 100;
constexpr double kHeaviestInstance = 2e8;
// Both are negative, so that a block without a final level adds nothing in rank: -2 + 1 is still
// below 0.
constexpr int kUnranked = -1, kBeingRanked = -2;

struct Registry {
    std::mutex mutex;
    std::multimap<const OdDbDatabase*, Scene*> scenes;
};

Registry& registry() {
    // Never destroyed: a scene may die with the statics of another file.
    static auto* const instance = new Registry;
    return *instance;
}

// headerModified compares this list as a whole and drops all drawings when any value differs, so a
// variable that shapes geometry has to be in it.
std::vector<double> shapingVariables(const OdDbDatabase& database) {
    const HeaderVars& header = database.header().vars;
    return {double(header.fillmode), double(header.pdmode),    header.pdsize,
            double(header.attmode),  double(header.qtextmode), double(header.xclipframe)};
}

/// One behind the last entity of a batch that begins with `from`.
template <class Iterator> Iterator endOfBatch(Iterator from, Iterator to) {
    // The size is tested before an entity is added, so a batch gets at least one and may
    // overshoot. A solid with a body of 50000 bytes counts as 501; eight make 4008, so a ninth
    // still goes in.
    for (size_t size = 0; from != to && size < kBatchSize; ++from) {
        const auto* body = from->template data<ModelerData>();
        size += 1 + (body ? size_t(body->body.size()) / kBytesPerEntity : 0);
    }
    return from;
}

/// Cuts the block's entities into batches. Old ones at both ends that still hold are kept; the others come out with
/// their entities listed and nothing drawn.
void divide(Block& block) {
    const std::vector<OdDbObjectId> entities = odgiDrawOrder(block.id);
    std::vector<Batch> old = std::exchange(block.batches, {});
    auto from = entities.begin(), to = entities.end();
    // Has to be asked before startsAt, which would otherwise read past the entities that are left.
    const auto fits = [&](const Batch& batch) { return batch.entities.size() <= size_t(to - from); };
    const auto startsAt = [](const Batch& batch, auto at) {
        return std::equal(batch.entities.begin(), batch.entities.end(), at);
    };

    // Matches old batches from the front, then from the back, never the same one twice. If an
    // entity is erased from the middle one of three, the outer two stay and only the middle is cut
    // anew. A last batch of 200 plain entities is reopened when one is appended, being under 256,
    // and becomes a batch of 201.
    size_t head = 0, tail = old.size();
    for (; head < tail && fits(old[head]) && startsAt(old[head], from); ++head)
        from += old[head].entities.size();
    for (; head < tail && fits(old[tail - 1]) && startsAt(old[tail - 1], to - old[tail - 1].entities.size()); --tail)
        to -= old[tail - 1].entities.size();
    // Else every appended entity would get a batch of its own.
    if (from != to && head > 0 && old[head - 1].entities.size() < kBatchSize / 16)
        from -= old[--head].entities.size();

    const auto addEmpty = [&](auto first, auto last) { block.batches.emplace_back().entities.assign(first, last); };
    // A batch that holds an edited entity keeps its place and its list but loses its drawing.
    // Front, new and back batches are appended in that sequence, which preserves the draw order.
    const auto keep = [&](Batch& batch) {
        const auto isEdited = [&](OdDbObjectId id) { return block.edited.count(id) > 0; };
        if (batch.isPending() || std::any_of(batch.entities.begin(), batch.entities.end(), isEdited))
            addEmpty(batch.entities.begin(), batch.entities.end());
        else
            block.batches.push_back(std::move(batch));
    };
    std::for_each(old.begin(), old.begin() + head, keep);
    while (from != to) {
        const auto last = endOfBatch(from, to);
        addEmpty(std::exchange(from, last), last);
    }
    std::for_each(old.begin() + tail, old.end(), keep);

    block.edited.clear();
    block.stale = false;
    // Set even if no batch is left to index, so that batches showing this block still get new
    // boxes.
    block.resized = true;
    if (const auto* record = block.id.data<BlockRecordData>())
        block.basePoint = record->basePoint;
}

// Reads the batches' finished trees, so it must follow their indexing and precede that of the next
// level out.
void summarize(Block& block) {
    block.extents = {};
    block.pointSize = block.linetypeScale = block.weight = 0;
    for (const Batch& batch : block.batches) {
        block.extents.addExt(batch.tree.bounds().extents(batch.origin));
        block.pointSize = std::max(block.pointSize, batch.pointSize);
        block.linetypeScale = std::max(block.linetypeScale, batch.linetypeScale);
        block.weight += batch.weight;
    }
}

} // namespace

Scene::~Scene() {
    for (const Watched& watched : m_databases)
        watched.database->removeReactor(this);
    const std::lock_guard lock(registry().mutex);
    auto& scenes = registry().scenes;
    // A scene has one entry for each database it watches, so the search goes on after a hit.
    for (auto entry = scenes.begin(); entry != scenes.end();)
        entry = entry->second == this ? scenes.erase(entry) : std::next(entry);
}

void Scene::highlightEverywhere(const OdDbObjectIdArray& path, bool on) {
    if (path.empty())
        return;
    const std::lock_guard lock(registry().mutex);
    const auto [first, last] = registry().scenes.equal_range(path.front().database());
    for (auto entry = first; entry != last; ++entry)
        entry->second->m_highlights.set(path, on);
}

// Watching twice is a no-op, which keeps it to one reactor and one registry entry per database.
void Scene::watch(OdDbDatabase* database) {
    const auto isIt = [&](const Watched& watched) { return watched.database.get() == database; };
    if (!database || std::any_of(m_databases.begin(), m_databases.end(), isIt))
        return;
    m_databases.push_back({database, shapingVariables(*database)});
    database->addReactor(this);
    const std::lock_guard lock(registry().mutex);
    registry().scenes.emplace(database, this);
}

Block& Scene::findOrAdd(OdDbObjectId id) {
    Block*& block = m_blockOf[id];
    if (!block) {
        // Pointers to blocks are kept in m_blockOf, m_stale and the instances, so m_blocks must
        // not move its elements when it grows.
        block = &m_blocks.emplace_back();
        block->id = id;
        m_stale.push_back(block);
        watch(id.database());
    }
    return *block;
}

void Scene::headerModified(const OdDbDatabase& database) {
    ++m_revision;
    const std::vector<double> variables = shapingVariables(database);
    for (Watched& watched : m_databases) {
        if (watched.database.get() != &database || watched.variables == variables)
            continue;
        watched.variables = variables;
        invalidateAll();
    }
}

void Scene::noteChange(OdDbObjectId id, bool modified) {
    const ObjectData& object = *id.stub()->data;
    // These follow the camera and must cost nothing.
    if (object.kind == OdDbKind::ViewportRecord || object.kind == OdDbKind::View)
        return;
    // The first viewport of a block is ignored only when modified; if it comes or goes, its block
    // is noted as usual.
    if (modified && object.kind == OdDbKind::Viewport) {
        if (const OdDbObjectIdArray viewports = viewportsOfBlock(object.owner);
            !viewports.empty() && viewports[0] == id)
            return;
    }
    // Stepped after the returns above, so that camera changes leave the revision alone.
    ++m_revision;
    if (object.is<EntityData>())
        return noteEntity(id, modified);

    switch (object.kind) {
    case OdDbKind::SortentsTable: return noteBlock(object.as<SortentsTableData>()->block);
    case OdDbKind::BlockRecord: {
        const auto known = m_blockOf.find(id);
        // Compared with the copy that divide took. Other edits to the record concern this block
        // alone, but a moved base point invalidates all.
        if (known != m_blockOf.end() && known->second->basePoint != object.as<BlockRecordData>()->basePoint)
            invalidateAll();
        return noteBlock(id);
    }
    case OdDbKind::SpatialFilter: return invalidateAll();
    case OdDbKind::TextStyle:
    case OdDbKind::DimStyle:
    case OdDbKind::MlineStyle:
    case OdDbKind::MLeaderStyle:
    case OdDbKind::ImageDefinition: return modified ? invalidateAll() : void();
    default: return; // Layers and line types are looked up in every frame.
    }
}

void Scene::noteEntity(OdDbObjectId id, bool modified) {
    // What comes or goes shows in the block's list, and there may be a million of them at once. A vertex or an
    // attribute is drawn by its owner, which stays.
    const OdDbObjectId owner = id.ownerId();
    // An arrival or departure passes no entity, as divide finds it by comparing lists. If the
    // owner is no known block, it is taken for the drawn entity: a changed attribute marks its
    // reference as edited in the block that holds the reference.
    if (m_blockOf.count(owner))
        noteBlock(owner, modified ? id : OdDbObjectId());
    else
        noteBlock(owner.ownerId(), owner);
}

void Scene::noteBlock(OdDbObjectId id, OdDbObjectId entity) {
    const auto known = m_blockOf.find(id);
    if (known == m_blockOf.end())
        return;
    Block& block = *known->second;
    // The flag keeps a block from being listed twice, which matters because vectorize divides the
    // listed blocks in parallel.
    if (!std::exchange(block.stale, true))
        m_stale.push_back(&block);
    if (!entity.isNull())
        block.edited.insert(entity);
}

void Scene::invalidateAll() {
    ++m_revision;
    for (Block& block : m_blocks) {
        // Without old batches divide has nothing to keep, so no edited entities need naming.
        block.batches.clear();
        noteBlock(block.id);
    }
}

void Scene::keepFacesFor(const void* viewer, bool shows) {
    const bool kept = !m_faceViewers.empty();
    if (shows)
        m_faceViewers.insert(viewer);
    else
        m_faceViewers.erase(viewer);
    // True only when the set went from empty to filled or back. A second viewer changes nothing,
    // since the batches already have their faces.
    if (m_faceViewers.empty() == kept)
        invalidateAll();
}

bool Scene::refresh(QDeadlineTimer deadline) {
    if (isFinished())
        return true;
    // Each round finds the blocks that those of the last one show.
    while (vectorize(deadline) && !isFinished() && !deadline.hasExpired()) {
    }
    // Also done when time ran out, so that what is drawn so far is indexed.
    indexAll();
    return isFinished();
}

bool Scene::vectorize(QDeadlineTimer deadline) {
    // Taken out whole, as findOrAdd below fills the list again for the next round.
    const std::vector<Block*> stale = std::exchange(m_stale, {});
    m_hasPending = true;
    odParallelFor(stale.size(), [&](size_t i, unsigned) { divide(*stale[i]); });
    // The blocks that were found last come first: references that are already made wait for them.
    std::vector<Batch*> batches;
    bool awaitsImages = false;
    for (auto block = m_blocks.rbegin(); block != m_blocks.rend(); ++block) {
        for (Batch& batch : block->batches) {
            const std::vector<OdGiImageInWork>& images = batch.imagesInWork;
            // Without a time limit each image in work is due; otherwise a batch is redrawn only
            // once one of its images is decoded.
            const auto isDue = [&](const OdGiImageInWork& image) {
                return deadline.isForever() || odgiIsDecoded(image);
            };
            if (batch.isPending() || std::any_of(images.begin(), images.end(), isDue))
                batches.push_back(&batch);
            else
                awaitsImages |= !images.empty();
        }
    }

    // The vectorizer refers to the two members above it, so they must be declared first and the
    // worker must stay where it is, hence the unique_ptr.
    struct Worker {
        Worker(bool waits, bool withFaces)
            : vectorizer(builder, {kOdGiStandardDisplay, {}, {}, {}, waits ? nullptr : &imagesInWork, withFaces}) {}
        BatchBuilder builder;
        std::vector<OdGiImageInWork> imagesInWork;
        OdGiVectorizer vectorizer;
    };
    std::vector<std::unique_ptr<Worker>> workers(odWorkerCount());
    odParallelFor(batches.size(), [&](size_t i, unsigned workerIndex) {
        // The first batch is drawn even after the deadline, so that each call makes progress.
        // Those passed over stay as they were and are counted as pending below.
        if (i > 0 && deadline.hasExpired())
            return;
        std::unique_ptr<Worker>& worker = workers[workerIndex];
        if (!worker)
            worker = std::make_unique<Worker>(deadline.isForever(), !m_faceViewers.empty());
        for (const OdDbObjectId entity : batches[i]->entities) {
            worker->vectorizer.draw(entity);
            worker->builder.endEntity(entity);
        }
        *batches[i] = worker->builder.take();
        // Must follow the assignment above, which replaces the whole batch. The exchange also
        // empties the list for the worker's next batch.
        batches[i]->imagesInWork = std::exchange(worker->imagesInWork, {});
    });

    m_hasPending = awaitsImages;
    for (const Batch* batch : batches) {
        m_hasPending |= batch->isPending() || !batch->imagesInWork.empty();
        m_batchesBuilt += !batch->isPending();
        // Left until the parallel loop is over, because findOrAdd changes containers that all
        // workers share.
        for (const OdDbObjectId shown : batch->blocks)
            findOrAdd(shown);
    }
    // False if all that is left waits for images, which ends the loop in refresh instead of
    // spinning.
    return !batches.empty();
}

// A level is one more than the highest level shown, or 0 if nothing is shown. If A and B show each
// other and A is ranked first, B finds A unfinished and gets 0, then A gets 1. The depth limit
// bounds the recursion; a block it leaves out is ranked when indexAll reaches it.
void Scene::rank(Block& block, int depth) {
    if (block.level != kUnranked || depth > 2 * kDeepestLevel)
        return;
    block.level = kBeingRanked;
    int level = 0;
    for (const Batch& batch : block.batches) {
        for (const OdDbObjectId id : batch.blocks) {
            Block& shown = *m_blockOf.at(id);
            rank(shown, depth + 1);
            level = std::max(level, shown.level + 1);
        }
    }
    block.level = std::min(level, kDeepestLevel);
}

void Scene::indexAll() {
    std::vector<int> oldLevels;
    for (Block& block : m_blocks)
        oldLevels.push_back(std::exchange(block.level, kUnranked));
    std::vector<std::vector<Block*>> levels(kDeepestLevel + 1);
    for (size_t i = 0; i < m_blocks.size(); ++i) {
        Block& block = m_blocks[i];
        rank(block, 0);
        levels[block.level].push_back(&block);
        // A new level can change which instances index follows, so it counts as a change of size.
        block.resized |= block.level != oldLevels[i];
    }

    // The box of an instance needs the extents of its block, so the innermost blocks come first.
    const auto isResized = [&](OdDbObjectId id) { return m_blockOf.at(id)->resized; };
    for (int level = 0; level <= kDeepestLevel; ++level) {
        std::vector<Batch*> batches;
        for (Block* block : levels[level]) {
            for (Batch& batch : block->batches) {
                // A batch is redone if it is new or shows a block that changed, and then marks its
                // own block. So an edit spreads outwards level by level and leaves unrelated
                // batches alone.
                if (batch.indexed && std::none_of(batch.blocks.begin(), batch.blocks.end(), isResized))
                    continue;
                batches.push_back(&batch);
                block->resized = true;
            }
        }
        odParallelFor(batches.size(), [&](size_t i, unsigned) { index(*batches[i], level); });
        for (Block* block : levels[level])
            summarize(*block);
    }
    // Not cleared earlier, since outer levels still ask for the flags of inner ones.
    for (Block& block : m_blocks)
        block.resized = false;
}

void Scene::index(Batch& batch, int level) const {
    for (Instance& instance : batch.instances) {
        // Only ever going down in level is what ends the rings of blocks that hold themselves.
        const Block* block = m_blockOf.at(instance.blockId);
        // A null block marks an instance that is not followed. In the ring above, A at level 1
        // follows B at 0, but B does not follow A.
        instance.block = block->level < level && block->weight <= kHeaviestInstance ? block : nullptr;
    }
    batch.buildIndex();
}

void Scene::complete(Batch& batch) {
    for (const OdDbObjectId shown : batch.blocks)
        findOrAdd(shown);
    if (!batch.blocks.empty())
        refresh();
    // No block ranks above kDeepestLevel, so from one level higher all may be followed, subject to
    // the weight limit. The blocks were added first because index looks each one up with at().
    index(batch, kDeepestLevel + 1);
}

} // namespace gs
