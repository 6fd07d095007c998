#pragma once

#include <cstdint>

/// Which record an object has. Kinds that derive from one record stand together, so that "is a" is a range test.
/// A new kind also enters the list in all.h and the table of classes in classes.cpp.
enum class OdDbKind : uint8_t {
    // clang-format off
    Line, Circle, Arc, Ellipse, Ray, Xline, Polyline, Spline, Helix, Leader,
    Polyline2d, Polyline3d, PolygonMesh, PolyFaceMesh,
    Vertex2d, Vertex3d, PolygonMeshVertex, PolyFaceMeshVertex, FaceRecord,
    SequenceEnd, BlockBegin, BlockEnd,
    Point, Solid, Trace, Face, Shape, Mline, SubDMesh, Hatch,
    Text, Attribute, AttributeDefinition, MText, Tolerance, MLeader,
    RotatedDimension, AlignedDimension, Angular2LineDimension, Angular3PointDimension, ArcDimension,
    RadialDimension, DiametricDimension, RadialLargeDimension, OrdinateDimension,
    BlockReference, MInsertBlock, Table,
    RasterImage, Wipeout, Underlay, Ole2Frame, Viewport,
    Region, Body, Solid3d, Surface,
    ProxyEntity,

    SymbolTable,
    BlockRecord, Layer, Linetype, TextStyle, DimStyle, View, ViewportRecord, Ucs, RegApp,

    Dictionary, DictionaryWithDefault, DictionaryVar, Xrecord, Placeholder, Group, Scale, Color,
    PlotSettings, Layout, MlineStyle, MLeaderStyle, VisualStyle, Material,
    ImageDefinition, UnderlayDefinition, SortentsTable, SpatialFilter,
    ProxyObject,

    Header,
    // clang-format on
};
