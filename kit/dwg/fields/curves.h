/*
 * Moves the data of lines, arcs, splines, polylines, meshes and their vertices between memory and
 * the bits of a DWG file. One template serves both directions: a call on io takes the value to
 * store and gives back the value that the file holds, so the branches take the same path in
 * reading and in writing. The order of the calls is the order of the fields in the file, so moving
 * one changes the format. Derived records exchange their parent first, and the owners of vertices
 * end with the shared list of them. The version tests pick the fields that a release knows.
 */
#pragma once

#include "kit/dwg/fields/common.h"

namespace dwg {

template <class Io> void exchange(Io& io, Of<Io, LineData>& d) {
    // Up to R14 both points are stored whole. Later files put x and y of the end beside those of
    // the start, and z behind one shared bit.
    if (io.until(vR14)) {
        io.bd(d.start);
        io.bd(d.end);
    } else {
        // In reading, the result is the bit from the file, not the comparison. A line from (1, 2,
        // 0) to (4, 2, 0) sets it, so no z is stored and both keep what the record started with.
        const bool flat = io.b(d.start.z == 0 && d.end.z == 0);
        // The inner io.rd runs before io.dd, so start.x stands ahead of end.x in the file and is
        // known by the time it serves as the default for end.x.
        io.dd(d.end.x, io.rd(d.start.x));
        io.dd(d.end.y, io.rd(d.start.y));
        if (!flat)
            io.dd(d.end.z, io.rd(d.start.z));
    }
    thickness(io, d.thickness);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, CircularData>& d) {
    io.bd(d.center);
    io.bd(d.radius);
    thickness(io, d.thickness);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, ArcData>& d) {
    parent(io, d);
    io.bd(d.startAngle);
    io.bd(d.endAngle);
}

template <class Io> void exchange(Io& io, Of<Io, EllipseData>& d) {
    io.bd(d.center);
    io.bd(d.majorAxis);
    io.bd(d.normal);
    io.bd(d.axisRatio);
    io.bd(d.startParameter);
    io.bd(d.endParameter);
}

template <class Io> void exchange(Io& io, Of<Io, InfiniteLineData>& d) {
    io.bd(d.basePoint);
    io.bd(d.direction);
}

/// Gives a list beside the points of a polyline one of its two lengths: none, or that of the points.
template <class T, class IsZero> void fitToPoints(std::vector<T>& list, size_t points, IsZero isZero) {
    // An empty list counts as zeros too and stays empty. With three points, {0, 0, 0} becomes
    // empty, while {0, 1} is filled up to {0, 1, 0} and a longer list is cut.
    list.resize(std::all_of(list.begin(), list.end(), isZero) ? 0 : points);
}

template <class Io> void exchange(Io& io, Of<Io, PolylineData>& d) {
    enum { Normal = 1, Thickness = 2, Width = 4, Elevation = 8, Bulges = 16, Widths = 32 };
    enum { RunsThrough = 256, Closed = 512, VertexIds = 1024 };
    // A bit is set where the value differs from what a reader assumes without it. Vertex
    // identifiers are left out of files before R2010 even if the polyline has them.
    const uint32_t flags = io.bs(packed({{Normal, d.normal != OdGeVector3d::kZAxis},
                                         {Thickness, d.thickness != 0},
                                         {Width, d.constantWidth != 0},
                                         {Elevation, d.elevation != 0},
                                         {Bulges, !d.bulges.empty()},
                                         {Widths, !d.widths.empty()},
                                         {RunsThrough, d.linetypeRunsThrough},
                                         {Closed, d.closed},
                                         {VertexIds, !d.vertexIds.empty() && io.since(vR2010)}}));
    // These two have no value behind the flags; the bit is the whole of them.
    io.set(d.closed, flags & Closed);
    io.set(d.linetypeRunsThrough, flags & RunsThrough);
    // The values follow in this order, which is not the order of their bits. A value whose bit is
    // clear is absent from the file, and the record keeps the one it has.
    if (flags & Width)
        io.bd(d.constantWidth);
    if (flags & Elevation)
        io.bd(d.elevation);
    if (flags & Thickness)
        io.bd(d.thickness);
    if (flags & Normal)
        io.bd(d.normal);
    // The counts stand together ahead of the lists. The lists beside the points are written with
    // the count of the points, so one that is not empty must have an entry for each point.
    const size_t points = io.bl(d.points.size());
    const size_t bulges = flags & Bulges ? io.bl(d.points.size()) : 0;
    // The version is tested again because a file before R2010 may have this bit set, and no count
    // may be read for it then.
    const size_t vertexIds = flags & VertexIds && io.since(vR2010) ? io.bl(d.points.size()) : 0;
    const size_t widths = flags & Widths ? io.bl(d.points.size()) : 0;

    OdGePoint2d before;
    // Up to R14 the points are stored plain. Later, the first is plain and the others are coded
    // against the one before: of (0, 0), (5, 0), (5, 5) the third is coded against (5, 0).
    bool plain = true;
    io.list(d.points, points, [&](auto& point) {
        plain ? void(io.rd(point)) : nearPoint(io, point, before);
        plain = io.until(vR14);
        before = point;
    });
    bds(io, d.bulges, bulges);
    bls(io, d.vertexIds, vertexIds);
    io.list(d.widths, widths, [&](auto& width) {
        io.bd(width.start);
        io.bd(width.end);
    });
    // The file has a count for each list, and these may differ from that of the points. This
    // brings the lists to the two lengths that the writing side relies on.
    if constexpr (Io::kReading) {
        fitToPoints(d.bulges, d.points.size(), [](double bulge) { return bulge == 0; });
        fitToPoints(d.vertexIds, d.points.size(), [](int32_t id) { return id == 0; });
        fitToPoints(d.widths, d.points.size(), [](auto& width) { return width.start == 0 && width.end == 0; });
    }
}

/// A file holds either the fit points or the control points. Returns whether it is the former.
template <class Io> bool splineForm(Io& io, Of<Io, SplineData>& d) {
    enum { ByControlPoints = 1, ByFitPoints = 2 };
    enum { FromFitPoints = 1, FrameShown = 2, Closed = 4, UsesParameterization = 8 };
    constexpr int kCustom = 15;
    // Control points win if the spline has both kinds, so fit points are stored just when there is
    // nothing else.
    const bool fit = d.controlPoints.empty() && !d.fitPoints.empty();
    if constexpr (!Io::kReading) {
        // The branch for control points has no room for fit points or their tolerance, so the loss
        // is reported. Fit points that are lost hide the message about the tolerance.
        if (!fit && !d.fitPoints.empty())
            io.note(OdDbNotices::Converted, "spline with fit points to its control points");
        else if (!fit && d.fitTolerance != 0)
            io.note(OdDbNotices::Converted, "spline to one without a fit tolerance");
    }
    // Up to R2010 this number alone decides the form. Later files get ByControlPoints here for
    // both forms, and what tells them apart follows in the flags and the parameterization.
    const int scenario = io.bl(int(fit && io.until(vR2010) ? ByFitPoints : ByControlPoints));
    if (io.until(vR2010))
        return scenario == ByFitPoints;

    const uint32_t flags =
        io.bl(packed({{FromFitPoints | UsesParameterization, fit}, {FrameShown, d.frameShown}, {Closed, d.closed}}));
    // kCustom marks a spline without a parameterization of its own. A spline by control points
    // with 0 is written as 15 and one with 2 as 2; the remainder keeps a fit spline off the mark,
    // as 15 would become 0.
    const int parameterization = io.bl(fit || d.knotParameterization ? d.knotParameterization % kCustom : kCustom);
    io.set(d.frameShown, flags & FrameShown);
    io.set(d.closed, flags & Closed);
    // The mark outweighs the flag for fit points, and the record's own parameterization is left as
    // it is.
    if (parameterization == kCustom)
        return false;
    io.set(d.knotParameterization, parameterization);
    return flags & FromFitPoints;
}

template <class Io> void exchange(Io& io, Of<Io, SplineData>& d) {
    // This must come first, as its answer decides which of two quite different layouts follows the
    // degree.
    const bool fit = splineForm(io, d);
    io.bl(d.degree);
    if (fit) {
        io.bd(d.fitTolerance);
        io.bd(d.startTangent);
        io.bd(d.endTangent);
        return bds(io, d.fitPoints, io.bl(d.fitPoints.size()));
    }
    io.b(d.rational);
    // For files after R2010 splineForm has already handled this switch from the flags; in this
    // layout it is stored a second time, and the later value stands after reading.
    io.b(d.closed);
    io.b(d.periodic);
    io.bd(d.knotTolerance);
    io.bd(d.controlTolerance);
    // Both counts and the bit for weights precede the knots, so they have to be taken before the
    // first list is.
    const size_t knots = io.bl(d.knots.size());
    const size_t points = io.bl(d.controlPoints.size());
    const bool weighted = io.b(!d.weights.empty());
    bds(io, d.knots, knots);
    // In the file a weight follows its point, while in memory the weights are a list of their own;
    // index keeps the two in step.
    size_t index = 0;
    io.list(d.controlPoints, points, [&](auto& point) {
        io.bd(point);
        if (weighted)
            besideValue(io, d.weights, index++);
    });
}

template <class Io> void exchange(Io& io, Of<Io, HelixData>& d) {
    parent(io, d);
    io.bl(d.majorVersion);
    io.bl(d.maintenanceVersion);
    io.bd(d.axisPoint);
    io.bd(d.startPoint);
    io.bd(d.axisVector);
    io.bd(d.topRadius);
    io.bd(d.turns);
    io.bd(d.turnHeight);
    io.b(d.counterClockwise);
    io.rc(d.constraint);
}

template <class Io> void vertices(Io& io, Of<Io, VertexOwnerData>& d) {
    auto&& list = io.written(d.vertices);
    // From R2004 the number of vertices is stored. Older files have no such field, so members gets
    // 0 and has to manage without it.
    members(io, list, io.since(vR2004) ? io.bl(list.size()) : 0);
    io.id(HardOwner, d.sequenceEnd);
}

template <class Io> void exchange(Io& io, Of<Io, Polyline2dData>& d) {
    io.bs(d.flags);
    io.bs(d.curveType);
    io.bd(d.startWidth);
    io.bd(d.endWidth);
    thickness(io, d.thickness);
    io.bd(d.elevation);
    normal(io, d.normal);
    vertices(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, Polyline3dData>& d) {
    constexpr int kQuadratic = 5, kCubic = 6;
    // The byte holds 1 for a quadratic curve and 2 for any other fitted one, so a fitted curve
    // whose type is neither 5 nor 6 comes back as cubic.
    const int curve = io.rc(!(d.flags & d.SplineFit) ? 0 : d.curveType == kQuadratic ? 1 : 2);
    const int closed = io.rc(d.flags & d.Closed) & d.Closed;
    io.set(d.curveType, curve & 1 ? kQuadratic : curve & 2 ? kCubic : 0);
    // Flags are rebuilt from the two bytes, so nothing but Closed and SplineFit survives a round
    // trip.
    io.set(d.flags, closed | (curve & 3 ? d.SplineFit : 0));
    vertices(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, PolygonMeshData>& d) {
    constexpr int kKindBit = 16;
    // The bit for the kind exists in the file but not in memory: flags of 1 are written as 17 and
    // come back as 1.
    io.set(d.flags, io.bs(d.flags | kKindBit) & ~kKindBit);
    io.bs(d.curveType);
    io.bs(d.mCount);
    io.bs(d.nCount);
    io.bs(d.mDensity);
    io.bs(d.nDensity);
    vertices(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, PolyFaceMeshData>& d) {
    // The record is passed for its type alone. The file wants the vertices and the faces counted
    // apart, though both stand in one list; in reading, the stored numbers are passed over.
    const auto count = [&](auto record) {
        const auto isOne = [](OdDbObjectId id) { return id.data<decltype(record)>(); };
        io.bs(std::count_if(d.vertices.begin(), d.vertices.end(), isOne));
    };
    count(PolyFaceMeshVertexData());
    count(FaceRecordData());
    vertices(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, VertexData>& d) {
    const int kindBits = d.kind == OdDbKind::Vertex2d            ? 0
                         : d.kind == OdDbKind::Vertex3d          ? 32
                         : d.kind == OdDbKind::PolygonMeshVertex ? 64
                                                                 : 192;
    // The kind is added for the file and taken off again: a 3D vertex with flags 8 is written as
    // 40, and 40 & 31 gives 8. Flags of 32 and more therefore do not come back.
    io.set(d.flags, io.rc(d.flags | kindBits) & 31);
    io.bd(d.position);
}

template <class Io> void exchange(Io& io, Of<Io, Vertex2dData>& d) {
    parent(io, d);
    // A negative width stands for both.
    const double width = io.bd(d.startWidth == d.endWidth && d.startWidth > 0 ? -d.startWidth : std::abs(d.startWidth));
    io.set(d.startWidth, std::abs(width));
    if (width < 0)
        io.set(d.endWidth, -width);
    else
        io.bd(d.endWidth);
    io.bd(d.bulge);
    if (io.since(vR2010))
        io.bl(d.vertexId);
    io.bd(d.tangent);
}

template <class Io> void exchange(Io& io, Of<Io, FaceRecordData>& d) {
    for (auto& corner : d.corners)
        io.bs(corner);
}

template <class Io> void exchange(Io& io, Of<Io, MlineData>& d) {
    io.bd(d.scale);
    io.rc(d.justification);
    io.bd(d.basePoint);
    io.bd(d.normal);
    io.bs(d.flags);
    // One number, taken from the first vertex, serves the whole multiline, so the vertices must
    // agree in how many elements they have. It stands ahead of the count of vertices.
    const size_t elements = byteCount(io, d.vertices.empty() ? 0 : d.vertices.front().elements.size());
    io.list(d.vertices, shortCount(io, d.vertices.size()), [&](auto& vertex) {
        io.bd(vertex.position);
        io.bd(vertex.direction);
        io.bd(vertex.miter);
        io.list(vertex.elements, elements, [&](auto& element) {
            bds(io, element.parameters, shortCount(io, element.parameters.size()));
            bds(io, element.fillParameters, shortCount(io, element.fillParameters.size()));
        });
    });
    io.id(HardPointer, d.style);
}

} // namespace dwg
