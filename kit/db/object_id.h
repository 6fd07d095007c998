#pragma once

#include <cstdint>
#include <functional>
#include <vector>

class OdDbDatabase;
class OdDbObject;
struct ObjectData;
template <class T> class OdSmartPtr;

/// The number of an object within its drawing; 0 is none. Two drawings use the same numbers.
using OdDbHandle = uint64_t;

/// The place of one handle in one database. It lives as long as the database does.
struct OdDbStub {
    OdDbHandle handle = 0;
    OdDbDatabase* database = nullptr;
    ObjectData* data = nullptr; ///< Null when the file refers to this handle but has no such object.
    OdDbStub* nextInBucket = nullptr;
};

/// Names an object of a database: the size of a pointer, usable until the database dies, also after an erase.
class OdDbObjectId {
public:
    constexpr OdDbObjectId() = default;
    constexpr explicit OdDbObjectId(OdDbStub* stub) : m_stub(stub) {}

    bool isNull() const { return !m_stub; }
    /// There is an object and it isn't erased. Ids read from files may be neither null nor valid.
    bool isValid() const;
    bool isErased() const;
    OdDbHandle handle() const { return m_stub ? m_stub->handle : 0; }
    OdDbDatabase* database() const { return m_stub ? m_stub->database : nullptr; }
    /// Also answers for an erased object.
    OdDbObjectId ownerId() const;
    OdDbStub* stub() const { return m_stub; }

    /// The object's record, at no cost and on any thread while nobody edits. Null when the id isn't valid or the object
    /// is of another kind. The address never changes.
    template <class Data = ObjectData> const Data* data() const;

    /// An accessor of the object's own class; null when there is no such object.
    OdSmartPtr<OdDbObject> openObject(bool evenIfErased = false) const;
    /// Null also when the object is no `Class`.
    template <class Class> OdSmartPtr<Class> open() const;

    friend bool operator==(OdDbObjectId a, OdDbObjectId b) { return a.m_stub == b.m_stub; }
    friend bool operator!=(OdDbObjectId a, OdDbObjectId b) { return a.m_stub != b.m_stub; }
    /// By handle, then by database.
    friend bool operator<(OdDbObjectId a, OdDbObjectId b) {
        return a.handle() != b.handle() ? a.handle() < b.handle() : std::less<>()(a.m_stub, b.m_stub);
    }

private:
    OdDbStub* m_stub = nullptr;
};

using OdDbObjectIdArray = std::vector<OdDbObjectId>;

template <> struct std::hash<OdDbObjectId> {
    size_t operator()(OdDbObjectId id) const noexcept { return std::hash<OdDbStub*>()(id.stub()); }
};
