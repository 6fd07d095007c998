#pragma once

#include "kit/text/text_run.h"

/// Lays out a single line from (0, 0) along x. `raw` leaves %% codes as they stand.
OdTextRun odLayOutLine(QStringView text, OdTextFormat format, bool raw = false);

/// The numbers are those of drawings.
struct OdLineAlignment {
    enum Horizontal : uint8_t { Left, Center, Right, Aligned, Middle, Fit };
    enum Vertical : uint8_t { Baseline, Bottom, Halfway, Top };

    Horizontal horizontal = Left;
    Vertical vertical = Baseline;
    double length = 0; ///< Between the two points of an aligned or fitted line.

    bool isBetweenPoints() const { return horizontal == Aligned || horizontal == Fit; }
};

/// Lays out a single line so that its alignment point, or the first of its two points, is (0, 0): `x` and `y` of the
/// run say where its baseline starts. An aligned line changes the height of `format`, a fitted one its width factor.
OdTextRun odLayOutAlignedLine(QStringView text, OdTextFormat& format, const OdLineAlignment& alignment);

/// Lays out upright characters one below the other. The alignment point is (0, 0), on the axis that they share.
OdTextRun odLayOutStackedLine(QStringView text, OdTextFormat format, OdLineAlignment::Horizontal alignment);
