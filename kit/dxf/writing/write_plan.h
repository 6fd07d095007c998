#pragma once

#include "kit/db/exchange/record_copies.h"
#include "kit/db/file_format.h"
#include "kit/dxf/groups/encoding.h"

#include <unordered_map>
#include <unordered_set>

namespace dxf {

/// What has to be settled before the records of a drawing can be written side by side: which of them the version can
/// hold and in what form, their names, and their classes. Any thread may read it.
class WritePlan {
public:
    /// What is written in the place of a record. The first has its handle, the others count on from `secondHandle`.
    struct StandIn {
        std::vector<RecordPtr> records;
        OdDbHandle secondHandle = 0; ///< 0 when it is the same thing in another form.
    };
    struct UsedClass {
        ClassData data;
        size_t instances = 0;
    };

    /// Tells the job's notices of what is left out or simplified.
    explicit WritePlan(const OdDbWriteJob& job);

    const OdDbDatabase& database;
    OdDbNotices& notices;
    const OdDb::DwgVersion version;
    const Form form;
    const int decimals;
    const TextCoding coding;

    bool isWritten(OdDbObjectId id) const { return id.isValid() && (m_dropped.empty() || !m_dropped.count(id)); }
    /// With those that only the file has.
    OdDbObjectIdArray symbols(OdDbTableType table) const;
    const BlockRecordData& blockOf(OdDbObjectId id) const { return *m_copies.recordOf(id).as<BlockRecordData>(); }
    /// Null when the record is written as it is.
    const StandIn* standIn(OdDbObjectId id) const;
    /// What is written in its place, or its first part.
    const ObjectData& recordOf(OdDbObjectId id) const {
        const StandIn* other = standIn(id);
        return other ? *other->records.front() : *id.data();
    }
    /// Encoded; null for what is no symbol in the file.
    const QByteArray* nameOf(const ObjectData* symbol) const;
    int viewportNumber(const ObjectData& viewport) const;
    /// Up to R12, one with longer or shorter dashes stands for the entity's own scale.
    OdDbObjectId linetypeOf(const EntityData& entity) const;
    int classNumber(const ClassData& entry) const;
    OdDbHandle handseed() const { return m_handseed; }
    const std::vector<UsedClass>& classes() const { return m_classes; }
    /// For the section OBJECTS, the root first.
    const OdDbObjectIdArray& objects() const { return m_objects; }
    /// Those with something for the section ACDSDATA.
    const OdDbObjectIdArray& stored() const { return m_stored; }

private:
    void keepHiddenValues();
    void keepDrawOrder();
    void scaleLinetypes();
    OdDbObjectIdArray unusualObjects() const;
    void dropPaperSpaces();
    void chooseForm(OdDbObjectId id);
    void nameShape(OdDbObjectId id);
    template <class Proxy> void putIntoShell(OdDbObjectId id, Proxy proxy);
    void chooseSimpleForm(OdDbObjectId id);
    void keepPicture(OdDbObjectId id, const OdString& what);
    bool simplify(OdDbObjectId id);
    void drop(OdDbObjectId id, const OdString& what);
    void dropOwnedObjects(const OdDbObjectIdArray& candidates);
    void replace(OdDbObjectId id, RecordPtr record);
    void list(OdDbObjectId id);
    void nameSymbols(OdDbTableType table);
    void numberViewports(const OdDbObjectIdArray& candidates);

    OdDbHandle m_handseed;
    OdDbRecordCopies m_copies;
    std::unordered_set<OdDbObjectId> m_dropped;
    std::unordered_map<OdDbObjectId, StandIn> m_standIns;
    std::unordered_map<const ObjectData*, QByteArray> m_names;
    std::unordered_map<const ObjectData*, int> m_viewportNumbers;
    std::map<std::pair<OdDbObjectId, double>, OdDbObjectId> m_scaledLinetypes;
    std::vector<UsedClass> m_classes;
    std::map<std::pair<OdString, OdString>, size_t> m_classIndexes; ///< By both names: either may come twice.
    OdDbObjectIdArray m_objects, m_stored;
};

} // namespace dxf
