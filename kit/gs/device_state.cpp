/*
 * Brings a device's picture up to date and skips the parts that still hold. paint() first gets a
 * renderer with a current context, then refreshes the views, repaints the drawing when the views'
 * stamps differ from those last painted, and adds the overlay when its revision has moved. The
 * lists of shots are gathered anew from the views at each call. Dropping the renderer forgets the
 * painted stamps, which makes the next paint start from nothing.
 */
#include "kit/db/records/objects.h"
#include "kit/gs/device_p.h"
#include "kit/gs/opengl/offscreen_surface.h"
#include "kit/gs/opengl/opengl_renderer.h"
#include "kit/gs/software/software_renderer.h"

#include <QElapsedTimer>

namespace gs {

DeviceState::DeviceState(bool isBitmap) : isBitmap(isBitmap), properties(defaultProperties(isBitmap)) {}

// Done in the body, while the surface still exists for the renderer to release its context in; the
// members die after it.
DeviceState::~DeviceState() {
    dropRenderer();
}

OdGsSurface* DeviceState::surface() const {
    return isBitmap ? offscreen.get() : dynamic_cast<OdGsSurface*>(widget.data());
}

bool DeviceState::prepareRenderer() {
    // Made at the first need and kept until dropRenderer(), so that a bitmap device without OpenGL
    // has no surface and falls through to the software renderer.
    if (isBitmap && !offscreen && properties.at("UseOpenGL").getBool())
        offscreen = std::make_unique<OffscreenSurface>();
    OdGsSurface* const target = surface();
    if (!isBitmap && !target)
        throw OdError(eNotInitializedYet);

    const bool usesOpenGL = target && target->usesOpenGL();
    if (usesOpenGL && !target->makeCurrent())
        return false;
    // An existing renderer is kept whatever the surface says now; changing its kind takes a
    // dropRenderer() first.
    if (!renderer && usesOpenGL)
        renderer = std::make_unique<OpenGLRenderer>(*target, isBitmap);
    else if (!renderer)
        renderer = std::make_unique<SoftwareRenderer>();
    return true;
}

void DeviceState::dropRenderer() {
    // What the renderer holds in a context that is gone has gone with it.
    if (OdGsSurface* const target = surface(); renderer && target && target->makeCurrent())
        renderer->releaseContext();
    // The renderer goes before the off-screen surface, to which an OpenGLRenderer was given a
    // reference. paintedOverlay can stay, since paint() clears it whenever the drawing is painted
    // again.
    renderer.reset();
    offscreen.reset();
    painted.reset();
}

std::vector<Stamp> DeviceState::stamps() const {
    std::vector<Stamp> result;
    for (const OdGsViewPtr& view : views)
        result.push_back(view->state().stamp());
    return result;
}

uint64_t DeviceState::overlayRevision() const {
    uint64_t revision = 0;
    for (const OdGsViewPtr& view : views)
        revision += view->state().overlayRevision();
    return revision;
}

bool DeviceState::refresh(QDeadlineTimer deadline) {
    bool isWhole = true;
    // The &= does not stop at the first false, so the later views get their refresh too, even when
    // the deadline has passed.
    for (const OdGsViewPtr& view : views)
        isWhole &= view->state().refresh(deadline);
    return isWhole;
}

std::vector<Shot> DeviceState::drawingShots() const {
    std::vector<Shot> shots, overViewports;
    for (const OdGsViewPtr& view : views) {
        ViewState& state = view->state();
        if (!state.visible)
            continue;
        if (std::optional<Shot> sheet = state.sheetShot())
            shots.push_back(std::move(*sheet));
        const auto* layout = state.content.sheetLayout().data<LayoutData>();
        // The layout's flag counts unless drawsViewportsFirst is set. A view without a sheet
        // layout keeps its place; the others may go to the end of the list, while their sheet
        // stays where it was, before the viewports that follow.
        const bool comesLast = layout && drawsViewportsFirst.value_or(layout->flags & LayoutData::DrawViewportsFirst);
        (comesLast ? overViewports : shots).push_back(state.drawingShot());
    }
    std::move(overViewports.begin(), overViewports.end(), std::back_inserter(shots));
    return shots;
}

std::vector<Shot> DeviceState::overlayShots() const {
    constexpr OdRgb kHighlightColor = 0x2F9BFF;
    // A bitmap device has no AlternativeHlt, and at() would throw for it, hence the test of
    // isBitmap first.
    const bool alternative = !isBitmap && properties.at("AlternativeHlt").getBool();
    const OdRgb color = alternative ? OdRgb(properties.at("AlternativeHltColor").getInt32()) : kHighlightColor;
    std::vector<Shot> shots;
    for (const OdGsViewPtr& view : views) {
        if (view->state().visible)
            view->state().addOverlayShots(shots, color);
    }
    // Shots with a resting revision come first; within both groups the order of the views is kept.
    std::stable_partition(shots.begin(), shots.end(),
                          [](const Shot& shot) { return shot.restingRevision.has_value(); });
    return shots;
}

std::vector<Shot> DeviceState::plottedShots() const {
    std::vector<Shot> shots = drawingShots();
    for (const OdGsViewPtr& view : views) {
        if (view->state().visible)
            shots.push_back(view->state().transientShot(OdGsModel::kMain));
    }
    return shots;
}

bool DeviceState::paint(QDeadlineTimer deadline) {
    if (!prepareRenderer())
        return true;
    const bool isWhole = refresh(deadline);
    // An empty optional differs from any list of stamps, so a device that was never painted, or
    // was painted in part, is painted here.
    if (!isWhole || painted != stamps()) {
        std::vector<Shot> shots = drawingShots();
        QElapsedTimer timer;
        timer.start();
        // Cleared before painting, so that an exception on the way leaves no claim about what the
        // pictures show. After a refresh cut short it stays empty, and the next call paints again.
        painted.reset();
        paintedOverlay.reset();
        renderer->paintDrawing(QRect(QPoint(), size), background, std::move(shots));
        if (isWhole)
            painted = stamps();
        secondsToPaint = double(timer.nsecsElapsed()) / 1e9;
    }
    // A widget's framebuffer may have been cleared before its paint.
    const bool keepsFrame = isBitmap || !surface()->usesOpenGL();
    // Also true after a new drawing, because paintedOverlay was cleared with it.
    if (paintedOverlay != overlayRevision() || !keepsFrame) {
        renderer->paintFrame(overlayShots());
        paintedOverlay = overlayRevision();
    }
    if (frameTarget)
        *frameTarget = renderer->frame();
    return isWhole;
}

} // namespace gs
