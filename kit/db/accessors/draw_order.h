#pragma once

#include "kit/db/object_id.h"

/// Entities that came in the stead of another one of their block, which may be erased by now.
struct OdDbReplacement {
    OdDbObjectId entity;
    OdDbObjectIdArray successors;
};

/// Lets the successors be drawn where the entity was, in their order, and not on top of everything.
void odKeepDrawOrder(OdDbObjectId block, const std::vector<OdDbReplacement>& replacements);
