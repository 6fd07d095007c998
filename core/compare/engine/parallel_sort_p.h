/*
 * Sorts a vector on all processors by sorting runs of it separately and then merging neighbouring
 * runs in place until one is left.
 */
#pragma once

#include "kit/base/parallel.h"

#include <algorithm>
#include <vector>

namespace WfDiffTr {

/// Calls `work(begin, end)` for pieces of a range on all processors.
template <class Work> void forPieces(size_t count, size_t pieceSize, Work work) {
    // Rounds up: 1200 elements in pieces of 500 make three calls, the last for 200.
    odParallelFor((count + pieceSize - 1) / pieceSize,
                  [&](size_t piece, unsigned) { work(piece * pieceSize, std::min(count, (piece + 1) * pieceSize)); });
}

/// Sorts on all processors.
template <class T, class Less> void sortInParallel(std::vector<T>& list, Less less) {
    constexpr size_t smallest = 20000;
    size_t run = std::max(smallest, (list.size() + odWorkerCount() - 1) / odWorkerCount());
    if (std::is_sorted(list.begin(), list.end(), less))
        return;
    const auto at = [&](size_t index) { return list.begin() + ptrdiff_t(std::min(index, list.size())); };
    forPieces(list.size(), run, [&](size_t begin, size_t end) { std::sort(at(begin), at(end), less); });
    // With 100000 elements and 4 workers, runs of 25000 merge into 50000 and then into one. A last
    // run without a partner stays as it is, since at() stops at the end of the list.
    for (; run < list.size(); run *= 2) {
        forPieces(list.size(), 2 * run,
                  [&](size_t begin, size_t end) { std::inplace_merge(at(begin), at(begin + run), at(end), less); });
    }
}

} // namespace WfDiffTr
