#pragma once

#include "kit/db/exchange/record_copies.h"

class OdDbDatabase;
class OdGeMatrix3d;

/// The body of a solid, text or binary, moved by the record that places it; one is added where there is none. Empty for
/// a body that isn't understood so far.
QByteArray odMovedBody(const QByteArray& body, bool binary, const OdGeMatrix3d& matrix);

/// For a writer: copies of the solids that were moved since they were read, with their bodies and wires at the new
/// place. One that can't be moved gets no copy, and so keeps its ModelerData::placement. Answers the others.
OdDbObjectIdArray odMoveBodies(const OdDbDatabase& database, OdDbRecordCopies& copies);
