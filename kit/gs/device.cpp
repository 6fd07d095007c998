/*
 * Keeps a device's views and settings in a shared state and decides when its picture must be
 * painted again. `painted` holds the stamps of the views as last painted; a change of views, size,
 * background or palette resets it, and isValid() compares it with the present stamps. update() and
 * updateWithin() leave the painting to the state, while updateFromLastFrame() merely shifts and
 * scales the old picture when the views agree on one motion. Where this code drives the renderer
 * itself, it prepares it and refreshes the state before it asks for shots.
 */
#include "kit/gs/device.h"

#include "kit/gs/device_p.h"
#include "kit/gs/vector/vector_painter.h"

namespace {

/// Where a view has only panned and zoomed: the map from its new pixels to its old ones.
std::optional<OdGeMatrix2d> motionOf(const gs::Stamp& before, const gs::Stamp& now) {
    const std::optional<OdGeMatrix3d> toWorld = now.worldToDevice.tryInverse();
    if (!toWorld || before.revision != now.revision || before.switches != now.switches)
        return {};
    // Read from right to left: new pixel to world, world to old pixel. After a pan by 10 pixels to
    // the right, 60 is taken to 50.
    const OdGeMatrix3d map = before.worldToDevice * *toWorld;
    // If depth still moves a point across the picture, the view has been turned, and no flat map
    // fits points at different depths.
    if (map.isPerspective() || map.getCsZAxis().convert2d().length() > 1e-6)
        return {};
    return OdGeMatrix2d::coordSystem(map.getCsOrigin().convert2d(), map.getCsXAxis().convert2d(),
                                     map.getCsYAxis().convert2d());
}

/// The motion of all views, when it is one and the same.
std::optional<OdGeMatrix2d> commonMotion(const gs::DeviceState& device) {
    const std::vector<gs::Stamp> stamps = device.stamps();
    const auto agreesAt = [](const OdGeMatrix2d& a, const OdGeMatrix2d& b, const OdGePoint2d& point) {
        return (a * point).distanceTo(b * point) < 1;
    };
    std::optional<OdGeMatrix2d> common;
    for (size_t i = 0; i < stamps.size(); ++i) {
        // Needs `painted` to be set and to match the stamps one to one. Adding or erasing a view
        // resets it, so the indices can't slip.
        const std::optional<OdGeMatrix2d> motion = motionOf((*device.painted)[i], stamps[i]);
        // Two motions count as one when they differ by less than a pixel at both test points. With
        // no views the result stays empty.
        if (!motion || (common && !(agreesAt(*common, *motion, {}) && agreesAt(*common, *motion, {1000, 1000}))))
            return {};
        common = motion;
    }
    return common;
}

} // namespace

OdGsDevice::OdGsDevice(std::shared_ptr<gs::DeviceState> state) : m_state(std::move(state)) {}

// Shares the state and doesn't copy it, so what is set through one face shows in the other.
OdGsDevice::OdGsDevice(OdGsDevice& device) : OdRxObject(), m_state(device.m_state) {}

OdGsDevice::~OdGsDevice() = default;

OdGsViewPtr OdGsDevice::createView(const OdGsClientViewInfo& info) {
    OdGsViewPtr view = odCreate<OdGsView>();
    view->state().device = m_state;
    view->state().info = info;
    return view;
}

void OdGsDevice::addView(OdGsView* view) {
    std::vector<OdGsViewPtr>& views = m_state->views;
    // A view that is listed already keeps its place in the painting order, and the picture stays
    // valid.
    if (!view || std::find(views.begin(), views.end(), view) != views.end())
        return;
    // A view may come from elsewhere than createView() of this device, so it is tied to this state
    // here.
    view->state().device = m_state;
    views.emplace_back(view);
    m_state->painted.reset();
}

bool OdGsDevice::eraseView(OdGsView* view) {
    std::vector<OdGsViewPtr>& views = m_state->views;
    const auto known = std::find(views.begin(), views.end(), view);
    if (known == views.end())
        return false;
    views.erase(known);
    m_state->painted.reset();
    return true;
}

void OdGsDevice::eraseAllViews() {
    m_state->views.clear();
    m_state->painted.reset();
}

int OdGsDevice::numViews() const {
    return int(m_state->views.size());
}

OdGsView* OdGsDevice::viewAt(int index) const {
    if (index < 0 || index >= numViews())
        throw OdError_InvalidIndex();
    return m_state->views[index];
}

OdGsModelPtr OdGsDevice::createModel() {
    return odCreate<OdGsModel>();
}

