/*
 * Provides the basic points, vectors and scales for geometry in two and three dimensions. The
 * operators keep positions and directions apart: the difference of two points is a vector, a
 * vector moves a point, and two points can't be added. Comparisons with a tolerance use
 * OdGeContext::gTol unless the caller passes another, while normal() starts from a default
 * OdGeTol. The named constants are declared inside the classes but defined below them, since a
 * class can't hold a constexpr object of its own type before it is complete.
 */
#pragma once

#include "kit/ge/angle.h"
#include "kit/ge/tolerance.h"

#include <vector>

// Points and vectors are plain values. operator== is exact; isEqualTo() forgives.

class OdGeMatrix3d;

class OdGeVector2d {
public:
    double x = 0, y = 0;

    // kIdentity is the zero vector, which changes nothing when added.
    static const OdGeVector2d kIdentity, kXAxis, kYAxis;

    constexpr OdGeVector2d() = default;
    constexpr OdGeVector2d(double xx, double yy) : x(xx), y(yy) {}
    // Of length 1 apart from rounding; the angle 0 gives the x axis.
    static OdGeVector2d fromAngle(double angle) { return {std::cos(angle), std::sin(angle)}; }

    constexpr OdGeVector2d operator+(const OdGeVector2d& v) const { return {x + v.x, y + v.y}; }
    constexpr OdGeVector2d operator-(const OdGeVector2d& v) const { return {x - v.x, y - v.y}; }
    constexpr OdGeVector2d operator-() const { return {-x, -y}; }
    constexpr OdGeVector2d operator*(double s) const { return {x * s, y * s}; }
    // There is no check for 0, which makes the components infinite or NaN; normal() tests the
    // length before it divides.
    constexpr OdGeVector2d operator/(double s) const { return {x / s, y / s}; }
    friend constexpr OdGeVector2d operator*(double s, const OdGeVector2d& v) { return v * s; }
    // The whole result exists before the assignment, so a vector may be added to or subtracted
    // from itself.
    OdGeVector2d& operator+=(const OdGeVector2d& v) { return *this = *this + v; }
    OdGeVector2d& operator-=(const OdGeVector2d& v) { return *this = *this - v; }
    OdGeVector2d& operator*=(double s) { return *this = *this * s; }
    OdGeVector2d& operator/=(double s) { return *this = *this / s; }
    // -0.0 equals 0.0, and a vector with a NaN component doesn't even equal itself.
    constexpr bool operator==(const OdGeVector2d& v) const { return x == v.x && y == v.y; }
    constexpr bool operator!=(const OdGeVector2d& v) const { return !(*this == v); }

    // Both lengths times the cosine of the angle between them: positive below a right angle,
    // negative beyond it.
    constexpr double dotProduct(const OdGeVector2d& v) const { return x * v.x + y * v.y; }
    // Both lengths times the sine of the angle from this vector to `v`, so positive when `v` lies
    // counter-clockwise: (1, 0) with (0, 1) gives 1. It is also twice the signed area of the
    // triangle between them.
    constexpr double crossProduct(const OdGeVector2d& v) const { return x * v.y - y * v.x; }
    // Enough for comparing lengths, without the square root.
    constexpr double lengthSqrd() const { return dotProduct(*this); }
    double length() const { return std::sqrt(lengthSqrd()); }
    /// A quarter turn counter-clockwise.
    constexpr OdGeVector2d perpVector() const { return {-y, x}; }
    /// Of length 1; a vector that is shorter than `tol` stays as it is.
    OdGeVector2d normal(const OdGeTol& tol = {}) const {
        // A vector that isZeroLength() accepts for the same tolerance is not divided, so the
        // result isn't sure to have length 1.
        const double size = length();
        return size > tol.equalVector() ? *this / size : *this;
    }

    /// From the x axis, in [0, 2π).
    double angle() const { return odNormalizeAngle(std::atan2(y, x)); }
    // Counter-clockwise for a positive angle. The right side is complete before x and y change, so
    // both terms see the old vector.
    OdGeVector2d& rotateBy(double angle) { return *this = *this * std::cos(angle) + perpVector() * std::sin(angle); }

    // A default argument is evaluated at each call, so the answer follows gTol as it is at that
    // moment.
    bool isZeroLength(const OdGeTol& tol = OdGeContext::gTol) const { return length() <= tol.equalVector(); }
    // Measures the length of the difference, not each component: with a tolerance of 0.1, (0, 0)
    // and (0.08, 0.08) are about 0.113 apart and so not equal.
    bool isEqualTo(const OdGeVector2d& v, const OdGeTol& tol = OdGeContext::gTol) const {
        return (*this - v).isZeroLength(tol);
    }
};

class OdGePoint2d {
public:
    double x = 0, y = 0;

    static const OdGePoint2d kOrigin;

    constexpr OdGePoint2d() = default;
    constexpr OdGePoint2d(double xx, double yy) : x(xx), y(yy) {}

