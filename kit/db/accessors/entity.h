#pragma once

#include "kit/db/accessors/object.h"
#include "kit/ge/curve.h"
#include "kit/ge/extents.h"

class OdDbEntity;
using OdDbEntityPtr = OdSmartPtr<OdDbEntity>;

namespace OdDb {
enum Visibility { kVisible = 0, kInvisible = 1 };
}

/// Values are as the file has them: by layer and by block are not resolved here. Setters that say so also reach the
/// vertices and attributes. What has no getter of its own is read from data().
class OdDbEntity : public OdDbObject {
    OD_DB_CLASS(OdDbEntity, OdDbObject, "AcDbEntity", EntityData);

    /// The block that it lies in, also for a vertex or attribute.
    OdDbObjectId blockId() const;

    OdDbObjectId layerId() const { return data().layer; }
    /// Empty when the layer doesn't open.
    OdString layer() const;
    void setLayer(OdDbObjectId layer, bool subEntities = true);
    /// Raises eKeyNotFound or eNoDatabase.
    void setLayer(const OdString& name, bool subEntities = true);

    OdCmEntityColor entityColor() const { return data().color; }
    OdCmColor color() const;
    void setColor(const OdCmColor& color, bool subEntities = true);

    /// The record ByLayer where the entity names none.
    OdDbObjectId linetypeId() const;
    OdString linetype() const;
    void setLinetype(OdDbObjectId linetype, bool subEntities = true);
    double linetypeScale() const { return data().linetypeScale; }
    OdLineWeight lineWeight() const { return data().lineWeight; }
    OdCmTransparency transparency() const { return data().transparency; }
    OdDb::Visibility visibility() const { return data().invisible ? OdDb::kInvisible : OdDb::kVisible; }
    OdString plotStyleName() const;
    OdDbObjectId materialId() const { return data().extra->material; }
    OdString material() const;
    void setPropertiesFrom(const OdDbEntity& other);

    /// eInvalidExtents for what is empty or infinite.
    OdResult getGeomExtents(OdGeExtents3d& extents) const;
    /// With its vertices, attributes or dimension block. Raises eCannotScaleNonUniformly and then changes nothing.
    void transformBy(const OdGeMatrix3d& matrix);
    /// Copies outside the database that make up the moved entity, of other kinds where its own can't hold the result.
    std::vector<OdDbEntityPtr> transformedCopies(const OdGeMatrix3d& matrix) const;
    /// Appends the pieces, which are outside the database. eNotApplicable for what has none, such as a line.
    OdResult explode(std::vector<OdDbEntityPtr>& pieces) const;
    /// Puts the pieces into the entity's own block, and leaves the entity there.
    OdResult explodeToOwnerSpace(OdDbObjectIdArray* pieces = nullptr) const;
    /// No change of the drawing. `path` is from the outermost reference to this entity; none is the entity alone.
    void highlight(bool on = true, const OdDbObjectIdArray* path = nullptr) const;

    uint32_t setAttributes(OdGiSubEntityTraits*) const override;

private:
    void change(bool subEntities, const std::function<void(EntityData&)>& apply);
};

class OdDbCurve : public OdDbEntity {
    OD_RX_CLASS(OdDbCurve, OdDbEntity, "AcDbCurve");

    /// Nothing for a curve without that end.
    std::optional<OdGePoint3d> getStartPoint() const;
    std::optional<OdGePoint3d> getEndPoint() const;
    /// Closed by its chord; signed for polylines. Nothing for a curve that is infinite or not planar.
    std::optional<double> getArea() const;
    bool isClosed() const;
    bool isPlanar() const;
    /// Null for a curve that is empty or infinite.
    std::unique_ptr<OdGeCurve3d> getOdGeCurve() const;
};

/// Visible, and on a layer that is neither off nor frozen.
bool isShown(const EntityData& entity);
