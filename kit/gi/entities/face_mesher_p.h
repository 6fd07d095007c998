#pragma once

#include "kit/ge/triangulation.h"
#include "kit/gi/entities/body_surface_p.h"
#include "kit/gi/shape.h"

/// Cuts what rims leave of a surface into triangles. The rims keep their points, so that neighbours fit together.
class FaceMesher {
public:
    struct RimPoint {
        OdGePoint2d place; ///< Its parameters; u is NaN where all of them fit.
        OdGePoint3d point;
    };
    using Rim = std::vector<RimPoint>; ///< Closed, with the face on its left when u runs to the right and v upwards.

    FaceMesher(const BodySurface& surface, double deviation) : m_surface(surface), m_deviation(deviation) {}

    void addRim(Rim rim);
    /// False when the rims cross each other, or don't enclose a face. `turned` tells that the outside is not where the
    /// parameters make it.
    bool addTo(OdGiMesh& mesh, bool turned);

private:
    struct Vertex {
        OdGePoint2d place;
        OdGePoint3d point;
        bool isKnown; ///< Else the point is that of the surface.
    };
    struct Segment {
        RimPoint from, to;
    };

    bool isOnPointedEnd(const OdGePoint2d& place, int axis) const;
    bool isOnPointedEnd(const OdGePoint2d& place) const { return isOnPointedEnd(place, 0) || isOnPointedEnd(place, 1); }
    /// The part of the parameters in which the face lies.
    bool choosePart(bool isWhole);
    bool triangulate();
    /// Cuts it where the surface closes.
    bool addSegment(Segment segment, int axis);
    int addVertex(const OdGePoint2d& place, const OdGePoint3d* point);
    void addSeams();
    /// To the side where alongU x alongV points. Zero on a sharp tip, around which the surface faces many ways.
    OdGeVector3d normalAt(const OdGePoint2d& place, const BodySurface::Place& found) const;
    OdGePoint2d unitsOf(const OdGePoint2d& place) const;
    void write(OdGiMesh& mesh, bool turned) const;

    const BodySurface& m_surface;
    const double m_deviation;
    std::vector<Segment> m_segments;

    OdGeExtents2d m_part;
    std::vector<double> m_steps[2]; ///< A triangle is about as long as one of them.
    std::optional<OdGeTriangulation> m_triangles;
    std::vector<Vertex> m_vertices;
    std::vector<std::pair<int, int>> m_rims;
};
