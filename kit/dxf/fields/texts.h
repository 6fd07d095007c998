/*
 * Maps texts, paragraph texts, attributes and tolerances to their groups, with the same templates
 * for reading and writing; Io::kReading separates the few steps that differ. The exchange()
 * overloads handle whole records and build on the functions before them: textLine() serves plain
 * texts and attributes, paragraphs() a paragraph text and the one embedded in an attribute. Codes
 * recur with other meanings within a record, so the order of calls and the limits set by upTo(),
 * from() and within() matter.
 */
#pragma once

#include "kit/dxf/fields/field_io.h"
#include "kit/ge/matrix.h"

namespace dxf {

inline constexpr int kEmbeddedObject = 101;

template <class Io> void textLine(Io& io, Of<Io, TextData>& d) {
    io.marker("AcDbText");
    thickness(io, d.thickness);
    planePoint(io, 10, d.position, d.elevation);
    io.field(40, d.height);
    io.field(1, d.text);
    optionalAngle(io, 50, d.rotation);
    io.optional(41, d.widthFactor, 1);
    optionalAngle(io, 51, d.oblique);
    io.name(7, Table::TextStyle, d.style, "Standard");
    io.optional(71, d.generation, 0);
    io.optional(72, d.horizontalMode, TextData::Left);
    // The vertical mode counts here though its own group comes later, in the callers. A text that
    // is aligned horizontally but has no second point takes its position for it.
    if (io.present(11, d.horizontalMode || d.verticalMode || d.alignment != OdGePoint2d()))
        pointAt(io, 11, d.alignment, d.elevation);
    else if (d.horizontalMode)
        io.set(d.alignment, d.position);
    normal(io, d.normal);
}

template <class Io> void exchange(Io& io, Of<Io, TextData>& d) {
    textLine(io, d);
    // The marker comes twice in a text. The vertical mode stays out of textLine() because its code
    // differs: 73 here, but 74 in attributes, where 73 is the field length.
    io.marker("AcDbText");
    if (io.knows(vR12))
        io.optional(73, d.verticalMode, TextData::Baseline);
}

template <class Io> void textBackground(Io& io, Of<Io, MTextData::Background>& d) {
    io.field(90, d.flags);
    color(io, 63, 421, d.color);
    io.field(45, d.scale);
    io.field(441, d.transparency);
}

template <class Io> void paragraphs(Io& io, Of<Io, MTextData>& d) {
    io.field(10, d.location);
    fields(io, 40, d.textHeight, d.width);
    io.optional(42, d.actualWidth, 0);
    io.optional(43, d.actualHeight, 0);
    if (io.knows(vR2007))
        io.field(46, d.height);
    fields(io, 71, d.attachment, d.flowDirection);
    io.longText(d.text);
    io.name(7, Table::TextStyle, d.style, "Standard");
    normal(io, d.normal);
    if constexpr (Io::kReading) {
        // The direction comes as an angle or as a vector, and the later one wins. The angle lies
        // in the plane of the normal, which must be read before: 90 degrees with the normal (0, 0,
        // 1) give (0, 1, 0).
        if (io.comesLast(50, 11)) {
            const OdGeVector3d inPlane(OdGeVector2d::fromAngle(odToRadians(io.value(50, 0.0))));
            d.direction = OdGeMatrix3d::planeToWorld(d.normal) * inPlane;
            // Uses up the vector that lost, or the check for 11 below would put it over the
            // direction just found.
            io.constant(11, 0);
        }
        if (io.facts().wrapsNoTexts)
            d.actualWidth = std::exchange(d.width, 0);
    }
    if (io.present(11, d.direction != OdGeVector3d(1, 0, 0)))
        io.field(11, d.direction);
    if (io.knows(vR2000)) {
        io.field(73, d.lineSpacingStyle);
        io.field(44, d.lineSpacingFactor);
    }
    if (io.knows(vR2004) && io.present(90, bool(d.background)))
        textBackground(io, io.part(d.background));
}

template <class Io> void textColumns(Io& io, Of<Io, MTextData>& text, Of<Io, MTextData::Columns>& d) {
    io.constant(70, 1);
    // Against paragraphs(), 10 and 11 have changed places: there 10 is the location and 11 the
    // direction.
    io.constant(10, text.direction);
    io.constant(11, text.location);
    io.constant(40, text.width);
    io.constant(41, text.height);
    fields(io, 42, text.actualWidth, text.actualHeight);
    fields(io, 71, d.type, d.count);
    fields(io, 44, d.width, d.gutter);
    fields(io, 73, d.autoHeight, d.flowReversed);
    io.each(46, d.heights);
}

template <class Io> void exchange(Io& io, Of<Io, MTextData>& d) {
    io.marker("AcDbMText");
    // The limit keeps the codes of the columns apart from those of the text: 44 is the line
    // spacing factor before the embedded object and the column width in it.
    io.upTo(kEmbeddedObject, [&] { paragraphs(io, d); });
    if (io.knows(vR2018) && io.present(kEmbeddedObject, d.columns->type != 0))
        io.from(kEmbeddedObject, "Embedded Object", [&] { textColumns(io, d, io.part(d.columns)); });
}

template <class Io> void multilineAttribute(Io& io, Of<Io, TaggedTextData>& d, const char* marker) {
    io.within(marker, [&] {
        io.upTo(kEmbeddedObject, [&] {
            io.constant(71, d.kind == OdDbKind::Attribute ? 2 : 4);
            io.constant(72, 0);
            io.constant(11, OdGePoint3d(d.alignment, d.elevation));
        });
    });
    io.from(kEmbeddedObject, "Embedded Object", [&] { paragraphs(io, io.part(d.multiline)); });
}

template <class Io> void exchange(Io& io, Of<Io, TaggedTextData>& d) {
    auto* definition = d.template as<AttributeDefinitionData>();
    const char* marker = definition ? "AcDbAttributeDefinition" : "AcDbAttribute";
    // These groups have the codes of the line's own, so the reader takes them away first.
    if (Io::kReading && io.present(kEmbeddedObject, false))
        multilineAttribute(io, d, marker);
    textLine(io, d);
    io.marker(marker);
    // Code 280 occurs twice: as a constant 0 before the tag, and as the lock position after it.
    // The limit at group 2 keeps the first from taking the second.
    if (io.knows(vR2010))
        io.upTo(2, [&] { io.constant(280, 0); });
    if (definition)
        io.field(3, definition->prompt);
    io.field(2, d.tag);
    // For versions before R13 an invisible attribute gets the Invisible bit added in group 70;
    // later ones get the flags as they are.
    const bool isHiddenByFlag = d.invisible && !io.knows(vR13);
    io.set(d.flags, io.value(70, d.flags | (isHiddenByFlag ? TaggedTextData::Invisible : 0)));
    io.optional(73, d.fieldLength, 0);
    if (io.knows(vR12))
        io.optional(74, d.verticalMode, TextData::Baseline);
    if (io.knows(vR2007))
        io.field(280, d.lockPosition);
    if (!Io::kReading && io.knows(vR2018) && d.multiline)
        multilineAttribute(io, d, marker);
}

template <class Io> void exchange(Io& io, Of<Io, ToleranceData>& d) {
    io.marker("AcDbFcf");
    io.name(3, Table::DimStyle, d.style, "Standard");
    io.field(10, d.location);
    io.field(1, d.text);
    normal(io, d.normal);
    io.optional(11, d.direction, {1, 0, 0});
}

} // namespace dxf
