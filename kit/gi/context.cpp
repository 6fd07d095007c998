/*
 * Creates a drawing context and hands it its database through the same setter that can exchange it
 * later; null is the default.
 */
#include "kit/gi/context.h"

#include "kit/db/database.h"

OdGiContextForDbDatabasePtr OdGiContextForDbDatabase::createObject(OdDbDatabase* database) {
    OdGiContextForDbDatabasePtr context = odCreate<OdGiContextForDbDatabase>();
    context->setDatabase(database);
    return context;
}

OdDbDatabase* OdGiContextForDbDatabase::database() const {
    return m_database;
}

void OdGiContextForDbDatabase::setDatabase(OdDbDatabase* database) {
    m_database = database;
}
