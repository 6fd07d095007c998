/*
 * Exchanges the data of drawing entities, from points and faces to hatches, images, solids, block
 * references and tables, with their DXF groups. One template serves both directions, and the order
 * of its calls is the order of the groups in a written file. Many entities use a code for several
 * purposes, so nested upTo and list calls confine a reader to the right stretch. Where a file
 * repeats or derives something, such as a count or a closing point, it is computed on writing and
 * not stored.
 */
#pragma once

#include "kit/dxf/fields/field_io.h"

#include <QUuid>
#include <QtEndian>

namespace dxf {

template <class Io> void exchange(Io& io, Of<Io, PointData>& d) {
    io.marker("AcDbPoint");
    io.field(10, d.position);
    thickness(io, d.thickness);
    normal(io, d.normal);
    optionalAngle(io, 50, d.xAxisAngle);
}

template <class Io> void exchange(Io& io, Of<Io, QuadrangleData>& d) {
    io.marker("AcDbTrace");
    // The first corner goes together with the elevation, which the other three then share, so it
    // has to come first.
    planePoint(io, 10, d.corners[0], d.elevation);
    pointAt(io, 11, d.corners[1], d.elevation);
    pointAt(io, 12, d.corners[2], d.elevation);
    // Set before 13 is read, so that a file without a fourth corner gives a triangle whose last
    // two corners coincide.
    io.set(d.corners[3], d.corners[2]);
    pointAt(io, 13, d.corners[3], d.elevation);
    thickness(io, d.thickness);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, FaceData>& d) {
    io.marker("AcDbFace");
    fields(io, 10, d.corners[0], d.corners[1], d.corners[2]);
    // As with a trace, the third corner is the fallback and must be in place before 13 is read.
    io.set(d.corners[3], d.corners[2]);
    io.field(13, d.corners[3]);
    io.optional(70, d.invisibleEdges, 0);
}

template <class Io> void exchange(Io& io, Of<Io, ShapeData>& d) {
    io.marker("AcDbShape");
    thickness(io, d.thickness);
    io.field(10, d.position);
    io.field(40, d.size);
    io.field(2, d.name);
    optionalAngle(io, 50, d.rotation);
    io.optional(41, d.widthFactor, 1);
    optionalAngle(io, 51, d.oblique);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, SubDMeshData>& d) {
    io.subclass("AcDbSubDMesh", [&] {
        io.constant(71, 2);
        io.field(72, d.blendCrease);
        io.field(91, d.subdivisionLevel);
        // Code 90 serves the faces, the edges and the last count of the record. The stretch up to
        // 95 holds the first two, and the inner one up to 94 parts the faces from the edges.
        io.upTo(95, [&] {
            counted(io, 92, 10, d.vertices);
            io.upTo(94, [&] { counted(io, 93, 90, d.faces); });
            // The edges are a flat list with two vertex numbers each, so 24 numbers are counted as
            // 12 edges.
            io.constant(94, d.edges.size() / 2);
            io.each(90, d.edges);
        });
        io.upTo(90, [&] { counted(io, 95, 140, d.creases); });
        // The settings of single faces aren't kept. A count other than 0 is only reported, so that
        // the loss is noticed.
        if (io.value(90, 0) != 0)
            io.note(OdDbNotices::Lost, "properties of single faces of a mesh");
    });
}

template <class Io> void hatchSpline(Io& io, Of<Io, HatchEdgeData::Nurbs>& d) {
    io.field(94, d.degree);
    fields(io, 73, d.rational, d.periodic);
    io.constant(95, d.knots.size());
    io.constant(96, d.controlPoints.size());
    io.each(40, d.knots);
    io.list(10, d.controlPoints, [&](auto& point) {
        io.field(10, point);
        // A weight has to stand right behind its point. Its index comes from the address of the
        // point within the vector, so the list must pass the elements themselves and not copies.
        if constexpr (!Io::kReading)
            if (const auto i = size_t(&point - d.controlPoints.data()); i < d.weights.size())
                io.field(42, d.weights[i]);
    });
    // Weights are gathered after the points, then matched to them: none stay none, while 2 weights
    // for 4 points are filled up with two ones and surplus weights are dropped.
    if constexpr (Io::kReading) {
        io.each(42, d.weights);
        d.weights.resize(d.weights.empty() ? 0 : d.controlPoints.size(), 1);
    }
    if (!io.knows(vR2010))
        return;
    // Tangents exist only together with fit points, so the count has to be exchanged before they
    // are asked for.
    counted(io, 97, 11, d.fitPoints);
    if (!d.fitPoints.empty())
        fields(io, 12, d.startTangent, d.endTangent);
}

// The type in 72 decides which groups follow. Code 40 is the radius of a circular arc but the
// ratio of the axes of an elliptic one, and both kinds share the angles and the direction at the
// end.
template <class Io> void hatchEdge(Io& io, Of<Io, HatchEdgeData>& d) {
    io.field(72, d.type);
    if (d.type == HatchEdgeData::Spline)
        return hatchSpline(io, io.part(d.nurbs));
    if (d.type == HatchEdgeData::CircularArc) {
        io.field(10, d.center);
        io.field(40, d.radius);
    } else if (d.type == HatchEdgeData::EllipticArc) {
        fields(io, 10, d.center, d.majorAxis);
        io.field(40, d.axisRatio);
    } else {
        // Any other type is taken as a line, so that the stored type agrees with the two points
        // read for it.
        io.set(d.type, HatchEdgeData::Line);
        return fields(io, 10, d.start, d.end);
    }
    angle(io, 50, d.startAngle);
    angle(io, 51, d.endAngle);
    io.field(73, d.counterClockwise);
}

// The flags must come first, because 72 and 93 depend on them: in a polyline they tell whether
// there are bulges and how many points, otherwise 72 begins each edge and 93 counts the edges.
template <class Io> void hatchLoop(Io& io, Of<Io, HatchLoopData>& d) {
    io.field(92, d.flags);
    if (d.flags & HatchLoopData::Polyline) {
        io.constant(72, !d.bulges.empty());
        io.field(73, d.closed);
        io.constant(93, d.points.size());
        io.list(10, d.points, [&](auto& point) {
            // The address gives the index of the point, which ties a bulge to the point it
            // follows.
            const auto i = size_t(&point - d.points.data());
            io.field(10, point);
            beside(io, d.bulges, i, io.present(42, i < d.bulges.size()), [&](auto& bulge) { io.field(42, bulge); });
        });
        // Bulges are either absent or as many as the points. Points at the end without one get 0,
        // a straight segment.
        if constexpr (Io::kReading)
            d.bulges.resize(d.bulges.empty() ? 0 : d.points.size());
    } else {
        io.constant(93, d.edges.size());
        io.list(72, d.edges, [&](auto& edge) { hatchEdge(io, edge); });
    }
    // The count and the references are both taken from this list, so they agree even if it is
    // shorter than the stored one.
    auto&& sources = io.living(d.sources);
    counted(io, 97, 330, sources);
}

template <class Io> void hatchPattern(Io& io, Of<Io, HatchData>& d) {
    angle(io, 52, d.patternAngle);
    io.field(41, d.patternScale);
    io.field(77, d.patternDouble);
    io.constant(78, d.patternLines.size());
    // Each line begins with its angle in 53. The origin and the offset follow in 43 to 46, then
    // the dashes with a count of their own.
    io.list(53, d.patternLines, [&](auto& line) {
        angle(io, 53, line.angle);
        fields(io, 43, line.origin.x, line.origin.y, line.offset.x, line.offset.y);
        counted(io, 79, 49, line.dashes);
    });
}

template <class Io> void hatchGradient(Io& io, Of<Io, HatchData::Gradient>& d) {
    io.field(450, d.enabled);
    io.constant(451, 0);
    fields(io, 460, d.angle, d.shift);
    io.field(452, d.singleColor);
    io.field(462, d.tint);
    io.constant(453, d.stops.size());
    // The value in 463 begins each stop, and the colour behind it belongs to that stop.
    io.list(463, d.stops, [&](auto& stop) {
        io.field(463, stop.value);
        color(io, 63, 421, stop.color);
    });
    io.field(470, d.name);
}

template <class Io> void exchange(Io& io, Of<Io, HatchData>& d) {
    io.subclass("AcDbHatch", [&] {
        // The elevation point has code 10 like the points of the loops and the seeds, so the
        // search for it ends before the first loop.
        io.upTo(92, [&] {
            elevationPoint(io, d.elevation);
            io.field(210, d.normal);
            io.field(2, d.patternName);
            fields(io, 70, d.solidFill, d.associative);
        });
        io.constant(91, d.loops.size());
        // The loops end before the style in 75. Without this bound the last loop could run on into
        // the seeds, which have code 10 as well.
        io.upTo(75, [&] { io.list(92, d.loops, [&](auto& loop) { hatchLoop(io, loop); }); });
        fields(io, 75, d.style, d.patternType);
        // Some programs leave out the lines of a pattern, since its name tells them.
        if (io.present(78, !d.solidFill) || (!d.solidFill && (io.present(52, false) || io.present(41, false))))
            hatchPattern(io, d);
        io.optional(47, d.pixelSize, 0);
        counted(io, 98, 10, d.seeds);
        if (io.knows(vR2004) && io.present(450, bool(d.gradient)))
            hatchGradient(io, io.part(d.gradient));
    });
}

template <class Io> void exchange(Io& io, Of<Io, RasterImageData>& d) {
    io.marker(d.kind == OdDbKind::Wipeout ? "AcDbWipeout" : "AcDbRasterImage");
    io.constant(90, 0);
    fields(io, 10, d.origin, d.u, d.v, d.size);
    io.field(340, d.definition);
    io.field(70, d.displayFlags);
    fields(io, 280, d.clipping, d.brightness, d.contrast, d.fade);
    io.field(360, d.definitionReactor);
    io.field(71, d.clipType);
    // A file repeats the first point of a polygon.
    std::vector<OdGePoint2d> points = d.clipPoints;
    // A triangle is written with 4 points. The type in 71 must be known by now, since other
    // boundaries are left as they are.
    if (d.clipType == 2 && !points.empty())
        points.push_back(points.front());
    counted(io, 91, 14, points);
    // Undoes the closing, so 4 points read become 3 again. A polygon that a file leaves open keeps
    // all its points, and a single point isn't removed as its own repetition.
    if (d.clipType == 2 && points.size() > 1 && points.front() == points.back())
        points.pop_back();
    io.set(d.clipPoints, points);
    if (io.knows(vR2010))
        io.field(290, d.clipInverted);
}

template <class Io> void exchange(Io& io, Of<Io, UnderlayData>& d) {
    io.marker("AcDbUnderlayReference");
    io.field(340, d.definition);
    io.field(10, d.position);
    scale(io, 41, d.scale);
    optionalAngle(io, 50, d.rotation);
    normal(io, d.normal);
    fields(io, 280, d.flags, d.contrast, d.fade);
    // No count goes with these points, so their number is simply that of the groups with code 11.
    io.each(11, d.clipPoints);
}

/// The corners that the contents begin with.
inline OdGePoint3d oleCorner(const QByteArray& contents, int index) {
    // Two bytes stand before the corners, and each corner is three doubles of 8 bytes. Corner 2
    // thus starts at byte 50 and needs 74 bytes; shorter contents give the default point.
    const int start = 2 + 24 * index;
    if (contents.size() < start + 24)
        return {};
    const auto real = [&](int offset) { return qFromLittleEndian<double>(contents.data() + start + offset); };
    return {real(0), real(8), real(16)};
}

template <class Io> void exchange(Io& io, Of<Io, Ole2FrameData>& d) {
    io.subclass("AcDbOle2Frame", [&] {
        io.field(70, d.version);
        io.constant(3, "OLE");
        // Both corners are derived from the contents, so they can't disagree with them and aren't
        // stored separately.
        io.constant(10, oleCorner(d.contents, 0));
        io.constant(11, oleCorner(d.contents, 2));
        io.constant(71, 2);
        fields(io, 72, d.mode, d.lockAspect);
        io.constant(90, d.contents.size());
        io.bytes(310, d.contents);
        io.constant(1, "OLE");
    });
}

/// Up to 2010 a body is text within the entity, later it is binary and stands in a section of its own.
template <class Io> void exchange(Io& io, Of<Io, ModelerData>& d) {
    io.subclass("AcDbModelerGeometry", [&] {
        // A reader goes by the presence of 290 and not by the version alone. The two forms share
        // no groups.
        if (io.present(290, io.knows(vR2013))) {
            io.constant(290, d.binaryBody && !d.body.isEmpty());
            const QUuid guid(io.value(2, OdString(QUuid::fromRfc4122(d.revisionGuid).toString())));
            // Text that isn't a valid identifier gives a null one, which is stored as empty.
            io.set(d.revisionGuid, guid.isNull() ? QByteArray() : guid.toRfc4122());
        } else {
            io.constant(70, 1);
            // Only text can stand here, so a binary body adds nothing to the entity in this form.
            if (!d.binaryBody)
                io.bodyText(d.body);
        }
    });
}

template <class Io> void exchange(Io& io, Of<Io, Solid3dData>& d) {
    exchange(io, static_cast<Of<Io, ModelerData>&>(d));
    if (!io.knows(vR2007))
        return;
    io.marker("AcDb3dSolid");
    io.field(350, d.history);
}

template <class Io> void exchange(Io& io, Of<Io, SurfaceData>& d) {
    exchange(io, static_cast<Of<Io, ModelerData>&>(d));
    io.subclass("AcDbSurface", [&] { fields(io, 71, d.uIsolines, d.vIsolines); });
    // A plane has no construction to keep. For the other types the groups behind AcDbSurface are
    // carried along as they are.
    if (d.type == SurfaceData::Plane)
        io.marker("AcDbPlaneSurface");
    else
        io.carried("AcDbSurface", d.construction.groups);
}

template <class Io> void exchange(Io& io, Of<Io, BlockReferenceData>& d) {
    io.marker(d.kind == OdDbKind::MInsertBlock ? "AcDbMInsertBlock" : "AcDbBlockReference");
    // The flag is derived from the living attributes when writing, and left out when there are
    // none.
    if (!Io::kReading && !io.living(d.attributes).empty())
        io.constant(66, 1);
    io.name(2, Table::Block, d.block, "");
    io.field(10, d.position);
    scale(io, 41, d.scale);
    optionalAngle(io, 50, d.rotation);
    // Gives null for a plain reference, which has no rows and columns.
    if (auto* array = d.template as<MInsertBlockData>()) {
        fields(io, 70, array->columns, array->rows);
        fields(io, 44, array->columnSpacing, array->rowSpacing);
    }
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, TableData>& d) {
    io.subclass("AcDbBlockReference", [&] {
        io.name(2, Table::Block, d.block, "");
        io.field(10, d.position);
        scale(io, 41, d.scale);
        optionalAngle(io, 50, d.rotation);
        normal(io, d.normal);
    });
    io.carried("AcDbBlockReference", d.cells.groups);
    // A rotation already read from 50 takes precedence. Otherwise a direction of (0, 1) gives a
    // quarter turn, pi / 2, and the group itself stays among the cells.
    if constexpr (Io::kReading) {
        // Among the cells stands the direction of the rows, which is all that some files say about the rotation.
        if (const OdResBuf* direction = findGroup(d.cells.groups, 11); direction && d.rotation == 0)
            d.rotation = direction->getPoint2d().asVector().angle();
    }
}

} // namespace dxf
