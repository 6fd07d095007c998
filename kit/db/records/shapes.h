#pragma once

// Points, faces, fills, pictures and bodies.

#include "kit/db/records/record.h"

struct PointData : RecordOf<EntityData, OdDbKind::Point> {
    OdGePoint3d position;
    double thickness = 0;
    OdGeVector3d normal{0, 0, 1};
    double xAxisAngle = 0;
    OD_FIELDS(position, thickness, normal, xAxisAngle)
};

struct QuadrangleData : RecordOf<EntityData, OdDbKind::Solid, OdDbKind::Trace> {
    std::array<OdGePoint2d, 4> corners; ///< In the plane.
    double elevation = 0, thickness = 0;
    OdGeVector3d normal{0, 0, 1};
    OD_FIELDS(corners, elevation, thickness, normal)
    /// The corners going round. A triangle repeats its third corner, that of some programs its first.
    std::array<OdGePoint2d, 4> outline() const {
        return {corners[0], corners[1], corners[corners[3] == corners[0] ? 2 : 3], corners[2]};
    }
};

struct SolidData : RecordOf<QuadrangleData, OdDbKind::Solid> {};
struct TraceData : RecordOf<QuadrangleData, OdDbKind::Trace> {};

struct FaceData : RecordOf<EntityData, OdDbKind::Face> {
    int16_t invisibleEdges = 0; ///< Bit i: the edge that starts at corner i.
    std::array<OdGePoint3d, 4> corners;
    OD_FIELDS(invisibleEdges, corners)
};

/// A shape of a shape file. DWG knows it by number and style, DXF by name; what the file didn't tell stays empty.
struct ShapeData : RecordOf<EntityData, OdDbKind::Shape> {
    OdGePoint3d position;
    double size = 1, rotation = 0, widthFactor = 1, oblique = 0, thickness = 0;
    OdGeVector3d normal{0, 0, 1};
    int16_t number = 0;
    OdDbObjectId style;
    OdString name;
    OD_FIELDS(position, size, rotation, widthFactor, oblique, thickness, normal, number, style, name)
};

struct SubDMeshData : RecordOf<EntityData, OdDbKind::SubDMesh> {
    bool blendCrease = false;
    int32_t subdivisionLevel = 0;
    std::vector<OdGePoint3d> vertices;
    std::vector<int32_t> faces; ///< For each face its size, then its vertices from 0.
    std::vector<int32_t> edges; ///< Two vertices for each edge.
    std::vector<double> creases;
    OD_FIELDS(blendCrease, subdivisionLevel, vertices, faces, edges, creases)
};

/// One edge of a hatch loop, in the hatch's plane.
struct HatchEdgeData {
    enum Type : uint8_t { Line = 1, CircularArc, EllipticArc, Spline };
    struct Nurbs {
        int32_t degree = 3;
        bool rational = false, periodic = false;
        std::vector<double> knots;
        std::vector<OdGePoint2d> controlPoints;
        std::vector<double> weights;
        std::vector<OdGePoint2d> fitPoints;
        OdGeVector2d startTangent, endTangent;
        OD_FIELDS(degree, rational, periodic, knots, controlPoints, weights, fitPoints, startTangent, endTangent)
    };
    Type type = Line;
    bool counterClockwise = true; ///< When false the angles are measured clockwise.
    OdGePoint2d start, end;       ///< Of a line.
    OdGePoint2d center;
    double radius = 0;
    OdGeVector2d majorAxis;
    double axisRatio = 1;
    double startAngle = 0, endAngle = 0; ///< Parameters for an elliptic arc.
    Rare<Nurbs> nurbs;
    OD_FIELDS(type, counterClockwise, start, end, center, radius, majorAxis, axisRatio, startAngle, endAngle, nurbs)
};

struct HatchLoopData {
    enum Flags { External = 1, Polyline = 2, Derived = 4, TextBox = 8, Outermost = 16, NotClosed = 32 };
    int32_t flags = 0;
    bool closed = true;
    std::vector<OdGePoint2d> points; ///< With flag Polyline.
    std::vector<double> bulges;      ///< Empty, or one for each point.
    std::vector<HatchEdgeData> edges;
    OdDbObjectIdArray sources;
    OD_FIELDS(flags, closed, points, bulges, edges, sources)
};

struct HatchData : RecordOf<EntityData, OdDbKind::Hatch> {
    /// Final: the hatch's angle and scale are worked in, and `offset` is already turned by `angle`.
    struct PatternLine {
        double angle = 0;
        OdGePoint2d origin;
        OdGeVector2d offset;
        std::vector<double> dashes;
        OD_FIELDS(angle, origin, offset, dashes)
    };
    struct GradientStop {
        double value = 0;
        OdCmColor color;
        OD_FIELDS(value, color)
    };
    struct Gradient {
        bool enabled = false, singleColor = false;
        double angle = 0, shift = 0, tint = 0;
        std::vector<GradientStop> stops;
        OdString name;
        OD_FIELDS(enabled, singleColor, angle, shift, tint, stops, name)
    };
    enum Style { Normal, Outer, Ignore }; ///< What becomes of islands.
    bool solidFill = false, associative = false, patternDouble = false;
    double elevation = 0;
    OdGeVector3d normal{0, 0, 1};
    std::vector<HatchLoopData> loops;
    int16_t style = Normal;
    int16_t patternType = 1; ///< 0 user, 1 predefined, 2 custom.
    OdString patternName;
    double patternAngle = 0, patternScale = 1;
    std::vector<PatternLine> patternLines;
    double pixelSize = 0;
    std::vector<OdGePoint2d> seeds;
    Rare<Gradient> gradient;
    OD_FIELDS(solidFill, associative, patternDouble, elevation, normal, loops, style, patternType, patternName,
              patternAngle, patternScale, patternLines, pixelSize, seeds, gradient)
};

