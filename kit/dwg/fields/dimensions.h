/*
 * Stores dimensions, leaders, multileaders and multileader styles, field by field in file order,
 * with one template for reading and writing. The kinds of dimension pass through a common part and
 * then add their own points and numbers. A multileader is a tree: its context holds roots, these
 * hold lines, and the lines hold points and breaks; its look has the same type as that of a style
 * but is stored in another order. Fields that a version lacks are skipped, and some losses in
 * writing are noted.
 */
#pragma once

#include "kit/dwg/fields/common.h"

namespace dwg {

template <class Io> void exchange(Io& io, Of<Io, DimensionData>& d) {
    enum { TextInPlace = 1, OwnsBlock = 2, Always = 8 };
    // The byte has no field in memory; it is written as 0 and dropped in reading.
    if (io.since(vR2010))
        io.rc(0);
    io.bd(d.normal);
    io.rd(d.textPosition);
    io.bd(d.elevation);
    // The first bit is the opposite of textMoved. Moved text with a block of its own gives 2 + 8 =
    // 10, unmoved text without one gives 1 + 8 = 9. Always is written but not looked at in
    // reading.
    const uint32_t flags = io.rc(packed({{TextInPlace, !d.textMoved}, {OwnsBlock, d.ownsBlock}, {Always, true}}));
    io.set(d.textMoved, !(flags & TextInPlace));
    io.set(d.ownsBlock, flags & OwnsBlock);
    io.text(d.text);
    io.bd(d.textRotation);
    io.bd(d.horizontalDirection);
    io.bd(d.blockScale);
    io.bd(d.blockRotation);
    if (io.since(vR2000)) {
        io.bs(d.attachment);
        io.bs(d.lineSpacingStyle);
        io.bd(d.lineSpacingFactor);
        io.bd(d.measurement);
    }
    // The first of these three bits has no field and must be passed to reach the arrows.
    if (io.since(vR2007)) {
        io.b(false);
        io.b(d.flipArrow1);
        io.b(d.flipArrow2);
    }
    io.rd(d.blockPosition);
    io.id(HardPointer, d.style);
    io.id(HardPointer, d.block);
}

/// The common part of a dimension, then numbers and points.
template <class Io, class... Fields> void dimension(Io& io, Of<Io, DimensionData>& d, Fields&... fields) {
    // Here d is known as the common type, so this picks the overload for DimensionData and not the
    // one that made the call. The fold below then takes the fields from left to right, which makes
    // the order of the arguments the order in the file.
    exchange(io, d);
    (io.bd(fields), ...);
}

template <class Io> void exchange(Io& io, Of<Io, AlignedDimensionData>& d) {
    dimension(io, d, d.extension1, d.extension2, d.dimensionLine, d.oblique);
}

template <class Io> void exchange(Io& io, Of<Io, RotatedDimensionData>& d) {
    dimension(io, d, d.extension1, d.extension2, d.dimensionLine, d.oblique, d.rotation);
}

template <class Io> void exchange(Io& io, Of<Io, Angular2LineDimensionData>& d) {
    // The common part alone: arcPoint comes first among the fields of this kind and is stored with
    // rd, which the bd of the fold would not give.
    dimension(io, d);
    io.rd(d.arcPoint);
    io.bd(d.line1Start);
    io.bd(d.line1End);
    io.bd(d.line2Start);
    io.bd(d.line2End);
}

template <class Io> void exchange(Io& io, Of<Io, Angular3PointDimensionData>& d) {
    dimension(io, d, d.arcPoint, d.extension1, d.extension2, d.center);
}

template <class Io> void exchange(Io& io, Of<Io, ArcDimensionData>& d) {
    dimension(io, d, d.arcPoint, d.extension1, d.extension2, d.center);
    io.b(d.partial);
    io.bd(d.startAngle);
    io.bd(d.endAngle);
    io.b(d.hasLeader);
    io.bd(d.leader1);
    io.bd(d.leader2);
}

template <class Io> void exchange(Io& io, Of<Io, RadialDimensionData>& d) {
    dimension(io, d, d.center, d.chordPoint, d.leaderLength);
}

template <class Io> void exchange(Io& io, Of<Io, DiametricDimensionData>& d) {
    dimension(io, d, d.chordPoint, d.farChordPoint, d.leaderLength);
}

template <class Io> void exchange(Io& io, Of<Io, RadialLargeDimensionData>& d) {
    dimension(io, d, d.center, d.chordPoint, d.jogAngle, d.overrideCenter, d.jogPoint);
}

template <class Io> void exchange(Io& io, Of<Io, OrdinateDimensionData>& d) {
    dimension(io, d, d.origin, d.feature, d.leaderEnd);
    // One bit of the byte counts; others that a file may have set are dropped.
    io.set(d.measuresX, io.rc(int(d.measuresX)) & 1);
}

template <class Io> void exchange(Io& io, Of<Io, LeaderData>& d) {
    // A bit without a field, written as false.
    io.b(false);
    io.bs(d.annotationType);
    io.set(d.splined, io.bs(int(d.splined)) & 1);
    bds(io, d.points, io.bl(d.points.size()));
    // The first point is repeated after the list, or the origin for an empty one. A temporary is
    // passed, so what a file has here does not touch the points.
    io.bd(d.points.empty() ? OdGePoint3d() : OdGePoint3d(d.points.front()));
    io.bd(d.normal);
    io.bd(d.direction);
    io.bd(d.blockOffset);
    // R13 has no place for the offset, so one that is not zero is reported as lost in writing.
    if (io.since(vR14))
        io.bd(d.annotationOffset);
    else if constexpr (!Io::kReading)
        if (d.annotationOffset != OdGeVector3d())
            io.note(OdDbNotices::Converted, "leader to one without the offset of its annotation");
    if (io.until(vR14))
        io.bd(0.0); // this and the other values of R14 repeat the style
    // From R2010 on these two sizes are not stored with the leader; writing reports them if either
    // is set, and reading leaves them as they are.
    if (io.until(vR2007)) {
        io.bd(d.textHeight);
        io.bd(d.textWidth);
    } else if constexpr (!Io::kReading) {
        if (d.textHeight != 0 || d.textWidth != 0)
            io.note(OdDbNotices::Converted, "leader to one that takes the size of its text from the text");
    }
    io.b(d.hookOnDirection);
    io.b(d.arrowhead);
    io.bs(0);
    // The constants fill the places that the old layout has here. They must be passed in reading,
    // or the handles below would be taken from the wrong bits.
    if (io.until(vR14)) {
        io.bd(0.0);
        io.bb(0);
        io.bs(256);
        io.bs(256);
    }
    io.bb(0);
    io.id(HardPointer, d.annotation);
    io.id(HardPointer, d.style);
}

template <class Io, class Breaks> void leaderBreaks(Io& io, Breaks& breaks, size_t count, int32_t segment) {
    io.list(breaks, count, [&](auto& gap) {
        // The segment is not stored beside the single break. In reading, it is copied to the break
        // from the group that the caller has just opened.
        io.set(gap.segment, segment);
        io.bd(gap.start);
        io.bd(gap.end);
    });
}

/// Files group the breaks of a line by segment; one group for each break is as good.
template <class Io> void lineBreaks(Io& io, Of<Io, std::vector<MLeaderBreakData>>& breaks) {
    // In writing, the number of breaks is also the number of groups. Two breaks on segment 3 give
    // 2, then twice the segment 3, the count 1 and the two points.
    const size_t groups = io.bl(breaks.size());
    if constexpr (Io::kReading) {
        io.checkCount(groups);
        // The loop also ends once the input is used up, so a count larger than the data does not
        // keep it running.
        for (size_t i = 0; i < groups && !io.in.overrun(); ++i) {
            // Read in a statement of its own: as two arguments of one call, the segment and the
            // count could be read in either order.
            const int32_t segment = io.bl(0);
            leaderBreaks(io, breaks, io.bl(size_t()), segment);
        }
    } else {
        for (const MLeaderBreakData& gap : breaks) {
            io.bl(gap.segment);
            io.bl(1);
            io.bd(gap.start);
            io.bd(gap.end);
        }
    }
}

template <class Io> void leaderLine(Io& io, Of<Io, MLeaderLineData>& d) {
    bds(io, d.points, io.bl(d.points.size()));
    lineBreaks(io, d.breaks);
    io.bl(d.index);
    // Up to R2007 a line has no look of its own and ends here.
    if (io.until(vR2007))
        return;
    io.bs(d.leaderType);
    io.color(d.color);
    io.id(HardPointer, d.linetype);
    io.bl(d.lineWeight);
    io.bd(d.arrowSize);
    io.id(HardPointer, d.arrow);
    io.bl(d.overrides);
}

template <class Io> void leaderRoot(Io& io, Of<Io, MLeaderRootData>& d) {
    io.b(d.hasLastPoint);
    io.b(d.hasDogleg);
    io.bd(d.lastPoint);
    io.bd(d.dogleg);
    // The breaks of a root are one plain list without segments, so they get 0.
    leaderBreaks(io, d.breaks, io.bl(d.breaks.size()), 0);
    io.bl(d.index);
    io.bd(d.landingDistance);
    io.list(d.lines, io.bl(d.lines.size()), [&](auto& line) { leaderLine(io, line); });
    if (io.since(vR2010))
        io.bs(d.attachmentDirection);
}

template <class Io> void leaderText(Io& io, Of<Io, MLeaderTextData>& d) {
    io.text(d.text);
    io.bd(d.normal);
    io.id(HardPointer, d.style);
    io.bd(d.location);
    io.bd(d.direction);
    io.bd(d.rotation);
    io.bd(d.width);
    io.bd(d.height);
    io.bd(d.lineSpacingFactor);
    io.bs(d.lineSpacingStyle);
    io.color(d.color);
    io.bs(d.attachment);
    io.bs(d.flowDirection);
    io.color(d.backgroundColor);
    io.bd(d.backgroundScale);
    io.bl(d.backgroundTransparency);
    io.b(d.backgroundFill);
    io.b(d.backgroundIsDrawing);
    io.bs(d.columnType);
    io.b(d.autoHeight);
    io.bd(d.columnWidth);
    io.bd(d.columnGutter);
    io.b(d.columnFlowReversed);
    bds(io, d.columnHeights, io.bl(d.columnHeights.size()));
    io.b(d.wordBreak);
    // Closes the text with a bit that has no field.
    io.b(false);
}

template <class Io> void leaderBlock(Io& io, Of<Io, MLeaderBlockData>& d) {
    io.id(HardPointer, d.block);
    io.bd(d.normal);
    io.bd(d.location);
    io.bd(d.scale);
    io.bd(d.rotation);
    io.color(d.color);
    matrix(io, d.matrix);
}

template <class Io> void leaderContext(Io& io, Of<Io, MLeaderContextData>& d) {
    io.list(d.roots, io.bl(d.roots.size()), [&](auto& root) { leaderRoot(io, root); });
    io.bd(d.scale);
    io.bd(d.contentBase);
    io.bd(d.textHeight);
    io.bd(d.arrowSize);
    io.bd(d.landingGap);
    io.bs(d.leftAttachment);
    io.bs(d.rightAttachment);
    io.bs(d.textAlignment);
    io.bs(d.blockConnection);
    // Text and block exclude each other: the bit for a block is stored only after a cleared bit
    // for text. A context that has both is written with its text, and the block is left out.
    if (io.b(bool(d.text)))
        leaderText(io, io.part(d.text));
    else if (io.b(bool(d.block)))
        leaderBlock(io, io.part(d.block));
    io.bd(d.basePoint);
    io.bd(d.baseDirection);
    io.bd(d.baseVertical);
    io.b(d.normalReversed);
    if (io.since(vR2010)) {
        io.bs(d.topAttachment);
        io.bs(d.bottomAttachment);
    }
}

// The scale, the attachments at top and bottom and the switch extendToText are not here, since a
// multileader stores them at its very end. A style does not use this function, as its own fields
// stand between these.
template <class Io> void leaderLook(Io& io, Of<Io, MLeaderLookData>& d) {
    io.bs(d.leaderType);
    io.color(d.lineColor);
    io.id(HardPointer, d.linetype);
    io.bl(d.lineWeight);
    io.b(d.landing);
    io.b(d.dogleg);
    io.bd(d.landingDistance);
    io.id(HardPointer, d.arrow);
    io.bd(d.arrowSize);
    io.bs(d.contentType);
    io.id(HardPointer, d.textStyle);
    io.bs(d.leftAttachment);
    io.bs(d.rightAttachment);
    io.bs(d.textAngleType);
    io.bs(d.textAlignment);
    io.color(d.textColor);
    io.b(d.textFrame);
    io.id(HardPointer, d.block);
    io.color(d.blockColor);
    io.bd(d.blockScale);
    io.bd(d.blockRotation);
    io.bs(d.blockConnection);
    io.b(d.annotative);
}

template <class Io> void exchange(Io& io, Of<Io, MLeaderData>& d) {
    // A constant that opens the record from R2010 on; the number found in a file is not kept.
    if (io.since(vR2010))
        io.bs(2);
    leaderContext(io, d.context);
    io.id(HardPointer, d.style);
    io.bl(d.overrides);
    leaderLook(io, d.look);
    // The list of arrows ends with R2007. From R2010 on leaderLine stores an arrow with the line
    // itself.
    if (io.until(vR2007)) {
        io.list(d.arrows, io.bl(d.arrows.size()), [&](auto& arrow) {
            io.b(arrow.isDefault);
            io.id(HardPointer, arrow.block);
        });
    }
    io.list(d.labels, io.bl(d.labels.size()), [&](auto& label) {
        io.id(SoftPointer, label.definition);
        io.text(label.text);
        io.bs(label.index);
        io.bd(label.width);
    });
    io.b(d.textDirectionNegative);
    io.bs(d.editorAlignment);
    io.bs(d.justification);
    // The part of the look that leaderLook leaves out, stored behind the labels.
    io.bd(d.look.scale);
    if (io.since(vR2010)) {
        io.bs(d.look.attachmentDirection);
        // Bottom stands before top here, while the context and the style have top first. The three
        // orders are those of the file and must not be made alike.
        io.bs(d.look.bottomAttachment);
        io.bs(d.look.topAttachment);
    }
    if (io.since(vR2013))
        io.b(d.look.extendToText);
}

template <class Io> void exchange(Io& io, Of<Io, MLeaderStyleData>& d) {
    // The look is filled as in a multileader, but its fields are mixed with those of the style, so
    // the order is written out once more.
    auto& look = d.look;
    if (io.since(vR2010))
        io.bs(2);
    io.bs(look.contentType);
    io.bs(d.drawOrder);
    io.bs(d.leaderOrder);
    io.bl(d.maxPoints);
    io.bd(d.firstAngle);
    io.bd(d.secondAngle);
    io.bs(look.leaderType);
    io.color(look.lineColor);
    io.id(HardPointer, look.linetype);
    io.bl(look.lineWeight);
    io.b(look.landing);
    io.bd(d.landingGap);
    io.b(look.dogleg);
    io.bd(look.landingDistance);
    io.text(d.description);
    io.id(HardPointer, look.arrow);
    io.bd(look.arrowSize);
    io.text(d.defaultText);
    io.id(HardPointer, look.textStyle);
    io.bs(look.leftAttachment);
    io.bs(look.rightAttachment);
    io.bs(look.textAngleType);
    io.bs(look.textAlignment);
    io.color(look.textColor);
    io.bd(d.textHeight);
    io.b(look.textFrame);
    io.b(d.alwaysLeft);
    io.bd(d.alignSpace);
    io.id(HardPointer, look.block);
    io.color(look.blockColor);
    io.bd(look.blockScale);
    io.b(d.useBlockScale);
    io.bd(look.blockRotation);
    io.b(d.useBlockRotation);
    io.bs(look.blockConnection);
    io.bd(look.scale);
    io.b(look.annotative);
    io.b(d.changed);
    io.bd(d.breakSize);
    // Added by later versions at the end, so an older record simply stops before them and the
    // fields keep their values.
    if (io.since(vR2010)) {
        io.bs(look.attachmentDirection);
        io.bs(look.topAttachment);
        io.bs(look.bottomAttachment);
    }
    if (io.since(vR2013))
        io.b(look.extendToText);
}

} // namespace dwg
