/*
 * Gives typed, read-only access to the records of curves, meshes and their vertices. The class
 * macro names the record type behind data(), and most getters hand out a field of it by value.
 * Getters that need a plane, a check or a built curve do more: circles and arcs turn their center
 * into world coordinates, while lines, rays and ellipses return their points as stored. The older
 * polylines and the meshes hold no coordinates of their own but lead to vertex objects through an
 * iterator.
 */
#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/db/geometry/geometry.h"

class OdDbLine : public OdDbCurve {
    OD_DB_CLASS(OdDbLine, OdDbCurve, "AcDbLine", LineData);

    OdGePoint3d startPoint() const { return data().start; }
    OdGePoint3d endPoint() const { return data().end; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
};

class OdDbCircle : public OdDbCurve {
    OD_DB_CLASS(OdDbCircle, OdDbCurve, "AcDbCircle", CircleData);

    // The stored center is in the coordinates of the circle's plane, so it can't be used as a
    // world point without the normal.
    OdGePoint3d center() const { return planePointToWorld(data().center, data().normal); }
    double radius() const { return data().radius; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
};

class OdDbArc : public OdDbCurve {
    OD_DB_CLASS(OdDbArc, OdDbCurve, "AcDbArc", ArcData);

    OdGePoint3d center() const { return planePointToWorld(data().center, data().normal); }
    double radius() const { return data().radius; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
    // Both angles come straight from the record, with no normalizing; unlike those of an ellipse,
    // they give no promise here that the end lies above the start.
    double startAngle() const { return data().startAngle; }
    double endAngle() const { return data().endAngle; }
};

class OdDbEllipse : public OdDbCurve {
    OD_DB_CLASS(OdDbEllipse, OdDbCurve, "AcDbEllipse", EllipseData);

    OdGePoint3d center() const { return data().center; }
    // Carries the length of the half axis as well as its direction, which minorAxis() relies on
    // when it scales by the ratio.
    OdGeVector3d majorAxis() const { return data().majorAxis; }
    OdGeVector3d minorAxis() const;
    /// True angles from the major axis; the end lies above the start, and so may exceed 2π.
    double startAngle() const;
    double endAngle() const;
    // Turns a true angle into the parameter that getPointAtParam() expects. The two differ off the
    // axes: with a ratio of 0.5, parameter π/4 lies at a true angle of about 26.6°.
    double paramAtAngle(double angle) const;
    OdGePoint3d getPointAtParam(double parameter) const;
};

class OdDbRay : public OdDbCurve {
    OD_DB_CLASS(OdDbRay, OdDbCurve, "AcDbRay", RayData);

    OdGePoint3d basePoint() const { return data().basePoint; }
    OdGeVector3d unitDir() const { return data().direction; }
};

class OdDbXline : public OdDbCurve {
    OD_DB_CLASS(OdDbXline, OdDbCurve, "AcDbXline", XlineData);

    OdGePoint3d basePoint() const { return data().basePoint; }
    OdGeVector3d unitDir() const { return data().direction; }
};

class OdDbPolyline : public OdDbCurve {
    OD_DB_CLASS(OdDbPolyline, OdDbCurve, "AcDbPolyline", PolylineData);

    // Bounds the index for points, bulges and widths. Segments have a bound of their own, so don't
    // use this count for getSegmentAt().
    size_t numVerts() const { return data().points.size(); }
    /// These raise eInvalidIndex.
    OdGePoint3d getPointAt(size_t index) const;
    OdGePoint2d getPoint2dAt(size_t index) const;
    double getBulgeAt(size_t index) const;
    PolylineData::Widths getWidthsAt(size_t index) const;
    /// An OdGeLineSeg3d or an OdGeCircArc3d.
    std::unique_ptr<OdGeCurve3d> getSegmentAt(size_t index) const;

    bool hasWidth() const;
    /// Nothing when the widths differ.
    std::optional<double> getConstantWidth() const;
    // Follows the bulges and, on a closed polyline, takes the closing segment in.
    double length() const;
    double elevation() const { return data().elevation; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
    bool hasPlinegen() const { return data().linetypeRunsThrough; }
};

class OdDb2dPolyline : public OdDbCurve {
    OD_DB_CLASS(OdDb2dPolyline, OdDbCurve, "AcDb2dPolyline", Polyline2dData);

