#pragma once

#include "kit/db/object_id.h"

/// An entity, or a part of one, as seen through the block references around it.
class OdDbFullSubentPath {
public:
    OdDbObjectIdArray objectIds; ///< Outermost first.
    int32_t subentType = 0;      ///< 0 with index 0 stands for the whole entity.
    int64_t subentIndex = 0;

    friend bool operator==(const OdDbFullSubentPath& a, const OdDbFullSubentPath& b) {
        return a.objectIds == b.objectIds && a.subentType == b.subentType && a.subentIndex == b.subentIndex;
    }
};
