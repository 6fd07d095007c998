#pragma once

#include "kit/base/span.h"
#include "kit/ge/point.h"

// A bulge makes the segment from a vertex to the next an arc: it is the tangent of a quarter of the arc's angle,
// negative for clockwise. A list of bulges may be shorter than that of the vertices; the missing ones are 0.

inline double odBulgeOfSweep(double sweep) {
    return std::tan(sweep / 4);
}
inline double odSweepOfBulge(double bulge) {
    return 4 * std::atan(bulge);
}

/// False for a segment that is too flat or too short to have a centre.
bool odIsArcSegment(const OdGePoint2d& start, const OdGePoint2d& end, double bulge);
double odSegmentLength(const OdGePoint2d& start, const OdGePoint2d& end, double bulge);
/// The point at the fraction `t` of the segment's length. Precise also where the centre is very far away.
OdGePoint2d odSegmentPoint(const OdGePoint2d& start, const OdGePoint2d& end, double bulge, double t);
/// A closed polyline with chords that stay within `deviation` in place of its arcs.
OdGePoint2dArray odFlattened(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges, double deviation);

double odPolylineLength(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges, bool closed);

/// Positive for counter-clockwise. The closing segment always counts.
double odSignedArea(OdSpan<const OdGePoint2d> vertices, OdSpan<const double> bulges = {});
/// By the even-odd rule; a point on the border may count either way.
bool odPolygonContains(OdSpan<const OdGePoint2d> vertices, const OdGePoint2d& point, OdSpan<const double> bulges = {});
/// Whether no part of the simple polygon `inner` lies outside `outer`. The borders may touch.
bool odPolygonContainsPolygon(OdSpan<const OdGePoint2d> outer, OdSpan<const OdGePoint2d> inner,
                              const OdGeTol& tol = {});

/// For each polygon, how many of the others it lies in. They may touch, but not cross.
std::vector<int> odNestingDepths(OdSpan<const OdGePoint2dArray> polygons);

/// The unit normal about which the polygon runs counter-clockwise; zero when it has no area.
OdGeVector3d odPolygonNormal(OdSpan<const OdGePoint3d> vertices);
