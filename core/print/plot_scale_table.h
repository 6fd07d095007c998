#pragma once

#include <QString>

/// A field of a standard plot scale, by its scale type: 0 the translated label, 1 numerator, 2 denominator, 3 factor.
/// Empty where there is none.
QString plotScaleField(int type, int field);
/// Field n + 1 as a number; 0 where there is none.
double plotScaleValue(int type, int n);