    constexpr OdGePoint2d operator+(const OdGeVector2d& v) const { return {x + v.x, y + v.y}; }
    constexpr OdGePoint2d operator-(const OdGeVector2d& v) const { return {x - v.x, y - v.y}; }
    constexpr OdGeVector2d operator-(const OdGePoint2d& p) const { return {x - p.x, y - p.y}; }
    // Scales about the origin: (2, 1) * 3 is (6, 3).
    constexpr OdGePoint2d operator*(double s) const { return {x * s, y * s}; }
    constexpr OdGePoint2d operator/(double s) const { return {x / s, y / s}; }
    OdGePoint2d& operator+=(const OdGeVector2d& v) { return *this = *this + v; }
    OdGePoint2d& operator-=(const OdGeVector2d& v) { return *this = *this - v; }
    constexpr bool operator==(const OdGePoint2d& p) const { return x == p.x && y == p.y; }
    constexpr bool operator!=(const OdGePoint2d& p) const { return !(*this == p); }

    constexpr OdGeVector2d asVector() const { return {x, y}; }
    double distanceTo(const OdGePoint2d& p) const { return (p - *this).length(); }
    // False for NaN as well as for infinity.
    bool isFinite() const { return std::isfinite(x) && std::isfinite(y); }
    // Goes by the tolerance for points, not the one for vectors; a distance of exactly the
    // tolerance still counts as equal.
    bool isEqualTo(const OdGePoint2d& p, const OdGeTol& tol = OdGeContext::gTol) const {
        return distanceTo(p) <= tol.equalPoint();
    }
};

class OdGeVector3d {
public:
    double x = 0, y = 0, z = 0;

    static const OdGeVector3d kIdentity, kXAxis, kYAxis, kZAxis;

    constexpr OdGeVector3d() = default;
    constexpr OdGeVector3d(double xx, double yy, double zz) : x(xx), y(yy), z(zz) {}
    // Explicit, so that a flat vector doesn't turn into a 3D one unnoticed.
    constexpr explicit OdGeVector3d(const OdGeVector2d& v, double zz = 0) : x(v.x), y(v.y), z(zz) {}
    // Drops z, as if looking straight down the z axis.
    constexpr OdGeVector2d convert2d() const { return {x, y}; }

