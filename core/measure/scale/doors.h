#pragma once

#include <vector>

class OdDbDatabase;

/// In which of these units, or of those in which people draw, the drawing's doors are as wide as doors are: millimetres
/// of each. None where it shows fewer than two; several where some are doors in one unit, and some in another.
std::vector<double> unitsOfDoors(const OdDbDatabase& database, std::vector<double> units = {});
