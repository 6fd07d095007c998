#pragma once

// A leader whose last segment is steep gets a level hook before its text. The point where the hook starts is no part
// of the record, nor of DWG files; DXF files have it as a vertex.

#include "kit/db/records/dimensions.h"

#include <optional>

/// The direction from the end of the leader to its text.
OdGeVector3d directionToText(const LeaderData& leader);

/// Nothing for a leader without a hook.
std::optional<OdGePoint3d> hookStartOf(const LeaderData& leader);

std::vector<OdGePoint3d> pointsWithHook(const LeaderData& leader);

/// Takes out the last point but one, if that is where the hook starts anyway.
void removeHookPoint(LeaderData& leader);
