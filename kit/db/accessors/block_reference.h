#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/db/geometry/geometry.h"

class OdDbBlockBegin : public OdDbEntity {
    OD_DB_CLASS(OdDbBlockBegin, OdDbEntity, "AcDbBlockBegin", BlockBeginData);
};

class OdDbBlockEnd : public OdDbEntity {
    OD_DB_CLASS(OdDbBlockEnd, OdDbEntity, "AcDbBlockEnd", BlockEndData);
};

class OdDbBlockReference : public OdDbEntity {
    OD_DB_CLASS(OdDbBlockReference, OdDbEntity, "AcDbBlockReference", BlockReferenceData);

    OdDbObjectId blockTableRecord() const { return data().block; }
    OdGePoint3d position() const { return planePointToWorld(data().position, data().normal); }
    OdGeScale3d scaleFactors() const { return data().scale; }
    double rotation() const { return data().rotation; }
    OdGeVector3d normal() const { return data().normal; }
    OdGeMatrix3d blockTransform() const { return blockTransformOf(data()); }
    OdDbObjectIterator attributeIterator() const { return OdDbObjectIterator(data().attributes); }
    /// An object with a SpatialFilterData; null when it isn't clipped.
    OdDbObjectId spatialFilter() const;
};

class OdDbMInsertBlock : public OdDbBlockReference {
    OD_DB_CLASS(OdDbMInsertBlock, OdDbBlockReference, "AcDbMInsertBlock", MInsertBlockData);
};

class OdDbTable : public OdDbBlockReference {
    OD_DB_CLASS(OdDbTable, OdDbBlockReference, "AcDbTable", TableData);
};

/// Tells the dynamic block behind a reference, which shows an anonymous copy of it once its properties were changed.
class OdDbDynBlockReference {
public:
    explicit OdDbDynBlockReference(OdDbObjectId reference) : m_reference(reference) {}
    bool isDynamicBlock() const { return !dynamicBlockTableRecord().isNull(); }
    /// The named definition; null for an ordinary block.
    OdDbObjectId dynamicBlockTableRecord() const;

private:
    OdDbObjectId m_reference;
};

class OdDbDynBlockTableRecord {
public:
    explicit OdDbDynBlockTableRecord(OdDbObjectId block) : m_block(block) {}
    bool isDynamicBlock() const;
    OdDbObjectId blockTableRecordId() const { return m_block; }

private:
    OdDbObjectId m_block;
};
