#pragma once

#include "core/measure/symbols/symbol_search.h"

/// The sample, and what shows the same in model space; nothing when the sample shows nothing. It may end early, after
/// about `mostAsked` comparisons, with what it has found by then.
std::vector<WfSymbolHitGroup> matchSymbols(const OdDbObjectIdArray& sample, double tolerance,
                                           size_t mostAsked = SIZE_MAX);

/// Tells by what references show which of these it is: the same number for all that show the same, and 0 for others.
std::function<int(OdDbObjectId)> symbolsOfReferences(const OdDbObjectIdArray& sample);
/// One that is no array.
bool isSingleReference(OdDbObjectId entity);

/// The sample less what a window takes though nobody sees it, and other copies lack: lines right under a side of
/// another part, as single columns have them, often under a hatch; and the ends of other lines, if smaller than
/// `speck`.
OdDbObjectIdArray withoutUnseenLines(const OdDbObjectIdArray& sample, double tolerance, double speck);

/// Whether two entities can't be told from each other where they lie, as seen from above.
bool drawTheSame(OdDbObjectId one, OdDbObjectId other, double tolerance);
/// Whether two blocks with these contents show the same, wherever it lies in them and on whichever layers.
bool holdTheSame(const OdDbObjectIdArray& contents, const OdDbObjectIdArray& others);
/// Sets the piles of occurrences of one sample. Those before `first` lie in another space than the rest.
void numberPiles(std::vector<WfSymbolHitGroup>& hits, size_t first, double tolerance);

OdGeExtents2d movedBox(OdGeExtents2d box, const OdGeVector2d& offset);
