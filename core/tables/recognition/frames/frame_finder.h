#pragma once

#include "core/tables/recognition/entity_set.h"
#include "core/tables/recognition/frame.h"

/// The sheets of a drawing in reading order: rectangles with a title block, which is known by its labels, and what is
/// marked as a frame. `lines` are those of line entities. `borderEntities` gets what draws the borders found.
std::vector<WfFrameBorder> findFrames(const WfTableEntitySet& entities, WfTableLines lines, const WfTableTexts& texts,
                                      const WfTableIdentifyOptions& options, WfEntityIds& borderEntities);
