/*
 * Builds, combines, inverts and compares maps of space and of the plane. Most builders come down
 * to `coordSystem`, which writes the images of the axes and of the origin as columns. Maps around
 * a centre are made so that the centre stays where it is. The inverse in space goes through an
 * elimination on all four rows, so it also covers perspective, while the affine plane version has
 * a closed formula. Both judge singularity relative to the size of the entries, not by a fixed
 * limit.
 */
#include "kit/ge/matrix.h"

#include "kit/base/error.h"

#include <algorithm>

namespace {

/// The map with these axes that leaves `center` in its place.
OdGeMatrix3d about(const OdGePoint3d& center, const OdGeVector3d& x, const OdGeVector3d& y, const OdGeVector3d& z) {
    // The origin makes up for what the axes do to the centre. Scaling by 2 around (3, 0, 0) gives
    // the origin 3 - 6 = -3, and so x = 3 goes to 6 - 3 = 3.
    return OdGeMatrix3d::coordSystem(center - (x * center.x + y * center.y + z * center.z), x, y, z);
}

bool areSquare(const OdGeVector3d& a, const OdGeVector3d& b, const OdGeTol& tol) {
    // The difference in length is measured against `a`, so the answer doesn't depend on the scale
    // of the map.
    return a.isPerpendicularTo(b, tol) && std::abs(a.length() - b.length()) <= tol.equalVector() * a.length();
}

/// Row operations of a Gauss-Jordan elimination, done to a matrix and to what becomes its inverse.
struct Elimination {
    OdGeMatrix3d matrix;
    // Starts as the identity and goes through the same row operations, so it is the inverse once
    // `matrix` has become the identity.
    OdGeMatrix3d inverse;
    /// The greatest terms that went into each entry: a pivot far below them is only rounding.
    OdGeMatrix3d size;

    explicit Elimination(const OdGeMatrix3d& source) : matrix(source) {
        for (int i = 0; i < 16; ++i)
            size[i / 4][i % 4] = std::abs(source[i / 4][i % 4]);
    }

    // Takes the largest entry on or below the diagonal, which keeps the factors small. The rows
    // above already hold the pivots of earlier columns and must stay in place. False means that
    // the matrix is singular.
    bool choosePivot(int column) {
        int best = column;
        for (int row = column + 1; row < 4; ++row)
            if (std::abs(matrix[row][column]) > std::abs(matrix[best][column]))
                best = row;
        // All three swap the same rows, or the sizes and the inverse would no longer belong to the
        // rows of `matrix`.
        for (OdGeMatrix3d* each : {&matrix, &inverse, &size})
            std::swap(each->entry[column], each->entry[best]);
        // For rows (1, 2) and (2, 4), the second column is left with 2 - 1 * 2 = 0 at size 2, and
        // 0 is not above 2e-14. The strict comparison also turns down a column of zeros and NaN.
        return std::abs(matrix[column][column]) > 1e-14 * size[column][column];
    }

    void clearColumn(int column) {
        // A copy, because the loop overwrites this entry with 1 on its way through the row.
        const double pivot = matrix[column][column];
        for (int i = 0; i < 4; ++i) {
            matrix[column][i] /= pivot;
            inverse[column][i] /= pivot;
            size[column][i] /= std::abs(pivot);
        }
        for (int row = 0; row < 4; ++row) {
            // Also a copy, since the loop clears that entry. The factor 0 keeps the pivot row from
            // being subtracted from itself.
            const double factor = row == column ? 0 : matrix[row][column];
            for (int i = 0; i < 4; ++i) {
                matrix[row][i] -= factor * matrix[column][i];
                inverse[row][i] -= factor * inverse[column][i];
                // Sizes take the maximum instead of the difference, so they still show how large
                // the terms were after these have cancelled out.
                size[row][i] = std::max(size[row][i], std::abs(factor) * size[column][i]);
            }
        }
    }
};

} // namespace

OdGeMatrix3d OdGeMatrix3d::translation(const OdGeVector3d& offset) {
    return coordSystem(OdGePoint3d() + offset, OdGeVector3d::kXAxis, OdGeVector3d::kYAxis, OdGeVector3d::kZAxis);
}

OdGeMatrix3d OdGeMatrix3d::rotation(double angle, const OdGeVector3d& axis, const OdGePoint3d& center) {
    const auto turned = [&](OdGeVector3d v) { return v.rotateBy(angle, axis); };
    // The columns of a rotation are the turned axes.
    return about(center, turned(OdGeVector3d::kXAxis), turned(OdGeVector3d::kYAxis), turned(OdGeVector3d::kZAxis));
}

OdGeMatrix3d OdGeMatrix3d::scaling(double factor, const OdGePoint3d& center) {
    return scaling(OdGeScale3d(factor), center);
}

OdGeMatrix3d OdGeMatrix3d::scaling(const OdGeScale3d& factors, const OdGePoint3d& center) {
    return about(center, {factors.x, 0, 0}, {0, factors.y, 0}, {0, 0, factors.z});
}

OdGeMatrix3d OdGeMatrix3d::coordSystem(const OdGePoint3d& origin, const OdGeVector3d& xAxis, const OdGeVector3d& yAxis,
                                       const OdGeVector3d& zAxis) {
    OdGeMatrix3d result;
    for (int row = 0; row < 3; ++row) {
        result[row][0] = xAxis[row];
        result[row][1] = yAxis[row];
        result[row][2] = zAxis[row];
        result[row][3] = origin[row];
    }
    return result;
}

