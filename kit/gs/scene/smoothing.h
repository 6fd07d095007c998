#pragma once

#include "kit/gs/scene/batch.h"

namespace gs {

/// Gives the corners of triangles and quadrangles the mean normal of all faces that meet there without an edge, so
/// that the facets of a curved surface don't show. Does nothing for a batch without faces.
void smoothFaces(Batch& batch);

/// Twice the area of a ring as a vector, which points to where it runs counter-clockwise.
OdGeVector3d areaVector(OdSpan<const OdGePoint3d> ring);

} // namespace gs
