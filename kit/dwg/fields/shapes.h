/*
 * Passes the fields of drawn entities, from points and faces to hatches, images and embedded
 * objects, between records and a DWG stream. One template reads and writes each kind, so the calls
 * follow the stored order. Flags, types and counts pass before the fields that depend on them, and
 * the tests use the value that has just come through. Where an older version has no room for a
 * property, the writer leaves a note about it.
 */
#pragma once

#include "kit/dwg/fields/common.h"

namespace dwg {

template <class Io> void exchange(Io& io, Of<Io, PointData>& d) {
    io.bd(d.position);
    thickness(io, d.thickness);
    normal(io, d.normal);
    io.bd(d.xAxisAngle);
}

template <class Io> void exchange(Io& io, Of<Io, QuadrangleData>& d) {
    thickness(io, d.thickness);
    io.bd(d.elevation);
    for (auto& corner : d.corners)
        io.rd(corner);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, FaceData>& d) {
    if (io.until(vR14)) {
        matrix(io, d.corners);
        io.bs(d.invisibleEdges);
        return;
    }
    const bool allVisible = io.b(d.invisibleEdges == 0);
    // A first corner at height zero is stored without its z, which then keeps the value it had in
    // the record.
    const bool startsFlat = io.b(d.corners[0].z == 0);
    io.rd(d.corners[0].x);
    io.rd(d.corners[0].y);
    if (!startsFlat)
        io.rd(d.corners[0].z);
    // Each corner is given relative to the one before it, so the loop must run upwards: on
    // reading, corner 2 needs corner 1 to be complete.
    for (size_t i = 1; i < d.corners.size(); ++i)
        nearPoint(io, d.corners[i], d.corners[i - 1]);
    if (!allVisible)
        io.bs(d.invisibleEdges);
}

template <class Io> void exchange(Io& io, Of<Io, ShapeData>& d) {
    // The record has a field for the number but none for the name, so a shape known by its name
    // alone can't be told from others once written.
    if constexpr (!Io::kReading)
        if (d.number == 0 && !d.name.isEmpty())
            io.note(OdDbNotices::Lost, "name of a shape whose shape file is missing");
    io.bd(d.position);
    io.bd(d.size);
    io.bd(d.rotation);
    io.bd(d.widthFactor);
    io.bd(d.oblique);
    io.bd(d.thickness);
    io.bs(d.number);
    io.bd(d.normal);
    io.id(HardPointer, d.style);
}

template <class Io> void exchange(Io& io, Of<Io, SubDMeshData>& d) {
    io.bs(2);
    io.b(d.blendCrease);
    io.bl(d.subdivisionLevel);
    bds(io, d.vertices, io.bl(d.vertices.size()));
    bls(io, d.faces, io.bl(d.faces.size()));
    // Edges are pairs of indices in a flat list, and the stored count is that of the pairs: 12
    // indices give 6, and doubling it gives the 12 numbers to pass. The count of the faces is that
    // of the plain numbers.
    bls(io, d.edges, 2 * io.bl(d.edges.size() / 2));
    bds(io, d.creases, io.bl(d.creases.size()));
    io.bl(0); // faces and edges with a look of their own
}

template <class Io> void splineEdge(Io& io, Of<Io, HatchEdgeData::Nurbs>& d) {
    io.bl(d.degree);
    io.b(d.rational);
    io.b(d.periodic);
    // Both counts stand before the first of the two lists, so they are fetched here and used
    // further down.
    const size_t knots = io.bl(d.knots.size());
    const size_t points = io.bl(d.controlPoints.size());
    bds(io, d.knots, knots);
    size_t index = 0;
    io.list(d.controlPoints, points, [&](auto& point) {
        io.rd(point);
        // Weights have no list of their own in the stream; each follows its point, and only in a
        // rational spline.
        if (d.rational)
            besideValue(io, d.weights, index++);
    });
    if (io.until(vR2007))
        return;
    rds(io, d.fitPoints, io.bl(d.fitPoints.size()));
    // Tangents exist only together with fit points, which on reading have just been filled in.
    if (!d.fitPoints.empty()) {
        io.rd(d.startTangent);
        io.rd(d.endTangent);
    }
}

template <class Io> void hatchEdge(Io& io, Of<Io, HatchEdgeData>& d) {
    // Both kinds of arc leave the switch to share the angles and the direction below; lines and
    // splines are complete and return. An unknown type ends the reading, because the length of its
    // fields isn't known.
    switch (io.rc(d.type)) {
    case HatchEdgeData::Line:
        io.rd(d.start);
        io.rd(d.end);
        return;
    case HatchEdgeData::CircularArc:
        io.rd(d.center);
        io.bd(d.radius);
        break;
    case HatchEdgeData::EllipticArc:
        io.rd(d.center);
        io.rd(d.majorAxis);
        io.bd(d.axisRatio);
        break;
    case HatchEdgeData::Spline: return splineEdge(io, io.part(d.nurbs));
    default: throw Damage("a hatch has an unknown kind of edge");
    }
    io.bd(d.startAngle);
    io.bd(d.endAngle);
    io.b(d.counterClockwise);
}

template <class Io> void hatchLoop(Io& io, Of<Io, HatchLoopData>& d) {
    // One bit of the flags selects the layout: points with optional bulges, or a list of separate
    // edges.
    if (io.bl(d.flags) & d.Polyline) {
        const bool bulged = io.b(!d.bulges.empty());
        io.b(d.closed);
        size_t index = 0;
        io.list(d.points, io.bl(d.points.size()), [&](auto& point) {
            io.rd(point);
            if (bulged)
                besideValue(io, d.bulges, index++);
        });
    } else {
        io.list(d.edges, io.bl(d.edges.size()), [&](auto& edge) { hatchEdge(io, edge); });
    }
    auto&& sources = io.written(d.sources);
    ids(io, SoftPointer, sources, io.bl(sources.size()));
}

template <class Io> void gradient(Io& io, Of<Io, HatchData>& hatch) {
    // The fields are in the stream even if the gradient is off, so they pass through a copy, and
    // on reading the hatch receives it only if it is enabled.
    HatchData::Gradient d = *hatch.gradient;
    io.bl(d.enabled);
    io.bl(0);
    io.bd(d.angle);
    io.bd(d.shift);
    io.bl(d.singleColor);
    io.bd(d.tint);
    io.list(d.stops, io.bl(d.stops.size()), [&](auto& stop) {
        io.bd(stop.value);
        io.color(stop.color);
    });
    io.text(d.name);
    if (d.enabled)
        io.set(io.part(hatch.gradient), d);
}

template <class Io> void exchange(Io& io, Of<Io, HatchData>& d) {
    if (io.since(vR2004))
        gradient(io, d);
    else if constexpr (!Io::kReading)
        if (d.gradient->enabled)
            io.note(OdDbNotices::Converted, "gradient to a solid fill");
    io.bd(d.elevation);
    io.bd(d.normal);
    io.text(d.patternName);
    io.b(d.solidFill);
    io.b(d.associative);
    io.list(d.loops, io.bl(d.loops.size()), [&](auto& loop) { hatchLoop(io, loop); });
    io.bs(d.style);
    io.bs(d.patternType);
    if (!d.solidFill) {
        io.bd(d.patternAngle);
        io.bd(d.patternScale);
        io.b(d.patternDouble);
        io.list(d.patternLines, shortCount(io, d.patternLines.size()), [&](auto& line) {
            io.bd(line.angle);
            io.bd(line.origin);
            io.bd(line.offset);
            bds(io, line.dashes, shortCount(io, line.dashes.size()));
        });
    }
    // The pixel size depends on the flags of the loops, so it can't be moved in front of them.
    // Without a derived loop, or without loops, it is absent.
    if (std::any_of(d.loops.begin(), d.loops.end(), [](auto& loop) { return loop.flags & loop.Derived; }))
        io.bd(d.pixelSize);
    rds(io, d.seeds, io.bl(d.seeds.size()));
}

template <class Io> void exchange(Io& io, Of<Io, RasterImageData>& d) {
    constexpr int kRectangle = 1;
    io.bl(0);
    io.bd(d.origin);
    io.bd(d.u);
    io.bd(d.v);
    io.rd(d.size);
    io.bs(d.displayFlags);
    io.b(d.clipping);
    io.rc(d.brightness);
    io.rc(d.contrast);
    io.rc(d.fade);
    if (io.since(vR2010))
        io.b(d.clipInverted);
    else if constexpr (!Io::kReading)
        if (d.clipInverted)
            io.note(OdDbNotices::Lost, "inverted clipping of an image");
    // A rectangle has no count in the stream and always takes two points; other outlines store
    // theirs.
    const size_t count = io.bs(d.clipType) == kRectangle ? 2 : io.bl(d.clipPoints.size());
    // Two points must follow even if the image has no clip outline, so the writer puts in the
    // whole image: for 640 by 480 pixels from (-0.5, -0.5) to (639.5, 479.5).
    if (!Io::kReading && d.clipType == kRectangle && d.clipPoints.size() < 2) {
        io.rd(OdGePoint2d(-0.5, -0.5));
        io.rd(OdGePoint2d(d.size.x - 0.5, d.size.y - 0.5));
    } else {
        rds(io, d.clipPoints, count);
    }
    // An outline that repeats its first point at the end is kept without the repetition: A, B, C,
    // A becomes A, B, C. The two corners of a rectangle are never touched.
    if constexpr (Io::kReading)
        if (d.clipPoints.size() > 2 && d.clipPoints.front() == d.clipPoints.back())
            d.clipPoints.pop_back();
    io.id(HardPointer, d.definition);
    io.id(HardOwner, d.definitionReactor);
}

template <class Io> void exchange(Io& io, Of<Io, UnderlayData>& d) {
    io.bd(d.normal);
    io.bd(d.position);
    io.bd(d.rotation);
    io.bd(d.scale);
    io.rc(d.flags);
    io.rc(d.contrast);
    io.rc(d.fade);
    io.id(HardPointer, d.definition);
    rds(io, d.clipPoints, io.bl(d.clipPoints.size()));
}

template <class Io> void exchange(Io& io, Of<Io, Ole2FrameData>& d) {
    io.bs(d.version);
    if (io.since(vR2000))
        io.bs(d.mode);
    io.bytes(d.contents, io.bl(size_t(d.contents.size())));
    // Before 2000 there is no field for the locked proportions, so the writer only mentions them.
    if constexpr (!Io::kReading)
        if (io.until(vR14) && d.lockAspect)
            io.note(OdDbNotices::Converted, "embedded object with locked proportions to a free one");
    if (io.since(vR2000))
        io.rc(d.lockAspect);
}

} // namespace dwg