    // There is no range check: any index other than 0 and 1 gives z.
    constexpr double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr OdGeVector3d operator+(const OdGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr OdGeVector3d operator-(const OdGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr OdGeVector3d operator-() const { return {-x, -y, -z}; }
    constexpr OdGeVector3d operator*(double s) const { return {x * s, y * s, z * s}; }
    constexpr OdGeVector3d operator/(double s) const { return {x / s, y / s, z / s}; }
    friend constexpr OdGeVector3d operator*(double s, const OdGeVector3d& v) { return v * s; }
    OdGeVector3d& operator+=(const OdGeVector3d& v) { return *this = *this + v; }
    OdGeVector3d& operator-=(const OdGeVector3d& v) { return *this = *this - v; }
    OdGeVector3d& operator*=(double s) { return *this = *this * s; }
    OdGeVector3d& operator/=(double s) { return *this = *this / s; }
    constexpr bool operator==(const OdGeVector3d& v) const { return x == v.x && y == v.y && z == v.z; }
    constexpr bool operator!=(const OdGeVector3d& v) const { return !(*this == v); }

    constexpr double dotProduct(const OdGeVector3d& v) const { return x * v.x + y * v.y + z * v.z; }
    // At right angles to both by the right-hand rule, so x with y gives z, and swapping the two
    // flips the sign. Its length is both lengths times the sine of the angle, hence 0 for parallel
    // vectors.
    constexpr OdGeVector3d crossProduct(const OdGeVector3d& v) const {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    constexpr double lengthSqrd() const { return dotProduct(*this); }
    double length() const { return std::sqrt(lengthSqrd()); }
    /// The unit x axis of the plane that has this normal, by the arbitrary-axis rule.
    OdGeVector3d perpVector() const;
    /// Of length 1; a vector that is shorter than `tol` stays as it is.
    OdGeVector3d normal(const OdGeTol& tol = {}) const {
        // A short vector comes back unscaled here, while normalOr() scales it up as long as its
        // length is above 0.
        const double size = length();
        return size > tol.equalVector() ? *this / size : *this;
    }
    /// Of length 1, or `fallback` for a vector without a direction.
    OdGeVector3d normalOr(const OdGeVector3d& fallback) const;

    /// 0 to π; 0 when one of the two is shorter than 1e-10.
    double angleTo(const OdGeVector3d& v) const;
    /// 0 to 2π, counter-clockwise about `axis`.
    double angleTo(const OdGeVector3d& v, const OdGeVector3d& axis) const;
    // Changes the vector itself. The turn is counter-clockwise when `axis` points at the viewer;
    // the length of `axis` doesn't matter, and without a direction it counts as the z axis.
    OdGeVector3d& rotateBy(double angle, const OdGeVector3d& axis);

    bool isZeroLength(const OdGeTol& tol = OdGeContext::gTol) const { return length() <= tol.equalVector(); }
    bool isEqualTo(const OdGeVector3d& v, const OdGeTol& tol = OdGeContext::gTol) const {
        return (*this - v).isZeroLength(tol);
    }
    /// These three compare directions, and are false when a vector has none.
    bool isParallelTo(const OdGeVector3d& v, const OdGeTol& tol = OdGeContext::gTol) const;
    // Stricter than isParallelTo(), which accepts opposite vectors too.
    bool isCodirectionalTo(const OdGeVector3d& v, const OdGeTol& tol = OdGeContext::gTol) const;
    bool isPerpendicularTo(const OdGeVector3d& v, const OdGeTol& tol = OdGeContext::gTol) const;
};

class OdGePoint3d {
public:
    double x = 0, y = 0, z = 0;

    static const OdGePoint3d kOrigin;

    constexpr OdGePoint3d() = default;
    constexpr OdGePoint3d(double xx, double yy, double zz) : x(xx), y(yy), z(zz) {}
    constexpr explicit OdGePoint3d(const OdGePoint2d& p, double zz = 0) : x(p.x), y(p.y), z(zz) {}
    constexpr OdGePoint2d convert2d() const { return {x, y}; }

    constexpr double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr OdGePoint3d operator+(const OdGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr OdGePoint3d operator-(const OdGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr OdGeVector3d operator-(const OdGePoint3d& p) const { return {x - p.x, y - p.y, z - p.z}; }
    constexpr OdGePoint3d operator*(double s) const { return {x * s, y * s, z * s}; }
    constexpr OdGePoint3d operator/(double s) const { return {x / s, y / s, z / s}; }
    OdGePoint3d& operator+=(const OdGeVector3d& v) { return *this = *this + v; }
    OdGePoint3d& operator-=(const OdGeVector3d& v) { return *this = *this - v; }
    constexpr bool operator==(const OdGePoint3d& p) const { return x == p.x && y == p.y && z == p.z; }
    constexpr bool operator!=(const OdGePoint3d& p) const { return !(*this == p); }

    constexpr OdGeVector3d asVector() const { return {x, y, z}; }
    double distanceTo(const OdGePoint3d& p) const { return (p - *this).length(); }
    bool isFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
    // Changes the point itself. The matrix class is only declared at this place, so the body can't
    // stand here.
    OdGePoint3d& transformBy(const OdGeMatrix3d& matrix);
    bool isEqualTo(const OdGePoint3d& p, const OdGeTol& tol = OdGeContext::gTol) const {
        return distanceTo(p) <= tol.equalPoint();
    }
};

/// Factors along the three axes.
class OdGeScale3d {
public:
    // Factors of 1, so a default scale changes nothing.
    double x = 1, y = 1, z = 1;

    constexpr OdGeScale3d() = default;
    // Explicit, so that a plain number doesn't turn into a scale unnoticed.
    constexpr explicit OdGeScale3d(double factor) : x(factor), y(factor), z(factor) {}
    constexpr OdGeScale3d(double xx, double yy, double zz) : x(xx), y(yy), z(zz) {}

    constexpr bool operator==(const OdGeScale3d& s) const { return x == s.x && y == s.y && z == s.z; }
    constexpr bool operator!=(const OdGeScale3d& s) const { return !(*this == s); }
};

// The types are complete from here on, as constexpr needs; inline lets every file that includes
// the header share one definition.
inline constexpr OdGeVector2d OdGeVector2d::kIdentity{}, OdGeVector2d::kXAxis{1, 0}, OdGeVector2d::kYAxis{0, 1};
inline constexpr OdGeVector3d OdGeVector3d::kIdentity{}, OdGeVector3d::kXAxis{1, 0, 0}, OdGeVector3d::kYAxis{0, 1, 0},
    OdGeVector3d::kZAxis{0, 0, 1};
inline constexpr OdGePoint2d OdGePoint2d::kOrigin{};
inline constexpr OdGePoint3d OdGePoint3d::kOrigin{};

/// The point at the fraction `t` of the way from `a` to `b`.
template <class Point> constexpr Point odLerp(const Point& a, const Point& b, double t) {
    // `t` isn't limited to 0 to 1: between 2 and 6, 0.25 gives 3 and 1.5 gives 8. Scaling only the
    // difference makes this work for points as well as vectors.
    return a + (b - a) * t;
}
template <class Point> constexpr Point odMidpoint(const Point& a, const Point& b) {
    // Points have no sum to halve, so the way between them is halved instead.
    return odLerp(a, b, 0.5);
}

using OdGePoint2dArray = std::vector<OdGePoint2d>;
using OdGePoint3dArray = std::vector<OdGePoint3d>;
using OdGeVector3dArray = std::vector<OdGeVector3d>;
using OdGeDoubleArray = std::vector<double>;
