#pragma once

// Entities as points of the plane in which tables are sought.

#include "core/tables/recognition/records.h"
#include "kit/db/geometry/geometry.h"

#include <optional>

using WfPlanePoints = std::vector<OdGePoint2d>;

/// False for a coordinate that can't be calculated with.
inline bool isUsable(const OdGePoint2d& point) {
    return std::abs(point.x) < 1e15 && std::abs(point.y) < 1e15;
}

WfPlanePoints verticesOf(const PolylineData& polyline, const OdGeMatrix3d& toPlane);
/// A closed one ends with its first point.
WfPlanePoints verticesOf(const Polyline3dData& polyline, const OdGeMatrix3d& toPlane);
std::array<OdGePoint2d, 4> cornersOf(const QuadrangleData& quadrangle, const OdGeMatrix3d& toPlane);

/// Of a level or upright band whose ends are square, or mitred by half a right angle.
std::optional<WfTableLine> centreLineOf(const TraceData& trace, const OdGeMatrix3d& toPlane);

/// From each point to the next.
void appendSegments(const WfPlanePoints& points, bool dashed, WfTableLines& lines);
/// What isn't bent of a polyline, also the piece that closes it.
void appendStraightPieces(const PolylineData& polyline, const WfPlanePoints& points, bool dashed, WfTableLines& lines);
/// Those with an end that can't be calculated with.
void dropUnusable(WfTableLines& lines);
