/*
 * Passes single-line texts, multiline texts, attributes with their definitions, and tolerances
 * through a reader or a writer, field by field in the order of the file. Single-line text has two
 * layouts: up to R14 all fields are stored, and from 2000 on a byte of flags tells which ones are
 * left out. Tagged texts begin with the single-line layout and from 2018 on can hold a whole
 * multiline text, which goes through the same exchange as one that stands alone.
 */
#pragma once

#include "kit/dwg/fields/common.h"

namespace dwg {

template <class Io> void oldText(Io& io, Of<Io, TextData>& d) {
    io.bd(d.elevation);
    io.rd(d.position);
    io.rd(d.alignment);
    io.bd(d.normal);
    io.bd(d.thickness);
    io.bd(d.oblique);
    io.bd(d.rotation);
    io.bd(d.height);
    io.bd(d.widthFactor);
    io.text(d.text);
    io.bs(d.generation);
    io.bs(d.horizontalMode);
    io.bs(d.verticalMode);
}

template <class Io> void exchange(Io& io, Of<Io, TextData>& d) {
    io.id(HardPointer, d.style);
    if (io.until(vR14))
        return oldText(io, d);
    enum { Elevation = 1, Alignment = 2, Oblique = 4, Rotation = 8, Width = 16, Generation = 32 };
    enum { Horizontal = 64, Vertical = 128 };
    // A bit in the file marks a field that is left out because it has its default, so the inverted
    // value has a bit for each field that is present. For a text where only the rotation differs
    // from its default the byte is 255 - 8 = 247, and after the inversion only Rotation passes the
    // tests below.
    const uint32_t stored = ~io.rc(packed({{Elevation, d.elevation == 0},
                                           {Alignment, d.elevation == 0 && d.alignment == OdGePoint2d()},
                                           {Oblique, d.oblique == 0},
                                           {Rotation, d.rotation == 0},
                                           {Width, d.widthFactor == 1},
                                           {Generation, d.generation == 0},
                                           {Horizontal, d.horizontalMode == 0},
                                           {Vertical, d.verticalMode == 0}}));
    if (stored & Elevation)
        io.rd(d.elevation);
    // The position must come before the alignment point, which is exchanged with reference to it.
    io.rd(d.position);
    if (stored & Alignment)
        nearPoint(io, d.alignment, d.position);
    normal(io, d.normal);
    thickness(io, d.thickness);
    if (stored & Oblique)
        io.rd(d.oblique);
    if (stored & Rotation)
        io.rd(d.rotation);
    io.rd(d.height);
    if (stored & Width)
        io.rd(d.widthFactor);
    io.text(d.text);
    if (stored & Generation)
        io.bs(d.generation);
    if (stored & Horizontal)
        io.bs(d.horizontalMode);
    if (stored & Vertical)
        io.bs(d.verticalMode);
}

template <class Io> void textBackground(Io& io, Of<Io, MTextData>& d) {
    const int32_t flags = io.bl(int32_t(d.background->flags));
    // Without flags nothing follows, and the text gets no background part.
    if (flags == 0)
        return;
    auto& background = io.part(d.background);
    io.set(background.flags, flags);
    // A frame without a fill has further values only since 2018. With Frame alone, a 2013 file
    // ends here, while a 2018 file goes on with scale, color and transparency.
    if (!(flags & d.Fill) && !(flags & d.Frame && io.since(vR2018)))
        return;
    io.bd(background.scale);
    io.color(background.color);
    io.bl(background.transparency);
}

/// Since 2018: a copy of the values above, and the columns.
template <class Io> void textColumns(Io& io, Of<Io, MTextData>& d) {
    constexpr int kDynamic = 2;
    io.bs(4);
    io.b(true);
    io.handle(HardPointer, 0);
    io.bl(int(d.attachment));
    // The repeated values go through temporaries: a reader must consume them to reach the columns,
    // but they don't replace what was read before.
    io.bd(OdGeVector3d(d.direction));
    io.bd(OdGePoint3d(d.location));
    for (double value : {d.width, d.height, d.actualWidth, d.actualHeight})
        io.bd(value);
    const int16_t type = io.bs(int16_t(d.columns->type));
    if (type == 0)
        return;
    auto& columns = io.part(d.columns);
    io.set(columns.type, type);
    // Dynamic columns without automatic height each have their own height, so the length of that
    // list is written as the count. Three heights give a count of 3 and three reals at the end; a
    // reader takes the length of the list from the count.
    const bool byHeights = type == kDynamic && !columns.autoHeight;
    io.set(columns.count, io.bl(byHeights ? int32_t(columns.heights.size()) : int32_t(columns.count)));
    io.bd(columns.width);
    io.bd(columns.gutter);
    io.b(columns.autoHeight);
    io.b(columns.flowReversed);
    if (type == kDynamic && !columns.autoHeight)
        bds(io, columns.heights, Io::kReading ? size_t(columns.count) : columns.heights.size());
}

template <class Io> void exchange(Io& io, Of<Io, MTextData>& d) {
    io.bd(d.location);
    io.bd(d.normal);
    io.bd(d.direction);
    io.bd(d.width);
    if (io.since(vR2007))
        io.bd(d.height);
    io.bd(d.textHeight);
    io.bs(d.attachment);
    io.bs(d.flowDirection);
    io.bd(d.actualHeight);
    io.bd(d.actualWidth);
    io.text(d.text);
    io.id(HardPointer, d.style);
    if (io.since(vR2000)) {
        io.bs(d.lineSpacingStyle);
        io.bd(d.lineSpacingFactor);
        io.b(false);
    }
    if (io.since(vR2004))
        textBackground(io, d);
    // A writer always sets this mark. If a reader finds it unset, no copy and no columns follow.
    if (io.since(vR2018) && io.b(true))
        textColumns(io, d);
}

template <class Io> void multilineAttribute(Io& io, Of<Io, MTextData>& text) {
    if constexpr (Io::kReading) {
        entityStart(io, text);
        // The text inside an attribute is kept without an owner. A writer can't change the record,
        // so it clears the owner in a copy of the entity's data.
        text.owner = {};
    } else {
        EntityData start = text;
        start.owner = {};
        entityStart(io, start);
    }
    exchange(io, text);
    // A writer puts 0 here, so the block runs only on reading. It consumes the annotation data and
    // drops them, which keeps the fields after them in place.
    if (const size_t size = io.bs(size_t())) {
        QByteArray annotation;
        io.bytes(annotation, size);
        io.handle(HardPointer, 0);
        io.bs(0);
    }
}

template <class Io> void exchange(Io& io, Of<Io, TaggedTextData>& d) {
    enum { SingleLine = 1, MultilineAttribute = 2, MultilineDefinition = 4 };
    exchange(io, static_cast<Of<Io, TextData>&>(d));
    if (io.since(vR2010))
        io.rc(0);
    const int multiline = d.kind == OdDbKind::Attribute ? MultilineAttribute : MultilineDefinition;
    // A value above 1 announces an embedded text. A writer tells attributes (2) from definitions
    // (4), but a reader accepts either for both kinds.
    if (io.since(vR2018) && io.rc(d.multiline ? int(multiline) : int(SingleLine)) > SingleLine)
        multilineAttribute(io, io.part(d.multiline));
    io.text(d.tag);
    io.bs(d.fieldLength);
    io.rc(d.flags);
    if (io.since(vR2007))
        io.b(d.lockPosition);
}

template <class Io> void exchange(Io& io, Of<Io, AttributeDefinitionData>& d) {
    parent(io, d);
    if (io.since(vR2010))
        io.rc(0);
    io.text(d.prompt);
}

template <class Io> void exchange(Io& io, Of<Io, ToleranceData>& d) {
    if (io.until(vR14)) {
        io.bs(0);
        io.bd(OdGeVector2d()); // height and gap, which the style has too
    }
    io.bd(d.location);
    io.bd(d.direction);
    io.bd(d.normal);
    io.text(d.text);
    io.id(HardPointer, d.style);
}

} // namespace dwg
