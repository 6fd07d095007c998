#pragma once

#include "kit/gs/scene/box_tree.h"

/// Finds which of many boxes touch a given one, by their positions in the list that it was made from.
class WfBoxIndex {
public:
    WfBoxIndex() = default;
    /// `boxAt` gives the box of each item, which must not be empty.
    template <class Items, class BoxAt> WfBoxIndex(const Items& items, BoxAt boxAt) {
        std::vector<gs::Box> boxes;
        boxes.reserve(items.size());
        if (!items.empty())
            m_origin = OdGePoint3d(boxAt(*items.begin()).minPoint());
        for (const auto& item : items)
            boxes.push_back(boxInTree(boxAt(item)));
        m_tree.build(boxes);
    }

    /// In no order, and some near ones too: test them exactly.
    template <class Found> void forEachNear(const OdGeExtents2d& box, Found found) const {
        const gs::Box sought = boxInTree(box);
        const auto overlap = [&](const gs::Box& other) {
            for (const int axis : {0, 1}) {
                if (std::abs(other.center[axis] - sought.center[axis]) >
                    (other.half[axis] + sought.half[axis]) * kSlack)
                    return gs::Overlap::None;
            }
            return gs::Overlap::Partly;
        };
        m_tree.query(overlap, found);
    }

    /// The same in rising order.
    std::vector<size_t> near(const OdGeExtents2d& box) const {
        std::vector<size_t> found;
        forEachNear(box, [&](size_t index) { found.push_back(index); });
        std::sort(found.begin(), found.end());
        return found;
    }

private:
    /// The difference of two centres is rounded, too.
    static constexpr float kSlack = 1.000001f;

    gs::Box boxInTree(const OdGeExtents2d& box) const {
        // Single precision holds what lies near the origin; the margin is what it may lose far from it.
        const double reach =
            std::max({std::abs(box.minPoint().x - m_origin.x), std::abs(box.maxPoint().x - m_origin.x),
                      std::abs(box.minPoint().y - m_origin.y), std::abs(box.maxPoint().y - m_origin.y)});
        OdGeExtents2d wider = box;
        wider.inflate(1e-6 + reach * 2e-7);
        return {OdGeExtents3d(OdGePoint3d(wider.minPoint()), OdGePoint3d(wider.maxPoint())), m_origin};
    }

    OdGePoint3d m_origin;
    gs::BoxTree m_tree;
};
