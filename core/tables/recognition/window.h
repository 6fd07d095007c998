#pragma once

#include "core/tables/recognition/records.h"

#include <array>

/// The corners of the user's window, in order. It may stand askew in the plane in which tables are sought.
using WfTableWindow = std::array<OdGePoint2d, 4>;

/// Cuts strokes off where the window ends, and drops those that then lead nowhere: how far the border of a sheet or the
/// lines of a neighbour run on says nothing about the table in it. Outer cells of which the window shows the greater
/// part are kept whole, with a border where their lines end.
WfTableLines linesInWindow(WfTableLines lines, WfTableWindow window);
