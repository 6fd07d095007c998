#pragma once

#include "kit/ge/extents.h"

#include <memory>

namespace OdGe {
enum EntityId { kLineSeg3d, kCircArc3d, kEllipArc3d, kNurbCurve3d, kCompositeCrv3d };
} // namespace OdGe

struct OdGeInterval {
    double lower = 0, upper = 0;

    double length() const { return upper - lower; }
    bool contains(double value, double tolerance = 1e-12) const {
        return value >= lower - tolerance && value <= upper + tolerance;
    }
};

/// A bounded curve in space. The derived classes are values; this base serves callers that take any of them.
class OdGeCurve3d {
public:
    virtual ~OdGeCurve3d() = default;

    virtual OdGe::EntityId type() const = 0;
    virtual std::unique_ptr<OdGeCurve3d> copy() const = 0;
    virtual void transformBy(const OdGeMatrix3d& matrix) = 0;

    virtual OdGeInterval interval() const = 0;
    virtual OdGePoint3d evalPoint(double param) const = 0;
    /// The first derivative.
    virtual OdGeVector3d evalTangent(double param) const = 0;
    OdGePoint3d startPoint() const { return evalPoint(interval().lower); }
    OdGePoint3d endPoint() const { return evalPoint(interval().upper); }
    bool isClosed(const OdGeTol& tol = OdGeContext::gTol) const { return startPoint().isEqualTo(endPoint(), tol); }

    /// Appends a polyline, with both ends, that stays within `deviation` of the curve. The number of points is
    /// bounded, whatever the deviation.
    virtual void appendSamplePoints(double deviation, OdGePoint3dArray& points) const = 0;
    /// `count` points at equal steps of the parameter, with both ends.
    OdGePoint3dArray getSamplePoints(int count) const;

    virtual double length() const;
    /// Of a short piece between two parameters, by Gauss's rule with three points.
    double estimateLength(double low, double high) const;
    virtual OdGeExtents3d extents() const;
    /// The parameter, within the interval, of the curve's point that is nearest to `point`.
    virtual double closestParamTo(const OdGePoint3d& point) const;
    OdGePoint3d closestPointTo(const OdGePoint3d& point) const { return evalPoint(closestParamTo(point)); }
    double distanceTo(const OdGePoint3d& point) const { return closestPointTo(point).distanceTo(point); }
    bool isOn(const OdGePoint3d& point, const OdGeTol& tol = OdGeContext::gTol) const {
        return distanceTo(point) <= tol.equalPointAt(point.asVector().length());
    }

protected:
    /// Rising parameters, with both ends, between which the curve is smooth and turns little. The numeric length
    /// and nearest point work piece by piece.
    virtual OdGeDoubleArray smoothPieces() const;
};

/// Curves one after the other, as in a polyline. Piece i has the parameters from i to i + 1.
class OdGeCompositeCurve3d : public OdGeCurve3d {
public:
    void append(std::unique_ptr<OdGeCurve3d> piece) { m_pieces.push_back(std::move(piece)); }
    const std::vector<std::unique_ptr<OdGeCurve3d>>& pieces() const { return m_pieces; }

    OdGe::EntityId type() const override { return OdGe::kCompositeCrv3d; }
    std::unique_ptr<OdGeCurve3d> copy() const override;
    void transformBy(const OdGeMatrix3d& matrix) override;
    OdGeInterval interval() const override { return {0, double(m_pieces.size())}; }
    OdGePoint3d evalPoint(double param) const override;
    OdGeVector3d evalTangent(double param) const override;
    void appendSamplePoints(double deviation, OdGePoint3dArray& points) const override;
    double length() const override;
    OdGeExtents3d extents() const override;
    double closestParamTo(const OdGePoint3d& point) const override;

private:
    /// The piece at `param`, and that piece's own parameter there.
    std::pair<const OdGeCurve3d*, double> locate(double param) const;

    std::vector<std::unique_ptr<OdGeCurve3d>> m_pieces;
};
