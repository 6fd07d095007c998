#pragma once

#include <functional>
#include <limits>
#include <vector>

/// A way round an outline that takes in all of its sides. Their ends are numbered: side `n` starts at 2 * n and ends at
/// 2 * n + 1.
struct WfWayRound {
    /// The sides from the first one on, each by the end at which it begins there.
    std::vector<size_t> beginnings() const;
    bool isInGivenOrder() const;

    std::vector<size_t> joints; ///< For each end the one that it is joined to.
    double missing = 0;         ///< All that is missing between joined ends.
};

/// Whether each side follows the one before it in the list, from the first one on and in either direction.
bool areInGivenOrder(const std::vector<size_t>& beginnings);

/// The most that counts as nearly as good as the least that is missing.
double nearlyAsMuchAs(double missing);

inline constexpr size_t kNoEnd = std::numeric_limits<size_t>::max();

/// The ways on which the least is missing, and those that are nearly as good: first those in the given order, then the
/// best ones. `known` has the joints that are certain, and kNoEnd for all other ends; `missing` is asked for the length
/// between two ends. Where there are too many ways to try, only the given order is left, if nothing better was found.
std::vector<WfWayRound> waysRound(const std::vector<size_t>& known,
                                  const std::function<double(size_t, size_t)>& missing);
