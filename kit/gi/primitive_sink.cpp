/*
 * Breaks rich primitives down into simple ones. Arcs and ellipses become paths, and paths become
 * polylines; text, pictures and points end as polylines too, while shapes go out as triangles
 * through face(). A hatch is traced dash by dash, or handed to fill() when it has no pattern or
 * tracing fails. Areas are shown here by their outlines, and what must not be dashed passes
 * through solid() first.
 */
#include "kit/gi/primitive_sink.h"

#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"

namespace {

OdGiStyle solid(OdGiStyle style) {
    style.linetypeScale = 0;
    return style;
}

} // namespace

void OdGiPrimitiveSink::path(const OdGiTraversal& at, const OdGiPath& path, bool, const OdGiStyle& style) {
    // No zoom is known here, so each bend is cut to within a thousandth of its own chord. The flag
    // for dashing by segment has no effect.
    if (!path.empty())
        polyline(at, path.flattened(), style);
}

void OdGiPrimitiveSink::arc(const OdGiTraversal& at, const OdGeCircArc3d& arc, const OdGiStyle& style) {
    const OdGeVector3d u = arc.refVec() * arc.radius();
    OdGiPath result;
    // The second axis is the first turned by a right angle about the normal, so growing angles run
    // counter-clockwise around it.
    result.addArc(arc.center(), u, arc.normal().crossProduct(u), arc.startAng(), arc.endAng() - arc.startAng());
    path(at, result, false, style);
}

void OdGiPrimitiveSink::ellipse(const OdGiTraversal& at, const OdGeEllipArc3d& ellipse, const OdGiStyle& style) {
    OdGiPath result;
    result.addArc(ellipse.center(), ellipse.majorVector(), ellipse.minorVector(), ellipse.startAng(),
                  ellipse.endAng() - ellipse.startAng());
    path(at, result, false, style);
}

void OdGiPrimitiveSink::text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) {
    std::vector<OdGePoint3d> points;
    for (const OdPlacedGlyph& placed : run.glyphs) {
        placed.glyph->forEachStroke([&](const OdGlyphPoint* stroke, size_t count) {
            // The buffer serves all strokes of the run, so polyline() must be done with the points
            // when it returns.
            points.clear();
            for (size_t i = 0; i < count; ++i) {
                const OdGlyphPoint point = placed.map(stroke[i]);
                points.push_back(run.origin + run.xAxis * point.x + run.yAxis * point.y);
            }
            polyline(at, points, solid(style));
        });
    }
}

void OdGiPrimitiveSink::shape(const OdGiTraversal& at, const std::shared_ptr<const OdGiShape>& shape,
                              OdSpan<const uint32_t> faces, const OdGiStyle& style) {
    // The tolerance follows the size of the shape: a diagonal of 300 allows 0.1. The numbers in
    // `faces` index the mesh unchecked, and its corners come in threes, one triangle each.
    const std::shared_ptr<const OdGiMesh> mesh = shape->mesh(shape->extents().diagonal().length() / 3000);
    for (const uint32_t number : faces)
        for (uint32_t i = mesh->faces[number].firstCorner; i < mesh->faces[number].endOfCorners; i += 3) {
            const OdGePoint3d corners[] = {mesh->points[mesh->corners[i]], mesh->points[mesh->corners[i + 1]],
                                           mesh->points[mesh->corners[i + 2]]};
            const OdGiPath outline(corners, true);
            face(at, {&outline, 1}, style);
        }
}

void OdGiPrimitiveSink::fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) {
    // Works on a copy, because closing may add a point.
    for (OdGiPath loop : loops) {
        loop.close();
        path(at, loop, false, solid(style));
    }
}

void OdGiPrimitiveSink::hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) {
    constexpr size_t kMostDashes = 100'000; // Of one family.
    // All families together get a million dashes, and a single one no more than a hundred
    // thousand.
    size_t left = 10 * kMostDashes;
    const OdGiRings rings = odgiRingsOf(hatch.pattern.empty() ? OdSpan<const OdGiPath>() : hatch.loops);
    const auto dash = [&](const OdGePoint2d& from, const OdGePoint2d& to) {
        const OdGePoint3d ends[] = {hatch.plane * OdGePoint3d(from), hatch.plane * OdGePoint3d(to)};
        // A dash without length is a dot and goes out as one point.
        polyline(at, {ends, from == to ? 1u : 2u}, solid(style));
        left -= left > 0;
    };
    bool traced = !hatch.pattern.empty();
    // Once a family fails, the remaining ones are skipped. Dashes drawn up to then stay, and the
    // hatch goes to fill() as well.
    for (const OdGiPatternLines& family : hatch.pattern)
        traced = traced && odgiTracePattern(family, rings, rings.extents(), std::min(kMostDashes, left), dash);
    if (traced)
        return;

    std::vector<OdGiPath> loops(hatch.loops.begin(), hatch.loops.end());
    // The loops lie in the hatch's own plane, as the rings do, and need its matrix before fill()
    // can take them.
    for (OdGiPath& loop : loops)
        loop.transformBy(hatch.plane);
    fill(at, loops, style);
}

void OdGiPrimitiveSink::picture(const OdGiTraversal& at, const OdGiPicture& picture, const OdGiStyle& style) {
    // The qualified call gives the outline of the clip even where a derived sink paints its fills.
    if (!picture.clip.empty())
        return OdGiPrimitiveSink::fill(at, picture.clip, style);
    const OdGePoint3d& origin = picture.origin;
    const OdGePoint3d corners[] = {origin, origin + picture.u, origin + picture.u + picture.v, origin + picture.v,
                                   origin};
    polyline(at, corners, solid(style));
}

void OdGiPrimitiveSink::point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath> figure,
                              double size, const OdGiStyle& style) {
    // The negated test sends a NaN size here too, and the point becomes a plain dot.
    if (!(size > 0) || figure.empty())
        return polyline(at, {&position, 1}, solid(style));
    for (OdGiPath stroke : figure) {
        // Scaling applies first, then the shift. With size 3 at (10, 0, 0), the figure's (1, 0, 0)
        // lands on (13, 0, 0); the other way round the position would be scaled as well.
        stroke.transformBy(OdGeMatrix3d::translation(position.asVector()) * OdGeMatrix3d::scaling(size));
        path(at, stroke, false, solid(style));
    }
}
