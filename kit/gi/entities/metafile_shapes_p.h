#pragma once

#include "kit/base/span.h"
#include "kit/ge/extents.h"

// Polylines and polygons of metafiles, which have neither arcs nor dashes of their own.

/// The pieces of a polyline that lie in the box.
std::vector<OdGePoint2dArray> lineWithin(OdGePoint2dArray line, const OdGeExtents2d& box);
/// The part of a polygon that lies in the box.
OdGePoint2dArray polygonWithin(OdGePoint2dArray polygon, const OdGeExtents2d& box);

/// Cuts a polyline into dashes; `lengths` are those of a dash, a gap, a dash and so on; without any
/// it stays whole.
std::vector<OdGePoint2dArray> dashesOf(const OdGePoint2dArray& line, OdSpan<const double> lengths);

/// Counter-clockwise along the ellipse in the box.
OdGePoint2dArray ellipseIn(const OdGeExtents2d& box, double startAngle, double sweep);
