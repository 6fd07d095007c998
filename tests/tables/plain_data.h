#pragma once

#include "core/tables/recognition/geometry.h"

// Short ways to write down what recognition works on.

inline WfTableLine stroke(double x1, double y1, double x2, double y2) {
    WfTableLine line{{x1, y1}, {x2, y2}};
    orientLine(line);
    return line;
}

/// A text that is twice as wide as high for each letter, around a point.
inline WfTableText textAt(const QString& text, double x, double y, double angle = 0, double height = 2) {
    const OdGeVector2d half = OdGeVector2d(std::max(1, text.size()) * height, height) / 2;
    const OdGeVector2d turned = std::fmod(angle, 180) == 90 ? OdGeVector2d(half.y, half.x) : half;
    return {{OdGePoint2d(x, y) - turned, OdGePoint2d(x, y) + turned}, text, height, angle};
}

/// The rules between cells, from the lower left corner at (x, y).
inline WfTableLines rules(double x, double y, const std::vector<double>& columns, const std::vector<double>& rows) {
    double width = 0, height = 0;
    for (const double column : columns)
        width += column;
    for (const double row : rows)
        height += row;
    WfTableLines lines{stroke(x, y, x, y + height), stroke(x, y, x + width, y)};
    for (const double column : columns) {
        x += column;
        lines.push_back(stroke(x, y, x, y + height));
    }
    const double left = x - width;
    for (const double row : rows) {
        y += row;
        lines.push_back(stroke(left, y, x, y));
    }
    return lines;
}

inline void append(WfTableLines& lines, const WfTableLines& more) {
    lines.insert(lines.end(), more.begin(), more.end());
}
