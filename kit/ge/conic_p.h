#pragma once

#include "kit/ge/extents.h"

/// center + u · cos t + v · sin t: what circles and ellipses have in common.
struct OdGeConic {
    OdGePoint3d center;
    OdGeVector3d u, v;

    OdGePoint3d at(double t) const { return center + (u * std::cos(t) + v * std::sin(t)); }
    OdGeVector3d tangentAt(double t) const { return v * std::cos(t) - u * std::sin(t); }

    void appendChords(double start, double end, int count, OdGePoint3dArray& points) const {
        // Turning step by step spares a sine and a cosine for each point; the error stays near count · 1e-16.
        const OdGeVector2d step = OdGeVector2d::fromAngle((end - start) / count);
        OdGeVector2d unit = OdGeVector2d::fromAngle(start);
        for (int i = 0; i < count; ++i) {
            points.push_back(center + (u * unit.x + v * unit.y));
            unit = unit * step.x + unit.perpVector() * step.y;
        }
        points.push_back(at(end));
    }

    OdGeExtents3d extents(double start, double end) const {
        OdGeExtents3d box;
        box.addPoint(at(start));
        box.addPoint(at(end));
        for (int axis = 0; axis < 3; ++axis) {
            if (u[axis] == 0 && v[axis] == 0)
                continue;
            const double peak = std::atan2(v[axis], u[axis]);
            for (const double t : {peak, peak + OdPI})
                if (odNormalizeAngle(t - start) <= end - start)
                    box.addPoint(at(t));
        }
        return box;
    }
};
