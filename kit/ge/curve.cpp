/*
 * Supplies the numeric defaults that a curve gets from evalPoint() and evalTangent() alone, and a
 * curve strung together from others. Length, extents and nearest point cut the interval at
 * smoothPieces() and work piece by piece: the length by Gauss's rule, refined by halving, the
 * other two by a search for a sign change. The composite hands this work to its pieces and
 * translates parameters, in locate() from its own to a piece's and in closestParamTo() back again.
 */
#include "kit/ge/curve.h"

#include <limits>

namespace {

/// Where `f` changes its sign between `low` and `high`; `low` if it doesn't.
template <class Function> double signChange(Function f, double low, double high) {
    // Stay inside the piece: at its end the next one may set off in another direction.
    const double inside = std::nextafter(high, low);
    // Zero counts as not negative. Just the two ends are compared, so an even number of changes
    // between them goes unseen: the pieces must be short enough for one at most.
    const bool startsNegative = f(low) < 0;
    if (startsNegative == (f(inside) < 0))
        return low;
    // Fifty halvings bring a piece of length 1 down to about 1e-15, near the precision of a
    // double.
    for (int step = 0; step < 50; ++step) {
        const double middle = (low + high) / 2;
        ((f(middle) < 0) == startsNegative ? low : high) = middle;
    }
    return (low + high) / 2;
}

// Compares the estimate for the whole with the sum for its halves and descends where they differ.
// The halves' estimates are passed down, so that none is computed twice. With a depth of 6 a piece
// is split into 128 parts at most.
double refineLength(const OdGeCurve3d& curve, double low, double high, double estimate, int depthLeft) {
    const double middle = (low + high) / 2;
    const double first = curve.estimateLength(low, middle), second = curve.estimateLength(middle, high);
    // Written as a negation so that a NaN ends the recursion too, as does an estimate of 0.
    if (depthLeft == 0 || !(std::abs(first + second - estimate) > 1e-10 * estimate))
        return first + second;
    return refineLength(curve, low, middle, first, depthLeft - 1) +
           refineLength(curve, middle, high, second, depthLeft - 1);
}

/// Remembers the best of the parameters that it is offered.
struct Nearest {
    double param = 0;
    double distance = std::numeric_limits<double>::infinity();

    // Of equally near candidates the first stays. A NaN distance is never less, so the initial
    // parameter survives if nothing better comes.
    void offer(double candidate, double itsDistance) {
        if (itsDistance < distance)
            *this = {candidate, itsDistance};
    }
};

} // namespace

OdGePoint3dArray OdGeCurve3d::getSamplePoints(int count) const {
    const OdGeInterval range = interval();
    OdGePoint3dArray points;
    // A count of 5 gives the fractions 0, 0.25, 0.5 and 0.75, and then the end. A count below 2
    // still gives both ends, without a division by zero.
    for (int i = 0; i < std::max(count - 1, 1); ++i)
        points.push_back(evalPoint(odLerp(range.lower, range.upper, double(i) / std::max(count - 1, 1))));
    points.push_back(endPoint());
    return points;
}

OdGeDoubleArray OdGeCurve3d::smoothPieces() const {
    constexpr int kPieces = 64;
    const OdGeInterval range = interval();
    OdGeDoubleArray params;
    for (int i = 0; i < kPieces; ++i)
        params.push_back(odLerp(range.lower, range.upper, double(i) / kPieces));
    params.push_back(range.upper);
    return params;
}

double OdGeCurve3d::estimateLength(double low, double high) const {
    const double middle = (low + high) / 2, half = (high - low) / 2, offset = half * std::sqrt(0.6);
    const auto speed = [&](double param) { return evalTangent(param).length(); };
    // The weights 5, 8 and 5 add up to 18, over 9 and times half the width: a constant speed of 3
    // from 0 to 2 gives 1 · 54 / 9 = 6. The ends are not evaluated, so a kink there does no harm.
    return half * (5 * speed(middle - offset) + 8 * speed(middle) + 5 * speed(middle + offset)) / 9;
}

double OdGeCurve3d::length() const {
    const OdGeDoubleArray params = smoothPieces();
    double sum = 0;
    for (size_t i = 1; i < params.size(); ++i)
        sum += refineLength(*this, params[i - 1], params[i], estimateLength(params[i - 1], params[i]), 6);
    return sum;
}

