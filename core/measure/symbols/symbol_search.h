#pragma once

#include "kit/db/object_id.h"
#include "kit/ge/extents.h"

/// From an entity that lies in a space, through the references that nest it, down to the entity itself.
using WfEntityPath = OdDbObjectIdArray;

/// One occurrence of a symbol.
struct WfSymbolHitGroup {
    std::vector<WfEntityPath> paths; ///< What it consists of, each once.
    OdGeExtents2d box;               ///< In the world.
    int viewIndex = -1;              ///< Of the viewport that shows it, in the view's device; -1 in model space.
    bool isFrozen = false;           ///< A part of it lies on a frozen layer.
    bool isRepeated = false;         ///< It was listed before, as another viewport shows it.
    bool isInexact = false;          ///< Nearly the same as the sample, but no copy.
    double height = 0;               ///< Of its first part.
    int pile = 0;                    ///< The same for those of a search that lie exactly on each other and look alike.
};

/// Finds the sample and its occurrences in model space: the sample first, then what is seen, then what is frozen; of
/// each, exact copies come first.
///
/// A sample that is one reference stands for all references of its block. Everything else is found where it was only
/// moved, and loose entities also inside of blocks. The sample's entities lie directly in a space of one drawing.
std::vector<WfSymbolHitGroup> findSymbols(const OdDbObjectIdArray& sample);

/// What differs so much from loose entities that `findSymbols` leaves it out, but is nearly the same, less what is in
/// `known`. Conversions from other formats round each copy otherwise.
std::vector<WfSymbolHitGroup> findInexactSymbols(const OdDbObjectIdArray& sample,
                                                 const std::vector<WfSymbolHitGroup>& known);

/// How far a coordinate may be off, for a sample of this size.
double symbolMatchTolerance(const OdGeExtents2d& sampleBox);

/// The box of what the entities draw; not valid when that is nothing.
OdGeExtents2d entitiesExtents(const OdDbObjectIdArray& entities);
