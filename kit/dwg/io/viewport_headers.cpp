/*
 * Reserves handles from the handseed for a viewport table and, before 2000, for one entry per
 * viewport on the paper.
 */
#include "kit/dwg/io/viewport_headers.h"

#include "kit/db/records/blocks.h"
#include "kit/db/records/views.h"

using namespace OdDb;

namespace dwg {
namespace {

/// The handle that the table has in nearly all files.
constexpr OdDbHandle kUsualTable = 0xB;

} // namespace

ViewportHeaders::ViewportHeaders(const OdDbDatabase& database, DwgVersion version, OdDbHandle& handseed) {
    if (version > vR2000)
        return;
    // The seed moves on only when the usual handle is already in use.
    m_table = database.getOdDbObjectId(kUsualTable).isValid() ? handseed++ : kUsualTable;
    m_firstEntry = handseed;
    const auto* paper = database.header().paperSpace.data<BlockRecordData>();
    if (!paper || version == vR2000)
        return;
    for (const OdDbObjectId entity : paper->entities)
        if (entity.data<ViewportData>())
            m_viewports.push_back(entity.handle());
    // With a first entry at 0x50 and three viewports, the entries are 0x50 to 0x52 and the seed
    // becomes 0x53.
    handseed += m_viewports.size();
}

OdDbHandle ViewportHeaders::entryOf(OdDbHandle viewport) const {
    // A viewport that isn't found yields the list's size as index, for which entry() returns 0.
    return entry(size_t(std::find(m_viewports.begin(), m_viewports.end(), viewport) - m_viewports.begin()));
}

} // namespace dwg
