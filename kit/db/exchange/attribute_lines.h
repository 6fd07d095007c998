#pragma once

// Up to 2013 an attribute has no field for several lines. They stand in a record of its extension dictionary.

#include "kit/db/exchange/record_copies.h"
#include "kit/db/version.h"

class OdDbDatabase;
struct TaggedTextData;

/// For a reader: takes the lines from their record, which goes, as do the attributes that programs without such lines
/// were given for each further one.
void absorbLines(TaggedTextData& attribute, const OdDbDatabase& database);

/// For a writer: puts them there, or into further attributes where the version has no such records.
void odWriteAttributeLines(const OdDbDatabase& database, OdDb::DwgVersion version, OdDbRecordCopies& copies);
