#pragma once

#include "kit/gs/paint/shot.h"

namespace gs {

/// The box of all that a shot shows, whatever its window, after the affine map `axes`. Rays and construction lines
/// count only where there is nothing else, with their base points.
OdGeExtents3d measure(Shot shot, const OdGeMatrix3d& axes);

/// Of what lies in a rectangle of the coordinates that `axes` leads to, the box there. It takes in what is empty of
/// large entities.
OdGeExtents2d measureWithin(Shot shot, const OdGeMatrix3d& axes, const OdGeExtents2d& field);

/// Whether anything that a shot shows reaches into a rectangle of the coordinates that `axes` leads to.
bool reachesInto(Shot shot, const OdGeMatrix3d& axes, const OdGeExtents2d& field);

} // namespace gs
