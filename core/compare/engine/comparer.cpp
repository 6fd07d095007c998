/*
 * Compares the model spaces of two drawings and lists what differs. Entities are first paired by
 * handle and given a provisional kind from visibility, class, selection and digest. Pairs whose
 * digests differ are then compared in detail, which may turn them back into equals. After that,
 * entities left over on both sides are matched by content, so that something redrawn under a new
 * handle isn't reported. The kinds are kept in one state per entity, at the same index as its
 * entry, and the steps must run in this order because each reads the states left by the one
 * before.
 */
#include "core/compare/engine/comparer.h"

#include "core/compare/engine/entity_comparison_p.h"
#include "kit/db/database.h"
#include "kit/gi/external_references.h"

using namespace WfDiffTr;

namespace {

// Number of entities asked for per piece when the work is divided.
constexpr size_t kBatch = 5000;

/// One run over two model spaces.
class Run {
public:
    // The members are initialized in the order of their declaration, which matters: the sides use
    // the selections, the entries come from the sides, and the states take their number from the
    // entries.
    Run(const OdDbDatabase& first, const OdDbDatabase& second, const WfDiffOptions& options, OdProgress& progress)
        : m_hiddenToo(options.isOn("HidenEntity")), m_selections(options), m_firstSide(first, m_selections, progress),
          m_secondSide(second, m_selections, progress), m_first(m_firstSide.entriesOf(first.getModelSpaceId())),
          m_second(m_secondSide.entriesOf(second.getModelSpaceId())), m_firstStates(m_first.size()),
          m_secondStates(m_second.size()), m_comparison(m_firstSide, m_secondSide, m_selections) {}

    WfDiffResult result() {
        classify();
        compareCandidates();
        matchRecreatedEntities();
        // Braces evaluate from left to right, so items() is done before the blocks are moved out.
        return {WfDiffList(items()), std::move(m_comparison.blocks)};
    }

private:
    struct FirstState {
        uint32_t partner = kNobody; ///< The entity of drawing 2 with this handle, when that is visible.
        WfDiffKind kind = WfDiffKind::Same;
        bool isPair = false;      ///< `kind` is that of both together.
        bool isRecreated = false; ///< Drawing 2 has its equal under another handle.
    };
    struct SecondState {
        WfDiffKind kind = WfDiffKind::Same; ///< Unless it is one of a pair.
        bool hasNamesake = false;           ///< Drawing 1 has an entity with this handle.
        bool isRecreated = false;
    };

    // Walks both lists in step, which needs them sorted by handle. With handles 10, 20, 30 against
    // 20, 40, the first has no namesake, the second meets index 0, and the third moves on to 40
    // and has none. Each piece finds its own start by binary search, so no piece depends on
    // another.
    void classify() {
        const auto isBefore = [](const Entry& entry, OdDbHandle handle) { return entry.handle < handle; };
        forPieces(m_first.size(), kBatch, [&](size_t begin, size_t end) {
            auto second = std::lower_bound(m_second.begin(), m_second.end(), m_first[begin].handle, isBefore);
            for (size_t first = begin; first < end; ++first) {
                while (second != m_second.end() && second->handle < m_first[first].handle)
                    ++second;
                const bool hasNamesake = second != m_second.end() && second->handle == m_first[first].handle;
                classifyFirst(first, hasNamesake ? uint32_t(second - m_second.begin()) : kNobody);
            }
        });
        // Runs after the first pass, which sets hasNamesake. The entities that have one got their
        // kind there.
        forPieces(m_second.size(), kBatch, [&](size_t begin, size_t end) {
            for (size_t second = begin; second < end; ++second) {
                if (!m_secondStates[second].hasNamesake)
                    m_secondStates[second].kind = loneKind(m_secondSide, m_second[second], WfDiffKind::Added);
            }
        });
    }

