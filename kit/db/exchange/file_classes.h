#pragma once

// The kinds of records that came after the first ones, and that files of both formats enter in their list of classes.

#include "kit/db/records/shapes.h"

struct FileClassRow {
    OdDbKind kind;
    uint8_t variant; ///< See variantOf().
    const char* dxfName;
    const char* className;
    int proxyFlags = 0;
    const char* application = "ObjectDBX Classes";

    ClassData classData() const {
        return {dxfName, className, application, proxyFlags, false, kind <= EntityData::kLastKind};
    }
};

inline constexpr FileClassRow kFileClasses[] = {
    {OdDbKind::Ole2Frame, 0, "OLE2FRAME", "AcDbOle2Frame"},
    {OdDbKind::Polyline, 0, "LWPOLYLINE", "AcDbPolyline"},
    {OdDbKind::Hatch, 0, "HATCH", "AcDbHatch"},
    {OdDbKind::Xrecord, 0, "XRECORD", "AcDbXrecord"},
    {OdDbKind::Placeholder, 0, "ACDBPLACEHOLDER", "AcDbPlaceHolder"},
    {OdDbKind::Layout, 0, "LAYOUT", "AcDbLayout"},
    {OdDbKind::Helix, 0, "HELIX", "AcDbHelix", 0xFFF},
    {OdDbKind::SubDMesh, 0, "MESH", "AcDbSubDMesh", 0xFFF, "AcDbSubDMesh"},
    {OdDbKind::MLeader, 0, "MULTILEADER", "AcDbMLeader", 0x401, "ACDB_MLEADER_CLASS"},
    {OdDbKind::ArcDimension, 0, "ARC_DIMENSION", "AcDbArcDimension", 0x401},
    {OdDbKind::RadialLargeDimension, 0, "LARGE_RADIAL_DIMENSION", "AcDbRadialDimensionLarge", 0x401},
    {OdDbKind::Table, 0, "ACAD_TABLE", "AcDbTable", 0x401},
    {OdDbKind::RasterImage, 0, "IMAGE", "AcDbRasterImage", 0x87F, "ISM"},
    {OdDbKind::Wipeout, 0, "WIPEOUT", "AcDbWipeout", 0x87F, "WipeOut"},
    {OdDbKind::Underlay, uint8_t(UnderlayType::Pdf), "PDFUNDERLAY", "AcDbPdfReference", 0xFFF},
    {OdDbKind::Underlay, uint8_t(UnderlayType::Dwf), "DWFUNDERLAY", "AcDbDwfReference", 0xFFF},
    {OdDbKind::Underlay, uint8_t(UnderlayType::Dgn), "DGNUNDERLAY", "AcDbDgnReference", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Plain, "SURFACE", "AcDbSurface", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Plane, "PLANESURFACE", "AcDbPlaneSurface", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Extruded, "EXTRUDEDSURFACE", "AcDbExtrudedSurface", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Revolved, "REVOLVEDSURFACE", "AcDbRevolvedSurface", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Swept, "SWEPTSURFACE", "AcDbSweptSurface", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Lofted, "LOFTEDSURFACE", "AcDbLoftedSurface", 0xFFF},
    {OdDbKind::Surface, SurfaceData::Nurbs, "NURBSURFACE", "AcDbNurbSurface", 0xFFF},
    {OdDbKind::DictionaryWithDefault, 0, "ACDBDICTIONARYWDFLT", "AcDbDictionaryWithDefault"},
    {OdDbKind::DictionaryVar, 0, "DICTIONARYVAR", "AcDbDictionaryVar"},
    {OdDbKind::Scale, 0, "SCALE", "AcDbScale", 0x481},
    {OdDbKind::Color, 0, "DBCOLOR", "AcDbColor"},
    {OdDbKind::PlotSettings, 0, "PLOTSETTINGS", "AcDbPlotSettings"},
    {OdDbKind::MLeaderStyle, 0, "MLEADERSTYLE", "AcDbMLeaderStyle", 0xFFF, "ACDB_MLEADERSTYLE_CLASS"},
    {OdDbKind::VisualStyle, 0, "VISUALSTYLE", "AcDbVisualStyle", 0xFFF},
    {OdDbKind::Material, 0, "MATERIAL", "AcDbMaterial", 0x481},
    {OdDbKind::ImageDefinition, 0, "IMAGEDEF", "AcDbRasterImageDef", 0, "ISM"},
    {OdDbKind::UnderlayDefinition, uint8_t(UnderlayType::Pdf), "PDFDEFINITION", "AcDbPdfDefinition", 0x481},
    {OdDbKind::UnderlayDefinition, uint8_t(UnderlayType::Dwf), "DWFDEFINITION", "AcDbDwfDefinition", 0x481},
    {OdDbKind::UnderlayDefinition, uint8_t(UnderlayType::Dgn), "DGNDEFINITION", "AcDbDgnDefinition", 0x481},
    {OdDbKind::SortentsTable, 0, "SORTENTSTABLE", "AcDbSortentsTable"},
    {OdDbKind::SpatialFilter, 0, "SPATIAL_FILTER", "AcDbSpatialFilter"},
};

/// Null for the kinds that never need an entry, and for proxies, which bring their own.
constexpr const FileClassRow* findFileClass(OdDbKind kind, uint8_t variant) {
    for (const FileClassRow& row : kFileClasses)
        if (row.kind == kind && row.variant == variant)
            return &row;
    return nullptr;
}

/// The `type` of a symbol table, underlay, underlay definition or surface, for which files have a name each; else 0.
uint8_t variantOf(const ObjectData& record);
void setVariant(ObjectData& record, uint8_t variant);
