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
    std::unordered_set<OdDbObjectId> blocks;
    for (const OdDbObjectId reference : sample)
        blocks.insert(blockOf(reference));
    const OdDbObjectIdArray references =
        shownReferences(*sample[0].database(), blocks,
                        [](OdDbObjectId, const BlockReferenceData& reference) { return reference.block; });
    const std::vector<OdGeExtents2d> boxes = boxesOf(references), sampleBoxes = boxesOf(sample);

    const auto groupOf = [](OdDbObjectId block) { return uint64_t(block.handle()); };
    PointGrid grid(tolerance, references.size());
    for (auto number = uint32_t(references.size()); number-- > 0;)
        if (boxes[number].isValidExtents())
            grid.add(boxes[number].center(), groupOf(blockOf(references[number])), number);

    std::vector<bool> used(references.size());
    for (size_t i = 0; i < references.size(); ++i)
        used[i] = std::find(sample.begin(), sample.end(), references[i]) != sample.end();

    std::vector<WfSymbolHitGroup> hits{sampleGroup(sample)};
    std::vector<uint32_t> chosen;
    size_t end = size_t(std::find_if(references.begin(), references.end(), isOnFrozenLayer) - references.begin());
    /// The first reference that is free and stands to `first` as `sample[index]` does to the sample's first.
    const auto partnerOf = [&](uint32_t first, size_t index) {
        const OdGePoint2d expected = boxes[first].center() + (sampleBoxes[index].center() - sampleBoxes[0].center());
        return grid.first(expected, groupOf(blockOf(sample[index])), used, [&](uint32_t number) {
            const OdGeVector2d off = boxes[number].center() - expected;
            return number < end && blockOf(references[number]) == blockOf(sample[index]) &&
                   std::abs(off.x) < tolerance && std::abs(off.y) < tolerance &&
                   std::find(chosen.begin() + 1, chosen.end(), number) == chosen.end();
        });
    };
    const auto findAll = [&] {
        for (uint32_t first = 0; first < end; ++first) {
            if (used[first] || blockOf(references[first]) != blockOf(sample[0]) || !boxes[first].isValidExtents())
                continue;
            chosen = {first};
            while (chosen.size() < sample.size() && chosen.back() != PointGrid::kNone)
                chosen.push_back(partnerOf(first, chosen.size()));
            if (chosen.back() == PointGrid::kNone)
                continue;
            WfSymbolHitGroup& hit = hits.emplace_back();
            hit.height = heightOf(references[first]);
            for (const uint32_t number : chosen) {
                used[number] = true;
                hit.paths.push_back({references[number]});
                hit.box.addExt(boxes[number]);
                hit.isFrozen |= isOnFrozenLayer(references[number]);
            }
        }
    };
    findAll();
    // What is frozen gets only what those that are seen have left.
    if (std::exchange(end, references.size()) < references.size())
        findAll();
    return hits;
}
