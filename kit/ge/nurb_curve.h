#pragma once

#include "kit/base/span.h"
#include "kit/ge/curve.h"

namespace OdGe {
/// How the parameter grows from one fit point to the next; the numbers are those of the files.
enum KnotParameterization { kChord = 0, kSqrtChord = 1, kUniform = 2, kCustomParameterization = 15 };
} // namespace OdGe

/// A non-uniform rational B-spline; one in a plane is one with z = 0.
class OdGeNurbCurve3d : public OdGeCurve3d {
public:
    static constexpr int kMaxDegree = 25;

    OdGeNurbCurve3d() = default;
    /// Takes data as files have them: a degree that is impossible is lowered, knots that don't fit are replaced by
    /// uniform ones, and weights that don't fit are dropped. Without control points the curve is empty.
    OdGeNurbCurve3d(int degree, OdSpan<const double> knots, OdSpan<const OdGePoint3d> controlPoints,
                    OdSpan<const double> weights = {});

    /// The cubic through the fit points. Tangents are unit vectors, or derivatives where the parameter doesn't follow
    /// the chords; at an end without one the curvature is zero.
    static OdGeNurbCurve3d interpolate(OdSpan<const OdGePoint3d> fitPoints, const OdGeVector3d& startTangent = {},
                                       const OdGeVector3d& endTangent = {},
                                       OdGe::KnotParameterization parameterization = OdGe::kChord);
    /// The closed cubic through the fit points that is smooth at the seam, too.
    static OdGeNurbCurve3d interpolateClosed(OdSpan<const OdGePoint3d> fitPoints,
                                             OdGe::KnotParameterization parameterization = OdGe::kChord);

    bool isEmpty() const { return m_points.empty(); }
    int degree() const { return m_degree; }
    const OdGeDoubleArray& knots() const { return m_knots; }
    const OdGePoint3dArray& controlPoints() const { return m_points; }
    /// Empty unless the curve is rational.
    const OdGeDoubleArray& weights() const { return m_weights; }

    OdGe::EntityId type() const override { return OdGe::kNurbCurve3d; }
    std::unique_ptr<OdGeCurve3d> copy() const override { return std::make_unique<OdGeNurbCurve3d>(*this); }
    void transformBy(const OdGeMatrix3d& matrix) override;
    OdGeInterval interval() const override;
    OdGePoint3d evalPoint(double param) const override;
    OdGeVector3d evalTangent(double param) const override;
    void appendSamplePoints(double deviation, OdGePoint3dArray& points) const override;

protected:
    OdGeDoubleArray smoothPieces() const override;

private:
    struct Sample {
        OdGePoint3d point;
        OdGeVector3d tangent;
    };

    size_t spanAt(double param) const;
    Sample evaluate(size_t span, double param) const;

    int m_degree = 1;
    OdGeDoubleArray m_knots;
    OdGePoint3dArray m_points;
    OdGeDoubleArray m_weights;
};
