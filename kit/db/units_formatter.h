#pragma once

#include "kit/base/string.h"
#include "kit/ge/point.h"

#include <array>

class OdDbDatabase;

/// Lengths and angles as people write them, without regard to the locale. The members are the variables of their names.
struct OdDbUnitsFormatter {
    int lunits = 2; ///< 1 scientific, 2 decimal, 3 engineering, 4 architectural, 5 fractional.
    int luprec = 4;
    int aunits = 0; ///< 0 degrees, 1 degrees, minutes and seconds, 2 gradians, 3 radians, 4 surveyor's.
    int auprec = 0;
    int unitmode = 0; ///< 1 writes feet and fractions as they are typed, without blanks.
    int dimzin = 0;   ///< Low two bits: zero feet and inches; 4 drops leading, 8 trailing zeros.
    double angbase = 0;
    bool angdir = false; ///< Directions run clockwise.

    OdDbUnitsFormatter() = default;
    explicit OdDbUnitsFormatter(const OdDbDatabase& database);

    /// Such a format takes the length for inches.
    bool writesFeet() const;
    OdString formatLinear(double length) const;
    std::array<OdString, 3> formatPoint(const OdGePoint3d& point) const;
    /// The size of an angle.
    OdString formatAngle(double radians) const;

    /// These take every form, whatever the settings, and raise eInvalidInput. A bare angle is in AUNITS.
    double unformatLinear(const OdString& text) const;
    double unformatAngle(const OdString& text) const;
    /// A direction, counted from ANGBASE by ANGDIR.
    double unformatOrientation(const OdString& text) const;
};
