#pragma once

#include "kit/gi/entities/body_surface_p.h"
#include "kit/gi/shape.h"

#include <mutex>

/// What a body's records say of its edges and faces, without its place and colours.
class BodyShape : public OdGiShape {
public:
    struct Edge {
        size_t record;                  ///< Its place among the body's records.
        size_t ends[2];                 ///< Vertices, as records.
        OdGePoint3d points[2];          ///< Those of the vertices.
        std::optional<BodyCurve> curve; ///< Runs from the first end to the second; nothing where it can't be told.
        double from = 0, to = 0;
        bool isSeam = false; ///< A face goes on across it, smoothly.
    };
    /// An edge as a part of a face's rim.
    struct Side {
        size_t edge;
        bool isReversed;
        std::shared_ptr<const OdGeNurbCurve3d> trimming; ///< The edge in the parameters of a free surface, else null.
        double direction = 1;                            ///< -1: its parameter runs against that of the edge.
        OdGeVector2d shift;

        /// Where the trimming curve has a parameter of the edge.
        OdGePoint2d placeAt(double param) const;
    };
    struct Face {
        size_t record;
        std::unique_ptr<BodySurface> surface;
        bool isReversed; ///< Its outside is the surface's inside.
        bool isSheet;    ///< It has no body behind it.
        std::vector<std::vector<Side>> rims;
    };

    /// Both neighbours of an edge use the same.
    struct EdgePoints {
        std::vector<double> params;
        std::vector<OdGePoint3d> points;

        /// Whether one of the chords is; the points around `guess` probably are.
        bool areNear(const OdGePoint3d& point, size_t guess, double distance) const;
    };

    /// With faces, equal bodies get the same shape for as long as somebody holds it.
    static std::shared_ptr<const BodyShape> of(const BodyRecords& body, bool withFaces);

    const std::vector<Edge>& edges() const { return m_edges; }
    const std::vector<Face>& faces() const { return m_faces; }
    /// Whether all faces are known and close the body, or are all of a sheet, which `mayBeOpen`.
    bool hasFaces(bool mayBeOpen) const;

    size_t faceCount() const override { return m_faces.size(); }
    bool isClosed() const override { return m_isClosed; }
    /// Of the faces; only known when there are some.
    OdGeExtents3d extents() const override { return m_faceExtents; }
    std::shared_ptr<const OdGiMesh> mesh(double deviation) const override;

private:
    BodyShape(const BodyRecords& body, bool withFaces);

    void readEdge(BodySplines& splines, const BodyRecord& record);
    void readFace(BodySplines& splines, const BodyRecord& record);
    bool readRim(BodySplines& splines, const BodyRecord& loop, Face& face);
    void findSeams(const Face& face);
    bool areEdgesClosed(bool mayBeOpen) const;
    bool areRimsOnSurfaces() const;

    class Joints;
    std::shared_ptr<const OdGiMesh> makeMesh(double ofEdges, double ofFaces) const;
    EdgePoints pointsOf(const Edge& edge, double deviation) const;
    bool addFace(OdGiMesh& mesh, const Face& face, const std::vector<EdgePoints>& edges, double deviation) const;

    static constexpr int kFinestLevel = 16;
    /// The deviation of the first triangles, as a part of the body's size.
    static constexpr double kCoarsest = 1.0 / 16;
    std::vector<Edge> m_edges;
    std::vector<Face> m_faces;
    std::vector<int> m_edgeOf; ///< For each record; -1 for what isn't an edge.
    OdGeExtents3d m_extents;   ///< Of the edges.
    bool m_isSound = true;
    bool m_isClosed = false;

    std::shared_ptr<const OdGiMesh> meshAt(int level) const;
    struct Level {
        int fineness;
        std::shared_ptr<const OdGiMesh> mesh;
    };
    mutable std::mutex m_mutex;
    mutable std::vector<Level> m_levels; ///< The last one used is the last.
    mutable std::optional<bool> m_canBeMeshed;
    mutable OdGeExtents3d m_faceExtents;
    mutable double m_size = 0; ///< Of the faces.
    mutable int m_finestLevel = kFinestLevel;
    mutable int m_modestLevel = 4; ///< Up to here, there can't be too many triangles.
};
