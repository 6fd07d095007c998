/*
 * Paints pieces as instances of one quad: the vertex shader finds the four corners from
 * gl_VertexID, and the fragment shader works out how much of each pixel is covered. A picture
 * takes begin(), then upload() and draw() in turns, then end(); draw() relies on the program,
 * buffer and area that begin() has set. Coordinates are pixels with y downwards, while OpenGL
 * counts rows upwards, so the shaders, draw() and read() each turn them round. Textures and render
 * targets belong to the caller, who hands them back for release.
 */
#include "kit/gs/opengl/context_p.h"

#include "kit/base/error.h"

namespace gs {
namespace {

// Lays a quad over the pixels that a piece may touch.
const char* const kVertexShader = R"(#version 330 core
layout(location = 0) in vec4 geometryIn;
layout(location = 1) in float shapeIn;
layout(location = 2) in vec4 colorIn;
uniform vec4 area;
flat out vec4 geometry;
flat out float shape;
flat out vec4 color;

void main() {
    geometry = geometryIn;
    shape = shapeIn;
    color = colorIn;
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    vec2 point = mix(geometry.xy, geometry.zw, corner);
    if (shape > 0.0) {
        vec2 way = geometry.zw - geometry.xy;
        vec2 along = (dot(way, way) > 1e-12 ? normalize(way) : vec2(1, 0)) * (shape / 2.0 + 1.0);
        point = mix(geometry.xy - along, geometry.zw + along, corner.x) + vec2(-along.y, along.x) * (corner.y * 2.0 - 1.0);
    } else if (shape == -1.0 || shape == -2.0) {
        point.x = mix(geometry.x, geometry.y, corner.x);
        point.y = geometry.z + (point.x - geometry.x - 0.5) * geometry.w + (corner.y * 2.0 - 1.0) * 1.1;
        point = shape == -2.0 ? point.yx : point;
    }
    vec2 unit = (point - area.xy) / area.zw;
    gl_Position = vec4(unit.x * 2.0 - 1.0, 1.0 - unit.y * 2.0, 0, 1);
}
)";

// The same coverage as RasterCanvas gives.
const char* const kFragmentShader = R"(#version 330 core
uniform vec4 area;
uniform mat3 toUnitSquare;
uniform sampler2D picture;
flat in vec4 geometry;
flat in float shape;
flat in vec4 color;
out vec4 result;

void main() {
    vec2 point = area.xy + vec2(gl_FragCoord.x, area.w - gl_FragCoord.y);
    result = vec4(color.rgb, 1) * color.a;
    if (shape > 0.0) {
        vec2 way = geometry.zw - geometry.xy, offset = point - geometry.xy;
        float t = clamp(dot(offset, way) / max(dot(way, way), 1e-12), 0.0, 1.0);
        result *= clamp(shape / 2.0 + 0.5 - length(offset - way * t), 0.0, 1.0);
    } else if (shape == -3.0) {
        vec3 mapped = toUnitSquare * vec3(point, 1);
        vec2 unit = mapped.xy / mapped.z;
        bool inside = unit == clamp(unit, 0.0, 1.0);
        result = inside ? textureLod(picture, vec2(unit.x, 1.0 - unit.y), 0.0) * color.a : vec4(0);
    } else if (shape < 0.0) {
        point = shape == -2.0 ? point.yx : point;
        float covered = max(0.0, 1.0 - abs(geometry.z + (point.x - geometry.x - 0.5) * geometry.w - point.y));
        result *= covered * (1.4 - 0.4 * covered);
    }
}
)";

// Serves both a missing driver function and a program that does not link, so callers meet one
// error for either.
[[noreturn]] void failAsTooOld() {
    throw OdError(eNotApplicable, "OpenGL 3.3 is not available");
}

} // namespace

