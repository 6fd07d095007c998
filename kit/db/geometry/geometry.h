#pragma once

// The geometry of entity records. All of it only reads, and is safe on any thread.

#include "kit/db/records/blocks.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/shapes.h"
#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"
#include "kit/ge/extents.h"
#include "kit/ge/matrix.h"
#include "kit/ge/nurb_curve.h"

/// A point of the plane that has this normal, in the world.
OdGePoint3d planePointToWorld(const OdGePoint3d& point, const OdGeVector3d& normal);

OdGeCircArc3d arcOf(const CircularData& circleOrArc);
OdGeEllipArc3d ellipseOf(const EllipseData& ellipse);
/// From the control points where there are some, else through the fit points; may be empty.
OdGeNurbCurve3d nurbsOf(const SplineData& spline);
/// A heavy polyline as it is drawn: without the control vertices of a spline fit.
PolylineData lightPolylineOf(const Polyline2dData& polyline);
OdGePoint3dArray pointsOf(const Polyline3dData& polyline);
/// The line or arc from vertex `index` to the next, in the world.
std::unique_ptr<OdGeCurve3d> segmentOf(const PolylineData& polyline, size_t index);
size_t segmentCount(const PolylineData& polyline);
/// Where it is drawn widest.
double greatestWidthOf(const PolylineData& polyline);
/// The curve of a line, circle, arc, ellipse, spline, polyline or leader; null for other kinds and empty ones.
std::unique_ptr<OdGeCurve3d> curveOf(const EntityData& entity);

/// An edge of a hatch loop as it is stored, in the hatch's plane at z = 0.
std::unique_ptr<OdGeCurve3d> curveOf(const HatchEdgeData& edge);
/// The rings of a hatch loop that isn't a polyline, as edges that each start where the last one ends. Some programs
/// store them in any order and turned, or an area and its islands as one loop.
std::vector<std::vector<std::unique_ptr<OdGeCurve3d>>> ringsOf(const HatchLoopData& loop);
/// A loop as a polygon in the hatch's plane, its first point not repeated.
OdGePoint2dArray polygonOf(const HatchLoopData& loop, double deviation);
/// The boxes around texts that the hatch leaves out, in its plane. They only take away: those flagged so that lie
/// elsewhere are no part of it.
std::vector<OdGePoint2dArray> textBoxesOf(const HatchData& hatch);
/// Areas that lie inside more of the others don't count.
int deepestAreaOf(const HatchData& hatch);
/// All loops but those around texts and inner ones that the style leaves out. Their flags would tell, but few programs
/// set them.
std::vector<const HatchLoopData*> filledLoopsOf(const HatchData& hatch);
/// What the hatch covers, islands taken off by its style.
double areaOf(const HatchData& hatch);

/// The width and height of a paragraph as it is laid out, whatever the program that saved it had measured.
OdGeVector2d sizeOf(const struct MTextData& paragraph, const OdDbDatabase* database);

/// What follows from the axis, the start and the turns of a helix.
struct HelixShape {
    double height = 0, baseRadius = 0;
    double slope = 0; ///< Of the middle turn; radians.
};
HelixShape shapeOf(const HelixData& helix);

/// The clip boundary in the world, else the four corners.
OdGePoint3dArray outlineOf(const RasterImageData& image);

/// From the block's coordinates to those of the reference's space; of a multiple insert, for one of its cells.
OdGeMatrix3d blockTransformOf(const BlockReferenceData& reference, int column = 0, int row = 0);
/// A file may ask for any number of cells; no more of a multiple insert are drawn.
inline constexpr int kMostArrayCells = 1'000'000;

/// From the coordinates of a dimension's block to those of its space.
OdGeMatrix3d blockTransformOf(const struct DimensionData& dimension);
/// The line between its extension lines, or across its circle; nothing when it is bent or has none.
std::optional<OdGeLineSeg3d> dimensionLineOf(const struct DimensionData& dimension);
/// False when the text goes where the dimension's style puts it.
bool isTextPlaced(const struct DimensionData& dimension);

/// Three rows of four as a matrix; an empty list is the identity.
OdGeMatrix3d matrixOfRows(OdSpan<const double> rows);

/// The box of an entity in the coordinates of its block; not valid for what is empty or infinite.
OdGeExtents3d extentsOf(const EntityData& entity, const OdDbDatabase* database);
/// The box of a block's visible entities, without external references.
OdGeExtents3d extentsOfBlock(OdDbObjectId block);
/// Without what lies many times as far away as most of it: a single stray point makes a plan as wide as a country.
OdGeExtents3d mainExtentsOfBlock(OdDbObjectId block);
