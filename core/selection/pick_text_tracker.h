#pragma once

#include "core/drawing/pick_record.h"
#include "kit/ed/input_tracker.h"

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
    /// Whether the text under the cursor stays lit when the cursor leaves it.
    void setPickedHighlighted(bool on);

private:
    OdDbDatabase* m_database;
    WfPickRecord m_current;
    QString m_string;
    WfPickRecords m_picked;
};
