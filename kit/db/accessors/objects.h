#pragma once

#include "kit/db/accessors/object.h"
#include "kit/db/records/objects.h"

class OdDbDictionary : public OdDbObject {
    OD_DB_CLASS(OdDbDictionary, OdDbObject, "AcDbDictionary", DictionaryData);

    enum Order { kStoredOrder, kSortedByName };
    OdDbObjectId getAt(const OdString& name) const { return data().find(name); }
    /// Empty when the object isn't in it.
    OdString nameAt(OdDbObjectId object) const;
    /// Those of valid objects.
    std::vector<DictionaryData::Entry> entries(Order order = kStoredOrder) const;
    /// `object` is outside any database. It takes the place of the one that had the name, which is erased.
    OdDbObjectId setAt(const OdString& name, OdDbObject* object);
};

class OdDbDictionaryWithDefault : public OdDbDictionary {
    OD_DB_CLASS(OdDbDictionaryWithDefault, OdDbDictionary, "AcDbDictionaryWithDefault", DictionaryWithDefaultData);
};

class OdDbDictionaryVar : public OdDbObject {
    OD_DB_CLASS(OdDbDictionaryVar, OdDbObject, "AcDbDictionaryVar", DictionaryVarData);
};

class OdDbXrecord : public OdDbObject {
    OD_DB_CLASS(OdDbXrecord, OdDbObject, "AcDbXrecord", XrecordData);
};

class OdDbPlaceHolder : public OdDbObject {
    OD_DB_CLASS(OdDbPlaceHolder, OdDbObject, "AcDbPlaceHolder", PlaceholderData);
};

class OdDbGroup : public OdDbObject {
    OD_DB_CLASS(OdDbGroup, OdDbObject, "AcDbGroup", GroupData);
};

class OdDbScale : public OdDbObject {
    OD_DB_CLASS(OdDbScale, OdDbObject, "AcDbScale", ScaleData);
};

class OdDbColor : public OdDbObject {
    OD_DB_CLASS(OdDbColor, OdDbObject, "AcDbColor", ColorData);
};

class OdDbMlineStyle : public OdDbObject {
    OD_DB_CLASS(OdDbMlineStyle, OdDbObject, "AcDbMlineStyle", MlineStyleData);
};

class OdDbMLeaderStyle : public OdDbObject {
    OD_DB_CLASS(OdDbMLeaderStyle, OdDbObject, "AcDbMLeaderStyle", MLeaderStyleData);
};

class OdDbMaterial : public OdDbObject {
    OD_DB_CLASS(OdDbMaterial, OdDbObject, "AcDbMaterial", MaterialData);
};

class OdDbRasterImageDef : public OdDbObject {
    OD_DB_CLASS(OdDbRasterImageDef, OdDbObject, "AcDbRasterImageDef", ImageDefinitionData);
};

class OdDbUnderlayDefinition : public OdDbObject {
    OD_DB_CLASS(OdDbUnderlayDefinition, OdDbObject, "AcDbUnderlayDefinition", UnderlayDefinitionData);
};

class OdDbSortentsTable : public OdDbObject {
    OD_DB_CLASS(OdDbSortentsTable, OdDbObject, "AcDbSortentsTable", SortentsTableData);
};

class OdDbSpatialFilter : public OdDbObject {
    OD_DB_CLASS(OdDbSpatialFilter, OdDbObject, "AcDbSpatialFilter", SpatialFilterData);
};

class OdDbVisualStyle : public OdDbObject {
    OD_DB_CLASS(OdDbVisualStyle, OdDbObject, "AcDbVisualStyle", VisualStyleData);

    /// Its key in the dictionary, else the name that it stores.
    OdString name() const;
    bool isInternalUseOnly() const { return data().internal; }
};

class OdDbProxyObject : public OdDbObject {
    OD_DB_CLASS(OdDbProxyObject, OdDbObject, "AcDbProxyObject", ProxyObjectData);

    OdString originalDxfName() const { return data().originalClass.dxfName; }
    OdString originalClassName() const { return data().originalClass.className; }
};

class OdDbDimAssoc : public OdDbProxyObject {
    OD_RX_CLASS(OdDbDimAssoc, OdDbProxyObject, "AcDbDimAssoc");

    OdDbObjectId dimObjId() const;
};

class OdDbAnnotScaleObjectContextData : public OdDbProxyObject {
    OD_RX_CLASS(OdDbAnnotScaleObjectContextData, OdDbProxyObject, "AcDbAnnotScaleObjectContextData");

    /// Paper units for one drawing unit; nothing when its scale is gone.
    std::optional<double> getScale() const;
};

/// The key under which its owner, a dictionary, holds an object; else empty.
OdString dictionaryKey(OdDbObjectId object);

/// An entry of the dictionary of variables, such as CANNOSCALE.
std::optional<OdString> dictionaryVariable(const OdDbDatabase& database, const OdString& name);
void setDictionaryVariable(OdDbDatabase& database, const OdString& name, const OdString& value);
/// An object with a ScaleData, by its name such as "1:50", and the one that CANNOSCALE names; may be null.
OdDbObjectId findAnnotationScale(const OdDbDatabase& database, const OdString& name);
OdDbObjectId currentAnnotationScale(const OdDbDatabase& database);

inline const SummaryInfoData& oddbGetSummaryInfo(const OdDbDatabase& database) {
    return database.header().summary;
}
