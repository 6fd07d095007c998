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

    void setDashes(const std::vector<double>& lengths);
};

class OdDbTextStyleTableRecord : public OdDbSymbolTableRecord {
    OD_DB_CLASS(OdDbTextStyleTableRecord, OdDbSymbolTableRecord, "AcDbTextStyleTableRecord", TextStyleData);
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
