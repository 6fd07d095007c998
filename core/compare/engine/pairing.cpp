/*
 * Matches entities of two drawings either by their sorted digests or by a grid over the second
 * list, searched for entries of the first. Each way appends to `pairs` and then takes what it
 * paired off both lists, so a later one sees only the rest. In a grid an entry serves once: find()
 * names a free item, take() marks it and gives the entry's position. Many threads may search only
 * while nothing is taken; taking goes one by one in the order of the first list, so the result
 * doesn't depend on the threads.
 */
#include "core/compare/engine/pairing_p.h"

#include <cmath>
#include <numeric>

namespace WfDiffTr {

namespace {

constexpr size_t kPairsAtOnce = 500;

/// The entries of a drawing by a key and a point, so that those near a point are found at once.
class Grid {
public:
    /// Where an entry is filed. `anchor` decides which of several is the first.
    struct Slot {
        uint64_t key;
        OdGePoint2d point, anchor;
    };
    using SlotOf = Slot (*)(const Side&, const Entry&);

    Grid(const Side& side, const Entries& entries, const std::vector<uint32_t>& selected, double reach, SlotOf slotOf)
        : m_entries(entries), m_cellSize(reach * 2.001), m_slotOf(slotOf), m_items(selected.size()) {
        forPieces(selected.size(), kPairsAtOnce, [&](size_t begin, size_t end) {
            for (size_t i = begin; i < end; ++i) {
                const Slot slot = slotOf(side, entries[selected[i]]);
                m_items[i] = {cellKey(slot.key, cellOf(slot.point.x), cellOf(slot.point.y)), slot.anchor, selected[i]};
            }
        });
        // Positions rise with the handles.
        sortInParallel(m_items, [](const Item& a, const Item& b) {
            return std::tie(a.key, a.anchor.y, a.entry) < std::tie(b.key, b.anchor.y, b.entry);
        });
        // Picks enough leading bits for more buckets than items. Five items stop at shift 61,
        // since 5 >> 3 is 0, which gives 8 buckets; no items stop at 63 with 2.
        while (m_items.size() >> (64 - m_shift))
            --m_shift;
        m_starts.resize((size_t(1) << (64 - m_shift)) + 1);
        // Counts go one place further on, so that the running sum leaves a bucket's start at its
        // own index and its end at the next: counts 2, 0, 1 become 0, 2, 2, 3.
        for (const Item& item : m_items)
            ++m_starts[(item.key >> m_shift) + 1];
        std::partial_sum(m_starts.begin(), m_starts.end(), m_starts.begin());
        // The extra place past the last item is never taken, so a walk in freeFrom() ends there at
        // the latest.
        m_next.resize(m_items.size() + 1);
        std::iota(m_next.begin(), m_next.end(), 0);
    }

    /// The first free entry near `entry`, which is of the other drawing, by (y, handle) that passes a test; `nobody`
    /// when none does. The test also gets the way from anchor to anchor.
    template <class Test> uint32_t find(const Side& side, const Entry& entry, Test test) const {
        // A cell is twice as wide as the reach, so that only the nearer neighbours count.
        Run runs[4];
        size_t count = 0;
        const Slot slot = m_slotOf(side, entry);
        const auto [x, nextX] = cellsAround(slot.point.x);
        const auto [y, nextY] = cellsAround(slot.point.y);
        for (const uint64_t key : {cellKey(slot.key, x, y), cellKey(slot.key, nextX, y), cellKey(slot.key, x, nextY),
                                   cellKey(slot.key, nextX, nextY)}) {
            // When all of a run is taken, freeFrom() has stepped to its end or beyond, and the run
            // is left out.
            if (const Run run = runOf(key); run.at < run.end)
                runs[count++] = run;
        }
        // Merges the runs, each already sorted by (y, handle), by looking at the smallest head
        // every time. The first item that passes is thus the first of all four cells.
        while (count > 0) {
            const auto isBefore = [&](const Run& a, const Run& b) {
                const Item &first = m_items[a.at], &second = m_items[b.at];
                return std::tie(first.anchor.y, first.entry) < std::tie(second.anchor.y, second.entry);
            };
            Run& first = *std::min_element(runs, runs + count, isBefore);
            const Item& item = m_items[first.at];
            if (test(m_entries[item.entry], item.anchor - slot.anchor))
                return first.at;
            first.at = freeFrom(first.at + 1);
            if (first.at >= first.end)
                first = runs[--count];
        }
        return kNobody;
    }

