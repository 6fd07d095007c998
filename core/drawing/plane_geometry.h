#pragma once

#include "kit/ge/point.h"

class OdGeCurve3d;
class QPolygonF;

/// Positive for counter-clockwise; the polygon may be open or closed.
double signedPolygonArea(const QPolygonF& polygon);
double polygonArea(const QPolygonF& polygon);

/// Where two pieces of a polyline, each a line segment or a circular arc, meet. Pieces that overlap along a line or a
/// circle don't.
OdGePoint3dArray curveMeetingPoints(const OdGeCurve3d& a, const OdGeCurve3d& b);
/// Whether two such pieces meet in a point that is none of their ends.
bool curvesCrossInside(const OdGeCurve3d& a, const OdGeCurve3d& b);

// The same for pieces given by start, end and bulge.
bool segmentsCrossInside(const OdGePoint2d& start1, const OdGePoint2d& end1, const OdGePoint2d& start2,
                         const OdGePoint2d& end2);
bool arcCrossesSegmentInside(const OdGePoint2d& segmentStart, const OdGePoint2d& segmentEnd,
                             const OdGePoint2d& arcStart, const OdGePoint2d& arcEnd, double bulge);
bool arcsCrossInside(const OdGePoint2d& start1, const OdGePoint2d& end1, double bulge1, const OdGePoint2d& start2,
                     const OdGePoint2d& end2, double bulge2);