// Runs in the member initializers, before the constructor's body. m_surface must therefore stay
// declared ahead of the function pointers, since members are initialized in order of declaration.
template <class Pointer> Pointer OpenGLContext::find(const char* name) const {
    const OdGsSurface::Function function = m_surface.openGLFunction(name);
    if (!function)
        failAsTooOld();
    return reinterpret_cast<Pointer>(function);
}

OpenGLContext::OpenGLContext(const OdGsSurface& surface) : m_surface(surface) {
    m_program = glCreateProgram();
    for (const GLuint shader :
         {compile(GL_VERTEX_SHADER, kVertexShader), compile(GL_FRAGMENT_SHADER, kFragmentShader)}) {
        glAttachShader(m_program, shader);
        // This only marks the shader for deletion; it lives on while it is attached and goes with
        // the program.
        glDeleteShader(shader);
    }
    glLinkProgram(m_program);
    GLint linked = 0;
    glGetProgramiv(m_program, GL_LINK_STATUS, &linked);
    // A shader that did not compile shows up here too, because a program cannot be linked with it.
    if (!linked) {
        glDeleteProgram(m_program);
        failAsTooOld();
    }
    m_areaUniform = glGetUniformLocation(m_program, "area");
    m_toUnitSquareUniform = glGetUniformLocation(m_program, "toUnitSquare");
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &m_largestTexture);
    glGenVertexArrays(1, &m_vertexArray);
    glGenBuffers(1, &m_buffer);
}

// Does not look at the result; the link check in the constructor does that for both shaders.
GLuint OpenGLContext::compile(GLenum type, const char* source) {
    const GLuint shader = glCreateShader(type);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    return shader;
}

void OpenGLContext::release() {
    glDeleteBuffers(1, &m_buffer);
    glDeleteVertexArrays(1, &m_vertexArray);
    glDeleteProgram(m_program);
}

// Leaves the new texture bound. Null `pixels` only reserve the memory, with undefined contents.
// The format reads each pixel as one 0xAARRGGBB word, which is how QImage stores its 32-bit
// formats on any byte order.
void OpenGLContext::allocateTexture(GLuint& texture, const QSize& size, const void* pixels, GLint filter) {
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.width(), size.height(), 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV,
                 pixels);
    // There is a single level, so the filter has to be one without mipmaps; with the default one
    // the texture would count as incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// An unchanged size keeps the target and what is in it. Otherwise the contents are undefined until
// begin() clears them, and the new framebuffer stays bound.
void OpenGLContext::resize(RenderTarget& target, const QSize& size) {
    if (target.size == size)
        return;
    // Checked before the old target is released, so a target that was in use survives the
    // exception.
    if (std::max(size.width(), size.height()) > m_largestTexture)
        throw OdError(eOutOfMemory, "The picture is too large for the graphics card");
    release(target);
    target.size = size;
    allocateTexture(target.texture, size, nullptr, GL_NEAREST);
    glGenFramebuffers(1, &target.framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, target.texture, 0);
}

// OpenGL ignores the name 0, so a target that was never made may be released, and so may one that
// was released before.
void OpenGLContext::release(RenderTarget& target) {
    glDeleteFramebuffers(1, &target.framebuffer);
    deleteTexture(target.texture);
    target = {};
}

// Too large an image is squeezed to the limit side by side: with a limit of 16384, 20000 x 100
// becomes 16384 x 100. The lost proportions do no harm, since the shader addresses the texture by
// the unit square and not by texels.
GLuint OpenGLContext::createTexture(const QImage& image) {
    const QImage fitting = image.scaled(image.size().boundedTo({m_largestTexture, m_largestTexture}));
    GLuint texture = 0;
    allocateTexture(texture, fitting.size(), fitting.constBits(), GL_LINEAR);
    return texture;
}

void OpenGLContext::deleteTexture(GLuint texture) {
    glDeleteTextures(1, &texture);
}

