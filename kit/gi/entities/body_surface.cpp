/*
 * Makes surfaces from a body's records and computes points on them from two parameters, u and v,
 * together with the derivatives along both. BodySurface::of chooses the kind by the record's
 * `special` word and gives null for what is unknown or damaged. While a surface is made, it fills
 * in the reaches `u` and `v`, that is, limits, periods and ends that shrink to a point, on which
 * its later answers rely. Planes and round surfaces also compute the parameters of a point. The
 * steps in u and v say where a part of a surface has to be cut so that flat pieces follow it;
 * directions that run straight keep the two ends of the base class.
 */
#include "kit/gi/entities/body_surface_p.h"

#include "kit/ge/angle.h"

namespace {

// m_u and m_v are perpendicular unit vectors with m_u x m_v along the normal. This is why two dot
// products are enough to undo `at`.
class PlaneSurface : public BodySurface {
public:
    PlaneSurface(const OdGePoint3d& origin, const OdGeVector3d& normal)
        : m_origin(origin), m_u(normal.perpVector().normalOr({})), m_v(normal.normalOr({}).crossProduct(m_u)) {}

    Place at(const OdGePoint2d& place) const override { return {m_origin + m_u * place.x + m_v * place.y, m_u, m_v}; }
    std::optional<OdGePoint2d> placeOf(const OdGePoint3d& point) const override {
        // What the point is off the plane drops out, so the result is the foot of its
        // perpendicular.
        const OdGeVector3d way = point - m_origin;
        return OdGePoint2d(way.dotProduct(m_u), way.dotProduct(m_v));
    }

private:
    OdGePoint3d m_origin;
    // m_u has to be declared before m_v, whose initializer uses it.
    OdGeVector3d m_u, m_v;
};

/// Around an axis: u is the turn about it, v the place on the profile, which is a height, a latitude, or the turn about
/// the ring.
class RoundSurface : public BodySurface {
public:
    // setAxis has to run before setSlope and setTube: the first divides by the length of m_x, the
    // second normalizes the vectors. Unsound numbers are let through up to isSound at the end.
    static std::unique_ptr<BodySurface> of(const BodyRecord& record) {
        const size_t start = record.dataStart();
        auto surface = std::make_unique<RoundSurface>();
        surface->m_center = record.point(start);
        if (record.special == "cone") {
            // Limits of the parameters may come before the slope.
            size_t slope = start + 10;
            // Each "F" or "reversed" among the first two words moves the slope on by one number.
            // With one of them, the sine is at start + 11 and the cosine at start + 12.
            for (size_t i = 0; i < 2 && i < record.words.size(); ++i)
                slope += record.words[i].text == "F" || record.words[i].text == "reversed";
            surface->setAxis(record.vector(start + 3), record.vector(start + 6), record.number(start + 9));
            surface->setSlope(record.number(slope), record.number(slope + 1));
        } else if (record.special == "sphere") {
            surface->setAxis(record.vector(start + 7), record.vector(start + 4), 1);
            surface->setTube(0, record.number(start + 3));
        } else if (record.special == "torus") {
            // A torus looks the same from all sides of its axis, so any perpendicular can be where
            // u is 0.
            surface->setAxis(record.vector(start + 3), record.vector(start + 3).perpVector(), 1);
            surface->setTube(record.number(start + 6), record.number(start + 7));
        } else {
            return nullptr;
        }
        return surface->isSound() ? std::move(surface) : nullptr;
    }

    // For a cone or cylinder, `out` is a factor on the section at height 0, as m_x and m_y hold
    // its radii. For the others it is the distance from the axis, as m_x and m_y are unit vectors
    // there.
    Place at(const OdGePoint2d& place) const override {
        const double cosine = std::cos(place.x), sine = std::sin(place.x);
        const OdGeVector3d outwards = m_x * cosine + m_y * sine, around = m_y * cosine - m_x * sine;
        if (m_isStraight) {
            const double out = 1 + m_slope * place.y;
            return {m_center + outwards * out + m_axis * place.y, around * out, outwards * m_slope + m_axis};
        }
        const double out = m_ring + m_tube * std::cos(place.y), up = m_tube * std::sin(place.y);
        return {m_center + outwards * out + m_axis * up, around * out,
                m_axis * (m_tube * std::cos(place.y)) - outwards * up};
    }

