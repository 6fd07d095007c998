/*
 * Keeps an ellipse as a centre and two principal half axes, whatever conjugate pair it is made
 * from. The main constructor establishes this, and transformBy() goes through it again.
 * Evaluation, sampling and extents are left to OdGeConic, while length and nearest point use the
 * numeric methods of the base class.
 */
#include "kit/ge/ellip_arc.h"

#include "kit/ge/circ_arc.h"
#include "kit/ge/conic_p.h"
#include "kit/ge/matrix.h"

OdGeEllipArc3d::OdGeEllipArc3d(const OdGePoint3d& center, const OdGeVector3d& u, const OdGeVector3d& v,
                               double startParam, double endParam)
    : m_center(center), m_major(u), m_minor(v), m_params{startParam, startParam + odSweepAngle(startParam, endParam)} {
    // The squared distance from the centre at t is a constant plus (excess · cos 2t + skew · sin
    // 2t) / 2, so it is greatest where 2t is the angle of (excess, skew).
    const double skew = 2 * u.dotProduct(v), excess = u.lengthSqrd() - v.lengthSqrd();
    // Axes that are principal but for rounding stay as given; those of a circle would else turn at random.
    const double rounding = 1e-12 * u.lengthSqrd();
    if (std::abs(skew) <= rounding && excess >= -rounding)
        return;

    const double farthest = std::atan2(skew, excess) / 2;
    // For u = (1, 0, 0) and v = (0, 2, 0), `farthest` is a quarter turn: the major vector becomes
    // (0, 2, 0), the minor (-1, 0, 0). Both turn together, which keeps the normal.
    const OdGeConic given{{}, u, v};
    m_major = given.at(farthest).asVector();
    m_minor = given.tangentAt(farthest);
    // Counted from the new major vector, the same point has a parameter less by `farthest`. The
    // sweep stays.
    const double start = odNormalizeAngle(startParam - farthest);
    m_params = {start, start + m_params.length()};
}

// The minor vector is computed from m_major, which must therefore be declared before it.
OdGeEllipArc3d::OdGeEllipArc3d(const OdGeCircArc3d& arc)
    : m_center(arc.center()), m_major(arc.refVec() * arc.radius()), m_minor(arc.normal().crossProduct(m_major)),
      m_params(arc.interval()) {}

OdGeVector3d OdGeEllipArc3d::normal() const {
    // Stands in when the minor vector is zero and the cross product has no direction.
    const OdGeVector3d ofFlatEllipse = majorAxis().crossProduct(majorAxis().perpVector());
    return m_major.crossProduct(m_minor).normalOr(ofFlatEllipse);
}

double OdGeEllipArc3d::angleAtParam(double param) const {
    const double angle = std::atan2(minorRadius() * std::sin(param), majorRadius() * std::cos(param));
    // atan2 knows no whole turns; the remainder moves its result to the turn nearest to `param`.
    // With radii 2 and 1, π/4 + 2π gives 0.464 + 2π.
    return param + std::remainder(angle - param, Od2PI);
}

// The images of the axes need not be at right angles, so the parameters may shift as well.
void OdGeEllipArc3d::transformBy(const OdGeMatrix3d& matrix) {
    *this = {matrix * m_center, matrix * m_major, matrix * m_minor, startAng(), endAng()};
}

OdGePoint3d OdGeEllipArc3d::evalPoint(double param) const {
    return OdGeConic{m_center, m_major, m_minor}.at(param);
}

OdGeVector3d OdGeEllipArc3d::evalTangent(double param) const {
    return OdGeConic{m_center, m_major, m_minor}.tangentAt(param);
}

void OdGeEllipArc3d::appendSamplePoints(double deviation, OdGePoint3dArray& points) const {
    // The ellipse is a flattened circle, and flattening brings no chord farther from its arc.
    const int count = odArcSegmentCount(majorRadius(), m_params.length(), deviation);
    OdGeConic{m_center, m_major, m_minor}.appendChords(startAng(), endAng(), count, points);
}

OdGeExtents3d OdGeEllipArc3d::extents() const {
    return OdGeConic{m_center, m_major, m_minor}.extents(startAng(), endAng());
}
