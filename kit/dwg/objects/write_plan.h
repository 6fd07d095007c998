#pragma once

#include "kit/db/database.h"
#include "kit/dwg/objects/class_list.h"
#include "kit/dwg/objects/field_io.h"
#include "kit/dwg/objects/viewport_headers.h"

#include <unordered_map>
#include <unordered_set>

namespace dwg {

struct ObjectType;

/// The neighbours of an entity in a file of 2000; 0 is none.
struct ChainLinks {
    OdDbHandle own, previous, next;
};

/// Whether the contents of a proxy's shell can go into the shell of another file.
bool shellFits(const DwgStreamsData& streams, DwgVersion version);

/// What has to be settled before the objects of a drawing can be written side by side: which of them the version can
/// hold, the numbers of their classes, and their chains. Any thread may read it.
class WritePlan {
public:
    /// Tells `notices` of the objects that are left out or simplified.
    WritePlan(const OdDbDatabase& database, const FileStart& start, OdDbNotices& notices);

    const OdDbDatabase& database() const { return m_database; }
    OdDbNotices& notices() const { return m_notices; }
    const FileStart& start() const { return m_start; }
    const Roots& roots() const { return m_roots; }
    /// By rising handle.
    const OdDbObjectIdArray& objects() const { return m_objects; }
    const std::vector<FileClass>& classes() const { return m_classes; }

    bool isWritten(OdDbObjectId id) const { return id.isValid() && (m_dropped.empty() || !m_dropped.count(id)); }
    OdDbObjectIdArray written(const OdDbObjectIdArray& ids) const;

    /// In other versions it becomes what it is stored like.
    bool keepsOwnClass(const ObjectData& record) const;
    /// A fixed code, or the number of the record's class.
    uint16_t typeCode(const ObjectData& record) const;
    uint16_t classNumber(const ClassData& entry) const;
    /// Null when the neighbours are the handles before and behind.
    const ChainLinks* unusualLinks(OdDbHandle handle) const;
    /// Null when the symbol keeps its name.
    const OdString* olderName(OdDbObjectId symbol) const;
    OdString nameOf(OdDbObjectId symbol) const;
    const ViewportHeaders& viewportHeaders() const { return m_viewportHeaders; }
    OdDbHandle handseed() const { return m_handseed; }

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

    const OdDbDatabase& m_database;
    OdDbNotices& m_notices;
    FileStart m_start;
    Roots m_roots;
    OdDbObjectIdArray m_objects;
    std::unordered_set<OdDbObjectId> m_dropped;
    std::vector<FileClass> m_classes;
    std::map<std::pair<QStringView, QStringView>, uint16_t> m_numbersByName; ///< views of the texts of m_classes
    std::map<const ObjectType*, uint16_t> m_numbersByType;
    std::vector<ChainLinks> m_links; ///< by rising handle
    std::unordered_map<OdDbObjectId, OdString> m_olderNames;
    OdDbHandle m_handseed;
    ViewportHeaders m_viewportHeaders;
};

} // namespace dwg
