#pragma once

#include "kit/db/records/record.h"

struct LineData : RecordOf<EntityData, OdDbKind::Line> {
    OdGePoint3d start, end;
    double thickness = 0;
    OdGeVector3d normal{0, 0, 1};
    OD_FIELDS(start, end, thickness, normal)
};

struct CircularData : RecordOf<EntityData, OdDbKind::Circle, OdDbKind::Arc> {
    OdGePoint3d center; ///< In the plane.
    double radius = 0;
    double thickness = 0;
    OdGeVector3d normal{0, 0, 1};
    OD_FIELDS(center, radius, thickness, normal)
};

struct CircleData : RecordOf<CircularData, OdDbKind::Circle> {};

struct ArcData : RecordOf<CircularData, OdDbKind::Arc> {
    double startAngle = 0, endAngle = 0; ///< Counter-clockwise about the normal.
    OD_FIELDS(startAngle, endAngle)
};

struct EllipseData : RecordOf<EntityData, OdDbKind::Ellipse> {
    OdGePoint3d center;
    OdGeVector3d majorAxis{1, 0, 0};
    OdGeVector3d normal{0, 0, 1};
    double axisRatio = 1;
    double startParameter = 0, endParameter = 2 * OdPI;
    OD_FIELDS(center, majorAxis, normal, axisRatio, startParameter, endParameter)
};

struct InfiniteLineData : RecordOf<EntityData, OdDbKind::Ray, OdDbKind::Xline> {
    OdGePoint3d basePoint;
    OdGeVector3d direction{1, 0, 0};
    OD_FIELDS(basePoint, direction)
};

struct RayData : RecordOf<InfiniteLineData, OdDbKind::Ray> {};
struct XlineData : RecordOf<InfiniteLineData, OdDbKind::Xline> {};

/// The light polyline. The lists beside `points` are empty while all their values are 0, else as long as `points`.
struct PolylineData : RecordOf<EntityData, OdDbKind::Polyline> {
    struct Widths {
        double start = 0, end = 0;
        OD_FIELDS(start, end)
    };
    bool closed = false;
    bool linetypeRunsThrough = false;
    std::vector<OdGePoint2d> points; ///< In the plane.
    std::vector<double> bulges;
    std::vector<Widths> widths;
    std::vector<int32_t> vertexIds;
    double constantWidth = 0, elevation = 0, thickness = 0;
    OdGeVector3d normal{0, 0, 1};

    double bulgeAt(size_t index) const { return index < bulges.size() ? bulges[index] : 0; }
    Widths widthsAt(size_t index) const {
        return index < widths.size() ? widths[index] : Widths{constantWidth, constantWidth};
    }
    OD_FIELDS(closed, linetypeRunsThrough, points, bulges, widths, vertexIds, constantWidth, elevation, thickness,
              normal)
};

/// Given by control points, by fit points, or by both; nurbsOf() in kit/db/geometry/geometry.h gives the curve in any
/// case.
struct SplineData : RecordOf<EntityData, OdDbKind::Spline, OdDbKind::Helix> {
    int32_t degree = 3;
    bool closed = false, periodic = false, rational = false, frameShown = false;
    std::vector<double> knots;
    std::vector<OdGePoint3d> controlPoints;
    std::vector<double> weights; ///< Empty, or one for each control point.
    double knotTolerance = 1e-10, controlTolerance = 1e-10;
    std::vector<OdGePoint3d> fitPoints;
    double fitTolerance = 0;
    OdGeVector3d startTangent, endTangent; ///< Zero is none.
    int32_t knotParameterization = 0;      ///< Of fit points: 0 chord, 1 square root, 2 uniform, 15 custom.
    OD_FIELDS(degree, closed, periodic, rational, frameShown, knots, controlPoints, weights, knotTolerance,
              controlTolerance, fitPoints, fitTolerance, startTangent, endTangent, knotParameterization)
};

struct HelixData : RecordOf<SplineData, OdDbKind::Helix> {
    int32_t majorVersion = 29, maintenanceVersion = 0;
    OdGePoint3d axisPoint, startPoint;
    OdGeVector3d axisVector{0, 0, 1};
    double topRadius = 1, turns = 3, turnHeight = 1;
    bool counterClockwise = true;
    uint8_t constraint = 1; ///< 0 turn height, 1 turns, 2 height.
    OD_FIELDS(majorVersion, maintenanceVersion, axisPoint, startPoint, axisVector, topRadius, turns, turnHeight,
              counterClockwise, constraint)
};

