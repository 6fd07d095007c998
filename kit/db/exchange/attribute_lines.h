#pragma once

// Up to 2013 an attribute has no field for several lines. They stand in a record of its extension dictionary.

#include "kit/db/exchange/record_copies.h"
#include "kit/db/version.h"

#include <deque>

class OdDbDatabase;
struct TaggedTextData;

/// For a reader: takes the lines from their record, which goes, as do the attributes that programs without such lines
/// were given for each further one.
void absorbLines(TaggedTextData& attribute, const OdDbDatabase& database);

/// For a writer: the records of the lines. Copies lead to them.
class OdDbAttributeLines {
public:
    /// New objects take the handles from `handseed` on.
    OdDbAttributeLines(const OdDbDatabase& database, OdDb::DwgVersion version, OdDbHandle& handseed,
                       OdDbRecordCopies& copies);

    /// What only the file has, by rising handle. The ids live as long as this.
    const OdDbObjectIdArray& newObjects() const { return m_newObjects; }

private:
    struct NewObject {
        RecordPtr record;
        OdDbStub stub;
    };

    OdDbObjectId add(RecordPtr record, OdDbObjectId owner);

    OdDbHandle& m_handseed;
    std::deque<NewObject> m_made;
    OdDbObjectIdArray m_newObjects;
};
