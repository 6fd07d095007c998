/*
 * Checks angles, plane bases, matrix products and inverses, uniform scale, extents and projection,
 * either against small results worked out by hand or by mapping a point there and back. Many cases
 * sit where rounding, a zero vector or a singular matrix would lead a simpler formula astray. The
 * tests stand alone, but the one for singular matrices sets a global hook and has to put it back.
 */
#include "kit/base/error.h"
#include "kit/ge/extents.h"
#include "kit/ge/matrix.h"
#include "kit/ge/plane.h"
#include "tests/ge/near.h"

namespace {

using Matrix = OdGeMatrix3d;

TEST(Vector, Angles) {
    EXPECT_DOUBLE_EQ(kX.angleTo(-kY), OdPI2);
    EXPECT_DOUBLE_EQ(kX.angleTo(-kY, kZ), 3 * OdPI2);
    EXPECT_EQ(kX.angleTo({0, 1e-11, 0}), 0);
    // Adding a whole turn to -1e-300 rounds to exactly 2 pi, so the result has to be kept below
    // that.
    EXPECT_LT(OdGeVector2d(1, -1e-300).angle(), Od2PI);
    EXPECT_TRUE(OdGeVector3d().normal(1e-300) == OdGeVector3d());
    EXPECT_DOUBLE_EQ(odSweepAngle(3 * OdPI2, 0), OdPI2);
    // The end lies about 2e-11 beyond a whole turn and still has to count as one, not as a tiny
    // sweep.
    EXPECT_DOUBLE_EQ(odSweepAngle(0, 6.2831853072), Od2PI);
}

TEST(Matrix, ArbitraryAxes) {
    EXPECT_TRUE(Matrix::planeToWorld({0, 0, 5}).isIdentity());
    EXPECT_TRUE(Matrix::planeToWorld({}).isIdentity());
    EXPECT_TRUE(isNear(Matrix::planeToWorld(-kZ) * OdGePoint3d(1, 2, 3), {-1, 2, -3}));
    EXPECT_TRUE(isNear(Matrix::planeToWorld(kX) * OdGePoint3d(1, 2, 3), {3, 1, 2}));
    EXPECT_TRUE(isNear(Matrix::worldToPlane(kX) * OdGePoint3d(3, 1, 2), {1, 2, 3}));
}

TEST(Matrix, TheRightFactorActsFirst) {
    // Scaling about (1, 0, 0) takes (2, 0, 1) to (3, 0, 2), and the quarter turn about (1, 1, 0)
    // then makes (2, 3, 2) of it.
    const Matrix map = Matrix::rotation(OdPI2, kZ, {1, 1, 0}) * Matrix::scaling(2, {1, 0, 0});
    EXPECT_TRUE(isNear(map * OdGePoint3d(2, 0, 1), {2, 3, 2}));
    const OdGeMatrix2d flat = OdGeMatrix2d::rotation(OdPI2, {1, 1}) * OdGeMatrix2d::scaling(2, {1, 0});
    EXPECT_TRUE(isNear(flat * OdGePoint2d(2, 0), {2, 3}));
    EXPECT_TRUE(isNear(flat.inverse() * OdGePoint2d(2, 3), {2, 0}));
}

TEST(Matrix, InvertsAtAnyScaleAndInPerspective) {
    Matrix perspective;
    perspective[3][2] = -0.1;
    // The divisor is 1 - 0.1 * 5 = 0.5, which doubles the point.
    EXPECT_TRUE(isNear(perspective * OdGePoint3d(1, 2, 5), {2, 4, 10}));
    const Matrix turn = Matrix::rotation(1, {1, 2, 3});
    for (const Matrix& map : {perspective * turn, Matrix::scaling(1e-20) * turn,
                              turn * Matrix::scaling({1e9, 1, 1e-9}) * Matrix::scaling({1e-9, 2, 1e9}),
                              Matrix::translation(kSite.asVector()) * turn})
        EXPECT_TRUE(isNear(map.inverse() * (map * OdGePoint3d(1, 2, 3)), {1, 2, 3}, 1e-7));
}

TEST(Matrix, ASingularOneIsReportedAndHarmless) {
    static int reports;
    odHooks().geometryError = [](OdResult) { ++reports; };
    const Matrix turn = Matrix::rotation(1, {1, 2, 3});
    EXPECT_TRUE((turn * Matrix::scaling({1, 1, 0}) * turn).inverse().isIdentity());
    EXPECT_EQ(reports, 1);
    // The hook is global, so errors in later tests would still count into reports without this.
    odHooks() = {};
}

TEST(Matrix, UniformScale) {
    const Matrix tall = Matrix::rotation(1, kZ) * Matrix::scaling({-2e6, 2e6, 1});
    EXPECT_FALSE(tall.isUniScaledOrtho());
    EXPECT_TRUE(tall.isUniScaledInPlane(kZ));
    EXPECT_FALSE(tall.isUniScaledInPlane(kX));
}

TEST(Extents, AnEmptyBoxStaysOutOfEverything) {
    OdGeExtents3d empty, box({0, 0, 0}, {2, 1, 0});
    empty.transformBy(Matrix::rotation(1, kZ));
    empty.addPoint({NAN, NAN, NAN});
    EXPECT_FALSE(empty.isValidExtents());
    EXPECT_FALSE(box.intersects(empty));
    box.addExt(empty);
    box.transformBy(Matrix::rotation(OdPI2, kZ));
    EXPECT_TRUE(isNear(box.minPoint(), {-1, 0, 0}));
    EXPECT_TRUE(isNear(box.maxPoint(), {0, 2, 0}));
}

TEST(Plane, MeetsLinesThatAreNotParallel) {
    const OdGePlane plane({0, 0, 2}, kX, kX + kY);
    // The line meets the plane behind its start, at -2 times the direction.
    EXPECT_TRUE(isNear(plane.project({}, {1, 0, -1}).value(), {-2, 0, 2}));
    EXPECT_FALSE(plane.project({}, kY));
}

} // namespace
