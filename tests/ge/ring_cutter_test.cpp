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
    const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    for (int round = 0; round < 300; ++round) {
        // An area with a hole, an island in it, and a star that crosses itself, all far from the origin.
        const OdGePoint2d center(4e5, -7e6);
        std::vector<OdGePoint2dArray> rings{box(center, {10, 10}), box(center, {6, 5}, 0.2), box(center, {2, 2}), {}};
        for (int i = 0; i < 5; ++i)
            rings[3].push_back(center + OdGeVector2d(-14, 0) + OdGeVector2d::fromAngle(i * 0.8 * OdPI) * 3);
        // Whole numbers let edges fall together.
        std::vector<OdGePoint2dArray> boxes;
        for (int i = 0, count = 1 + round % 12; i < count; ++i) {
            const OdGeVector2d offset(std::round(number(-12, 12)), std::round(number(-12, 12)));
            boxes.push_back(box(center + offset, {std::round(number(1, 5)), std::round(number(1, 5))},
                                round % 3 ? 0 : number(0, 3)));
        }
        const std::vector<OdGePoint2dArray> left = cut(rings, boxes);
        for (int i = 0; i < 200; ++i) {
            const OdGePoint2d point = center + OdGeVector2d(number(-18, 12), number(-12, 12));
            const bool isCut =
                std::any_of(boxes.begin(), boxes.end(), [&](const auto& box) { return odPolygonContains(box, point); });
            ASSERT_EQ(isInside(left, point), isInside(rings, point) && !isCut) << round;
        }
        for (const OdGePoint2dArray& ring : left) {
            for (size_t i = 0; i < ring.size(); ++i) {
                const OdGeVector2d way = ring[(i + 1) % ring.size()] - ring[i];
                if (way.length() < 0.01)
                    continue;
                const OdGePoint2d middle = ring[i] + way * 0.4321;
                const OdGeVector2d aside = way.normal().perpVector() * 1e-4;
                ASSERT_NE(isInside(left, middle + aside), isInside(left, middle - aside)) << round;
            }
        }
    }
}

TEST(RingCutter, ThousandsOfBoxesThatOverlapGiveFewRings) {
    std::vector<OdGePoint2dArray> boxes;
    for (int i = 0; i < 3000; ++i)
        boxes.push_back(box({10 + i * 0.01, 0}, {5, 1 + i % 7 * 0.1}));
    const std::vector<OdGePoint2dArray> left = cut({box({}, {100, 100})}, boxes);
    EXPECT_EQ(left.size(), 2u);
    EXPECT_FALSE(isInside(left, {25, 0.5}));
    EXPECT_TRUE(isInside(left, {25, 1.9}));
}

TEST(RingCutter, OddNumbersLeaveTheRingsAlone) {
    const OdGePoint2dArray square = box({}, {10, 10});
    for (const double odd : {std::numeric_limits<double>::quiet_NaN(), HUGE_VAL, 1e300})
        EXPECT_EQ(cut({square}, {{{odd, 0}, {1, 0}, {1, 1}}, {{1, 1}, {1, 1}, {1, 1}}}).at(0), square);
}
