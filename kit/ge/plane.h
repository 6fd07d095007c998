#pragma once

#include "kit/ge/point.h"

#include <optional>

/// An endless plane; the world's xy plane by default. Without a usable normal it lies level.
class OdGePlane {
public:
    OdGePlane() = default;
    OdGePlane(const OdGePoint3d& origin, const OdGeVector3d& normal);
    OdGePlane(const OdGePoint3d& origin, const OdGeVector3d& uAxis, const OdGeVector3d& vAxis)
        : OdGePlane(origin, uAxis.crossProduct(vAxis)) {}

    double signedDistanceTo(const OdGePoint3d& point) const { return (point - m_origin).dotProduct(m_normal); }
    /// Where the endless line through `point` meets the plane; nothing when it is parallel.
    std::optional<OdGePoint3d> project(const OdGePoint3d& point, const OdGeVector3d& direction) const;

private:
    OdGePoint3d m_origin;
    OdGeVector3d m_normal = OdGeVector3d::kZAxis;
};
