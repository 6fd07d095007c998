#pragma once

#include "core/measure/cut_curve_p.h"
#include "core/measure/picked_outline.h"

/// How an outline goes on from an end of one side to an end of another: round a corner to which both are cut or
/// prolonged, else straight across.
struct OutlineJoint {
    double open = 0; ///< What counts when ways round are compared. Ends that meet leave nothing open.
    std::optional<CurveCorner> corner = {};
    bool isPlain = true; ///< No side seems to be missing there, and nothing that was clicked is cut off.
    std::optional<CurveCorner> level = {}; ///< Of an open side: at the end of the shorter one of two parallel walls.
};

/// The joints between all ends of some sides. Side `n` starts at end 2 * n, and ends at 2 * n + 1. The sides must stay.
class OutlineJoints {
public:
    explicit OutlineJoints(const std::vector<WfOutlineSide>& sides);

    size_t sideCount() const { return m_ends.size() / 2; }
    /// From one click to the farthest.
    double width() const { return m_width; }
    OutlineJoint at(size_t end, size_t next) const;
    /// That of the joint; of an open side the one at the line that the drawing has there.
    std::optional<CurveCorner> cornerAt(size_t end, size_t next, const WfLineGuide& follow) const;
    bool meet(size_t end, size_t next) const;
    /// Whether what is missing there lies in line with one of the sides, as at a door.
    bool isDoor(size_t end, size_t next) const;

private:
    /// The last curve towards an end of a side.
    struct End {
        End(const WfOutlineSide& side, bool atEnd);

        CutCurve curve;
        double shortest;
        double wanted;    ///< From its start to the click.
        bool isFixed;     ///< It was given by a click on a corner.
        double round = 0; ///< Of a whole circle, its length.
    };

    bool keepsClicks(size_t end, size_t next, const CurveCorner& corner) const {
        return corner.onFirst >= m_ends[end].wanted && corner.onSecond >= m_ends[next].wanted;
    }
    OdGeVector2d across(size_t end, size_t next) const { return m_ends[next].curve.end() - m_ends[end].curve.end(); }

    std::vector<End> m_ends;
    double m_width;
};
