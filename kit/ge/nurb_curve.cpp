/*
 * Builds spline curves from data that may not fit together, evaluates them and turns them into
 * chords. The constructor sets up what all else relies on: a curve that isn't empty has at least
 * two control points, a degree below their number, and sorted knots with a parameter range that
 * isn't empty. Evaluation first finds the span of a parameter and then works on the degree + 1
 * control points of that span. Sampling visits the spans itself and halves each until its chords
 * are near enough.
 */
#include "kit/ge/nurb_curve.h"

#include "kit/ge/line_seg.h"

namespace {

// Four points of degree 3 need 8 knots. The size is tested first, as the indexing at the end
// depends on it; that last test demands a parameter range that isn't empty.
bool knotsFit(OdSpan<const double> knots, size_t pointCount, size_t degree) {
    return knots.size() == pointCount + degree + 1 &&
           std::all_of(knots.begin(), knots.end(), [](double knot) { return std::isfinite(knot); }) &&
           std::is_sorted(knots.begin(), knots.end()) && knots[degree] < knots[pointCount];
}

// One weight that is zero, negative or not finite rules out the whole set. Weights that are all 1
// change nothing, so the curve then counts as not rational.
bool needsWeights(OdSpan<const double> weights, size_t pointCount) {
    return weights.size() == pointCount &&
           std::all_of(weights.begin(), weights.end(), [](double w) { return w > 0 && std::isfinite(w); }) &&
           std::any_of(weights.begin(), weights.end(), [](double w) { return w != 1; });
}

/// A weighted offset from some point of the curve, which keeps the digits that site coordinates would take.
struct Homogeneous {
    double x, y, z, weight;

    // Still multiplied by the weight; divide by `weight` to get the real offset.
    OdGeVector3d offset() const { return {x, y, z}; }
    Homogeneous towards(const Homogeneous& other, double t) const {
        return {odLerp(x, other.x, t), odLerp(y, other.y, t), odLerp(z, other.z, t), odLerp(weight, other.weight, t)};
    }
};

/// Halves a stretch of a smooth curve until its chords are near enough.
template <class Evaluate> struct Flattener {
    Evaluate evaluate;
    double deviation;
    OdGePoint3dArray& points;

    /// Goes on from the last point, which is that at `low`.
    void append(double low, double high, const OdGePoint3d& middle, const OdGePoint3d& end, int depthLeft) {
        if (depthLeft > 0) {
            // The middle and the end come from the caller, so a halving evaluates only two new
            // points.
            const OdGePoint3d early = evaluate(odLerp(low, high, 0.25)), late = evaluate(odLerp(low, high, 0.75));
            const OdGeLineSeg3d chord(points.back(), end);
            // The farthest point lies between the three that are looked at.
            if (std::max({chord.distanceTo(early), chord.distanceTo(middle), chord.distanceTo(late)}) >
                0.85 * deviation) {
                // The first half must be finished before the second: it ends by adding `middle`,
                // from which the second half goes on.
                append(low, (low + high) / 2, early, middle, depthLeft - 1);
                append((low + high) / 2, high, late, end, depthLeft - 1);
                return;
            }
        }
        points.push_back(end);
    }
};
// Before C++20 an aggregate needs this guide to have its template argument deduced from braces.
template <class Evaluate> Flattener(Evaluate, double, OdGePoint3dArray&) -> Flattener<Evaluate>;

} // namespace

OdGeNurbCurve3d::OdGeNurbCurve3d(int degree, OdSpan<const double> knots, OdSpan<const OdGePoint3d> controlPoints,
                                 OdSpan<const double> weights)
    : m_points(controlPoints.begin(), controlPoints.end()) {
    if (m_points.empty())
        return;
    // Even degree 1 takes two control points, so a lone one is doubled into a curve without
    // length.
    if (m_points.size() == 1)
        m_points.push_back(m_points.front());
    const size_t count = m_points.size();
    // Three points with degree 5 give degree 2. The upper limit also keeps the fixed work array in
    // `evaluate` large enough.
    m_degree = std::clamp(degree, 1, int(std::min<size_t>(count - 1, kMaxDegree)));

    if (needsWeights(weights, count))
        m_weights.assign(weights.begin(), weights.end());
    if (knotsFit(knots, count, m_degree)) {
        m_knots.assign(knots.begin(), knots.end());
        return;
    }
    // Five points of degree 3 get the knots 0 0 0 0 1 2 2 2 2. The repeated ends make the curve
    // start at the first control point and end at the last.
    for (size_t i = 0; i <= count + m_degree; ++i)
        m_knots.push_back(double(std::clamp<size_t>(i, m_degree, count) - m_degree));
}

void OdGeNurbCurve3d::transformBy(const OdGeMatrix3d& matrix) {
    for (OdGePoint3d& point : m_points)
        point.transformBy(matrix);
}

OdGeInterval OdGeNurbCurve3d::interval() const {
    return isEmpty() ? OdGeInterval() : OdGeInterval{m_knots[m_degree], m_knots[m_points.size()]};
}

