#pragma once

#include "kit/db/object_id.h"
#include "kit/ge/point.h"

class IqView;

/// Where a snap point comes from. It holds no pointer that could dangle.
struct WfSnapSource {
    OdDbObjectIdArray path; ///< Of an entity, as in a pick record.
    int itemId = 0;         ///< Of a mark.
    OdDbObjectId viewport;  ///< Through which it is seen on a sheet.

    /// Whether it is still there, and on layers that can be seen.
    bool isShown(OdDbDatabase* database) const;
};

struct WfSnapCentreEntry {
    OdGePoint3d point; ///< In the layout.
    WfSnapSource source;
};

/// The last centres that the cursor met. They are shown as crosses, so that one can leave a circle and go to its
/// centre.
class WfCentreHistory {
public:
    /// Oldest first.
    const std::vector<WfSnapCentreEntry>& entries() const { return m_entries; }
    /// False when it was known.
    bool remember(WfSnapCentreEntry entry);
    /// Forgets those of what has been erased, removed or hidden; true when there were any.
    bool prune(OdDbDatabase* database);
    /// Starts again with the first centres of what the view shows. It gives up early in a large drawing.
    void rebuild(const IqView& view);

private:
    std::vector<WfSnapCentreEntry> m_entries;
};
