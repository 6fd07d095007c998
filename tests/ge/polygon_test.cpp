/*
 * Tests arcs given by bulges, and the area, length, containment, nesting and normal of polygons.
 * Simple shapes are held against exact figures; elsewhere two ways to the same result are
 * compared, such as an arc object with the segment functions, or a bulged outline with its
 * flattened one. Several tests share the notched outline, whose area is 6 * 4 - 2 * 2 = 20.
 */
#include "kit/ge/circ_arc.h"
#include "kit/ge/polygon.h"
#include "tests/ge/near.h"

namespace {

const OdGePoint2dArray kNotched{{0, 0}, {6, 0}, {6, 4}, {4, 4}, {4, 2}, {2, 2}, {2, 4}, {0, 4}};

TEST(Bulge, ArcAndSegmentAgree) {
    const OdGePoint2d start(1, 1), end(4, -3);
    // A bulge of 1 is a half circle, counterclockwise from start to end, so its middle lies below
    // the chord.
    EXPECT_TRUE(isNear(odSegmentPoint({0, 0}, {2, 0}, 1, 0.5), {1, -1}));
    for (const double bulge : {0.01, -0.4, 1.0, -1.0, 7.0}) {
        const OdGeCircArc2d arc(start, end, bulge);
        EXPECT_EQ(arc.isClockWise(), bulge < 0);
        EXPECT_NEAR(arc.length(), odSegmentLength(start, end, bulge), 1e-9);
        for (int i = 0; i <= 3; ++i)
            EXPECT_TRUE(isNear(arc.getSamplePoints(4)[i], odSegmentPoint(start, end, bulge, i / 3.0))) << bulge;
    }
}

TEST(Polygon, AreaKeepsItsDigitsOnASite) {
    OdGePoint2dArray room = kNotched;
    // Products of coordinates reach 2e14 here, where doubles lie about 0.03 apart, so an area
    // summed from them directly would miss the 1e-7 asked for below.
    for (OdGePoint2d& vertex : room)
        vertex += kSite.convert2d().asVector();
    EXPECT_NEAR(odSignedArea(room), 20, 1e-7);
    EXPECT_NEAR(odSignedArea(room, OdGeDoubleArray{1}), 20 + 4.5 * OdPI, 1e-7);
    EXPECT_NEAR(odSignedArea(OdGePoint2dArray{{0, 0}, {2, 0}}, OdGeDoubleArray{-1, -1}), -OdPI, 1e-12);
    // The arc is 1e-8 * 3000 / 2 = 1.5e-5 high, and two thirds of that times the chord is 0.03.
    // Subtracting the sine of so small an angle from the angle would lose these digits.
    EXPECT_NEAR(odSignedArea(OdGePoint2dArray{{0, 0}, {3000, 0}}, OdGeDoubleArray{1e-8}), 0.03, 1e-12);
    EXPECT_EQ(odSignedArea({}), 0);
    EXPECT_NEAR(odPolylineLength(room, OdGeDoubleArray{1}, false), 14 + 3 * OdPI, 1e-7);
}

TEST(Polygon, ContainmentFollowsArcsAlsoOnTheirChords) {
    const OdGePoint2dArray corners{{0, 0}, {4, 0}, {6, 4}, {0, 4}};
    const OdGeDoubleArray bulges{1.7, 0.6, -0.3, 0.9};
    const OdGePoint2dArray flattened = odFlattened(corners, bulges, 1e-5);
    for (double x = -3; x < 9; x += 0.5)
        for (double y = -5; y < 6; y += 0.5)
            if (!std::count(corners.begin(), corners.end(), OdGePoint2d(x, y))) {
                EXPECT_EQ(odPolygonContains(corners, {x, y}, bulges), odPolygonContains(flattened, {x, y}))
                    << x << " " << y;
            }
}

TEST(Polygon, AnEdgeAcrossANotchLiesOutside) {
    EXPECT_TRUE(odPolygonContainsPolygon(kNotched, kNotched));
    EXPECT_TRUE(odPolygonContainsPolygon(kNotched, OdGePoint2dArray{{0, 0}, {5, 1}, {3, 2}}));
    EXPECT_FALSE(odPolygonContainsPolygon(kNotched, OdGePoint2dArray{{1, 3}, {5, 3}, {3, 1}}));
    // Every corner lies on the outline, yet the top edge crosses the open notch.
    EXPECT_FALSE(odPolygonContainsPolygon(kNotched, OdGePoint2dArray{{0, 0}, {6, 0}, {6, 4}, {0, 4}}));
}

TEST(Polygon, NestingDepthsCountWhatLiesAround) {
    const auto square = [](double x, double y, double size) {
        return OdGePoint2dArray{{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}};
    };
    EXPECT_EQ(odNestingDepths({}).size(), 0u);
    const std::vector<OdGePoint2dArray> polygons{
        square(2, 2, 1),   kNotched,        square(0, 0, 6),    square(0, 0, 6), {},
        square(2.5, 3, 1), square(6, 0, 6), square(0.5, 0.5, 1)};
    // The first square lies in the notch, so just the two big squares count around it. These two
    // are equal and don't count for each other.
    EXPECT_EQ(odNestingDepths(polygons), (std::vector<int>{2, 2, 0, 0, 0, 2, 0, 3}));
}

TEST(Polygon, Normal) {
    EXPECT_TRUE(isNear(odPolygonNormal(OdGePoint3dArray{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {0, 0, 1}}), {0, -1, 0}));
    EXPECT_TRUE(odPolygonNormal(OdGePoint3dArray{{0, 0, 0}, {1, 1, 0}, {2, 2, 0}}) == OdGeVector3d());
}

} // namespace
