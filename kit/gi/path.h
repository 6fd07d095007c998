#pragma once

#include "kit/base/span.h"
#include "kit/ge/extents.h"
#include "kit/ge/matrix.h"

#include <functional>
#include <vector>

/// As far as anything reaches: rays do, and what lies further out is damage.
constexpr double kOdGiFar = 1e18;

/// Programs that draw flat may leave garbage in z, which nobody sees from above.
inline double odgiUsableZ(double z) {
    return std::abs(z) < kOdGiFar ? z : 0;
}

/// How one segment of a path leaves its chord. The segment is an arc of a circle, or the image of one under an affine
/// map, so a path stays exact when it is mirrored, stretched or projected, and is cut into lines only for a given zoom.
struct OdGiBend {
    /// The half chord, turned by a right angle to the side that a positive bulge swings to: the middle of the arc is
    /// the middle of the chord + bulge * side.
    OdGeVector3d side;
    double bulge = 0; ///< Tangent of a quarter of the arc's angle; 0 for a straight segment.
};

/// A bent segment in the plane or in space.
template <class Point, class Vector> struct OdGiArcSegment {
    Point from, to;
    Vector side;
    double bulge;

    std::pair<OdGiArcSegment, OdGiArcSegment> halves() const {
        const Vector half = (to - from) * 0.5;
        const Point middle = from + half + side * bulge;
        const double halfBulge = bulge / (1 + std::sqrt(1 + bulge * bulge));
        return {{from, middle, (side - half * bulge) * 0.5, halfBulge},
                {middle, to, (side + half * bulge) * 0.5, halfBulge}};
    }
};

/// The exact box of a path's points and bends.
OdGeExtents3d odgiPathExtents(OdSpan<const OdGePoint3d> points, OdSpan<const OdGiBend> bends);

/// A run of straight and bent segments. A closed one ends with its first point.
class OdGiPath {
public:
    OdGiPath() = default;
    explicit OdGiPath(OdSpan<const OdGePoint3d> points, bool closed = false);

    /// Empties the path, keeping its memory, and gives it its first point.
    void start(const OdGePoint3d& point);
    void clear();

    // All of these start an empty path; those with a start of their own reach it by a straight segment.
    void lineTo(const OdGePoint3d& point);
    /// A positive bulge runs counter-clockwise about the unit vector `normal`.
    void bulgeTo(const OdGePoint3d& point, double bulge, const OdGeVector3d& normal);
    /// centre + u cos t + v sin t, for t from `startAngle` over `sweep`, which may be negative.
    void addArc(const OdGePoint3d& center, const OdGeVector3d& u, const OdGeVector3d& v, double startAngle,
                double sweep);
    /// Follows a smooth piece of any curve, such as one knot span of a spline, to about 1e-4 of its size.
    void addCurve(const std::function<OdGePoint3d(double)>& pointAt, double from, double to);
    void close();

    void transformBy(const OdGeMatrix3d& matrix);

    bool empty() const { return m_points.empty(); }
    const std::vector<OdGePoint3d>& points() const { return m_points; }
    /// Entry i belongs to the segment that ends in point i. Empty when all segments are straight.
    const std::vector<OdGiBend>& bends() const { return m_bends; }

    OdGeExtents3d extents() const { return odgiPathExtents(m_points, m_bends); }
    /// Points that stay within `deviation` of the path; with 0, within a thousandth of each arc's chord.
    std::vector<OdGePoint3d> flattened(double deviation = 0) const;
    /// Hands out the points, and between the two ends of each bent segment its middle.
    template <class Take> void traceMarks(Take take) const {
        for (size_t i = 0; i < m_points.size(); ++i) {
            if (i > 0 && !m_bends.empty() && m_bends[i].bulge != 0)
                take(odMidpoint(m_points[i - 1], m_points[i]) + m_bends[i].side * m_bends[i].bulge);
            take(m_points[i]);
        }
    }

private:
    void bendTo(const OdGePoint3d& point, const OdGiBend& bend);
    void curveTo(const std::function<OdGePoint3d(double)>& pointAt, double from, double to, double deviation,
                 int depth);

    std::vector<OdGePoint3d> m_points;
    std::vector<OdGiBend> m_bends;
};
