#pragma once

#include "core/measure/symbols/symbol_search.h"

// The searches for samples of one kind. Each answers the sample first, or nothing when that can't be found at all.

/// Entities that are no block references, by what they draw.
std::vector<WfSymbolHitGroup> matchEntities(const OdDbObjectIdArray& sample, double tolerance);
/// The same with a wide tolerance and without the sample. Nothing for one or two lines: such are everywhere.
std::vector<WfSymbolHitGroup> matchNearly(const OdDbObjectIdArray& sample, double tolerance);
/// One block reference, by its block.
std::vector<WfSymbolHitGroup> matchBlock(OdDbObjectId sample);
/// Several, by their blocks and the places of their centres to each other.
std::vector<WfSymbolHitGroup> matchBlockGroups(const OdDbObjectIdArray& sample, double tolerance);

/// How far a coordinate of a copy may be off. What is off by more, but within the tolerance, is nearly the same: lamps
/// of two kinds may differ by no more than a hundredth in their radius.
double symbolPrecision(const OdGeExtents2d& sampleBox);

/// The sample less the lines right under a side of another part. A window takes them though nobody sees them, and
/// copies seldom have them.
OdDbObjectIdArray withoutCoveredLines(const OdDbObjectIdArray& sample, double tolerance);

/// Whether two entities can't be told from each other where they lie, as seen from above.
bool drawTheSame(OdDbObjectId one, OdDbObjectId other, double tolerance);
/// Whether two blocks with these contents show the same, wherever it lies in them and on whichever layers.
bool holdTheSame(const OdDbObjectIdArray& contents, const OdDbObjectIdArray& others);
/// Sets the piles of occurrences of one sample. Those before `first` lie in another space than the rest.
void numberPiles(std::vector<WfSymbolHitGroup>& hits, size_t first, double tolerance);

WfSymbolHitGroup sampleGroup(const OdDbObjectIdArray& sample);
/// 0 for what is no reference.
double heightOf(OdDbObjectId reference);
