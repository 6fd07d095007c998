#pragma once

#include "core/compare/engine/side_p.h"

#include <functional>

namespace WfDiffTr {

/// Positions in two lists of entries.
struct Pair {
    uint32_t first, second;
};

/// Stands for a position that isn't there.
constexpr uint32_t kNobody = UINT32_MAX;

/// Whether two entries are equal within the tolerances. It is called on many threads for all kinds but references.
using AreEqual = std::function<bool(const Entry&, const Entry&)>;

/// Finds partners for entities that share no handle. Each list is a selection of positions, by rising handle; what
/// finds a partner is taken off both.
class Pairing {
public:
    /// The entries, and the drawings that they are of.
    struct Lists {
        const Side& firstSide;
        const Entries& first;
        const Side& secondSide;
        const Entries& second;
    };
    explicit Pairing(const Lists& lists) : m_lists(lists) {}

    /// Those that are equal to the last bit, by handle where there are several.
    void pairIdentical(std::vector<uint32_t>& first, std::vector<uint32_t>& second);
    /// Each with the first by (y, handle) that `areEqual`.
    void pairEqual(std::vector<uint32_t>& first, std::vector<uint32_t>& second, const AreEqual& areEqual);
    /// Each with the first by (y, handle) of its class that lies within 1.0 and that `mayBeSame`.
    void pairNear(std::vector<uint32_t>& first, std::vector<uint32_t>& second, const AreEqual& mayBeSame);

    std::vector<Pair> pairs;

private:
    void removePaired(std::vector<uint32_t>& first, std::vector<uint32_t>& second, size_t oldPairs) const;

    const Lists m_lists;
};

} // namespace WfDiffTr
