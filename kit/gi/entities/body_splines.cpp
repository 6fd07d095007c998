/*
 * Turns the numbers stored behind a "nubs" or "nurbs" word into curves and surfaces, and chooses
 * the parameters at which bent curves can be cut into chords. BodySplines looks a word up by its
 * address and, the first time, has a Cursor take degrees, knots and points in their stored order;
 * the outcome, null included, is kept and shared. The keys are addresses of words in the body's
 * records, so these have to stay in place while it is in use. flatSteps doesn't depend on that:
 * its Stepper first halves ranges of breaks, then the span between two neighbours.
 */
#include "kit/gi/entities/body_splines_p.h"

#include "kit/ge/line_seg.h"

namespace {

/// Reads the numbers of a spline one after the other.
struct Cursor {
    const BodyRecord& record;
    size_t position;

    // Clamped, as `position` may have moved past the end, where the unsigned difference would wrap
    // to a huge count.
    size_t left() const { return record.numbers.size() - std::min(position, record.numbers.size()); }
    double next() { return record.number(position++); }
    /// 0 for what can't be a count.
    size_t nextCount(size_t most) {
        // NaN fails both comparisons and so becomes 0 as well; a fraction is cut off.
        const double number = next();
        return number >= 0 && number <= double(most) ? size_t(number) : 0;
    }

    /// Knots with their multiplicities. The ends are stored once less than they count.
    OdGeDoubleArray nextKnots(size_t count, size_t degree) {
        OdGeDoubleArray knots;
        // With degree 3, the pairs (0, 3) and (1, 3) give six knots here and eight with one more
        // at each end, which is enough for four points. A multiplicity above degree + 1 is read as
        // 0 and drops its knot.
        for (; count > 0 && left() > 0; --count) {
            const double knot = next();
            knots.insert(knots.end(), nextCount(degree + 1), knot);
        }
        if (knots.empty())
            return knots;
        knots.insert(knots.begin(), knots.front());
        knots.push_back(knots.back());
        return knots;
    }

    /// False where there aren't so many.
    bool readPoints(size_t count, int coordinates, bool isRational, OdGePoint3dArray& points,
                    OdGeDoubleArray& weights) {
        const size_t width = size_t(coordinates) + isRational;
        // Dividing, where a multiplication could overflow for a damaged count. It has to come
        // before the reservation, which is thereby limited to points that the record has numbers
        // for.
        if (count > left() / width)
            return false;
        points.reserve(count);
        for (; count > 0; --count) {
            // Read ahead of the call, because the order in which a call evaluates its arguments is
            // unspecified; that leaves a single read inside it.
            const double x = next(), y = next();
            points.emplace_back(x, y, coordinates == 3 ? next() : 0);
            if (isRational)
                weights.push_back(next());
        }
        return true;
    }
};

// Empty for what is damaged. At least 2 * (degree + 1) knots are needed, so 8 for a cubic, which
// then has 4 points. That test stands before the subtraction of the degree, which could wrap for
// fewer.
OdGeNurbCurve3d readCurve(const BodyRecord& record, const BodyRecord::Word& word, int coordinates) {
    Cursor in{record, word.position};
    const size_t degree = in.nextCount(OdGeNurbCurve3d::kMaxDegree);
    const size_t knotCount = in.nextCount(in.left());
    const OdGeDoubleArray knots = in.nextKnots(knotCount, degree);
    OdGePoint3dArray points;
    OdGeDoubleArray weights;
    if (degree == 0 || knots.size() <= 2 * degree + 1 ||
        !in.readPoints(knots.size() - degree - 1, coordinates, word.text == "nurbs", points, weights))
        return {};
    // The class would mend what doesn't fit, but that would be another curve.
    OdGeNurbCurve3d spline(int(degree), knots, points, weights);
    const auto isFinite = [](const OdGePoint3d& point) { return point.isFinite(); };
    return spline.knots() == knots && std::all_of(points.begin(), points.end(), isFinite) ? spline : OdGeNurbCurve3d();
}

// Both degrees come first, then both counts, then the knots of u and those of v, then the points.
// Each read moves the cursor on, so the order of these statements is the order of the format.
OdGeNurbSurface readSurface(const BodyRecord& record, const BodyRecord::Word& word) {
    Cursor in{record, word.position};
    OdGeNurbSurface::Direction u, v;
    u.degree = int(in.nextCount(OdGeNurbSurface::kMaxDegree));
    v.degree = int(in.nextCount(OdGeNurbSurface::kMaxDegree));
    const size_t countInU = in.nextCount(in.left()), countInV = in.nextCount(in.left());
    u.knots = in.nextKnots(countInU, size_t(u.degree));
    v.knots = in.nextKnots(countInV, size_t(v.degree));
    // Too few knots give 0 instead of a wrapped difference. The condition below rules out 0
    // columns before it divides by them, and that division keeps columns * rows from overflowing.
    const auto pointsAlong = [](const OdGeNurbSurface::Direction& direction) {
        const size_t used = size_t(direction.degree) + 1;
        return direction.knots.size() > used ? direction.knots.size() - used : 0;
    };
    const size_t columns = pointsAlong(u), rows = pointsAlong(v);
    OdGePoint3dArray points;
    OdGeDoubleArray weights;
    if (u.degree == 0 || v.degree == 0 || columns == 0 || rows > in.left() / columns ||
        !in.readPoints(columns * rows, 3, word.text == "nurbs", points, weights))
        return {};
    return {std::move(u), std::move(v), std::move(points), std::move(weights)};
}

/// Cuts between two breaks until the chords are near enough.
struct Stepper {
    const std::vector<double>& breaks;
    double deviation;
    const std::function<SampleRow(double)>& rowAt;
    // Each step adds only its upper end, so the very first parameter has to be in here from the
    // start.
    std::vector<double> steps;

