/*
 * Answers, while objects are being written, whether an object goes into the file and which class
 * number, name and neighbours it has there. The constructor settles only the roots, the handseed
 * and the viewport table; the other tables start empty and are left to a derived class. The
 * lookups themselves change nothing, which lets threads share them.
 */
#include "kit/dwg/io/planned_file.h"

#include "kit/base/parallel.h"
#include "kit/db/records/symbols.h"

namespace dwg {

// ViewportHeaders takes its handles by advancing m_handseed, so that member has to be declared,
// and thus initialised, before m_viewportHeaders.
PlannedFile::PlannedFile(const OdDbDatabase& database, const FileStart& start, OdDbNotices& notices)
    : m_database(database), m_notices(notices), m_start(start), m_handseed(database.handseed()),
      m_viewportHeaders(database, start.version, m_handseed) {
    const HeaderData& header = database.header();
    m_roots = {header.modelSpace, header.paperSpace, header.linetypeByLayer, header.linetypeByBlock,
               header.linetypeContinuous};
}

OdDbObjectIdArray PlannedFile::written(const OdDbObjectIdArray& ids) const {
    return filtered(ids, [this](OdDbObjectId id) { return isWritten(id); });
}

// Throws for a class that has no number in the plan.
uint16_t PlannedFile::classNumber(const ClassData& entry) const {
    return m_numbersByName.at({entry.dxfName, entry.className});
}

const ChainLinks* PlannedFile::unusualLinks(OdDbHandle handle) const {
    const auto found = std::lower_bound(m_links.begin(), m_links.end(), handle,
                                        [](const ChainLinks& links, OdDbHandle own) { return links.own < own; });
    return found != m_links.end() && found->own == handle ? &*found : nullptr;
}

const OdString* PlannedFile::olderName(OdDbObjectId symbol) const {
    const auto found = m_olderNames.empty() ? m_olderNames.end() : m_olderNames.find(symbol);
    return found == m_olderNames.end() ? nullptr : &found->second;
}

OdString PlannedFile::nameOf(OdDbObjectId symbol) const {
    const OdString* name = olderName(symbol);
    const auto* record = symbol.data<SymbolData>();
    return name ? *name : record ? record->name : OdString();
}

OdDbObjectIdArray filtered(const OdDbObjectIdArray& ids, const std::function<bool(OdDbObjectId)>& test) {
    constexpr size_t kBatchSize = 4096;
    OdDbObjectIdArray result;
    if (ids.size() <= kBatchSize) {
        std::copy_if(ids.begin(), ids.end(), std::back_inserter(result), test);
        return result;
    }
    // Bytes rather than bool, because vector<bool> packs neighbours into shared words while the
    // batches write at the same time. For the same reason `test` must bear calls from several
    // threads. 10000 ids make three batches, the last from 8192 to 9999.
    std::vector<uint8_t> passed(ids.size());
    odParallelFor(divideUp(ids.size(), kBatchSize), [&](size_t batch, unsigned) {
        for (size_t i = batch * kBatchSize; i < std::min(ids.size(), (batch + 1) * kBatchSize); ++i)
            passed[i] = test(ids[i]);
    });
    result.reserve(size_t(std::count(passed.begin(), passed.end(), 1)));
    for (size_t i = 0; i < ids.size(); ++i)
        if (passed[i])
            result.push_back(ids[i]);
    return result;
}

} // namespace dwg
