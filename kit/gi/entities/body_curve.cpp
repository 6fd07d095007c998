/*
 * Turns curve records of a body into curves that can be evaluated, searched, split and drawn.
 * BodyCurve::of() reads lines, ellipses, helices and splines, and rejects degenerate ones, so that
 * the other methods can divide by the lengths of their axes. at() is the basis for most of the
 * rest: it handles reversal by negating the parameter, and whatever returns or splits parameters
 * has to negate them likewise. Splines that close are periodic, so parameters beyond their range
 * wrap around.
 */
#include "kit/gi/entities/body_curve_p.h"

#include "kit/ge/angle.h"

namespace {

bool readHelix(BodyCurve& curve, const BodyRecords::Part& part) {
    const std::optional<size_t> start = helixStart(part);
    if (!start)
        return false;
    // Of the 16 numbers, these are the origin, both axes, the climb per turn and the taper, 13 in
    // all. The climb may be zero, which leaves a flat spiral, but the axes may not.
    const BodyRecord& record = *part.record;
    curve.kind = BodyCurve::Helix;
    curve.origin = record.point(*start);
    curve.x = record.vector(*start + 3);
    curve.y = record.vector(*start + 6);
    curve.rise = record.vector(*start + 9);
    curve.taper = record.number(*start + 12);
    return curve.x.lengthSqrd() > 0 && curve.y.lengthSqrd() > 0;
}

bool readFree(BodyCurve& curve, BodySplines& splines, const BodyRecord& record) {
    const BodyRecords::Part part = splines.body.firstPart(record);
    if (!part)
        return false;
    // Has to be read before the branch, because helices can be reversed as well.
    curve.isReversed = record.words[0].text == "reversed";
    if (part.kind() == "helix_int_cur")
        return readHelix(curve, part);
    const std::vector<const BodyRecord::Word*>& stored = splines.within(part);
    const auto first =
        std::find_if(stored.begin(), stored.end(), [](const auto* word) { return BodySplines::isStored(*word); });
    curve.kind = BodyCurve::Spline;
    curve.spline = first == stored.end() ? nullptr : splines.curve(part, **first);
    return curve.spline != nullptr;
}

} // namespace

std::optional<size_t> helixStart(const BodyRecords::Part& part) {
    constexpr size_t kNumbers = 16;
    // The numbers end where this word stands: at position 18 they begin at 2. The comparison also
    // keeps the unsigned difference from wrapping around.
    for (const size_t word : part.words())
        if (part.record->words[word].text == "null_surface" && part.record->words[word].position >= kNumbers)
            return part.record->words[word].position - kNumbers;
    return {};
}

std::optional<BodyCurve> BodyCurve::of(BodySplines& splines, const BodyRecord& record) {
    BodyCurve curve;
    const size_t start = record.dataStart();
    if (record.special == "straight") {
        curve.origin = record.point(start);
        curve.rise = record.vector(start + 3);
        if (!(curve.rise.lengthSqrd() > 0))
            return {};
    } else if (record.special == "ellipse") {
        curve.kind = Ellipse;
        curve.origin = record.point(start);
        curve.x = record.vector(start + 6);
        // The second axis is the unit normal crossed with the first, times the ratio of the axes:
        // (0, 0, 2), (4, 0, 0) and 0.5 give (0, 2, 0). A zero normal gives a zero axis, which is
        // rejected below.
        curve.y = record.vector(start + 3).normalOr({}).crossProduct(curve.x) * record.number(start + 9);
        if (!(curve.x.lengthSqrd() > 0 && curve.y.lengthSqrd() > 0))
            return {};
    } else if (record.special != "intcurve" || !readFree(curve, splines, record)) {
        return {};
    }
    if (!curve.at(0).isFinite() || !curve.at(1).isFinite())
        return {};
    return curve;
}

double BodyCurve::period() const {
    if (kind == Ellipse)
        return Od2PI;
    if (kind != Spline)
        return 0;
    // A spline counts as closed if its ends are close together compared with its extent, for which
    // the distance to a point at 40 % of the range stands in. At a distance of 10 the gap may be
    // 0.001.
    const double size = spline->startPoint().distanceTo(
        spline->evalPoint(odLerp(spline->interval().lower, spline->interval().upper, 0.4)));
    return spline->startPoint().distanceTo(spline->endPoint()) <= 1e-4 * size ? spline->interval().length() : 0;
}

double BodyCurve::wrapped(double param) const {
    const OdGeInterval range = spline->interval();
    // Checked before wrapping, so that the upper end stays there and doesn't jump to the lower
    // one.
    if (range.contains(param, 1e-9 * range.length()) || period() == 0)
        return std::clamp(param, range.lower, range.upper);
    // The remainder keeps the sign of its input. In the range 2 to 6, parameter 7 gives 3, and 1
    // gives -1, hence 5.
    const double beyond = std::fmod(param - range.lower, range.length());
    return range.lower + (beyond < 0 ? beyond + range.length() : beyond);
}

