#pragma once

#include "kit/base/span.h"
#include "kit/ge/extents.h"

#include <cstdint>
#include <vector>

namespace gs {

/// A box in single precision, relative to an origin that its holder knows. It is never smaller than what it stands for.
struct Box {
    float center[3] = {0, 0, 0};
    float half[3] = {-1, -1, -1};

    Box() = default;
    Box(const OdGeExtents3d& extents, const OdGePoint3d& origin);

    bool empty() const { return half[0] < 0; }
    OdGeExtents3d extents(const OdGePoint3d& origin) const;
};

enum class Overlap { None, Partly, Wholly };

/// The spatial index: a binary tree of boxes, built once. It knows no camera: a query brings its own test.
class BoxTree {
public:
    /// Empty boxes are left out.
    void build(OdSpan<const Box> boxes);
    Box bounds() const { return m_nodes.empty() ? Box() : m_nodes.front().box; }

    /// Calls `found` with the index of every box that may overlap, and of some near ones, in no order.
    template <class Test, class Found> void query(Test overlap, Found found) const {
        for (uint32_t at = 0; at < m_nodes.size();) {
            const Node& node = m_nodes[at];
            const Overlap result = overlap(node.box);
            if (result == Overlap::Partly && node.after != at + 1) {
                ++at;
                continue;
            }
            if (result != Overlap::None) {
                for (uint32_t i = node.begin; i < node.end; ++i)
                    found(m_order[i]);
            }
            at = node.after;
        }
    }

private:
    /// Stored parents first, so that a query needs no stack.
    struct Node {
        Box box;
        uint32_t begin, end; ///< Of m_order.
        uint32_t after;      ///< The first node that is not below this one.
    };

    OdGeExtents3d addNode(OdSpan<const Box> boxes, uint32_t begin, uint32_t end);

    std::vector<Node> m_nodes;
    std::vector<uint32_t> m_order;
};

} // namespace gs
