/*
 * Finds the places on curves and entities that a cursor can snap to. Lines and circular arcs are
 * solved directly, while other curves go through iterations that stop after 40 rounds. The
 * searches for a crossing and for a perpendicular begin at the parameter closest to the cursor, so
 * they give the solution they reach from there and not a full list. Where a search finds nothing,
 * the result is empty.
 */
#include "kit/db/geometry/snap_points.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/records/texts.h"

namespace {

constexpr int kMostSteps = 40;

// A segment of no length starts where it ends, yet it is no loop and keeps its end points.
bool isLoop(const OdGeCurve3d& edge) {
    return edge.type() != OdGe::kLineSeg3d && edge.isClosed(OdGeTol());
}

/// A closed curve is walked round and round; an open one ends.
double paramWithin(const OdGeCurve3d& curve, double param) {
    const OdGeInterval range = curve.interval();
    if (range.contains(param, 0) || !isLoop(curve))
        return std::clamp(param, range.lower, range.upper);
    // Takes off whole turns: in a range from 0 to 2 pi, 7 becomes about 0.72 and -1 about 5.28.
    return param - std::floor((param - range.lower) / range.length()) * range.length();
}

// Adds up the lengths of 128 pieces, finds the piece in which half the total is reached, then
// halves that piece 40 times.
double paramAtHalfLength(const OdGeCurve3d& curve) {
    constexpr size_t kPieces = 128;
    const double first = curve.interval().lower, step = curve.interval().length() / kPieces;
    OdGeDoubleArray lengths{0};
    for (size_t piece = 0; piece < kPieces; ++piece)
        lengths.push_back(lengths.back() + curve.estimateLength(first + piece * step, first + (piece + 1) * step));

    const double half = lengths.back() / 2;
    // The search skips the leading 0, so the result is the piece that ends at or after the half,
    // and lengths[piece] is the length before it.
    const auto piece = std::lower_bound(lengths.begin() + 1, lengths.end(), half) - lengths.begin() - 1;
    const double start = first + double(piece) * step;
    double low = start, high = start + step;
    for (int round = 0; round < kMostSteps; ++round) {
        const double middle = (low + high) / 2;
        (lengths[size_t(piece)] + curve.estimateLength(start, middle) < half ? low : high) = middle;
    }
    return (low + high) / 2;
}

/// Newton's method: each step goes to where the two tangents meet.
std::optional<OdGePoint3d> crossingNear(const OdGeCurve3d& a, const OdGeCurve3d& b, const OdGePoint3d& near,
                                        const OdGeTol& tol) {
    double s = a.closestParamTo(near), t = b.closestParamTo(near);
    for (int round = 0; round < kMostSteps; ++round) {
        const OdGeVector3d u = a.evalTangent(s), v = b.evalTangent(t), across = u.crossProduct(v);
        // The sine of the angle between the tangents is at most 1e-8, or one of them is zero: they
        // meet nowhere definite, and the division below would fail.
        if (across.lengthSqrd() <= 1e-16 * u.lengthSqrd() * v.lengthSqrd())
            return {};
        const OdGeVector3d gap = b.evalPoint(t) - a.evalPoint(s);
        const double nextS = paramWithin(a, s + gap.crossProduct(v).dotProduct(across) / across.lengthSqrd());
        t = paramWithin(b, t + gap.crossProduct(u).dotProduct(across) / across.lengthSqrd());
        // Only the step of s is measured, so a second round runs even if s stood right from the
        // start and t didn't.
        if (std::abs(std::exchange(s, nextS) - nextS) <= 1e-14 * a.interval().length() && round > 0)
            break;
    }
    const OdGePoint3d point = a.evalPoint(s);
    // Curves that pass each other also end somewhere; the two points must coincide to count.
    return point.isEqualTo(b.evalPoint(t), tol) ? std::optional(point) : std::nullopt;
}

OdGePoint3dArray listOf(const std::optional<OdGePoint3d>& point) {
    return point ? OdGePoint3dArray{*point} : OdGePoint3dArray();
}

} // namespace

OdGePoint3dArray endPointsOf(const OdGeCurve3d& edge) {
    return isLoop(edge) ? OdGePoint3dArray() : OdGePoint3dArray{edge.startPoint(), edge.endPoint()};
}

