#pragma once

#include "kit/db/accessors/entity.h"

/// No blank or bar at either end, a star only in front of more, no control character and none of " , / : ; < > = ? \ `
bool odIsValidSymbolName(const OdString& name);
/// The name of a table's record; empty when the id is none.
OdString symbolName(OdDbObjectId record);
/// `prefix` and a number, such that the table has no record of that name.
OdString unusedName(const OdDbDatabase& database, OdDbTableType table, const OdString& prefix);
OdDbTableType tableOf(const SymbolData& record);

/// 1 anonymous, 2 has attribute definitions that aren't constant, 4 external reference, 8 overlaid, 16 dependent.
int blockFlags(const BlockRecordData& block);
OdCmTransparency layerTransparency(const LayerData& layer);
/// The TrueType face that a style names beside its font file, or nothing.
OdString typefaceOf(const TextStyleData& style);

class OdDbSymbolTableRecord : public OdDbObject {
    OD_DB_CLASS(OdDbSymbolTableRecord, OdDbObject, "AcDbSymbolTableRecord", SymbolData);

    OdString getName() const { return data().name; }
    /// Raises eInvalidName or eDuplicateRecordName, and eNotApplicable for a record that every drawing must have and
    /// for a layer of an external reference.
    void setName(const OdString& name);
};

class OdDbSymbolTable : public OdDbObject {
    OD_DB_CLASS(OdDbSymbolTable, OdDbObject, "AcDbSymbolTable", SymbolTableData);

    /// Without regard to case; null when there is none.
    OdDbObjectId getAt(const OdString& name) const;
    bool has(const OdString& name) const { return !getAt(name).isNull(); }
    /// Raises as OdDbDatabase::addSymbol.
    OdDbObjectId add(OdDbSymbolTableRecord* record);
    OdDbObjectIterator newIterator() const { return OdDbObjectIterator(data().records); }
};

class OdDbBlockTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbBlockTableRecord, OdDbSymbolTableRecord, "AcDbBlockTableRecord", BlockRecordData);

    OdDbObjectId getLayoutId() const { return data().layout; }
    OdDbObjectIterator newIterator(bool fromFirst = true) const {
        return OdDbObjectIterator(data().entities, fromFirst);
    }
    /// `entity` is outside any database, and afterwards the accessor of the new object.
    OdDbObjectId appendOdDbEntity(OdDbEntity* entity);
    bool hasAttributeDefinitions() const;
    bool isFromExternalReference() const { return data().isXref; }
    int flags() const { return blockFlags(data()); }
    int blockInsertUnits() const { return data().units; }
    OdGePoint3d origin() const { return data().basePoint; }
    OdDbObjectIdArray getBlockReferenceIds() const { return requireDatabase().blockReferences(objectId()); }
};

class OdDbLayerTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbLayerTableRecord, OdDbSymbolTableRecord, "AcDbLayerTableRecord", LayerData);

    bool isOff() const { return data().off; }
    bool isFrozen() const { return data().frozen; }
    bool isLocked() const { return data().locked; }
    bool isPlottable() const { return data().plottable; }
    /// These two can be undone, but are no reason to save. Freezing the current layer raises eCannotFreezeCurrentLayer.
    void setIsOff(bool off);
    void setIsFrozen(bool frozen);
    void setIsLocked(bool locked) { edit()->locked = locked; }
    void setIsPlottable(bool plottable) { edit()->plottable = plottable; }
    bool isInUse() const { return database() && database()->isLayerInUse(objectId()); }

    OdCmColor color() const { return data().color; }
    void setColor(const OdCmColor& color) { edit()->color = color; }
    OdDbObjectId linetypeObjectId() const { return data().linetype; }
    void setLinetypeObjectId(OdDbObjectId linetype) { edit()->linetype = linetype; }
    OdLineWeight lineWeight() const { return data().lineWeight; }
    void setLineWeight(OdLineWeight weight) { edit()->lineWeight = weight; }
    OdCmTransparency transparency() const { return layerTransparency(data()); }
    OdString description() const;
    /// These need the layer to be in a database.
    void setTransparency(OdCmTransparency transparency);
    void setDescription(const OdString& description);
    OdString plotStyleName() const;
    /// Refused while the drawing's plot styles go by colour.
    bool setPlotStyleName(const OdString& name);
};

class OdDbLinetypeTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbLinetypeTableRecord, OdDbSymbolTableRecord, "AcDbLinetypeTableRecord", LinetypeData);

    size_t numDashes() const { return data().dashes.size(); }
    /// Raises eInvalidIndex.
    double dashLengthAt(size_t index) const;
    void setDashes(const std::vector<double>& lengths);
};

class OdDbTextStyleTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbTextStyleTableRecord, OdDbSymbolTableRecord, "AcDbTextStyleTableRecord", TextStyleData);

    OdString fileName() const { return data().font; }
    OdString bigFontFileName() const { return data().bigFont; }
    double textSize() const { return data().height; }
    double xScale() const { return data().widthFactor; }
    double obliquingAngle() const { return data().oblique; }
    OdString typeface() const { return typefaceOf(data()); }
};

class OdDbDimStyleTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbDimStyleTableRecord, OdDbSymbolTableRecord, "AcDbDimStyleTableRecord", DimStyleData);
};

class OdDbViewTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbViewTableRecord, OdDbSymbolTableRecord, "AcDbViewTableRecord", ViewData);

    bool isPaperspaceView() const { return data().isPaperSpace; }
    OdString getCategoryName() const;
    OdString getLayerState() const;
    /// These need the view to be in a database.
    void setCategoryName(const OdString& name);
    void setLayerState(const OdString& name);
};

class OdDbViewportTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbViewportTableRecord, OdDbSymbolTableRecord, "AcDbViewportTableRecord", ViewportRecordData);

    const CoordinateSystemData& getUcs() const { return data().ucs; }
    /// A quiet change.
    void setUcs(const OdGePoint3d& origin, const OdGeVector3d& xAxis, const OdGeVector3d& yAxis);
};

class OdDbUCSTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbUCSTableRecord, OdDbSymbolTableRecord, "AcDbUCSTableRecord", UcsData);
};

class OdDbRegAppTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbRegAppTableRecord, OdDbSymbolTableRecord, "AcDbRegAppTableRecord", RegAppData);
};
