/*
 * Cuts boxes out of sets of rings and checks what is left. The helpers build boxes, run the cutter
 * and tell inside from outside by the number of rings around a point, so holes and islands need no
 * marks of their own. A long run of repeatable random scenes compares the result with a direct
 * test at sample points and probes both sides of its edges. Smaller tests take nearly degenerate
 * boxes, thousands of overlapping ones and numbers that are huge or not finite.
 */
#include "kit/ge/matrix.h"
#include "kit/ge/polygon.h"
#include "kit/ge/ring_cutter.h"

#include <gtest/gtest.h>
#include <random>

namespace {

OdGePoint2dArray box(const OdGePoint2d& center, const OdGeVector2d& half, double angle = 0) {
    OdGePoint2dArray corners;
    for (const OdGeVector2d corner : {OdGeVector2d(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
        corners.push_back(center + OdGeVector2d(corner.x * half.x, corner.y * half.y).rotateBy(angle));
    return corners;
}

// Each ring that holds the point flips the answer: a point on an island lies in three rings and is
// inside, one in the hole lies in two and is outside.
template <class Rings> bool isInside(const Rings& rings, const OdGePoint2d& point) {
    bool inside = false;
    for (const OdGePoint2dArray& ring : rings)
        inside ^= odPolygonContains(ring, point);
    return inside;
}

std::vector<OdGePoint2dArray> cut(const std::vector<OdGePoint2dArray>& rings,
                                  const std::vector<OdGePoint2dArray>& boxes) {
    OdRingCutter cutter(rings);
    for (const OdGePoint2dArray& box : boxes)
        cutter.cutOut(box);
    std::vector<OdGePoint2dArray> left;
    for (OdRingCutter::Ring& ring : cutter.takeRings())
        left.push_back(std::move(ring.points));
    return left;
}

} // namespace

TEST(RingCutter, TakesAwayWhatLiesInTheBoxesAndLeavesNoOtherEdges) {
    std::mt19937 random(1);
    // The standard fixes the numbers of mt19937 but not those of its distributions, so taking the
    // remainder gives the same scenes with every library.
    const auto upTo = [&](int most) { return int(random() % uint32_t(most + 1)); };
    for (int round = 0; round < 600; ++round) {
        // An area with a hole, an island in it, and a star that crosses itself.
        std::vector<OdGePoint2dArray> rings{box({}, {10, 10}), box({}, {6, 5}), box({}, {2, 2}), {}};
        for (int i = 0; i < 5; ++i)
            rings[3].push_back(OdGePoint2d(-14, 0) + OdGeVector2d::fromAngle(i * 0.8 * OdPI) * 3.1);
        // On few places, so that many edges fall together.
        std::vector<OdGePoint2dArray> boxes;
        for (int i = 0, count = 1 + round % 25; i < count; ++i) {
            const int x = 4 * upTo(5) - 14, y = 3 * upTo(7) - 12, width = 4 + 4 * upTo(1), height = 1 + upTo(7);
            const double turn = round % 3 ? 0 : upTo(30) / 10.0;
            boxes.push_back(box({x + width / 2.0, y + height / 2.0}, {width / 2.0, height / 2.0}, turn));
        }
        // All of it may be turned and far from the origin.
        OdGeMatrix2d place = OdGeMatrix2d::rotation(round % 2 * round / 100.0);
        // Together with the turn in odd rounds, four rounds in a row cover a scene that is left
        // alone, turned, moved and both.
        if (round % 4 > 1)
            place = OdGeMatrix2d::translation({4e5, -7e6}) * place;
        const auto placed = [&](std::vector<OdGePoint2dArray> polygons) {
            for (OdGePoint2dArray& polygon : polygons)
                for (OdGePoint2d& point : polygon)
                    point = place * point;
            return polygons;
        };

        const std::vector<OdGePoint2dArray> left = cut(placed(rings), placed(boxes));
        // Samples lie on halves, while the sides of the unturned boxes and of the square rings lie
        // on whole numbers, so rounding can't decide the answer there.
        for (double x = -18.5; x < 12; ++x) {
            for (double y = -12.5; y < 14; ++y) {
                const OdGePoint2d point(x, y);
                const bool isCut = std::any_of(boxes.begin(), boxes.end(),
                                               [&](const auto& box) { return odPolygonContains(box, point); });
                ASSERT_EQ(isInside(left, place * point), isInside(rings, point) && !isCut) << round;
            }
        }
        for (const OdGePoint2dArray& ring : left) {
            for (size_t i = 0; i < ring.size(); ++i) {
                const OdGeVector2d way = ring[(i + 1) % ring.size()] - ring[i];
                if (way.length() < 0.01)
                    continue;
                const OdGePoint2d middle = ring[i] + way * 0.4321;
                // Far more than the spacing of doubles near 7e6, which is about 1e-9, so the two
                // probes stay apart on moved scenes too.
                const OdGeVector2d aside = way.normal().perpVector() * 1e-4;
                // An edge with the same answer on both sides would be a seam left between boxes.
                ASSERT_NE(isInside(left, middle + aside), isInside(left, middle - aside)) << round;
            }
        }
    }
}

TEST(RingCutter, TinyNotchesDontKeepABoxFromBeingCutOut) {
    const OdGePoint2dArray square = box({}, {10, 10});
    const OdGePoint2dArray boxes[] = {{{1, 1}, {5, 1}, {4.99999999, 1.00000001}, {5, 3}, {1, 3}},
                                      {{1, 1}, {3, 1 + 1e-9}, {5, 1}, {5, 3}, {1, 3}},
                                      {{1, 3}, {5, 3}, {5, 1}, {1, 1}, {1 + 1e-9, 1}, {1, 1}}};
    for (const OdGePoint2dArray& notched : boxes)
        EXPECT_FALSE(isInside(cut({square}, {notched}), {3, 2}));
    const OdGePoint2dArray corner{{1, 1}, {5, 1}, {5, 2}, {2, 2}, {2, 3}, {1, 3}};
    // The notch of this L measures 3 by 1, so it isn't tiny. The first ring has to come back with
    // the same points in the same order.
    EXPECT_EQ(cut({square}, {corner}).at(0), square);
}

TEST(RingCutter, ThousandsOfBoxesThatOverlapGiveFewRings) {
    std::vector<OdGePoint2dArray> boxes;
    for (int i = 0; i < 3000; ++i)
        boxes.push_back(box({10 + i * 0.01, 0}, {5, 1 + i % 7 * 0.1}));
    const std::vector<OdGePoint2dArray> left = cut({box({}, {100, 100})}, boxes);
    // The boxes merge into one hole from x = 5 to 44.99, at most 1.6 to either side of the axis.
    // With the outer ring that makes two.
    EXPECT_EQ(left.size(), 2u);
    EXPECT_FALSE(isInside(left, {25, 0.5}));
    EXPECT_TRUE(isInside(left, {25, 1.9}));
}

TEST(RingCutter, OddNumbersLeaveTheRingsAlone) {
    const OdGePoint2dArray square = box({}, {10, 10});
    // 1e300 is finite, but its square overflows. The second box is a single point without area.
    for (const double odd : {std::numeric_limits<double>::quiet_NaN(), HUGE_VAL, 1e300})
        EXPECT_EQ(cut({square}, {{{odd, 0}, {1, 0}, {1, 1}}, {{1, 1}, {1, 1}, {1, 1}}}).at(0), square);
    // Far boxes cut, too, also where nothing is left.
    EXPECT_TRUE(cut({square}, {box({}, {20, 20}), box({}, {1e30, 1e30})}).empty());
}