    bool isFree(uint32_t item) const { return m_next[item] == item; }
    // Expects a free item. Pointing it to its successor, free or not, is enough, since freeFrom()
    // follows the chain.
    uint32_t take(uint32_t item) {
        m_next[item] = item + 1;
        return m_items[item].entry;
    }

private:
    struct Item {
        uint64_t key;
        OdGePoint2d anchor;
        uint32_t entry;
    };
    struct Run {
        uint32_t at, end;
    };

    int64_t cellOf(double coordinate) const { return cellsAround(coordinate).first; }

    /// The cell that holds it, and the next one on the side where it lies.
    std::pair<int64_t, int64_t> cellsAround(double coordinate) const {
        constexpr double kFarthest = 1e15;
        const double place = std::clamp(coordinate / m_cellSize, -kFarthest, kFarthest), cell = std::floor(place);
        // Place 3.2 gives cells 3 and 2, 3.7 gives 3 and 4, and -0.3 gives -1 and 0. With a reach
        // of 0.1 a cell is 0.2001 wide, so a point in its lower half has nothing within reach
        // beyond the upper edge.
        return {int64_t(cell), int64_t(cell) + (place - cell < 0.5 ? -1 : 1)};
    }

    static uint64_t cellKey(uint64_t key, int64_t column, int64_t row) {
        Digest digest;
        digest.add(key);
        digest.add(uint64_t(column));
        digest.add(uint64_t(row));
        return digest.word();
    }

    Run runOf(uint64_t key) const {
        struct ByKey {
            bool operator()(const Item& item, uint64_t wanted) const { return item.key < wanted; }
            bool operator()(uint64_t wanted, const Item& item) const { return wanted < item.key; }
        };
        // The items are sorted by the whole key, so its first bits lead to a short stretch for the
        // binary search.
        const auto bucket = m_items.begin() + m_starts[key >> m_shift];
        const auto bucketEnd = m_items.begin() + m_starts[(key >> m_shift) + 1];
        const auto [begin, end] = std::equal_range(bucket, bucketEnd, key, ByKey());
        return begin == end ? Run{0, 0}
                            : Run{freeFrom(uint32_t(begin - m_items.begin())), uint32_t(end - m_items.begin())};
    }

    /// Steps over what is taken, and shortens the way for the next one. Nothing is taken while many threads search.
    uint32_t freeFrom(uint32_t item) const {
        // With items 4, 5 and 6 taken, a walk from 4 ends at 7, and then 4, 5 and 6 all point to
        // 7. While nothing is taken neither loop writes, which is what lets many threads call this
        // const method.
        uint32_t free = item;
        while (m_next[free] != free)
            free = m_next[free];
        while (m_next[item] != item)
            item = std::exchange(m_next[item], free);
        return free;
    }

