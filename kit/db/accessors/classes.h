/*
 * Places each listed database class in the runtime class tree: a macro line ties a C++ class to
 * its direct base and to its registered name. The name is the class name with "OdDb" turned into
 * "AcDb", so OdDbCircle is found as "AcDbCircle". Bases that no line here declares, such as
 * OdDbCurve and OdDbText, come in through the includes; the others stand above their first use, so
 * a new line belongs below its base. A test for a base also accepts what derives from it, so code
 * that tells kinds apart has to ask for the derived class first.
 */
#pragma once

// The classes that nothing opens by its name: they serve to tell objects apart, and to find a class by name.

#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/accessors/text_entities.h"

OD_DB_NAMED_CLASS(OdDbLine, OdDbCurve, "AcDbLine");
OD_DB_NAMED_CLASS(OdDbCircle, OdDbCurve, "AcDbCircle");
OD_DB_NAMED_CLASS(OdDbArc, OdDbCurve, "AcDbArc");
OD_DB_NAMED_CLASS(OdDbEllipse, OdDbCurve, "AcDbEllipse");
OD_DB_NAMED_CLASS(OdDbRay, OdDbCurve, "AcDbRay");
OD_DB_NAMED_CLASS(OdDbXline, OdDbCurve, "AcDbXline");
OD_DB_NAMED_CLASS(OdDbPolyline, OdDbCurve, "AcDbPolyline");
// The older polyline kinds are siblings of OdDbPolyline, not derived from it, so a test for
// OdDbPolyline misses both of them.
OD_DB_NAMED_CLASS(OdDb2dPolyline, OdDbCurve, "AcDb2dPolyline");
OD_DB_NAMED_CLASS(OdDb3dPolyline, OdDbCurve, "AcDb3dPolyline");
// Meshes hang directly under OdDbEntity, so a cast to OdDbCurve fails for them and questions about
// area or closedness don't reach them.
OD_DB_NAMED_CLASS(OdDbPolygonMesh, OdDbEntity, "AcDbPolygonMesh");
OD_DB_NAMED_CLASS(OdDbPolyFaceMesh, OdDbEntity, "AcDbPolyFaceMesh");
// Has to precede the five vertex classes that name it as their base.
OD_DB_NAMED_CLASS(OdDbVertex, OdDbEntity, "AcDbVertex");
OD_DB_NAMED_CLASS(OdDb2dVertex, OdDbVertex, "AcDb2dVertex");
OD_DB_NAMED_CLASS(OdDb3dPolylineVertex, OdDbVertex, "AcDb3dPolylineVertex");
OD_DB_NAMED_CLASS(OdDbPolygonMeshVertex, OdDbVertex, "AcDbPolygonMeshVertex");
OD_DB_NAMED_CLASS(OdDbPolyFaceMeshVertex, OdDbVertex, "AcDbPolyFaceMeshVertex");
// A face record counts as a vertex too: a loop that accepts every OdDbVertex also gets the faces,
// which carry corner numbers and not a position.
OD_DB_NAMED_CLASS(OdDbFaceRecord, OdDbVertex, "AcDbFaceRecord");
OD_DB_NAMED_CLASS(OdDbSequenceEnd, OdDbEntity, "AcDbSequenceEnd");
OD_DB_NAMED_CLASS(OdDbSpline, OdDbCurve, "AcDbSpline");
// A helix passes a test for OdDbSpline, so ask for the helix first where the two are handled
// differently.
OD_DB_NAMED_CLASS(OdDbHelix, OdDbSpline, "AcDbHelix");
OD_DB_NAMED_CLASS(OdDbMline, OdDbEntity, "AcDbMline");

