/*
 * Packs double-precision extents into float boxes and builds a tree over them, stored flat with
 * parents before children. The recursion reorders one shared index list in place, so a node owns a
 * contiguous range of it. A query can therefore report a whole subtree without descending.
 */
#include "kit/gs/scene/box_tree.h"

namespace gs {

Box::Box(const OdGeExtents3d& extents, const OdGePoint3d& origin) {
    if (!extents.isValidExtents())
        return;
    for (int axis = 0; axis < 3; ++axis) {
        const double low = extents.minPoint()[axis] - origin[axis], high = extents.maxPoint()[axis] - origin[axis];
        center[axis] = float((low + high) / 2);
        // Measured from the rounded center and padded beyond float rounding, so the box still
        // covers its extents. From 16777216 to 16777218 the center rounds to 16777216, and half
        // comes out just over 2 instead of 1.
        half[axis] = float(std::max(high - center[axis], center[axis] - low) * (1 + 2e-7));
    }
}

OdGeExtents3d Box::extents(const OdGePoint3d& origin) const {
    if (empty())
        return {};
    const OdGePoint3d middle = origin + OdGeVector3d(center[0], center[1], center[2]);
    const OdGeVector3d reach(half[0], half[1], half[2]);
    return {middle - reach, middle + reach};
}

void BoxTree::build(OdSpan<const Box> boxes) {
    m_nodes.clear();
    m_order.clear();
    m_order.reserve(boxes.size());
    for (uint32_t i = 0; i < boxes.size(); ++i) {
        if (!boxes[i].empty())
            m_order.push_back(i);
    }
    if (!m_order.empty())
        addNode(boxes, 0, uint32_t(m_order.size()));
}

OdGeExtents3d BoxTree::addNode(OdSpan<const Box> boxes, uint32_t begin, uint32_t end) {
    constexpr uint32_t kLeafSize = 8, kSamples = 16;
    // Kept as an index, since the recursion below can reallocate m_nodes.
    const size_t index = m_nodes.size();
    m_nodes.emplace_back();

    OdGeExtents3d extents;
    if (end - begin <= kLeafSize) {
        for (uint32_t i = begin; i < end; ++i)
            extents.addExt(boxes[m_order[i]].extents({}));
    } else {
        OdGeExtents3d centers;
        // Looks at 16 centers at most: 100 entries give a stride of 7 and 15 samples.
        for (uint32_t i = begin; i < end; i += 1 + (end - begin) / kSamples) {
            const float* center = boxes[m_order[i]].center;
            centers.addPoint({center[0], center[1], center[2]});
        }
        const OdGeVector3d size = centers.diagonal();
        const int axis = size.z > std::max(size.x, size.y) ? 2 : size.y > size.x ? 1 : 0;
        const uint32_t middle = begin + (end - begin) / 2;
        // Halving by count splits even coinciding centers, so the recursion ends.
        std::nth_element(m_order.begin() + begin, m_order.begin() + middle, m_order.begin() + end,
                         [&](uint32_t a, uint32_t b) { return boxes[a].center[axis] < boxes[b].center[axis]; });
        extents = addNode(boxes, begin, middle);
        extents.addExt(addNode(boxes, middle, end));
    }
    // For a leaf the last value is index + 1, by which query knows it.
    m_nodes[index] = {Box(extents, {}), begin, end, uint32_t(m_nodes.size())};
    return extents;
}

} // namespace gs
