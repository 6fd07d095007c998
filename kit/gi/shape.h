#pragma once

#include "kit/ge/extents.h"

#include <memory>

/// Faces as triangles. Each has points of its own, since its normals end at its rim.
struct OdGiMesh {
    struct Face {
        uint32_t firstPoint, endOfPoints;
        uint32_t firstCorner, endOfCorners;
        OdGeExtents3d extents;
    };

    std::vector<OdGePoint3d> points;
    std::vector<OdGeVector3d> normals; ///< One for each point, to the outside; zero on the tip of a cone.
    std::vector<uint32_t> corners;     ///< Three for each triangle, counter-clockwise when seen from outside.
    std::vector<Face> faces;
};

/// A body that is enclosed by faces. Equal bodies share one, and it makes its triangles when they are asked for, on any
/// thread.
class OdGiShape {
public:
    virtual ~OdGiShape() = default;

    virtual size_t faceCount() const = 0;
    /// Whether nobody sees the insides of its faces.
    virtual bool isClosed() const = 0;
    virtual OdGeExtents3d extents() const = 0;
    /// Triangles that leave the true faces by at most `deviation`, as far as that is reasonable, and aren't much finer.
    virtual std::shared_ptr<const OdGiMesh> mesh(double deviation) const = 0;
};
