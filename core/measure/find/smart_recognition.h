#pragma once

#include "core/measure/find/legend_dialogs.h"

/// Finds the occurrences of all samples in what the view shows, and keeps those that lie wholly in the selection. What
/// is a part of another occurrence, or was found for an earlier sample already, is left out. Samples of pipes find
/// nothing.
std::vector<WfSymbolHitGroup> recognizeSymbolKinds(const std::vector<WfSymbolKind>& kinds,
                                                   const WfPickRecords& selection);