    void classifyFirst(size_t first, uint32_t second) {
        const Entry& ours = m_first[first];
        FirstState& state = m_firstStates[first];
        // Set even if the partner is hidden. A visible entity whose namesake is hidden is then
        // listed as deleted, and the namesake isn't listed as a second item.
        if (second != kNobody)
            m_secondStates[second].hasNamesake = true;
        if (second == kNobody || !isVisible(m_secondSide, m_second[second])) {
            state.kind = loneKind(m_firstSide, ours, WfDiffKind::Deleted);
            return;
        }
        const Entry& theirs = m_second[second];
        state.partner = second;
        // A handle now used by another class means two separate entities. Both get a kind of their
        // own, and the partner is kept so that items() lists them one after the other.
        if (!isSameClass(ours, theirs)) {
            state.kind = loneKind(m_firstSide, ours, WfDiffKind::Deleted);
            m_secondStates[second].kind = loneKind(m_secondSide, theirs, WfDiffKind::Added);
        } else if (!isVisible(m_firstSide, ours)) {
            m_secondStates[second].kind = WfDiffKind::Added;
        } else {
            state.isPair = true;
            // The first match wins: an entity type that is not selected is never compared, and
            // different digests only make the pair a candidate for compareCandidates(). A blank
            // entry with equal digests is not taken for equal but for unsupported.
            state.kind = !m_selections.of(ours.kind).isOn ? WfDiffKind::NotSelected
                         : ours.digest != theirs.digest   ? WfDiffKind::Modified // unless within the tolerances
                         : ours.isBlank                   ? WfDiffKind::Unsupported
                                                          : WfDiffKind::Same;
        }
    }

    /// Of an entity without a partner.
    WfDiffKind loneKind(const Side& side, const Entry& entry, WfDiffKind present) const {
        return !isVisible(side, entry)             ? WfDiffKind::Hidden
               : !m_selections.of(entry.kind).isOn ? WfDiffKind::NotSelected
                                                   : present;
    }

    bool isModified(const FirstState& state) const { return state.isPair && state.kind == WfDiffKind::Modified; }

    // The answers come in the order of the pairs. A pair found equal is set back to Same; the
    // others are collected in ascending order of the first index, which items() relies on.
    void compareCandidates() {
        std::vector<Pair> pairs;
        for (uint32_t first = 0; first < m_first.size(); ++first) {
            if (isModified(m_firstStates[first]))
                pairs.push_back({first, m_firstStates[first].partner});
        }
        const std::vector<WfDiffItem> items = m_comparison.compare(m_first, m_second, pairs);
        for (size_t i = 0; i < pairs.size(); ++i) {
            m_firstStates[pairs[i].first].kind = items[i].kind;
            if (items[i].kind != WfDiffKind::Same)
                m_compared.push_back(items[i]);
        }
    }

    /// What was erased and drawn again without a change is no difference, whatever its handle is now.
    void matchRecreatedEntities() {
        std::vector<uint32_t> gone, fresh;
        for (uint32_t first = 0; first < m_first.size(); ++first) {
            const FirstState& state = m_firstStates[first];
            // The second entity of a pair learns only here that it is modified, after the detailed
            // comparison. Otherwise it couldn't be matched as a fresh one below.
            if (isModified(state))
                m_secondStates[state.partner].kind = WfDiffKind::Modified;
            // Modified entities are candidates too, as their old form may live on under another
            // handle. Blank ones are left out of the matching.
            if ((isModified(state) || state.kind == WfDiffKind::Deleted) && !m_first[first].isBlank)
                gone.push_back(first);
        }
        for (uint32_t second = 0; second < m_second.size(); ++second) {
            const WfDiffKind kind = m_secondStates[second].kind;
            if ((kind == WfDiffKind::Modified || kind == WfDiffKind::Added) && !m_second[second].isBlank)
                fresh.push_back(second);
        }

        Pairing pairing({m_firstSide, m_first, m_secondSide, m_second});
        pairing.pairIdentical(gone, fresh);
        pairing.pairEqual(gone, fresh, [this](const Entry& ours, const Entry& theirs) {
            // The class is tested first, so that areEqual() sees just entities of one class.
            return isSameClass(ours, theirs) && m_comparison.areEqual(ours, theirs);
        });
        for (const Pair& pair : pairing.pairs) {
            m_firstStates[pair.first].isRecreated = true;
            m_secondStates[pair.second].isRecreated = true;
        }
    }

