#pragma once

#include "core/measure/trackers.h"
#include "core/quantity/marks/mark_entity.h"
#include "core/quantity/model/detail_table.h"

#include <QPointer>

/// Shows at the cursor the very mark that a click would add, by an item that is in no table.
class WfMarkTracker : public WfMeasureTracker {
public:
    WfMarkTracker(const WfToolInput& input, WfItemType::Code type);

    bool worldDraw(OdGiWorldDraw* context) const override;

protected:
    /// Gives the item what differs from the options. It has its automatic heights.
    virtual void fillItem(WfQuantityDetailItem&) const {}
    virtual void placePart(WfQuantityDetailSubItem& part, const OdGePoint3d& cursor) = 0;
    /// For figures that have no mark yet.
    virtual bool isMarkReady() const { return true; }
    void drawFigure(OdGiWorldGeometry&) const override {}

    const WfQuantityDetailItem& item() const { return m_item; }

private:
    void followCursor(const OdGePoint3d& point) final;

    QPointer<WfQuantityDetailTable> m_table;
    WfQuantityDetailItem m_item;
    WfQuantityEntityPtr m_mark;
};

/// A mark that needs two points before it can be shown; until then a line runs to the cursor.
class WfSpanTracker : public WfMarkTracker {
public:
    using WfMarkTracker::WfMarkTracker;

    const OdGePoint3dArray& points() const { return m_points; }
    void addPoint(const OdGePoint3d& point);
    std::optional<OdGePoint3d> basePoint() const override { return lastOf(m_points); }

protected:
    bool isMarkReady() const override { return m_points.size() == 2; }
    void drawFigure(OdGiWorldGeometry& geometry) const override;

private:
    bool mayComeNext(const OdGePoint3d& point) const override {
        return std::none_of(m_points.begin(), m_points.end(), [&](auto& given) { return given.isEqualTo(point); });
    }

    OdGePoint3dArray m_points;
};