OD_DB_NAMED_CLASS(OdDbPoint, OdDbEntity, "AcDbPoint");
OD_DB_NAMED_CLASS(OdDbSolid, OdDbEntity, "AcDbSolid");
OD_DB_NAMED_CLASS(OdDbTrace, OdDbEntity, "AcDbTrace");
OD_DB_NAMED_CLASS(OdDbFace, OdDbEntity, "AcDbFace");
OD_DB_NAMED_CLASS(OdDbShape, OdDbEntity, "AcDbShape");
OD_DB_NAMED_CLASS(OdDbSubDMesh, OdDbEntity, "AcDbSubDMesh");
OD_DB_NAMED_CLASS(OdDbHatch, OdDbEntity, "AcDbHatch");
OD_DB_NAMED_CLASS(OdDbRasterImage, OdDbEntity, "AcDbRasterImage");
// A wipeout passes as a raster image; a branch for images that comes first would take it as well.
OD_DB_NAMED_CLASS(OdDbWipeout, OdDbRasterImage, "AcDbWipeout");
OD_DB_NAMED_CLASS(OdDbUnderlayReference, OdDbEntity, "AcDbUnderlayReference");
OD_DB_NAMED_CLASS(OdDbOle2Frame, OdDbEntity, "AcDbOle2Frame");
OD_DB_NAMED_CLASS(OdDbRegion, OdDbEntity, "AcDbRegion");
OD_DB_NAMED_CLASS(OdDbBody, OdDbEntity, "AcDbBody");
// Regions, bodies and 3D solids have no common base below OdDbEntity, so each needs a test of its
// own. OdDbSolid above is a sibling and not a base of this class.
OD_DB_NAMED_CLASS(OdDb3dSolid, OdDbEntity, "AcDb3dSolid");
// Base of the six surface kinds below; one test for it covers them all.
OD_DB_NAMED_CLASS(OdDbSurface, OdDbEntity, "AcDbSurface");
OD_DB_NAMED_CLASS(OdDbPlaneSurface, OdDbSurface, "AcDbPlaneSurface");
OD_DB_NAMED_CLASS(OdDbExtrudedSurface, OdDbSurface, "AcDbExtrudedSurface");
OD_DB_NAMED_CLASS(OdDbRevolvedSurface, OdDbSurface, "AcDbRevolvedSurface");
OD_DB_NAMED_CLASS(OdDbSweptSurface, OdDbSurface, "AcDbSweptSurface");
OD_DB_NAMED_CLASS(OdDbLoftedSurface, OdDbSurface, "AcDbLoftedSurface");
OD_DB_NAMED_CLASS(OdDbNurbSurface, OdDbSurface, "AcDbNurbSurface");

// Attributes and their definitions are texts, so a search for OdDbText finds them too, while
// OdDbMText is a plain entity and has to be asked for separately.
OD_DB_NAMED_CLASS(OdDbAttribute, OdDbText, "AcDbAttribute");
OD_DB_NAMED_CLASS(OdDbAttributeDefinition, OdDbText, "AcDbAttributeDefinition");
OD_DB_NAMED_CLASS(OdDbMText, OdDbEntity, "AcDbMText");
OD_DB_NAMED_CLASS(OdDbFcf, OdDbEntity, "AcDbFcf");

OD_DB_NAMED_CLASS(OdDbDimension, OdDbEntity, "AcDbDimension");
OD_DB_NAMED_CLASS(OdDbRotatedDimension, OdDbDimension, "AcDbRotatedDimension");
OD_DB_NAMED_CLASS(OdDbAlignedDimension, OdDbDimension, "AcDbAlignedDimension");
OD_DB_NAMED_CLASS(OdDbArcDimension, OdDbDimension, "AcDbArcDimension");
OD_DB_NAMED_CLASS(OdDbRadialDimension, OdDbDimension, "AcDbRadialDimension");
OD_DB_NAMED_CLASS(OdDbDiametricDimension, OdDbDimension, "AcDbDiametricDimension");
OD_DB_NAMED_CLASS(OdDbOrdinateDimension, OdDbDimension, "AcDbOrdinateDimension");
OD_DB_NAMED_CLASS(OdDb2LineAngularDimension, OdDbDimension, "AcDb2LineAngularDimension");
OD_DB_NAMED_CLASS(OdDb3PointAngularDimension, OdDbDimension, "AcDb3PointAngularDimension");
OD_DB_NAMED_CLASS(OdDbRadialDimensionLarge, OdDbDimension, "AcDbRadialDimensionLarge");
// A leader is a curve, unlike the multileader below; neither is a dimension.
OD_DB_NAMED_CLASS(OdDbLeader, OdDbCurve, "AcDbLeader");
OD_DB_NAMED_CLASS(OdDbMLeader, OdDbEntity, "AcDbMLeader");

