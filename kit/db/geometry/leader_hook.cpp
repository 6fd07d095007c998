/*
 * Finds where the level hook before a leader's text starts, and puts that point into a vertex list
 * or takes it out of the record. Both directions share one calculation, so an inserted point is
 * recognised again.
 */
#include "kit/db/geometry/leader_hook.h"

#include "kit/db/dim_vars.h"

namespace {

constexpr double kHookAngle = odToRadians(15);

} // namespace

OdGeVector3d directionToText(const LeaderData& leader) {
    return leader.direction.normal() * (leader.hookOnDirection ? -1 : 1);
}

std::optional<OdGePoint3d> hookStartOf(const LeaderData& leader) {
    if (leader.points.size() < 2 || leader.annotationType > 1)
        return {};
    const OdGePoint3d end = leader.points.back();
    const double angle = (end - leader.points.rbegin()[1]).angleTo(directionToText(leader));
    // Within 15 degrees of level, forwards or backwards, there is no hook; nor for NaN.
    if (!(angle > kHookAngle && angle < OdPI - kHookAngle))
        return {};
    const DimVars vars = effectiveDimVars(leader, leader.style);
    return end - directionToText(leader) * (vars.dimscale > 0 ? vars.dimasz * vars.dimscale : vars.dimasz);
}

std::vector<OdGePoint3d> pointsWithHook(const LeaderData& leader) {
    std::vector<OdGePoint3d> points = leader.points;
    if (const auto start = hookStartOf(leader))
        points.insert(points.end() - 1, *start);
    return points;
}

void removeHookPoint(LeaderData& leader) {
    if (leader.points.size() < 3)
        return;
    const OdGePoint3d stored = leader.points.rbegin()[1];
    leader.points.erase(leader.points.end() - 2);
    // Only now, since the hook depends on the segment that is last once the stored point is gone.
    const auto start = hookStartOf(leader);
    if (!start || start->distanceTo(stored) > 1e-4 * start->distanceTo(leader.points.back()))
        leader.points.insert(leader.points.end() - 1, stored);
}
