/*
 * Evaluates points and first derivatives on a rational B-spline surface. The constructor derives
 * the size of the control grid from the knots and keeps the data only when everything fits
 * together, so evaluate() checks nothing but isEmpty(). For each direction evaluate() builds a
 * Shares, which finds the knot span of the parameter and the factors of the degree + 1 control
 * points that matter there. The weighted sums over that small grid then give the point, and the
 * quotient rule its derivatives.
 */
#include "kit/ge/nurb_surface.h"

namespace {

// The order of the tests matters: the size has to be right before the knots are indexed, and NaN
// has to be ruled out before std::is_sorted. The last test asks for an interval of some length, so
// that Shares can find a span that isn't empty.
bool isSound(const OdGeNurbSurface::Direction& direction, size_t count) {
    const OdGeDoubleArray& knots = direction.knots;
    const auto degree = size_t(direction.degree);
    return direction.degree >= 1 && direction.degree <= OdGeNurbSurface::kMaxDegree && count > degree &&
           knots.size() == count + degree + 1 &&
           std::all_of(knots.begin(), knots.end(), [](double knot) { return std::isfinite(knot); }) &&
           std::is_sorted(knots.begin(), knots.end()) && knots[degree] < knots[count];
}

/// How much each control point of a span counts, and how that changes with the parameter.
struct Shares {
    size_t first; ///< Of the control points.
    double values[OdGeNurbSurface::kMaxDegree + 1], changes[OdGeNurbSurface::kMaxDegree + 1];

    Shares(const OdGeNurbSurface::Direction& direction, double param) {
        const auto degree = size_t(direction.degree);
        const OdGeDoubleArray& knots = direction.knots;
        const auto low = knots.begin() + direction.degree, high = knots.end() - direction.degree - 1;
        param = std::clamp(param, *low, *high);
        // The span must not be empty, as its length goes into denominators. With degree 2 and
        // knots 0 0 0 1 2 2 2, the parameter 0.5 gives span 2 and 1 gives span 3; at the very end,
        // 2, lower_bound stops at the first knot of that value and gives span 3 again.
        const auto end = param < *high ? std::upper_bound(low, high, param) : std::lower_bound(low, high, *high);
        const size_t span = size_t(end - knots.begin()) - 1;
        first = span - degree;

        values[0] = 1;
        for (size_t level = 1; level <= degree; ++level) {
            // The derivative needs the shares of the degree below, so it is taken before the last
            // level overwrites them. For degree 1 on knots 0 0 1 1 the changes are -1 and 1.
            if (level == degree)
                for (size_t i = 0; i <= degree; ++i) {
                    // The shares of the degree below lie between these points.
                    const auto part = [&](size_t k) {
                        return values[k] * double(degree) / (knots[first + k + 1 + degree] - knots[first + k + 1]);
                    };
                    changes[i] = (i > 0 ? part(i - 1) : 0) - (i < degree ? part(i) : 0);
                }
            double carried = 0;
            // Each share is split between two neighbours, so the sum stays 1: at 0.25 on knots 0 0
            // 1 1, the single 1 becomes 0.75 and 0.25.
            for (size_t i = 0; i < level; ++i) {
                const double right = knots[span + i + 1], left = knots[span + 1 + i - level];
                const double share = values[i] / (right - left);
                values[i] = carried + (right - param) * share;
                carried = (param - left) * share;
            }
            values[level] = carried;
        }
    }
};

} // namespace

OdGeNurbSurface::OdGeNurbSurface(Direction u, Direction v, OdGePoint3dArray controlPoints, OdGeDoubleArray weights) {
    const size_t columns = u.knots.size() - size_t(u.degree) - 1, rows = v.knots.size() - size_t(v.degree) - 1;
    const auto isFinite = [](const OdGePoint3d& point) { return point.isFinite(); };
    const auto isWeight = [](double weight) { return weight > 0 && std::isfinite(weight); };
    // With too few knots for the degree, a count wraps to a huge number. Comparing each count by
    // itself rejects that before the product could wrap to a match.
    if (columns > controlPoints.size() || rows > controlPoints.size() || columns * rows != controlPoints.size() ||
        !isSound(u, columns) || !isSound(v, rows) ||
        !std::all_of(controlPoints.begin(), controlPoints.end(), isFinite) ||
        !std::all_of(weights.begin(), weights.end(), isWeight) ||
        (!weights.empty() && weights.size() != controlPoints.size()))
        return;
    m_u = std::move(u);
    m_v = std::move(v);
    m_points = std::move(controlPoints);
    m_weights = std::move(weights);
}

OdGeInterval OdGeNurbSurface::intervalOf(const Direction& direction) {
    const auto degree = size_t(direction.degree);
    // An empty surface has no knots, so the indices below would lie outside the array.
    if (direction.knots.empty())
        return {};
    return {direction.knots[degree], direction.knots[direction.knots.size() - degree - 1]};
}

OdGeNurbSurface::Place OdGeNurbSurface::evaluate(double u, double v) const {
    if (isEmpty())
        return {};
    const Shares ofU(m_u, u), ofV(m_v, v);
    const size_t columns = m_u.knots.size() - size_t(m_u.degree) - 1;
    // Offsets from some point of the surface keep the digits that site coordinates would take.
    const OdGePoint3d& origin = m_points[ofV.first * columns + ofU.first];
    OdGeVector3d sum, sumU, sumV;
    double weight = 0, weightU = 0, weightV = 0;
    for (int row = 0; row <= m_v.degree; ++row) {
        OdGeVector3d across, acrossU;
        double acrossWeight = 0, acrossWeightU = 0;
        for (int column = 0; column <= m_u.degree; ++column) {
            const size_t index = (ofV.first + size_t(row)) * columns + ofU.first + size_t(column);
            const double own = m_weights.empty() ? 1 : m_weights[index];
            const OdGeVector3d offset = (m_points[index] - origin) * own;
            across += offset * ofU.values[column];
            acrossU += offset * ofU.changes[column];
            acrossWeight += own * ofU.values[column];
            acrossWeightU += own * ofU.changes[column];
        }
        sum += across * ofV.values[row];
        sumU += acrossU * ofV.values[row];
        sumV += across * ofV.changes[row];
        weight += acrossWeight * ofV.values[row];
        weightU += acrossWeightU * ofV.values[row];
        weightV += acrossWeight * ofV.changes[row];
    }
    // Positive weights keep the divisor above 0. Without weights it is 1 and weightU and weightV
    // are 0, apart from rounding.
    const OdGeVector3d offset = sum / weight;
    return {origin + offset, (sumU - offset * weightU) / weight, (sumV - offset * weightV) / weight};
}
