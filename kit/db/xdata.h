#pragma once

// Extended data and extension dictionaries, on the level of records.

#include "kit/db/records/record.h"

/// The items of one application, or null.
const OdResBufChain* findXData(const ObjectData& record, const OdString& application);
/// Replaces the items of an application, keeping its place; no items remove it.
void setXData(ObjectData& record, OdDbObjectId application, OdResBufChain items);
/// The id of an application's record, which is added when it is missing.
OdDbObjectId registerApplication(OdDbDatabase& database, const OdString& name);

/// The object at the end of a path of keys from a dictionary; null when the path breaks off.
OdDbObjectId findInDictionary(OdDbObjectId dictionary, std::initializer_list<OdString> path);
/// The same from a record's extension dictionary.
OdDbObjectId findExtension(const ObjectData& record, std::initializer_list<OdString> path);
/// What clips a block reference; null for one that isn't clipped, and for other kinds.
OdDbObjectId spatialFilterOf(const ObjectData& record);
/// The dictionary at the end of a path from an object's extension dictionary. What is missing is made.
OdDbObjectId ensureExtension(OdDbObjectId object, std::initializer_list<OdString> path = {});
/// The dictionary of that name in another one, made when it is missing.
OdDbObjectId ensureDictionary(OdDbObjectId parent, const OdString& name);
