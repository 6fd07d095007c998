#pragma once

#include "kit/base/error.h"
#include "kit/db/record_ops.h"

class OdGeMatrix3d;

/// Moves a record by an affine map. Its parts (vertices, attributes) and a dimension's block are left to the caller.
/// Changes nothing and answers eCannotScaleNonUniformly when the kind can't hold the result, as a circle can't.
OdResult transformRecord(EntityData& entity, const OdGeMatrix3d& matrix);
/// `polyline` is its owner, before that is moved itself.
void transformVertex(struct Vertex2dData& vertex, const struct Polyline2dData& polyline, const OdGeMatrix3d& matrix);

/// The same shape in kinds that any affine map keeps: ellipses for arcs, lines and ellipses for a polyline with bulges.
/// Empty when there are none.
std::vector<RecordPtr> stretchableFormOf(const EntityData& entity);

/// The lines and arcs of a polyline, with its common properties.
std::vector<RecordPtr> piecesOf(const struct PolylineData& polyline);

/// Copies layer, colour, line type, line weight, transparency and visibility.
void copyProperties(const EntityData& from, EntityData& to);
