#pragma once

#include "kit/gs/surface.h"

namespace gs {

/// An OpenGL 3.3 core context that needs neither window nor display. It has no framebuffer of its own.
class OffscreenSurface final : public OdGsSurface {
public:
    /// Raises eNotApplicable when the machine has no such context.
    OffscreenSurface();
    OffscreenSurface(const OffscreenSurface&) = delete;
    ~OffscreenSurface();

    bool usesOpenGL() const override { return true; }
    bool makeCurrent() override;
    Function openGLFunction(const char* name) const override;

private:
    void* m_display = nullptr;
    void* m_context = nullptr;
};

} // namespace gs