void OdGsDevice::onSize(const QSize& size) {
    // The exchange stores the new size and hands back the old one, so that repeating the same size
    // costs no repaint.
    if (!size.isEmpty() && std::exchange(m_state->size, size) != size)
        m_state->painted.reset();
}

QSize OdGsDevice::size() const {
    return m_state->size;
}

void OdGsDevice::setPixelRatio(double ratio) {
    if (ratio > 0 && std::exchange(m_state->pixelRatio, ratio) != ratio)
        invalidate();
}

void OdGsDevice::setDrawViewportsFirst(bool first) {
    m_state->drawsViewportsFirst = first;
    m_state->painted.reset();
}

void OdGsDevice::setBackgroundColor(OdRgb color) {
    m_state->background = color & 0xFFFFFF;
    // A palette set by setLogicalPalette() outlasts a change of the background.
    if (!m_state->hasOwnPalette)
        m_state->palette = odPaletteFor(m_state->background);
    m_state->painted.reset();
}

OdRgb OdGsDevice::getBackgroundColor() const {
    return m_state->background;
}

void OdGsDevice::setLogicalPalette(const OdPalette& palette) {
    m_state->palette = palette;
    m_state->hasOwnPalette = true;
    m_state->painted.reset();
}

void OdGsDevice::setUserGiContext(OdGiDefaultContext* context) {
    m_state->context = context;
    invalidate();
}

OdGiDefaultContext* OdGsDevice::userGiContext() const {
    return m_state->context;
}

void OdGsDevice::invalidate() {
    m_state->painted.reset();
    for (const OdGsViewPtr& view : m_state->views)
        view->invalidate();
}

void OdGsDevice::invalidate(const QRect& region) {
    for (const OdGsViewPtr& view : m_state->views)
        view->invalidate(region);
}

bool OdGsDevice::isValid() const {
    // An empty `painted` equals no list of stamps, not even an empty one, so a reset is enough to
    // make the device invalid.
    return m_state->painted == m_state->stamps() && m_state->paintedOverlay == m_state->overlayRevision();
}

void OdGsDevice::update() {
    m_state->paint(QDeadlineTimer::Forever);
}

// The limit is at least twice the recorded painting time: with 0.1 asked for and 0.2 recorded, it
// is 400 milliseconds.
bool OdGsDevice::updateWithin(double seconds) {
    // Else the pictures in between would cost more than the work that they show.
    return m_state->paint(QDeadlineTimer(qint64(1000 * std::max(seconds, 2 * m_state->secondsToPaint))));
}

bool OdGsDevice::updateFromLastFrame(double slow) {
    gs::DeviceState& state = *m_state;
    // Declines when there is no picture to move, when the last one was quick to paint, or when the
    // views are as painted.
    if (!state.painted || state.secondsToPaint < slow || state.painted == state.stamps())
        return false;
    const std::optional<OdGeMatrix2d> motion = commonMotion(state);
    if (!motion || !state.prepareRenderer())
        return false;
    state.refresh();
    // `painted` is left alone, as the next motion is again measured from that full picture.
    // Resetting the overlay's mark keeps the device invalid even if the camera returns to where it
    // was painted.
    state.paintedOverlay.reset();
    state.renderer->paintMovedFrame(*motion, state.background, state.overlayShots());
    return true;
}

const QImage& OdGsDevice::frame() {
    static const QImage none;
    // Without a renderer the shared empty image is returned, and none is prepared just for the
    // asking.
    return m_state->renderer && m_state->prepareRenderer() ? m_state->renderer->frame() : none;
}

QImage OdGsDevice::renderTile(const QRect& tile) {
    gs::DeviceState& state = *m_state;
    if (tile.isEmpty() || !state.prepareRenderer())
        return {};
    state.refresh();
    // The frame is about to hold a tile, so the next update() must not take it for the whole
    // picture.
    state.painted.reset();
    state.renderer->paintDrawing(tile, state.background, state.drawingShots());
    state.renderer->paintFrame(state.overlayShots());
    return state.renderer->frame();
}

OdGsVectorPicture OdGsDevice::record(double pixelsPerInch, OdDbHostAppProgressMeter* meter) {
    // Written this way round to refuse NaN along with 0 and negative values, before the division
    // below.
    if (!(pixelsPerInch > 0))
        throw OdError(eInvalidInput);
    m_state->refresh();
    return gs::recordShots(m_state->plottedShots(), OdGsVectorPicture::kUnitsPerInch / pixelsPerInch, meter);
}

void OdGsDevice::releaseContext() {
    m_state->dropRenderer();
}