    std::optional<OdGePoint2d> placeOf(const OdGePoint3d& point) const override {
        constexpr double kOnAxis = 1e-7;
        const OdGeVector3d way = point - m_center;
        // Dividing by the squared lengths turns an elliptic section into the unit circle, so that
        // atan2 finds the parameter that `at` uses and not the angle seen from the axis.
        const double x = way.dotProduct(m_x) / m_x.lengthSqrd(), y = way.dotProduct(m_y) / m_y.lengthSqrd(),
                     up = way.dotProduct(m_axis), out = std::hypot(x, y);
        const double place = m_isStraight ? up : std::atan2(up, out - m_ring);
        // On the axis the turn can't be told. Near an end that is a point, u is therefore NaN and
        // v exactly that end; callers have to expect this. Elsewhere on the axis, atan2 gives some
        // turn.
        if (out <= kOnAxis * (m_isStraight ? 1 : m_ring + m_tube))
            for (const auto& [end, isPoint] : {std::pair(v.low, v.endsInPoint[0]), {v.high, v.endsInPoint[1]}})
                if (isPoint && std::abs(place - end) <= 1e-3 * (1 + std::abs(end)))
                    return OdGePoint2d(NAN, end);
        // The turn is between -pi and pi. A place beyond a limit, such as behind the tip of a
        // cone, is moved to the limit.
        return OdGePoint2d(std::atan2(y, x), std::clamp(place, v.low, v.high));
    }

    std::vector<double> stepsInU(const OdGeExtents2d& part, double deviation) const override {
        double radius = std::max(m_x.length(), m_y.length());
        // The factor is linear in the height, so its largest size is at one of the two ends of the
        // part.
        if (m_isStraight)
            radius *= std::max(std::abs(1 + m_slope * part.minPoint().y), std::abs(1 + m_slope * part.maxPoint().y));
        else
            radius = m_ring + m_tube;
        return evenSteps(part.minPoint().x, part.maxPoint().x, stepOfCircle(radius, deviation));
    }

    std::vector<double> stepsInV(const OdGeExtents2d& part, double deviation) const override {
        // Straight along the height, so no cuts are needed between the ends.
        if (m_isStraight)
            return BodySurface::stepsInV(part, deviation);
        return evenSteps(part.minPoint().y, part.maxPoint().y, stepOfCircle(m_tube, deviation));
    }

private:
    // x keeps its length, which is the radius of a cone at height 0. The ratio makes an ellipse:
    // with an x of length 2 at right angles to the axis and a ratio of 0.5, m_y has length 1.
    void setAxis(const OdGeVector3d& axis, const OdGeVector3d& x, double ratio) {
        u.period = Od2PI;
        m_axis = axis.normalOr({});
        m_x = x;
        m_y = m_axis.crossProduct(x) * ratio;
    }

    void setSlope(double sine, double cosine) {
        facesInwards = cosine < 0;
        // Growth of the factor per unit of height. With radius 2 and sine / cosine = 0.5 it is
        // 0.25: at height 4 the factor is 2 and the radius 4, and the tip is at height -1 / 0.25 =
        // -4.
        m_slope = sine / cosine / m_x.length();
        // The product is the tangent of the slope. One as small as this is taken for a cylinder,
        // which would otherwise get a tip at a huge height.
        if (std::abs(m_slope) * m_x.length() <= 1e-9)
            m_slope = 0;
        else if (m_slope > 0)
            v.low = -1 / m_slope, v.endsInPoint[0] = true;
        else
            v.high = -1 / m_slope, v.endsInPoint[1] = true;
    }