    const Entries& m_entries;
    const double m_cellSize;
    const SlotOf m_slotOf;
    UntouchedVector<Item> m_items;
    int m_shift = 63;
    std::vector<uint32_t> m_starts; ///< Where the keys with these first bits begin.
    mutable std::vector<uint32_t> m_next;
};

struct Identity {
    Digest digest;
    uint32_t entry;
    // The position breaks ties, so equal digests come by rising handle.
    bool operator<(const Identity& other) const {
        return digest != other.digest ? digest < other.digest : entry < other.entry;
    }
};

UntouchedVector<Identity> identitiesOf(const Entries& entries, const std::vector<uint32_t>& selected) {
    UntouchedVector<Identity> identities(selected.size());
    forPieces(selected.size(), kPairsAtOnce, [&](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            identities[i] = {entries[selected[i]].digest, selected[i]};
    });
    sortInParallel(identities, std::less<Identity>());
    return identities;
}

} // namespace

void Pairing::pairIdentical(std::vector<uint32_t>& first, std::vector<uint32_t>& second) {
    if (first.empty() || second.empty())
        return;
    const size_t oldPairs = pairs.size();
    pairs.reserve(std::min(first.size(), second.size()));
    const auto ours = identitiesOf(m_lists.first, first), theirs = identitiesOf(m_lists.second, second);
    // Walks both sorted lists in step. Of three equal ones here and two there, the first two pair
    // up in order and the third is passed over, to stay in its list.
    for (auto a = ours.begin(), b = theirs.begin(); a != ours.end() && b != theirs.end();) {
        if (a->digest == b->digest)
            pairs.push_back({a++->entry, b++->entry});
        else
            a->digest < b->digest ? ++a : ++b;
    }
    removePaired(first, second, oldPairs);
}

void Pairing::pairEqual(std::vector<uint32_t>& first, std::vector<uint32_t>& second, const AreEqual& areEqual) {
    if (first.empty() || second.empty())
        return;
    const size_t oldPairs = pairs.size();
    Grid grid(m_lists.secondSide, m_lists.second, second, 0.1, [](const Side& side, const Entry& entry) -> Grid::Slot {
        const Place place = side.placeOf(entry);
        return {place.exact, place.spot, place.anchor};
    });
    const auto partnerOf = [&](uint32_t entry) {
        const Entry& ours = m_lists.first[entry];
        return grid.find(m_lists.firstSide, ours,
                         [&](const Entry& theirs, const OdGeVector2d&) { return areEqual(ours, theirs); });
    };
    const auto isReference = [&](uint32_t entry) { return m_lists.first[entry].isReference(); };
    std::vector<uint32_t> partners(first.size(), kNobody);
    // Looks up partners while all are still free, so several entries may find the same one.
    // References are left for the loop below, as `areEqual` is not to be called for them on many
    // threads.
    forPieces(first.size(), kPairsAtOnce, [&](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i) {
            if (!isReference(first[i]))
                partners[i] = partnerOf(first[i]);
        }
        m_lists.firstSide.checkForCancel();
    });
    // Taking is a matter of order, so it is done one by one.
    for (size_t i = 0; i < first.size(); ++i) {
        // Taking only removes candidates: a partner that is still free is still the first, and an
        // entry that found nobody would find nobody now. Besides references, only those whose
        // partner has gone search again.
        if (isReference(first[i]) || (partners[i] != kNobody && !grid.isFree(partners[i])))
            partners[i] = partnerOf(first[i]);
        if (partners[i] != kNobody)
            pairs.push_back({first[i], grid.take(partners[i])});
        if (i % kPairsAtOnce == 0)
            m_lists.firstSide.checkForCancel();
    }
    removePaired(first, second, oldPairs);
}

void Pairing::pairNear(std::vector<uint32_t>& first, std::vector<uint32_t>& second, const AreEqual& mayBeSame) {
    if (first.empty() || second.empty())
        return;
    const size_t oldPairs = pairs.size();
    constexpr double kReach = 1;
    Grid grid(m_lists.secondSide, m_lists.second, second, kReach,
              [](const Side& side, const Entry& entry) -> Grid::Slot {
                  const OdGePoint2d anchor = side.anchorOf(side.subject(entry));
                  return {uint64_t(entry.kind), anchor, anchor};
              });
    // Each partner is taken before the next search, so earlier entries choose first. They get the
    // first by (y, handle), which need not be the nearest.
    for (const uint32_t entry : first) {
        const Entry& ours = m_lists.first[entry];
        const uint32_t partner = grid.find(m_lists.firstSide, ours, [&](const Entry& theirs, const OdGeVector2d& way) {
            // The cells also yield items beyond the reach, so the way is tested here, on each axis
            // by itself: (0.9, 0.9) passes, (1.1, 0) does not.
            return std::abs(way.x) <= kReach && std::abs(way.y) <= kReach && mayBeSame(ours, theirs);
        });
        if (partner != kNobody)
            pairs.push_back({entry, grid.take(partner)});
    }
    removePaired(first, second, oldPairs);
}

// The marks cover all entries of a drawing because the lists hold positions among them. Pairs
// before oldPairs are off the lists already. remove_if() keeps the order, so the handles still
// rise.
void Pairing::removePaired(std::vector<uint32_t>& first, std::vector<uint32_t>& second, size_t oldPairs) const {
    const auto remove = [&](std::vector<uint32_t>& list, size_t size, uint32_t Pair::*side) {
        std::vector<char> isPaired(size);
        for (size_t i = oldPairs; i < pairs.size(); ++i)
            isPaired[pairs[i].*side] = true;
        list.erase(std::remove_if(list.begin(), list.end(), [&](uint32_t entry) { return isPaired[entry]; }),
                   list.end());
    };
    remove(first, m_lists.first.size(), &Pair::first);
    remove(second, m_lists.second.size(), &Pair::second);
}

} // namespace WfDiffTr
