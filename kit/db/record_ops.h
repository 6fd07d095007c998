#pragma once

// What can be done with a record of any kind.

#include "kit/db/records/record.h"

#include <bitset>
#include <unordered_set>

class OdArena;

struct RecordDeleter {
    void operator()(ObjectData* record) const;
};
/// A record outside any database.
using RecordPtr = std::unique_ptr<ObjectData, RecordDeleter>;

template <class Data> RecordPtr makeRecord(Data data = {}) {
    return RecordPtr(new Data(std::move(data)));
}
RecordPtr makeRecord(OdDbKind kind);
RecordPtr cloneRecord(const ObjectData& record);
/// A copy without what ties the original to other objects: owner, reactors, extension dictionary, associations.
RecordPtr detachedCopy(const ObjectData& record);

/// The vertices or attributes of an entity, then the end of their sequence; only valid ones.
OdDbObjectIdArray partsOf(const ObjectData& record);
/// Makes the record list copies of its parts, which `add` gives ids to. A missing end of the sequence is made.
void replaceParts(ObjectData& record, const std::function<OdDbObjectId(RecordPtr)>& add);

/// Its owner is one of these, or the owner's owner, and so on.
bool hasOwnerAmong(const ObjectData& record, const std::unordered_set<OdDbObjectId>& owners);

/// Moves a record's contents into an arena, whose owner must call destroyRecord() in the end.
ObjectData* moveRecord(ObjectData&& record, OdArena& arena);
void destroyRecord(ObjectData& record);

/// The kind's name as the enum spells it: "Line", "BlockRecord".
const char* kindName(OdDbKind kind);
/// The name that DXF gives the object: "LINE", "DIMENSION", or that of a proxy's original class.
OdString dxfName(const ObjectData& record);

/// Calls `use` with every id in the record that is not null, the owner's too. It may change the id.
void forEachId(ObjectData& record, const std::function<void(OdDbObjectId&)>& use);

/// One bit for each field of a record.
using FieldSet = std::bitset<320>;
/// Both records are of one kind.
FieldSet differingFields(const ObjectData& a, const ObjectData& b);
void swapFields(ObjectData& a, ObjectData& b, const FieldSet& fields);
