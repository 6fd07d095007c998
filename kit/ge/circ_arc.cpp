#include "kit/ge/circ_arc.h"

#include "kit/base/error.h"
#include "kit/ge/conic_p.h"
#include "kit/ge/matrix.h"
#include "kit/ge/plane.h"
#include "kit/ge/polygon.h"

namespace {

OdGeConic conicOf(const OdGeCircArc3d& arc) {
    return {arc.center(), arc.refVec() * arc.radius(), arc.normal().crossProduct(arc.refVec()) * arc.radius()};
}

OdGeCircArc3d degenerateArc(const OdGePoint3d& point) {
    odGeometryError(eDegenerateGeometry);
    return {point, OdGeVector3d::kZAxis, 0.0};
}

/// The least distance that can be told from none in computations with this arc.
double roundingOf(const OdGeCircArc3d& arc) {
    return OdGeTol(0).equalPointAt(arc.center().asVector().length() + arc.radius());
}

/// Half the chord that a line cuts out of a circle; 0 where it touches, as far as can be told, or misses.
double halfChord(double radius, double distance, double rounding) {
    const double depth = radius - std::abs(distance);
    return depth > rounding ? std::sqrt(depth * (radius + std::abs(distance))) : 0;
}

/// Those of two candidates that lie on both curves, each once.
OdGePoint3dArray onBoth(const OdGePoint3d& first, const OdGePoint3d& second, const OdGeCurve3d& a, const OdGeCurve3d& b,
                        const OdGeTol& tol) {
    OdGePoint3dArray points;
    for (const OdGePoint3d& point : {first, second})
        if (a.isOn(point, tol) && b.isOn(point, tol) && (points.empty() || !points[0].isEqualTo(point, tol)))
            points.push_back(point);
    return points;
}

} // namespace

int odArcSegmentCount(double radius, double sweep, double deviation) {
    constexpr double kMostSegments = 4096;
    // A chord over the angle a lies radius · (1 - cos(a / 2)) < radius · a² / 8 from its arc.
    const double fine = deviation > 0 ? std::sqrt(8 * deviation / std::abs(radius)) : 0;
    const double count = std::ceil(std::abs(sweep) / std::min(OdPI4, fine) - 1e-9);
    return count >= 1 ? int(std::min(count, kMostSegments)) : 1;
}

OdGeCircArc3d::OdGeCircArc3d(const OdGePoint3d& center, const OdGeVector3d& normal, double radius)
    : OdGeCircArc3d(center, normal, normal.perpVector(), radius) {}

OdGeCircArc3d::OdGeCircArc3d(const OdGePoint3d& center, const OdGeVector3d& normal, const OdGeVector3d& refVec,
                             double radius, double startAngle, double endAngle)
    : m_center(center), m_normal(normal.normalOr(OdGeVector3d::kZAxis)),
      m_radius(std::abs(radius)), m_angles{startAngle, startAngle + odSweepAngle(startAngle, endAngle)} {
    const double along = refVec.dotProduct(m_normal);
    const OdGeVector3d inPlane = along * along < 1e-30 * refVec.lengthSqrd() ? refVec : refVec - m_normal * along;
    m_refVec = inPlane.lengthSqrd() > 1e-20 * refVec.lengthSqrd() ? inPlane.normalOr({}) : m_normal.perpVector();
}

OdGeCircArc3d::OdGeCircArc3d(const OdGePoint3d& start, const OdGePoint3d& onArc, const OdGePoint3d& end) {
    const std::optional<OdGeCircArc3d> arc = through(start, onArc, end);
    *this = arc ? *arc : degenerateArc(start);
}

std::optional<OdGeCircArc3d> OdGeCircArc3d::through(const OdGePoint3d& start, const OdGePoint3d& onArc,
                                                    const OdGePoint3d& end) {
    const OdGeVector3d a = onArc - start, b = end - start;
    const OdGeVector3d normal = a.crossProduct(b);
    const double leastHeight =
        OdGeTol(1e-10 * std::min(a.length(), b.length())).equalPointAt(start.asVector().length());
    if (!(normal.length() > leastHeight * std::max(a.length(), b.length())))
        return std::nullopt;

    const OdGeVector3d toCenter =
        (b * a.lengthSqrd() - a * b.lengthSqrd()).crossProduct(normal) / (2 * normal.lengthSqrd());
    // The turn at the middle point is half the angle of the arc.
    const double sweep = 2 * std::atan2(normal.length(), a.dotProduct(end - onArc));
    return OdGeCircArc3d(start + toCenter, normal, -toCenter, toCenter.length(), 0, sweep);
}

double OdGeCircArc3d::paramOf(const OdGePoint3d& point) const {
    const OdGeVector3d way = point - m_center;
    const double angle = std::atan2(way.dotProduct(m_normal.crossProduct(m_refVec)), way.dotProduct(m_refVec));
    const double turn = odNormalizeAngle(angle - startAng());
    // The start point itself must not come out a whole turn later.
    return (Od2PI - turn) * m_radius <= roundingOf(*this) ? startAng() : startAng() + turn;
}

