/*
 * Declares the accessors of points, filled shapes, faces, hatches, images, underlays, surfaces,
 * solids and proxies. They hold no state of their own: the getters read the record through data(),
 * and changes go through edit(). Classes declared with OD_DB_CLASS name the record type they cast
 * to, while the kinds of surface add only a class name and share the record of their base. Several
 * classes add no getters, so their values are read from data() directly.
 */
#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/db/records/shapes.h"

class OdDbPoint : public OdDbEntity {
    OD_DB_CLASS(OdDbPoint, OdDbEntity, "AcDbPoint", PointData);

    OdGePoint3d position() const { return data().position; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
};

// Has the same interface as OdDbTrace but a record type of its own, so neither can be cast to the
// other. The normal is that of the plane in which the corners are stored; getPointAt() has already
// applied it.
class OdDbSolid : public OdDbEntity {
    OD_DB_CLASS(OdDbSolid, OdDbEntity, "AcDbSolid", SolidData);

    /// In stored order and in the world. Raises eInvalidIndex.
    OdGePoint3d getPointAt(size_t corner) const;
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
};

class OdDbTrace : public OdDbEntity {
    OD_DB_CLASS(OdDbTrace, OdDbEntity, "AcDbTrace", TraceData);

    /// In stored order and in the world. Raises eInvalidIndex.
    OdGePoint3d getPointAt(size_t corner) const;
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
};

// Unlike a solid or trace, it has no normal or elevation to apply: getVertexAt() returns the
// corners as stored. Edges are numbered like the corners.
class OdDbFace : public OdDbEntity {
    OD_DB_CLASS(OdDbFace, OdDbEntity, "AcDbFace", FaceData);

    /// Both raise eInvalidIndex.
    OdGePoint3d getVertexAt(size_t corner) const;
    bool isEdgeVisibleAt(size_t corner) const;
};

class OdDbShape : public OdDbEntity {
    OD_DB_CLASS(OdDbShape, OdDbEntity, "AcDbShape", ShapeData);
};

class OdDbSubDMesh : public OdDbEntity {
    OD_DB_CLASS(OdDbSubDMesh, OdDbEntity, "AcDbSubDMesh", SubDMeshData);
};

class OdDbHatch : public OdDbEntity {
    OD_DB_CLASS(OdDbHatch, OdDbEntity, "AcDbHatch", HatchData);

    // Repeats the values of HatchLoopData, so that the result of loopTypeAt() can be tested with
    // these names without a conversion.
    enum HatchLoopType {
        kExternal = HatchLoopData::External,
        kPolyline = HatchLoopData::Polyline,
        kNotClosed = HatchLoopData::NotClosed
    };
    // Valid indexes run from 0 to one less than this. Removing a loop shifts the later ones down
    // by one, so a caller that removes several should go from the last to the first.
    size_t numLoops() const { return data().loops.size(); }
    /// These raise eInvalidIndex.
    const HatchLoopData& getLoopAt(size_t index) const;
    // Gives the flags as stored, and gets its range check from getLoopAt().
    int32_t loopTypeAt(size_t index) const { return getLoopAt(index).flags; }
    void removeLoopAt(size_t index);

    OdGeVector3d normal() const { return data().normal; }
    double elevation() const { return data().elevation; }
    OdString patternName() const { return data().patternName; }
    bool isSolidFill() const { return data().solidFill; }
    bool isGradient() const { return data().gradient->enabled; }
    /// Nothing without a loop.
    std::optional<double> getArea() const;
};

class OdDbRasterImage : public OdDbEntity {
    OD_DB_CLASS(OdDbRasterImage, OdDbEntity, "AcDbRasterImage", RasterImageData);

    // May name no definition; sourceFileName() tests for that, and other callers have to do the
    // same.
    OdDbObjectId imageDefId() const { return data().definition; }
    /// As the drawing names it; empty without a definition.
    OdString sourceFileName() const;
    /// The full width and height in drawing units.
    OdGeVector2d scale() const;
    /// The clip boundary in the world, else the four corners.
    OdGePoint3dArray getVertices() const;
};

// The inherited methods read the record as RasterImageData, so WipeoutData has to stay derived
// from it for scale() and getVertices() to work.
class OdDbWipeout : public OdDbRasterImage {
    OD_DB_CLASS(OdDbWipeout, OdDbRasterImage, "AcDbWipeout", WipeoutData);
};

class OdDbUnderlayReference : public OdDbEntity {
    OD_DB_CLASS(OdDbUnderlayReference, OdDbEntity, "AcDbUnderlayReference", UnderlayData);
};

class OdDbOle2Frame : public OdDbEntity {
    OD_DB_CLASS(OdDbOle2Frame, OdDbEntity, "AcDbOle2Frame", Ole2FrameData);
};

class OdDbRegion : public OdDbEntity {
    OD_DB_CLASS(OdDbRegion, OdDbEntity, "AcDbRegion", RegionData);
};

class OdDbBody : public OdDbEntity {
    OD_DB_CLASS(OdDbBody, OdDbEntity, "AcDbBody", BodyData);
};

class OdDb3dSolid : public OdDbEntity {
    OD_DB_CLASS(OdDb3dSolid, OdDbEntity, "AcDb3dSolid", Solid3dData);
};

// Base of the surface kinds below, which inherit data(), edit() and createObject() from here.
class OdDbSurface : public OdDbEntity {
    OD_DB_CLASS(OdDbSurface, OdDbEntity, "AcDbSurface", SurfaceData);
};

// Being declared with OD_RX_CLASS, this and the following kinds have no record type of their own:
// data() gives the common SurfaceData, and the inherited createObject() returns a pointer to
// OdDbSurface.
class OdDbPlaneSurface : public OdDbSurface {
    OD_RX_CLASS(OdDbPlaneSurface, OdDbSurface, "AcDbPlaneSurface");
};

class OdDbExtrudedSurface : public OdDbSurface {
    OD_RX_CLASS(OdDbExtrudedSurface, OdDbSurface, "AcDbExtrudedSurface");
};

class OdDbRevolvedSurface : public OdDbSurface {
    OD_RX_CLASS(OdDbRevolvedSurface, OdDbSurface, "AcDbRevolvedSurface");
};

class OdDbSweptSurface : public OdDbSurface {
    OD_RX_CLASS(OdDbSweptSurface, OdDbSurface, "AcDbSweptSurface");
};

class OdDbLoftedSurface : public OdDbSurface {
    OD_RX_CLASS(OdDbLoftedSurface, OdDbSurface, "AcDbLoftedSurface");
};

class OdDbNurbSurface : public OdDbSurface {
    OD_RX_CLASS(OdDbNurbSurface, OdDbSurface, "AcDbNurbSurface");
};

// Stands for an entity whose own class isn't available; the getters tell what that class was and
// what it allows.
class OdDbProxyEntity : public OdDbEntity {
    OD_DB_CLASS(OdDbProxyEntity, OdDbEntity, "AcDbProxyEntity", ProxyEntityData);

    // Bits to test in proxyFlags(): 9 allows both erasing and a change of layer, 1 only erasing.
    enum Flags { kEraseAllowed = 1, kLayerChangeAllowed = 8 };
    OdString originalDxfName() const { return data().originalClass.dxfName; }
    OdString originalClassName() const { return data().originalClass.className; }
    int proxyFlags() const { return data().originalClass.proxyFlags; }
};