    void setTube(double ring, double radius) {
        m_isStraight = false;
        facesInwards = radius < 0;
        m_ring = ring;
        m_tube = std::abs(radius);
        // The radii are in m_ring and m_tube from here on, so the directions must not scale
        // anything.
        m_x = m_x.normalOr({});
        m_y = m_y.normalOr({});
        constexpr double kSame = 1e-7;
        // The tube stays clear of the axis, so v goes round and no end is a point.
        if (ring > m_tube * (1 + kSame)) {
            v.period = Od2PI;
            return;
        }
        // A ball, or a ring that meets itself on the axis.
        v.high = std::acos(std::clamp(-ring / m_tube, -1.0, 1.0));
        v.low = -v.high;
        v.endsInPoint[0] = v.endsInPoint[1] = true;
        // With ring and tube equal, v ends at -pi and pi, and both are the centre.
        v.endsMeet = ring > m_tube * (1 - kSame);
    }

    // Comparisons with NaN are false, so it is refused too. A cosine of 0 shows up as a slope that
    // isn't finite. With a ring of -m_tube or less, nothing would be left outside the axis.
    bool isSound() const {
        return m_x.lengthSqrd() > 0 && m_y.lengthSqrd() > 0 && std::isfinite(m_slope) && std::isfinite(m_ring) &&
               m_center.isFinite() && (m_isStraight || (m_tube > 0 && m_ring + m_tube > 0 && std::isfinite(m_tube)));
    }

    OdGePoint3d m_center;
    OdGeVector3d m_axis, m_x, m_y;
    bool m_isStraight = true;
    double m_slope = 0, m_ring = 0, m_tube = 0;
};

class SplineSurface : public BodySurface {
public:
    explicit SplineSurface(std::shared_ptr<const OdGeNurbSurface> spline) : m_spline(std::move(spline)) {
        // Both reaches have to be set before the box, whose places are spread between their
        // limits.
        setReach(u, m_spline->intervalInU(), m_spline->intervalInV(), false);
        setReach(v, m_spline->intervalInV(), m_spline->intervalInU(), true);
        OdGeExtents3d box;
        constexpr int kPlaces = 8;
        for (int i = 0; i <= kPlaces; ++i)
            for (int k = 0; k <= kPlaces; ++k)
                box.addPoint(
                    at({odLerp(u.low, u.high, double(i) / kPlaces), odLerp(v.low, v.high, double(k) / kPlaces)}).point);
        m_size = box.diagonal().length();
    }

    Place at(const OdGePoint2d& place) const override {
        const OdGeNurbSurface::Place found = m_spline->evaluate(within(u, place.x), within(v, place.y));
        return {found.point, found.alongU, found.alongV};
    }
    std::vector<double> stepsInU(const OdGeExtents2d& part, double deviation) const override {
        return steps({part.minPoint().x, part.maxPoint().x}, {part.minPoint().y, part.maxPoint().y}, u,
                     m_spline->knotsInU(), deviation, false);
    }
    std::vector<double> stepsInV(const OdGeExtents2d& part, double deviation) const override {
        return steps({part.minPoint().y, part.maxPoint().y}, {part.minPoint().x, part.maxPoint().x}, v,
                     m_spline->knotsInV(), deviation, true);
    }

private:
    // Moves a parameter by whole turns into the reach: from 0 to 4, 9 becomes 1 and -1 becomes 3.
    // `high` itself isn't wrapped to `low`, which setReach needs to compare both ends. Without a
    // period the parameter goes on as it is.
    static double within(const Reach& reach, double param) {
        const double turn = reach.high - reach.low;
        if (reach.period > 0 && (param < reach.low || param > reach.high))
            param -= turn * std::floor((param - reach.low) / turn);
        return param;
    }

    // Lets setReach and steps be written once for both directions: `along` is the one looked at,
    // `across` the other.
    OdGePoint3d pointAt(double along, double across, bool isV) const {
        return at(isV ? OdGePoint2d(across, along) : OdGePoint2d(along, across)).point;
    }

