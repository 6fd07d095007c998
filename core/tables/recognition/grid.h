#pragma once

#include "core/tables/recognition/records.h"

/// A stroke as a piece of a grid line: an interval along it, and where it lies across. A tilted one has two places.
struct WfGridSegment {
    double from, to;
    double at, atEnd;
    double firstAt; ///< The place of the stroke's first end, which tells what lines up.

    double length() const { return std::hypot(to - from, atEnd - at); }
};

/// Collinear pieces by their starts. Its place is that of the first one.
using WfGridLine = std::vector<WfGridSegment>;
using WfGridLines = std::vector<WfGridLine>;

/// The grid lines of one table. Rows and columns are the same thing with the axes exchanged, so each step is written
/// once for both.
struct WfTableGridBuilder {
    /// With a tolerance of 0 it is estimated from the size. `moveToOrigin` moves the lower left corner to (0, 0), and
    /// `cleanUp` takes out short strokes and boxes that stand alone in cells, and makes one line of a double rule.
    void build(const WfTableLines& lines, const WfTableTexts& texts, double tolerance, bool moveToOrigin, bool cleanUp);

    /// Closes a side that the lines across run beyond, and moves it outwards to where `texts` end. Returns what it has
    /// added.
    WfTableLines addMissingBorders(const WfTableTexts& texts);
    /// Closes the outer cells of a table that is drawn without its sides, where texts stand in them.
    void closeOpenCells();
    /// Whether the whole table stands on end or upside down, and not only its heading.
    bool areAllTextsTurned() const;
    /// When most texts stand on end or upside down, turns the grid so that they can be read.
    void straightenRotation();

    WfGridLines horizontalGroups; ///< From the top down.
    WfGridLines verticalGroups;   ///< From the left.
    WfTableTexts texts;
    double tolerance = 0;

private:
    void removeShortLines();
    void removeEmptyBoxes();
    /// No text fits between them, so there would be a blank row or column.
    void joinDoubleRules();
    double dominantTextAngle() const;
    OdGePoint2d centre() const;
};

WfGridSegment horizontalSegment(const WfTableLine& line);
WfGridSegment verticalSegment(const WfTableLine& line);
WfTableLine lineOfHorizontal(const WfGridSegment& segment);
WfTableLine lineOfVertical(const WfGridSegment& segment);

/// By the places of their first pieces: rows from the top down, columns from the left.
void sortGridLines(WfGridLines& groups, bool areRows, double WfGridSegment::*place = &WfGridSegment::at);
/// By their starts.
void sortSegments(WfGridLine& group);
