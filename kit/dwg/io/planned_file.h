#pragma once

#include "kit/dwg/io/field_io.h"
#include "kit/dwg/io/viewport_headers.h"

#include <unordered_map>
#include <unordered_set>

namespace dwg {

/// The neighbours of an entity in a file of 2000; 0 is none.
struct ChainLinks {
    OdDbHandle own, previous, next;
};

/// What fields have to know of the file that they go into: which objects it holds, and how it names and chains them.
/// WritePlan settles it before the first object is written, and from then on any thread may read it.
class PlannedFile {
public:
    const OdDbDatabase& database() const { return m_database; }
    OdDbNotices& notices() const { return m_notices; }
    const FileStart& start() const { return m_start; }
    const Roots& roots() const { return m_roots; }

    bool isWritten(OdDbObjectId id) const { return id.isValid() && (m_dropped.empty() || !m_dropped.count(id)); }
    OdDbObjectIdArray written(const OdDbObjectIdArray& ids) const;

    uint16_t classNumber(const ClassData& entry) const;
    /// Null when the neighbours are the handles before and behind.
    const ChainLinks* unusualLinks(OdDbHandle handle) const;
    /// Null when the symbol keeps its name.
    const OdString* olderName(OdDbObjectId symbol) const;
    OdString nameOf(OdDbObjectId symbol) const;
    const ViewportHeaders& viewportHeaders() const { return m_viewportHeaders; }
    OdDbHandle handseed() const { return m_handseed; }

protected:
    PlannedFile(const OdDbDatabase& database, const FileStart& start, OdDbNotices& notices);

    const OdDbDatabase& m_database;
    OdDbNotices& m_notices;
    FileStart m_start;
    Roots m_roots;
    std::unordered_set<OdDbObjectId> m_dropped;
    std::map<std::pair<QStringView, QStringView>, uint16_t> m_numbersByName; ///< views of texts that the plan keeps
    std::vector<ChainLinks> m_links;                                         ///< by rising handle
    std::unordered_map<OdDbObjectId, OdString> m_olderNames;
    OdDbHandle m_handseed;
    ViewportHeaders m_viewportHeaders;
};

/// The elements of `ids` that pass `test`, in their order. Many are tested side by side.
OdDbObjectIdArray filtered(const OdDbObjectIdArray& ids, const std::function<bool(OdDbObjectId)>& test);

} // namespace dwg