void OpenGLContext::begin(GLuint framebuffer, const QRect& area, OdRgb background) {
    m_area = area;
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, area.width(), area.height());
    // glClear() obeys the scissor, so the test must be off until the clearing is done; a rectangle
    // left by another painter would let part of the old picture stand.
    for (const GLenum state : {GL_SCISSOR_TEST, GL_DEPTH_TEST, GL_STENCIL_TEST, GL_CULL_FACE})
        glDisable(state);
    glClearColor(qRed(background) / 255.f, qGreen(background) / 255.f, qBlue(background) / 255.f, 1);
    glClear(GL_COLOR_BUFFER_BIT);

    glEnable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    // The shader's colours are already multiplied by alpha and coverage, so the source counts in
    // full.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0);
    glUseProgram(m_program);
    // Uniforms go to the program in use, so this has to follow glUseProgram().
    glUniform4f(m_areaUniform, area.left(), area.top(), area.width(), area.height());
    glBindVertexArray(m_vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, m_buffer);
    for (GLuint attribute = 0; attribute < 3; ++attribute) {
        glEnableVertexAttribArray(attribute);
        // The attributes advance once per instance instead of once per vertex, so all four corners
        // see the same piece.
        glVertexAttribDivisor(attribute, 1);
    }
}

// Replaces everything uploaded before, so the indices given to draw() count from the start of the
// latest upload. It fills the buffer that begin() has bound.
void OpenGLContext::upload(OdSpan<const Recording::Piece> pieces) {
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(pieces.size() * sizeof(Recording::Piece)), pieces.data(), GL_STREAM_DRAW);
}

void OpenGLContext::draw(size_t first, size_t count, const QRect& window, GLuint texture,
                         const PlaneMap& toUnitSquare) {
    using Piece = Recording::Piece;
    // OpenGL 3.3 cannot start at a later instance, so the attribute pointers are moved instead.
    // With 24 bytes a piece, the shape of piece 10 lies at 10 * 24 + 16 = 256.
    const auto offset = [&](size_t member) { return reinterpret_cast<const void*>(first * sizeof(Piece) + member); };
    glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(Piece), offset(offsetof(Piece, geometry)));
    glVertexAttribPointer(1, 1, GL_FLOAT, GL_FALSE, sizeof(Piece), offset(offsetof(Piece, shape)));
    glVertexAttribPointer(2, GL_BGRA, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Piece), offset(offsetof(Piece, color)));

    const OdGeVector3d &x = toUnitSquare.x(), &y = toUnitSquare.y(), &w = toUnitSquare.w();
    // Listed row by row, whereas OpenGL stores matrices by columns; GL_TRUE below has them
    // transposed.
    const GLfloat rows[] = {GLfloat(x.x), GLfloat(x.y), GLfloat(x.z), GLfloat(y.x), GLfloat(y.y),
                            GLfloat(y.z), GLfloat(w.x), GLfloat(w.y), GLfloat(w.z)};
    glUniformMatrix3fv(m_toUnitSquareUniform, 1, GL_TRUE, rows);
    glBindTexture(GL_TEXTURE_2D, texture);
    // The scissor counts rows from the bottom. In an area of rows 100 to 149, a window of rows 110
    // to 119 starts at 149 - 119 = 30.
    glScissor(window.left() - m_area.left(), m_area.bottom() - window.bottom(), window.width(), window.height());
    glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, GLsizei(count));
}

// The framebuffer and the last texture stay bound.
void OpenGLContext::end() {
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindVertexArray(0);
    glUseProgram(0);
}

// Waits until the card has painted everything. Rows arrive with the lowest first, hence the
// mirroring. An empty target gives a null image without asking OpenGL.
QImage OpenGLContext::read(const RenderTarget& target) {
    QImage image(target.size, QImage::Format_RGB32);
    if (image.isNull())
        return image;
    glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
    glReadPixels(0, 0, image.width(), image.height(), GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, image.bits());
    return std::move(image).mirrored();
}

} // namespace gs
