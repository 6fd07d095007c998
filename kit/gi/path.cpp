/*
 * Builds runs of straight and bent segments, boxes them and cuts them into lines. Points and bends
 * lie in two vectors that have the same length as soon as one segment bends; until then the bends
 * stay empty. Arcs, bulges and pieces of curves end in bendTo(), which falls back on lineTo() for
 * what is too flat, and both continue from the last point. Bends are halved into lines on request,
 * in flattened().
 */
#include "kit/gi/path.h"

namespace {

using Segment = OdGiArcSegment<OdGePoint3d, OdGeVector3d>;

/// Flatter arcs are taken as straight.
constexpr double kLeastBulge = 1e-9;
/// An arc this flat with a side that much longer is a parabola, which is how free curves are followed.
constexpr double kParabolaBulge = 1e-3;

// Adds the end of the segment but not its start, which the caller must have put in. The negated
// test also stops at NaN, and a depth of 10 allows at most 1024 pieces.
void appendFlattened(const Segment& segment, double deviation, int depth, std::vector<OdGePoint3d>& points) {
    if (depth == 0 || !((segment.side * segment.bulge).length() > deviation)) {
        points.push_back(segment.to);
        return;
    }
    const auto [first, second] = segment.halves();
    appendFlattened(first, deviation, depth - 1, points);
    appendFlattened(second, deviation, depth - 1, points);
}

/// Adds the places where the arc turns back along an axis.
void addExtremes(const Segment& segment, OdGeExtents3d& box) {
    const OdGeVector3d half = (segment.to - segment.from) * 0.5;
    const OdGeVector3d side = segment.bulge < 0 ? -segment.side : segment.side;
    const double bulge = std::abs(segment.bulge), square = bulge * bulge;
    // The bulge is the tangent of a quarter of the arc's angle, so this is the cosine of half of
    // it. The arc reaches an extreme only where the side's share of the amplitude exceeds that.
    const double cosineAtEnds = (1 - square) / (1 + square);
    for (int axis = 0; axis < 3; ++axis) {
        const double amplitude = std::sqrt(side[axis] * side[axis] + half[axis] * half[axis]);
        for (const double sign : {-1.0, 1.0}) {
            if (!(sign * side[axis] > cosineAtEnds * amplitude))
                continue;
            // The other coordinates come from the start, which is in the box already, so just this
            // axis grows. A half circle from (0, 0) to (2, 0) with side (0, -1) and bulge 1 gives
            // y = (0 - 2) / 2 = -1.
            OdGePoint3d extreme = segment.from;
            extreme[axis] += half[axis] + (side[axis] * (square - 1) + sign * amplitude * (square + 1)) / (2 * bulge);
            box.addPoint(extreme);
        }
    }
}

} // namespace

OdGeExtents3d odgiPathExtents(OdSpan<const OdGePoint3d> points, OdSpan<const OdGiBend> bends) {
    OdGeExtents3d box;
    for (const OdGePoint3d& point : points)
        box.addPoint(point);
    for (size_t i = 1; i < bends.size(); ++i) {
        if (bends[i].bulge != 0)
            addExtremes({points[i - 1], points[i], bends[i].side, bends[i].bulge}, box);
    }
    return box;
}

OdGiPath::OdGiPath(OdSpan<const OdGePoint3d> points, bool closed) : m_points(points.begin(), points.end()) {
    if (closed)
        close();
}

void OdGiPath::start(const OdGePoint3d& point) {
    clear();
    m_points.push_back(point);
}

void OdGiPath::clear() {
    m_points.clear();
    m_bends.clear();
}

void OdGiPath::lineTo(const OdGePoint3d& point) {
    m_points.push_back(point);
    if (!m_bends.empty())
        m_bends.emplace_back();
}

void OdGiPath::bendTo(const OdGePoint3d& point, const OdGiBend& bend) {
    if (!(std::abs(bend.bulge) > kLeastBulge) || !std::isfinite(bend.side.lengthSqrd() * bend.bulge * bend.bulge))
        return lineTo(point);
    // Straight segments so far get empty bends here, which keeps entry i of both vectors together.
    m_bends.resize(m_points.size());
    m_bends.push_back(bend);
    m_points.push_back(point);
}

