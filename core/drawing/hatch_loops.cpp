/*
 * Sorts the loops of a hatch into groups by which lies in which. Each loop is first flattened to a
 * polygon with a box and an area; touching boxes then give the pairs worth testing, and each loop
 * remembers the largest one that contains it. Loops with no such container open the groups.
 */
#include "core/drawing/hatch_loops.h"

#include "kit/db/geometry/edges.h"
#include "kit/db/geometry/geometry.h"
#include "kit/ge/polygon.h"

#include <numeric>

namespace {

struct LoopShape {
    explicit LoopShape(const HatchLoopData& loop) {
        constexpr double kDeviation = 1e-4; // Of the loop's size.
        forEachEdge(loop, [this](const OdGeCurve3d& edge) { box.addExt(edge.extents().convert2d()); });
        if (!box.isValidExtents())
            return;
        deviation = kDeviation * box.diagonal().length();
        outline = polygonOf(loop, deviation);
        area = std::abs(odSignedArea(outline));
    }

    bool contains(const LoopShape& other) const {
        // The tolerance leaves room for the error of flattening: a loop with a diagonal of 100 has
        // a deviation of 0.01 and a tolerance of 0.02. A loop without edges has area 0 and
        // contains nothing.
        return area > 0 && box.contains(other.box) && odPolygonContainsPolygon(outline, other.outline, 2 * deviation);
    }

    OdGePoint2dArray outline;
    OdGeExtents2d box;
    double area = 0, deviation = 0;
};

} // namespace

std::vector<std::vector<size_t>> hatchLoopGroups(const HatchData& hatch) {
    const std::vector<LoopShape> shapes(hatch.loops.begin(), hatch.loops.end());
    std::vector<OdGeExtents2d> boxes;
    for (const LoopShape& shape : shapes)
        boxes.push_back(shape.box);
    const auto isLarger = [&](size_t a, size_t b) {
        // The index decides between equal areas, so of two identical loops only the first can
        // contain the other.
        return shapes[a].area != shapes[b].area ? shapes[a].area > shapes[b].area : a < b;
    };
    std::vector<size_t> order(shapes.size());
    std::iota(order.begin(), order.end(), size_t());
    std::vector<size_t> outermost = order;
    odAnyTouchingPair(boxes, [&](size_t outer, size_t inner) {
        if (isLarger(inner, outer))
            std::swap(outer, inner);
        // Pairs come in no particular order, so a container replaces only a smaller one.
        if (isLarger(outer, outermost[inner]) && shapes[outer].contains(shapes[inner]))
            outermost[inner] = outer;
        return false;
    });

    std::sort(order.begin(), order.end(), isLarger);
    std::vector<std::vector<size_t>> groups;
    std::vector<size_t> groupOf(shapes.size());
    // From the largest down, so a container has its group before its contents ask for it.
    for (const size_t index : order) {
        if (outermost[index] == index)
            groups.emplace_back();
        groupOf[index] = outermost[index] == index ? groups.size() - 1 : groupOf[outermost[index]];
    }
    for (size_t index = 0; index < shapes.size(); ++index)
        groups[groupOf[index]].push_back(index);
    return groups;
}
