/*
 * Checks cutting polygons out of a set of rings and measuring filled areas, partly against a slow
 * answer found point by point. Nothing marks a ring as hole or area: the point tests take a place
 * as inside when an odd number of rings contain it. A cut changes the ring array in place and may
 * leave emptied rings behind, so a wrapper drops them, while the test that looks at single slots
 * calls the cut directly. Random input comes from generators with fixed seeds, so each run draws
 * the same numbers.
 */
#include "kit/ge/clipping.h"
#include "kit/ge/matrix.h"
#include "kit/ge/polygon.h"

#include <gtest/gtest.h>
#include <random>

namespace {

// The half sizes are applied before the turn, so the angle, in radians, turns the box about its
// own center. With positive half sizes the corners run counter-clockwise from the lower left.
OdGePoint2dArray box(const OdGePoint2d& center, const OdGeVector2d& half, double angle = 0) {
    OdGePoint2dArray corners;
    for (const OdGeVector2d corner : {OdGeVector2d(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
        corners.push_back(center + OdGeVector2d(corner.x * half.x, corner.y * half.y).rotateBy(angle));
    return corners;
}

// Each ring that holds the point flips the answer, so order and direction of the rings don't
// matter: on an island in a hole it flips three times and ends as inside.
template <class Rings> bool isInside(const Rings& rings, const OdGePoint2d& point) {
    bool inside = false;
    for (const OdGePoint2dArray& ring : rings)
        inside ^= odPolygonContains(ring, point);
    return inside;
}

// Works on a copy, so callers can still compare with their own rings. Dropping empty rings moves
// up those behind them.
std::vector<OdGePoint2dArray> cut(std::vector<OdGePoint2dArray> rings, const std::vector<OdGePoint2dArray>& boxes) {
    odCutOut(rings, boxes);
    rings.erase(std::remove(rings.begin(), rings.end(), OdGePoint2dArray()), rings.end());
    return rings;
}

} // namespace

TEST(Clipping, TakesAwayWhatLiesInTheBoxesAndLeavesNoOtherEdges) {
    std::mt19937 random(1);
    // Includes the upper end: upTo(5) gives 0 to 5. The cast keeps sums such as 4 * upTo(5) - 14
    // signed; unsigned they would wrap.
    const auto upTo = [&](int most) { return int(random() % uint32_t(most + 1)); };
    for (int round = 0; round < 600; ++round) {
        // An area with a hole, an island in it, and a star that crosses itself.
        std::vector<OdGePoint2dArray> rings{box({}, {10, 10}), box({}, {6, 5}), box({}, {2, 2}), {}};
        // Steps of 144 degrees make the edges cross. The star reaches to x = -14 + 3.1 = -10.9,
        // just short of the big box.
        for (int i = 0; i < 5; ++i)
            rings[3].push_back(OdGePoint2d(-14, 0) + OdGeVector2d::fromAngle(i * 0.8 * OdPI) * 3.1);
        // On few places, so that many edges fall together.
        std::vector<OdGePoint2dArray> boxes;
        for (int i = 0, count = 1 + round % 25; i < count; ++i) {
            // Unturned boxes have their sides at x = -14, -10, -6 and so on, where the rings have
            // theirs, too. Being whole numbers, they stay clear of the points at .5 that are
            // probed below.
            const int x = 4 * upTo(5) - 14, y = 3 * upTo(7) - 12, width = 4 + 4 * upTo(1), height = 1 + upTo(7);
            const double turn = round % 3 ? 0 : upTo(30) / 10.0;
            boxes.push_back(box({x + width / 2.0, y + height / 2.0}, {width / 2.0, height / 2.0}, turn));
        }
        // All of it may be turned and far from the origin.
        OdGeMatrix2d place = OdGeMatrix2d::rotation(round % 2 * round / 100.0);
        // Odd rounds are turned and every second pair is moved, so four rounds in a row cover all
        // combinations. The translation stands on the left to act after the rotation.
        if (round % 4 > 1)
            place = OdGeMatrix2d::translation({4e5, -7e6}) * place;
        const auto placed = [&](std::vector<OdGePoint2dArray> polygons) {
            for (OdGePoint2dArray& polygon : polygons)
                for (OdGePoint2d& point : polygon)
                    point = place * point;
            return polygons;
        };

        const std::vector<OdGePoint2dArray> left = cut(placed(rings), placed(boxes));
        for (double x = -18.5; x < 12; ++x) {
            for (double y = -12.5; y < 14; ++y) {
                // The expected answer comes from the unplaced shapes, so rounding far from the
                // origin can only affect the result under test.
                const OdGePoint2d point(x, y);
                const bool isCut = std::any_of(boxes.begin(), boxes.end(),
                                               [&](const auto& box) { return odPolygonContains(box, point); });
                ASSERT_EQ(isInside(left, place * point), isInside(rings, point) && !isCut) << round;
            }
        }
        // An edge left between two cut parts, or between two kept ones, has the same answer on
        // both sides and fails here.
        for (const OdGePoint2dArray& ring : left) {
            for (size_t i = 0; i < ring.size(); ++i) {
                const OdGeVector2d way = ring[(i + 1) % ring.size()] - ring[i];
                // Beside a very short edge, the step of 1e-4 could land beyond a neighboring edge.
                if (way.length() < 0.01)
                    continue;
                const OdGePoint2d middle = ring[i] + way * 0.4321;
                const OdGeVector2d aside = way.normal().perpVector() * 1e-4;
                ASSERT_NE(isInside(left, middle + aside), isInside(left, middle - aside)) << round;
            }
        }
    }
}

TEST(Clipping, TinyNotchesDontKeepABoxFromBeingCutOut) {
    const OdGePoint2dArray square = box({}, {10, 10});
    // Each is the box from (1, 1) to (5, 3) with a flaw of 1e-8 or 1e-9: a dent at a corner, a
    // dent in a side, and a spike that runs out and back on a box walked clockwise.
    const OdGePoint2dArray boxes[] = {{{1, 1}, {5, 1}, {4.99999999, 1.00000001}, {5, 3}, {1, 3}},
                                      {{1, 1}, {3, 1 + 1e-9}, {5, 1}, {5, 3}, {1, 3}},
                                      {{1, 3}, {5, 3}, {5, 1}, {1, 1}, {1 + 1e-9, 1}, {1, 1}}};
    for (const OdGePoint2dArray& notched : boxes)
        EXPECT_FALSE(isInside(cut({square}, {notched}), {3, 2}));
    const OdGePoint2dArray corner{{1, 1}, {5, 1}, {5, 2}, {2, 2}, {2, 3}, {1, 3}};
    EXPECT_EQ(cut({square}, {corner}).at(0), square);
}

TEST(Clipping, ThousandsOfBoxesThatOverlapGiveFewRings) {
    std::vector<OdGePoint2dArray> boxes;
    // The boxes join into one hole from x = 5 to 44.99, which with the square makes two rings. The
    // highest reach 1 + 6 * 0.1 = 1.6, so the point at 1.9 is kept.
    for (int i = 0; i < 3000; ++i)
        boxes.push_back(box({10 + i * 0.01, 0}, {5, 1 + i % 7 * 0.1}));
    const std::vector<OdGePoint2dArray> left = cut({box({}, {100, 100})}, boxes);
    EXPECT_EQ(left.size(), 2u);
    EXPECT_FALSE(isInside(left, {25, 0.5}));
    EXPECT_TRUE(isInside(left, {25, 1.9}));
}

TEST(Clipping, ThousandsOfBoxesInAnyOrderAreAllCutOut) {
    std::mt19937 random(1);
    const auto place = [&] { return random() % 2000 / 10.0 - 100; };
    std::vector<OdGePoint2dArray> boxes;
    for (int i = 0; i < 10'000; ++i) {
        const double x = place(), y = place();
        // Boxes of 2.4 * 2.4 = 5.76 add up to 57,600 on a field of 40,000. About e^-1.44, or 24 %,
        // of it stays uncovered, so cut and kept points both turn up.
        boxes.push_back(box({x, y}, {1.2, 1.2}, i));
    }
    const std::vector<OdGePoint2dArray> left = cut({box({}, {90, 90})}, boxes);
    for (int i = 0; i < 300; ++i) {
        const double x = place() + 0.0321, y = place() + 0.0123;
        const OdGePoint2d point(x, y);
        const bool isCut =
            std::any_of(boxes.begin(), boxes.end(), [&](const auto& each) { return odPolygonContains(each, point); });
        EXPECT_EQ(isInside(left, point), std::max(std::abs(x), std::abs(y)) < 90 && !isCut) << x << ' ' << y;
    }
}

TEST(Clipping, OddNumbersLeaveTheRingsAlone) {
    const OdGePoint2dArray square = box({}, {10, 10});
    // The area is optional, and one without a value doesn't equal 400, so a refused measurement
    // fails as well.
    for (const double odd : {std::numeric_limits<double>::quiet_NaN(), HUGE_VAL, 1e300})
        EXPECT_EQ(odFilledArea(cut({square}, {{{odd, 0}, {1, 0}, {1, 1}}, {{1, 1}, {1, 1}, {1, 1}}})), 400);
    // Far boxes cut, too, also where nothing is left.
    EXPECT_TRUE(cut({square}, {box({}, {20, 20}), box({}, {1e30, 1e30})}).empty());
}

TEST(Clipping, OnlyRingsNearACutThatCrossesOneChange) {
    const std::vector<OdGePoint2dArray> rings{box({}, {10, 10}), box({-5, 0}, {2, 2}), box({5, 0}, {2, 2})};
    std::vector<OdGePoint2dArray> inside = rings, across = rings;
    odCutOut(inside, {box({0, 5}, {1, 1}), box({5, 0}, {1, 1}), box({30, 0}, {1, 1})});
    EXPECT_EQ(inside.size(), 4u) << "one is a hole, one lies in a hole, one outside";
    EXPECT_TRUE(std::equal(rings.begin(), rings.end(), inside.begin()));
    // The box spans x = 6 to 8 and crosses the right hole's side at 7. That hole and the outer
    // ring are emptied and their joint outline goes into further rings. Half of the box was hole
    // already, so only 2 of its 4 are lost.
    odCutOut(across, {box({7, 0}, {1, 1})});
    EXPECT_TRUE(across[0].empty() && across[1] == rings[1] && across[2].empty());
    EXPECT_NEAR(*odFilledArea(across), 400 - 16 - 16 - 2, 1e-9);
}

TEST(Clipping, AreasAreRightHoweverPolygonsCross) {
    const OdGePoint2dArray bowTie{{0, 0}, {10, 10}, {10, 0}, {0, 10}}, square = box({4e7, 4e7}, {5, 5});
    // The edges cross at (5, 5) and form two triangles of 25, wound in opposite ways: both are
    // filled, one is miscounted.
    EXPECT_NEAR(*odFilledArea({bowTie}), 50, 1e-9);
    // The overlap of 50 lies in both squares and so counts in neither: 200 - 2 * 50.
    EXPECT_NEAR(*odFilledArea({square, box({4e7 + 5, 4e7}, {5, 5})}), 100, 1e-6);
    EXPECT_NEAR(odMiscountedArea(square), 0, 1e-6);
    EXPECT_NEAR(odMiscountedArea(bowTie), 25, 1e-9);
    // Twice around one square, and the other way around another one of its size: neither makes up for the other.
    const OdGePoint2dArray twoLoops{{0, 0}, {4, 0}, {4, 4},  {2, 4},  {2, 2}, {4, 2},
                                    {4, 4}, {0, 4}, {-2, 4}, {-2, 6}, {0, 6}, {0, 4}};
    // The square from (2, 2) to (4, 4) is wound twice and the one above (-2, 4) clockwise: 4 + 4.
    EXPECT_NEAR(odMiscountedArea(twoLoops), 8, 1e-9);
    const OdGePoint2dArray twiceAgainst{{0, 0},   {9, 0},  {9, 9}, {0, 9},  {0, 0},   {-2, 0},
                                        {-2, -2}, {0, -2}, {0, 0}, {-2, 0}, {-2, -2}, {0, -2}};
    EXPECT_GE(odMiscountedArea(twiceAgainst), 4);
    EXPECT_EQ(*odFilledArea({{{0, 0}, {10, 0}, {5, 0}}}), 0);
}

TEST(Clipping, AScribbleIsRefusedAndAProfileIsNot) {
    std::vector<OdGePoint2dArray> scribble(1), profile{{{9000, 0}, {0, 0}}};
    for (int i = 0; i < 9000; ++i) {
        // The products are ints: i * 104729 would overflow from i = 20506 on.
        scribble[0].emplace_back(i * 7919 % 10007, i * 104729 % 10009);
        // Since x grows with every step and y stays at 100 or more, this outline never crosses
        // itself, though it has even more points than the scribble.
        profile[0].emplace_back(i, 100 + i * 7919 % 97);
    }
    EXPECT_FALSE(odFilledArea(scribble));
    EXPECT_FALSE(odFilledArea(std::vector<OdGePoint2dArray>(1000, box({}, {10, 10})))) << "would take a minute";
    EXPECT_EQ(odMiscountedArea(scribble[0]), HUGE_VAL);
    EXPECT_EQ(cut(scribble, {box({5000, 5000}, {50, 50})}), scribble);
    // The profile runs clockwise, which makes its signed area negative.
    EXPECT_NEAR(*odFilledArea(profile), odSignedArea(profile[0]) * -1, 1e-3);
}
