#pragma once

#include "core/selection/selection_set.h"

class IqView;

/// The marks, with their items, that a click (the nearest only), a window, a fence or a polygon takes; the points are
/// those of the active Gs view. Entities of the drawing are taken only with `subentities`, each by its path. Too few
/// points select nothing; a box raises eInvalidInput unless it has two.
WfSelectionSetPtr visualSelect(const IqView& view, const OdGePoint3dArray& points, OdDbVisualSelection::Mode mode,
                               bool subentities = false);
/// The marks that a frame around all that is seen takes, however far it reaches beyond the screen.
WfSelectionSetPtr selectShownMarks(const IqView& view);
/// Without counts of several places: who points at one of them may mean that alone.
WfQuantityItemList itemsInSight(const IqView& view);
/// Whether a point lies in that area, and just beside something selected that is in it, too.
bool isBesideSelected(const IqView& view, const OdGePoint3d& point, const WfQuantityDetailSubItem& area);