OD_DB_NAMED_CLASS(OdDbBlockBegin, OdDbEntity, "AcDbBlockBegin");
OD_DB_NAMED_CLASS(OdDbBlockEnd, OdDbEntity, "AcDbBlockEnd");
OD_DB_NAMED_CLASS(OdDbBlockReference, OdDbEntity, "AcDbBlockReference");
// An array of inserts and a table both pass as block references, so code that is meant for simple
// inserts has to rule them out first.
OD_DB_NAMED_CLASS(OdDbMInsertBlock, OdDbBlockReference, "AcDbMInsertBlock");
OD_DB_NAMED_CLASS(OdDbTable, OdDbBlockReference, "AcDbTable");

OD_DB_NAMED_CLASS(OdDbViewport, OdDbEntity, "AcDbViewport");

// The table and its records are separate branches: the table stands directly on OdDbObject, the
// records below on OdDbSymbolTableRecord.
OD_DB_NAMED_CLASS(OdDbSymbolTable, OdDbObject, "AcDbSymbolTable");
OD_DB_NAMED_CLASS(OdDbBlockTableRecord, OdDbSymbolTableRecord, "AcDbBlockTableRecord");
OD_DB_NAMED_CLASS(OdDbDimStyleTableRecord, OdDbSymbolTableRecord, "AcDbDimStyleTableRecord");
OD_DB_NAMED_CLASS(OdDbViewportTableRecord, OdDbSymbolTableRecord, "AcDbViewportTableRecord");
OD_DB_NAMED_CLASS(OdDbUCSTableRecord, OdDbSymbolTableRecord, "AcDbUCSTableRecord");
OD_DB_NAMED_CLASS(OdDbRegAppTableRecord, OdDbSymbolTableRecord, "AcDbRegAppTableRecord");

OD_DB_NAMED_CLASS(OdDbDictionaryWithDefault, OdDbDictionary, "AcDbDictionaryWithDefault");
OD_DB_NAMED_CLASS(OdDbDictionaryVar, OdDbObject, "AcDbDictionaryVar");
OD_DB_NAMED_CLASS(OdDbXrecord, OdDbObject, "AcDbXrecord");
OD_DB_NAMED_CLASS(OdDbPlaceHolder, OdDbObject, "AcDbPlaceHolder");
OD_DB_NAMED_CLASS(OdDbGroup, OdDbObject, "AcDbGroup");
OD_DB_NAMED_CLASS(OdDbScale, OdDbObject, "AcDbScale");
OD_DB_NAMED_CLASS(OdDbColor, OdDbObject, "AcDbColor");
OD_DB_NAMED_CLASS(OdDbMlineStyle, OdDbObject, "AcDbMlineStyle");
OD_DB_NAMED_CLASS(OdDbMLeaderStyle, OdDbObject, "AcDbMLeaderStyle");
OD_DB_NAMED_CLASS(OdDbMaterial, OdDbObject, "AcDbMaterial");
OD_DB_NAMED_CLASS(OdDbRasterImageDef, OdDbObject, "AcDbRasterImageDef");
OD_DB_NAMED_CLASS(OdDbUnderlayDefinition, OdDbObject, "AcDbUnderlayDefinition");
OD_DB_NAMED_CLASS(OdDbSortentsTable, OdDbObject, "AcDbSortentsTable");
OD_DB_NAMED_CLASS(OdDbSpatialFilter, OdDbObject, "AcDbSpatialFilter");
// Has to stay above the two classes that derive from it. A test for a proxy is also true for them,
// so look for those two before treating an object as an unknown proxy.
OD_DB_NAMED_CLASS(OdDbProxyObject, OdDbObject, "AcDbProxyObject");
OD_DB_NAMED_CLASS(OdDbDimAssoc, OdDbProxyObject, "AcDbDimAssoc");
OD_DB_NAMED_CLASS(OdDbAnnotScaleObjectContextData, OdDbProxyObject, "AcDbAnnotScaleObjectContextData");
