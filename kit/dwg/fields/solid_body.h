#pragma once

#include "kit/db/record_ops.h"
#include "kit/db/records/shapes.h"

namespace dwg {

class FieldReader;
class FieldWriter;

/// The body of a solid among the fields of an object: text in scrambled blocks, or binary data up to its end mark.
void body(FieldReader& io, ModelerData& d);
void body(FieldWriter& io, const ModelerData& d);

/// Whether a file of this version can hold the body in the form that it has.
bool holdsBody(OdDb::DwgVersion version, const ModelerData& d);
/// For a body that it can't hold: a copy of the solid with the edges among its wires, so that it still shows. Else
/// null.
RecordPtr withEdgesAsWires(OdDb::DwgVersion version, const ModelerData& d, const OdDbDatabase& database);
/// Surfaces also tell how they were made, with the place of that: it goes with their body.
void moveConstruction(SurfaceData& surface, const OdGeMatrix3d& matrix);
void noteBodyLosses(FieldWriter& io, const ModelerData& d);

} // namespace dwg
