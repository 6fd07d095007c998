/*
 * Decides which entities of two drawings differ, looking through references into the blocks they
 * show. compare() first walks the blocks of all its pairs in turn, which fills m_blockPairs and
 * `blocks`, and only then compares the pairs in pieces that may run in parallel and merely read
 * those results. Blocks recurse: compareBlocks() matches their entities through compareContents()
 * and differencesOf(), which calls compare() again for the pairs inside. Equal digests end the
 * work early at both levels.
 */
#include "core/compare/engine/entity_comparison_p.h"

#include "kit/base/error.h"
#include "kit/db/records/blocks.h"

#include <numeric>

namespace WfDiffTr {

namespace {

constexpr size_t kComparedAtOnce = 200;

/// Deeper blocks are only told apart, not looked into.
constexpr int kDeepest = 60;

bool haveEqualBasePoints(OdDbObjectId first, OdDbObjectId second) {
    // Without a block record on both sides there are no base points to compare, and nothing counts
    // as shifted.
    return !first.data<BlockRecordData>() || !second.data<BlockRecordData>() ||
           isSameValue(basePointOf(first), basePointOf(second));
}

bool shareHandles(const Entries& first, const Entries& second) {
    bool found = false;
    // One common handle is enough, but forHandles() can't be stopped early. It needs both lists
    // sorted by handle.
    forHandles(first, second, [&](uint32_t a, uint32_t b) { found |= a != kNobody && b != kNobody; });
    return found;
}

} // namespace

std::vector<WfDiffItem> EntityComparison::compare(const Entries& first, const Entries& second,
                                                  const std::vector<Pair>& pairs) {
    // Must be finished before the pieces start, since it writes the map that compareOne() reads
    // without a lock.
    for (const Pair& pair : pairs)
        compareBlocksOf(first[pair.first], second[pair.second]);
    std::vector<WfDiffItem> items(pairs.size());
    forPieces(pairs.size(), kComparedAtOnce, [&](size_t begin, size_t end) {
        // Each index is written by one piece only, so no lock is needed and the items keep the
        // order of `pairs`.
        for (size_t i = begin; i < end; ++i)
            items[i] = compareOne(first[pairs[i].first], second[pairs[i].second]);
        m_first.checkForCancel();
    });
    return items;
}

bool EntityComparison::areEqual(const Entry& first, const Entry& second) {
    // Cheap before dear: many references may stand near each other.
    if (!first.isReference())
        return compareOne(first, second).kind == WfDiffKind::Same;
    if (!haveEqualProperties(first, second))
        return false;
    // compareOne() looks the block pair up without checking that it is there, so this has to come
    // first.
    compareBlocksOf(first, second);
    return compareOne(first, second).kind == WfDiffKind::Same;
}

WfDiffItem EntityComparison::compareOne(const Entry& first, const Entry& second) const {
    WfDiffItem item{first.id, second.id};
    // compareBlocksOf() skips pairs with equal digests, so their blocks may have no entry in the
    // map. This return must stay ahead of the lookup.
    if (first.digest == second.digest)
        return item;
    if (!isSameClass(first, second)) {
        item.kind = WfDiffKind::Modified;
        return item;
    }
    try {
        BlockDifference blocks;
        if (first.isReference())
            blocks = m_blockPairs.find(blocksOf(first, second))->second;
        // A moved base point displaces all that the reference shows, so it counts as a difference
        // of the reference itself, even if its properties are equal.
        item.ownPropertiesDiffer = blocks.isShifted || !haveEqualProperties(first, second);
        item.contents = blocks.contents;
        if (item.ownPropertiesDiffer || !blocks.isEqual)
            item.kind = WfDiffKind::Modified;
    } catch (const OdError&) {
        // A failure marks this pair alone and lets the others go on. Within a block,
        // differencesOf() then drops the item.
        item.kind = WfDiffKind::Unsupported;
    }
    return item;
}

bool EntityComparison::haveEqualProperties(const Entry& first, const Entry& second) const {
    const Subject ours = m_first.subject(first), theirs = m_second.subject(second);
    const Selection& selection = m_selections.ofBoth(first, second);
    for (const PropertyRow* row : selection.rows) {
        // Rows marked OnlyHashed don't count here, and isSameValue() decides on the rest, so
        // entities with different digests can still be equal.
        if (!(row->traits & OnlyHashed) && !isSameValue(row->value(ours), row->value(theirs)))
            return false;
    }
    return !first.isReference() || m_selections.named.areEqual(ours, theirs);
}

void EntityComparison::compareBlocksOf(const Entry& first, const Entry& second) {
    // Called for what it leaves in m_blockPairs; the result itself is dropped.
    if (first.digest != second.digest && first.isReference() && second.isReference())
        compareBlocks(blocksOf(first, second));
}

EntityComparison::BlockPair EntityComparison::blocksOf(const Entry& first, const Entry& second) const {
    // Both entries must be references, as their data is dereferenced unchecked.
    return {m_first.blockShownBy(*first.id.data<BlockReferenceData>()),
            m_second.blockShownBy(*second.id.data<BlockReferenceData>())};
}

BlockDifference EntityComparison::compareBlocks(const BlockPair& pair) {
    const auto [first, second] = pair;
    // The entry goes in before the contents are compared, so a block that leads back to itself
    // finds it and the recursion ends. It also means that many references to one pair of blocks
    // cost one comparison.
    const auto [known, isNew] = m_blockPairs.insert({pair, {}});
    if (!isNew)
        return known->second;
    BlockDifference difference;
    const BlockFacts &ours = m_first.factsOf(first), &theirs = m_second.factsOf(second);
    if (ours.digest != theirs.digest) {
        difference.isShifted = !haveEqualBasePoints(first, second);
        // From here the digests alone decide: even a difference within the tolerances counts, and
        // `contents` stays -1 for want of a list.
        if (m_depth == kDeepest) {
            difference.isEqual = false;
        } else {
            ++m_depth;
            std::vector<WfDiffItem> items =
                compareContents(m_first.entriesOf(first), m_second.entriesOf(second), ours.exact == theirs.exact);
            --m_depth;
            difference.isEqual = items.empty() && !difference.isShifted;
            if (!items.empty()) {
                // Read only now, because nested blocks have appended their lists meanwhile: after
                // two of them, this list gets index 2.
                difference.contents = int(blocks.size());
                blocks.emplace_back(std::move(items));
            }
        }
    }
    // Inserting into a std::map leaves its iterators valid, so `known` still holds after the
    // recursion.
    return known->second = difference;
}

std::vector<WfDiffItem> EntityComparison::compareContents(const Entries& first, const Entries& second,
                                                          bool mayBeEqual) {
    // Without a common handle, pairing by handle would report everything as deleted and added.
    if (!shareHandles(first, second))
        return differencesOf(first, second, partnersByPlace(first, second));
    std::vector<Pair> namesakes;
    forHandles(first, second, [&](uint32_t a, uint32_t b) {
        if (a != kNobody && b != kNobody)
            namesakes.push_back({a, b});
    });
    // Pairing by place is the second try, made only if the handles give differences and the equal
    // `exact` digests leave room for equality.
    std::vector<WfDiffItem> items = differencesOf(first, second, namesakes);
    // Where a program gave out new handles, these may be the same by chance.
    if (!items.empty() && mayBeEqual && differencesOf(first, second, partnersByPlace(first, second)).empty())
        items.clear();
    return items;
}

std::vector<WfDiffItem> EntityComparison::differencesOf(const Entries& first, const Entries& second,
                                                        const std::vector<Pair>& pairs) {
    // Gives the changed pairs, then the deleted, then the added. With 3 and 4 entities and two
    // pairs, one of them changed, that is 1 + 1 + 2 = 4 items.
    std::vector<char> isFirstPaired(first.size()), isSecondPaired(second.size());
    for (const Pair& pair : pairs)
        isFirstPaired[pair.first] = isSecondPaired[pair.second] = true;
    std::vector<WfDiffItem> items = compare(first, second, pairs);
    // In a block, what has nothing to compare counts as equal.
    items.erase(std::remove_if(items.begin(), items.end(),
                               [](const WfDiffItem& item) { return item.kind != WfDiffKind::Modified; }),
                items.end());
    for (size_t i = 0; i < first.size(); ++i) {
        if (!isFirstPaired[i])
            items.push_back({first[i].id, {}, -1, WfDiffKind::Deleted});
    }
    for (size_t i = 0; i < second.size(); ++i) {
        if (!isSecondPaired[i])
            items.push_back({{}, second[i].id, -1, WfDiffKind::Added});
    }
    return items;
}

std::vector<Pair> EntityComparison::partnersByPlace(const Entries& first, const Entries& second) {
    // The class is tested first, as ofBoth() picks one selection for the two entries.
    const AreEqual mayBeSame = [this](const Entry& a, const Entry& b) {
        return isSameClass(a, b) && m_selections.ofBoth(a, b).kind.matches(m_first.subject(a), m_second.subject(b));
    };
    std::vector<uint32_t> ours(first.size()), theirs(second.size());
    std::iota(ours.begin(), ours.end(), 0);
    std::iota(theirs.begin(), theirs.end(), 0);
    Pairing pairing({m_first, first, m_second, second});
    // Runs from strict to loose, so that a merely near entity doesn't take the partner of an equal
    // one.
    pairing.pairIdentical(ours, theirs);
    pairing.pairEqual(ours, theirs, [&](const Entry& a, const Entry& b) { return mayBeSame(a, b) && areEqual(a, b); });
    pairing.pairNear(ours, theirs, mayBeSame);
    // A member of a local object isn't moved on return by itself; without std::move the list would
    // be copied.
    return std::move(pairing.pairs);
}

} // namespace WfDiffTr
