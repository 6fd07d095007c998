/*
 * Passes views, viewports, coordinate systems, plot settings and layouts through a reader or a
 * writer, in the order of the file. Named views and the tiles of model space share their first
 * part, and several records share the axes of a coordinate system and the lighting. Some
 * references can't be followed while objects are still being read: plot settings need the name of
 * a view, and a layout puts its overall viewport first in the block. Both queue a step in
 * io.later, which works on the record through a reference.
 */
#pragma once

#include "kit/db/accessors/layout.h"
#include "kit/dwg/fields/blocks.h"

namespace dwg {

// The references to the base and the named system are left to the callers, because their order
// varies: a view has the base first, while both kinds of viewport have the named one first.
template <class Io> void ucsAxes(Io& io, Of<Io, CoordinateSystemData>& d) {
    io.bd(d.origin);
    io.bd(d.xAxis);
    io.bd(d.yAxis);
    io.bd(d.elevation);
    io.bs(d.orthographic);
}

template <class Io> void lighting(Io& io, Of<Io, ShadingData>& d) {
    io.b(d.defaultLights);
    io.rc(d.defaultLightType);
    io.bd(d.brightness);
    io.bd(d.contrast);
    io.color(d.ambient);
}

/// What named views and the tiles of model space begin with.
template <class Io, class Data> void savedView(Io& io, Data& d) {
    io.text(d.name);
    symbolOrigin(io, d);
    auto& camera = d.camera;
    io.bd(camera.height);
    io.bd(camera.width);
    io.rd(camera.center);
    io.bd(camera.target);
    io.bd(camera.direction);
    io.bd(camera.twist);
    io.bd(camera.lensLength);
    io.bd(camera.frontClip);
    io.bd(camera.backClip);
    io.b(camera.perspective);
    io.b(camera.frontClipOn);
    io.b(camera.backClipOn);
    io.b(camera.frontClipAtEye);
    if (io.since(vR2000))
        io.rc(d.shading.renderMode);
    if (io.since(vR2007)) {
        io.id(SoftPointer, d.shading.background);
        io.id(HardPointer, d.shading.visualStyle);
        io.id(HardOwner, d.shading.sun);
        lighting(io, d.shading);
    }
}

template <class Io> void exchange(Io& io, Of<Io, ViewData>& d) {
    savedView(io, d);
    io.b(d.isPaperSpace);
    // Before 2000 the mark itself is absent, so the version must be tested first. From then on the
    // axes and both references are there only if the mark is set.
    if (io.since(vR2000) && io.b(d.hasUcs)) {
        ucsAxes(io, d.ucs);
        io.id(HardPointer, d.ucs.base);
        io.id(HardPointer, d.ucs.named);
    }
    if (io.since(vR2007)) {
        io.b(d.cameraPlottable);
        io.id(SoftPointer, d.liveSection);
    }
}

template <class Io> void exchange(Io& io, Of<Io, ViewportRecordData>& d) {
    auto& aids = d.aids;
    savedView(io, d);
    io.rd(d.lowerLeft);
    io.rd(d.upperRight);
    io.b(aids.ucsFollows);
    io.bs(aids.circleZoom);
    io.b(aids.fastZoom);
    io.b(aids.iconVisible);
    io.b(aids.iconAtOrigin);
    io.b(aids.gridOn);
    io.rd(aids.gridSpacing);
    io.b(aids.snapOn);
    io.b(aids.isometricSnap);
    io.bs(aids.isometricPlane);
    io.bd(aids.snapAngle);
    io.rd(aids.snapBase);
    io.rd(aids.snapSpacing);
    if (io.since(vR2000)) {
        io.b(false);
        io.b(aids.ucsPerViewport);
        ucsAxes(io, d.ucs);
        io.id(HardPointer, d.ucs.named);
        io.id(HardPointer, d.ucs.base);
    }
    if (io.since(vR2007)) {
        io.bs(aids.gridFlags);
        io.bs(aids.gridMajor);
    }
}

template <class Io> void exchange(Io& io, Of<Io, UcsData>& d) {
    io.text(d.name);
    symbolOrigin(io, d);
    // The shared ucsAxes doesn't fit here: files up to R14 end after the axes, and later ones have
    // another short between the elevation and the orthographic type.
    io.bd(d.ucs.origin);
    io.bd(d.ucs.xAxis);
    io.bd(d.ucs.yAxis);
    if (io.until(vR14))
        return;
    io.bd(d.ucs.elevation);
    io.bs(0);
    io.bs(d.ucs.orthographic);
    io.id(HardPointer, d.ucs.base);
    io.id(HardPointer, d.ucs.named);
}

/// The entry in the table of viewport headers.
template <class Io> void viewportHeader(Io& io) {
    // A reader only has to step over the handle, since nothing here uses the entry. A writer takes
    // it from the plan, by the handle of the viewport itself. Its place depends on the version:
    // after the size up to R14, after the clip entity in 2000, and nowhere from 2004 on.
    if constexpr (Io::kReading)
        io.handle();
    else
        io.handle(HardPointer, io.plan.viewportHeaders().entryOf(io.own));
}

template <class Io> void exchange(Io& io, Of<Io, ViewportData>& d) {
    io.bd(d.center);
    io.bd(d.width);
    io.bd(d.height);
    // These versions have only the center and the size among the fields, so the mark for a
    // viewport that is off has no place and its loss is noted.
    if (io.until(vR14)) {
        if constexpr (!Io::kReading)
            if (d.off)
                io.note(OdDbNotices::Lost, "mark of a viewport that is off");
        return viewportHeader(io); // the view is extended data
    }
    io.bd(d.camera.target);
    io.bd(d.camera.direction);
    io.bd(d.camera.twist);
    io.bd(d.camera.height);
    io.bd(d.camera.lensLength);
    io.bd(d.camera.frontClip);
    io.bd(d.camera.backClip);
    io.bd(d.aids.snapAngle);
    io.rd(d.camera.center);
    io.rd(d.aids.snapBase);
    io.rd(d.aids.snapSpacing);
    io.rd(d.aids.gridSpacing);
    io.bs(d.aids.circleZoom);
    if (io.since(vR2007))
        io.bs(d.aids.gridMajor);
    auto&& frozen = io.written(d.frozenLayers);
    // The count is an argument, so it is passed before any of the references: written from the
    // list, or read from the file to tell how many follow. The references are hard up to 2000 and
    // soft from 2004 on.
    ids(io, io.since(vR2004) ? SoftPointer : HardPointer, frozen, io.bl(frozen.size()));
    // Many settings share this one number. A writer packs them from the record; a reader ignores
    // the packed argument and spreads the number from the file over the record.
    [[maybe_unused]] const uint32_t status = io.bl(viewportStatusFlags(d));
    if constexpr (Io::kReading)
        setViewportStatusFlags(d, status);
    io.text(d.styleSheet);
    io.rc(d.shading.renderMode);
    io.b(false);
    io.b(d.aids.ucsPerViewport);
    ucsAxes(io, d.ucs);
    if (io.since(vR2004))
        io.bs(d.shadePlotMode);
    io.id(HardPointer, d.clipEntity);
    if (io.until(vR2000))
        viewportHeader(io);
    io.id(HardPointer, d.ucs.named);
    io.id(HardPointer, d.ucs.base);
    if (io.since(vR2007)) {
        lighting(io, d.shading);
        io.id(SoftPointer, d.shading.background);
        io.id(HardPointer, d.shading.visualStyle);
        io.id(SoftPointer, d.shadePlot);
        io.id(HardOwner, d.shading.sun);
    }
}

/// From 2004 on a reference takes the place of the name.
template <class Io> void plottedView(Io& io, Of<Io, PlotSettingsData>& d) {
    if constexpr (Io::kReading) {
        // The handle is read at once, to keep the place in the file, but the view may not be
        // loaded yet, so its name is fetched later. The step holds a reference to the settings,
        // which must stay where they are until it runs. If the handle leads to no view, the name
        // stays as it was.
        io.later.push_back([&d, id = io.id(HardPointer, OdDbObjectId())](const OdDbDatabase&) {
            if (const auto* view = id.template data<ViewData>())
                d.viewName = view->name;
        });
    } else {
        // A name without a view becomes a null reference. That is noted only if there was a name
        // to lose.
        const OdDbObjectId view = io.plan.database().findSymbol(OdDbTableType::View, d.viewName);
        if (view.isNull() && !d.viewName.isEmpty())
            io.note(OdDbNotices::Converted, "plot settings to ones without the name of a missing view");
        io.id(HardPointer, view);
    }
}

template <class Io> void exchange(Io& io, Of<Io, PlotSettingsData>& d) {
    io.text(d.pageSetupName);
    io.text(d.device);
    io.bs(d.flags);
    io.bd(d.marginLeft);
    io.bd(d.marginBottom);
    io.bd(d.marginRight);
    io.bd(d.marginTop);
    io.bd(d.paperWidth);
    io.bd(d.paperHeight);
    io.text(d.mediaName);
    io.bd(d.origin);
    io.bs(d.paperUnits);
    io.bs(d.rotation);
    io.bs(d.plotType);
    io.bd(d.windowMin);
    io.bd(d.windowMax);
    if (io.until(vR2000))
        io.text(d.viewName);
    io.bd(d.scaleNumerator);
    io.bd(d.scaleDenominator);
    io.text(d.styleSheet);
    io.bs(d.scaleType);
    io.bd(d.scaleFactor);
    io.bd(d.imageOrigin);
    if (io.since(vR2004)) {
        io.bs(d.shadeMode);
        io.bs(d.shadeQuality);
        io.bs(d.shadeDpi);
        plottedView(io, d);
    }
    if (io.since(vR2007))
        io.id(SoftPointer, d.shadeStyle);
}

/// Those of a paper space, the overall one first, wherever that stands in the block.
template <class Io> void viewportsOfLayout(Io& io, Of<Io, LayoutData>& d) {
    OdDbObjectIdArray viewports;
    // For model space the list stays empty, so its layout is written with a count of 0.
    if (!Io::kReading && d.block != io.roots.modelSpace)
        viewports = viewportsOfBlock(d.block);
    ids(io, SoftPointer, viewports, io.bl(viewports.size()));
    if constexpr (Io::kReading) {
        // Without viewports there is no overall one, and front() must not be called on an empty
        // list.
        if (viewports.empty())
            return;
        // The block's record may come after the layout, so the order is restored once everything
        // is read. The id is copied, as the local list is gone by then, and nothing happens if the
        // layout's block turns out to be no block record.
        io.later.push_back([&d, overall = viewports.front()](const OdDbDatabase&) {
            if (auto* block = OdDbLoader::record<BlockRecordData>(d.block))
                putFirstOfViewports(*block, overall);
        });
    }
}

template <class Io> void exchange(Io& io, Of<Io, LayoutData>& d) {
    parent(io, d);
    io.text(d.name);
    io.bl(d.tabOrder);
    io.bs(d.layoutFlags);
    // The parts of the coordinate system are spread among the other fields, with the limits and
    // the insertion base between origin and axes, so they are passed one by one.
    io.bd(d.ucs.origin);
    io.rd(d.limitsMin);
    io.rd(d.limitsMax);
    io.bd(d.insertionBase);
    io.bd(d.ucs.xAxis);
    io.bd(d.ucs.yAxis);
    io.bd(d.ucs.elevation);
    io.bs(d.ucs.orthographic);
    io.bd(d.extentsMin);
    io.bd(d.extentsMax);
    io.id(SoftPointer, d.block);
    io.id(SoftPointer, d.activeViewport);
    io.id(HardPointer, d.ucs.base);
    io.id(HardPointer, d.ucs.named);
    if (io.since(vR2004))
        viewportsOfLayout(io, d);
}

} // namespace dwg
