/*
 * Keeps a device's named settings in a map and passes on to the device state those that change how
 * it paints. The starting map fixes which names exist and, by the type of each starting value,
 * what may later be stored under them. Some reads are answered from the live state instead of the
 * map. Some writes drop the renderer or the record of what is painted, so that the next paint does
 * that work again.
 */
#include "kit/gi/raster_image.h"
#include "kit/gs/device_p.h"

namespace gs {

std::map<OdString, OdVariant> defaultProperties(bool isBitmap) {
    // Those without a comment are only kept, for callers that set them.
    std::map<OdString, OdVariant> properties = {
        {"QGLWidget", int64_t(0)}, // see OdGsSurface
        {"BlocksCache", true},           {"UseVisualStyles", false}, {"UseOverlays", true},
        {"MaxRegenThreads", int32_t(0)}, {"DrawDragging", false},
    };
    const std::map<OdString, OdVariant> ofBitmap = {
        {"QImageFrame", int64_t(0)},      // gets each frame
        {"RasterImage", OdRxObjectPtr()}, // read only
        {"UseOpenGL", false},             // paints through an off-screen context
    };
    const std::map<OdString, OdVariant> ofScreen = {
        {"AlternativeHlt", false},                  // highlights take the next colour
        {"AlternativeHltColor", int32_t(0xFF0000)}, // 0xRRGGBB
        {"RegenCoef", 1.0},                         // read only: curves are cut anew for every zoom
        {"DiscardBackFaces", false},                // of shaded pictures
        {"ClearScreen", true},
        {"UseTTFCache", false},
        {"UseLutPalette", int32_t(0)},
        {"LinesRepMode", false},
        {"LineweightOptimization", int32_t(0)},
    };
    const auto& own = isBitmap ? ofBitmap : ofScreen;
    properties.insert(own.begin(), own.end());
    return properties;
}

} // namespace gs

bool OdGsDevice::hasProperty(const OdString& name) const {
    return m_state->properties.count(name) > 0;
}

OdVariant OdGsDevice::property(const OdString& name) {
    if (!hasProperty(name))
        throw OdError(eKeyNotFound, name);
    // The map holds an address, but callers learn just whether the widget still lives: the
    // QPointer turns null when it dies.
    if (name == "QGLWidget")
        return !m_state->widget.isNull();
    if (name == "RasterImage")
        return OdRxObjectPtr(OdGiRasterImage::createObject(frame().convertToFormat(QImage::Format_RGB888)));
    return m_state->properties.at(name);
}

void OdGsDevice::setProperty(const OdString& name, const OdVariant& value) {
    if (!hasProperty(name))
        throw OdError(eKeyNotFound, name);
    OdVariant& stored = m_state->properties.at(name);
    // The match is exact and comes before the read-only test, so an int32_t for RegenCoef raises
    // an error although a double is quietly ignored.
    if (value.type() != stored.type())
        throw OdError_NotThatKindOfClass();
    if (name == "RegenCoef" || name == "RasterImage")
        return;
    // Keeps the low two bits: 7 is stored as 3, and 4 as 0.
    stored = name == "LineweightOptimization" ? OdVariant(value.getInt32() & 3) : value;

    // Must run before the widget is replaced below, because dropRenderer() finds the old context
    // through the old widget.
    if (name == "QGLWidget" || name == "UseOpenGL")
        m_state->dropRenderer();
    // An object that is no OdGsSurface counts as no widget, and prepareRenderer() then raises
    // eNotInitializedYet on a screen device.
    if (name == "QGLWidget")
        m_state->widget =
            dynamic_cast<OdGsSurface*>(value.getAddress<QObject>()) ? value.getAddress<QObject>() : nullptr;
    else if (name == "QImageFrame")
        m_state->frameTarget = value.getAddress<QImage>();
    else if (name == "DiscardBackFaces")
        m_state->painted.reset();
    else if (name.startsWith("AlternativeHlt"))
        m_state->paintedOverlay.reset();
}