    // Follows the order of drawing 1, with a separate partner right after its namesake, and then
    // adds the entities whose handle is new in drawing 2.
    std::vector<WfDiffItem> items() const {
        std::vector<WfDiffItem> items;
        auto compared = m_compared.begin();
        for (size_t first = 0; first < m_first.size(); ++first) {
            const FirstState& state = m_firstStates[first];
            if (!state.isPair) {
                addLone(items, state.kind, state.isRecreated, m_first[first].id, {});
                if (state.partner != kNobody)
                    addSecond(items, state.partner);
            } else if (state.kind == WfDiffKind::Unsupported || state.kind == WfDiffKind::NotSelected) {
                items.push_back({m_first[first].id, m_second[state.partner].id, -1, state.kind});
            } else if (state.kind == WfDiffKind::Modified) {
                // The iterator moves on for each modified pair, even when addModified() lists
                // nothing; otherwise later pairs would get the wrong item.
                addModified(items, state, *compared++);
            }
        }
        for (uint32_t second = 0; second < m_second.size(); ++second) {
            if (!m_secondStates[second].hasNamesake)
                addSecond(items, second);
        }
        return items;
    }

    /// Where one of the two has its equal elsewhere, the other is left alone.
    void addModified(std::vector<WfDiffItem>& items, const FirstState& state, const WfDiffItem& item) const {
        // Suppose handle 10 is a circle at P in drawing 1 and at Q in drawing 2, where handle 30
        // is a circle at P. The first circle has its equal in 30, so just the one at Q is listed,
        // as added. If both have equals elsewhere, nothing is listed.
        const bool isSecondRecreated = m_secondStates[state.partner].isRecreated;
        if (!state.isRecreated && !isSecondRecreated)
            items.push_back(item);
        else if (!state.isRecreated)
            items.push_back({item.first, {}, -1, WfDiffKind::Deleted});
        else if (!isSecondRecreated)
            items.push_back({{}, item.second, -1, WfDiffKind::Added});
    }

    void addSecond(std::vector<WfDiffItem>& items, uint32_t second) const {
        const SecondState& state = m_secondStates[second];
        addLone(items, state.kind, state.isRecreated, {}, m_second[second].id);
    }

    static void addLone(std::vector<WfDiffItem>& items, WfDiffKind kind, bool isRecreated, OdDbObjectId first,
                        OdDbObjectId second) {
        // Same is also the initial kind, so an entity that was given no other is not listed.
        if (kind != WfDiffKind::Same && !isRecreated)
            items.push_back({first, second, -1, kind});
    }

    bool isVisible(const Side& side, const Entry& entry) const { return m_hiddenToo || side.isVisible(entry.entity()); }

    const bool m_hiddenToo;
    const Selections m_selections;
    const Side m_firstSide, m_secondSide;
    const Entries m_first, m_second;
    std::vector<FirstState> m_firstStates;
    std::vector<SecondState> m_secondStates;
    EntityComparison m_comparison;
    std::vector<WfDiffItem> m_compared; ///< Those pairs that differ, in order.
};

/// With those of the drawings that it refers to.
uint64_t entityCount(const OdDbDatabase& database) {
    // Counts the entities of all block records, not just of model space. The sum for both drawings
    // is the total of the progress display.
    uint64_t count = 0;
    for (const OdDbDatabase* drawing : odgiReadExternalDrawings(database)) {
        for (const OdDbObjectId id : drawing->symbols(OdDbTableType::Block))
            count += id.data<BlockRecordData>()->entities.size();
    }
    return count;
}

} // namespace

WfDiffResult WfDrawingComparer::run(OdDbHostAppProgressMeter* meter) const {
    // The progress object is made first because the run refers to it until the result is complete.
    OdProgress progress(meter, {}, entityCount(m_first) + entityCount(m_second));
    return Run(m_first, m_second, m_options, progress).result();
}
