/*
 * Opens an OpenGL context through EGL without a window, and uses one to find out whether the
 * driver paints in software. The constructor throws when there is no context, which the question
 * to the driver turns into a plain no. An environment variable can settle the answer beforehand.
 */
#include "kit/gs/opengl/offscreen_surface.h"

#include "kit/base/error.h"

#include <QDir>

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/glcorearb.h>

namespace gs {

OffscreenSurface::OffscreenSurface() {
    const EGLint attributes[] = {
        EGL_CONTEXT_MAJOR_VERSION,           3,       EGL_CONTEXT_MINOR_VERSION, 3, EGL_CONTEXT_OPENGL_PROFILE_MASK,
        EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
    // The display is shared by the whole process, so it is never terminated.
    m_display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    // eglBindAPI() must precede the creation, since EGL makes OpenGL ES contexts by default.
    if (m_display && eglInitialize(m_display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_API))
        m_context = eglCreateContext(m_display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
    if (!m_context)
        throw OdError(eNotApplicable, "OpenGL 3.3 is not available");
}

OffscreenSurface::~OffscreenSurface() {
    // A context that is still current would outlive its destruction, so it is let go first.
    if (eglGetCurrentContext() == m_context)
        eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(m_display, m_context);
}

bool OffscreenSurface::makeCurrent() {
    return eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, m_context);
}

OdGsSurface::Function OffscreenSurface::openGLFunction(const char* name) const {
    return eglGetProcAddress(name);
}

namespace {

bool askDriver() {
    // Without a render node there is no card, and loading the software driver just to hear that takes long.
    if (QDir("/dev/dri").entryList({"renderD*"}, QDir::System).isEmpty())
        return false;
    try {
        OffscreenSurface surface;
        if (!surface.makeCurrent())
            return false;
        // glGetString() answers only with a current context, hence the call to makeCurrent()
        // before.
        const auto getString = reinterpret_cast<PFNGLGETSTRINGPROC>(surface.openGLFunction("glGetString"));
        const QByteArray name(reinterpret_cast<const char*>(getString(GL_RENDERER)));
        return !name.contains("llvmpipe") && !name.contains("softpipe") && !name.contains("Software");
    } catch (const OdError&) {
        return false;
    }
}

} // namespace
} // namespace gs

bool odgsHasGraphicsCard() {
    // Read at every call, while the driver is asked once per process. Any value but these two
    // leaves the choice to the driver.
    const QByteArray choice = qgetenv("WRENFEL_RENDERER");
    if (choice == "software" || choice == "opengl")
        return choice == "opengl";
    static const bool hasCard = gs::askDriver();
    return hasCard;
}
