#pragma once

// What older files have no field for, they keep in extended data or in xrecords, alike in DWG and DXF.

#include "kit/db/exchange/record_copies.h"

class OdDbDatabase;
class OdDbLoader;
class OdDbNotices;
struct EntityData;

/// Whether absorbOlderForms() has to look at a record. Cheap, and needs no other object.
bool mayHaveOlderForm(const ObjectData& record);

/// For a reader, when all objects are there and the file's version is set: fills the fields of `candidates` and the
/// summary information from their older forms. These are the view of a viewport up to R14, the line spacing, height and
/// whole text of a multiline text, the units of a block, the text of an attribute with several lines, whose further
/// attributes go, and a few system variables.
void absorbOlderForms(OdDbLoader& loader, const OdDbObjectIdArray& candidates);

/// For a writer: a copy of the record that says the same within the fields of `version`, or null when
/// the record can be written as it is. Tells `notices` of what the version has no place for.
RecordPtr olderForm(const ObjectData& record, OdDb::DwgVersion version, OdDbNotices& notices);

/// The index of an entity's colour, which is all that files before 2004 have. A fill keeps its side: a white one must
/// not turn black on paper, nor one whose layer is white. A gradient becomes a fill between its colours.
int olderColorIndex(const EntityData& entity);

/// For a writer: a few system variables, which files up to 2000 keep in a dictionary.
void odWriteStoredVariables(const OdDbDatabase& database, OdDb::DwgVersion version, OdDbRecordCopies& copies);

/// Whether the summary information is empty or stands in the xrecord that files of 2000 have for it.
bool summaryIsInRecord(const OdDbDatabase& database);
