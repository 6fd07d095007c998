/*
 * Maps between the ways a DWG file names an object and the kinds of record. One index, built on
 * first use from kFixedTypes and kFileClasses, has a slot for each pair of kind and variant; the
 * lookups by code, by class and by record return pointers into it. So equal types have equal
 * addresses, and WritePlan uses these as keys. Where a code has no record, classOfCode() makes up
 * a class for it.
 */
#include "kit/dwg/objects/object_types.h"

#include "kit/db/exchange/file_classes.h"
#include "kit/db/records/symbols.h"

namespace dwg {
namespace {

using Kind = OdDbKind;

template <class Enum> constexpr uint8_t as(Enum variant) {
    return uint8_t(variant);
}

// clang-format off
constexpr ObjectType kFixedTypes[] = {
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

    {Kind::Ole2Frame, 74, 0, OdDb::vR2000}, {Kind::Polyline, 77, 0, OdDb::vR2000}, {Kind::Hatch, 78, 0, OdDb::vR2000},
    {Kind::Xrecord, 79, 0, OdDb::vR2000}, {Kind::Placeholder, 80, 0, OdDb::vR2004}, {Kind::Layout, 82, 0, OdDb::vR2004},
};
// clang-format on

constexpr size_t kMostVariants = kSymbolTableCount;

// Both loops write to the slots of byKind, and byCode points into them, so an index must not be
// copied or moved. Fixed types go first, since the second loop takes over their code and
// codeSince.
struct Index {
    Index() {
        for (const ObjectType& type : kFixedTypes)
            byCode[type.code] = &(at(type.kind, type.variant) = type);
        for (const FileClassRow& row : kFileClasses) {
            ObjectType& type = at(row.kind, row.variant);
            // Adds the class without losing the code: Layout, for one, keeps 82 and vR2004, so it
            // goes by class in R2000 and by code from R2004 on. A kind without a fixed type has
            // code 0 here.
            type = {row.kind, type.code, row.variant, type.codeSince, &row};
        }
    }
    ObjectType& at(OdDbKind kind, uint8_t variant) { return byKind[size_t(kind)][variant]; }

    // The fixed codes end at 82; a gap such as 43 stays null.
    const ObjectType* byCode[128] = {};
    ObjectType byKind[size_t(ObjectData::kLastKind) + 1][kMostVariants] = {};
};

// A local static is built once even when several threads ask first, and after that the slots are
// just read.
Index& types() {
    static Index index;
    return index;
}

} // namespace

const ObjectType* typeOfCode(uint16_t code) {
    return code < std::size(types().byCode) ? types().byCode[code] : nullptr;
}

bool isViewportReference(const ClassData& entry) {
    return entry.dxfName == "ACIDBLOCKREFERENCE" || entry.dxfName == "ACDBVIEWREPBLOCKREFERENCE";
}

// The first row in which either name matches wins. References with a viewport are caught before
// the rows and pass as plain block references; decodeKnown() tells them apart again by their
// class.
const ObjectType* typeOfClass(const ClassData& entry) {
    if (isViewportReference(entry))
        return &types().at(OdDbKind::BlockReference, 0);
    // Old files have DXF names cut short, and some programs leave out the other name.
    for (const FileClassRow& row : kFileClasses)
        if (entry.dxfName == QLatin1String(row.dxfName) || entry.className == QLatin1String(row.className))
            return &types().at(row.kind, row.variant);
    return nullptr;
}

const ObjectType* typeOf(const ObjectData& record) {
    const ObjectType& type = types().at(record.kind, variantOf(record));
    // A slot that neither loop filled has code 0 and no class, so a file has no way to name that
    // kind by itself.
    return type.code || type.fileClass ? &type : nullptr;
}

ClassData classOfCode(uint16_t code) {
    ClassData entry;
    const ObjectType* type = typeOfCode(code);
    // A code can have a type and still come here, when its fields didn't fit: 19 gives an entity
    // with the name DWG_TYPE_19. Of the codes without a type, 43 and kProxyEntity count as
    // entities.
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
