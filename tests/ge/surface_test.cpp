/*
 * Tests the triangulation of areas between rims and the evaluation of a rational spline surface.
 * For the first, rings are added as points and then as rims, the triangulation is closed, inner
 * points follow, and the triangles have to add up to a known area; a failure on the way gives no
 * area at all. The second compares points and derivatives with a quarter of a cylinder, whose
 * exact values are known.
 */
#include "kit/ge/angle.h"
#include "kit/ge/nurb_surface.h"
#include "kit/ge/triangulation.h"
#include "tests/ge/near.h"

#include <gtest/gtest.h>

namespace {

using Ring = std::vector<OdGePoint2d>;

// Odd corners take the inner radius, so the count has to be even for the two to alternate all the
// way round.
Ring star(int corners, double inner, double outer, bool clockwise) {
    Ring ring;
    for (int i = 0; i < corners; ++i) {
        const double angle = Od2PI * (clockwise ? -i : i) / corners, radius = i % 2 ? inner : outer;
        ring.emplace_back(5 + radius * std::cos(angle), 5 + radius * std::sin(angle));
    }
    return ring;
}

/// Of the triangles within some rims; nothing where these don't fit together.
std::optional<double> areaWithin(const std::vector<Ring>& rings) {
    OdGeTriangulation triangulation({{0, 0}, {10, 10}});
    // Mirrors the numbering of the triangulation, in which the corners of the box come first, as 0
    // to 3.
    Ring points{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    std::vector<std::vector<int>> rims;
    for (const Ring& ring : rings) {
        std::vector<int>& rim = rims.emplace_back();
        for (const OdGePoint2d& point : ring) {
            rim.push_back(triangulation.addPoint(point));
            // Only a number equal to the size belongs to a new point; appending for another one
            // would shift all that follow.
            if (rim.back() == int(points.size()))
                points.push_back(point);
        }
    }
    for (const std::vector<int>& rim : rims)
        for (size_t i = 0; i < rim.size(); ++i)
            if (!triangulation.addRim(rim[i], rim[(i + 1) % rim.size()]))
                return {};
    if (!triangulation.close())
        return {};
    for (double x = 0.25; x < 10; x += 0.5)
        for (double y = 0.25; y < 10; y += 0.5)
            if (triangulation.addInnerPoint({x, y}, 0.2) == int(points.size()))
                points.emplace_back(x, y);
    double area = 0;
    for (const auto& [a, b, c] : triangulation.inside()) {
        const double doubled =
            (points[size_t(b)] - points[size_t(a)]).crossProduct(points[size_t(c)] - points[size_t(a)]);
        // Holds only for counterclockwise triangles that aren't flat.
        EXPECT_GT(doubled, 0);
        area += doubled / 2;
    }
    return area;
}

} // namespace

TEST(Triangulation, FillsWhatRimsEncloseOrSaysThatTheyDont) {
    const auto starArea = [](int corners, double inner, double outer) {
        // Each side makes a triangle with the center: 12 sides between radii 1 and 2 give 12 * 1 *
        // 2 * sin(30°) / 2 = 6.
        return corners * inner * outer * std::sin(Od2PI / corners) / 2;
    };
    const Ring outline = star(40, 3, 4.9, false), hole = star(12, 1, 2, true);
    EXPECT_NEAR(areaWithin({outline, hole}).value_or(0), starArea(40, 3, 4.9) - starArea(12, 1, 2), 1e-6);

    const Ring square{{2, 2}, {8, 2}, {8, 8}, {2, 8}}, slit{{5, 2}, {5, 4}};
    EXPECT_NEAR(areaWithin({square, slit}).value_or(0), 36, 1e-6) << "a rim that is passed both ways doesn't count";
    EXPECT_FALSE(areaWithin({square, star(12, 1, 4, true)})) << "they cross";
    EXPECT_FALSE(areaWithin({square, star(12, 1, 2, false)})) << "both have the inside on the same side";
}

TEST(NurbSurface, FollowsItsControlPoints) {
    // A quarter of a cylinder of radius 1, bent in u and 3 high in v.
    const double half = std::sqrt(0.5);
    // A middle weight of cos(45°) makes the quarter circle exact. The points run along u first, so
    // v = 0.4 lies at z = 0.4 * 3 = 1.2.
    const OdGeNurbSurface surface({2, {0, 0, 0, 1, 1, 1}}, {1, {0, 0, 1, 1}},
                                  {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, 3}, {1, 1, 3}, {0, 1, 3}},
                                  {1, half, 1, 1, half, 1});
    for (const double u : {0.0, 0.2, 0.5, 1.0}) {
        const OdGeNurbSurface::Place place = surface.evaluate(u, 0.4);
        EXPECT_NEAR(place.point.asVector().convert2d().length(), 1, 1e-12);
        EXPECT_NEAR(place.point.z, 1.2, 1e-12);
        EXPECT_NEAR(place.alongU.dotProduct({place.point.x, place.point.y, 0}), 0, 1e-12);
        EXPECT_NEAR(place.alongV.z, 3, 1e-12);
    }
    // Four knots at degree 2 leave one control point in u, where at least three are needed.
    EXPECT_TRUE(OdGeNurbSurface({2, {0, 0, 1, 1}}, {1, {0, 0, 1, 1}}, {{}, {}, {}, {}}).isEmpty());
}
