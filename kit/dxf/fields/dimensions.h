/*
 * Describes the groups of dimensions, leaders and multileaders once, for reading and writing
 * alike. An exchange of a dimension runs dimension() first, which handles the shared groups and
 * the type in group 70, and then adds the marker and groups of its own kind. A multileader is
 * nested instead: its context holds roots, these hold lines, and the entity's own groups follow
 * after the context. Since codes recur between these levels, the order of the calls is part of the
 * format and must stay as it is.
 */
#pragma once

#include "kit/db/geometry/leader_hook.h"
#include "kit/dxf/fields/field_io.h"

namespace dxf {

/// The low bits of group 70.
enum DimensionType { kRotated, kAligned, kAngular, kDiametric, kRadial, kAngular3Point, kOrdinate, kMeasuresX = 64 };

/// Returns group 70.
template <class Io> int dimension(Io& io, Of<Io, DimensionData>& d, int type, Of<Io, OdGePoint3d>& definitionPoint) {
    // The caller chooses which of its points goes under group 10, such as the centre for a radial
    // dimension or the origin for an ordinate one.
    io.marker("AcDbDimension");
    if (io.knows(vR2010))
        io.constant(280, 0);
    // When writing, a block that is no longer living is not named.
    if (io.present(2, io.isLiving(d.block)))
        io.name(2, Table::Block, d.block, "");
    io.field(10, definitionPoint);
    // The z of the text position is stored as the elevation of the dimension. This has to come
    // before group 12 and before the arc point of a 2-line angular dimension, which borrow that
    // elevation.
    planePoint(io, 11, d.textPosition, d.elevation);
    // A block position at the origin is left out when writing.
    if (io.present(12, d.blockPosition != OdGePoint2d()))
        pointAt(io, 12, d.blockPosition, d.elevation);
    // The type fills the bits that no truth value stands for: an aligned dimension that owns its
    // block and has moved text gives 1 + 32 + 128 = 161. Before R13 the mask is 0, so ownership
    // adds nothing to the word when writing and comes out false when reading.
    const int word = flags(io, 70, type, bit(io.knows(vR13) ? 32 : 0, d.ownsBlock), bit(128, d.textMoved));
    if (io.knows(vR2000)) {
        io.within("AcDbDimension", [&] {
            io.field(71, d.attachment);
            io.optional(72, d.lineSpacingStyle, 1);
            if (d.lineSpacingStyle == 0) // some programs write it for the default
                io.set(d.lineSpacingStyle, 1);
            io.optional(41, d.lineSpacingFactor, 1);
            io.optional(42, d.measurement, 0);
        });
    }
    if (io.knows(vR2007)) {
        io.constant(73, 0);
        fields(io, 74, d.flipArrow1, d.flipArrow2);
    }
    // The text and the angles after it are left out at their defaults, an empty text and 0. Angles
    // are held in radians and converted to degrees on the way out.
    io.optional(1, d.text, {});
    optionalAngle(io, 53, d.textRotation);
    optionalAngle(io, 51, d.horizontalDirection);
    optionalAngle(io, 54, d.blockRotation);
    normal(io, d.normal);
    if (io.knows(vR12))
        io.name(3, Table::DimStyle, d.style, "Standard");
    // When reading, this is the word found in the file, so a caller can pick further bits from it,
    // as the ordinate dimension does.
    return word;
}

template <class Io> void exchange(Io& io, Of<Io, LinearDimensionData>& d) {
    auto* rotated = d.template as<RotatedDimensionData>();
    // A rotated dimension is an aligned one with an angle added, so both share this function and
    // differ in the type, 0 or 1.
    dimension(io, d, rotated ? kRotated : kAligned, d.dimensionLine);
    io.marker("AcDbAlignedDimension");
    fields(io, 13, d.extension1, d.extension2);
    optionalAngle(io, 52, d.oblique);
    // The angle under group 50 goes ahead of the marker of the rotated dimension, not behind it.
    if (!rotated)
        return;
    optionalAngle(io, 50, rotated->rotation);
    io.marker("AcDbRotatedDimension");
}

template <class Io> void exchange(Io& io, Of<Io, Angular2LineDimensionData>& d) {
    dimension(io, d, kAngular, d.line2End);
    io.marker("AcDb2LineAngularDimension");
    fields(io, 13, d.line1Start, d.line1End, d.line2Start);
    // The elevation is passed by value, so a z read here is dropped and the one from the text
    // position stays.
    pointAt(io, 16, d.arcPoint, d.elevation);
}

template <class Io> void exchange(Io& io, Of<Io, Angular3PointDimensionData>& d) {
    dimension(io, d, kAngular3Point, d.arcPoint);
    io.marker("AcDb3PointAngularDimension");
    fields(io, 13, d.extension1, d.extension2, d.center);
}

template <class Io> void exchange(Io& io, Of<Io, ArcDimensionData>& d) {
    // Below R2018 the type is 5, that of a 3-point angular dimension, and the subclass marker
    // tells the two apart.
    dimension(io, d, io.knows(vR2018) ? 8 : kAngular3Point, d.arcPoint);
    // Groups 70 and 71 already have other meanings in the common part, so these are tied to their
    // own subclass.
    io.subclass("AcDbArcDimension", [&] {
        fields(io, 13, d.extension1, d.extension2, d.center);
        io.field(70, d.partial);
        fields(io, 40, d.startAngle, d.endAngle);
        io.field(71, d.hasLeader);
        fields(io, 16, d.leader1, d.leader2);
    });
}

template <class Io> void exchange(Io& io, Of<Io, RadialDimensionData>& d) {
    dimension(io, d, kRadial, d.center);
    io.marker("AcDbRadialDimension");
    io.field(15, d.chordPoint);
    io.field(40, d.leaderLength);
}

template <class Io> void exchange(Io& io, Of<Io, DiametricDimensionData>& d) {
    dimension(io, d, kDiametric, d.farChordPoint);
    io.marker("AcDbDiametricDimension");
    io.field(15, d.chordPoint);
    io.field(40, d.leaderLength);
}

template <class Io> void exchange(Io& io, Of<Io, RadialLargeDimensionData>& d) {
    // Below R2018 the type is 4, as for a plain radial dimension.
    dimension(io, d, io.knows(vR2018) ? 9 : kRadial, d.center);
    io.marker("AcDbRadialDimensionLarge");
    // These are groups 13, 14 and 15, which leaves the chord point under the same code as in a
    // plain radial dimension.
    fields(io, 13, d.overrideCenter, d.jogPoint, d.chordPoint);
    io.field(40, d.jogAngle);
}

template <class Io> void exchange(Io& io, Of<Io, OrdinateDimensionData>& d) {
    // The axis travels as bit 64 of the type: 6 + 64 = 70 measures x, plain 6 does not. When
    // reading, the answer comes from the word that dimension() returns, so the call must be
    // finished before the flag is set.
    io.set(d.measuresX, dimension(io, d, kOrdinate | (d.measuresX ? kMeasuresX : 0), d.origin) & kMeasuresX);
    io.marker("AcDbOrdinateDimension");
    fields(io, 13, d.feature, d.leaderEnd);
}

template <class Io> void exchange(Io& io, Of<Io, LeaderData>& d) {
    io.marker("AcDbLeader");
    io.name(3, Table::DimStyle, d.style, "Standard");
    fields(io, 71, d.arrowhead, d.splined, d.annotationType, d.hookOnDirection);
    // The hook is not stored as a point of the record but worked out for writing. If
    // pointsWithHook turns 3 points into 4, group 75 becomes 1 and group 76 becomes 4. The reader
    // takes the points as they come and does not ask for group 75 here.
    if constexpr (Io::kReading) {
        fields(io, 40, d.textHeight, d.textWidth);
        counted(io, 76, 10, d.points); // the linker takes out the start of the hook
    } else {
        const std::vector<OdGePoint3d> points = pointsWithHook(d);
        io.field(75, points.size() > d.points.size());
        fields(io, 40, d.textHeight, d.textWidth);
        counted(io, 76, 10, points);
    }
    io.optional(340, d.annotation, {});
    normal(io, d.normal);
    io.optional(211, d.direction, {1, 0, 0});
    io.optional(212, d.blockOffset, {});
    io.optional(213, d.annotationOffset, {});
}

template <class Io> void leaderLine(Io& io, Of<Io, MLeaderLineData>& d) {
    io.constant(304, "LEADER_LINE{");
    io.each(10, d.points);
    // Each gap starts with group 90, the segment it lies on, followed by its two ends under 11 and
    // 12.
    io.list(90, d.breaks, [&](auto& gap) {
        io.field(90, gap.segment);
        fields(io, 11, gap.start, gap.end);
    });
    io.field(91, d.index);
    // The writer adds a look of the line's own when some override bit is set. The reader cannot
    // know that yet, as the bits come last under 93, so it goes by the version alone.
    if (io.knows(vR2010) && (Io::kReading || d.overrides)) {
        io.field(170, d.leaderType);
        colorWord(io, 92, d.color);
        io.optional(340, d.linetype, {});
        io.field(171, d.lineWeight);
        io.field(40, d.arrowSize);
        io.optional(341, d.arrow, {});
        io.field(93, d.overrides);
    }
    io.constant(305, "}");
}

template <class Io> void leaderRoot(Io& io, Of<Io, MLeaderRootData>& d) {
    io.constant(302, "LEADER{");
    // Codes 10, 40 and 90 come again inside the lines, so the root's own values are confined to
    // the groups ahead of the first 304.
    io.upTo(304, [&] {
        fields(io, 290, d.hasLastPoint, d.hasDogleg);
        fields(io, 10, d.lastPoint, d.dogleg);
        io.list(12, d.breaks, [&](auto& gap) { fields(io, 12, gap.start, gap.end); });
        io.field(90, d.index);
        io.field(40, d.landingDistance);
    });
    io.list(304, d.lines, [&](auto& line) { leaderLine(io, line); });
    if (io.knows(vR2010))
        io.field(271, d.attachmentDirection);
    io.constant(303, "}");
}

template <class Io> void leaderText(Io& io, Of<Io, MLeaderTextData>& d) {
    io.field(304, d.text);
    io.field(11, d.normal);
    io.field(340, d.style);
    fields(io, 12, d.location, d.direction);
    fields(io, 42, d.rotation, d.width, d.height, d.lineSpacingFactor);
    io.field(170, d.lineSpacingStyle);
    // A word that cannot be decoded as a colour is taken as a colour index.
    colorWord(io, 90, d.color);
    fields(io, 171, d.attachment, d.flowDirection);
    colorWord(io, 91, d.backgroundColor);
    io.field(141, d.backgroundScale);
    io.field(92, d.backgroundTransparency);
    fields(io, 291, d.backgroundFill, d.backgroundIsDrawing);
    io.field(173, d.columnType);
    io.field(293, d.autoHeight);
    fields(io, 142, d.columnWidth, d.columnGutter);
    io.field(294, d.columnFlowReversed);
    io.each(144, d.columnHeights);
    io.field(295, d.wordBreak);
}

template <class Io> void leaderBlock(Io& io, Of<Io, MLeaderBlockData>& d) {
    io.field(341, d.block);
    fields(io, 14, d.normal, d.location, d.scale);
    io.field(46, d.rotation);
    colorWord(io, 93, d.color);
    io.each(47, d.matrix);
}

template <class Io> void leaderContext(Io& io, Of<Io, MLeaderContextData>& d) {
    io.constant(300, "CONTEXT_DATA{");
    // The roots use groups 10, 40 and 290 for other things, so the context's values are confined
    // to what precedes the first 302.
    io.upTo(302, [&] {
        io.field(40, d.scale);
        io.field(10, d.contentBase);
        io.field(41, d.textHeight);
        io.field(140, d.arrowSize);
        io.field(145, d.landingGap);
        fields(io, 174, d.leftAttachment, d.rightAttachment, d.textAlignment, d.blockConnection);
        // Group 290 announces the text and 296 the block. The groups of either follow when its
        // flag is set, so content made of a block alone gives 290 as 0 and 296 as 1.
        if (io.value(290, bool(d.text)))
            leaderText(io, io.part(d.text));
        if (io.value(296, bool(d.block)))
            leaderBlock(io, io.part(d.block));
        fields(io, 110, d.basePoint, d.baseDirection, d.baseVertical);
        io.field(297, d.normalReversed);
    });
    io.list(302, d.roots, [&](auto& root) { leaderRoot(io, root); });
    if (io.knows(vR2010))
        fields(io, 272, d.bottomAttachment, d.topAttachment);
}

// The style of multileaders exchanges the same data under largely different codes, for example the
// line type under 340 rather than 341. A field added to the look needs a place in both functions.
template <class Io> void leaderLook(Io& io, Of<Io, MLeaderLookData>& d) {
    io.field(170, d.leaderType);
    colorWord(io, 91, d.lineColor);
    io.field(341, d.linetype);
    io.field(171, d.lineWeight);
    fields(io, 290, d.landing, d.dogleg);
    io.field(41, d.landingDistance);
    io.optional(342, d.arrow, {});
    io.field(42, d.arrowSize);
    io.field(172, d.contentType);
    io.field(343, d.textStyle);
    io.field(173, d.leftAttachment);
    io.field(95, d.rightAttachment);
    fields(io, 174, d.textAngleType, d.textAlignment);
    colorWord(io, 92, d.textColor);
    io.field(292, d.textFrame);
    io.optional(344, d.block, {});
    colorWord(io, 93, d.blockColor);
    io.field(10, d.blockScale);
    io.field(43, d.blockRotation);
    io.field(176, d.blockConnection);
    io.field(293, d.annotative);
}

template <class Io> void leaderOwnGroups(Io& io, Of<Io, MLeaderData>& d) {
    io.field(340, d.style);
    io.field(90, d.overrides);
    leaderLook(io, d.look);
    // Group 94 opens each arrow and 330 each label, so these must remain the first field of their
    // items.
    io.list(94, d.arrows, [&](auto& arrow) {
        io.field(94, arrow.isDefault);
        io.field(345, arrow.block);
    });
    io.list(330, d.labels, [&](auto& label) {
        io.field(330, label.definition);
        io.field(177, label.index);
        io.field(44, label.width);
        io.field(302, label.text);
    });
    io.field(294, d.textDirectionNegative);
    fields(io, 178, d.editorAlignment, d.justification);
    // The scale and the attachments below belong to the look but have their place after the
    // labels, which is why leaderLook leaves them out.
    io.field(45, d.look.scale);
    if (io.knows(vR2010))
        fields(io, 271, d.look.attachmentDirection, d.look.bottomAttachment, d.look.topAttachment);
    if (io.knows(vR2013))
        io.field(295, d.look.extendToText);
}

template <class Io> void exchange(Io& io, Of<Io, MLeaderData>& d) {
    io.subclass("AcDbMLeader", [&] {
        if (io.knows(vR2010))
            io.constant(270, 2);
        // Group 301 closes the context and splits the entity in two. Codes such as 90, 170 and 340
        // occur on both sides with different meanings, so each half is kept to its own groups.
        io.upTo(301, [&] { leaderContext(io, d.context); });
        io.from(301, "}", [&] { leaderOwnGroups(io, d); });
    });
}

} // namespace dxf
