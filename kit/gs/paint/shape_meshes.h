#pragma once

#include "kit/gs/paint/walker.h"

namespace gs {

/// The triangles of a shape, as fine as they need to be where it is seen.
std::shared_ptr<const OdGiMesh> meshFor(const Place& place, const PlacedShape& placed);

/// Whether some face in the window isn't flat to the viewer, as all are in a plan seen from above.
bool hasRelief(const Shot& shot);

/// Makes the triangles of all shapes that some shots show, on all processors. Painters find them ready then; else each
/// would wait for those that the others have begun. Lets depths be counted from the middle of what is seen.
void prepareFaces(std::vector<Shot>& shots);

} // namespace gs