    // Finds out by sampling whether the surface closes along this direction and whether its ends
    // shrink to points. Lengths are sums of 12 chords, and what counts as nothing is relative to
    // them, so the size of the surface doesn't matter.
    void setReach(Reach& reach, const OdGeInterval& along, const OdGeInterval& across, bool isV) const {
        constexpr int kPlaces = 12;
        constexpr double kNothing = 1e-5;
        reach.low = along.lower;
        reach.high = along.upper;
        const auto lengthOf = [&](const std::function<OdGePoint3d(double)>& pointAt) {
            double length = 0;
            for (int i = 0; i < kPlaces; ++i)
                length += pointAt(double(i) / kPlaces).distanceTo(pointAt((i + 1.0) / kPlaces));
            return length;
        };
        double gap = 0, width = 0;
        for (int i = 0; i <= kPlaces; ++i) {
            const double place = odLerp(across.lower, across.upper, double(i) / kPlaces);
            // The largest gap counts: a surface that closes at some of the 13 places but not at
            // all of them has no period.
            gap = std::max(gap, pointAt(along.lower, place, isV).distanceTo(pointAt(along.upper, place, isV)));
            width = std::max(width, lengthOf([&](double share) {
                                 return pointAt(odLerp(along.lower, along.upper, share), place, isV);
                             }));
        }
        if (gap <= kNothing * width)
            reach.period = along.length();
        const double middle = lengthOf([&](double share) {
            return pointAt(odLerp(along.lower, along.upper, 0.5), odLerp(across.lower, across.upper, share), isV);
        });
        // An end is a point where the line across it is next to nothing compared with the one
        // across the middle, as at the tip of a cone.
        for (const int end : {0, 1})
            reach.endsInPoint[end] = lengthOf([&](double share) {
                                         return pointAt(end == 0 ? along.lower : along.upper,
                                                        odLerp(across.lower, across.upper, share), isV);
                                     }) <= kNothing * middle;
    }

    std::vector<double> steps(const OdGeInterval& along, const OdGeInterval& across, const Reach& reach,
                              const OdGeDoubleArray& knots, double deviation, bool isV) const {
        std::vector<double> breaks{along.lower, along.upper};
        // A part may go on past the seam, where the knots recur a period later. With knots 0, 1,
        // 2, 3, 4, a period of 4 and a part from 3 to 6, the breaks are 3, 4, 5, 6. Without a
        // period all three shifts find the same knots.
        for (const double shift : {-reach.period, 0.0, reach.period})
            for (const double knot : knots)
                if (knot + shift > along.lower && knot + shift < along.upper)
                    breaks.push_back(knot + shift);
        std::sort(breaks.begin(), breaks.end());
        // Repeated knots and those found twice at the seam would make spans of no length.
        breaks.erase(std::unique(breaks.begin(), breaks.end()), breaks.end());
        // However small it is, a bent surface keeps its bends.
        constexpr double kLeastBend = 0.05;
        // For a surface of size 10 and a deviation of 2, this makes it 0.5.
        deviation = std::min(deviation, kLeastBend * m_size);
        return flatSteps(breaks, deviation, [&](double param) {
            SampleRow row;
            // Five lines, at the edges and the quarters of the part, stand for its whole width;
            // the steps suit all of them at once.
            for (size_t i = 0; i < row.size(); ++i)
                row[i] = pointAt(param, odLerp(across.lower, across.upper, double(i) / double(row.size() - 1)), isV);
            return row;
        });
    }

    std::shared_ptr<const OdGeNurbSurface> m_spline;
    double m_size = 0;
};

/// What a line leaves behind that turns about an axis and rises: u runs along the line, v is the turn.
class HelixSurface : public BodySurface {
public:
    static std::unique_ptr<BodySurface> of(const BodyRecords::Part& part) {
        // Where the helix begins among the numbers; the offsets below count from there.
        const std::optional<size_t> start = helixStart(part);
        if (!start)
            return nullptr;
        const BodyRecord& record = *part.record;
        auto surface = std::make_unique<HelixSurface>();
        surface->m_center = record.point(*start);
        surface->m_x = record.vector(*start + 3);
        surface->m_y = record.vector(*start + 6);
        // Stored for a full turn, needed per radian, as v is an angle.
        surface->m_rise = record.vector(*start + 9) / Od2PI;
        const OdGeVector3d line = record.vector(*start + 16);
        surface->m_out = line.x;
        // What other lines and wider turns mean isn't known, but what is computed is seldom exactly 0.
        constexpr double kNothing = 1e-6;
        // A line that doesn't lead outwards, with x = 0, is refused as well, and so is NaN, for
        // which the comparisons fail.
        const bool isKnown = std::abs(record.number(*start + 12)) <= kNothing && line.x != 0 &&
                             std::hypot(line.y, line.z) <= kNothing * std::abs(line.x);
        return isKnown && surface->m_x.lengthSqrd() > 0 && surface->m_y.lengthSqrd() > 0 ? std::move(surface) : nullptr;
    }

