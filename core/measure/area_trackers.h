#pragma once

#include "core/measure/trackers.h"

/// An area that two points define, as the next click would record it.
class WfMeasureShapeTracker : public WfMeasureTracker {
public:
    using WfMeasureTracker::WfMeasureTracker;

    const std::optional<OdGePoint3d>& firstPoint() const { return m_first; }
    void setFirstPoint(const std::optional<OdGePoint3d>& point);
    virtual WfPolygon2d outlineTo(const OdGePoint3d& second) const = 0;
    std::optional<OdGePoint3d> basePoint() const override { return m_first; }

private:
    bool mayComeNext(const OdGePoint3d& point) const override { return !m_first || !m_first->isEqualTo(point); }
    void drawFigure(OdGiWorldGeometry& geometry) const override;

    std::optional<OdGePoint3d> m_first;
};

/// From corner to corner, upright on the screen.
class WfMeasureRectTracker : public WfMeasureShapeTracker {
public:
    using WfMeasureShapeTracker::WfMeasureShapeTracker;

    WfPolygon2d outlineTo(const OdGePoint3d& second) const override;
};

/// From the centre to a point of the circle.
class WfMeasureCircleTracker : public WfMeasureShapeTracker {
public:
    using WfMeasureShapeTracker::WfMeasureShapeTracker;

    WfPolygon2d outlineTo(const OdGePoint3d& second) const override;
};

/// Lights up the closed outline of the drawing that a click would pick: none that is taken.
class WfMeasurePickAreaTraker2 : public WfMeasureTracker {
public:
    /// It is also told below which length nothing is measured there.
    using AreaCheck = std::function<bool(const WfPolygon2d&, double shortest)>;

    WfMeasurePickAreaTraker2(const WfToolInput& input, AreaCheck isTaken)
        : WfMeasureTracker(input), m_isTaken(std::move(isTaken)) {}

    std::optional<WfPolygon2d> outlineAt(const OdGePoint3d& point, WfElevationCheck* elevation) const;

private:
    void followCursor(const OdGePoint3d& point) override;
    void drawFigure(OdGiWorldGeometry& geometry) const override;

    const AreaCheck m_isTaken;
    std::optional<WfPolygon2d> m_underCursor;
};
