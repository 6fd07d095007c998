#include "core/drawing/block_queries.h"
#include "core/measure/symbols/point_grid_p.h"
#include "core/measure/symbols/searches_p.h"
#include "kit/base/parallel.h"
#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/fast_ext_calc.h"

#include <map>
#include <unordered_map>
#include <unordered_set>

namespace {

constexpr size_t kReferencesPerBatch = 64;

/// Measures references. Most of a block are copies without attributes, which differ in nothing but their place.
class ReferenceBoxes {
public:
    OdGeExtents2d boxOf(OdDbObjectId id) {
        const auto* reference = id.data<BlockReferenceData>();
        if (!reference || reference->kind != OdDbKind::BlockReference || !reference->attributes.empty() ||
            !reference->extra->extensionDictionary.isNull())
            return entitiesExtents({id});
        const OdGeMatrix3d place = blockTransformOf(*reference);
        const OdGeVector3d axes[] = {place.getCsXAxis(), place.getCsYAxis(), place.getCsZAxis()};
        const Key key{reference->block, axes[0].x, axes[0].y, axes[1].x, axes[1].y, axes[2].x, axes[2].y};
        const OdGeVector2d origin = place.getCsOrigin().convert2d().asVector();
        auto [known, isNew] = m_known.try_emplace(key);
        if (isNew)
            known->second = moved(entitiesExtents({id}), -origin);
        return moved(known->second, origin);
    }

private:
    using Key = std::tuple<OdDbObjectId, double, double, double, double, double, double>;

    static OdGeExtents2d moved(const OdGeExtents2d& box, const OdGeVector2d& offset) {
        return box.isValidExtents() ? OdGeExtents2d(box.minPoint() + offset, box.maxPoint() + offset) : box;
    }

    std::map<Key, OdGeExtents2d> m_known;
};

std::vector<OdGeExtents2d> boxesOf(const OdDbObjectIdArray& references) {
    std::vector<OdGeExtents2d> boxes(references.size());
    std::vector<ReferenceBoxes> workers(odWorkerCount());
    odParallelFor((references.size() + kReferencesPerBatch - 1) / kReferencesPerBatch,
                  [&](size_t batch, unsigned index) {
                      const size_t end = std::min(references.size(), (batch + 1) * kReferencesPerBatch);
                      for (size_t i = batch * kReferencesPerBatch; i < end; ++i)
                          boxes[i] = workers[index].boxOf(references[i]);
                  });
    return boxes;
}

bool isOnFrozenLayer(OdDbObjectId entity) {
    const auto* layer = entity.data<EntityData>()->layer.data<LayerData>();
    return layer && layer->frozen;
}

/// In model space, for which the block that `blockOf` tells is among `blocks`. Arrays and the like count too.
/// What is frozen comes last.
template <class BlockOf>
OdDbObjectIdArray shownReferences(const OdDbDatabase& database, const std::unordered_set<OdDbObjectId>& blocks,
                                  BlockOf blockOf) {
    OdDbObjectIdArray references;
    if (const auto* space = database.getModelSpaceId().data<BlockRecordData>())
        std::copy_if(space->entities.begin(), space->entities.end(), std::back_inserter(references), [&](auto id) {
            const auto* reference = id.template data<BlockReferenceData>();
            return reference && isEntityShown(id) && blocks.count(blockOf(id, *reference));
        });
    std::stable_partition(references.begin(), references.end(), [](auto id) { return !isOnFrozenLayer(id); });
    return references;
}

OdDbObjectId blockOf(OdDbObjectId reference) {
    return reference.data<BlockReferenceData>()->block;
}

/// Finds references that stand to each other as those of the sample do.
class ReferenceMatcher {
public:
    ReferenceMatcher(const OdDbObjectIdArray& sample, double tolerance)
        : m_sample(sample), m_sampleBoxes(boxesOf(sample)), m_references(referencesLike(sample)),
          m_boxes(boxesOf(m_references)), m_tolerance(tolerance), m_used(m_references.size()) {
        for (size_t i = 0; i < m_references.size(); ++i)
            m_used[i] = std::find(sample.begin(), sample.end(), m_references[i]) != sample.end();
    }

