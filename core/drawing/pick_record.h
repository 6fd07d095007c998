#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/db/records/record.h"
#include "kit/gs/selection.h"

class WfQuantityDetailSubItem;

/// One thing that was hit in a view: an entity with the way to it, or a mark. A value.
struct WfPickRecord {
    /// The entity, then the block and the reference that hold it, outwards, and last the block of the space.
    OdDbObjectIdArray path;
    int64_t gsMarker = 0;
    /// From the entity's block to the world of the Gs view that found it; absent outside references, since a window
    /// may find a million entities.
    Rare<OdGeMatrix3d> transform;
    /// Null for a mark and in an empty record. It keeps the drawing alive, and may be erased meanwhile.
    OdDbEntityPtr entity;
    /// Of a mark. It dangles once the part is removed, so don't keep it while events run.
    WfQuantityDetailSubItem* subItem = nullptr;
    /// The Gs view in the device; -1 is the active one.
    int viewportIndex = -1;

    void setFromPathNode(const OdGiPathNode& node);
    /// Lets it stand for the entity that lies directly in the space: a whole reference or dimension.
    void setTopLevelEntity();
    /// Whether it is a piece of one. Its lines tell of lengths, and are none of the drawn thing.
    bool isInDimension() const;
    /// Lets such a piece stand for the dimension.
    void setDimension();
    OdDbObjectId entityId() const { return entity ? entity->objectId() : OdDbObjectId(); }
    /// The same part or, when this has none, the same entity.
    bool isSamePick(const WfPickRecord& other) const;
    /// Lights up the entity in this one place; of a dimension's piece, the dimension.
    void highlight(bool on) const;
};

using WfPickRecords = std::vector<WfPickRecord>;

/// Of the path of a record.
struct WfPathHash {
    size_t operator()(const OdDbObjectIdArray& path) const;
};

OdDbObjectIdArray entitiesOf(const WfPickRecords& records);
bool containsPick(const WfPickRecords& records, const WfPickRecord& record);
void removePick(WfPickRecords& records, const WfPickRecord& record);

/// False for marks and other transient drawables.
bool isDrawingEntity(const OdGiPathNode& node);

/// The base of reactors that collect records.
class WfSelectBaseReactor : public OdGsSelectionReactor {
public:
    WfPickRecords records;
};
