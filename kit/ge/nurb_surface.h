#pragma once

#include "kit/base/span.h"
#include "kit/ge/curve.h"

/// A non-uniform rational B-spline surface.
class OdGeNurbSurface {
public:
    static constexpr int kMaxDegree = 25;

    struct Direction {
        int degree = 1;
        OdGeDoubleArray knots; ///< degree + 1 more than control points.
    };
    struct Place {
        OdGePoint3d point;
        OdGeVector3d alongU, alongV; ///< The first derivatives.
    };

    OdGeNurbSurface() = default;
    /// The control points come row by row, with u running fastest. What doesn't fit together makes an empty surface.
    OdGeNurbSurface(Direction u, Direction v, OdGePoint3dArray controlPoints, OdGeDoubleArray weights = {});

    bool isEmpty() const { return m_points.empty(); }
    OdGeInterval intervalInU() const { return intervalOf(m_u); }
    OdGeInterval intervalInV() const { return intervalOf(m_v); }
    const OdGeDoubleArray& knotsInU() const { return m_u.knots; }
    const OdGeDoubleArray& knotsInV() const { return m_v.knots; }

    /// Beyond the intervals, that at their ends.
    Place evaluate(double u, double v) const;

private:
    static OdGeInterval intervalOf(const Direction& direction);

    Direction m_u, m_v;
    OdGePoint3dArray m_points;
    OdGeDoubleArray m_weights; ///< Empty unless the surface is rational.
};
