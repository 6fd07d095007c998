#pragma once

#include "core/drawing/pick_record.h"
#include "kit/ed/input_tracker.h"

class IqView;

/// Finds the entity or mark under the cursor while a point is asked for, and lights up the entity. It may outlive the
/// view, but not the drawing.
class WfLayerTracker : public OdEdPointTracker {
public:
    explicit WfLayerTracker(const IqView& view);
    /// The entities of the list stay lit, except for the one under the cursor.
    ~WfLayerTracker() override;

    void setValue(const OdGePoint3d& point) override;
    /// Empty when nothing is there.
    WfPickRecord pickAt(const OdGePoint3d& point) const;
    /// As of the last setValue(). Before using a mark's part, call that again: the part may have been removed since.
    const WfPickRecord& currentPick() const { return m_current; }
    /// Puts the current entity on the list of those that stay lit when the cursor leaves them, or takes it off.
    void togglePick(bool add);

private:
    OdDbDatabase* m_drawing;
    WfPickRecord m_current;
    WfPickRecords m_picked;
};