/// The heavy polylines and meshes, whose vertices are objects that they own.
struct VertexOwnerData : RecordOf<EntityData, OdDbKind::Polyline2d, OdDbKind::PolyFaceMesh> {
    enum Flags { Closed = 1, CurveFit = 2, SplineFit = 4, ClosedInN = 32, LinetypeRunsThrough = 128 };
    int16_t flags = 0;     ///< Without the bits that tell the kind.
    int16_t curveType = 0; ///< 0 none, 5 quadratic, 6 cubic, 8 Bezier.
    OdDbObjectIdArray vertices;
    OdDbObjectId sequenceEnd;
    OD_FIELDS(flags, curveType, vertices, sequenceEnd)
};

struct Polyline2dData : RecordOf<VertexOwnerData, OdDbKind::Polyline2d> {
    double startWidth = 0, endWidth = 0; ///< Defaults for new vertices; each vertex holds its own.
    double thickness = 0, elevation = 0;
    OdGeVector3d normal{0, 0, 1};
    OD_FIELDS(startWidth, endWidth, thickness, elevation, normal)
};

struct Polyline3dData : RecordOf<VertexOwnerData, OdDbKind::Polyline3d> {};

struct PolygonMeshData : RecordOf<VertexOwnerData, OdDbKind::PolygonMesh> {
    int16_t mCount = 0, nCount = 0, mDensity = 0, nDensity = 0;
    OD_FIELDS(mCount, nCount, mDensity, nDensity)
};

/// `vertices` holds the points, then the faces.
struct PolyFaceMeshData : RecordOf<VertexOwnerData, OdDbKind::PolyFaceMesh> {};

struct VertexData : RecordOf<EntityData, OdDbKind::Vertex2d, OdDbKind::PolyFaceMeshVertex> {
    enum Flags { CurveFit = 1, HasTangent = 2, SplineFit = 8, SplineControl = 16 };
    uint8_t flags = 0;    ///< Without the bits that tell the kind.
    OdGePoint3d position; ///< Of a 2-D vertex: in the plane, and z is to be taken from the polyline's elevation.
    OD_FIELDS(flags, position)
};

struct Vertex2dData : RecordOf<VertexData, OdDbKind::Vertex2d> {
    double startWidth = 0, endWidth = 0, bulge = 0, tangent = 0;
    int32_t vertexId = 0;
    OD_FIELDS(startWidth, endWidth, bulge, tangent, vertexId)
};

struct Vertex3dData : RecordOf<VertexData, OdDbKind::Vertex3d> {};
struct PolygonMeshVertexData : RecordOf<VertexData, OdDbKind::PolygonMeshVertex> {};
struct PolyFaceMeshVertexData : RecordOf<VertexData, OdDbKind::PolyFaceMeshVertex> {};

struct FaceRecordData : RecordOf<EntityData, OdDbKind::FaceRecord> {
    std::array<int16_t, 4> corners{}; ///< From 1; negative hides the edge that starts there; 0 is none.
    OD_FIELDS(corners)
};

struct SequenceEndData : RecordOf<EntityData, OdDbKind::SequenceEnd> {};

struct MlineData : RecordOf<EntityData, OdDbKind::Mline> {
    struct Element {
        std::vector<double> parameters; ///< The offset along the miter, then the starts and ends of the pieces.
        std::vector<double> fillParameters;
        OD_FIELDS(parameters, fillParameters)
    };
    struct Vertex {
        OdGePoint3d position;
        OdGeVector3d direction, miter;
        std::vector<Element> elements;
        OD_FIELDS(position, direction, miter, elements)
    };
    enum Flags { HasVertices = 1, Closed = 2, NoStartCaps = 4, NoEndCaps = 8 };
    OdDbObjectId style;
    double scale = 1;
    uint8_t justification = 0; ///< 0 top, 1 middle, 2 bottom.
    int16_t flags = HasVertices;
    OdGePoint3d basePoint;
    OdGeVector3d normal{0, 0, 1};
    std::vector<Vertex> vertices;
    OD_FIELDS(style, scale, justification, flags, basePoint, normal, vertices)
};