    // Each of the five places is held against the chord of its own curve. The negated comparison
    // makes a distance that is NaN count as too far.
    bool isNear(const SampleRow& from, const SampleRow& to, double param) const {
        const SampleRow row = rowAt(param);
        for (size_t i = 0; i < row.size(); ++i)
            if (!(OdGeLineSeg3d(from[i], to[i]).distanceTo(row[i]) <= deviation))
                return false;
        return true;
    }

    void stepWithin(double low, double high, const SampleRow& from, const SampleRow& to, int depth) {
        const double middle = (low + high) / 2;
        // An S-shaped curve can cross its chord in the middle and look flat there, hence the
        // quarters. At depth 0 the chord is taken as it is.
        if (depth > 0 && !(isNear(from, to, middle) && isNear(from, to, odLerp(low, high, 0.25)) &&
                           isNear(from, to, odLerp(low, high, 0.75)))) {
            const SampleRow between = rowAt(middle);
            stepWithin(low, middle, from, between, depth - 1);
            stepWithin(middle, high, between, to, depth - 1);
            return;
        }
        steps.push_back(high);
    }

    // Tries one chord across all spans from `first` to `last` before halving them, so a flat
    // stretch costs one step however many breaks it has.
    void stepOver(size_t first, size_t last, const SampleRow& from, const SampleRow& to) {
        // At most 2^6 = 64 pieces between two neighbouring breaks; this also ends the cutting
        // where points are NaN and no chord is near.
        constexpr int kDeepest = 6;
        if (last - first == 1)
            return stepWithin(breaks[first], breaks[last], from, to, kDeepest);
        const size_t middle = (first + last) / 2;
        bool isFlat = isNear(from, to, breaks[middle]);
        for (size_t i = first; i < last && isFlat; ++i)
            isFlat = isNear(from, to, breaks[i]) && isNear(from, to, odLerp(breaks[i], breaks[i + 1], 0.3)) &&
                     isNear(from, to, odLerp(breaks[i], breaks[i + 1], 0.6));
        if (isFlat)
            return steps.push_back(breaks[last]);
        const SampleRow between = rowAt(breaks[middle]);
        stepOver(first, middle, from, between);
        stepOver(middle, last, between, to);
    }
};

} // namespace

// References to entries of an unordered_map stay valid while it grows, so the results of earlier
// calls do too.
const std::vector<const BodyRecord::Word*>& BodySplines::within(const BodyRecords::Part& part) {
    const auto [entry, isNew] = m_words.try_emplace(&part.record->words[part.brace]);
    for (const size_t index : isNew ? part.words() : std::vector<size_t>())
        if (const Word& word = part.record->words[index]; isStored(word) || word.text == "nullbs")
            entry->second.push_back(&word);
    return entry->second;
}

std::shared_ptr<const OdGeNurbCurve3d> BodySplines::curve(const BodyRecords::Part& part, const Word& word,
                                                          int coordinates) {
    // The key doesn't include `coordinates`: the first call for a word decides, and later ones
    // must pass the same. A null for a damaged curve stays as well, so it isn't read again.
    const auto [entry, isNew] = m_curves.try_emplace(&word);
    if (isNew)
        if (OdGeNurbCurve3d curve = readCurve(*part.record, word, coordinates); !curve.isEmpty())
            entry->second = std::make_shared<OdGeNurbCurve3d>(std::move(curve));
    return entry->second;
}

std::shared_ptr<const OdGeNurbSurface> BodySplines::surface(const BodyRecords::Part& part, const Word& word) {
    const auto [entry, isNew] = m_surfaces.try_emplace(&word);
    if (isNew)
        if (OdGeNurbSurface surface = readSurface(*part.record, word); !surface.isEmpty())
            entry->second = std::make_shared<OdGeNurbSurface>(std::move(surface));
    return entry->second;
}

std::vector<double> flatSteps(const std::vector<double>& breaks, double deviation,
                              const std::function<SampleRow(double)>& rowAt) {
    // `breaks` must be ascending and not empty. For {0, 1, 2} and straight curves the result is
    // {0, 2}: an inner break stays only where a chord across it isn't near enough.
    Stepper stepper{breaks, deviation, rowAt, {breaks.front()}};
    stepper.stepOver(0, breaks.size() - 1, rowAt(breaks.front()), rowAt(breaks.back()));
    return stepper.steps;
}
