#pragma once

// An entity as the simple curves that one can point at: what snapping and measuring work on. All of it only reads.

#include "kit/db/object_id.h"
#include "kit/ge/curve.h"

#include <functional>

class OdDbDatabase;
struct EntityData;
struct HatchLoopData;

/// Gets a line segment, a circular or elliptic arc, or a spline, which lives for the call.
using OdDbEdgeVisitor = std::function<void(const OdGeCurve3d&)>;
/// Whether that layer shows. It is asked of each piece of a picture, which may lie on others than the entity.
using OdDbLayerCheck = std::function<bool(OdDbObjectId layer)>;

/// In the entity's order and the coordinates of its block. Texts, references, dimensions and endless lines have none,
/// and the objects of other programs those of the picture that came with them. Hidden edges of a 3D face are left out;
/// those of a mesh are not.
void forEachEdge(const EntityData& entity, const OdDbDatabase* database, const OdDbEdgeVisitor& visit,
                 const OdDbLayerCheck& isShown = {});
/// In the hatch's plane, at z = 0.
void forEachEdge(const HatchLoopData& loop, const OdDbEdgeVisitor& visit);

/// Exact for every affine map: a circular arc becomes an elliptic one where it must.
std::unique_ptr<OdGeCurve3d> transformedCurve(const OdGeCurve3d& edge, const OdGeMatrix3d& matrix);
