/*
 * Works out how a dimension between two points is drawn and labelled. updateOrientation() has to
 * settle `horizontal` first, since the length, the lines and the text depend on it. lineStart()
 * then gives the lines and the text the same starting point.
 */
#include "core/quantity/model/linear_dimension_data.h"

#include <tuple>

namespace {

/// Where the dimension line starts.
OdGePoint3d lineStart(const WfLinearDimensionData& data) {
    OdGePoint3d start = data.linePoint;
    const int along = data.horizontal ? 0 : 1;
    // The smaller coordinate, so that adding the length, which is never negative, reaches the
    // other end whichever point came first.
    start[along] = std::min(data.p1[along], data.p2[along]);
    return start;
}

} // namespace

void WfLinearDimensionData::updateOrientation(bool first, bool previous) {
    const double dx = std::abs(p2.x - p1.x), dy = std::abs(p2.y - p1.y);
    constexpr double kNothing = 1e-10;
    horizontal = first || dx <= kNothing || dy <= kNothing ? dx > dy : previous;
    if (dx <= kNothing || dy <= kNothing)
        return;
    // The distance outside the points' span on an axis, 0 within it. With points (0,0) and (10,4)
    // and the line at (12,9) it is 2 in x and 5 in y, so the dimension turns horizontal.
    const auto pulledBeyond = [&](int axis) {
        return std::max(
            {std::min(p1[axis], p2[axis]) - linePoint[axis], linePoint[axis] - std::max(p1[axis], p2[axis]), 0.0});
    };
    if (pulledBeyond(0) != pulledBeyond(1))
        horizontal = pulledBeyond(1) > pulledBeyond(0);
}

std::vector<OdGeLineSeg3d> WfLinearDimensionData::buildGeometry() const {
    const int across = horizontal ? 1 : 0;
    const OdGePoint3d start = lineStart(*this),
                      end = start + (horizontal ? OdGeVector3d::kXAxis : OdGeVector3d::kYAxis) * length();
    std::vector<OdGeLineSeg3d> lines{{start, end}};
    for (const OdGePoint3d& point : {p1, p2}) {
        OdGePoint3d beyond = point;
        // Overshoots the dimension line by half the size, away from the point: from y = 0 to a
        // line at 9 with size 2, it ends at 10.
        beyond[across] = linePoint[across] + std::copysign(size / 2, linePoint[across] - point[across]);
        lines.emplace_back(point, beyond);
    }
    const OdGeVector3d tick(size / 2, size / 2, 0);
    for (const OdGePoint3d& point : {start, end})
        lines.emplace_back(point + tick, point - tick);
    return lines;
}

QString WfLinearDimensionData::measurementText(double factor, OdGePoint3d& position, OdGeVector3d& direction,
                                               double widthFactor) const {
    const QString text = QString::number(std::floor(length() * factor + 0.5), 'f', 0);
    direction = horizontal ? OdGeVector3d::kXAxis : OdGeVector3d::kYAxis;
    const OdGeVector3d up(-direction.y, direction.x, 0);
    // Centres the text: "10" on a length of 10 with size 2 starts (10 - 4) / 2 = 3 along. A text
    // longer than the line gets a negative offset and sticks out equally at both ends.
    position = lineStart(*this) + direction * ((length() - text.size() * size * widthFactor) / 2) + up * (size / 2);
    return text;
}

bool WfLinearDimensionData::operator==(const WfLinearDimensionData& other) const {
    return std::tie(p1, p2, linePoint, size, horizontal) ==
           std::tie(other.p1, other.p2, other.linePoint, other.size, other.horizontal);
}