    /// 0 simple, 1 curve fit, 2 quadratic and 3 cubic spline.
    int polyType() const;
    // The defaults belong to the polyline; each vertex record has a start and an end width
    // besides, which OdDb2dVertex returns.
    double defaultStartWidth() const { return data().startWidth; }
    double defaultEndWidth() const { return data().endWidth; }
    double elevation() const { return data().elevation; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
    OdDbObjectIterator vertexIterator() const { return OdDbObjectIterator(data().vertices); }
};

class OdDb3dPolyline : public OdDbCurve {
    OD_DB_CLASS(OdDb3dPolyline, OdDbCurve, "AcDb3dPolyline", Polyline3dData);

    /// 0 simple, 1 quadratic and 2 cubic spline.
    int polyType() const;
    OdDbObjectIterator vertexIterator() const { return OdDbObjectIterator(data().vertices); }
};

class OdDbPolygonMesh : public OdDbEntity {
    OD_DB_CLASS(OdDbPolygonMesh, OdDbEntity, "AcDbPolygonMesh", PolygonMeshData);

    OdDbObjectIterator vertexIterator() const { return OdDbObjectIterator(data().vertices); }
};

class OdDbPolyFaceMesh : public OdDbEntity {
    OD_DB_CLASS(OdDbPolyFaceMesh, OdDbEntity, "AcDbPolyFaceMesh", PolyFaceMeshData);

    OdDbObjectIterator vertexIterator() const { return OdDbObjectIterator(data().vertices); }
};

class OdDbVertex : public OdDbEntity {
    // Declared without a record type, as it is only the common base: each derived vertex class
    // brings a record of its own, and a position has to be asked of the derived class.
    OD_RX_CLASS(OdDbVertex, OdDbEntity, "AcDbVertex");
};

class OdDb2dVertex : public OdDbVertex {
    OD_DB_CLASS(OdDb2dVertex, OdDbVertex, "AcDb2dVertex", Vertex2dData);

    // These are results worked out by vertexType(), not the flag bits of the record, so don't
    // compare them with stored flags.
    enum Type { kPlain, kSplineControl, kSplineFit, kCurveFit };
    Type vertexType() const;
    /// In the world.
    OdGePoint3d position() const;
    double startWidth() const { return data().startWidth; }
    double endWidth() const { return data().endWidth; }
    double bulge() const { return data().bulge; }
};

class OdDb3dPolylineVertex : public OdDbVertex {
    OD_DB_CLASS(OdDb3dPolylineVertex, OdDbVertex, "AcDb3dPolylineVertex", Vertex3dData);

    // Returned as stored: this vertex needs no plane from its owner, unlike OdDb2dVertex.
    OdGePoint3d position() const { return data().position; }
};

class OdDbPolygonMeshVertex : public OdDbVertex {
    OD_DB_CLASS(OdDbPolygonMeshVertex, OdDbVertex, "AcDbPolygonMeshVertex", PolygonMeshVertexData);

    OdGePoint3d position() const { return data().position; }
};

class OdDbPolyFaceMeshVertex : public OdDbVertex {
    OD_DB_CLASS(OdDbPolyFaceMeshVertex, OdDbVertex, "AcDbPolyFaceMeshVertex", PolyFaceMeshVertexData);

    OdGePoint3d position() const { return data().position; }
};

class OdDbFaceRecord : public OdDbVertex {
    OD_DB_CLASS(OdDbFaceRecord, OdDbVertex, "AcDbFaceRecord", FaceRecordData);

    /// From 1; negative hides the edge, 0 is none. Raises eInvalidIndex.
    int getVertexAt(size_t corner) const;
};

class OdDbSequenceEnd : public OdDbEntity {
    // Adds only a class and a record type, so that the end marker can be told from the vertices.
    OD_DB_CLASS(OdDbSequenceEnd, OdDbEntity, "AcDbSequenceEnd", SequenceEndData);
};

class OdDbSpline : public OdDbCurve {
    OD_DB_CLASS(OdDbSpline, OdDbCurve, "AcDbSpline", SplineData);

    enum Type { kFitPoints = 0, kControlPoints = 1 };
    // Fit points decide: a spline that has any is reported as kFitPoints, even if its record holds
    // control points as well.
    Type type() const { return data().fitPoints.empty() ? kControlPoints : kFitPoints; }
    int degree() const { return data().degree; }
    // Builds a new curve from the record on each call, so keep the result when several questions
    // follow.
    OdGeNurbCurve3d nurbs() const { return nurbsOf(data()); }
};

class OdDbHelix : public OdDbSpline {
    // Degree, type and curve come from OdDbSpline, so a helix answers them as a spline does.
    OD_DB_CLASS(OdDbHelix, OdDbSpline, "AcDbHelix", HelixData);
};

class OdDbMline : public OdDbEntity {
    OD_DB_CLASS(OdDbMline, OdDbEntity, "AcDbMline", MlineData);
};