OdGePoint3d BodyCurve::at(double param) const {
    const double t = isReversed ? -param : param, turns = t / Od2PI;
    switch (kind) {
    case Straight: return origin + rise * t;
    case Spline: return spline->evalPoint(wrapped(t));
    // Ellipses and helices share this formula. A taper of 0.5 makes the radius 1.5 times as large
    // after one turn.
    default: return origin + (x * std::cos(t) + y * std::sin(t)) * (1 + taper * turns) + rise * turns;
    }
}

double BodyCurve::paramOf(const OdGePoint3d& point) const {
    const OdGeVector3d way = point - origin;
    const double angle = std::atan2(way.dotProduct(y) / y.lengthSqrd(), way.dotProduct(x) / x.lengthSqrd());
    double param = angle;
    if (kind == Straight)
        param = way.dotProduct(rise) / rise.lengthSqrd();
    else if (kind == Spline)
        param = spline->closestParamTo(point);
    else if (kind == Helix && rise.lengthSqrd() > 0)
        param = angle + Od2PI * std::round(way.dotProduct(rise) / rise.lengthSqrd() - angle / Od2PI);
    return isReversed ? -param : param;
}

// Walks towards the foot of the point by steps along the tangent, which is estimated from two
// nearby places, without leaving `reach`. True is certain, but false only means that six places
// weren't near enough. A vanishing tangent gives NaN, which ends the loop.
bool BodyCurve::passes(double param, double reach, const OdGePoint3d& point, double distance) const {
    constexpr int kSteps = 6;
    const double low = param - reach, high = param + reach, little = 1e-5 * reach;
    for (int i = 0; i < kSteps && std::isfinite(param); ++i) {
        const OdGeVector3d way = point - at(param);
        if (way.length() <= distance)
            return true;
        const OdGeVector3d change = (at(param + little) - at(param - little)) / (2 * little);
        param = std::clamp(param + way.dotProduct(change) / change.lengthSqrd(), low, high);
    }
    return false;
}

std::vector<double> evenSteps(double from, double to, double step) {
    constexpr double kMostSteps = 10'000;
    // The small deduction keeps rounding from adding a step: 0 to pi by pi / 4 gives four steps,
    // hence five parameters. The last one is exactly `to`.
    const double wanted = std::ceil((to - from) / step - 1e-9);
    const double count = wanted > 1 ? std::min(wanted, kMostSteps) : 1;
    std::vector<double> params;
    for (int i = 0; i < int(count); ++i)
        params.push_back(odLerp(from, to, i / count));
    params.push_back(to);
    return params;
}

double stepOfCircle(double radius, double deviation) {
    constexpr double kCoarsest = OdPI / 4, kFinest = Od2PI / 720;
    // A chord over the angle a departs from its circle by radius * (1 - cos(a / 2)), solved here
    // for a. Radius 10 and deviation 0.1 give about 0.283. The result stays between half a degree
    // and 45 degrees.
    return std::clamp(2 * std::acos(std::clamp(1 - deviation / radius, 0.0, 1.0)), kFinest, kCoarsest);
}

std::vector<double> BodyCurve::breaksBetween(double from, double to) const {
    std::vector<double> breaks{from};
    const double turn = period();
    // The shifts bring in the knots of neighbouring rounds: with knots 0 to 3 on a closed spline,
    // 2 to 4 is split at 3. On an open one all three shifts are zero, and the duplicates are
    // removed below.
    for (const double shift : {-turn, 0.0, turn})
        for (const double knot : spline->knots())
            if (const double param = shift + (isReversed ? -knot : knot); param > from && param < to)
                breaks.push_back(param);
    std::sort(breaks.begin(), breaks.end());
    breaks.erase(std::unique(breaks.begin(), breaks.end()), breaks.end());
    breaks.push_back(to);
    return breaks;
}

std::vector<double> BodyCurve::stepsBetween(double from, double to, double deviation) const {
    if (kind == Straight)
        return {from, to};
    if (kind != Spline) {
        const double turns = std::max(std::abs(from), std::abs(to)) / Od2PI;
        // The widest radius in the range decides, so that a tapered helix is fine enough at its
        // wide end.
        const double radius = std::max(x.length(), y.length()) * (1 + std::abs(taper) * turns);
        return evenSteps(from, to, stepOfCircle(radius, deviation));
    }
    return flatSteps(breaksBetween(from, to), deviation, [&](double param) {
        SampleRow row;
        row.fill(at(param));
        return row;
    });
}

OdGiPath BodyCurve::pathBetween(double from, double to) const {
    OdGiPath path;
    if (kind == Straight) {
        path.start(at(from));
        path.lineTo(at(to));
    } else if (kind == Ellipse) {
        // Negating y has the same effect as negating the parameter, so the range can stay as it
        // is.
        path.addArc(origin, x, isReversed ? -y : y, from, to - from);
    } else {
        const std::vector<double> pieces = kind == Helix ? evenSteps(from, to, OdPI2) : breaksBetween(from, to);
        for (size_t i = 1; i < pieces.size(); ++i)
            path.addCurve([&](double param) { return at(param); }, pieces[i - 1], pieces[i]);
    }
    return path;
}
