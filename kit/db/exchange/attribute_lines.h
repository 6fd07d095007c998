#pragma once

// Up to 2013 an attribute has no field for several lines. They stand in a record of its extension dictionary.

#include "kit/db/record_ops.h"
#include "kit/db/version.h"

#include <deque>
#include <unordered_map>

class OdDbDatabase;
struct TaggedTextData;

/// For a reader: takes the lines from their record, which goes, as do the attributes that programs without such lines
/// were given for each further one.
void absorbLines(TaggedTextData& attribute, const OdDbDatabase& database);

/// For a writer: the records of the lines, and how the file leads to them. The drawing stays as it is.
class OdDbAttributeLines {
public:
    /// New objects take the handles from `handseed` on.
    OdDbAttributeLines(const OdDbDatabase& database, OdDb::DwgVersion version, OdDbHandle& handseed);

    /// What only the file has, by rising handle. The ids live as long as this.
    const OdDbObjectIdArray& newObjects() const { return m_newObjects; }
    /// What the file has in the place of an object's own record, if that doesn't do.
    const ObjectData& recordOf(OdDbObjectId id) const;

private:
    struct NewObject {
        RecordPtr record;
        OdDbStub stub;
    };

    OdDbObjectId add(RecordPtr record, OdDbObjectId owner);
    template <class Data> Data& changed(OdDbObjectId id);

    OdDbHandle& m_handseed;
    std::deque<NewObject> m_made;
    OdDbObjectIdArray m_newObjects;
    std::unordered_map<OdDbObjectId, RecordPtr> m_changed;
};
