/*
 * Ties each value of OdDbKind to the record type that stands at the same place in AllRecords.
 * visitRecord() uses the kind as an index into a table of functions, and the chosen one casts the
 * record to its type and calls the visitor. withDefault() goes the same way from a kind alone. A
 * new kind needs its type at the matching place in the list.
 */
#pragma once

#include "kit/db/records/blocks.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/header.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/texts.h"

template <class... Data> struct RecordList {
    // LineData must have kind 0, CircleData kind 1, and so on. The last comparison catches types
    // missing at the end.
    static constexpr bool inOrderOfKinds() {
        int next = 0;
        return ((int(Data::kFirstKind) == next++) && ...) && next == int(ObjectData::kLastKind) + 1;
    }

    // The result type is taken from the call with LineData, so a visitor must return that same
    // type for every record.
    template <class Object, class Visitor> static decltype(auto) visit(Object& object, Visitor& visitor) {
        using Result = decltype(call<LineData>(object, visitor));
        static constexpr Result (*table[])(Object&, Visitor&) = {&call<Data, Object, Visitor>...};
        // The index is not checked: the kind must lie within the list.
        return table[size_t(object.kind)](object, visitor);
    }

    /// Calls `use` with a default record of the kind.
    template <class Use> static decltype(auto) withDefault(OdDbKind kind, Use use) {
        using Result = decltype(use(LineData()));
        // Each entry creates its record only when called, so one lookup makes one record.
        static constexpr Result (*table[])(Use&) = {[](Use& call) { return call(Data()); }...};
        return table[size_t(kind)](use);
    }

private:
    template <class One, class Object, class Visitor> static decltype(auto) call(Object& object, Visitor& visitor) {
        // Keeps a const record const. The cast relies on `kind` telling the true type of the
        // object.
        return visitor(static_cast<std::conditional_t<std::is_const_v<Object>, const One, One>&>(object));
    }
};

using AllRecords = RecordList<
    LineData, CircleData, ArcData, EllipseData, RayData, XlineData, PolylineData, SplineData, HelixData, LeaderData,
    Polyline2dData, Polyline3dData, PolygonMeshData, PolyFaceMeshData, Vertex2dData, Vertex3dData,
    PolygonMeshVertexData, PolyFaceMeshVertexData, FaceRecordData, SequenceEndData, BlockBeginData, BlockEndData,
    PointData, SolidData, TraceData, FaceData, ShapeData, MlineData, SubDMeshData, HatchData, TextData, AttributeData,
    AttributeDefinitionData, MTextData, ToleranceData, MLeaderData, RotatedDimensionData, AlignedDimensionData,
    Angular2LineDimensionData, Angular3PointDimensionData, ArcDimensionData, RadialDimensionData,
    DiametricDimensionData, RadialLargeDimensionData, OrdinateDimensionData, BlockReferenceData, MInsertBlockData,
    TableData, RasterImageData, WipeoutData, UnderlayData, Ole2FrameData, ViewportData, RegionData, BodyData,
    Solid3dData, SurfaceData, ProxyEntityData, SymbolTableData, BlockRecordData, LayerData, LinetypeData, TextStyleData,
    DimStyleData, ViewData, ViewportRecordData, UcsData, RegAppData, DictionaryData, DictionaryWithDefaultData,
    DictionaryVarData, XrecordData, PlaceholderData, GroupData, ScaleData, ColorData, PlotSettingsData, LayoutData,
    MlineStyleData, MLeaderStyleData, VisualStyleData, MaterialData, ImageDefinitionData, UnderlayDefinitionData,
    SortentsTableData, SpatialFilterData, ProxyObjectData, HeaderData>;
// The tables are indexed by position alone, so a list out of order would cast records to wrong
// types. This stops the build instead.
static_assert(AllRecords::inOrderOfKinds());

/// Calls `visitor` with the record as its own type. Overloads for base records catch all kinds derived from them.
template <class Visitor> decltype(auto) visitRecord(const ObjectData& object, Visitor&& visitor) {
    // The visitor has a name here, so a temporary lambda can be passed on by reference.
    return AllRecords::visit(object, visitor);
}

template <class Visitor> decltype(auto) visitRecord(ObjectData& object, Visitor&& visitor) {
    return AllRecords::visit(object, visitor);
}
