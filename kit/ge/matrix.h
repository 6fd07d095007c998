#pragma once

#include "kit/ge/point.h"

#include <optional>

/// A map of space, the identity by default. It acts on columns: `a * b` does `b` first, and `entry[row][3]` is the
/// translation.
class OdGeMatrix3d {
public:
    double entry[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static const OdGeMatrix3d kIdentity;

    static OdGeMatrix3d translation(const OdGeVector3d& offset);
    static OdGeMatrix3d rotation(double angle, const OdGeVector3d& axis, const OdGePoint3d& center = {});
    static OdGeMatrix3d scaling(double factor, const OdGePoint3d& center = {});
    static OdGeMatrix3d scaling(const OdGeScale3d& factors, const OdGePoint3d& center = {});
    /// From the given coordinate system to the world.
    static OdGeMatrix3d coordSystem(const OdGePoint3d& origin, const OdGeVector3d& xAxis, const OdGeVector3d& yAxis,
                                    const OdGeVector3d& zAxis);
    /// By the arbitrary-axis rule; the identity for +Z and for a normal without a direction.
    static OdGeMatrix3d planeToWorld(const OdGeVector3d& normal);
    static OdGeMatrix3d worldToPlane(const OdGeVector3d& normal);

    double* operator[](int row) { return entry[row]; }
    const double* operator[](int row) const { return entry[row]; }
    OdGeVector3d getCsXAxis() const { return column(0); }
    OdGeVector3d getCsYAxis() const { return column(1); }
    OdGeVector3d getCsZAxis() const { return column(2); }
    OdGePoint3d getCsOrigin() const { return OdGePoint3d() + column(3); }

    OdGeMatrix3d operator*(const OdGeMatrix3d& first) const;
    OdGeMatrix3d& operator*=(const OdGeMatrix3d& first) { return *this = *this * first; }
    OdGeVector3d operator*(const OdGeVector3d& v) const { return column(0) * v.x + column(1) * v.y + column(2) * v.z; }
    /// Divides by the homogeneous coordinate, unless that is 0.
    OdGePoint3d operator*(const OdGePoint3d& p) const {
        const OdGePoint3d mapped = getCsOrigin() + *this * p.asVector();
        const double w = entry[3][0] * p.x + entry[3][1] * p.y + entry[3][2] * p.z + entry[3][3];
        return w == 1 || w == 0 ? mapped : mapped / w;
    }

    /// Nothing for a singular matrix.
    std::optional<OdGeMatrix3d> tryInverse() const;
    /// A singular matrix is reported to the geometry hook and gives the identity.
    OdGeMatrix3d inverse() const;
    OdGeMatrix3d transpose() const;
    /// Of the 3 × 3 part; negative for a map that mirrors.
    double det() const { return column(0).crossProduct(column(1)).dotProduct(column(2)); }

    bool operator==(const OdGeMatrix3d& other) const { return isEqualTo(other, 0); }
    bool operator!=(const OdGeMatrix3d& other) const { return !(*this == other); }
    bool isEqualTo(const OdGeMatrix3d& other, const OdGeTol& tol = OdGeContext::gTol) const;
    bool isIdentity() const { return *this == OdGeMatrix3d(); }
    bool isPerspective() const { return entry[3][0] != 0 || entry[3][1] != 0 || entry[3][2] != 0; }
    /// The axes stay at right angles to each other.
    /// Shapes stay similar: axes at right angles and of one length, relative to that length.
    bool isUniScaledOrtho(const OdGeTol& tol = {}) const;
    /// The same for shapes in the plane with this normal only.
    bool isUniScaledInPlane(const OdGeVector3d& normal, const OdGeTol& tol = {}) const;

private:
    OdGeVector3d column(int index) const { return {entry[0][index], entry[1][index], entry[2][index]}; }
};

/// An affine map of the plane, the identity by default; `entry[row][2]` is the translation.
class OdGeMatrix2d {
public:
    double entry[2][3] = {{1, 0, 0}, {0, 1, 0}};

    static OdGeMatrix2d translation(const OdGeVector2d& offset);
    static OdGeMatrix2d rotation(double angle, const OdGePoint2d& center = {});
    static OdGeMatrix2d scaling(double factor, const OdGePoint2d& center = {});
    static OdGeMatrix2d coordSystem(const OdGePoint2d& origin, const OdGeVector2d& xAxis, const OdGeVector2d& yAxis);

    OdGeVector2d getCsXAxis() const { return {entry[0][0], entry[1][0]}; }
    OdGeVector2d getCsYAxis() const { return {entry[0][1], entry[1][1]}; }
    OdGePoint2d getCsOrigin() const { return {entry[0][2], entry[1][2]}; }

    OdGeMatrix2d operator*(const OdGeMatrix2d& first) const;
    OdGeVector2d operator*(const OdGeVector2d& v) const { return getCsXAxis() * v.x + getCsYAxis() * v.y; }
    OdGePoint2d operator*(const OdGePoint2d& p) const { return getCsOrigin() + *this * p.asVector(); }

    /// A singular matrix is reported to the geometry hook and gives the identity.
    OdGeMatrix2d inverse() const;
    double det() const { return getCsXAxis().crossProduct(getCsYAxis()); }
};

inline constexpr OdGeMatrix3d OdGeMatrix3d::kIdentity{};
