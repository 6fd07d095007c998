#pragma once

#include "kit/db/accessors/draw_order.h"
#include "kit/db/accessors/entity.h"

#include <map>

/// Takes entities apart, one level: references, hatches with several outer loops, and proxies. The pieces come into the
/// space of the entity, and are drawn in its place. What can't be taken apart stays as it is.
class WfExplodeHelper {
public:
    explicit WfExplodeHelper(OdDbDatabase& database) : m_database(database) {}

    void explodeEntities(const OdDbObjectIdArray& entities);
    int explodedCount() const { return m_explodedCount; }

private:
    using Replacements = std::map<OdDbObjectId, std::vector<OdDbReplacement>>; ///< By block.

    void explodeEach(const OdDbObjectIdArray& entities, Replacements& exploded);
    /// False when nothing was changed.
    bool explodeEntity(const OdDbEntity& entity);
    bool explodeBlockReference(const OdDbEntity& reference);
    bool splitHatch(const struct HatchData& hatch);
    bool explodeProxy(const OdDbEntity& proxy);

    OdDbDatabase& m_database;
    int m_explodedCount = 0;
};
