#pragma once

#include "core/compare/engine/pairing_p.h"
#include "core/compare/engine/result.h"

#include <map>

namespace WfDiffTr {

/// What two blocks differ in.
struct BlockDifference {
    bool isEqual = true;
    bool isShifted = false; ///< Their base points differ.
    int contents = -1;      ///< Where the list of differing entities is.
};

/// Tells whether two entities are equal, within the tolerances and through all blocks.
class EntityComparison {
public:
    EntityComparison(const Side& first, const Side& second, const Selections& selections)
        : m_first(first), m_second(second), m_selections(selections) {}

    /// Finds out which of these pairs differ; `Same` for those that don't.
    std::vector<WfDiffItem> compare(const Entries& first, const Entries& second, const std::vector<Pair>& pairs);

    /// The same for one pair. Safe on many threads unless it is one of references.
    bool areEqual(const Entry& first, const Entry& second);

    /// The differences within blocks, which the items refer to.
    std::vector<WfDiffList> blocks;

private:
    using BlockPair = std::pair<OdDbObjectId, OdDbObjectId>;

    WfDiffItem compareOne(const Entry& first, const Entry& second) const;
    bool haveEqualProperties(const Entry& first, const Entry& second) const;
    void compareBlocksOf(const Entry& first, const Entry& second);
    /// What two references show.
    BlockPair blocksOf(const Entry& first, const Entry& second) const;
    BlockDifference compareBlocks(const BlockPair& pair);
    /// Without `mayBeEqual` it is known that they differ.
    std::vector<WfDiffItem> compareContents(const Entries& first, const Entries& second, bool mayBeEqual);
    /// Of two blocks whose entities belong together like this.
    std::vector<WfDiffItem> differencesOf(const Entries& first, const Entries& second, const std::vector<Pair>& pairs);
    std::vector<Pair> partnersByPlace(const Entries& first, const Entries& second);

    const Side &m_first, &m_second;
    const Selections& m_selections;
    std::map<BlockPair, BlockDifference> m_blockPairs; ///< Those in progress count as equal.
    int m_depth = 0;
};

/// Steps through two lists by rising handle; `step` gets a position in each, `kNobody` where a handle is missing.
template <class Step> void forHandles(const Entries& first, const Entries& second, Step step) {
    for (uint32_t a = 0, b = 0; a < first.size() || b < second.size();) {
        const bool hasFirst = a < first.size() && (b == second.size() || first[a].handle <= second[b].handle);
        const bool hasSecond = b < second.size() && (a == first.size() || second[b].handle <= first[a].handle);
        step(hasFirst ? a : kNobody, hasSecond ? b : kNobody);
        a += hasFirst;
        b += hasSecond;
    }
}

} // namespace WfDiffTr
