#pragma once

#include "kit/ge/curve.h"

class OdGeCircArc3d;

/// center + majorVector · cos t + minorVector · sin t. The two vectors are at right angles and the first is not the
/// shorter. The "angles" are values of t; an ellipse in a plane is one with z = 0.
class OdGeEllipArc3d : public OdGeCurve3d {
public:
    OdGeEllipArc3d() = default;
    /// `u` and `v` may be any two conjugate half diameters, such as the images of a circle's axes: the principal
    /// axes are found, and the parameters shifted to match. Equal parameters make a whole ellipse.
    OdGeEllipArc3d(const OdGePoint3d& center, const OdGeVector3d& u, const OdGeVector3d& v, double startParam = 0,
                   double endParam = Od2PI);
    explicit OdGeEllipArc3d(const OdGeCircArc3d& arc);

    const OdGePoint3d& center() const { return m_center; }
    const OdGeVector3d& majorVector() const { return m_major; }
    const OdGeVector3d& minorVector() const { return m_minor; }
    OdGeVector3d majorAxis() const { return m_major.normalOr(OdGeVector3d::kXAxis); }
    OdGeVector3d normal() const;
    double majorRadius() const { return m_major.length(); }
    double minorRadius() const { return m_minor.length(); }
    double startAng() const { return m_params.lower; }
    double endAng() const { return m_params.upper; }
    bool isCircular(const OdGeTol& tol = OdGeContext::gTol) const {
        return majorRadius() - minorRadius() <= tol.equalPoint();
    }

    /// The true angle from the major axis; it lies in the same turn as the parameter.
    double angleAtParam(double param) const;

    OdGe::EntityId type() const override { return OdGe::kEllipArc3d; }
    std::unique_ptr<OdGeCurve3d> copy() const override { return std::make_unique<OdGeEllipArc3d>(*this); }
    /// Exact for every affine map.
    void transformBy(const OdGeMatrix3d& matrix) override;
    OdGeInterval interval() const override { return m_params; }
    OdGePoint3d evalPoint(double param) const override;
    OdGeVector3d evalTangent(double param) const override;
    void appendSamplePoints(double deviation, OdGePoint3dArray& points) const override;
    OdGeExtents3d extents() const override;

private:
    OdGePoint3d m_center;
    OdGeVector3d m_major, m_minor;
    OdGeInterval m_params{0, Od2PI};
};
