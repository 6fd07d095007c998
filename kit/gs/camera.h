#pragma once

#include "kit/ge/extents.h"
#include "kit/ge/matrix.h"

/// Where a view looks from and how much it takes in. In eye coordinates the target is the origin, x runs to the right,
/// y upwards and z towards the viewer.
struct OdGsCamera {
    OdGePoint3d position{0, 0, 1};
    OdGePoint3d target;
    OdGeVector3d up{0, 1, 0};
    double fieldWidth = 1; ///< In drawing units, in the plane of the target.
    double fieldHeight = 1;
    bool perspective = false;

    /// Everything finite, a field above 0, and a direction to look in.
    bool isValid() const;
    OdGeMatrix3d eyeToWorld() const;
    OdGeMatrix3d worldToEye() const;

    /// Moves position and target by a vector in eye coordinates.
    void dolly(const OdGeVector3d& offset);
    /// Centres on a box in eye coordinates and takes it in with `margin` times its size. A point keeps the field.
    void frame(const OdGeExtents3d& eyeBox, double margin);

    bool operator==(const OdGsCamera& other) const;
};
