/*
 * Builds a plane with a normal of length 1 and slides points onto it along a given direction.
 */
#include "kit/ge/plane.h"

OdGePlane::OdGePlane(const OdGePoint3d& origin, const OdGeVector3d& normal)
    : m_origin(origin), m_normal(normal.normalOr(OdGeVector3d::kZAxis)) {}

std::optional<OdGePoint3d> OdGePlane::project(const OdGePoint3d& point, const OdGeVector3d& direction) const {
    const double approach = direction.dotProduct(m_normal);
    // The limit grows with the length of the direction, so only the angle counts. Written as a
    // negation, the test also turns away NaN and a zero direction.
    if (!(std::abs(approach) > 1e-12 * direction.length()))
        return std::nullopt;
    return point - direction * (signedDistanceTo(point) / approach);
}
