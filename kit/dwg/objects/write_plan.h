#pragma once

#include "kit/db/exchange/record_copies.h"
#include "kit/db/file_format.h"
#include "kit/dwg/io/planned_file.h"
#include "kit/dwg/objects/class_list.h"

namespace dwg {

struct ObjectType;

/// Whether the contents of a proxy's shell can go into the shell of another file.
bool shellFits(const DwgStreamsData& streams, DwgVersion version);

/// What has to be settled before the objects of a drawing can be written side by side: which of them the version can
/// hold, the numbers of their classes, and their chains. Any thread may read it.
class WritePlan : public PlannedFile {
public:
    /// Tells the job's notices of the objects that are left out or simplified.
    WritePlan(const OdDbWriteJob& job, const FileStart& start);

    /// By rising handle.
    const OdDbObjectIdArray& objects() const { return m_objects; }
    const std::vector<FileClass>& classes() const { return m_classes; }
    /// What is written for one of them, before it gets the form of the version.
    const ObjectData& recordOf(OdDbObjectId id) const { return m_copies.recordOf(id); }

    /// In other versions it becomes what it is stored like.
    bool keepsOwnClass(const ObjectData& record) const;
    /// A fixed code, or the number of the record's class.
    uint16_t typeCode(const ObjectData& record) const;

private:
    /// How a record goes into the file. Nothing set means that it can't.
    struct Form {
        uint16_t code = 0;
        const ObjectType* type = nullptr; ///< of a class with a record
        const ClassData* entry = nullptr; ///< of a proxy
    };

    /// Some programs leave the ends of a block behind when they erase it. A file that keeps its version keeps them.
    bool isUseless(const ObjectData& record) const;
    Form formOf(const ObjectData& record) const;
    Form formOfProxy(const ClassData& entry, const CarriedData& contents, bool hasPicture) const;
    OdDbObjectIdArray objectsToLookAt() const;
    void dropWhatCantBeHeld(const OdDbObjectIdArray& candidates);
    void noteSimplified(const ObjectData& record, const Form& form) const;
    FileClass& listClass(const ClassData& entry);
    void countInstance(const Form& form);
    void linkChains(OdDbObjectId id);
    void linkChain(const OdDbObjectIdArray& members);
    void renameSymbols();

    OdDbRecordCopies m_copies;
    OdDbObjectIdArray m_objects;
    std::vector<FileClass> m_classes;
    std::map<const ObjectType*, uint16_t> m_numbersByType;
};

} // namespace dwg