    /// What is frozen gets only what those that are seen have left.
    std::vector<WfSymbolHitGroup> run() {
        m_hits = {sampleGroup(m_sample)};
        m_end = size_t(std::find_if(m_references.begin(), m_references.end(), isOnFrozenLayer) - m_references.begin());
        findAll();
        if (std::exchange(m_end, m_references.size()) < m_references.size())
            findAll();
        return std::move(m_hits);
    }

private:
    static OdDbObjectIdArray referencesLike(const OdDbObjectIdArray& sample) {
        std::unordered_set<OdDbObjectId> blocks;
        for (const OdDbObjectId reference : sample)
            blocks.insert(blockOf(reference));
        return shownReferences(*sample[0].database(), blocks,
                               [](OdDbObjectId, const BlockReferenceData& reference) { return reference.block; });
    }
    static uint64_t groupOf(OdDbObjectId block) { return uint64_t(block.handle()); }

    void findAll() {
        m_grid = PointGrid(m_tolerance, m_end);
        for (auto number = uint32_t(m_end); number-- > 0;)
            if (m_boxes[number].isValidExtents())
                m_grid.add(m_boxes[number].center(), groupOf(blockOf(m_references[number])), number);
        for (uint32_t first = 0; first < m_end; ++first) {
            if (m_used[first] || blockOf(m_references[first]) != blockOf(m_sample[0]) ||
                !m_boxes[first].isValidExtents())
                continue;
            m_chosen = {first};
            while (m_chosen.size() < m_sample.size() && m_chosen.back() != PointGrid::kNone)
                m_chosen.push_back(nextPartner());
            if (m_chosen.back() != PointGrid::kNone)
                addHit();
        }
    }

    /// The first reference that is free and stands to the first chosen one as the sample's next does to its first.
    uint32_t nextPartner() {
        const size_t index = m_chosen.size();
        const OdGePoint2d expected =
            m_boxes[m_chosen[0]].center() + (m_sampleBoxes[index].center() - m_sampleBoxes[0].center());
        return m_grid.first(expected, groupOf(blockOf(m_sample[index])), m_used, [&](uint32_t number) {
            const OdGeVector2d off = m_boxes[number].center() - expected;
            return blockOf(m_references[number]) == blockOf(m_sample[index]) && std::abs(off.x) < m_tolerance &&
                   std::abs(off.y) < m_tolerance &&
                   std::find(m_chosen.begin() + 1, m_chosen.end(), number) == m_chosen.end();
        });
    }

    void addHit() {
        WfSymbolHitGroup& hit = m_hits.emplace_back();
        hit.height = heightOf(m_references[m_chosen[0]]);
        for (const uint32_t number : m_chosen) {
            m_used[number] = true;
            hit.paths.push_back({m_references[number]});
            hit.box.addExt(m_boxes[number]);
            hit.isFrozen |= isOnFrozenLayer(m_references[number]);
        }
    }

    const OdDbObjectIdArray& m_sample;
    const std::vector<OdGeExtents2d> m_sampleBoxes;
    const OdDbObjectIdArray m_references; ///< What is frozen comes last.
    const std::vector<OdGeExtents2d> m_boxes;
    const double m_tolerance;
    std::vector<bool> m_used;
    PointGrid m_grid{m_tolerance, 0};
    size_t m_end = 0; ///< References from here on are left alone as yet.
    std::vector<uint32_t> m_chosen;
    std::vector<WfSymbolHitGroup> m_hits;
};

} // namespace

std::vector<WfSymbolHitGroup> matchBlock(OdDbObjectId sample) {
    std::unordered_map<OdDbObjectId, OdDbObjectId> definitions;
    const auto definitionOf = [&](OdDbObjectId id, const BlockReferenceData& reference) {
        // Only what a reference has stored with itself can tell it from others of its block.
        if (!reference.extra->extensionDictionary.isNull())
            return effectiveBlockId(id);
        const auto [known, isNew] = definitions.try_emplace(reference.block);
        if (isNew)
            known->second = effectiveBlockId(id);
        return known->second;
    };
    std::vector<WfSymbolHitGroup> hits{sampleGroup({sample})};
    const OdDbObjectIdArray references = shownReferences(*sample.database(), {effectiveBlockId(sample)}, definitionOf);
    const std::vector<OdGeExtents2d> boxes = boxesOf(references);
    for (size_t i = 0; i < references.size(); ++i) {
        if (references[i] == sample)
            continue;
        hits.push_back({{{references[i]}}, boxes[i], -1, isOnFrozenLayer(references[i])});
        hits.back().height = heightOf(references[i]);
    }
    return hits;
}

std::vector<WfSymbolHitGroup> matchBlockGroups(const OdDbObjectIdArray& sample, double tolerance) {
    return ReferenceMatcher(sample, tolerance).run();
}