struct RasterImageData : RecordOf<EntityData, OdDbKind::RasterImage, OdDbKind::Wipeout> {
    enum Flags { Show = 1, ShowUnaligned = 2, Clip = 4, Transparent = 8 };
    OdGePoint3d origin;                  ///< The lower left corner.
    OdGeVector3d u{1, 0, 0}, v{0, 1, 0}; ///< One pixel to the right, and up.
    OdGeVector2d size{1, 1};             ///< In pixels.
    int16_t displayFlags = Show | ShowUnaligned | Clip;
    bool clipping = false, clipInverted = false;
    uint8_t brightness = 50, contrast = 50, fade = 0;
    int16_t clipType = 1; ///< 1 two corners, 2 a polygon whose first point is not repeated.
    /// In pixels from the middle of the upper left one, y running down.
    std::vector<OdGePoint2d> clipPoints;
    OdDbObjectId definition, definitionReactor;
    OD_FIELDS(origin, u, v, size, displayFlags, clipping, clipInverted, brightness, contrast, fade, clipType,
              clipPoints, definition, definitionReactor)
};

struct WipeoutData : RecordOf<RasterImageData, OdDbKind::Wipeout> {};

enum class UnderlayType : uint8_t { Pdf, Dwf, Dgn };

struct UnderlayData : RecordOf<EntityData, OdDbKind::Underlay> {
    UnderlayType type = UnderlayType::Pdf;
    uint8_t flags = 2; ///< 1 clip, 2 on, 4 monochrome, 8 adjust to the background, 16 clip inside.
    uint8_t contrast = 100, fade = 0;
    OdGePoint3d position; ///< In the plane.
    OdGeScale3d scale;
    double rotation = 0;
    OdGeVector3d normal{0, 0, 1};
    OdDbObjectId definition;
    std::vector<OdGePoint2d> clipPoints;
    OD_FIELDS(type, flags, contrast, fade, position, scale, rotation, normal, definition, clipPoints)
};

struct Ole2FrameData : RecordOf<EntityData, OdDbKind::Ole2Frame> {
    int16_t version = 2, mode = 0;
    uint8_t lockAspect = 0;
    QByteArray contents; ///< A mark of two bytes, four corners, 30 bytes of sizes, then the compound file.
    OD_FIELDS(version, mode, lockAspect, contents)
};

/// An entity whose shape is a body of a solid modeller.
struct ModelerData : RecordOf<EntityData, OdDbKind::Region, OdDbKind::Surface> {
    struct Wire {
        uint8_t type = 0;
        int32_t marker = 0;
        int16_t color = 256;
        std::vector<OdGePoint3d> points;
        OD_FIELDS(type, marker, color, points)
    };
    bool binaryBody = false;
    QByteArray body; ///< SAB bytes, or plain SAT text.
    int32_t isolines = 0;
    std::vector<Wire> wires; ///< A picture of the body that DWG files may hold, transforms worked in.
    QByteArray revisionGuid; ///< Empty, or 16 bytes in the order in which they are shown.
    /// Where the body and its wires were moved since they were read: three rows of four; empty is nowhere. Writers work
    /// it in; see kit/db/exchange/moved_bodies.h.
    std::vector<double> placement;
    OD_FIELDS(binaryBody, body, isolines, wires, revisionGuid, placement)
};

struct RegionData : RecordOf<ModelerData, OdDbKind::Region> {};
struct BodyData : RecordOf<ModelerData, OdDbKind::Body> {};

struct Solid3dData : RecordOf<ModelerData, OdDbKind::Solid3d> {
    OdDbObjectId history;
    OD_FIELDS(history)
};

struct SurfaceData : RecordOf<ModelerData, OdDbKind::Surface> {
    enum Type : uint8_t { Plain, Plane, Extruded, Revolved, Swept, Lofted, Nurbs };
    Type type = Plain;
    int16_t uIsolines = 6, vIsolines = 6;
    CarriedData construction; ///< How it was made: what follows the isolines.
    OD_FIELDS(type, uIsolines, vIsolines, construction)
};

/// An entity of a class that has no record of its own, from lights to the objects of other programs.
struct ProxyEntityData : RecordOf<EntityData, OdDbKind::ProxyEntity> {
    ClassData originalClass;
    CarriedData contents;
    QByteArray graphics; ///< The picture that its program left, in the chunk format of proxy graphics.
    OdDb::DwgVersion graphicsVersion = OdDb::kDHL_CURRENT; ///< Light polylines in it are bits of this version.
    std::vector<double> placement;                         ///< As in ModelerData.
    OD_FIELDS(originalClass, contents, graphics, graphicsVersion, placement)
};
