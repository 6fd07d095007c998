#pragma once

#include <cstddef>
#include <vector>

struct HatchData;

/// The loops of a hatch, as indexes, in groups: an outer loop with all that lies in it. Borders may touch. The largest
/// come first.
std::vector<std::vector<size_t>> hatchLoopGroups(const HatchData& hatch);