void OdGiPath::bulgeTo(const OdGePoint3d& point, double bulge, const OdGeVector3d& normal) {
    if (empty())
        return lineTo(point);
    bendTo(point, {(point - m_points.back()).crossProduct(normal) * 0.5, bulge});
}

void OdGiPath::addArc(const OdGePoint3d& center, const OdGeVector3d& u, const OdGeVector3d& v, double startAngle,
                      double sweep) {
    const auto radial = [&](double angle) { return u * std::cos(angle) + v * std::sin(angle); };
    const OdGePoint3d first = center + radial(startAngle);
    if (empty() || m_points.back() != first)
        lineTo(first);
    const bool whole = std::abs(sweep) >= Od2PI;
    // A single bend can't make a full turn: its chord would vanish and its bulge grow without
    // bound. 270 degrees become two pieces of 135, each with bulge tan(33.75°) = 0.668.
    const int pieces = std::abs(sweep) > OdPI ? 2 : 1;
    const double step = std::clamp(sweep, -Od2PI, Od2PI) / pieces;
    for (int i = 1; i <= pieces; ++i) {
        const double end = startAngle + i * step;
        // A full turn ends in the very point it began with, since a recomputed one could differ by
        // rounding and leave the path open.
        bendTo(whole && i == pieces ? first : center + radial(end),
               {radial(end - step / 2) * std::sin(step / 2), std::tan(step / 4)});
    }
}

void OdGiPath::addCurve(const std::function<OdGePoint3d(double)>& pointAt, double from, double to) {
    const OdGePoint3d first = pointAt(from), middle = pointAt((from + to) / 2);
    if (empty() || m_points.back() != first)
        lineTo(first);
    curveTo(pointAt, from, to, 1e-4 * (first.distanceTo(middle) + middle.distanceTo(pointAt(to))), 6);
}

void OdGiPath::curveTo(const std::function<OdGePoint3d(double)>& pointAt, double from, double to, double deviation,
                       int depth) {
    const OdGePoint3d first = m_points.back(), last = pointAt(to);
    const double middle = (from + to) / 2;
    // A parabola through both ends and the middle has three quarters of its rise at t = 0.25 and
    // 0.75, so those two places tell how well it fits.
    const OdGeVector3d rise = pointAt(middle) - odMidpoint(first, last);
    const auto strays = [&](double t) {
        return pointAt(from + (to - from) * t).distanceTo(odLerp(first, last, t) + rise * 0.75) > deviation;
    };
    if (depth == 0 || !(strays(0.25) || strays(0.75)))
        return bendTo(last, {rise / kParabolaBulge, kParabolaBulge});
    // The order matters, as each half starts from the last point of the path. Six levels give at
    // most 64 pieces.
    curveTo(pointAt, from, middle, deviation, depth - 1);
    curveTo(pointAt, middle, to, deviation, depth - 1);
}

void OdGiPath::close() {
    if (!empty() && m_points.front() != m_points.back())
        lineTo(OdGePoint3d(m_points.front()));
}

void OdGiPath::transformBy(const OdGeMatrix3d& matrix) {
    for (OdGePoint3d& point : m_points)
        point = matrix * point;
    for (OdGiBend& bend : m_bends)
        bend.side = matrix * bend.side;
}

std::vector<OdGePoint3d> OdGiPath::flattened(double deviation) const {
    if (m_bends.empty())
        return m_points;
    std::vector<OdGePoint3d> points{m_points.front()};
    for (size_t i = 1; i < m_points.size(); ++i) {
        const Segment segment{m_points[i - 1], m_points[i], m_bends[i].side, m_bends[i].bulge};
        // For a half circle with a chord of 2 the default is 0.002, which takes five halvings, so
        // 32 lines.
        appendFlattened(segment, deviation > 0 ? deviation : segment.from.distanceTo(segment.to) / 1000, 10, points);
    }
    return points;
}
