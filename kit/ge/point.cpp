/*
 * Implements the 3D vector operations that need more than plain arithmetic, and the point
 * transformation that needs the matrix type. perpVector() and rotateBy() first get a unit vector
 * from normalOr(), with the z axis standing in for one without a direction.
 */
#include "kit/ge/point.h"

#include "kit/ge/matrix.h"

OdGeVector3d OdGeVector3d::perpVector() const {
    const OdGeVector3d unit = normalOr(kZAxis);
    const bool isNearZ = std::abs(unit.x) < 1.0 / 64 && std::abs(unit.y) < 1.0 / 64;
    // The chosen axis is never parallel to the normal, so the product has a length to divide by.
    // The normal (0, 0, 1) gives the x axis, (1, 0, 0) the y axis.
    return (isNearZ ? kYAxis : kZAxis).crossProduct(unit).normal();
}

OdGeVector3d OdGeVector3d::normalOr(const OdGeVector3d& fallback) const {
    const double size = length();
    // Dividing a unit vector again would move its last digits at each saving and loading.
    if (std::abs(size - 1) < 1e-15)
        return *this;
    // A length that is 0, NaN or has overflowed to infinity gives the fallback.
    return size > 0 && std::isfinite(size) ? *this / size : fallback;
}

double OdGeVector3d::angleTo(const OdGeVector3d& v) const {
    if (isZeroLength(OdGeTol()) || v.isZeroLength(OdGeTol()))
        return 0;
    // atan2 stays precise near 0 and π, where acos would lose digits, and needs no unit vectors.
    return std::atan2(crossProduct(v).length(), dotProduct(v));
}

double OdGeVector3d::angleTo(const OdGeVector3d& v, const OdGeVector3d& axis) const {
    const double angle = angleTo(v);
    return crossProduct(v).dotProduct(axis) < 0 ? odNormalizeAngle(-angle) : angle;
}

OdGeVector3d& OdGeVector3d::rotateBy(double angle, const OdGeVector3d& axis) {
    const OdGeVector3d unit = axis.normalOr(kZAxis);
    const OdGeVector3d along = unit * dotProduct(unit);
    // The part along the axis stays as it is; only the rest turns.
    return *this = along + (*this - along) * std::cos(angle) + unit.crossProduct(*this) * std::sin(angle);
}

bool OdGeVector3d::isParallelTo(const OdGeVector3d& v, const OdGeTol& tol) const {
    const double size = length() * v.length();
    // The quotient of the two sides is the sine of the angle, so lengths don't matter and opposite
    // vectors count as parallel.
    return size > 0 && crossProduct(v).length() <= tol.equalVector() * size;
}

bool OdGeVector3d::isCodirectionalTo(const OdGeVector3d& v, const OdGeTol& tol) const {
    return dotProduct(v) > 0 && isParallelTo(v, tol);
}

bool OdGeVector3d::isPerpendicularTo(const OdGeVector3d& v, const OdGeTol& tol) const {
    const double size = length() * v.length();
    return size > 0 && std::abs(dotProduct(v)) <= tol.equalVector() * size;
}

OdGePoint3d& OdGePoint3d::transformBy(const OdGeMatrix3d& matrix) {
    return *this = matrix * *this;
}
