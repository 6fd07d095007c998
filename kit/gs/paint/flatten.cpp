#include "kit/gs/paint/flatten.h"

namespace gs {
namespace {

/// In pixels.
constexpr double kDeviation = 0.15;

OdGiArcSegment<OdGePoint3d, OdGeVector3d> segmentOf(const PathView& path, size_t end) {
    const OdGiBend bend = path.bends.empty() ? OdGiBend() : path.bends[end];
    return {path.points[end - 1], path.points[end], bend.side, bend.bulge};
}

} // namespace

template <class Reach> void Flattener::follow(const Arc2d& arc, double from, double to, Reach& reach) const {
    const OdGeVector2d rise = arc.side * arc.bulge;
    if (!(rise.lengthSqrd() > kDeviation * kDeviation) || to - from < 1e-9)
        return reach(arc.to, to);
    // Up to a half circle, an arc stays within the parallelogram over its chord.
    const OdGeVector2d half = (arc.to - arc.from) * 0.5;
    const ScreenBox hull{arc.from + half + rise * 0.5,
                         {std::abs(half.x) + std::abs(rise.x) / 2, std::abs(half.y) + std::abs(rise.y) / 2}};
    if (std::abs(arc.bulge) <= 1 && hull.overlap(m_window) == Overlap::None)
        return reach(arc.to, to);
    const auto [first, second] = arc.halves();
    follow(first, from, (from + to) / 2, reach);
    follow(second, (from + to) / 2, to, reach);
}

template <class Reach> void Flattener::follow(const Arc3d& arc, Reach reach) const {
    const Projection& project = m_projection;
    if (!project.isPerspective())
        return follow(Arc2d{project(arc.from), project(arc.to), project(arc.side), arc.bulge}, 0, 1, reach);

    // Perspective keeps no arcs, and lines must end before they reach the camera.
    const auto straight = [&](const OdGePoint3d& a, const OdGePoint3d& b, double part) {
        const double fromDepth = project.depth(a) - kNearest, toDepth = project.depth(b) - kNearest;
        if ((fromDepth < 0) != (toDepth < 0))
            reach(project(odLerp(a, b, fromDepth / (fromDepth - toDepth))), part);
        if (toDepth >= 0)
            reach(project(b), part);
    };
    const auto split = [&](const Arc3d& piece, double from, double to, auto& self) -> void {
        if ((piece.side * piece.bulge).length() * project.scaleAt(piece.from) <= kDeviation || to - from < 0.01)
            return straight(piece.from, piece.to, to);
        const auto [first, second] = piece.halves();
        self(first, from, (from + to) / 2, self);
        self(second, (from + to) / 2, to, self);
    };
    split(arc, 0, 1, split);
}

void Flattener::addPath(const PathView& path, std::vector<OdGePoint2d>& points) const {
    const auto reach = [&](const OdGePoint2d& point, double) { points.push_back(point); };
    if (m_projection.isPerspective()) {
        if (m_projection.depth(path.points[0]) >= kNearest)
            points.push_back(m_projection(path.points[0]));
        for (size_t i = 1; i < path.points.size(); ++i)
            follow(segmentOf(path, i), reach);
        return;
    }
    points.push_back(m_projection(path.points[0]));
    for (size_t i = 1; i < path.points.size(); ++i) {
        const OdGePoint2d to = m_projection(path.points[i]);
        if (path.bends.empty() || path.bends[i].bulge == 0)
            points.push_back(to);
        else
            follow(Arc2d{points.back(), to, m_projection(path.bends[i].side), path.bends[i].bulge}, 0, 1, reach);
    }
}

void Flattener::addRings(const Batch& batch, Range loops, OdGiRings& rings) const {
    for (const StoredPath& loop : loops.of(batch.loops)) {
        addPath(batch.path(loop), rings.points);
        rings.endRing();
    }
}

void Flattener::addMeasured(const Arc3d& arc, int splits, std::vector<OdGePoint2d>& points,
                            std::vector<double>& distances) const {
    double length = arc.from.distanceTo(arc.to);
    if (arc.bulge != 0) {
        const auto [first, second] = arc.halves();
        if (splits > 0) {
            addMeasured(first, splits - 1, points, distances);
            return addMeasured(second, splits - 1, points, distances);
        }
        // Huygens' rule for the length of a short arc.
        length = (4 * (arc.from.distanceTo(first.to) + first.to.distanceTo(arc.to)) - length) / 3;
    }
    const double start = distances.back();
    follow(arc, [&](const OdGePoint2d& point, double part) {
        points.push_back(point);
        distances.push_back(start + length * part);
    });
}

void Flattener::addMeasuredPath(const PathView& path, std::vector<OdGePoint2d>& points,
                                std::vector<double>& distances) const {
    points.push_back(m_projection(path.points[0]));
    distances.push_back(0);
    for (size_t i = 1; i < path.points.size(); ++i) {
        // Only a circle is passed at an even pace; an ellipse is measured in short pieces.
        const Arc3d arc = segmentOf(path, i);
        addMeasured(arc, std::abs(arc.bulge) > 0.1 ? 3 : 0, points, distances);
    }
}

} // namespace gs
