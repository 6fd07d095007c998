// The names and the accessor class of each kind of record.

#include "kit/db/accessors/classes.h"
#include "kit/db/database_p.h"

namespace {

// One kind's names, class and two factories: makeAccessor is given no record, while construct
// makes a new record and wraps it. Rows hold plain pointers, so the tables are compile-time
// constants.
struct KindRow {
    OdDbKind kind;
    const char* name;
    const char* dxfName;
    OdRxClass* rxClass;
    OdDbObjectPtr (*makeAccessor)();
    OdRxClass::Constructor construct;
};

// The kind is a template argument because the lambdas must turn into plain function pointers,
// which can't carry a captured value.
template <class Class, OdDbKind kind> constexpr KindRow row(const char* name, const char* dxfName) {
    return {kind,
            name,
            dxfName,
            &Class::s_rxClass,
            [] { return OdDbObjectPtr(odCreate<Class>()); },
            [] { return OdRxObjectPtr(OdDbObject::fromRecord(makeRecord(kind))); }};
}

// Indexed by kind, so a new kind needs its row at the place of its enumerator: Line is 0, Circle
// 1, Arc 2. DXF names are not unique, as POLYLINE stands for four kinds.
constexpr KindRow kKinds[] = {
    row<OdDbLine, OdDbKind::Line>("Line", "LINE"),
    row<OdDbCircle, OdDbKind::Circle>("Circle", "CIRCLE"),
    row<OdDbArc, OdDbKind::Arc>("Arc", "ARC"),
    row<OdDbEllipse, OdDbKind::Ellipse>("Ellipse", "ELLIPSE"),
    row<OdDbRay, OdDbKind::Ray>("Ray", "RAY"),
    row<OdDbXline, OdDbKind::Xline>("Xline", "XLINE"),
    row<OdDbPolyline, OdDbKind::Polyline>("Polyline", "LWPOLYLINE"),
    row<OdDbSpline, OdDbKind::Spline>("Spline", "SPLINE"),
    row<OdDbHelix, OdDbKind::Helix>("Helix", "HELIX"),
    row<OdDbLeader, OdDbKind::Leader>("Leader", "LEADER"),
    row<OdDb2dPolyline, OdDbKind::Polyline2d>("Polyline2d", "POLYLINE"),
    row<OdDb3dPolyline, OdDbKind::Polyline3d>("Polyline3d", "POLYLINE"),
    row<OdDbPolygonMesh, OdDbKind::PolygonMesh>("PolygonMesh", "POLYLINE"),
    row<OdDbPolyFaceMesh, OdDbKind::PolyFaceMesh>("PolyFaceMesh", "POLYLINE"),
    row<OdDb2dVertex, OdDbKind::Vertex2d>("Vertex2d", "VERTEX"),
    row<OdDb3dPolylineVertex, OdDbKind::Vertex3d>("Vertex3d", "VERTEX"),
    row<OdDbPolygonMeshVertex, OdDbKind::PolygonMeshVertex>("PolygonMeshVertex", "VERTEX"),
    row<OdDbPolyFaceMeshVertex, OdDbKind::PolyFaceMeshVertex>("PolyFaceMeshVertex", "VERTEX"),
    row<OdDbFaceRecord, OdDbKind::FaceRecord>("FaceRecord", "VERTEX"),
    row<OdDbSequenceEnd, OdDbKind::SequenceEnd>("SequenceEnd", "SEQEND"),
    row<OdDbBlockBegin, OdDbKind::BlockBegin>("BlockBegin", "BLOCK"),
    row<OdDbBlockEnd, OdDbKind::BlockEnd>("BlockEnd", "ENDBLK"),
    row<OdDbPoint, OdDbKind::Point>("Point", "POINT"),
    row<OdDbSolid, OdDbKind::Solid>("Solid", "SOLID"),
    row<OdDbTrace, OdDbKind::Trace>("Trace", "TRACE"),
    row<OdDbFace, OdDbKind::Face>("Face", "3DFACE"),
    row<OdDbShape, OdDbKind::Shape>("Shape", "SHAPE"),
    row<OdDbMline, OdDbKind::Mline>("Mline", "MLINE"),
    row<OdDbSubDMesh, OdDbKind::SubDMesh>("SubDMesh", "MESH"),
    row<OdDbHatch, OdDbKind::Hatch>("Hatch", "HATCH"),
    row<OdDbText, OdDbKind::Text>("Text", "TEXT"),
    row<OdDbAttribute, OdDbKind::Attribute>("Attribute", "ATTRIB"),
    row<OdDbAttributeDefinition, OdDbKind::AttributeDefinition>("AttributeDefinition", "ATTDEF"),
    row<OdDbMText, OdDbKind::MText>("MText", "MTEXT"),
    row<OdDbFcf, OdDbKind::Tolerance>("Tolerance", "TOLERANCE"),
    row<OdDbMLeader, OdDbKind::MLeader>("MLeader", "MULTILEADER"),
    row<OdDbRotatedDimension, OdDbKind::RotatedDimension>("RotatedDimension", "DIMENSION"),
    row<OdDbAlignedDimension, OdDbKind::AlignedDimension>("AlignedDimension", "DIMENSION"),
    row<OdDb2LineAngularDimension, OdDbKind::Angular2LineDimension>("Angular2LineDimension", "DIMENSION"),
    row<OdDb3PointAngularDimension, OdDbKind::Angular3PointDimension>("Angular3PointDimension", "DIMENSION"),
    row<OdDbArcDimension, OdDbKind::ArcDimension>("ArcDimension", "ARC_DIMENSION"),
    row<OdDbRadialDimension, OdDbKind::RadialDimension>("RadialDimension", "DIMENSION"),
    row<OdDbDiametricDimension, OdDbKind::DiametricDimension>("DiametricDimension", "DIMENSION"),
    row<OdDbRadialDimensionLarge, OdDbKind::RadialLargeDimension>("RadialLargeDimension", "LARGE_RADIAL_DIMENSION"),
    row<OdDbOrdinateDimension, OdDbKind::OrdinateDimension>("OrdinateDimension", "DIMENSION"),
    row<OdDbBlockReference, OdDbKind::BlockReference>("BlockReference", "INSERT"),
    row<OdDbMInsertBlock, OdDbKind::MInsertBlock>("MInsertBlock", "INSERT"),
    row<OdDbTable, OdDbKind::Table>("Table", "ACAD_TABLE"),
    row<OdDbRasterImage, OdDbKind::RasterImage>("RasterImage", "IMAGE"),
    row<OdDbWipeout, OdDbKind::Wipeout>("Wipeout", "WIPEOUT"),
    row<OdDbUnderlayReference, OdDbKind::Underlay>("Underlay", "UNDERLAY"),
    row<OdDbOle2Frame, OdDbKind::Ole2Frame>("Ole2Frame", "OLE2FRAME"),
    row<OdDbViewport, OdDbKind::Viewport>("Viewport", "VIEWPORT"),
    row<OdDbRegion, OdDbKind::Region>("Region", "REGION"),
    row<OdDbBody, OdDbKind::Body>("Body", "BODY"),
    row<OdDb3dSolid, OdDbKind::Solid3d>("Solid3d", "3DSOLID"),
    row<OdDbSurface, OdDbKind::Surface>("Surface", "SURFACE"),
    row<OdDbProxyEntity, OdDbKind::ProxyEntity>("ProxyEntity", "ACAD_PROXY_ENTITY"),
    row<OdDbSymbolTable, OdDbKind::SymbolTable>("SymbolTable", "TABLE"),
    row<OdDbBlockTableRecord, OdDbKind::BlockRecord>("BlockRecord", "BLOCK_RECORD"),
    row<OdDbLayerTableRecord, OdDbKind::Layer>("Layer", "LAYER"),
    row<OdDbLinetypeTableRecord, OdDbKind::Linetype>("Linetype", "LTYPE"),
    row<OdDbTextStyleTableRecord, OdDbKind::TextStyle>("TextStyle", "STYLE"),
    row<OdDbDimStyleTableRecord, OdDbKind::DimStyle>("DimStyle", "DIMSTYLE"),
    row<OdDbViewTableRecord, OdDbKind::View>("View", "VIEW"),
    row<OdDbViewportTableRecord, OdDbKind::ViewportRecord>("ViewportRecord", "VPORT"),
    row<OdDbUCSTableRecord, OdDbKind::Ucs>("Ucs", "UCS"),
    row<OdDbRegAppTableRecord, OdDbKind::RegApp>("RegApp", "APPID"),
    row<OdDbDictionary, OdDbKind::Dictionary>("Dictionary", "DICTIONARY"),
    row<OdDbDictionaryWithDefault, OdDbKind::DictionaryWithDefault>("DictionaryWithDefault", "ACDBDICTIONARYWDFLT"),
    row<OdDbDictionaryVar, OdDbKind::DictionaryVar>("DictionaryVar", "DICTIONARYVAR"),
    row<OdDbXrecord, OdDbKind::Xrecord>("Xrecord", "XRECORD"),
    row<OdDbPlaceHolder, OdDbKind::Placeholder>("Placeholder", "ACDBPLACEHOLDER"),
    row<OdDbGroup, OdDbKind::Group>("Group", "GROUP"),
    row<OdDbScale, OdDbKind::Scale>("Scale", "SCALE"),
    row<OdDbColor, OdDbKind::Color>("Color", "DBCOLOR"),
    row<OdDbPlotSettings, OdDbKind::PlotSettings>("PlotSettings", "PLOTSETTINGS"),
    row<OdDbLayout, OdDbKind::Layout>("Layout", "LAYOUT"),
    row<OdDbMlineStyle, OdDbKind::MlineStyle>("MlineStyle", "MLINESTYLE"),
    row<OdDbMLeaderStyle, OdDbKind::MLeaderStyle>("MLeaderStyle", "MLEADERSTYLE"),
    row<OdDbVisualStyle, OdDbKind::VisualStyle>("VisualStyle", "VISUALSTYLE"),
    row<OdDbMaterial, OdDbKind::Material>("Material", "MATERIAL"),
    row<OdDbRasterImageDef, OdDbKind::ImageDefinition>("ImageDefinition", "IMAGEDEF"),
    row<OdDbUnderlayDefinition, OdDbKind::UnderlayDefinition>("UnderlayDefinition", "DEFINITION"),
    row<OdDbSortentsTable, OdDbKind::SortentsTable>("SortentsTable", "SORTENTSTABLE"),
    row<OdDbSpatialFilter, OdDbKind::SpatialFilter>("SpatialFilter", "SPATIAL_FILTER"),
    row<OdDbProxyObject, OdDbKind::ProxyObject>("ProxyObject", "ACAD_PROXY_OBJECT"),
    row<OdDbObject, OdDbKind::Header>("Header", "HEADER"),
};

// Checks at compile time what the unchecked lookups in rowOf() and kindName() rely on. Without the
// Circle row, Arc with value 2 would stand at index 1 and the build would stop.
constexpr bool isInOrderOfKinds() {
    for (size_t index = 0; index < std::size(kKinds); ++index)
        if (size_t(kKinds[index].kind) != index)
            return false;
    // The loop can't notice rows missing at the end, so the count is compared with the last kind,
    // which counts from 0.
    return std::size(kKinds) == size_t(ObjectData::kLastKind) + 1;
}
static_assert(isInOrderOfKinds());

/// By SurfaceData::Type.
constexpr KindRow kSurfaces[] = {
    row<OdDbSurface, OdDbKind::Surface>("", "SURFACE"),
    row<OdDbPlaneSurface, OdDbKind::Surface>("", "PLANESURFACE"),
    row<OdDbExtrudedSurface, OdDbKind::Surface>("", "EXTRUDEDSURFACE"),
    row<OdDbRevolvedSurface, OdDbKind::Surface>("", "REVOLVEDSURFACE"),
    row<OdDbSweptSurface, OdDbKind::Surface>("", "SWEPTSURFACE"),
    row<OdDbLoftedSurface, OdDbKind::Surface>("", "LOFTEDSURFACE"),
    row<OdDbNurbSurface, OdDbKind::Surface>("", "NURBSURFACE"),
};

/// Classes that are only carried, yet have an accessor of their own. Their DXF name ends as given here.
constexpr KindRow kCarried[] = {
    row<OdDbArcAlignedText, OdDbKind::ProxyEntity>("", "ARCALIGNEDTEXT"),
    row<OdDbDimAssoc, OdDbKind::ProxyObject>("", "DIMASSOC"),
    row<OdDbAnnotScaleObjectContextData, OdDbKind::ProxyObject>("", "OBJECTCONTEXTDATA_CLASS"),
};

// Points into the record, so the result lasts no longer than it. Null for a record that is no
// proxy; a proxy's class may still have an empty name.
const ClassData* originalClassOf(const ObjectData& record) {
    if (const auto* entity = record.as<ProxyEntityData>())
        return &entity->originalClass;
    if (const auto* object = record.as<ProxyObjectData>())
        return &object->originalClass;
    return nullptr;
}

// Picks the most special row for a record: by surface type, then by the original class of a proxy,
// then by kind. The row lies in a constant table and stays valid.
const KindRow& rowOf(const ObjectData& record) {
    // A type past the last of the 7 rows falls through to the general row, so such a surface still
    // gets OdDbSurface.
    if (const auto* surface = record.as<SurfaceData>(); surface && surface->type < std::size(kSurfaces))
        return kSurfaces[surface->type];
    // Names are compared from the end and with regard to case, so one row serves a family: a name
    // such as ACDB_TEXTOBJECTCONTEXTDATA_CLASS ends in OBJECTCONTEXTDATA_CLASS. The kind must
    // match too, so a proxy object never gets an entity's accessor.
    if (const ClassData* original = originalClassOf(record))
        for (const KindRow& carried : kCarried)
            if (carried.kind == record.kind && original->dxfName.endsWith(QLatin1String(carried.dxfName)))
                return carried;
    // Also taken by proxies whose class has no accessor of its own: they get OdDbProxyEntity or
    // OdDbProxyObject.
    return kKinds[size_t(record.kind)];
}

// The one list for both registering and unregistering, so the two can't drift apart. Each class
// comes up once, though the tables overlap.
template <class Use> void forEachClass(Use use) {
    // The Header row carries OdDbObject, the general base, so its constructor is withheld: making
    // an object by that class would otherwise create a header record.
    for (const KindRow& kind : kKinds)
        use(kind.rxClass, kind.kind == OdDbKind::Header ? nullptr : kind.construct);
    // The first surface row repeats OdDbSurface, which came with the kinds, so it is skipped. The
    // others get no constructor, because theirs know only the kind: one for OdDbPlaneSurface would
    // call makeRecord() just as OdDbSurface does, without the type.
    for (const auto rows : {OdSpan<const KindRow>(kSurfaces).subspan(1), OdSpan<const KindRow>(kCarried)})
        for (const KindRow& special : rows)
            use(special.rxClass, nullptr);
    // Base classes that rowOf() never returns. They come after classes derived from them,
    // OdDbEntity after OdDbBlockReference for one, so registerClass() can't count on a registered
    // base.
    for (OdRxClass* base : {OdDbDatabase::desc(), OdDbEntity::desc(), OdDbCurve::desc(), OdDbVertex::desc(),
                            OdDbDimension::desc(), OdDbSymbolTableRecord::desc()})
        use(base, nullptr);
}

const char* underlayPrefix(UnderlayType type) {
    return type == UnderlayType::Pdf ? "PDF" : type == UnderlayType::Dwf ? "DWF" : "DGN";
}

} // namespace

