#pragma once

#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/objects/class_list.h"
#include "kit/dwg/objects/linker.h"
#include "kit/dwg/objects/object_frame.h"
#include "kit/dwg/objects/object_types.h"

#include <unordered_map>

namespace dwg {

/// The classes of a file by their numbers. Each thread has its own, since those that share texts fight over their
/// counts.
class ClassIndex {
public:
    struct Entry {
        ClassData data;
        const ObjectType* type; ///< null when the class has no record
        size_t unknownObjects = 0;
    };

    explicit ClassIndex(const std::vector<FileClass>& classes) : m_classes(classes) {}
    /// Null when the file doesn't list it.
    Entry* find(unsigned number);
    void reportUnknown(OdDbNotices& notices) const;

private:
    const std::vector<FileClass>& m_classes;
    std::unordered_map<unsigned, std::optional<Entry>> m_entries; ///< filled on demand
};

/// Turns objects into records. One for each thread.
class alignas(64) ObjectReader {
public:
    ObjectReader(const OpenFile& file, const std::vector<FileClass>& classes, const Roots& roots, OdDbLoader& loader,
                 unsigned worker);

    /// Makes the record, or tells the loader why not. Returns what the linker needs to know of it.
    LinkEntry read(const ObjectPlace& place);

    /// The records that list others.
    const OdDbObjectIdArray& owners() const { return m_owners; }
    /// The records for absorbOlderForms().
    const OdDbObjectIdArray& olderForms() const { return m_olderForms; }
    void reportUnknown() const { m_classes.reportUnknown(m_loader.notices()); }
    /// Does what had to wait: first for the other objects, and when called again, for their names.
    void finish();

private:
    ObjectData* decode(const ObjectFrame& frame, OdDbObjectId id);
    ObjectData* decodeKnown(const ObjectFrame& frame, OdDbObjectId id, const ObjectType& type, const ClassData* entry);
    template <class Proxy> ObjectData* decodeProxy(const ObjectFrame& frame, OdDbObjectId id, const ClassData& entry);

    ByteSpan m_section;
    ClassIndex m_classes;
    OdDbLoader& m_loader;
    OdDbLoader::Worker& m_worker;
    FieldReader m_io;
    OdDbObjectIdArray m_owners, m_olderForms;
};

/// A table or a line type, as a record outside the database. Throws Damage.
RecordPtr peekObject(FieldReader& io, const ObjectFrame& frame, const ObjectType& type);

} // namespace dwg
