#pragma once

#include "kit/db/database.h"
#include "kit/db/drawable.h"

#include <list>

/// Gives an accessor class its descriptor, `data()` to read its record, `edit()` to change it, and `createObject()`.
#define OD_DB_CLASS(Class, Parent, Name, Record) \
public: \
    using Data = Record; \
    const Record& data() const { \
        return static_cast<const Record&>(record()); \
    } \
    OdDbEdit<Record> edit() { \
        return editAs<Record>(); \
    } \
    static OdSmartPtr<Class> createObject() { \
        return fromRecord(makeRecord(Record::kFirstKind)); \
    } \
    OD_RX_CLASS(Class, Parent, Name)

/// Declares a class that has only its name and its place among the others. What its objects hold is in their records.
#define OD_DB_NAMED_CLASS(Class, Parent, Name) \
    class Class : public Parent { \
        OD_RX_CLASS(Class, Parent, Name); \
    }

/// A thin accessor of a record. Each opening makes a new one: compare ids, not pointers. There are no open modes; every
/// change goes through edit(), which logs and announces it. An object that is in no database owns its record.
class OdDbObject : public OdGiDrawable {
    OD_DB_CLASS(OdDbObject, OdGiDrawable, "AcDbObject", ObjectData);

    /// An object outside any database. `context` is the one whose layers and styles its ids name. Vertices and
    /// attributes that the record lists are copied.
    static OdSmartPtr<OdDbObject> fromRecord(RecordPtr record, OdDbDatabase* context = nullptr);

    OdDbObjectId objectId() const { return m_id; }
    OdDbObjectId id() const override { return m_id; }
    OdDbHandle handle() const { return m_id.handle(); }
    /// For a clone or a piece: the database of its original.
    OdDbDatabase* database() const { return m_database.get(); }
    OdDbObjectId ownerId() const { return m_record->owner; }
    /// Registers the application when needed; no items remove it. Raises eNoDatabase.
    void setXData(const OdString& application, OdResBufChain items);

    OdResult erase();
    /// A copy without id, owner, reactors and extension dictionary. It owns copies of the vertices and attributes,
    /// whose ids have handle 0 and die with it.
    OdSmartPtr<OdDbObject> clone() const;

    bool worldDraw(OdGiWorldDraw* context) const override;

protected:
    const ObjectData& record() const { return *m_record; }
    template <class Record> OdDbEdit<Record> editAs() {
        return m_id.isNull() ? OdDbEdit<Record>(static_cast<Record&>(*m_record)) : OdDbEdit<Record>(m_id);
    }
    /// Raises eNoDatabase.
    OdDbDatabase& requireDatabase() const;

private:
    friend class OdDbObjectId;
    struct OwnPart {
        RecordPtr record;
        OdDbStub stub;
    };
    void bind(OdDbObjectId id);
    void copyParts();

    OdDbObjectId m_id;
    OdDbDatabasePtr m_database;
    RecordPtr m_ownRecord;
    ObjectData* m_record = nullptr;
    std::list<OwnPart> m_ownParts;
};
using OdDbObjectPtr = OdSmartPtr<OdDbObject>;

template <class Class> OdSmartPtr<Class> OdDbObjectId::open() const {
    return odCast<Class>(openObject().get());
}

/// The class of a record's accessor, without making one.
OdRxClass* odDbClassOf(const ObjectData& record);
/// Makes the classes of the database known by name, or unknown again. Called by odInitialize().
void odDbRegisterClasses();
void odDbUnregisterClasses();
