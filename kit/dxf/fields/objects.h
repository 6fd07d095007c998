/*
 * Describes the groups of objects that are not drawn, such as dictionaries, layouts, styles and
 * definitions, for reading and writing alike. The overload of exchange is chosen by the type of
 * the record; a layout first passes through the one for plot settings. Where a code has several
 * meanings in one object, subclasses, limits such as upTo and the order of the calls keep them
 * apart.
 */
#pragma once

#include "kit/dxf/fields/views.h"

namespace dxf {

template <class Io> void exchange(Io& io, Of<Io, DictionaryData>& d) {
    io.marker("AcDbDictionary");
    if (io.knows(vR14))
        io.optional(280, d.hardOwner, false);
    if (io.knows(vR2000))
        io.field(281, d.cloning);
    io.list(3, d.entries, [&](auto& entry) {
        // The writer drops entries whose object is no longer living, name included. The reader
        // keeps them, as the objects may not be there yet.
        if (!Io::kReading && !io.isLiving(entry.object))
            return;
        io.field(3, entry.name);
        // The reader accepts whichever code the entry has; the writer chooses 360 for a hard owner
        // and 350 otherwise.
        io.field(io.present(360, d.hardOwner) ? 360 : 350, entry.object);
    });
    if (auto* withDefault = d.template as<DictionaryWithDefaultData>()) {
        io.marker("AcDbDictionaryWithDefault");
        io.field(340, withDefault->defaultEntry);
    }
}

template <class Io> void exchange(Io& io, Of<Io, DictionaryVarData>& d) {
    io.marker("DictionaryVariables");
    io.field(280, d.schema);
    io.field(1, d.value);
}

template <class Io> void exchange(Io& io, Of<Io, XrecordData>& d) {
    io.marker("AcDbXrecord");
    if constexpr (Io::kReading) {
        // The items may have any code, 280 included, so this record is read by position. Cloning
        // is taken from group 280 only if that comes straight after the marker; a later one is an
        // item.
        io.skipPast("AcDbXrecord");
        if (io.version() >= vR2000 && io.comesFirst(280))
            io.field(280, d.cloning);
    } else if (io.knows(vR2000)) {
        io.field(280, d.cloning);
    }
    // Code 1001 starts extended data in DXF, so such items cannot stay plain groups of the record.
    if constexpr (!Io::kReading)
        if (findGroup(d.items, 1001))
            io.note(OdDbNotices::Converted, "groups of an XRECORD to extended data");
    io.buffers(d.items);
}

// A placeholder has no groups of its own.
template <class Io> void exchange(Io&, Of<Io, PlaceholderData>&) {}

template <class Io> void exchange(Io& io, Of<Io, GroupData>& d) {
    io.marker("AcDbGroup");
    io.field(300, d.description);
    fields(io, 70, d.unnamed, d.selectable);
    // The reference binds to a list returned by value as well as to the member itself, and gives
    // each() a name to work on.
    auto&& members = io.living(d.members);
    io.each(340, members);
}

template <class Io> void exchange(Io& io, Of<Io, ScaleData>& d) {
    io.marker("AcDbScale");
    io.constant(70, 0);
    io.field(300, d.name);
    fields(io, 140, d.paperUnits, d.drawingUnits);
    io.field(290, d.isUnitScale);
}

template <class Io> void exchange(Io& io, Of<Io, ColorData>& d) {
    io.marker("AcDbColor");
    color(io, 62, 420, d.color);
}

template <class Io> void exchange(Io& io, Of<Io, PlotSettingsData>& d) {
    // The layout uses codes 1, 70 and 76 again for other values, so each half is tied to its own
    // subclass.
    io.subclass("AcDbPlotSettings", [&] {
        fields(io, 1, d.pageSetupName, d.device);
        io.field(4, d.mediaName);
        io.field(6, d.viewName);
        // Ten values fill codes 40 to 49, ending with the lower window corner. The upper corner
        // therefore goes on at 140 and 141, with the scale under 142 and 143. Inserting a value
        // would shift the codes of those behind it.
        fields(io, 40, d.marginLeft, d.marginBottom, d.marginRight, d.marginTop, d.paperWidth, d.paperHeight,
               d.origin.x, d.origin.y, d.windowMin.x, d.windowMin.y);
        fields(io, 140, d.windowMax.x, d.windowMax.y, d.scaleNumerator, d.scaleDenominator);
        io.field(70, d.flags);
        fields(io, 72, d.paperUnits, d.rotation, d.plotType);
        io.field(7, d.styleSheet);
        io.field(75, d.scaleType);
        io.field(147, d.scaleFactor);
        if (io.knows(vR2004))
            fields(io, 76, d.shadeMode, d.shadeQuality, d.shadeDpi);
        fields(io, 148, d.imageOrigin.x, d.imageOrigin.y);
        if (io.knows(vR2007))
            io.optional(333, d.shadeStyle, {});
    });
}

template <class Io> void exchange(Io& io, Of<Io, LayoutData>& d) {
    // The cast selects the overload for plot settings; without it this function would call itself.
    exchange(io, static_cast<Of<Io, PlotSettingsData>&>(d));
    io.subclass("AcDbLayout", [&] {
        io.field(1, d.name);
        fields(io, 70, d.layoutFlags, d.tabOrder);
        fields(io, 10, d.limitsMin, d.limitsMax, d.insertionBase);
        fields(io, 14, d.extentsMin, d.extentsMax);
        io.field(146, d.ucs.elevation);
        io.field(13, d.ucs.origin);
        fields(io, 16, d.ucs.xAxis, d.ucs.yAxis);
        io.field(76, d.ucs.orthographic);
        io.field(330, d.block);
        io.optional(331, d.activeViewport, {});
        ucsReferences(io, d.ucs);
    });
}

template <class Io> void exchange(Io& io, Of<Io, MlineStyleData>& d) {
    io.marker("AcDbMlineStyle");
    io.field(2, d.name);
    io.field(70, d.flags);
    io.field(3, d.description);
    // The elements have colours under 62 and 420 too. Stopping at the first 49 keeps the colour of
    // an element from being taken for a missing fill colour.
    io.upTo(49, [&] { color(io, 62, 420, d.fillColor); });
    angle(io, 51, d.startAngle);
    angle(io, 52, d.endAngle);
    io.constant(71, d.elements.size());
    // Group 49 opens each element, so the offset has to come first.
    io.list(49, d.elements, [&](auto& element) {
        io.field(49, element.offset);
        color(io, 62, 420, element.color);
        io.linetypeName(element.linetype);
    });
}

template <class Io> void exchange(Io& io, Of<Io, MLeaderStyleData>& d) {
    // The look is the same data that a multileader carries, but many of its codes differ here, so
    // the two lists cannot be merged.
    auto& look = d.look;
    io.marker("AcDbMLeaderStyle");
    if (io.knows(vR2010))
        io.constant(179, 2);
    fields(io, 170, look.contentType, d.drawOrder, d.leaderOrder);
    io.field(90, d.maxPoints);
    fields(io, 40, d.firstAngle, d.secondAngle);
    io.field(173, look.leaderType);
    colorWord(io, 91, look.lineColor);
    io.field(340, look.linetype);
    io.field(92, look.lineWeight);
    io.field(290, look.landing);
    io.field(42, d.landingGap);
    io.field(291, look.dogleg);
    io.field(43, look.landingDistance);
    io.field(3, d.description);
    io.optional(341, look.arrow, {});
    io.field(44, look.arrowSize);
    io.field(300, d.defaultText);
    io.field(342, look.textStyle);
    io.field(174, look.leftAttachment);
    io.field(178, look.rightAttachment);
    fields(io, 175, look.textAngleType, look.textAlignment);
    colorWord(io, 93, look.textColor);
    io.field(45, d.textHeight);
    io.field(292, look.textFrame);
    io.field(297, d.alwaysLeft);
    io.field(46, d.alignSpace);
    io.optional(343, look.block, {});
    colorWord(io, 94, look.blockColor);
    // The codes of the scale are not consecutive, 47, 49 and 140, so fields() cannot handle them.
    io.field(47, look.blockScale.x);
    io.field(49, look.blockScale.y);
    io.field(140, look.blockScale.z);
    io.field(293, d.useBlockScale);
    io.field(141, look.blockRotation);
    io.field(294, d.useBlockRotation);
    io.field(177, look.blockConnection);
    io.field(142, look.scale);
    // These are groups 295 and 296; 297 is already taken by alwaysLeft above.
    fields(io, 295, d.changed, look.annotative);
    io.field(143, d.breakSize);
    if (io.knows(vR2010))
        fields(io, 271, look.attachmentDirection, look.bottomAttachment, look.topAttachment);
    if (io.knows(vR2013))
        io.field(298, look.extendToText);
}

template <class Io> void exchange(Io& io, Of<Io, ImageDefinitionData>& d) {
    io.marker("AcDbRasterImageDef");
    io.constant(90, 0);
    io.field(1, d.path);
    fields(io, 10, d.size, d.pixelSize);
    fields(io, 280, d.loaded, d.units);
}

template <class Io> void exchange(Io& io, Of<Io, UnderlayDefinitionData>& d) {
    io.marker("AcDbUnderlayDefinition");
    fields(io, 1, d.path, d.item);
}

template <class Io> void exchange(Io& io, Of<Io, SortentsTableData>& d) {
    io.marker("AcDbSortentsTable");
    io.field(330, d.block);
    io.list(331, d.entries, [&](auto& entry) {
        // An entity and its sort handle are left out together, so the pairs of 331 and 5 stay
        // matched.
        if (!Io::kReading && !io.isLiving(entry.entity))
            return;
        io.field(331, entry.entity);
        io.handle(5, entry.sortHandle);
    });
}

template <class Io> void exchange(Io& io, Of<Io, SpatialFilterData>& d) {
    io.marker("AcDbFilter");
    io.marker("AcDbSpatialFilter");
    counted(io, 70, 10, d.points);
    io.field(210, d.normal);
    io.field(11, d.origin);
    fields(io, 71, d.enabled, d.frontClipOn);
    // The distance shares code 40 with the matrices below. Group 72 tells whether the first 40 is
    // the distance; if it were ignored, each matrix value would move by one place.
    if (d.frontClipOn)
        io.field(40, d.frontClip);
    io.field(73, d.backClipOn);
    if (d.backClipOn)
        io.field(41, d.backClip);
    // Both matrices use code 40 with nothing between them, so their order alone tells them apart.
    io.each(40, d.inverseInsert);
    io.each(40, d.toBoundary);
}

} // namespace dxf