    // u changes only the factor `out`, so lines of constant v are straight and the base class's
    // two steps in u are enough. At u = 0 the point is on the helix of m_x and m_y itself.
    Place at(const OdGePoint2d& place) const override {
        const double cosine = std::cos(place.y), sine = std::sin(place.y), out = 1 + place.x * m_out;
        const OdGeVector3d outwards = m_x * cosine + m_y * sine;
        return {m_center + outwards * out + m_rise * place.y, outwards * m_out,
                (m_y * cosine - m_x * sine) * out + m_rise};
    }
    std::vector<double> stepsInV(const OdGeExtents2d& part, double deviation) const override {
        // Linear in u, so the widest turn is at one end of the part.
        const double out = std::max(std::abs(1 + part.minPoint().x * m_out), std::abs(1 + part.maxPoint().x * m_out));
        return evenSteps(part.minPoint().y, part.maxPoint().y,
                         stepOfCircle(std::max(m_x.length(), m_y.length()) * out, deviation));
    }

private:
    OdGePoint3d m_center;
    OdGeVector3d m_x, m_y, m_rise;
    double m_out = 0;
};

std::unique_ptr<BodySurface> freeSurfaceOf(BodySplines& splines, const BodyRecord& record) {
    const BodyRecords::Part part = splines.body.firstPart(record);
    if (!part)
        return nullptr;
    std::unique_ptr<BodySurface> surface;
    if (part.kind() == "helix_spl_line") {
        surface = HelixSurface::of(part);
    } else {
        // Those of the curves that it was made from come before it, or behind it in lofts of one kind.
        const BodyRecord::Word* own = nullptr;
        // Each stored spline replaces the one before, which leaves the last; for "cl_loft_spl_sur"
        // the first one found stays.
        for (const BodyRecord::Word* word : splines.within(part))
            if (BodySplines::isStored(*word) && !(own && part.kind() == "cl_loft_spl_sur"))
                own = word;
        // A damaged spline is null here and makes the whole surface null; no other one is tried in
        // its place.
        if (std::shared_ptr<const OdGeNurbSurface> spline = own ? splines.surface(part, *own) : nullptr)
            surface = std::make_unique<SplineSurface>(std::move(spline));
    }
    if (surface)
        surface->facesInwards = record.words[0].text == "reversed";
    return surface;
}

} // namespace

std::unique_ptr<BodySurface> BodySurface::of(BodySplines& splines, const BodyRecord& record) {
    if (record.special == "plane") {
        const size_t start = record.dataStart();
        const OdGeVector3d normal = record.vector(start + 3);
        // Tested before the plane normalizes it, because a normal without length would leave both
        // directions zero. Written with a negation to catch NaN too.
        if (!(normal.lengthSqrd() > 0) || !record.point(start).isFinite())
            return nullptr;
        return std::make_unique<PlaneSurface>(record.point(start), normal);
    }
    return record.special == "spline" ? freeSurfaceOf(splines, record) : RoundSurface::of(record);
}

// For directions in which the surface is straight: a single piece from end to end, whatever the
// deviation. Surfaces that bend along u override it.
std::vector<double> BodySurface::stepsInU(const OdGeExtents2d& part, double) const {
    return {part.minPoint().x, part.maxPoint().x};
}

std::vector<double> BodySurface::stepsInV(const OdGeExtents2d& part, double) const {
    return {part.minPoint().y, part.maxPoint().y};
}
