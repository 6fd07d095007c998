/*
 * Maps named views, entries of the viewport table and viewport entities to their groups.
 * viewFields(), tileFields() and exchange() each serve one of these and share the functions for
 * coordinate system, lighting, scenery and view mode. The same lines read and write, except where
 * Io::kReading is asked. An early return ends the fields that a version knows, so a new field
 * belongs behind the check for the version that brought it.
 */
#pragma once

#include "kit/dxf/fields/field_io.h"

namespace dxf {

template <class Io> void ucsReferences(Io& io, Of<Io, CoordinateSystemData>& d) {
    io.optional(345, d.named, {});
    io.optional(346, d.base, {});
}

template <class Io> void viewUcs(Io& io, Of<Io, CoordinateSystemData>& d) {
    fields(io, 110, d.origin, d.xAxis, d.yAxis);
    ucsReferences(io, d);
    io.field(79, d.orthographic);
    io.field(146, d.elevation);
}

template <class Io> void lighting(Io& io, Of<Io, ShadingData>& d) {
    io.field(292, d.defaultLights);
    io.field(282, d.defaultLightType);
    fields(io, 141, d.brightness, d.contrast);
    color(io, 63, 421, d.ambient);
}

template <class Io> void scenery(Io& io, Of<Io, ShadingData>& d) {
    io.optional(332, d.background, {});
    io.optional(348, d.visualStyle, {});
    io.optional(361, d.sun, {});
}

// Packs the switches of the camera into group 71. Bit 16 says the opposite of its member, so it
// goes in as part of the starting value and is taken out by hand. Perspective with a front clip
// that is on but not at the eye is 1 + 2 + 16 = 19; reading 19 sets frontClipAtEye to false.
template <class Io> void viewMode(Io& io, Of<Io, CameraData>& d, Of<Io, bool>& ucsFollows) {
    constexpr int kFrontClipNotAtEye = 16;
    const int word = flags(io, 71, d.frontClipAtEye ? 0 : kFrontClipNotAtEye, bit(1, d.perspective),
                           bit(2, d.frontClipOn), bit(4, d.backClipOn), bit(8, ucsFollows));
    io.set(d.frontClipAtEye, !(word & kFrontClipNotAtEye));
}

template <class Io> void viewFields(Io& io, Of<Io, ViewData>& d) {
    auto& camera = d.camera;
    io.field(40, camera.height);
    io.field(10, camera.center);
    io.field(41, camera.width);
    io.field(11, camera.direction);
    if (!io.knows(vR10))
        return;
    io.field(12, camera.target);
    fields(io, 42, camera.lensLength, camera.frontClip, camera.backClip);
    angle(io, 50, camera.twist);
    // A view has no member for this bit, so it is written as 0, and what was read is dropped.
    bool ucsFollows = false;
    viewMode(io, camera, ucsFollows);
    if (!io.knows(vR2000))
        return;
    io.field(281, d.shading.renderMode);
    io.field(72, d.hasUcs);
    if (d.hasUcs)
        viewUcs(io, d.ucs);
    if (!io.knows(vR2007))
        return;
    // lighting() isn't called for a named view, unlike for the two kinds of viewport. Whoever
    // writes a view with other than the default lights, brightness, contrast or ambient colour is
    // told that they are lost.
    if constexpr (!Io::kReading)
        if (d.shading.ambient != ShadingData().ambient || !d.shading.defaultLights || d.shading.brightness != 0 ||
            d.shading.contrast != 0)
            io.note(OdDbNotices::Converted, "lighting of a named view to the default");
    io.field(73, d.cameraPlottable);
    io.optional(334, d.liveSection, {});
    scenery(io, d.shading);
}

template <class Io> void tileFields(Io& io, Of<Io, ViewportRecordData>& d) {
    auto& camera = d.camera;
    auto& aids = d.aids;
    fields(io, 10, d.lowerLeft, d.upperRight, camera.center, aids.snapBase, aids.snapSpacing, aids.gridSpacing,
           camera.direction, camera.target);
    // The height may stand under either code: a reader takes 45 only if there is no 40.
    io.field(io.present(40, true) ? 40 : 45, camera.height);
    // Group 41 holds the ratio of width to height, so the height has to be known first: 10 with a
    // ratio of 1.5 makes a width of 15. For a height of 0 the ratio is 1, which avoids dividing by
    // zero.
    io.set(camera.width, camera.height * io.value(41, camera.height != 0 ? camera.width / camera.height : 1));
    fields(io, 42, camera.lensLength, camera.frontClip, camera.backClip);
    angle(io, 50, aids.snapAngle);
    angle(io, 51, camera.twist);
    viewMode(io, camera, aids.ucsFollows);
    fields(io, 72, aids.circleZoom, aids.fastZoom);
    flags(io, 74, 0, bit(1, aids.iconVisible), bit(2, aids.iconAtOrigin));
    fields(io, 75, aids.snapOn, aids.gridOn, aids.isometricSnap, aids.isometricPlane);
    if (!io.knows(vR2000))
        return;
    io.field(281, d.shading.renderMode);
    io.field(65, aids.ucsPerViewport);
    viewUcs(io, d.ucs);
    if (!io.knows(vR2007))
        return;
    scenery(io, d.shading);
    fields(io, 60, aids.gridFlags, aids.gridMajor);
    lighting(io, d.shading);
}

/// Up to R14 all this is extended data.
template <class Io> void viewportView(Io& io, Of<Io, ViewportData>& d) {
    auto& camera = d.camera;
    auto& aids = d.aids;
    fields(io, 12, camera.center, aids.snapBase, aids.snapSpacing, aids.gridSpacing, camera.direction, camera.target);
    fields(io, 42, camera.lensLength, camera.frontClip, camera.backClip, camera.height);
    angle(io, 50, aids.snapAngle);
    angle(io, 51, camera.twist);
    io.field(72, aids.circleZoom);
    auto&& frozen = io.living(d.frozenLayers);
    // Frozen layers are written under 341 for R2000 and under 331 for other versions. A reader
    // goes by the codes it finds as well, and looks for 331 in any case, or layers under that code
    // would be lost in a file that calls for 341.
    io.each(io.present(341, false) || io.version() == vR2000 ? 341 : 331, frozen);
    if constexpr (Io::kReading)
        io.each(331, frozen);
    // The word is made from the present state first, so that a file without group 90 leaves that
    // state as it is.
    [[maybe_unused]] const uint32_t status = io.value(90, viewportStatusFlags(d));
    if constexpr (Io::kReading)
        setViewportStatusFlags(d, status);
    io.optional(340, d.clipEntity, {});
    io.field(1, d.styleSheet);
    io.field(281, d.shading.renderMode);
    io.field(71, aids.ucsPerViewport);
    io.constant(74, 0);
    viewUcs(io, d.ucs);
    if (io.knows(vR2004))
        io.field(170, d.shadePlotMode);
    if (!io.knows(vR2007))
        return;
    io.field(61, aids.gridMajor);
    io.optional(333, d.shadePlot, {});
    scenery(io, d.shading);
    lighting(io, d.shading);
}

template <class Io> void exchange(Io& io, Of<Io, ViewportData>& d) {
    io.subclass("AcDbViewport", [&] {
        io.field(10, d.center);
        fields(io, 40, d.width, d.height);
        // Of the two numbers a reader uses only whether 68 is 0; a missing 68 counts as 1, which
        // leaves the viewport on.
        if constexpr (Io::kReading) {
            // Later files have a flag for it, and write 0 here for all layouts that aren't shown.
            d.off = io.value(68, 1) == 0 && !io.present(90);
        } else {
            // A viewport that is off has 0 here but still gets its number in 69.
            io.field(68, d.off ? 0 : io.viewportNumber(d));
            io.field(69, io.viewportNumber(d));
        }
        if (io.knows(vR2000))
            viewportView(io, d);
    });
}

} // namespace dxf
