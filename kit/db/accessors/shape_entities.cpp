/*
 * Computes what the shape accessors don't read straight from their records: corners in the world,
 * edge visibility, hatch loops and area, and the size and outline of images. Indexes go through
 * elementAt(), which does the range check.
 */
#include "kit/db/accessors/shape_entities.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/records/objects.h"

// The corners are stored flat in the entity's plane; the elevation becomes their third coordinate
// before the normal turns them into world points.
OdGePoint3d OdDbSolid::getPointAt(size_t corner) const {
    return planePointToWorld(OdGePoint3d(elementAt(data().corners, corner), data().elevation), normal());
}

OdGePoint3d OdDbTrace::getPointAt(size_t corner) const {
    return planePointToWorld(OdGePoint3d(elementAt(data().corners, corner), data().elevation), normal());
}

OdGePoint3d OdDbFace::getVertexAt(size_t corner) const {
    return elementAt(data().corners, corner);
}

bool OdDbFace::isEdgeVisibleAt(size_t corner) const {
    // Called only for its range check; the shift below would accept a wrong corner.
    elementAt(data().corners, corner);
    // A set bit hides the edge: with 5, edges 0 and 2 are hidden, 1 and 3 visible.
    return !(data().invisibleEdges >> corner & 1);
}

const HatchLoopData& OdDbHatch::getLoopAt(size_t index) const {
    return elementAt(data().loops, index);
}

void OdDbHatch::removeLoopAt(size_t index) {
    // Checks the index before edit() opens a change.
    elementAt(data().loops, index);
    const auto hatch = edit();
    hatch->loops.erase(hatch->loops.begin() + ptrdiff_t(index));
}

std::optional<double> OdDbHatch::getArea() const {
    return data().loops.empty() ? std::nullopt : std::optional(areaOf(data()));
}

OdString OdDbRasterImage::sourceFileName() const {
    const auto* definition = imageDefId().data<ImageDefinitionData>();
    return definition ? definition->path : OdString();
}

OdGeVector2d OdDbRasterImage::scale() const {
    // The vectors span one pixel: a length of 0.5 and 200 pixels make a width of 100.
    return {data().u.length() * data().size.x, data().v.length() * data().size.y};
}

OdGePoint3dArray OdDbRasterImage::getVertices() const {
    return outlineOf(data());
}
