#pragma once

#include "kit/gs/opengl/recording.h"
#include "kit/gs/surface.h"

// The prototypes only lend their types: nothing is linked.
#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

namespace gs {

/// A texture that can be painted into.
struct RenderTarget {
    GLuint framebuffer = 0, texture = 0;
    QSize size;
};

/// All calls to OpenGL. Every one needs the surface's context current. Its end frees nothing, since the context may
/// be gone by then; release() does.
class OpenGLContext {
public:
    /// Raises eNotApplicable when the context is too old.
    explicit OpenGLContext(const OdGsSurface& surface);
    void release();

    void resize(RenderTarget& target, const QSize& size);
    void release(RenderTarget& target);
    /// `image` has 32 bits.
    GLuint createTexture(const QImage& image);
    void deleteTexture(GLuint texture);

    /// Sets all state, since others paint in a widget's context too. `area` is what the framebuffer shows.
    void begin(GLuint framebuffer, const QRect& area, OdRgb background);
    void upload(OdSpan<const Recording::Piece> pieces);
    /// Some of the uploaded pieces.
    void draw(size_t first, size_t count, const QRect& window, GLuint texture, const PlaneMap& toUnitSquare);
    void end();
    QImage read(const RenderTarget& target);

private:
    /// A function of the driver, found by its name.
    template <class Pointer> Pointer find(const char* name) const;
    GLuint compile(GLenum type, const char* source);
    void allocateTexture(GLuint& texture, const QSize& size, const void* pixels, GLint filter);

    const OdGsSurface& m_surface;
#define GS_FUNCTION(name) decltype(&::name) name = find<decltype(&::name)>(#name)
    GS_FUNCTION(glActiveTexture);
    GS_FUNCTION(glAttachShader);
    GS_FUNCTION(glBindBuffer);
    GS_FUNCTION(glBindFramebuffer);
    GS_FUNCTION(glBindTexture);
    GS_FUNCTION(glBindVertexArray);
    GS_FUNCTION(glBlendFunc);
    GS_FUNCTION(glBufferData);
    GS_FUNCTION(glClear);
    GS_FUNCTION(glClearColor);
    GS_FUNCTION(glCompileShader);
    GS_FUNCTION(glCreateProgram);
    GS_FUNCTION(glCreateShader);
    GS_FUNCTION(glDeleteBuffers);
    GS_FUNCTION(glDeleteFramebuffers);
    GS_FUNCTION(glDeleteProgram);
    GS_FUNCTION(glDeleteShader);
    GS_FUNCTION(glDeleteTextures);
    GS_FUNCTION(glDeleteVertexArrays);
    GS_FUNCTION(glDisable);
    GS_FUNCTION(glDrawArraysInstanced);
    GS_FUNCTION(glEnable);
    GS_FUNCTION(glEnableVertexAttribArray);
    GS_FUNCTION(glFramebufferTexture2D);
    GS_FUNCTION(glGenBuffers);
    GS_FUNCTION(glGenFramebuffers);
    GS_FUNCTION(glGenTextures);
    GS_FUNCTION(glGenVertexArrays);
    GS_FUNCTION(glGetIntegerv);
    GS_FUNCTION(glGetProgramiv);
    GS_FUNCTION(glGetUniformLocation);
    GS_FUNCTION(glLinkProgram);
    GS_FUNCTION(glReadPixels);
    GS_FUNCTION(glScissor);
    GS_FUNCTION(glShaderSource);
    GS_FUNCTION(glTexImage2D);
    GS_FUNCTION(glTexParameteri);
    GS_FUNCTION(glUniform4f);
    GS_FUNCTION(glUniformMatrix3fv);
    GS_FUNCTION(glUseProgram);
    GS_FUNCTION(glVertexAttribDivisor);
    GS_FUNCTION(glVertexAttribPointer);
    GS_FUNCTION(glViewport);
#undef GS_FUNCTION

    GLuint m_program = 0, m_vertexArray = 0, m_buffer = 0;
    GLint m_areaUniform = 0, m_toUnitSquareUniform = 0, m_largestTexture = 0;
    QRect m_area;
};

} // namespace gs
