/*
 * Turns the records of a stored solid body into curves that can be drawn. stretchOf() follows an
 * edge's links to its end points and its curve, and builds an ellipse, a spline or a straight
 * segment between them; Stretch::path() turns the result into a path. Records refer to each other
 * by index, and linked() resolves those links by type.
 */
#include "kit/gi/entities/stored_body_p.h"

#include "kit/ge/angle.h"
#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"
#include "kit/ge/line_seg.h"
#include "kit/ge/nurb_curve.h"
#include "kit/gi/entities/entities_p.h"

namespace {

const BodyRecord::Word* findWord(const BodyRecord& record, std::initializer_list<std::string_view> texts) {
    const auto found = std::find_if(record.words.begin(), record.words.end(), [&](const BodyRecord::Word& word) {
        return std::find(texts.begin(), texts.end(), word.text) != texts.end();
    });
    return found == record.words.end() ? nullptr : &*found;
}

/// The spline that a free curve stores of itself: degree, knots with their multiplicities, control points.
OdGeNurbCurve3d splineOf(const BodyRecord& curve) {
    const BodyRecord::Word* start = findWord(curve, {"nubs", "nurbs"});
    if (!start)
        return {};
    size_t next = start->position;
    // Reads a count and clamps it, so that a damaged number can't ask for a huge array.
    const auto count = [&](double most) { return size_t(std::clamp(curve.number(next++), 0.0, most)); };
    const size_t degree = count(OdGeNurbCurve3d::kMaxDegree);
    OdGeDoubleArray knots, weights;
    for (size_t left = count(double(curve.numbers.size())); left > 0; --left) {
        const double knot = curve.number(next++);
        // The knot comes first and its multiplicity after it, which is at most the degree plus
        // one.
        knots.insert(knots.end(), count(double(degree + 1)), knot);
    }
    if (knots.size() <= degree)
        return {};
    knots.insert(knots.begin(), knots.front()); // The ends are stored once less than they count.
    knots.push_back(knots.back());
    OdGePoint3dArray points;
    // A spline has as many points as knots less the degree and one. For degree 3 with knots 0 and
    // 1 three times each, 6 knots become 8 with the added ends, which leaves 4 points. Reading
    // also stops when the numbers run out.
    while (points.size() + degree + 1 < knots.size() && next + 3 <= curve.numbers.size()) {
        points.push_back(curve.point(next));
        next += 3;
        if (start->text == "nurbs")
            weights.push_back(curve.number(next++));
    }
    return {int(degree), knots, points, weights};
}

// The numbers are the centre, the normal, the major axis and, at 9, the ratio of the minor axis to
// it.
std::unique_ptr<OdGeCurve3d> ellipseOf(const BodyRecord& curve, const OdGePoint3d& start, const OdGePoint3d& end) {
    const OdGePoint3d center = curve.point(0);
    const OdGeVector3d normal = curve.vector(3), u = curve.vector(6), v = normal.crossProduct(u) * curve.number(9);
    // Written this way round so that a length that is not a number is refused too.
    if (!(v.lengthSqrd() > 0))
        return nullptr;
    // Dividing by the squared lengths gives the cosine and sine in the ellipse's own measure: the
    // tip of v gives (1, 0) to atan2 and so a quarter turn, however flat the ellipse is.
    const auto parameterOf = [&](const OdGePoint3d& point) {
        return std::atan2((point - center).dotProduct(v) / v.lengthSqrd(),
                          (point - center).dotProduct(u) / u.lengthSqrd());
    };
    const double from = parameterOf(start), to = from + odSweepAngle(from, parameterOf(end));
    if (curve.number(9) == 1)
        return std::make_unique<OdGeCircArc3d>(center, normal, u.normal(), u.length(), from, to);
    return std::make_unique<OdGeEllipArc3d>(center, u, v, from, to);
}

} // namespace

OdGeMatrix3d StoredBody::transform() const {
    constexpr size_t kCount = 13; // Three axes, the origin, a scale.
    for (const BodyRecord& record : m_records) {
        if (!record.is("transform") || record.numbers.size() < kCount)
            continue;
        // Counted from the back, so extra numbers in front do no harm. The scale applies to the
        // axes but not to the origin.
        const size_t first = record.numbers.size() - kCount;
        const double scale = record.numbers.back();
        return OdGeMatrix3d::coordSystem(record.point(first + 9), record.vector(first) * scale,
                                         record.vector(first + 3) * scale, record.vector(first + 6) * scale);
    }
    return {};
}

std::vector<const BodyRecord*> StoredBody::linked(const BodyRecord& record, std::string_view type) const {
    std::vector<const BodyRecord*> found;
    // A negative link becomes a huge size_t and fails the range test. The pointers lead into
    // m_records and hold only while it is unchanged.
    for (const int link : record.links)
        if (size_t(link) < m_records.size() && m_records[size_t(link)].is(type))
            found.push_back(&m_records[size_t(link)]);
    return found;
}

OdGiPath StoredBody::Stretch::path() const {
    // Only a spline needs the range; the other curves are built with their ends in them.
    if (curve->type() != OdGe::kNurbCurve3d)
        return pathOf(*curve);
    OdGiPath path;
    appendSpline(path, static_cast<const OdGeNurbCurve3d&>(*curve), range);
    return path;
}

StoredBody::Stretch StoredBody::stretchOf(const BodyRecord& edge) const {
    OdGePoint3dArray ends;
    for (const BodyRecord* vertex : linked(edge, "vertex"))
        for (const BodyRecord* point : linked(*vertex, "point"))
            ends.push_back(point->point(0));
    const auto curves = linked(edge, "curve");
    if (ends.size() != 2 || curves.empty())
        return {};
    // A reversed edge runs against its curve. Swapping the ends matters for an ellipse, where the
    // order decides which part is swept.
    if (isReversed(edge))
        std::swap(ends[0], ends[1]);
    if (curves[0]->is("ellipse-curve"))
        return {ellipseOf(*curves[0], ends[0], ends[1]), {}};
    auto spline = std::make_unique<OdGeNurbCurve3d>(splineOf(*curves[0]));
    // A curve without a readable spline is taken as a straight line.
    if (spline->isEmpty())
        return {std::make_unique<OdGeLineSeg3d>(ends[0], ends[1]), {}};
    OdGeInterval range = spline->interval();
    // Equal ends or a closed spline keep the full interval, as the nearest parameters could
    // coincide or be ambiguous there. Otherwise the two are sorted, so the lower bound comes
    // first.
    if (ends[0] != ends[1] && !spline->isClosed(OdGeTol()))
        std::tie(range.lower, range.upper) =
            std::minmax({spline->closestParamTo(ends[0]), spline->closestParamTo(ends[1])});
    return {std::move(spline), range};
}
