#include "core/drawing/block_queries.h"
#include "core/measure/symbols/layer_sight.h"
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

/// Tells by what references show which symbol of the sample they are. That is the block that `blockOf` names, whatever
/// it is wrapped in: a block that holds nothing but one reference shows what that does. But where such blocks show it
/// in several sizes, each size is another symbol. Names that a program gives say nothing, since each copy of an array
/// gets a block of its own: so nameless blocks are known by what they hold.
class SampleSymbols {
public:
    using BlockOf = OdDbObjectId (*)(OdDbObjectId reference);

    SampleSymbols(const OdDbObjectIdArray& sample, BlockOf blockOf) : m_blockOf(blockOf) {
        findThoseInSeveralSizes(sample[0].database()->getModelSpaceId());
        for (const OdDbObjectId reference : sample) {
            if (!symbolOf(reference).isNull())
                continue;
            const OdDbObjectId block = m_blockOf(reference);
            m_symbols.push_back(symbolFrom(block));
            m_known[block] = block;
        }
    }

    /// The same block for all references that show the same; null for what the sample doesn't have.
    OdDbObjectId symbolOf(OdDbObjectId reference) {
        const auto* data = reference.data<BlockReferenceData>();
        if (!data)
            return {};
        // Only what a reference has stored with itself can tell it from others of its block.
        if (!data->extra->extensionDictionary.isNull())
            return symbolIn(m_blockOf(reference));
        const auto [known, isNew] = m_byBlock.try_emplace(data->block);
        if (isNew)
            known->second = m_blockOf(reference);
        return symbolIn(known->second);
    }

private:
    struct Symbol {
        OdDbObjectId wrapper; ///< The outermost block, which stands for all that show the same.
        OdDbObjectId block;
        OdGeVector2d scale;         ///< Of the block in its wrapper, where there are several.
        OdDbObjectIdArray contents; ///< Of a block without a name.
        OdGeVector2d size;          ///< Of these: what differs in it need not be looked at closely.

        bool isSameAs(const Symbol& other) const {
            if (!isSameSize(scale, other.scale))
                return false;
            if (block == other.block)
                return true;
            const auto areOfOneKind = [](OdDbObjectId a, OdDbObjectId b) {
                return a.data<EntityData>()->kind == b.data<EntityData>()->kind;
            };
            return !contents.empty() && (size - other.size).length() <= 0.02 * size.length() &&
                   std::equal(contents.begin(), contents.end(), other.contents.begin(), other.contents.end(),
                              areOfOneKind) &&
                   holdTheSame(contents, other.contents);
        }
    };

    OdDbObjectId symbolIn(OdDbObjectId block) {
        const auto [known, isNew] = m_known.try_emplace(block);
        if (isNew) {
            const Symbol symbol = symbolFrom(block);
            const auto found = std::find_if(m_symbols.begin(), m_symbols.end(),
                                            [&](const Symbol& other) { return other.isSameAs(symbol); });
            known->second = found == m_symbols.end() ? OdDbObjectId() : found->wrapper;
        }
        return known->second;
    }

    /// One size may be a matter of units, but several are meant.
    void findThoseInSeveralSizes(OdDbObjectId space) {
        std::unordered_map<OdDbObjectId, OdGeVector2d> sizes;
        std::unordered_set<OdDbObjectId> known;
        const auto* record = space.data<BlockRecordData>();
        for (const OdDbObjectId id : record ? record->entities : OdDbObjectIdArray()) {
            const auto* reference = id.data<BlockReferenceData>();
            if (!reference || !known.insert(reference->block).second)
                continue;
            const Symbol symbol = unwrapped(m_blockOf(id));
            if (symbol.block == symbol.wrapper)
                continue;
            const auto [size, isFirst] = sizes.emplace(symbol.block, symbol.scale);
            if (!isFirst && !isSameSize(size->second, symbol.scale))
                m_inSeveralSizes.insert(symbol.block);
        }
    }

    static bool isSameSize(const OdGeVector2d& a, const OdGeVector2d& b) {
        return (a - b).length() <= 0.02 * a.length();
    }

    Symbol unwrapped(OdDbObjectId wrapper) const {
        constexpr int kDeepest = 256;
        OdDbObjectId block = wrapper;
        OdGeMatrix3d toWrapper;
        OdDbObjectIdArray contents = contentsOf(block);
        for (int depth = 0; depth < kDeepest && contents.size() == 1; ++depth) {
            const auto* only = contents[0].data<BlockReferenceData>();
            if (!only || only->kind != OdDbKind::BlockReference)
                break;
            toWrapper *= blockTransformOf(*only);
            block = m_blockOf(contents[0]);
            contents = contentsOf(block);
        }
        return {wrapper, block, {toWrapper.getCsXAxis().length(), toWrapper.getCsYAxis().length()}, contents, {}};
    }

    Symbol symbolFrom(OdDbObjectId wrapper) const {
        Symbol symbol = unwrapped(wrapper);
        if (!m_inSeveralSizes.count(symbol.block))
            symbol.scale = {1, 1};
        const auto* record = symbol.block.data<BlockRecordData>();
        const OdGeExtents2d box = record && record->anonymous ? entitiesExtents(symbol.contents) : OdGeExtents2d();
        if (!record || !record->anonymous)
            symbol.contents.clear();
        else if (box.isValidExtents())
            symbol.size = box.diagonal();
        return symbol;
    }

