#pragma once

#include "kit/db/accessors/object.h"
#include "kit/ge/curve.h"
#include "kit/ge/extents.h"

class OdDbEntity;
using OdDbEntityPtr = OdSmartPtr<OdDbEntity>;

namespace OdDb {
enum Visibility { kVisible = 0, kInvisible = 1 };
}

/// Values are as the file has them: by layer and by block are not resolved here. What has no getter of its own is read
/// from data().
class OdDbEntity : public OdDbObject {
    OD_DB_CLASS(OdDbEntity, OdDbObject, "AcDbEntity", EntityData);

    OdDbObjectId layerId() const { return data().layer; }
    OdCmEntityColor entityColor() const { return data().color; }
    /// The record ByLayer where the entity names none.
    OdDbObjectId linetypeId() const;
    OdLineWeight lineWeight() const { return data().lineWeight; }
    OdDb::Visibility visibility() const { return data().invisible ? OdDb::kInvisible : OdDb::kVisible; }
    OdString plotStyleName() const;
    OdString material() const;

    /// eInvalidExtents for what is empty or infinite.
    OdResult getGeomExtents(OdGeExtents3d& extents) const;
    /// With its vertices, attributes or dimension block. Raises eCannotScaleNonUniformly and then changes nothing.
    void transformBy(const OdGeMatrix3d& matrix);
    /// Copies outside the database that make up the moved entity, of other kinds where its own can't hold the result.
    std::vector<OdDbEntityPtr> transformedCopies(const OdGeMatrix3d& matrix) const;
    /// Appends the pieces, which are outside the database. eNotApplicable for what has none, such as a line.
    OdResult explode(std::vector<OdDbEntityPtr>& pieces) const;
    /// Puts the pieces into the entity's own block, and leaves the entity there.
    OdResult explodeToOwnerSpace() const;
    /// No change of the drawing. `path` is from the outermost reference to this entity; none is the entity alone.
    void highlight(bool on = true, const OdDbObjectIdArray* path = nullptr) const;

    uint32_t setAttributes(OdGiSubEntityTraits*) const override;
};

class OdDbCurve : public OdDbEntity {
    OD_RX_CLASS(OdDbCurve, OdDbEntity, "AcDbCurve");

    /// Closed by its chord; signed for polylines. Nothing for a curve that is infinite or not planar.
    std::optional<double> getArea() const;
    bool isClosed() const;
    bool isPlanar() const;
};

/// Visible, and on a layer that is neither off nor frozen.
bool isShown(const EntityData& entity);
