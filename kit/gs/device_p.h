#pragma once

#include "kit/gs/module.h"
#include "kit/gs/renderer.h"
#include "kit/gs/surface.h"
#include "kit/gs/view_p.h"

#include <QPointer>

namespace gs {

class OffscreenSurface;

struct DeviceState {
    explicit DeviceState(bool isBitmap);
    ~DeviceState();

    /// Null for a bitmap device that paints in software, and when the widget has died.
    OdGsSurface* surface() const;
    /// Makes the renderer and its context current; false while there is no context.
    bool prepareRenderer();
    void dropRenderer();

    std::vector<Stamp> stamps() const;
    uint64_t overlayRevision() const;
    /// Of all views; the shots need that. False when the deadline came first.
    bool refresh(QDeadlineTimer deadline = QDeadlineTimer::Forever);
    std::vector<Shot> drawingShots() const;
    std::vector<Shot> overlayShots() const;
    /// The drawing with the transient drawables of main models: what belongs on paper.
    std::vector<Shot> plottedShots() const;
    /// What OdGsDevice::update() does, with the geometry that can be made before the deadline.
    bool paint(QDeadlineTimer deadline);

    const bool isBitmap;
    // Before the views, whose drawables may need its database when they die.
    OdGiDefaultContextPtr context;
    std::vector<OdGsViewPtr> views;

    QSize size{1, 1};
    double pixelRatio = 1;
    std::optional<bool> drawsViewportsFirst; ///< In place of what the layout says.
    OdRgb background = 0;
    OdPalette palette = odPaletteFor(background);
    bool hasOwnPalette = false;

    QPointer<QObject> widget;
    QImage* frameTarget = nullptr;
    std::map<OdString, OdVariant> properties;

    std::unique_ptr<OffscreenSurface> offscreen;
    std::unique_ptr<Renderer> renderer;
    /// What the renderer's pictures show; nothing when they are of no use.
    std::optional<std::vector<Stamp>> painted;
    std::optional<uint64_t> paintedOverlay;
    double secondsToPaint = 0;
};

/// The properties that a device starts with.
std::map<OdString, OdVariant> defaultProperties(bool isBitmap);

} // namespace gs
