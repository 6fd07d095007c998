#pragma once

#include "kit/db/object_id.h"

namespace dxf {

class FieldWriter;

/// Writes an object with its vertices or attributes, in the form that the plan has chosen; or nothing.
void writeObject(FieldWriter& io, OdDbObjectId id);

} // namespace dxf
