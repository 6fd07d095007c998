#pragma once

#include "core/tables/recognition/frame.h"

/// The corners of the smallest convex polygon around some points, counter-clockwise.
std::vector<OdGePoint2d> hullPolygon(std::vector<OdGePoint2d> points);

/// Where regions overlap, the texts go by outlines: plain rectangles come first, then whoever holds a text alone.
void resolveOverlappingRegions(WfTableFrame& frame, std::vector<WfTableRegion>& regions, const QString& debugFolder);
