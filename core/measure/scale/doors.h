#pragma once

#include <vector>

class OdDbDatabase;

/// Those of the units, in millimetres, in which the drawing's doors are as wide as doors are. None where it shows fewer
/// than two; several where some are doors in one unit, and some in another.
std::vector<double> unitsOfDoors(const OdDbDatabase& database, std::vector<double> units);
