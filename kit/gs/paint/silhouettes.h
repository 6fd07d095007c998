#pragma once

#include "kit/ge/matrix.h"
#include "kit/gi/shape.h"

#include <vector>

namespace gs {

/// The lines along which a round face of a body turns away from the eye. `toDevice` takes the coordinates of the mesh
/// to the device; in perspective, all of the face must lie before the eye.
std::vector<std::vector<OdGePoint3d>> silhouettesOf(const OdGiMesh& mesh, const OdGiMesh::Face& face,
                                                    const OdGeMatrix3d& toDevice);

} // namespace gs
