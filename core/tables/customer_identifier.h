#pragma once

#include "core/drawing/pick_record.h"
#include "core/tables/recognition/frame.h"
#include "core/tables/recognition/options.h"
#include "kit/ge/matrix.h"

/// The sheets among the entities, with their tables, names and notes; none when no sheet is framed. `toPlane` is from
/// the world of the picks to the plane in which borders are level.
std::vector<WfTableFrame> identifyTableFrames(const WfPickRecords& entities, const OdGeMatrix3d& toPlane,
                                              const WfTableIdentifyOptions& options);
