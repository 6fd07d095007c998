/*
 * Checks how curves are built, measured, sampled and intersected, against results worked out by
 * hand or against many sampled points. One helper builds a set of different curves, already turned
 * and moved, and two tests put the whole set through the same checks by way of the common base
 * class. Much of the other geometry is given relative to one shared offset point, so coordinates
 * carry that offset and comparisons need a tolerance. Tests share only constants and build their
 * own curves, so their order doesn't matter.
 */
#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"
#include "kit/ge/matrix.h"
#include "kit/ge/nurb_curve.h"
#include "tests/ge/near.h"

namespace {

// The second point comes twice, so one chord has length zero. Interpolation that spaces its
// parameters by chord length has to cope with that.
const OdGePoint3dArray kFitPoints{{0, 0, 0}, {1, 2, 0}, {1, 2, 0}, {5, 1, 1}, {5.5, -1, 0}, {2, -4, 0}};

OdGePoint3d site(double x, double y, double z = 0) {
    return kSite + OdGeVector3d(x, y, z);
}

// The middle weight is the cosine of 45 degrees, half the arc's angle. It makes this quadratic
// curve an exact arc of the unit circle; with equal weights it would be a parabola.
OdGeNurbCurve3d quarterCircle() {
    return {2, OdGeDoubleArray{0, 0, 0, 1, 1, 1}, OdGePoint3dArray{{1, 0, 0}, {1, 1, 0}, {0, 1, 0}},
            OdGeDoubleArray{1, std::sqrt(0.5), 1}};
}

/// One curve of each kind, tilted and far from the origin.
std::vector<std::unique_ptr<OdGeCurve3d>> allKinds() {
    OdGeCompositeCurve3d chain;
    chain.append(OdGeLineSeg3d({-3, 0, 0}, {1, 0, 0}).copy());
    // Starts at (1, 0), where the segment ends, so that the chain has no gap.
    chain.append(OdGeCircArc2d({1, 0}, {3, 1}, -2).convert3d().copy());
    std::vector<std::unique_ptr<OdGeCurve3d>> curves;
    curves.push_back(chain.copy());
    curves.push_back(OdGeCircArc3d({}, kZ, kX, 3, 5, 2).copy());
    // The two vectors are not perpendicular, their dot product being -5, and the first is the
    // shorter one, so they can't serve as major and minor axis as they stand.
    curves.push_back(OdGeEllipArc3d({}, {1, 1, 0}, {-4, -1, 0}, 1, 6).copy());
    curves.push_back(quarterCircle().copy());
    curves.push_back(OdGeNurbCurve3d::interpolate(kFitPoints).copy());
    curves.push_back(OdGeNurbCurve3d(5, {}, kFitPoints).copy());
    curves.push_back(OdGeNurbCurve3d(1, {}, kFitPoints).copy());
    // The rotation stands on the right and acts first. The other way around, it would swing the
    // offset about the origin, too.
    for (const auto& curve : curves)
        curve->transformBy(OdGeMatrix3d::translation(kSite.asVector()) * OdGeMatrix3d::rotation(1, {1, 2, 3}));
    return curves;
}

TEST(Curve, MeasuresAgreeWithManySmallSteps) {
    for (const auto& curve : allKinds()) {
        SCOPED_TRACE(curve->type());
        // With 4000 steps the error of a chord is far below the tolerance: on the arc of radius 3,
        // even a full turn gives steps of 0.0047, and a chord strays from the arc by about 0.0047²
        // / (8 * 3), or 1e-6.
        const OdGePoint3dArray points = curve->getSamplePoints(4001);
        const OdGePoint3d probe = site(1, 0.7, 0.2);
        OdGeExtents3d box;
        double length = 0, distance = 1e9;
        for (size_t i = 0; i < points.size(); ++i) {
            box.addPoint(points[i]);
            // The first point is measured against itself and adds 0, as i - 1 would wrap around
            // there.
            length += points[i].distanceTo(points[i ? i - 1 : 0]);
            distance = std::min(distance, points[i].distanceTo(probe));
        }
        EXPECT_NEAR(curve->length(), length, 1e-4);
        EXPECT_NEAR(curve->distanceTo(probe), distance, 1e-4);
        EXPECT_TRUE(isNear(curve->extents().minPoint(), box.minPoint(), 1e-4));
        EXPECT_TRUE(isNear(curve->extents().maxPoint(), box.maxPoint(), 1e-4));
        for (const size_t i : {0, 1234, 4000})
            EXPECT_TRUE(curve->isOn(points[i], OdGeTol())) << i;
    }
}

TEST(Curve, ChordsKeepTheDeviation) {
    for (const auto& curve : allKinds()) {
        OdGePoint3dArray chords;
        curve->appendSamplePoints(0.01, chords);
        // Together with the distances below, this bounds the result from both sides: few chords,
        // yet none of the 300 points farther than 0.01 from the nearest one.
        EXPECT_LT(chords.size(), 100u);
        for (const OdGePoint3d& point : curve->getSamplePoints(300)) {
            double distance = 1e9;
            for (size_t i = 1; i < chords.size(); ++i)
                distance = std::min(distance, OdGeLineSeg3d(chords[i - 1], chords[i]).distanceTo(point));
            ASSERT_LE(distance, 0.01) << curve->type();
        }
        // No number of chords meets such a deviation, so sampling has to stop by a limit of its
        // own. The points add up in the same array, and the bound holds for all the calls
        // together.
        for (const double absurd : {0.0, -1.0, double(NAN)})
            curve->appendSamplePoints(absurd, chords);
        EXPECT_LT(chords.size(), 20000u);
    }
}

TEST(LineSeg, Intersections) {
    const OdGeLineSeg3d line(site(0, 0), site(3, 1));
    EXPECT_TRUE(isNear(line.intersectWith({site(0, 1), site(3, 0)}).value(), site(1.5, 0.5), 1e-7));
    // A shared end point counts as an intersection.
    EXPECT_TRUE(line.intersectWith({site(3, 1), site(7, -2)}));
    // Extended, the line would pass x = 4, but the segment ends at x = 3.
    EXPECT_FALSE(line.intersectWith({site(4, 5), site(4, -5)}));
    EXPECT_FALSE(line.intersectWith({site(0, 1, 1), site(3, 0, 1)}));
    // Segments that coincide share no single point, so the answer is none, as it is for a segment
    // without length.
    EXPECT_FALSE(line.intersectWith(line));
    EXPECT_FALSE(line.intersectWith({site(0, 0), site(0, 0)}));
}

TEST(CircArc, ThroughThreePoints) {
    // From (2, 0) by way of (0, -2) to (0, 2) is three quarters of a turn clockwise. Hence the
    // normal points down and the length is 1.5 * OdPI * 2.
    const OdGeCircArc3d arc(site(2, 0), site(0, -2), site(0, 2));
    EXPECT_TRUE(isNear(arc.center(), kSite, 1e-7));
    EXPECT_TRUE(isNear(arc.normal(), -kZ));
    EXPECT_NEAR(arc.length(), 3 * OdPI, 1e-7);
    // The three points lie on one line, y = 7x, up to rounding. A radius of 0 stands for the
    // circle that doesn't exist.
    EXPECT_EQ(OdGeCircArc3d(site(0, 0), site(0.1, 0.7), site(0.3, 2.1)).radius(), 0);
}

TEST(CircArc, Intersections) {
    const OdGeCircArc3d circle(kSite, kZ, 5.0), upper(kSite, kZ, kX, 5, 0, OdPI);
    // In order: across at x = -4 and 4, from within so that only x = 4 is met, touching at (3, 4),
    // below the upper half, piercing the plane on the arc, in a parallel plane, and passing 0.01
    // above.
    const std::pair<OdGeLineSeg3d, size_t> lines[] = {
        {{site(-9, 3), site(9, 3)}, 2},      {{site(0, 3), site(9, 3)}, 1},        {{site(-1, 7), site(7, 1)}, 1},
        {{site(-9, -3), site(9, -3)}, 0},    {{site(3, 4, -1), site(3, 4, 1)}, 1}, {{site(-9, 3, 1), site(9, 3, 1)}, 0},
        {{site(-9, 5.01), site(9, 5.01)}, 0}};
    for (const auto& [line, count] : lines)
        EXPECT_EQ(upper.intersectWith(line).size(), count) << (line.startPoint() - kSite).y;

    // In order: crossing at (3, 4) and (3, -4), touching from outside at a distance of 5 + 5,
    // touching from inside at 5 - 4, lying wholly within, the same circle, standing upright in the
    // plane x = 3, and in a parallel plane.
    const std::pair<OdGeCircArc3d, size_t> arcs[] = {{{site(6, 0), kZ, 5.0}, 2},
                                                     {{site(6, 8), -kZ, 5.0}, 1},
                                                     {{site(0.6, 0.8), kZ, 4.0}, 1},
                                                     {{site(1, 0), kZ, 1.0}, 0},
                                                     {circle, 0},
                                                     {{site(3, 0), kX, 4.0}, 2},
                                                     {{site(6, 0, 1), kZ, 5.0}, 0}};
    for (const auto& [arc, count] : arcs)
        EXPECT_EQ(circle.intersectWith(arc).size(), count) << (arc.center() - kSite).x;
    // Of the two crossings, (3, -4) is not on the upper half.
    EXPECT_TRUE(isNear(upper.intersectWith(arcs[0].first).at(0), site(3, 4), 1e-7));
}

TEST(EllipArc, AnyAffineMapKeepsThePoints) {
    const OdGeCircArc3d arc({1, 2, 0}, kZ, kX, 2, 1, 5);
    // Stretched, mirrored, flattened to a line, and mirrored at double size.
    for (const OdGeScale3d& scale : {OdGeScale3d(1, 3, 1), {-2, 0.5, 1}, {1, 0, 1}, {-2, 2, 2}}) {
        const OdGeMatrix3d map = OdGeMatrix3d::scaling(scale) * OdGeMatrix3d::rotation(0.4, kZ);
        OdGeEllipArc3d ellipse(arc);
        ellipse.transformBy(map);
        // Turning first doesn't change a circle's shape, so the larger of the two factors in its
        // plane gives the major radius. Only x is ever negative here.
        EXPECT_NEAR(ellipse.majorRadius(), 2 * std::max(std::abs(scale.x), scale.y), 1e-9);
        EXPECT_NEAR(ellipse.majorVector().dotProduct(ellipse.minorVector()), 0, 1e-9);
        for (int i = 0; i < 4; ++i)
            EXPECT_TRUE(isNear(ellipse.getSamplePoints(4)[i], map * arc.getSamplePoints(4)[i]));
    }
}

TEST(EllipArc, AnglesLieInTheTurnOfTheirParameters) {
    const OdGeEllipArc3d ellipse({}, {4, 0, 0}, {0, 1, 0});
    for (const double parameter : {4.0, 8.0}) {
        // At parameter 4 the point is (4 cos 4, sin 4), whose angle is about 3.42, not 4.
        // Parameter 8 is past a full turn, so its angle of about 2.10 becomes 8.39.
        const double angle = ellipse.evalPoint(parameter).convert2d().asVector().angle();
        EXPECT_NEAR(ellipse.angleAtParam(parameter), parameter > Od2PI ? angle + Od2PI : angle, 1e-12);
    }
}

TEST(Nurbs, WeightsMakeAnExactCircle) {
    EXPECT_NEAR(quarterCircle().evalPoint(0.3).asVector().length(), 1, 1e-14);
    EXPECT_NEAR(quarterCircle().length(), OdPI2, 1e-10);
}

TEST(Nurbs, BadDataStillGiveACurve) {
    // Ten knots are the right count for degree 3 with six points, so there the values alone are
    // wrong: all equal, falling, not a number, or repeated five times. The other degrees don't fit
    // the count either, and the weights are all zero.
    for (const OdGeDoubleArray& knots : {OdGeDoubleArray{},
                                         OdGeDoubleArray(10, 1.0),
                                         {0, 0, 0, 0, 2, 1, 3, 3, 3, 3},
                                         {0, 0, 0, 0, NAN, 1, 3, 3, 3, 3},
                                         {0, 0, 0, 0, 0, 1, 1, 1, 1, 1}})
        for (const int degree : {-1, 3, 1000})
            for (const OdGePoint3d& point :
                 OdGeNurbCurve3d(degree, knots, kFitPoints, OdGeDoubleArray(6, 0.0)).getSamplePoints(9))
                EXPECT_TRUE(point.isFinite());
    EXPECT_EQ(OdGeNurbCurve3d::interpolate({}).length(), 0);
    EXPECT_TRUE(OdGeNurbCurve3d::interpolateClosed(OdGePoint3dArray(3, kSite)).endPoint() == kSite);
}

TEST(Nurbs, TangentsAreDerivativesWhereTheParameterIsUniform) {
    const OdGePoint3dArray ends{{0, 0, 0}, {9, 10, 0}};
    const OdGeVector3d rise(12, 33, 0), way = ends[1] - ends[0];
    const auto firstLeg = [&](const OdGeVector3d& tangent, OdGe::KnotParameterization kind) {
        // The first leg of a cubic without inner knots is a third of the derivative at its start,
        // taken over a parameter from 0 to 1.
        return OdGeNurbCurve3d::interpolate(ends, tangent, tangent, kind).controlPoints().at(1) - ends[0];
    };
    // With uniform parameters a tangent counts with its length, so (12, 33) gives a leg of (4,
    // 11). A unit vector gives only the direction and takes the chord's length, and with chord
    // parameters the factor 5 has no effect.
    EXPECT_TRUE(isNear(firstLeg(rise, OdGe::kUniform), rise / 3));
    EXPECT_TRUE(isNear(firstLeg(way.normal(), OdGe::kUniform), way / 3));
    EXPECT_TRUE(isNear(firstLeg(way * 5, OdGe::kChord), way / 3));
}

TEST(Nurbs, InterpolationMeetsPointsAndTangents) {
    for (const auto kind : {OdGe::kChord, OdGe::kSqrtChord, OdGe::kUniform}) {
        // The start tangent is given and the end one is left zero, which leaves that end free.
        const auto open = OdGeNurbCurve3d::interpolate(kFitPoints, kX * 7, {}, kind);
        const auto closed = OdGeNurbCurve3d::interpolateClosed(kFitPoints, kind);
        for (const OdGePoint3d& point : kFitPoints)
            EXPECT_LT(open.distanceTo(point) + closed.distanceTo(point), 1e-9);
        EXPECT_TRUE(isNear(open.evalTangent(0).normal(), kX));
        const double end = open.interval().upper;
        // Without curvature the tangent hardly changes over the last 1e-4 of the parameter.
        EXPECT_TRUE(isNear(open.evalTangent(end), open.evalTangent(end - 1e-4), 1e-6)) << "no curvature at a free end";
        // Equal tangents at both ends of the interval mean that the closed curve has no kink at
        // its seam.
        EXPECT_TRUE(isNear(closed.evalTangent(0), closed.evalTangent(closed.interval().upper)));
    }
}

} // namespace