OdGeExtents3d OdGeCurve3d::extents() const {
    const OdGeDoubleArray params = smoothPieces();
    OdGeExtents3d box;
    for (size_t i = 0; i < params.size(); ++i) {
        box.addPoint(evalPoint(params[i]));
        for (int axis = 0; axis < 3 && i > 0; ++axis) {
            // A coordinate is extreme where its derivative changes sign. The lower end as a result
            // means that there is no such place, and that point is in the box already.
            const double turn = signChange([&](double t) { return evalTangent(t)[axis]; }, params[i - 1], params[i]);
            if (turn != params[i - 1])
                box.addPoint(evalPoint(turn));
        }
    }
    return box;
}

double OdGeCurve3d::closestParamTo(const OdGePoint3d& point) const {
    const OdGeDoubleArray params = smoothPieces();
    // Half the derivative of the squared distance: negative while the curve approaches the point,
    // positive while it moves away.
    const auto receding = [&](double t) { return (evalPoint(t) - point).dotProduct(evalTangent(t)); };
    Nearest nearest{interval().lower};
    // A sign change may also mark the farthest point, and the nearest may be an end or a corner.
    // So all three are offered and the distance decides.
    for (size_t i = 1; i < params.size(); ++i)
        for (const double param : {params[i - 1], signChange(receding, params[i - 1], params[i]), params[i]})
            nearest.offer(param, evalPoint(param).distanceTo(point));
    return nearest.param;
}

std::unique_ptr<OdGeCurve3d> OdGeCompositeCurve3d::copy() const {
    auto result = std::make_unique<OdGeCompositeCurve3d>();
    for (const auto& piece : m_pieces)
        result->append(piece->copy());
    return result;
}

// Each piece keeps its type, so a circular arc among them restricts the maps to those that keep
// circles.
void OdGeCompositeCurve3d::transformBy(const OdGeMatrix3d& matrix) {
    for (const auto& piece : m_pieces)
        piece->transformBy(matrix);
}

std::pair<const OdGeCurve3d*, double> OdGeCompositeCurve3d::locate(double param) const {
    if (m_pieces.empty())
        return {};
    // With three pieces, 2.25 is a quarter of the way through piece 2, and 3 is the end of piece
    // 2, not the start of a fourth. The test for param > 0 keeps negative values and NaN out of
    // the cast to an unsigned type.
    const size_t index = param > 0 ? size_t(std::min(param, double(m_pieces.size() - 1))) : 0;
    const OdGeInterval range = m_pieces[index]->interval();
    return {m_pieces[index].get(), odLerp(range.lower, range.upper, param - double(index))};
}

OdGePoint3d OdGeCompositeCurve3d::evalPoint(double param) const {
    const auto [piece, local] = locate(param);
    return piece ? piece->evalPoint(local) : OdGePoint3d();
}

OdGeVector3d OdGeCompositeCurve3d::evalTangent(double param) const {
    const auto [piece, local] = locate(param);
    // By the chain rule: a step of 1 here crosses the piece's whole interval.
    return piece ? piece->evalTangent(local) * piece->interval().length() : OdGeVector3d();
}

void OdGeCompositeCurve3d::appendSamplePoints(double deviation, OdGePoint3dArray& points) const {
    const size_t before = points.size();
    for (const auto& piece : m_pieces) {
        // A joint shall appear once, so the last point gives way to the start of the next piece.
        // Points that the caller had before are never removed, and across a gap wider than
        // `deviation` both ends stay.
        if (points.size() > before && piece->startPoint().isEqualTo(points.back(), deviation))
            points.pop_back();
        piece->appendSamplePoints(deviation, points);
    }
}

double OdGeCompositeCurve3d::length() const {
    double sum = 0;
    for (const auto& piece : m_pieces)
        sum += piece->length();
    return sum;
}

OdGeExtents3d OdGeCompositeCurve3d::extents() const {
    OdGeExtents3d box;
    for (const auto& piece : m_pieces)
        box.addExt(piece->extents());
    return box;
}

double OdGeCompositeCurve3d::closestParamTo(const OdGePoint3d& point) const {
    Nearest nearest;
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        const OdGeCurve3d& piece = *m_pieces[i];
        const OdGeInterval range = piece.interval();
        const double local = piece.closestParamTo(point);
        // The reverse of locate(): 1 in the interval from 0 to 4 of piece 2 becomes 2.25. An
        // interval without length counts as its start.
        const double fraction = range.length() > 0 ? (local - range.lower) / range.length() : 0;
        nearest.offer(double(i) + fraction, piece.evalPoint(local).distanceTo(point));
    }
    return nearest.param;
}
