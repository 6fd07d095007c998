#pragma once

#include "kit/db/database.h"

namespace dwg {

/// Up to 2000 files have a table with an entry for each viewport on the paper. It says nothing that the viewports
/// don't, so it is made anew with each file. 2000 itself does without the entries.
class ViewportHeaders {
public:
    ViewportHeaders() = default;
    /// Takes handles from `handseed`.
    ViewportHeaders(const OdDbDatabase& database, OdDb::DwgVersion version, OdDbHandle& handseed);

    /// 0 where the version has no such table.
    OdDbHandle table() const { return m_table; }
    const std::vector<OdDbHandle>& viewports() const { return m_viewports; }
    OdDbHandle entry(size_t index) const { return index < m_viewports.size() ? m_firstEntry + index : 0; }
    /// 0 for a viewport without an entry.
    OdDbHandle entryOf(OdDbHandle viewport) const;

private:
    OdDbHandle m_table = 0, m_firstEntry = 0;
    std::vector<OdDbHandle> m_viewports;
};

} // namespace dwg
