#pragma once

// The points of entities that a cursor can snap to. Take an entity's edges into the world first (edges.h), and ask
// them: a stretched block keeps neither right angles nor the middles of arcs.

#include "kit/ge/curve.h"

#include <optional>

struct EntityData;

namespace OdDb {
/// Of two points in reach, the one with the lower mode wins.
enum OsnapMode {
    kOsModeNone = 0,
    kOsModeEnd = 1,
    kOsModeMid = 2,
    kOsModeCen = 3,
    kOsModeIntersec = 6,
    kOsModeIns = 7,
    kOsModePerp = 8,
    kOsModeNear = 10,
};
} // namespace OdDb

/// None for a closed edge.
OdGePoint3dArray endPointsOf(const OdGeCurve3d& edge);
/// Half way along the length; none for a closed edge.
std::optional<OdGePoint3d> midPointOf(const OdGeCurve3d& edge);
/// Of circular and elliptic arcs.
std::optional<OdGePoint3d> centreOf(const OdGeCurve3d& edge);
/// Where the way from `from` meets the edge at a right angle: for a segment on its endless line, else the place that
/// is next to `near`.
std::optional<OdGePoint3d> perpendicularFoot(const OdGeCurve3d& edge, const OdGePoint3d& from, const OdGePoint3d& near);
/// The crossings of lines and circular arcs; with other curves the crossing that is next to `near`.
OdGePoint3dArray crossingsOf(const OdGeCurve3d& a, const OdGeCurve3d& b, const OdGePoint3d& near, const OdGeTol& tol);

/// Of texts, attributes, references, shapes and images, in the coordinates of their block.
std::optional<OdGePoint3d> insertionPointOf(const EntityData& entity);
