#pragma once

#include "core/drawing/pick_record.h"
#include "kit/ed/input_tracker.h"

#include <set>

class IqView;

/// Lights up the text under the cursor while a point is asked for. It may outlive the view, but not the drawing.
class WfPickTextTracker : public OdEdPointTracker {
public:
    explicit WfPickTextTracker(const IqView& view);
    /// Picked texts stay lit, except for the one under the cursor.
    ~WfPickTextTracker() override;

    void setValue(const OdGePoint3d& point) override;

    /// Both are empty while no text is under the cursor.
    const WfPickRecord& pickedTextRecord() const { return m_current; }
    const QString& pickedString() const { return m_string; }
    /// Whether the text under the cursor stays lit when the cursor leaves it. Else it goes out at once, so that one
    /// sees that it was taken back.
    void setPickedHighlighted(bool on);

private:
    OdDbDatabase* m_database;
    WfPickRecord m_current;
    QString m_string;
    std::set<OdDbObjectIdArray> m_picked; ///< Their paths.
};
