#pragma once

#include "kit/db/geometry/geometry.h"
#include "kit/gi/painter_p.h"

// What each kind of entity looks like. `style` is the entity's own.

/// Vertices, ends of sequences and the like have no picture.
inline void draw(Painter&, const ObjectData&, const OdGiStyle&) {}

// curves.cpp
void draw(Painter& painter, const LineData& line, const OdGiStyle& style);
void draw(Painter& painter, const CircularData& circleOrArc, const OdGiStyle& style);
void draw(Painter& painter, const EllipseData& ellipse, const OdGiStyle& style);
void draw(Painter& painter, const InfiniteLineData& line, const OdGiStyle& style);
void draw(Painter& painter, const SplineData& spline, const OdGiStyle& style);
void draw(Painter& painter, const Polyline3dData& polyline, const OdGiStyle& style);
void draw(Painter& painter, const PointData& point, const OdGiStyle& style);
void draw(Painter& painter, const ViewportData& viewport, const OdGiStyle& style);
/// Continues a path with a curve, which it reaches by a straight segment.
void appendCurve(OdGiPath& path, const OdGeCurve3d& curve);
void appendSpline(OdGiPath& path, const OdGeNurbCurve3d& spline, const OdGeInterval& range);
OdGiPath pathOf(const OdGeCurve3d& curve);
/// A closed path through points of the plane z = 0; two points are the corners of a rectangle.
OdGiPath boundaryOf(OdSpan<const OdGePoint2d> points, const OdGeMatrix3d& transform = {});

// polylines.cpp
void draw(Painter& painter, const PolylineData& polyline, const OdGiStyle& style);
void draw(Painter& painter, const Polyline2dData& polyline, const OdGiStyle& style);

// multilines.cpp
void draw(Painter& painter, const MlineData& multiline, const OdGiStyle& style);

// faces.cpp
void draw(Painter& painter, const QuadrangleData& solid, const OdGiStyle& style);
void draw(Painter& painter, const FaceData& face, const OdGiStyle& style);
void draw(Painter& painter, const PolygonMeshData& mesh, const OdGiStyle& style);
void draw(Painter& painter, const PolyFaceMeshData& mesh, const OdGiStyle& style);
void draw(Painter& painter, const SubDMeshData& mesh, const OdGiStyle& style);
/// The lines of a mesh whose points are given row by row.
void drawGrid(Painter& painter, OdSpan<const OdGePoint3d> points, size_t columns, bool closedRows, bool closedColumns,
              const OdGiStyle& style);

// hatches.cpp
void draw(Painter& painter, const HatchData& hatch, const OdGiStyle& style);

// multi_polygons.cpp
/// Of the class MPOLYGON.
void drawMultiPolygon(Painter& painter, const OdResBufChain& groups, const OdGiStyle& style);

// texts.cpp
void draw(Painter& painter, const TextData& text, const OdGiStyle& style);
void draw(Painter& painter, const AttributeData& attribute, const OdGiStyle& style);
void draw(Painter& painter, const AttributeDefinitionData& definition, const OdGiStyle& style);
void draw(Painter& painter, const MTextData& text, const OdGiStyle& style);
void draw(Painter& painter, const ShapeData& shape, const OdGiStyle& style);

// references.cpp, tables.cpp
void draw(Painter& painter, const BlockReferenceData& reference, const OdGiStyle& style);
void draw(Painter& painter, const TableData& table, const OdGiStyle& style);

// dimensions.cpp, leaders.cpp
void draw(Painter& painter, const DimensionData& dimension, const OdGiStyle& style);
void draw(Painter& painter, const LeaderData& leader, const OdGiStyle& style);
void draw(Painter& painter, const MLeaderData& leader, const OdGiStyle& style);
void draw(Painter& painter, const ToleranceData& tolerance, const OdGiStyle& style);

// images.cpp
void draw(Painter& painter, const RasterImageData& image, const OdGiStyle& style);
void draw(Painter& painter, const WipeoutData& wipeout, const OdGiStyle& style);
void draw(Painter& painter, const UnderlayData& underlay, const OdGiStyle& style);
void draw(Painter& painter, const Ole2FrameData& frame, const OdGiStyle& style);

// bodies.cpp, proxy_graphics.cpp
void draw(Painter& painter, const ModelerData& body, const OdGiStyle& style);
void draw(Painter& painter, const ProxyEntityData& proxy, const OdGiStyle& style);
