#pragma once

/// A standard scale of plots; its place in the table is the scale type that drawings store.
struct OdDbPlotScale {
    const char* label;
    const char* numerator;   ///< Paper units.
    const char* denominator; ///< Drawing units.
    const char* factor;      ///< Numerator by denominator.
};

constexpr int kOdDbPlotScaleCount = 35;
/// Type 0 stands for "fit to paper", and for what is none of the others.
extern const OdDbPlotScale kOdDbPlotScales[kOdDbPlotScaleCount];
