#pragma once

#include "kit/base/parallel.h"

#include <algorithm>
#include <vector>

namespace WfDiffTr {

/// Leaves new elements as they are. Fresh memory costs more than what is done with it here, unless the threads that
/// fill it are the first to touch it.
template <class T> struct UntouchedAllocator : std::allocator<T> {
    template <class U> struct rebind { using other = UntouchedAllocator<U>; };
    template <class U> void construct(U*) {}
    template <class U, class... Arguments> void construct(U* place, Arguments&&... arguments) {
        ::new (static_cast<void*>(place)) U(std::forward<Arguments>(arguments)...);
    }
};
/// Elements that were never assigned hold anything.
template <class T> using UntouchedVector = std::vector<T, UntouchedAllocator<T>>;

/// Calls `work(begin, end)` for pieces of a range on all processors.
template <class Work> void forPieces(size_t count, size_t pieceSize, Work work) {
    odParallelFor((count + pieceSize - 1) / pieceSize,
                  [&](size_t piece, unsigned) { work(piece * pieceSize, std::min(count, (piece + 1) * pieceSize)); });
}

/// Sorts on all processors.
template <class List, class Less> void sortInParallel(List& list, Less less) {
    constexpr size_t kSmallest = 20000;
    size_t run = std::max(kSmallest, (list.size() + odWorkerCount() - 1) / odWorkerCount());
    if (std::is_sorted(list.begin(), list.end(), less)) // Most files are.
        return;
    const auto at = [&](size_t index) { return list.begin() + ptrdiff_t(std::min(index, list.size())); };
    forPieces(list.size(), run, [&](size_t begin, size_t end) { std::sort(at(begin), at(end), less); });
    for (List merged(run < list.size() ? list.size() : 0); run < list.size(); run *= 2) {
        forPieces(list.size(), 2 * run, [&](size_t begin, size_t end) {
            std::merge(at(begin), at(begin + run), at(begin + run), at(end), merged.begin() + ptrdiff_t(begin), less);
        });
        list.swap(merged);
    }
}

} // namespace WfDiffTr
