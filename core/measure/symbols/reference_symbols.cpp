#include "core/drawing/block_queries.h"
#include "core/measure/symbols/searches_p.h"
#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/symbols.h"

#include <unordered_map>
#include <unordered_set>

namespace {

/// Tells by what references show which symbol of the sample they are. That is the block that `blockOf` names, whatever
/// it is wrapped in: a block that holds nothing but one reference shows what that does. But where such blocks show it
/// in several sizes, each size is another symbol. Names that a program gives say nothing, since each copy of an array
/// gets a block of its own: so nameless blocks are known by what they hold.
class SampleSymbols {
public:
    /// A single reference stands for its block in all states that this may have.
    explicit SampleSymbols(const OdDbObjectIdArray& sample)
        : m_blockOf(sample.size() == 1 ? effectiveBlockId : ownBlockOf) {
        findThoseInSeveralSizes(sample[0].database()->getModelSpaceId());
        for (const OdDbObjectId reference : sample) {
            if (symbolOf(reference))
                continue;
            const OdDbObjectId block = m_blockOf(reference);
            m_symbols.push_back(symbolFrom(block));
            m_known[block] = int(m_symbols.size());
        }
    }

    int symbolOf(OdDbObjectId reference) {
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
        OdDbObjectId block;
        OdGeVector2d scale;         ///< Of the block in what wraps it, where there are several.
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

    int symbolIn(OdDbObjectId block) {
        const auto [known, isNew] = m_known.try_emplace(block);
        if (isNew) {
            const Symbol symbol = symbolFrom(block);
            const auto found = std::find_if(m_symbols.begin(), m_symbols.end(),
                                            [&](const Symbol& other) { return other.isSameAs(symbol); });
            known->second = found == m_symbols.end() ? 0 : int(found - m_symbols.begin()) + 1;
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
            const OdDbObjectId wrapper = m_blockOf(id);
            const Symbol symbol = unwrapped(wrapper);
            if (symbol.block == wrapper)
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
        return {block, {toWrapper.getCsXAxis().length(), toWrapper.getCsYAxis().length()}, contents, {}};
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

    static OdDbObjectId ownBlockOf(OdDbObjectId reference) { return reference.data<BlockReferenceData>()->block; }

    OdDbObjectId (*const m_blockOf)(OdDbObjectId reference);
    std::vector<Symbol> m_symbols;
    std::unordered_map<OdDbObjectId, OdDbObjectId> m_byBlock;
    std::unordered_map<OdDbObjectId, int> m_known;
    std::unordered_set<OdDbObjectId> m_inSeveralSizes;
};

} // namespace

std::function<int(OdDbObjectId)> symbolsOfReferences(const OdDbObjectIdArray& sample) {
    if (sample.empty())
        return [](OdDbObjectId) { return 0; };
    const auto symbols = std::make_shared<SampleSymbols>(sample);
    return [symbols](OdDbObjectId reference) { return symbols->symbolOf(reference); };
}
