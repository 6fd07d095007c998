#pragma once

#include "kit/ge/line_seg.h"

/// How many equal chords keep within `deviation` of an arc: at least one for each eighth of a turn, at most 4096.
int odArcSegmentCount(double radius, double sweep, double deviation);

/// A circle or a part of it, counter-clockwise about its normal. The parameter is the angle from the reference vector.
class OdGeCircArc3d : public OdGeCurve3d {
public:
    OdGeCircArc3d() = default;
    /// A whole circle; its reference vector follows the arbitrary-axis rule.
    OdGeCircArc3d(const OdGePoint3d& center, const OdGeVector3d& normal, double radius);
    /// The end angle is moved by whole turns to lie above the start angle; equal angles make a whole circle.
    OdGeCircArc3d(const OdGePoint3d& center, const OdGeVector3d& normal, const OdGeVector3d& refVec, double radius,
                  double startAngle = 0, double endAngle = Od2PI);
    /// Three points on a line are reported to the geometry hook and give an arc of radius 0 at the first.
    OdGeCircArc3d(const OdGePoint3d& start, const OdGePoint3d& onArc, const OdGePoint3d& end);
    /// Nothing for three points on a line.
    static std::optional<OdGeCircArc3d> through(const OdGePoint3d& start, const OdGePoint3d& onArc,
                                                const OdGePoint3d& end);

    const OdGePoint3d& center() const { return m_center; }
    const OdGeVector3d& normal() const { return m_normal; }
    const OdGeVector3d& refVec() const { return m_refVec; }
    double radius() const { return m_radius; }
    double startAng() const { return m_angles.lower; }
    double endAng() const { return m_angles.upper; }

    /// The angle of the point on the whole circle, within one turn from the start angle.
    double paramOf(const OdGePoint3d& point) const;
    /// Up to two points; none for arcs of one circle.
    OdGePoint3dArray intersectWith(const OdGeLineSeg3d& line, const OdGeTol& tol = OdGeContext::gTol) const;
    OdGePoint3dArray intersectWith(const OdGeCircArc3d& arc, const OdGeTol& tol = OdGeContext::gTol) const;

    OdGe::EntityId type() const override { return OdGe::kCircArc3d; }
    std::unique_ptr<OdGeCurve3d> copy() const override { return std::make_unique<OdGeCircArc3d>(*this); }
    /// For maps that keep circles; make an OdGeEllipArc3d of it for all others.
    void transformBy(const OdGeMatrix3d& matrix) override;
    OdGeInterval interval() const override { return m_angles; }
    OdGePoint3d evalPoint(double angle) const override;
    OdGeVector3d evalTangent(double angle) const override;
    void appendSamplePoints(double deviation, OdGePoint3dArray& points) const override;
    double length() const override { return m_radius * m_angles.length(); }
    OdGeExtents3d extents() const override;
    double closestParamTo(const OdGePoint3d& point) const override;

private:
    OdGePoint3d m_center;
    OdGeVector3d m_normal = OdGeVector3d::kZAxis;
    OdGeVector3d m_refVec = OdGeVector3d::kXAxis;
    double m_radius = 0;
    OdGeInterval m_angles{0, Od2PI};
};

/// An arc in the plane. Its angles count from the reference vector in the arc's own sense of rotation.
class OdGeCircArc2d {
public:
    OdGeCircArc2d() = default;
    OdGeCircArc2d(const OdGePoint2d& center, double radius, double startAngle = 0, double endAngle = Od2PI,
                  const OdGeVector2d& refVec = OdGeVector2d::kXAxis, bool isClockWise = false);
    /// `bulge` is the tangent of a quarter of the angle, negative for clockwise. A straight segment (see
    /// odIsArcSegment()) is reported to the geometry hook and gives an arc of radius 0 at the start.
    OdGeCircArc2d(const OdGePoint2d& start, const OdGePoint2d& end, double bulge);

    OdGePoint2d center() const { return m_arc.center().convert2d(); }
    double radius() const { return m_arc.radius(); }
    bool isClockWise() const { return m_arc.normal().z < 0; }
    double length() const { return m_arc.length(); }

    /// With both ends.
    OdGePoint2dArray getSamplePoints(int count) const;
    /// The same arc at z = 0, for everything else.
    const OdGeCircArc3d& convert3d() const { return m_arc; }

private:
    OdGeCircArc3d m_arc;
};
