#pragma once

#include "kit/dxf/fields/field_io.h"

namespace dxf {

template <class Io> void exchange(Io& io, Of<Io, LineData>& d) {
    io.marker("AcDbLine");
    thickness(io, d.thickness);
    fields(io, 10, d.start, d.end);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, CircularData>& d) {
    io.marker("AcDbCircle");
    thickness(io, d.thickness);
    io.field(10, d.center);
    io.field(40, d.radius);
    normal(io, d.normal);
}

/// 6.2832, as some programs round it, is no arc of a hair's breadth.
inline void mendWholeTurn(double start, double& end) {
    if (const double excess = end - start - Od2PI; excess > 0 && excess < 1e-3)
        end = start + Od2PI;
}

template <class Io> void exchange(Io& io, Of<Io, ArcData>& d) {
    exchange(io, static_cast<Of<Io, CircularData>&>(d));
    io.marker("AcDbArc");
    angle(io, 50, d.startAngle);
    angle(io, 51, d.endAngle);
    if constexpr (Io::kReading)
        mendWholeTurn(d.startAngle, d.endAngle);
}

template <class Io> void exchange(Io& io, Of<Io, EllipseData>& d) {
    io.marker("AcDbEllipse");
    fields(io, 10, d.center, d.majorAxis);
    normal(io, d.normal);
    fields(io, 40, d.axisRatio, d.startParameter, d.endParameter);
    if constexpr (Io::kReading) {
        mendWholeTurn(d.startParameter, d.endParameter);
        if (d.axisRatio <= 1 + 1e-9)
            return;
        d.majorAxis = d.normal.normal().crossProduct(d.majorAxis) * d.axisRatio;
        d.axisRatio = 1 / d.axisRatio;
        d.startParameter -= OdPI2;
        d.endParameter -= OdPI2;
        io.note(OdDbNotices::Repaired, "ellipse whose minor axis is the longer one");
    }
}

template <class Io> void exchange(Io& io, Of<Io, InfiniteLineData>& d) {
    io.marker(d.kind == OdDbKind::Ray ? "AcDbRay" : "AcDbXline");
    fields(io, 10, d.basePoint, d.direction);
}

template <class Io> void exchange(Io& io, Of<Io, PolylineData>& d) {
    io.marker("AcDbPolyline");
    io.constant(90, d.points.size());
    flags(io, 70, 0, bit(1, d.closed), bit(128, d.linetypeRunsThrough));
    io.optional(43, d.constantWidth, 0);
    io.optional(38, d.elevation, 0);
    thickness(io, d.thickness);
    io.list(10, d.points, [&](auto& point) {
        const auto i = size_t(&point - d.points.data());
        io.field(10, point);
        beside(io, d.widths, i, io.present(40, i < d.widths.size()) || io.present(41, false),
               [&](auto& widths) { fields(io, 40, widths.start, widths.end); });
        beside(io, d.bulges, i, io.present(42, d.bulgeAt(i) != 0), [&](auto& bulge) { io.field(42, bulge); });
        beside(io, d.vertexIds, i, io.knows(vR2010) && io.present(91, i < d.vertexIds.size()),
               [&](auto& id) { io.field(91, id); });
    });
    normal(io, d.normal);
    if constexpr (Io::kReading) {
        settleBeside(d.bulges, d.points.size());
        settleBeside(d.vertexIds, d.points.size());
        const bool wide = std::any_of(d.widths.begin(), d.widths.end(), [](auto& w) { return w.start || w.end; });
        d.widths.resize(wide ? d.points.size() : 0);
    }
}

template <class Io> void exchange(Io& io, Of<Io, SplineData>& d) {
    io.subclass("AcDbSpline", [&] {
        // Since 2013 the higher bits tell how the curve was made.
        constexpr int kByFitPoints = 32, kFrameShown = 64, kFirstKnotBit = 1024;
        const bool isFitted = !d.fitPoints.empty();
        const int made =
            !io.knows(vR2013) || unsigned(d.knotParameterization) > 2 || !(isFitted || d.knotParameterization)
                ? 0
                : kByFitPoints * isFitted | kFirstKnotBit << d.knotParameterization;
        const int word = flags(io, 70, made, bit(1, d.closed), bit(2, d.periodic), bit(4, d.rational),
                               bit(kFrameShown, d.frameShown));
        io.set(d.knotParameterization, word & kFirstKnotBit << 1 ? 1 : word & kFirstKnotBit << 2 ? 2 : 0);
        io.field(71, d.degree);
        io.constant(72, d.knots.size());
        io.constant(73, d.controlPoints.size());
        io.constant(74, d.fitPoints.size());
        fields(io, 42, d.knotTolerance, d.controlTolerance);
        if (io.present(44, isFitted || d.fitTolerance != 0))
            io.field(44, d.fitTolerance);
        io.optional(12, d.startTangent, {});
        io.optional(13, d.endTangent, {});
        io.each(40, d.knots);
        io.each(41, d.weights);
        io.each(10, d.controlPoints);
        io.each(11, d.fitPoints);
        if constexpr (Io::kReading)
            d.weights.resize(d.weights.empty() ? 0 : d.controlPoints.size(), 1);
    });
}

template <class Io> void exchange(Io& io, Of<Io, HelixData>& d) {
    exchange(io, static_cast<Of<Io, SplineData>&>(d));
    io.subclass("AcDbHelix", [&] {
        fields(io, 90, d.majorVersion, d.maintenanceVersion);
        fields(io, 10, d.axisPoint, d.startPoint, d.axisVector);
        fields(io, 40, d.topRadius, d.turns, d.turnHeight);
        io.field(290, d.counterClockwise);
        io.field(280, d.constraint);
    });
}

/// The bits of group 70 that tell the kind of a heavy polyline, and of its vertices.
enum PolylineKindBits { k3dPolyline = 8, kPolygonMesh = 16, kPolyFaceMesh = 64 };
enum VertexKindBits { k3dVertex = 32, kMeshVertex = 64, kPolyFacePart = 128 };

template <class Io>
void polylineHead(Io& io, Of<Io, VertexOwnerData>& d, const char* marker, int kindBit, double& elevation) {
    io.marker(marker);
    io.constant(66, 1);
    elevationPoint(io, elevation);
    io.set(d.flags, io.value(70, d.flags | kindBit) & ~(k3dPolyline | kPolygonMesh | kPolyFaceMesh));
    io.optional(75, d.curveType, 0);
}

template <class Io> void polylineHead(Io& io, Of<Io, VertexOwnerData>& d, const char* marker, int kindBit) {
    double elevation = 0;
    polylineHead(io, d, marker, kindBit, elevation);
}

template <class Io> void exchange(Io& io, Of<Io, Polyline2dData>& d) {
    double elevation = d.elevation;
    polylineHead(io, d, "AcDb2dPolyline", 0, elevation);
    io.set(d.elevation, elevation);
    thickness(io, d.thickness);
    io.optional(40, d.startWidth, 0);
    io.optional(41, d.endWidth, 0);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, Polyline3dData>& d) {
    polylineHead(io, d, "AcDb3dPolyline", k3dPolyline);
}

template <class Io> void exchange(Io& io, Of<Io, PolygonMeshData>& d) {
    polylineHead(io, d, "AcDbPolygonMesh", kPolygonMesh);
    fields(io, 71, d.mCount, d.nCount, d.mDensity, d.nDensity);
}

template <class Io> void exchange(Io& io, Of<Io, PolyFaceMeshData>& d) {
    polylineHead(io, d, "AcDbPolyFaceMesh", kPolyFaceMesh);
    const auto count = [&](auto part) {
        return std::count_if(d.vertices.begin(), d.vertices.end(),
                             [](OdDbObjectId id) { return id.data<decltype(part)>() != nullptr; });
    };
    io.constant(71, count(PolyFaceMeshVertexData()));
    io.constant(72, count(FaceRecordData()));
}

template <class Io> void vertex(Io& io, Of<Io, VertexData>& d, const char* marker, int kindBits) {
    io.marker("AcDbVertex");
    io.marker(marker);
    io.field(10, d.position);
    io.set(d.flags, io.value(70, d.flags | kindBits) & ~(k3dVertex | kMeshVertex | kPolyFacePart));
}

/// A width that a vertex doesn't tell is that of its polyline, which the reader learns later.
inline constexpr double kWidthOfPolyline = -1e300;

template <class Io> void exchange(Io& io, Of<Io, Vertex2dData>& d) {
    vertex(io, d, "AcDb2dVertex", 0);
    double usualStart = kWidthOfPolyline, usualEnd = kWidthOfPolyline;
    if constexpr (!Io::kReading) {
        const auto* polyline = d.owner.template data<Polyline2dData>();
        if (!polyline || (polyline->startWidth == 0 && polyline->endWidth == 0))
            usualStart = usualEnd = 0;
    }
    io.optional(40, d.startWidth, usualStart);
    io.optional(41, d.endWidth, usualEnd);
    io.optional(42, d.bulge, 0);
    optionalAngle(io, 50, d.tangent);
    if (io.knows(vR2010))
        io.optional(91, d.vertexId, 0);
}

template <class Io> void exchange(Io& io, Of<Io, Vertex3dData>& d) {
    vertex(io, d, "AcDb3dPolylineVertex", k3dVertex);
}

template <class Io> void exchange(Io& io, Of<Io, PolygonMeshVertexData>& d) {
    vertex(io, d, "AcDbPolygonMeshVertex", kMeshVertex);
}

template <class Io> void exchange(Io& io, Of<Io, PolyFaceMeshVertexData>& d) {
    vertex(io, d, "AcDbPolyFaceMeshVertex", kMeshVertex | kPolyFacePart);
}

template <class Io> void exchange(Io& io, Of<Io, FaceRecordData>& d) {
    io.marker("AcDbFaceRecord");
    io.constant(10, OdGePoint3d());
    io.constant(70, int(kPolyFacePart));
    for (int i = 0; i < 4; ++i)
        io.optional(71 + i, d.corners[size_t(i)], 0);
}

template <class Io> void exchange(Io&, Of<Io, SequenceEndData>&) {}

template <class Io> void exchange(Io& io, Of<Io, MlineData>& d) {
    io.marker("AcDbMline");
    if constexpr (!Io::kReading)
        io.field(2, io.mlineStyleName(d.style));
    io.field(340, d.style);
    io.field(40, d.scale);
    fields(io, 70, d.justification, d.flags);
    io.constant(72, d.vertices.size());
    io.constant(73, d.vertices.empty() ? 0 : d.vertices.front().elements.size());
    io.field(10, d.basePoint);
    io.field(210, d.normal);
    io.list(11, d.vertices, [&](auto& vertex) {
        fields(io, 11, vertex.position, vertex.direction, vertex.miter);
        io.list(74, vertex.elements, [&](auto& element) {
            counted(io, 74, 41, element.parameters);
            counted(io, 75, 42, element.fillParameters);
        });
    });
}

} // namespace dxf
