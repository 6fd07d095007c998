#include "core/compare/engine/comparer.h"

#include "core/compare/engine/entity_comparison_p.h"
#include "kit/db/database.h"

using namespace WfDiffTr;

namespace {

/// One run over two model spaces.
class Run {
public:
    Run(const OdDbDatabase& first, const OdDbDatabase& second, const WfDiffOptions& options, OdProgress& progress)
        : m_hiddenToo(options.isOn("HidenEntity")), m_selections(options), m_firstSide(first, m_selections, progress),
          m_secondSide(second, m_selections, progress), m_first(m_firstSide.entriesOf(first.getModelSpaceId())),
          m_second(m_secondSide.entriesOf(second.getModelSpaceId())),
          m_comparison(m_firstSide, m_secondSide, m_selections) {}

    WfDiffResult result() {
        classify();
        compareCandidates();
        matchRecreatedEntities();
        std::vector<WfDiffItem> items;
        for (const Found& found : m_found) {
            if (found.item.kind != WfDiffKind::Same)
                items.push_back(found.item);
        }
        return {WfDiffList(std::move(items)), std::move(m_comparison.blocks)};
    }

private:
    struct Found {
        WfDiffItem item;
        uint32_t first, second; ///< Where the entities stand in the lists.
    };

    void classify() {
        std::vector<uint32_t> onlySecond;
        forHandles(m_first, m_second, [&](uint32_t first, uint32_t second) {
            if (first != nobody)
                classifyFirst(first, second);
            else
                onlySecond.push_back(second);
        });
        for (const uint32_t second : onlySecond)
            addLone(nobody, second);
    }

    void classifyFirst(uint32_t first, uint32_t second) {
        if (second == nobody || !isVisible(m_secondSide, m_second[second]))
            return addLone(first, nobody);
        const Entry &ours = m_first[first], &theirs = m_second[second];
        if (!isSameClass(ours.entity(), theirs.entity())) {
            addLone(first, nobody);
            addLone(nobody, second);
        } else if (!isVisible(m_firstSide, ours)) {
            add(nobody, second, WfDiffKind::Added);
        } else if (!selectionOf(theirs)) {
            add(first, second, WfDiffKind::Unsupported);
        } else if (!selectionOf(theirs)->isOn) {
            add(first, second, WfDiffKind::NotSelected);
        } else if (ours.digest != theirs.digest) {
            m_candidates.push_back(uint32_t(m_found.size()));
            add(first, second, WfDiffKind::Same);
        }
    }

    /// An entity without a partner.
    void addLone(uint32_t first, uint32_t second) {
        const bool isFirst = first != nobody;
        const Entry& entry = isFirst ? m_first[first] : m_second[second];
        const Selection* selection = selectionOf(entry);
        add(first, second,
            !isVisible(isFirst ? m_firstSide : m_secondSide, entry) ? WfDiffKind::Hidden
            : selection && !selection->isOn ? WfDiffKind::NotSelected
            : isFirst                       ? WfDiffKind::Deleted
                                            : WfDiffKind::Added);
    }

    void add(uint32_t first, uint32_t second, WfDiffKind kind) {
        const auto idOf = [](const Entries& entries, uint32_t at) {
            return at == nobody ? OdDbObjectId() : entries[at].id;
        };
        m_found.push_back({{idOf(m_first, first), idOf(m_second, second), -1, kind}, first, second});
    }

    void compareCandidates() {
        std::vector<Pair> pairs;
        for (const uint32_t at : m_candidates)
            pairs.push_back({m_found[at].first, m_found[at].second});
        const std::vector<WfDiffItem> items = m_comparison.compare(m_first, m_second, pairs);
        for (size_t i = 0; i < items.size(); ++i)
            m_found[m_candidates[i]].item = items[i];
    }

    /// What was erased and drawn again without a change is no difference, whatever its handle is now.
    void matchRecreatedEntities() {
        std::vector<uint32_t> deleted, added;
        std::vector<uint32_t> foundFirst(m_first.size()), foundSecond(m_second.size());
        for (uint32_t at = 0; at < m_found.size(); ++at) {
            const Found& found = m_found[at];
            const WfDiffKind kind = found.item.kind;
            if (kind != WfDiffKind::Added && kind != WfDiffKind::Deleted && kind != WfDiffKind::Modified)
                continue;
            if (found.first != nobody && selectionOf(m_first[found.first])) {
                deleted.push_back(found.first);
                foundFirst[found.first] = at;
            }
            if (found.second != nobody && selectionOf(m_second[found.second])) {
                added.push_back(found.second);
                foundSecond[found.second] = at;
            }
        }
        std::sort(deleted.begin(), deleted.end());
        std::sort(added.begin(), added.end());

        Pairing pairing({m_firstSide, m_first, m_secondSide, m_second});
        pairing.pairIdentical(deleted, added);
        pairing.pairEqual(deleted, added, [this](const Entry& ours, const Entry& theirs) {
            return isSameClass(ours.entity(), theirs.entity()) && m_comparison.areEqual(ours, theirs);
        });
        for (const Pair& pair : pairing.pairs) {
            drop(m_found[foundFirst[pair.first]].item, &WfDiffItem::first, WfDiffKind::Added);
            drop(m_found[foundSecond[pair.second]].item, &WfDiffItem::second, WfDiffKind::Deleted);
        }
    }

    /// Takes one entity off an item, which then tells of the other alone, or of nothing.
    static void drop(WfDiffItem& item, OdDbObjectId WfDiffItem::*side, WfDiffKind left) {
        item.*side = {};
        const bool isEmpty = item.first.isNull() && item.second.isNull();
        item = {item.first, item.second, -1, isEmpty ? WfDiffKind::Same : left};
    }

    const Selection* selectionOf(const Entry& entry) const { return m_selections.of(entry.entity().kind); }
    bool isVisible(const Side& side, const Entry& entry) const { return m_hiddenToo || side.isVisible(entry.entity()); }

    const bool m_hiddenToo;
    const Selections m_selections;
    const Side m_firstSide, m_secondSide;
    const Entries m_first, m_second;
    EntityComparison m_comparison;
    std::vector<Found> m_found;
    std::vector<uint32_t> m_candidates; ///< Pairs whose digests differ, in m_found.
};

uint64_t entityCount(const OdDbDatabase& database) {
    uint64_t count = 0;
    for (const OdDbObjectId id : database.symbols(OdDbTableType::Block))
        count += id.data<BlockRecordData>()->entities.size();
    return count;
}

} // namespace

WfDiffResult WfDrawingComparer::run(OdDbHostAppProgressMeter* meter) const {
    OdProgress progress(meter, {}, entityCount(m_first) + entityCount(m_second));
    return Run(m_first, m_second, m_options, progress).result();
}
