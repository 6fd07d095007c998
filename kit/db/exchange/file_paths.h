#pragma once

#include "kit/db/exchange/record_copies.h"

class OdDbDatabase;

/// The path by which a record refers to another file: an external drawing, an image or an underlay. Null for others.
OdString* odFilePathOf(ObjectData& record);

/// The records whose relative paths read otherwise in the folder of `newFile`, and how.
std::vector<std::pair<OdDbObjectId, OdString>> odMovedFilePaths(const OdDbDatabase& database, const OdString& newFile);

/// For a writer: copies of these records.
void odMoveFilePaths(const OdDbDatabase& database, const OdString& newFile, OdDbRecordCopies& copies);
