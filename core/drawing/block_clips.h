#pragma once

#include "kit/gi/primitive_sink.h"

/// Lets a sink know what the clips of block references hide. Hand it each instance() that the sink goes into.
class WfBlockClips {
public:
    void enter(const OdGiTraversal& at, const OdGiInstance& instance);
    /// Whether any of the points is seen, which are in the world's x and y.
    bool show(const OdGiTraversal& at, OdSpan<const OdGePoint2d> points) const;

private:
    struct Clip {
        size_t depth; ///< Of the block among the traversal's containers.
        OdDbObjectId block;
        std::vector<OdGePoint2dArray> loops; ///< Even-odd.
    };
    std::vector<Clip> m_clips; ///< The last may be behind the traversal already.
};
