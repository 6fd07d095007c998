#pragma once

#include "kit/gs/paint/shot.h"
#include "kit/gs/vector_picture.h"

namespace gs {

/// Records the shots one over the other, on one thread. Raises OdEdCancel when the user cancels the meter.
OdGsVectorPicture recordShots(const std::vector<Shot>& shots, double unitsPerPixel, OdDbHostAppProgressMeter* meter);

} // namespace gs
