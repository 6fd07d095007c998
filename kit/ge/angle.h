#pragma once

#include <cmath>

inline constexpr double OdPI = 3.14159265358979323846;
inline constexpr double OdPI2 = OdPI / 2;
inline constexpr double OdPI4 = OdPI / 4;
inline constexpr double Od2PI = OdPI * 2;

constexpr double odToRadians(double degrees) {
    return degrees / 180 * OdPI;
}
constexpr double odToDegrees(double radians) {
    return radians / OdPI * 180;
}

/// The same direction in [0, 2π).
inline double odNormalizeAngle(double angle) {
    if (angle >= 0 && angle < Od2PI)
        return angle;
    angle = std::fmod(angle, Od2PI);
    if (angle < 0)
        angle += Od2PI;
    return angle < Od2PI ? angle : 0;
}

/// The counter-clockwise way from `start` to `end`, in (0, 2π]: equal directions make a full turn.
inline double odSweepAngle(double start, double end) {
    const double sweep = odNormalizeAngle(end - start);
    return sweep == 0 || (sweep < 1e-9 && std::abs(end - start) > OdPI) ? Od2PI : sweep;
}
