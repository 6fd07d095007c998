#pragma once

/// The widget that a screen device draws for, without the kit knowing widgets. Derive a widget from it and set its
/// address as a QObject (OdVariant::fromAddress) as the device's property "QGLWidget". There are two kinds:
///  - A plain widget overrides nothing: after update() it paints OdGsDevice::frame() with a QPainter. This is the fast
///    way on machines without a graphics card, see odgsHasGraphicsCard().
///  - A QOpenGLWidget with a 3.3 core context overrides everything and calls update() in paintGL().
class OdGsSurface {
public:
    using Function = void (*)();

    virtual bool usesOpenGL() const { return false; }
    /// False while there is no context yet.
    virtual bool makeCurrent() { return false; }
    /// QOpenGLWidget::defaultFramebufferObject().
    virtual unsigned framebuffer() const { return 0; }
    /// QOpenGLContext::getProcAddress().
    virtual Function openGLFunction(const char* /*name*/) const { return nullptr; }

protected:
    ~OdGsSurface() = default;
};

/// Whether OpenGL 3.3 is there and done by hardware. The first call asks the driver and takes a while.
/// WRENFEL_RENDERER=software or =opengl in the environment answers in its place.
bool odgsHasGraphicsCard();
