#pragma once

#include "kit/gs/paint/depth_canvas.h"
#include "kit/gs/paint/shot_painter.h"

namespace gs {

/// Lets a base class have the canvas before another base class needs it.
struct OwnDepthCanvas {
    OwnDepthCanvas(PixelCanvas& canvas, int rim) : depthCanvas(canvas, rim) {}
    DepthCanvas depthCanvas;
};

/// Paints a shot with faces: these first, then all else as far as it isn't hidden by them. The lights turn with the
/// viewer.
class ShadedShotPainter : private OwnDepthCanvas, public ShotPainter {
public:
    ShadedShotPainter(const Shot& shot, PixelCanvas& canvas);

private:
    /// From a block's coordinates to the device, with the depth.
    struct Relief {
        OdGeMatrix3d toDevice;
        OdGeMatrix3d toEye; ///< In pixels, and without perspective.
        bool mirrors = false;
        OdGeVector3d normalX, normalY, normalZ; ///< What a normal along each axis becomes.

        Relief(const Shading& shading, const OdGeMatrix3d& toDevice);
        OdGePoint3d operator()(const OdGePoint3d& point) const;
        /// In perspective: 1 in the plane of the target, 0 at the camera.
        double depth(const OdGePoint3d& point) const;
    };

    void paintItems() override;
    void visitFace(const Sighting& sighting);
    void visit(const Sighting& sighting) override;

    const Relief& reliefOf(const Place& place);
    void addFace(const Sighting& sighting);
    void addShape(const Sighting& sighting);
    void addShapeFace(const OdGiMesh& mesh, const OdGiMesh::Face& face, const Relief& relief, const FacePaint& paint,
                      bool outsideOnly);
    /// What of a triangle, which is given in the coordinates of its block, lies before the eye.
    void addNearTriangle(const Relief& relief, const FaceCorner (&corners)[3], const FacePaint& paint);
    void addFlatFace(const Sighting& sighting, OdRgb color);
    Shine shineOn(const Relief& relief, const OdGeVector3d& normal) const;
    OdRgb faceColor(const Look& look) const;
    FacePaint paintOf(const Look& look) const;
    OdRgb edgeColor(const Look& look) const;

    void visitPath(const Sighting& sighting);
    void visitOutlines(const Sighting& sighting);
    void visitSilhouettes(const Sighting& sighting);
    void storeOutline(OdSpan<const OdGePoint3d> line, const Projection& projection, const OdGeMatrix3d& transform);
    void collect(const Relief& relief, const PathView& path);
    DepthPlane planeOf(const Sighting& sighting);

    const Shading& m_shading;
    bool m_seesThrough = false;    ///< Paints the faces that can be seen through, else the others.
    bool m_leavesFaces = false;    ///< There are some of the former.
    std::vector<Relief> m_reliefs; ///< Of the places from the top down to the present one.
    std::vector<OdGePoint3d> m_positions;
    std::vector<FaceCorner> m_corners; ///< Of a shape's face.
    Batch m_outline;                   ///< One silhouette.
    OdGiRings m_rings;
};

} // namespace gs
