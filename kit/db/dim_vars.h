#pragma once

#include "kit/db/records/symbols.h"

/// The variables that hold for a dimension, leader or tolerance: its own overrides, else its style's, else the
/// defaults.
DimVars effectiveDimVars(const EntityData& entity, OdDbObjectId style);

/// DIMTALN, which no field holds: whether the two tolerances are aligned at their decimal points, not their signs.
bool alignsTolerancesByPoint(const EntityData& entity, OdDbObjectId style);

/// The arrow blocks that DIMSAH chooses; null is the filled arrow.
OdDbObjectId firstArrow(const DimVars& vars);
OdDbObjectId secondArrow(const DimVars& vars);

DimVars metricDimVars();

/// DIMUNIT and DIMFIT of R14, which were split later.
inline constexpr int kDimUnitCode = 270, kDimFitCode = 287;

/// A variable by its group code in a dimension style: colours as their index, blocks and styles as ids. Unknown codes
/// give false, or a buffer of kRtNone.
bool setDimVar(DimVars& vars, const OdResBuf& group);
OdResBuf dimVar(const DimVars& vars, int code);

/// Whether lengths below 1 are shown in a smaller unit. DXF files have no group for this.
bool hasSubUnits(const DimVars& vars);

/// Those in all blocks. The index behind it is built on first use.
OdDbObjectIdArray dimensionsOf(const OdDbDatabase& database);

/// The measurement of a dimension from its points: a length before DIMLFAC, or radians.
double measureDimension(const struct DimensionData& dimension);
/// The same as it is shown, with DIMLFAC.
double measurementOf(const struct DimensionData& dimension, const DimVars& vars);