/// The index of the knot at which the span around `param` begins. That span is never empty.
size_t OdGeNurbCurve3d::spanAt(double param) const {
    // With those knots, 1 belongs to the span from 1 to 2, as the upper bound passes knots equal
    // to it. At the end, the lower bound stops at the first knot of that value, so the last span
    // with a width is found. Parameters outside get the first or the last span.
    const auto first = m_knots.begin() + m_degree, last = m_knots.begin() + m_points.size();
    const auto end =
        param < *last ? std::upper_bound(first, last, std::max(param, *first)) : std::lower_bound(first, last, *last);
    return size_t(end - m_knots.begin()) - 1;
}

/// De Boor's algorithm. The two points before its last step give the derivative.
OdGeNurbCurve3d::Sample OdGeNurbCurve3d::evaluate(size_t span, double param) const {
    const size_t first = span - m_degree;
    // Taking offsets from a nearby control point keeps precision when the coordinates are large.
    const OdGePoint3d& origin = m_points[first];
    Homogeneous work[kMaxDegree + 1];
    for (int i = 0; i <= m_degree; ++i) {
        const double weight = m_weights.empty() ? 1 : m_weights[first + i];
        const OdGeVector3d offset = (m_points[first + i] - origin) * weight;
        work[i] = {offset.x, offset.y, offset.z, weight};
    }
    // The last level is left out here, because its two inputs are needed for the tangent.
    for (int level = 1; level < m_degree; ++level) {
        // Downwards, so that `work[i - 1]` still holds the value of the previous level.
        for (int i = m_degree; i >= level; --i) {
            // `low` is at or before the start of the span and `high` at or after its end, so in a
            // span with a width the divisor is positive.
            const double low = m_knots[first + i], high = m_knots[span + 1 + i - level];
            work[i] = work[i - 1].towards(work[i], (param - low) / (high - low));
        }
    }

    const Homogeneous &a = work[m_degree - 1], &b = work[m_degree];
    const double width = m_knots[span + 1] - m_knots[span];
    const Homogeneous result = a.towards(b, (param - m_knots[span]) / width);
    const OdGeVector3d offset = result.offset() / result.weight;
    // The quotient rule: the weighted offset changes by b - a, and the share that comes from the
    // changing weight is taken off.
    const OdGeVector3d change = b.offset() - a.offset() - offset * (b.weight - a.weight);
    return {origin + offset, change * (m_degree / (width * result.weight))};
}

OdGePoint3d OdGeNurbCurve3d::evalPoint(double param) const {
    // The parameter isn't clamped: outside the interval, the first or last piece is carried on
    // beyond its end.
    return isEmpty() ? OdGePoint3d() : evaluate(spanAt(param), param).point;
}

OdGeVector3d OdGeNurbCurve3d::evalTangent(double param) const {
    return isEmpty() ? OdGeVector3d() : evaluate(spanAt(param), param).tangent;
}

void OdGeNurbCurve3d::appendSamplePoints(double deviation, OdGePoint3dArray& points) const {
    if (isEmpty())
        return;
    constexpr size_t kMostPoints = 1 << 17;
    // Three probes are enough for what a cubic can do; a higher degree may wiggle between them.
    const int parts = std::max(1, m_degree - 2);
    // Pieces of degree 1 are straight even with weights, so they need no halving.
    int depth = m_degree == 1 ? 0 : 10;
    // Limits the total before any point is made: a cubic with 1000 control points gets depth 7,
    // since 1000 * 128 = 128000 still fits and twice that doesn't.
    while (depth > 0 && (m_points.size() * parts << depth) > kMostPoints)
        --depth;

    // The flattener goes on from the last point in the array, so the start has to be there first.
    points.push_back(startPoint());
    for (size_t span = m_degree; span < m_points.size(); ++span) {
        const double start = m_knots[span], end = m_knots[span + 1];
        // The span is fixed, so its end is evaluated on this piece and not on the next one.
        Flattener flattener{[&](double param) { return evaluate(span, param).point; }, deviation, points};
        // Repeated knots make spans without width, which are skipped; evaluating one would divide
        // by zero.
        for (int part = 0; part < parts && start < end; ++part) {
            const double low = odLerp(start, end, double(part) / parts),
                         high = odLerp(start, end, (part + 1.0) / parts);
            flattener.append(low, high, flattener.evaluate((low + high) / 2), flattener.evaluate(high), depth);
        }
    }
}

// Rising parameters at which the pieces begin, closed by the end of the curve. A cubic with two
// spans that have a width gives 2 * 7 + 1 = 15 of them; spans without one add nothing, so no piece
// is empty.
OdGeDoubleArray OdGeNurbCurve3d::smoothPieces() const {
    if (isEmpty())
        return {};
    const int parts = 3 * m_degree - 2;
    OdGeDoubleArray params;
    for (size_t span = m_degree; span < m_points.size(); ++span)
        for (int part = 0; part < parts && m_knots[span] < m_knots[span + 1]; ++part)
            params.push_back(odLerp(m_knots[span], m_knots[span + 1], double(part) / parts));
    params.push_back(interval().upper);
    return params;
}