double OdGeCircArc3d::closestParamTo(const OdGePoint3d& point) const {
    const double angle = paramOf(point);
    if (angle <= endAng())
        return angle;
    return angle - endAng() < startAng() + Od2PI - angle ? endAng() : startAng();
}

OdGePoint3dArray OdGeCircArc3d::intersectWith(const OdGeLineSeg3d& line, const OdGeTol& tol) const {
    const OdGeTol slack = std::max(tol.equalPointAt(line.length()), roundingOf(*this));
    // Whatever lies on the circle lies on the sphere around it.
    const OdGePoint3d foot = line.evalPoint(line.paramOf(m_center));
    const OdGeVector3d half = line.direction() * halfChord(m_radius, foot.distanceTo(m_center), roundingOf(*this));
    const OdGePoint3dArray points = onBoth(foot - half, foot + half, *this, line, slack);
    if (!points.empty())
        return points;

    // A steep line meets the sphere at a flat angle, and the plane at a good one.
    const auto piercing = OdGePlane(m_center, m_normal).project(line.startPoint(), line.direction());
    return piercing ? onBoth(*piercing, *piercing, *this, line, slack) : points;
}

OdGePoint3dArray OdGeCircArc3d::intersectWith(const OdGeCircArc3d& arc, const OdGeTol& tol) const {
    // Common points lie on a line of this plane, `distance` from the centre in the direction `toLine`.
    const OdGeVector3d between = arc.m_center - m_center;
    const bool isParallel = m_normal.isParallelTo(arc.m_normal, 1e-8);
    const OdGeVector3d across = isParallel ? between : arc.m_normal;
    const OdGeVector3d toLine = across - m_normal * across.dotProduct(m_normal);
    const double rounding = std::max(roundingOf(*this), roundingOf(arc));
    const OdGeTol slack = std::max(tol.equalPoint(), rounding);
    if (isParallel && toLine.isZeroLength(slack))
        return {};

    const double product = isParallel
                               ? (between.lengthSqrd() + (m_radius - arc.m_radius) * (m_radius + arc.m_radius)) / 2
                               : between.dotProduct(arc.m_normal);
    const double distance = std::clamp(product / toLine.length(), -m_radius, m_radius);
    const OdGeVector3d unit = toLine.normalOr({});
    const OdGePoint3d foot = m_center + unit * distance;
    const OdGeVector3d half = m_normal.crossProduct(unit) * halfChord(m_radius, distance, rounding);
    return onBoth(foot - half, foot + half, *this, arc, slack);
}

void OdGeCircArc3d::transformBy(const OdGeMatrix3d& matrix) {
    const OdGeVector3d x = matrix * m_refVec, y = matrix * m_normal.crossProduct(m_refVec);
    *this = {matrix * m_center, x.crossProduct(y), x, m_radius * x.length(), startAng(), endAng()};
}

OdGePoint3d OdGeCircArc3d::evalPoint(double angle) const {
    return conicOf(*this).at(angle);
}

OdGeVector3d OdGeCircArc3d::evalTangent(double angle) const {
    return conicOf(*this).tangentAt(angle);
}

void OdGeCircArc3d::appendSamplePoints(double deviation, OdGePoint3dArray& points) const {
    conicOf(*this).appendChords(startAng(), endAng(), odArcSegmentCount(m_radius, m_angles.length(), deviation),
                                points);
}

OdGeExtents3d OdGeCircArc3d::extents() const {
    return conicOf(*this).extents(startAng(), endAng());
}

OdGeCircArc2d::OdGeCircArc2d(const OdGePoint2d& center, double radius, double startAngle, double endAngle,
                             const OdGeVector2d& refVec, bool isClockWise)
    : m_arc(OdGePoint3d(center), {0, 0, isClockWise ? -1.0 : 1.0}, OdGeVector3d(refVec), radius, startAngle, endAngle) {
}

OdGeCircArc2d::OdGeCircArc2d(const OdGePoint2d& start, const OdGePoint2d& end, double bulge) {
    if (!odIsArcSegment(start, end, bulge)) {
        m_arc = degenerateArc(OdGePoint3d(start));
        return;
    }
    const OdGeVector2d chord = end - start;
    const OdGeVector2d toCenter = chord / 2 + chord.perpVector() * ((1 / bulge - bulge) / 4);
    const double startAngle = odNormalizeAngle(std::atan2(bulge < 0 ? toCenter.y : -toCenter.y, -toCenter.x));
    const double endAngle = startAngle + std::abs(odSweepOfBulge(bulge));
    *this = {start + toCenter, toCenter.length(), startAngle, endAngle, OdGeVector2d::kXAxis, bulge < 0};
}

OdGePoint2dArray OdGeCircArc2d::getSamplePoints(int count) const {
    OdGePoint2dArray points;
    for (const OdGePoint3d& point : m_arc.getSamplePoints(count))
        points.push_back(point.convert2d());
    return points;
}
