#include "kit/ge/nurb_curve.h"

namespace {

/// The cubic through given points whose curvature is continuous, described by its derivative at each of them.
class CubicFit {
public:
    CubicFit(OdSpan<const OdGePoint3d> fitPoints, OdGe::KnotParameterization parameterization)
        : m_followsChords(parameterization == OdGe::kChord) {
        for (const OdGePoint3d& point : fitPoints)
            addPoint(point, parameterization);
        m_derivatives.resize(m_points.size());
    }

    void solveOpen(const OdGeVector3d& startTangent, const OdGeVector3d& endTangent) {
        const size_t last = m_steps.size();
        relax([&] {
            m_derivatives[0] = endDerivative(startTangent, 0, m_derivatives[1]);
            m_derivatives[last] = endDerivative(endTangent, last - 1, m_derivatives[last - 1]);
        });
    }

    /// The last point has to be the first.
    void solveClosed() {
        relax([&] { m_derivatives.front() = m_derivatives.back() = smoothDerivative(m_steps.size() - 1, 0); });
    }

    OdGeNurbCurve3d curve() const {
        if (m_steps.empty())
            return {1, {}, m_points};
        OdGeDoubleArray knots(4, 0.0);
        OdGePoint3dArray control{m_points.front()};
        for (size_t i = 0; i < m_steps.size(); ++i) {
            // The blossom of the piece at the parameters of the previous, this and the next point.
            const double before = i > 0 ? m_steps[i - 1] : 0, after = m_steps[i];
            const OdGeVector3d bend = 3 * m_slopes[i] - 2 * m_derivatives[i] - m_derivatives[i + 1];
            control.push_back(m_points[i] + (m_derivatives[i] * (after - before) - bend * before) / 3);
            knots.push_back(knots.back() + after);
        }
        control.push_back(m_points.back() - m_derivatives.back() * (m_steps.back() / 3));
        control.push_back(m_points.back());
        knots.resize(knots.size() + 3, double(knots.back()));
        return {3, knots, control};
    }

private:
    /// A point that repeats the one before it is left out.
    void addPoint(const OdGePoint3d& point, OdGe::KnotParameterization parameterization) {
        if (!point.isFinite())
            return;
        if (!m_points.empty()) {
            const double chord = point.distanceTo(m_points.back());
            if (chord <= OdGeTol().equalPointAt(point.asVector().length()))
                return;
            const bool isUniform = parameterization == OdGe::kUniform;
            m_steps.push_back(isUniform ? 1 : parameterization == OdGe::kSqrtChord ? std::sqrt(chord) : chord);
            m_slopes.push_back((point - m_points.back()) / m_steps.back());
        }
        m_points.push_back(point);
    }

    /// Each derivative depends on its neighbours by half at most, so every sweep gains at least one bit. Unlike
    /// elimination, this is the same for open and closed curves.
    template <class UpdateEnds> void relax(UpdateEnds updateEnds) {
        for (int sweep = 0; sweep < 54 && !m_steps.empty(); ++sweep) {
            updateEnds();
            for (size_t i = 1; i < m_steps.size(); ++i)
                m_derivatives[i] = smoothDerivative(i - 1, i);
        }
    }

    /// The derivative that gives two pieces the same curvature where they meet.
    OdGeVector3d smoothDerivative(size_t before, size_t after) const {
        const OdGeVector3d fromBefore = 3 * m_slopes[before] - m_derivatives[before];
        const OdGeVector3d fromAfter = 3 * m_slopes[after] - m_derivatives[after + 1];
        return odLerp(fromBefore, fromAfter, m_steps[before] / (m_steps[before] + m_steps[after])) / 2;
    }

    /// Along chords the speed is 1, and tangents only tell the way. Else they are the derivatives themselves, unless
    /// somebody has made them unit vectors.
    OdGeVector3d endDerivative(const OdGeVector3d& tangent, size_t piece, const OdGeVector3d& neighbour) const {
        const OdGeVector3d direction = tangent.normalOr({});
        if (direction == OdGeVector3d())
            return (3 * m_slopes[piece] - neighbour) / 2;
        const bool isDerivative = !m_followsChords && std::abs(tangent.length() - 1) > 1e-6;
        return isDerivative ? tangent : direction * m_slopes[piece].length();
    }

    const bool m_followsChords;
    OdGePoint3dArray m_points;
    OdGeVector3dArray m_derivatives;
    /// For each piece: its range of the parameter, and its chord divided by that.
    OdGeDoubleArray m_steps;
    OdGeVector3dArray m_slopes;
};

} // namespace

OdGeNurbCurve3d OdGeNurbCurve3d::interpolate(OdSpan<const OdGePoint3d> fitPoints, const OdGeVector3d& startTangent,
                                             const OdGeVector3d& endTangent,
                                             OdGe::KnotParameterization parameterization) {
    CubicFit fit(fitPoints, parameterization);
    fit.solveOpen(startTangent, endTangent);
    return fit.curve();
}

OdGeNurbCurve3d OdGeNurbCurve3d::interpolateClosed(OdSpan<const OdGePoint3d> fitPoints,
                                                   OdGe::KnotParameterization parameterization) {
    OdGePoint3dArray ring(fitPoints.begin(), fitPoints.end());
    if (!ring.empty())
        ring.push_back(fitPoints.front());
    CubicFit fit(ring, parameterization);
    fit.solveClosed();
    return fit.curve();
}