    static OdDbObjectIdArray contentsOf(OdDbObjectId block) {
        OdDbObjectIdArray contents;
        if (const auto* record = block.data<BlockRecordData>())
            std::copy_if(record->entities.begin(), record->entities.end(), std::back_inserter(contents),
                         [](OdDbObjectId id) { return id.data<EntityData>(); });
        return contents;
    }

    const BlockOf m_blockOf;
    std::vector<Symbol> m_symbols;
    std::unordered_map<OdDbObjectId, OdDbObjectId> m_byBlock, m_known;
    std::unordered_set<OdDbObjectId> m_inSeveralSizes;
};

OdDbObjectId ownBlockOf(OdDbObjectId reference) {
    const auto* data = reference.data<BlockReferenceData>();
    return data ? data->block : OdDbObjectId();
}

/// References in model space that show what the sample's do, as far as layers let them. Arrays and the like count too.
struct ReferencesLike {
    ReferencesLike(const OdDbObjectIdArray& sample, SampleSymbols::BlockOf blockOf) {
        SampleSymbols known(sample, blockOf);
        for (const OdDbObjectId reference : sample)
            sampleSymbols.push_back(known.symbolOf(reference));
        const auto* space = sample[0].database()->getModelSpaceId().data<BlockRecordData>();
        if (!space)
            return;
        WfLayerSights sights;
        OdDbObjectIdArray frozen;
        for (const OdDbObjectId id : space->entities) {
            const WfLayerSight sight = known.symbolOf(id).isNull() ? WfLayerSight::Off : sights.of(id);
            if (sight != WfLayerSight::Off)
                (sight == WfLayerSight::Seen ? ids : frozen).push_back(id);
        }
        firstFrozen = ids.size();
        ids.insert(ids.end(), frozen.begin(), frozen.end());
        for (const OdDbObjectId id : ids)
            symbols.push_back(known.symbolOf(id));
    }

    OdDbObjectIdArray sampleSymbols, ids, symbols;
    size_t firstFrozen = 0; ///< What is frozen comes last.
};

/// Finds references that stand to each other as those of the sample do.
class ReferenceMatcher {
public:
    ReferenceMatcher(const OdDbObjectIdArray& sample, double tolerance)
        : m_sample(sample), m_sampleBoxes(boxesOf(sample)), m_references(sample, ownBlockOf),
          m_boxes(boxesOf(m_references.ids)), m_tolerance(tolerance), m_used(m_references.ids.size()) {
        for (size_t i = 0; i < m_used.size(); ++i)
            m_used[i] = std::find(sample.begin(), sample.end(), m_references.ids[i]) != sample.end();
    }

    /// What is frozen gets only what those that are seen have left.
    std::vector<WfSymbolHitGroup> run() {
        m_hits = {sampleGroup(m_sample)};
        m_end = m_references.firstFrozen;
        findAll();
        if (std::exchange(m_end, m_used.size()) < m_used.size())
            findAll();
        return std::move(m_hits);
    }

private:
    static uint64_t groupOf(OdDbObjectId block) { return uint64_t(block.handle()); }

    void findAll() {
        m_grid = PointGrid(m_tolerance, m_end);
        for (auto number = uint32_t(m_end); number-- > 0;)
            if (m_boxes[number].isValidExtents())
                m_grid.add(m_boxes[number].center(), groupOf(m_references.symbols[number]), number);
        for (uint32_t first = 0; first < m_end; ++first) {
            if (m_used[first] || m_references.symbols[first] != m_references.sampleSymbols[0] ||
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
        const OdDbObjectId symbol = m_references.sampleSymbols[index];
        return m_grid.first(expected, groupOf(symbol), m_used, [&](uint32_t number) {
            const OdGeVector2d off = m_boxes[number].center() - expected;
            return m_references.symbols[number] == symbol && std::abs(off.x) < m_tolerance &&
                   std::abs(off.y) < m_tolerance &&
                   std::find(m_chosen.begin() + 1, m_chosen.end(), number) == m_chosen.end();
        });
    }

    void addHit() {
        WfSymbolHitGroup& hit = m_hits.emplace_back();
        hit.height = heightOf(m_references.ids[m_chosen[0]]);
        for (const uint32_t number : m_chosen) {
            m_used[number] = true;
            hit.paths.push_back({m_references.ids[number]});
            hit.box.addExt(m_boxes[number]);
            hit.isFrozen |= number >= m_references.firstFrozen;
        }
    }

    const OdDbObjectIdArray& m_sample;
    const std::vector<OdGeExtents2d> m_sampleBoxes;
    const ReferencesLike m_references;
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
    std::vector<WfSymbolHitGroup> hits{sampleGroup({sample})};
    const ReferencesLike references({sample}, effectiveBlockId);
    const std::vector<OdGeExtents2d> boxes = boxesOf(references.ids);
    for (size_t i = 0; i < references.ids.size(); ++i) {
        const OdDbObjectId reference = references.ids[i];
        if (reference == sample)
            continue;
        hits.push_back({{{reference}}, boxes[i], -1, i >= references.firstFrozen});
        hits.back().height = heightOf(reference);
    }
    return hits;
}

std::vector<WfSymbolHitGroup> matchBlockGroups(const OdDbObjectIdArray& sample, double tolerance) {
    return ReferenceMatcher(sample, tolerance).run();
}
