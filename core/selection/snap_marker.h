#pragma once

// The signs of the object snap. They keep their size on the screen, and their colour in a grey drawing.

#include "kit/db/geometry/snap_points.h"

class OdGiViewportDraw;

void drawSnapMarker(OdGiViewportDraw& context, OdDb::OsnapMode mode, const OdGePoint3d& point);
void drawCentreCross(OdGiViewportDraw& context, const OdGePoint3d& point);

/// The length in eye coordinates of a pixel of an ordinary screen, at a point of the world.
double screenPixelAt(const OdGiViewportDraw& context, const OdGePoint3d& point);
