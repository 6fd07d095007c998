#pragma once

#include "kit/gi/entities/body_curve_p.h"

#include <limits>
#include <memory>

/// What a face of a body lies on, with two parameters.
class BodySurface {
public:
    /// How far a parameter reaches.
    struct Reach {
        double period = 0; ///< 0 if the surface doesn't close that way.
        double low = -std::numeric_limits<double>::infinity(), high = std::numeric_limits<double>::infinity();
        bool endsInPoint[2] = {false, false}; ///< At its low and high end, all of the other parameter is one point.
        bool endsMeet = false;                ///< Both are the same point.
    };
    struct Place {
        OdGePoint3d point;
        OdGeVector3d alongU, alongV;
    };

    /// Null where the record doesn't tell.
    static std::unique_ptr<BodySurface> of(BodySplines& splines, const BodyRecord& record);
    virtual ~BodySurface() = default;

    virtual Place at(const OdGePoint2d& place) const = 0;
    /// The parameters of a point; u is NaN where all of them fit. Nothing for free surfaces: their rims bring them.
    virtual std::optional<OdGePoint2d> placeOf(const OdGePoint3d&) const { return {}; }
    /// Parameters between which the surface is flat but for `deviation`, with both ends.
    virtual std::vector<double> stepsInU(const OdGeExtents2d& part, double deviation) const;
    virtual std::vector<double> stepsInV(const OdGeExtents2d& part, double deviation) const;

    Reach u, v;
    bool facesInwards = false; ///< Its outside isn't where alongU x alongV points.
};
