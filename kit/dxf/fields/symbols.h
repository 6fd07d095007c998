/*
 * Exchanges symbol tables and their records, such as layers, linetypes and dimension styles, with
 * DXF groups. Most records start with symbol, which handles the markers, the name and the flags in
 * 70, and then add their own groups, with those of later versions behind a check of the version.
 * Blocks are split: the record holds the units and the preview, while blockHead puts the flags,
 * the base point and the path into the entity BLOCK. Dimension styles are driven by a table of
 * codes instead of single calls.
 */
#pragma once

#include "kit/db/dim_vars.h"
#include "kit/dxf/fields/views.h"

namespace dxf {

/// By OdDbTableType.
inline constexpr const char* kTableNames[] = {"BLOCK_RECORD", "LAYER", "STYLE", "LTYPE",   "VIEW",
                                              "UCS",          "VPORT", "APPID", "DIMSTYLE"};

// A bit of group 70 which symbol and blockHead both use, so other flags must stay clear of it.
inline constexpr int kDependent = 16;

template <class Io> void exchange(Io& io, Of<Io, SymbolTableData>& d) {
    io.marker("AcDbSymbolTable");
    // Group 70 is a 16-bit number, so a table of 40000 records is written with 32767. The count
    // can therefore be lower than the number of records that follow.
    io.constant(70, std::min<size_t>(io.living(d.records).size(), INT16_MAX));
    if (d.type == Table::DimStyle && io.knows(vR2000))
        io.marker("AcDbDimStyleTable");
}

// Stands apart from symbol for block records, whose 70 holds the units and not flags.
template <class Io> void symbolName(Io& io, Of<Io, SymbolData>& d, const char* marker) {
    io.marker("AcDbSymbolTableRecord");
    io.marker(marker);
    io.ownName(2, d);
}

// Each bit pairs a value with a field, and group 70 holds their sum: a layer that is frozen and
// locked has 1 + 4 = 5, and 21 if it is dependent as well.
template <class Io, class... Bits> void symbol(Io& io, Of<Io, SymbolData>& d, const char* marker, Bits... bits) {
    symbolName(io, d, marker);
    flags(io, 70, 0, bit(kDependent, d.dependent), bits...);
}

template <class Io> void exchange(Io& io, Of<Io, BlockRecordData>& d) {
    symbolName(io, d, "AcDbBlockTableRecord");
    if (!io.knows(vR2000))
        return;
    io.field(340, d.layout);
    io.bytes(310, d.preview);
    if (!io.knows(vR2007))
        return;
    io.field(70, d.units);
    fields(io, 280, d.explodable, d.scaleUniformly);
}

/// What the entity BLOCK tells of its block.
template <class Io> void blockHead(Io& io, Of<Io, BlockRecordData>& d) {
    constexpr int kHasAttributes = 2;
    // Found out from the entities and not stored. A block with a layout never gets the flag, even
    // if it holds attribute definitions.
    const bool hasAttributes =
        d.layout.isNull() && std::any_of(d.entities.begin(), d.entities.end(),
                                         [](OdDbObjectId id) { return id.data<AttributeDefinitionData>() != nullptr; });
    io.marker("AcDbBlockBegin");
    io.ownName(2, d);
    // The derived flag goes in as the starting value because no field belongs to it. An anonymous
    // block with attribute definitions gives 2 + 1 = 3.
    flags(io, 70, hasAttributes ? kHasAttributes : 0, bit(1, d.anonymous), bit(4, d.isXref), bit(8, d.isOverlay),
          bit(kDependent, d.dependent));
    io.field(10, d.basePoint);
    if (!io.knows(vR12))
        return;
    // The name is written a second time under 3. A reader turns to it only when 2 gave no name, so
    // it can't replace one already read.
    if (!Io::kReading || d.name.isEmpty())
        io.ownName(3, d);
    io.field(1, d.xrefPath);
    if (io.knows(vR2000)) {
        io.optional(4, d.description, {});
        io.optional(71, d.xrefUnloaded, false);
    }
}

template <class Io> void exchange(Io& io, Of<Io, BlockBeginData>& d) {
    // The entity has no data of its own here; everything goes to or comes from the record of its
    // block.
    blockHead(io, io.blockOf(d));
}

template <class Io> void exchange(Io& io, Of<Io, BlockEndData>&) {
    io.marker("AcDbBlockEnd");
}

template <class Io> void exchange(Io& io, Of<Io, LayerData>& d) {
    symbol(io, d, "AcDbLayerTableRecord", bit(1, d.frozen), bit(2, d.frozenInNewViewports), bit(4, d.locked));
    // The sign tells whether the layer is off: -5 is colour 5 on a layer that is off.
    const int index = io.value(62, int16_t(d.off ? -d.color.colorIndex() : d.color.colorIndex()));
    io.set(d.off, index < 0);
    // An index of 0 or beyond 255 isn't a colour of its own for a layer and becomes 7, so -300
    // gives a layer that is off with colour 7. This must precede the true colour, which it would
    // otherwise overwrite.
    io.set(d.color, OdCmEntityColor::fromIndex(index == 0 || std::abs(index) > 255 ? 7 : std::abs(index)));
    trueColor(io, 420, d.color);
    io.name(6, Table::Linetype, d.linetype, "Continuous");
    if (!io.knows(vR2000))
        return;
    io.optional(290, d.plottable, true);
    io.field(370, d.lineWeight);
    io.field(390, d.plotStyle);
    if (io.knows(vR2007))
        io.optional(347, d.material, {});
}

template <class Io> void dash(Io& io, Of<Io, LinetypeData::Dash>& d) {
    io.field(49, d.length);
    // Before R13 a dash is only a length, without shapes or texts.
    if (!io.knows(vR13))
        return;
    io.field(74, d.flags);
    // Without flags the dash is a plain stroke or gap, and no groups for a shape or text follow.
    if (d.flags == 0)
        return;
    io.field(75, d.shapeNumber);
    io.field(340, d.style);
    io.field(46, d.scale);
    angle(io, 50, d.rotation);
    fields(io, 44, d.offset.x, d.offset.y);
    if (d.flags & LinetypeData::HasText)
        io.field(9, d.text);
}

template <class Io> void exchange(Io& io, Of<Io, LinetypeData>& d) {
    symbol(io, d, "AcDbLinetypeTableRecord");
    io.field(3, d.description);
    io.field(72, d.alignment);
    io.constant(73, d.dashes.size());
    io.field(40, d.patternLength);
    // The length in 49 begins each dash, so the groups up to the next 49 belong to it.
    io.list(49, d.dashes, [&](auto& one) { dash(io, one); });
}

template <class Io> void exchange(Io& io, Of<Io, TextStyleData>& d) {
    symbol(io, d, "AcDbTextStyleTableRecord", bit(1, d.isShapeFile), bit(4, d.vertical));
    fields(io, 40, d.height, d.widthFactor);
    angle(io, 50, d.oblique);
    io.field(71, d.generation);
    io.field(42, d.lastHeight);
    fields(io, 3, d.font, d.bigFont);
}

// Both ends of the codes and of the versions are included. Without an upper version the range
// stays valid up to the current one.
struct CodeRange {
    int first, last;
    DwgVersion since, until = kDHL_CURRENT;
};

// The versions limit only what is written; a reader accepts each of these codes from any file. The
// arrow names in 5 to 7 are missing because they are exchanged separately. The ranges ascend, and
// so do the written codes.
inline constexpr CodeRange kDimStyleCodes[] = {
    {3, 4, vR12},           {40, 48, vR12},         {49, 50, vR2007},   {69, 70, vR2007},   {71, 78, vR12},
    {79, 79, vR2000},       {90, 90, vR2007},       {140, 147, vR12},   {148, 148, vR2000}, {170, 178, vR12},
    {179, 179, vR2000},     {270, 270, vR13, vR14}, {271, 275, vR13},   {276, 279, vR2000}, {280, 286, vR13},
    {287, 287, vR13, vR14}, {288, 288, vR13},       {289, 289, vR2000}, {290, 290, vR2007}, {294, 294, vR2010},
    {340, 340, vR13},       {341, 344, vR2000},     {345, 347, vR2007}, {371, 372, vR2000}};

template <class Io> void exchange(Io& io, Of<Io, DimStyleData>& d) {
    symbol(io, d, "AcDbDimStyleTableRecord");
    if (io.version() <= vR14) {
        // Up to R14 the arrows are names: dimblk has 5, dimblk1 6 and dimblk2 7.
        int code = 5;
        for (auto* arrow : {&d.vars.dimblk, &d.vars.dimblk1, &d.vars.dimblk2})
            io.arrowName(code++, *arrow);
    }
    for (const OdCmColor* color : {&d.vars.dimclrd, &d.vars.dimclre, &d.vars.dimclrt, &d.vars.dimtfillclr})
        noteNearestIndex(io, *color);
    if constexpr (!Io::kReading)
        if (io.knows(vR2010) && hasSubUnits(d.vars))
            io.note(OdDbNotices::Converted, "later settings of a dimension style to the default");
    for (const CodeRange& range : kDimStyleCodes) {
        for (int code = range.first; code <= range.last; ++code) {
            if constexpr (Io::kReading) {
                // A code that the file lacks leaves the variable at the value it had.
                if (io.present(code))
                    setDimVar(d.vars, io.takeBuffer(code));
            } else if (io.knows(range.since) && io.version() <= range.until) {
                // A variable that refers to no object is left out instead of being written as a
                // null reference.
                if (const OdResBuf group = dimVar(d.vars, code); group.value() != OdResBuf::Value(OdDbObjectId()))
                    io.buffer(group);
            }
        }
    }
}

template <class Io> void exchange(Io& io, Of<Io, ViewData>& d) {
    symbol(io, d, "AcDbViewTableRecord", bit(1, d.isPaperSpace));
    viewFields(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, ViewportRecordData>& d) {
    symbol(io, d, "AcDbViewportTableRecord");
    tileFields(io, d);
}

template <class Io> void exchange(Io& io, Of<Io, UcsData>& d) {
    symbol(io, d, "AcDbUCSTableRecord");
    fields(io, 10, d.ucs.origin, d.ucs.xAxis, d.ucs.yAxis);
    // Older files hold only the origin and the two axes, in 10 to 12.
    if (!io.knows(vR2000))
        return;
    io.field(79, d.ucs.orthographic);
    io.field(146, d.ucs.elevation);
    ucsReferences(io, d.ucs);
}

template <class Io> void exchange(Io& io, Of<Io, RegAppData>& d) {
    symbol(io, d, "AcDbRegAppTableRecord");
}

} // namespace dxf