std::optional<OdGePoint3d> midPointOf(const OdGeCurve3d& edge) {
    if (isLoop(edge))
        return {};
    // On these two the parameter grows evenly with the length.
    const bool isEven = edge.type() == OdGe::kLineSeg3d || edge.type() == OdGe::kCircArc3d;
    return edge.evalPoint(isEven ? (edge.interval().lower + edge.interval().upper) / 2 : paramAtHalfLength(edge));
}

std::optional<OdGePoint3d> centreOf(const OdGeCurve3d& edge) {
    if (edge.type() == OdGe::kCircArc3d)
        return static_cast<const OdGeCircArc3d&>(edge).center();
    if (edge.type() == OdGe::kEllipArc3d)
        return static_cast<const OdGeEllipArc3d&>(edge).center();
    return {};
}

std::optional<OdGePoint3d> perpendicularFoot(const OdGeCurve3d& edge, const OdGePoint3d& from,
                                             const OdGePoint3d& near) {
    if (const auto* line = dynamic_cast<const OdGeLineSeg3d*>(&edge))
        return line->evalPoint(line->paramOf(from));

    // Zero where the tangent is at right angles to the way from `from`; the loop looks for that by
    // Newton's method, with the slope taken from a point close by.
    const auto slant = [&](double param) { return (edge.evalPoint(param) - from).dotProduct(edge.evalTangent(param)); };
    const double step = 1e-6 * edge.interval().length();
    double param = edge.closestParamTo(near);
    for (int round = 0; round < kMostSteps; ++round) {
        const double beside = param + (edge.interval().contains(param + step, 0) ? step : -step);
        const double slope = (slant(beside) - slant(param)) / (beside - param);
        if (!std::isnormal(slope))
            return {};
        const double move = slant(param) / slope;
        param = paramWithin(edge, param - move);
        // The step is measured before it is clamped, so an open curve whose foot would lie beyond
        // its end doesn't pass off that end as one.
        if (std::abs(move) <= step * 1e-3)
            return edge.evalPoint(param);
    }
    return {};
}

OdGePoint3dArray crossingsOf(const OdGeCurve3d& a, const OdGeCurve3d& b, const OdGePoint3d& near, const OdGeTol& tol) {
    // The casts below rely on this order: a segment in `a` means two segments, and an arc in `a`
    // leaves a segment or an arc for `b`.
    if (a.type() < b.type())
        return crossingsOf(b, a, near, tol);
    if (a.type() == OdGe::kLineSeg3d &&
        (a.endPoint() - a.startPoint()).isParallelTo(b.endPoint() - b.startPoint(), 1e-3))
        return {}; // By rounding they would cross anywhere.
    if (a.type() == OdGe::kLineSeg3d)
        return listOf(static_cast<const OdGeLineSeg3d&>(a).intersectWith(static_cast<const OdGeLineSeg3d&>(b), tol));
    if (a.type() != OdGe::kCircArc3d)
        return listOf(crossingNear(a, b, near, tol));
    const auto& arc = static_cast<const OdGeCircArc3d&>(a);
    if (b.type() == OdGe::kLineSeg3d)
        return arc.intersectWith(static_cast<const OdGeLineSeg3d&>(b), tol);
    return arc.intersectWith(static_cast<const OdGeCircArc3d&>(b), tol);
}

std::optional<OdGePoint3d> insertionPointOf(const EntityData& entity) {
    if (const auto* text = entity.as<TextData>()) {
        const bool isPlain = text->horizontalMode == TextData::Left && text->verticalMode == TextData::Baseline;
        const bool isStretched = text->horizontalMode == TextData::Aligned || text->horizontalMode == TextData::Fit;
        // Other justifications hang the text on its alignment point.
        const OdGePoint2d point = isPlain || isStretched ? text->position : text->alignment;
        return planePointToWorld(OdGePoint3d(point, text->elevation), text->normal);
    }
    if (const auto* paragraph = entity.as<MTextData>())
        return paragraph->location;
    if (const auto* reference = entity.as<BlockReferenceData>())
        return planePointToWorld(reference->position, reference->normal);
    if (const auto* shape = entity.as<ShapeData>())
        return shape->position;
    if (const auto* image = entity.as<RasterImageData>())
        return image->origin;
    return {};
}
