#pragma once

#include "kit/ge/circ_arc.h"

using WfCurvePtr = std::unique_ptr<OdGeCurve3d>;
using WfCurveList = std::vector<WfCurvePtr>;

/// An outline of straight and circular segments in a plane: a value. Bulge i belongs to the segment that starts at
/// vertex i. An index out of range raises OdError_InvalidIndex.
class WfPolygon2d {
public:
    WfPolygon2d() = default;
    /// Raises eInvalidArrayLength unless there is one bulge for each vertex.
    WfPolygon2d(OdGePoint2dArray vertices, OdGeDoubleArray bulges, const OdGeVector3d& normal = OdGeVector3d::kZAxis,
                double elevation = 0, bool closed = true);

    /// In the plane of the points; a level plane always faces upward.
    static WfPolygon2d fromPoints(const OdGePoint3dArray& points, const OdGeDoubleArray& bulges, bool closed);
    static WfPolygon2d fromArc(const OdGePoint3d& start, const OdGePoint3d& middle, const OdGePoint3d& end);
    /// Open; a circle becomes two halves. Nothing for a curve that is neither a line segment nor a circular arc.
    static std::optional<WfPolygon2d> fromCurve(const OdGeCurve3d& curve);

    /// In the coordinates of the plane.
    const OdGePoint2dArray& vertices() const { return m_vertices; }
    const OdGeDoubleArray& bulges() const { return m_bulges; }
    const OdGeVector3d& normal() const { return m_normal; }
    double elevation() const { return m_elevation; }
    bool isClosed() const { return m_closed; }
    void setClosed(bool closed) { m_closed = closed; }

    int vertexCount() const { return int(m_vertices.size()); }
    int segmentCount() const { return vertexCount() < 2 ? 0 : vertexCount() - !m_closed; }
    /// In the world. The index after the last is the first again.
    OdGePoint3d vertex(size_t index) const;
    double bulge(size_t index) const;
    OdGePoint3d segmentMidPoint(size_t index) const;
    /// Null for a segment that it doesn't have.
    WfCurvePtr segmentCurve(size_t index) const;
    WfCurveList segmentCurves() const;

    /// The closing segment counts, whether it is closed or not; so it does for isSelfIntersecting().
    double area() const;
    double length() const;
    /// So far that its area is wrong.
    bool isSelfIntersecting() const;
    /// Two half circles. The centre is in the coordinates of the plane.
    bool isCircle(OdGePoint3d& center, double& radius) const;
    /// By vertices and bulges alone.
    bool isEqualTo(const WfPolygon2d& other) const;
    bool operator==(const WfPolygon2d& other) const;

    void reverse();

private:
    OdGePoint3d toWorld(const OdGePoint2d& point) const;

    OdGePoint2dArray m_vertices;
    OdGeDoubleArray m_bulges;
    OdGeVector3d m_normal = OdGeVector3d::kZAxis;
    double m_elevation = 0;
    bool m_closed = true;
};

/// The circle that two arcs make together: most are kept as two halves, whose ends are no points of the drawing.
std::optional<OdGeCircArc3d> circleOfArcs(const OdGeCurve3d& a, const OdGeCurve3d& b);
OdGePoint3d arcMidPoint(const OdGeCircArc3d& arc);
/// 0 for three points on a line.
double arcBulgeThrough(const OdGePoint2d& start, const OdGePoint2d& middle, const OdGePoint2d& end);
