#pragma once

#include "core/tables/recognition/frame.h"
#include "core/tables/recognition/options.h"

/// Cuts the lines of a sheet into groups that hang together, one for each table, and gives them their texts. Dashed
/// ones draw no table.
void identifyRegions(WfTableFrame& frame, const WfTableIdentifyOptions& options);

/// After lines were added to a region: it takes the sheet's texts that now lie in it.
void growRegion(WfTableFrame& frame, WfTableRegion& region);
