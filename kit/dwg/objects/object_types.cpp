#include "kit/dwg/objects/object_types.h"

#include "kit/db/file_classes.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/symbols.h"

namespace dwg {
namespace {

using Kind = OdDbKind;
constexpr const char* kStandard = "ObjectDBX Classes";

template <class Enum> constexpr uint8_t as(Enum variant) {
    return uint8_t(variant);
}

// clang-format off
constexpr ObjectType kTypes[] = {
    {Kind::Text, 1}, {Kind::Attribute, 2}, {Kind::AttributeDefinition, 3}, {Kind::BlockBegin, 4}, {Kind::BlockEnd, 5},
    {Kind::SequenceEnd, 6}, {Kind::BlockReference, 7}, {Kind::MInsertBlock, 8}, {Kind::Vertex2d, 10},
    {Kind::Vertex3d, 11}, {Kind::PolygonMeshVertex, 12}, {Kind::PolyFaceMeshVertex, 13}, {Kind::FaceRecord, 14},
    {Kind::Polyline2d, 15}, {Kind::Polyline3d, 16}, {Kind::Arc, 17}, {Kind::Circle, 18}, {Kind::Line, 19},
    {Kind::OrdinateDimension, 20}, {Kind::RotatedDimension, 21}, {Kind::AlignedDimension, 22},
    {Kind::Angular3PointDimension, 23}, {Kind::Angular2LineDimension, 24}, {Kind::RadialDimension, 25},
    {Kind::DiametricDimension, 26}, {Kind::Point, 27}, {Kind::Face, 28}, {Kind::PolyFaceMesh, 29},
    {Kind::PolygonMesh, 30}, {Kind::Solid, 31}, {Kind::Trace, 32}, {Kind::Shape, 33}, {Kind::Viewport, 34},
    {Kind::Ellipse, 35}, {Kind::Spline, 36}, {Kind::Region, 37}, {Kind::Solid3d, 38}, {Kind::Body, 39},
    {Kind::Ray, 40}, {Kind::Xline, 41}, {Kind::Dictionary, 42}, {Kind::MText, 44}, {Kind::Leader, 45},
    {Kind::Tolerance, 46}, {Kind::Mline, 47}, {Kind::Group, 72}, {Kind::MlineStyle, 73},

    {Kind::SymbolTable, 48, as(OdDbTableType::Block)},     {Kind::BlockRecord, 49},
    {Kind::SymbolTable, 50, as(OdDbTableType::Layer)},     {Kind::Layer, 51},
    {Kind::SymbolTable, 52, as(OdDbTableType::TextStyle)}, {Kind::TextStyle, 53},
    {Kind::SymbolTable, 56, as(OdDbTableType::Linetype)},  {Kind::Linetype, 57},
    {Kind::SymbolTable, 60, as(OdDbTableType::View)},      {Kind::View, 61},
    {Kind::SymbolTable, 62, as(OdDbTableType::Ucs)},       {Kind::Ucs, 63},
    {Kind::SymbolTable, 64, as(OdDbTableType::Viewport)},  {Kind::ViewportRecord, 65},
    {Kind::SymbolTable, 66, as(OdDbTableType::RegApp)},    {Kind::RegApp, 67},
    {Kind::SymbolTable, 68, as(OdDbTableType::DimStyle)},  {Kind::DimStyle, 69},

    {Kind::Ole2Frame, 74, 0, "OLE2FRAME", "AcDbOle2Frame", 0, kStandard, OdDb::vR2000},
    {Kind::Polyline, 77, 0, "LWPOLYLINE", "AcDbPolyline", 0, kStandard, OdDb::vR2000},
    {Kind::Hatch, 78, 0, "HATCH", "AcDbHatch", 0, kStandard, OdDb::vR2000},
    {Kind::Xrecord, 79, 0, "XRECORD", "AcDbXrecord", 0, kStandard, OdDb::vR2000},
    {Kind::Placeholder, 80, 0, "ACDBPLACEHOLDER", "AcDbPlaceHolder", 0, kStandard, OdDb::vR2004},
    {Kind::Layout, 82, 0, "LAYOUT", "AcDbLayout", 0, kStandard, OdDb::vR2004},

    {Kind::Helix, 0, 0, "HELIX", "AcDbHelix", 0xFFF},
    {Kind::SubDMesh, 0, 0, "MESH", "AcDbSubDMesh", 0xFFF, "AcDbSubDMesh"},
    {Kind::MLeader, 0, 0, "MULTILEADER", "AcDbMLeader", 0x401, "ACDB_MLEADER_CLASS"},
    {Kind::ArcDimension, 0, 0, "ARC_DIMENSION", "AcDbArcDimension", 0x401},
    {Kind::RadialLargeDimension, 0, 0, "LARGE_RADIAL_DIMENSION", "AcDbRadialDimensionLarge", 0x401},
    {Kind::Table, 0, 0, "ACAD_TABLE", "AcDbTable", 0x401},
    {Kind::RasterImage, 0, 0, "IMAGE", "AcDbRasterImage", 0x87F, "ISM"},
    {Kind::Wipeout, 0, 0, "WIPEOUT", "AcDbWipeout", 0x87F, "WipeOut"},
    {Kind::Underlay, 0, as(UnderlayType::Pdf), "PDFUNDERLAY", "AcDbPdfReference", 0xFFF},
    {Kind::Underlay, 0, as(UnderlayType::Dwf), "DWFUNDERLAY", "AcDbDwfReference", 0xFFF},
    {Kind::Underlay, 0, as(UnderlayType::Dgn), "DGNUNDERLAY", "AcDbDgnReference", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Plain, "SURFACE", "AcDbSurface", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Plane, "PLANESURFACE", "AcDbPlaneSurface", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Extruded, "EXTRUDEDSURFACE", "AcDbExtrudedSurface", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Revolved, "REVOLVEDSURFACE", "AcDbRevolvedSurface", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Swept, "SWEPTSURFACE", "AcDbSweptSurface", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Lofted, "LOFTEDSURFACE", "AcDbLoftedSurface", 0xFFF},
    {Kind::Surface, 0, SurfaceData::Nurbs, "NURBSURFACE", "AcDbNurbSurface", 0xFFF},

    {Kind::DictionaryWithDefault, 0, 0, "ACDBDICTIONARYWDFLT", "AcDbDictionaryWithDefault"},
    {Kind::DictionaryVar, 0, 0, "DICTIONARYVAR", "AcDbDictionaryVar"},
    {Kind::Scale, 0, 0, "SCALE", "AcDbScale", 0x481},
    {Kind::Color, 0, 0, "DBCOLOR", "AcDbColor"},
    {Kind::PlotSettings, 0, 0, "PLOTSETTINGS", "AcDbPlotSettings"},
    {Kind::MLeaderStyle, 0, 0, "MLEADERSTYLE", "AcDbMLeaderStyle", 0xFFF, "ACDB_MLEADERSTYLE_CLASS"},
    {Kind::VisualStyle, 0, 0, "VISUALSTYLE", "AcDbVisualStyle", 0xFFF},
    {Kind::Material, 0, 0, "MATERIAL", "AcDbMaterial", 0x481},
    {Kind::ImageDefinition, 0, 0, "IMAGEDEF", "AcDbRasterImageDef", 0, "ISM"},
    {Kind::UnderlayDefinition, 0, as(UnderlayType::Pdf), "PDFDEFINITION", "AcDbPdfDefinition", 0x481},
    {Kind::UnderlayDefinition, 0, as(UnderlayType::Dwf), "DWFDEFINITION", "AcDbDwfDefinition", 0x481},
    {Kind::UnderlayDefinition, 0, as(UnderlayType::Dgn), "DGNDEFINITION", "AcDbDgnDefinition", 0x481},
    {Kind::SortentsTable, 0, 0, "SORTENTSTABLE", "AcDbSortentsTable"},
    {Kind::SpatialFilter, 0, 0, "SPATIAL_FILTER", "AcDbSpatialFilter"},
};
// clang-format on

constexpr size_t kMostVariants = kSymbolTableCount;

struct Index {
    const ObjectType* byCode[128] = {};
    const ObjectType* byKind[size_t(ObjectData::kLastKind) + 1][kMostVariants] = {};
};

constexpr Index makeIndex() {
    Index index;
    for (const ObjectType& type : kTypes) {
        if (type.code)
            index.byCode[type.code] = &type;
        index.byKind[size_t(type.kind)][type.variant] = &type;
    }
    return index;
}
constexpr Index kIndex = makeIndex();

} // namespace

const ObjectType* typeOfCode(uint16_t code) {
    return code < std::size(kIndex.byCode) ? kIndex.byCode[code] : nullptr;
}

const ObjectType* typeOfClass(const ClassData& entry) {
    // Old files have DXF names in capitals and cut short, and some programs leave out the other name.
    for (const ObjectType& type : kTypes)
        if (type.dxfName &&
            (entry.dxfName == QLatin1String(type.dxfName) || entry.className == QLatin1String(type.className)))
            return &type;
    return nullptr;
}

const ObjectType* typeOf(const ObjectData& record) {
    return kIndex.byKind[size_t(record.kind)][variantOf(record)];
}

ClassData classOfCode(uint16_t code) {
    ClassData entry;
    const ObjectType* type = typeOfCode(code);
    entry.isEntity = type ? type->isEntity() : code == 43 || code == kProxyEntity;
    switch (code) {
    case 43: entry.dxfName = "OLEFRAME"; break;
    case 76: entry.dxfName = "LONG_TRANSACTION"; break;
    case 81: entry.dxfName = "VBA_PROJECT"; break;
    case kProxyEntity: entry.dxfName = "ACAD_PROXY_ENTITY"; break;
    case kProxyObject: entry.dxfName = "ACAD_PROXY_OBJECT"; break;
    default: entry.dxfName = QStringLiteral("DWG_TYPE_%1").arg(code);
    }
    return entry;
}

} // namespace dwg
