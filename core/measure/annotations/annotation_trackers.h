#pragma once

#include "core/measure/mark_tracker.h"

/// A free-hand stroke. Whoever starts it while a button is held gets all that the pointer passes.
class WfCustomDimensionTracker : public WfMarkTracker {
public:
    WfCustomDimensionTracker(const WfToolInput& input, const OdGePoint3d& start)
        : WfMarkTracker(input, WfItemType::marker), m_stroke{start} {}

    const OdGePoint3dArray& stroke() const { return m_stroke; }

private:
    void placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) override;

    OdGePoint3dArray m_stroke;
};

/// A line from the first point, then the dimension as it lies at the cursor.
class WfLinearDimensionTracker : public WfSpanTracker {
public:
    explicit WfLinearDimensionTracker(const WfToolInput& input) : WfSpanTracker(input, WfItemType::linearDimension) {}

    /// What was shown last.
    const WfLinearDimensionData& dimensionData() const { return m_data; }

    bool worldDraw(OdGiWorldDraw* context) const override;

private:
    void fillItem(WfQuantityDetailItem& item) const override;
    void placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) override;

    WfLinearDimensionData m_data;
    bool m_isOriented = false;
};

class WfTextDimensionTracker : public WfMarkTracker {
public:
    WfTextDimensionTracker(const WfToolInput& input, const QString& text)
        : WfMarkTracker(input, WfItemType::text), m_text(text) {}

private:
    void placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) override;

    QString m_text;
};
