#pragma once

#include "kit/gi/entities/body_splines_p.h"
#include "kit/gi/path.h"

/// What an edge of a body lies on, with the parameter that the body uses.
class BodyCurve {
public:
    enum Kind { Straight, Ellipse, Helix, Spline };

    /// Nothing where the record doesn't tell.
    static std::optional<BodyCurve> of(BodySplines& splines, const BodyRecord& record);

    OdGePoint3d at(double param) const;
    /// That of the nearest point. On a curve that closes, it lies in the first turn.
    double paramOf(const OdGePoint3d& point) const;
    /// Whether the part around a parameter, as far as `reach`, comes that near to a point.
    bool passes(double param, double reach, const OdGePoint3d& point, double distance) const;
    /// How far the parameter runs until the curve closes; 0 if it doesn't.
    double period() const;

    /// Rising parameters between which it is straight but for `deviation`, with both ends.
    std::vector<double> stepsBetween(double from, double to, double deviation) const;
    /// The exact shape.
    OdGiPath pathBetween(double from, double to) const;

    Kind kind = Straight;
    bool isReversed = false; ///< The parameter runs backwards.
    // origin + (x cos t + y sin t) (1 + taper t/2π) + rise t/2π, or origin + rise t for a straight one.
    OdGePoint3d origin;
    OdGeVector3d x, y, rise;
    double taper = 0;
    std::shared_ptr<const OdGeNurbCurve3d> spline;

private:
    double wrapped(double param) const;
    std::vector<double> breaksBetween(double from, double to) const;
};

/// Where the numbers of a helix begin: centre, radius at the start and a quarter turn later, the rise in a turn, how
/// much wider a turn makes it, and its axis.
std::optional<size_t> helixStart(const BodyRecords::Part& part);

/// The parameters from one to the other in equal steps of at most `step`; bounded, whatever the step.
std::vector<double> evenSteps(double from, double to, double step);
/// The angle over which a circle leaves its chord by `deviation`.
double stepOfCircle(double radius, double deviation);