OdGeMatrix3d OdGeMatrix3d::planeToWorld(const OdGeVector3d& normal) {
    // Returning early keeps the most common plane free of rounding: the result is exactly the
    // identity.
    if (normal == OdGeVector3d::kZAxis)
        return {};
    const OdGeVector3d z = normal.normalOr(OdGeVector3d::kZAxis);
    const OdGeVector3d x = z.perpVector();
    // The order z × x makes the system right-handed.
    return coordSystem({}, x, z.crossProduct(x), z);
}

OdGeMatrix3d OdGeMatrix3d::worldToPlane(const OdGeVector3d& normal) {
    // Enough as an inverse, because the axes are unit vectors at right angles and there is no
    // translation.
    return planeToWorld(normal).transpose();
}

OdGeMatrix3d OdGeMatrix3d::operator*(const OdGeMatrix3d& first) const {
    // A separate result, since `first` may be this very matrix, as in `m *= m`.
    OdGeMatrix3d result;
    for (int row = 0; row < 4; ++row)
        for (int i = 0; i < 4; ++i)
            result[row][i] = entry[row][0] * first[0][i] + entry[row][1] * first[1][i] + entry[row][2] * first[2][i] +
                             entry[row][3] * first[3][i];
    return result;
}

std::optional<OdGeMatrix3d> OdGeMatrix3d::tryInverse() const {
    // Each column needs its pivot chosen before it is cleared, and the columns go from left to
    // right, as a pivot is sought only from the diagonal down.
    Elimination elimination(*this);
    for (int index = 0; index < 4; ++index) {
        if (!elimination.choosePivot(index))
            return std::nullopt;
        elimination.clearColumn(index);
    }
    return elimination.inverse;
}

OdGeMatrix3d OdGeMatrix3d::inverse() const {
    if (const std::optional<OdGeMatrix3d> result = tryInverse())
        return *result;
    odGeometryError(eDegenerateGeometry);
    return {};
}

OdGeMatrix3d OdGeMatrix3d::transpose() const {
    OdGeMatrix3d result;
    for (int row = 0; row < 4; ++row)
        for (int i = 0; i < 4; ++i)
            result[row][i] = entry[i][row];
    return result;
}

bool OdGeMatrix3d::isEqualTo(const OdGeMatrix3d& other, const OdGeTol& tol) const {
    for (int row = 0; row < 4; ++row)
        for (int i = 0; i < 4; ++i)
            if (!(std::abs(entry[row][i] - other[row][i]) <= (i == 3 ? tol.equalPoint() : tol.equalVector())))
                return false;
    return true;
}

bool OdGeMatrix3d::isUniScaledOrtho(const OdGeTol& tol) const {
    // Neither the translation nor the sign of the determinant is looked at, so mirroring maps pass
    // as well.
    return areSquare(column(0), column(1), tol) && areSquare(column(1), column(2), tol) &&
           areSquare(column(2), column(0), tol);
}

bool OdGeMatrix3d::isUniScaledInPlane(const OdGeVector3d& normal, const OdGeTol& tol) const {
    const OdGeMatrix3d plane = planeToWorld(normal);
    // Only the images of the plane's own axes count: scaling by (2, 2, 5) passes for the normal
    // +Z, though it distorts shapes in other planes.
    return areSquare(*this * plane.getCsXAxis(), *this * plane.getCsYAxis(), tol);
}

OdGeMatrix2d OdGeMatrix2d::translation(const OdGeVector2d& offset) {
    return coordSystem(OdGePoint2d() + offset, OdGeVector2d::kXAxis, OdGeVector2d::kYAxis);
}

OdGeMatrix2d OdGeMatrix2d::rotation(double angle, const OdGePoint2d& center) {
    const OdGeVector2d x = OdGeVector2d::fromAngle(angle);
    // The right factor acts first: it moves the centre to the origin, then the turn moves it back.
    return coordSystem(center, x, x.perpVector()) * translation(-center.asVector());
}

OdGeMatrix2d OdGeMatrix2d::scaling(double factor, const OdGePoint2d& center) {
    return coordSystem(center, {factor, 0}, {0, factor}) * translation(-center.asVector());
}

OdGeMatrix2d OdGeMatrix2d::coordSystem(const OdGePoint2d& origin, const OdGeVector2d& xAxis,
                                       const OdGeVector2d& yAxis) {
    return {{{xAxis.x, yAxis.x, origin.x}, {xAxis.y, yAxis.y, origin.y}}};
}

OdGeMatrix2d OdGeMatrix2d::operator*(const OdGeMatrix2d& first) const {
    // The origin is mapped as a point and so picks up this map's translation; the axes are vectors
    // and don't.
    return coordSystem(*this * first.getCsOrigin(), *this * first.getCsXAxis(), *this * first.getCsYAxis());
}

OdGeMatrix2d OdGeMatrix2d::inverse() const {
    const OdGeVector2d x = getCsXAxis(), y = getCsYAxis();
    // The determinant divided by both lengths is the sine of the angle between the axes. Thus a
    // scaling by 1e-10 is still invertible, while a zero axis or NaN fails the comparison.
    if (!(std::abs(det()) > 1e-14 * x.length() * y.length())) {
        odGeometryError(eDegenerateGeometry);
        return {};
    }
    // The translation is undone first, then the 2 × 2 part by its adjugate over the determinant.
    return coordSystem({}, OdGeVector2d(y.y, -x.y) / det(), OdGeVector2d(-y.x, x.x) / det()) *
           translation(-getCsOrigin().asVector());
}
