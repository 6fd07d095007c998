#pragma once

#include "kit/db/accessors/object.h"
#include "kit/db/records/objects.h"

class OdDbDictionary : public OdDbObject {
    OD_DB_CLASS(OdDbDictionary, OdDbObject, "AcDbDictionary", DictionaryData);

    /// Those of valid objects, sorted by name.
    std::vector<DictionaryData::Entry> entriesByName() const;
};

class OdDbVisualStyle : public OdDbObject {
    OD_DB_CLASS(OdDbVisualStyle, OdDbObject, "AcDbVisualStyle", VisualStyleData);

    /// Its key in the dictionary, else the name that it stores.
    OdString name() const;
    bool isInternalUseOnly() const { return data().internal; }
};

/// The key under which its owner, a dictionary, holds an object; else empty.
OdString dictionaryKey(OdDbObjectId object);

/// The dictionary of variables, and an entry of it, such as CANNOSCALE.
constexpr const char* kVariablesKey = "AcDbVariableDictionary";
std::optional<OdString> dictionaryVariable(const OdDbDatabase& database, const OdString& name);
void setDictionaryVariable(OdDbDatabase& database, const OdString& name, const OdString& value);
/// An object with a ScaleData, by its name such as "1:50", and the one that CANNOSCALE names; may be null.
OdDbObjectId findAnnotationScale(const OdDbDatabase& database, const OdString& name);
OdDbObjectId currentAnnotationScale(const OdDbDatabase& database);
