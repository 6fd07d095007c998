#pragma once

#include "kit/db/records/dimensions.h"
#include "kit/db/records/symbols.h"

/// What a dimension says, with formatting codes; empty when its text is suppressed.
OdString dimensionText(const DimensionData& dimension, const DimVars& vars);

/// The variables of a dimension, leader or tolerance, with all sizes multiplied by DIMSCALE.
DimVars scaledDimVars(const EntityData& entity, OdDbObjectId style);
