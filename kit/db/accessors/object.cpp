/*
 * Connects accessors with the records they read and change. Opening an id binds a new accessor to
 * the record that the database keeps, while fromRecord() gives one a record of its own, as clone()
 * does with a detached copy. Changes go through edit(), erase() or setXData(), and the last two
 * work on a database.
 */
#include "kit/db/accessors/object.h"

#include "kit/db/database_p.h"
#include "kit/db/graphics_services.h"
#include "kit/db/xdata.h"

OdDbGraphicsServices& odDbGraphicsServices() {
    static OdDbGraphicsServices services;
    return services;
}

OdDbObjectPtr OdDbObjectId::openObject(bool evenIfErased) const {
    if (!isValid() && !(evenIfErased && isErased()))
        return nullptr;
    OdDbObjectPtr object = makeAccessor(*m_stub->data);
    object->bind(*this);
    return object;
}

void OdDbObject::bind(OdDbObjectId id) {
    m_id = id;
    m_database = id.database();
    m_record = id.stub()->data;
    m_ownRecord.reset();
    m_ownParts.clear();
}

OdDbObjectPtr OdDbObject::fromRecord(RecordPtr record, OdDbDatabase* context) {
    OdDbObjectPtr object = makeAccessor(*record);
    object->m_database = context;
    object->m_record = record.get();
    object->m_ownRecord = std::move(record);
    // Comes last because it reads m_record and database(), which the lines above set.
    object->copyParts();
    return object;
}

void OdDbObject::copyParts() {
    replaceParts(*m_record, [&](RecordPtr record) {
        const OdDbStub stub{0, database(), record.get()};
        // A list never moves its elements, so the address of each stub stays good as an id while
        // more parts are added.
        return OdDbObjectId(&m_ownParts.emplace_back(OwnPart{std::move(record), stub}).stub);
    });
}

OdDbDatabase& OdDbObject::requireDatabase() const {
    if (!m_database)
        throw OdError(eNoDatabase);
    return *m_database;
}

void OdDbObject::setXData(const OdString& application, OdResBufChain items) {
    // Removing what isn't there ends here, before a database is required or the application
    // registered.
    if (items.empty() && !findXData(record(), application))
        return;
    // Joins the registration and the change of the record in one undo step.
    const OdDbUndoBlock step(requireDatabase());
    const OdDbObjectId applicationId = registerApplication(requireDatabase(), application);
    ::setXData(*edit(), applicationId, std::move(items));
}

OdResult OdDbObject::erase() {
    return m_id.database() ? m_id.database()->erase(m_id) : eNoDatabase;
}

OdDbObjectPtr OdDbObject::clone() const {
    return fromRecord(detachedCopy(record()), database());
}

bool OdDbObject::worldDraw(OdGiWorldDraw* context) const {
    // Without a drawing service or a context nothing is drawn, and the result is still true.
    if (const auto draw = odDbGraphicsServices().draw; draw && context)
        draw(record(), m_id, database(), *context);
    return true;
}
