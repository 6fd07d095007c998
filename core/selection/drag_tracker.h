#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/ed/graph_tracker.h"

#include <map>

class WfGripManager;

/// Drags the hot grips of entities from a base point. Copies follow the cursor; the drawing changes only with
/// setDragPoint(), so dropping the tracker is all that an abort takes.
class OdqDragTracker : public GraphTrackerBase {
public:
    OdqDragTracker(const WfGripManager& grips, const OdGePoint3d& basePoint, OdGsModel* model);

    /// False when nothing is dragged.
    bool setDragPoint(const OdGePoint3d& point);

    void setValue(const OdGePoint3d& point) override;
    std::optional<OdGePoint3d> basePoint() const override { return m_basePoint; }
    bool worldDraw(OdGiWorldDraw* context) const override;

private:
    OdGePoint3d m_basePoint;
    std::map<OdDbObjectId, std::vector<size_t>> m_draggedGrips;
    std::vector<OdDbEntityPtr> m_previews;
};
