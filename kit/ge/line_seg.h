/*
 * Straight segments in space, as one kind of curve, and in the plane, as a small class of its own.
 * Both are just two end points, from which everything else is worked out on demand, so there is
 * nothing to update when they change. Projection comes in two steps: `paramOf` works on the
 * endless line, and the closest-point methods clamp its result to the segment.
 */
#pragma once

#include "kit/ge/curve.h"

#include <optional>

/// The parameter runs from 0 at the start to 1 at the end.
class OdGeLineSeg3d : public OdGeCurve3d {
public:
    OdGeLineSeg3d() = default;
    OdGeLineSeg3d(const OdGePoint3d& start, const OdGePoint3d& end) : m_start(start), m_end(end) {}

    // The zero vector is the fallback for a segment without length, so check for it before relying
    // on a unit vector.
    OdGeVector3d direction() const { return (m_end - m_start).normalOr({}); }
    /// Of the point's foot on the endless line; 0 for a segment without length.
    double paramOf(const OdGePoint3d& point) const;
    /// Nothing for parallel segments, even if they overlap.
    std::optional<OdGePoint3d> intersectWith(const OdGeLineSeg3d& other, const OdGeTol& tol = OdGeContext::gTol) const;

    OdGe::EntityId type() const override { return OdGe::kLineSeg3d; }
    std::unique_ptr<OdGeCurve3d> copy() const override { return std::make_unique<OdGeLineSeg3d>(*this); }
    void transformBy(const OdGeMatrix3d& matrix) override;
    OdGeInterval interval() const override { return {0, 1}; }
    // At 1 the stored end is returned as it is, so that rounding can't open a gap to a curve that
    // starts there.
    OdGePoint3d evalPoint(double param) const override { return param == 1 ? m_end : odLerp(m_start, m_end, param); }
    // The derivative by the parameter, not a unit vector: its length is that of the segment.
    OdGeVector3d evalTangent(double) const override { return m_end - m_start; }
    void appendSamplePoints(double deviation, OdGePoint3dArray& points) const override;
    double length() const override { return m_start.distanceTo(m_end); }
    OdGeExtents3d extents() const override;
    double closestParamTo(const OdGePoint3d& point) const override { return std::clamp(paramOf(point), 0.0, 1.0); }

private:
    OdGePoint3d m_start, m_end;
};

/// The same in the plane.
class OdGeLineSeg2d {
public:
    OdGeLineSeg2d() = default;
    OdGeLineSeg2d(const OdGePoint2d& start, const OdGePoint2d& end) : m_start(start), m_end(end) {}

    const OdGePoint2d& startPoint() const { return m_start; }
    const OdGePoint2d& endPoint() const { return m_end; }
    double length() const { return m_start.distanceTo(m_end); }
    // Not clamped: a parameter below 0 or above 1 gives a point on the line beyond the ends.
    OdGePoint2d evalPoint(double param) const { return odLerp(m_start, m_end, param); }
    double paramOf(const OdGePoint2d& point) const {
        const OdGeVector2d way = m_end - m_start;
        return way.lengthSqrd() > 0 ? (point - m_start).dotProduct(way) / way.lengthSqrd() : 0;
    }
    // For (0, 0) to (4, 0) and the point (6, 3), the parameter is 24 / 16 = 1.5, clamped to 1, so
    // the closest point is the end (4, 0).
    OdGePoint2d closestPointTo(const OdGePoint2d& point) const {
        return evalPoint(std::clamp(paramOf(point), 0.0, 1.0));
    }
    double distanceTo(const OdGePoint2d& point) const { return closestPointTo(point).distanceTo(point); }
    bool isOn(const OdGePoint2d& point, const OdGeTol& tol = OdGeContext::gTol) const {
        // The tolerance is taken at the point's distance from the origin, since coordinates far
        // out carry larger rounding errors.
        return distanceTo(point) <= tol.equalPointAt(point.asVector().length());
    }
    std::optional<OdGePoint2d> intersectWith(const OdGeLineSeg2d& other, const OdGeTol& tol = OdGeContext::gTol) const;
    OdGeLineSeg3d convert3d() const { return {OdGePoint3d(m_start), OdGePoint3d(m_end)}; }

private:
    OdGePoint2d m_start, m_end;
};
