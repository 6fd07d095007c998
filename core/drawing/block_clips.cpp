/*
 * Tracks the clips of the block references that a traversal is inside of, and tests points against
 * them. enter() must see each reference, also those without a clip, because it drops the clips of
 * finished ones there. Loops are stored in world coordinates, so show() can compare points
 * directly.
 */
#include "core/drawing/block_clips.h"

#include "kit/ge/polygon.h"

void WfBlockClips::enter(const OdGiTraversal& at, const OdGiInstance& instance) {
    const size_t depth = at.stack.size();
    while (!m_clips.empty() && m_clips.back().depth >= depth)
        m_clips.pop_back();
    if (instance.clip.empty())
        return;
    Clip& clip = m_clips.emplace_back(Clip{depth, instance.block, {}});
    const OdGeMatrix3d toWorld = at.toWorld * instance.transform;
    for (const OdGiPath& path : instance.clip) {
        OdGePoint2dArray& loop = clip.loops.emplace_back();
        for (const OdGePoint3d& point : path.points())
            loop.push_back((toWorld * point).convert2d());
    }
}

bool WfBlockClips::show(const OdGiTraversal& at, OdSpan<const OdGePoint2d> points) const {
    const auto isSeen = [&](const OdGePoint2d& point) {
        return std::all_of(m_clips.begin(), m_clips.end(), [&](const Clip& clip) {
            // The traversal has left this clip's block, so it hides nothing any more.
            if (at.stack.size() <= clip.depth || at.stack[clip.depth].block != clip.block)
                return true;
            // A point inside an outer loop and a hole counts 2, which is even, and is hidden.
            return std::count_if(clip.loops.begin(), clip.loops.end(),
                                 [&](const OdGePoint2dArray& loop) { return odPolygonContains(loop, point); }) %
                       2 ==
                   1;
        });
    };
    // Without clips even an empty list of points is shown; with one it is not.
    return m_clips.empty() || std::any_of(points.begin(), points.end(), isSeen);
}