// Reads the table without a check, so the kind must be one that has a row. Surfaces of every type
// are called Surface.
const char* kindName(OdDbKind kind) {
    return kKinds[size_t(kind)].name;
}

OdString dxfName(const ObjectData& record) {
    // Comes first because a carried row may hold only the end of the name. A proxy with an empty
    // name goes on and gets ACAD_PROXY_ENTITY or ACAD_PROXY_OBJECT.
    if (const ClassData* original = originalClassOf(record); original && !original->dxfName.isEmpty())
        return original->dxfName;
    const OdString name = rowOf(record).dxfName;
    // The table has only the common end, so a Pdf underlay gives PDF and UNDERLAY, joined to
    // PDFUNDERLAY.
    if (const auto* underlay = record.as<UnderlayData>())
        return underlayPrefix(underlay->type) + name;
    if (const auto* definition = record.as<UnderlayDefinitionData>())
        return underlayPrefix(definition->type) + name;
    return name;
}

OdRxClass* odDbClassOf(const ObjectData& record) {
    return rowOf(record).rxClass;
}

// The record only chooses the class; it is not handed to the new accessor, so tying the two is
// left to the caller.
OdDbObjectPtr makeAccessor(const ObjectData& record) {
    return rowOf(record).makeAccessor();
}

// Surface subtypes, carried classes and bases are registered with a null constructor, as is
// OdDbObject.
void odDbRegisterClasses() {
    forEachClass([](OdRxClass* rxClass, OdRxClass::Constructor construct) { rxClass->registerClass(construct); });
}

// Runs in the same order as registering, not in reverse, so OdDbBlockReference goes before its
// base OdDbEntity.
void odDbUnregisterClasses() {
    forEachClass([](OdRxClass* rxClass, OdRxClass::Constructor) { rxClass->unregisterClass(); });
}
