#include "kit/db/exchange/loader.h"

#include "kit/base/parallel.h"
#include "kit/db/database_p.h"
#include "kit/db/records/objects.h"

namespace {

/// A damaged file may name the last of all handles; counting on from there would leave no room for new objects.
constexpr OdDbHandle kHighestSeed = OdDbHandle(1) << 63;

} // namespace

OdDbObjectId OdDbLoader::Worker::idOf(OdDbHandle handle) {
    return OdDbObjectId(handle ? m_database->privateData().stubs.findOrAdd(handle, m_database, m_arena) : nullptr);
}

bool OdDbLoader::Worker::attach(OdDbObjectId id, ObjectData* record) {
    const bool isAttached = tryAttach(id, record);
    if (!isAttached)
        destroyRecord(*record);
    return isAttached;
}

bool OdDbLoader::Worker::tryAttach(OdDbObjectId id, ObjectData* record) {
    ObjectData* none = nullptr;
    if (id.isNull() ||
        !__atomic_compare_exchange_n(&id.stub()->data, &none, record, false, __ATOMIC_ACQ_REL, __ATOMIC_ACQUIRE))
        return false;
    if (id.handle() < kHighestSeed)
        m_highest = std::max(m_highest, id.handle());
    if (record->is<DictionaryData>())
        m_dictionaries.push_back(id);
    return true;
}

OdDbLoader::OdDbLoader(OdDbDatabase& database, bool recovering, OdDbHostAppProgressMeter* meter)
    : m_database(database), m_recovering(recovering), m_meter(meter), m_workers(odWorkerCount()) {
    for (Worker& worker : m_workers)
        worker.m_database = &database;
}

OdDbLoader::~OdDbLoader() {
    settleHandles();
    for (Worker& worker : m_workers)
        m_database.privateData().arena.adopt(std::move(worker.m_arena));
    m_database.privateData().dropIndexes();
}

void OdDbLoader::expectObjects(size_t count) {
    m_database.privateData().stubs.reserve(count);
}

void OdDbLoader::settleHandles() {
    for (const Worker& worker : m_workers)
        setHandseed(worker.m_highest + 1);
}

OdDbObjectIdArray OdDbLoader::dictionaries() const {
    OdDbObjectIdArray all;
    for (const Worker& worker : m_workers)
        all.insert(all.end(), worker.m_dictionaries.begin(), worker.m_dictionaries.end());
    return all;
}

OdDbObjectId OdDbLoader::newId() {
    settleHandles();
    return m_database.privateData().newId();
}

void OdDbLoader::discard(OdDbObjectId id) {
    if (ObjectData* record = id.isNull() ? nullptr : std::exchange(id.stub()->data, nullptr))
        destroyRecord(*record);
}

void OdDbLoader::setHandseed(OdDbHandle seed) {
    OdDbHandle& handseed = m_database.privateData().handseed;
    if (seed <= kHighestSeed)
        handseed = std::max(handseed, seed);
}

HeaderData& OdDbLoader::header() {
    return m_database.privateData().header;
}

OdDbFileInfo& OdDbLoader::fileInfo() {
    return m_database.privateData().file;
}

void OdDbLoader::damage(const OdString& what, size_t count) {
    if (!m_recovering)
        throw OdError(eDamagedFile, odResultText(eDamagedFile) + ": " + what);
    notices().add(OdDbNotices::Skipped, what, count);
}
