#pragma once

#include "kit/db/exchange/record_copies.h"

class OdDbDatabase;
class OdDbNotices;
class OdGeMatrix3d;

/// The body of a solid, text or binary, moved by the record that places it; one is added where there is none. Empty for
/// a body that isn't understood so far.
QByteArray odMovedBody(const QByteArray& body, bool binary, const OdGeMatrix3d& matrix);

/// For a writer: copies of the solids that were moved since they were read, with their bodies and wires at the new
/// place. One that can't be moved gets no copy, and so keeps its ModelerData::placement. Answers the others.
OdDbObjectIdArray odMoveBodies(const OdDbDatabase& database, OdDbRecordCopies& copies);

/// For a writer: leaves out how these solids were made, which holds their old place; a program that builds them anew
/// would put them back there. Answers the objects that must stay out of the file.
OdDbObjectIdArray odDropHistories(const OdDbDatabase& database, const OdDbObjectIdArray& moved,
                                  OdDbRecordCopies& copies, OdDbNotices& notices);
