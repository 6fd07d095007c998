#pragma once

#include "core/drawing/box_index.h"
#include "core/tables/recognition/geometry.h"

/// The joined level and upright lines of a whole drawing, to look for borders in.
class WfFrameLineIndex {
public:
    enum class End { Left, Upper, Lower };
    /// How many lines end at a point, and one of them.
    struct Ending {
        int count = 0;
        const WfTableLine* line = nullptr;
        bool isOne() const { return count == 1; }
    };

    WfFrameLineIndex(const WfTableLines& lines, double tolerance);
    Q_DISABLE_COPY(WfFrameLineIndex)

    /// The closed rectangles that four lines draw. The lower or upper one may run on beyond its corner.
    std::vector<OdGeExtents2d> tracedRects() const;

    /// Looks twice as far with each retry, as long as there is none.
    Ending linesEndingAt(End end, const OdGePoint2d& point, double tolerance, int retries = 0) const;
    /// Upright lines by the height of their upper or lower ends, the lowest first.
    std::vector<const WfTableLine*> verticalsEndingAtHeight(End end, double y, double tolerance) const;
    /// Those that may touch a rectangle, in the order of the lists.
    std::vector<const WfTableLine*> horizontalsNear(const OdGeExtents2d& rect) const;
    std::vector<const WfTableLine*> verticalsNear(const OdGeExtents2d& rect) const;

private:
    const WfTableLine* closingLine(const OdGePoint2d& from, const OdGePoint2d& to) const;
    Ending horizontalsAcross(const OdGePoint2d& from, const OdGePoint2d& to, double tolerance) const;

    double m_tolerance;
    WfTableLines m_horizontals;                                 ///< From left to right, by their left ends.
    WfTableLines m_verticals;                                   ///< From the upper end down, by their upper ends.
    std::vector<const WfTableLine*> m_byUpperEnd, m_byLowerEnd; ///< The verticals.
    WfBoxIndex m_horizontalIndex, m_verticalIndex;
};
