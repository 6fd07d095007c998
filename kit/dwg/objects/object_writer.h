#pragma once

#include "kit/dwg/objects/write_plan.h"

namespace dwg {

/// Appends one object of the plan, which is that of `io`, to `out`.
void writeObject(FieldWriter& io, const WritePlan& plan, OdDbObjectId id, Bytes& out);

/// The table of viewport headers and its entries, which files up to 2000 must have.
ObjectPlaces writeViewportHeaders(FieldWriter& io, Bytes& out);

/// The bytes that a record has in the data store of 2013 and later; empty for most.
const QByteArray& storedDataOf(const ObjectData& record, DwgVersion version);

} // namespace dwg
