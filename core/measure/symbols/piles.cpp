#include "core/measure/symbols/point_grid_p.h"
#include "core/measure/symbols/searches_p.h"
#include "kit/db/geometry/geometry.h"

namespace {

/// Quickly told for copies in which nothing but the place could differ.
bool isPlainCopy(const BlockReferenceData& a, const BlockReferenceData& b) {
    const auto isPlain = [](const BlockReferenceData& reference) {
        return reference.kind == OdDbKind::BlockReference && reference.attributes.empty() &&
               reference.extra->extensionDictionary.isNull();
    };
    return a.block == b.block && isPlain(a) && isPlain(b) && blockTransformOf(a).isEqualTo(blockTransformOf(b), 1e-9);
}

/// Of occurrences of one sample only references can differ: they may be turned, and have texts of their own. That takes
/// long to tell, so `drawingsLeft` limits how often it is.
bool lookAlike(const WfSymbolHitGroup& a, const WfSymbolHitGroup& b, double tolerance, int& drawingsLeft) {
    const auto isSamePart = [&](const WfEntityPath& one, const WfEntityPath& other) {
        const auto *reference = one.front().data<BlockReferenceData>(),
                   *second = other.front().data<BlockReferenceData>();
        return one.size() > 1 || other.size() > 1 || !reference || !second || isPlainCopy(*reference, *second) ||
               (drawingsLeft > 0 && drawingsLeft-- && drawTheSame(one.front(), other.front(), tolerance));
    };
    // References come first. Behind them one may have a polyline where the other has single lines.
    const auto count = long(std::min(a.paths.size(), b.paths.size()));
    return std::equal(a.paths.begin(), a.paths.begin() + count, b.paths.begin(), isSamePart);
}

} // namespace

void numberPiles(std::vector<WfSymbolHitGroup>& hits, size_t first, double tolerance) {
    // Different things around one centre may be thousands.
    constexpr int kMostNeighbours = 1000;
    int drawingsLeft = 10000;
    const auto isPlaced = [&](size_t number) { return number >= first && hits[number].box.isValidExtents(); };
    PointGrid grid(tolerance, hits.size());
    for (auto number = uint32_t(hits.size()); number-- > 0;)
        if (isPlaced(number))
            grid.add(hits[number].box.center(), 0, number);

    std::vector<bool> isCovered(hits.size());
    for (uint32_t number = 0; number < hits.size(); ++number) {
        WfSymbolHitGroup& hit = hits[number];
        hit.pile = int(number);
        if (!isPlaced(number))
            continue;
        int neighboursLeft = kMostNeighbours;
        uint32_t pile = number;
        grid.first(hit.box.center(), 0, isCovered, [&](uint32_t other) {
            const WfSymbolHitGroup& earlier = hits[other];
            const bool isLast = other >= number || --neighboursLeft < 0;
            if (!isLast && !(isNearBy(hit.box.minPoint(), earlier.box.minPoint(), tolerance) &&
                             isNearBy(hit.box.maxPoint(), earlier.box.maxPoint(), tolerance) &&
                             std::abs(hit.height - earlier.height) < tolerance &&
                             lookAlike(hit, earlier, tolerance, drawingsLeft)))
                return false;
            pile = isLast ? number : other;
            return true;
        });
        hit.pile = int(pile);
        isCovered[number] = pile != number;
    }
}
