/*
 * Keeps the drawing in a texture and makes each frame by laying that texture down and painting the
 * overlay on it, so a moved view or a new overlay needs no new drawing. A Stream has the workers
 * record their bands side by side, then plays the recordings on the calling thread, the only one
 * that talks to OpenGL. paintDrawing() must come before any frame, because it sets the area and
 * the texture that frames use. Drawings with shading are painted by the software renderer and
 * arrive as one picture.
 */
#include "kit/gs/opengl/opengl_renderer.h"

#include "kit/base/parallel.h"
#include "kit/gs/opengl/context_p.h"
#include "kit/gs/paint/bands.h"
#include "kit/gs/paint/painter.h"
#include "kit/gs/software/software_renderer.h"

#include <deque>

namespace gs {
namespace {

/// Paints shots into the present framebuffer, and keeps the textures and the memory that the last ones needed.
class Stream {
public:
    // With a recording for each worker index, bands are recorded without locks; only the images
    // are shared.
    Stream() {
        for (unsigned i = 0; i < odWorkerCount(); ++i)
            m_recordings.emplace_back(m_images);
    }

    void paint(OpenGLContext& context, const QRect& area, const std::vector<Shot>& shots) {
        record(area, shots);
        play(context);
    }

    /// A picture that lies pixel by pixel on the area.
    void paint(OpenGLContext& context, const QRect& area, const QImage& picture) {
        // Without shots this merely empties the recordings.
        record(area, {});
        Brush brush;
        brush.picture = &picture;
        // The unit square begins at the picture's lower left corner and runs upwards. For rows 0
        // to 99 it starts at y = 100 and goes up by 100, so the picture's first row lands on row
        // 0.
        brush.toUnitSquare = OdGeMatrix2d::coordSystem({double(area.left()), area.bottom() + 1.0},
                                                       {double(area.width()), 0}, {0, -double(area.height())})
                                 .inverse();
        m_recordings.front().setWindow(area);
        m_recordings.front().fill(ringAround(extentsOf(area)), {}, brush);
        play(context);
    }

    void release(OpenGLContext& context) { release(context, m_textures); }

private:
    using Textures = std::map<qint64, GLuint>;

    // Textures start out as unused and are taken back one by one when a pass needs them. What is
    // left over was not needed this time and is deleted, and the images are swept likewise.
    void play(OpenGLContext& context) {
        Textures unused = std::exchange(m_textures, {});
        // The recordings may be played in any order, since bands share no pixel and each band lies
        // whole in one recording.
        for (const Recording& recording : m_recordings)
            play(context, recording, unused);
        release(context, unused);
        m_images.sweep();
    }

    static void release(OpenGLContext& context, Textures& textures) {
        for (const auto& entry : std::exchange(textures, {}))
            context.deleteTexture(entry.second);
    }

    void record(const QRect& area, const std::vector<Shot>& shots) {
        for (Recording& recording : m_recordings) {
            recording.pieces.clear();
            recording.passes.clear();
        }
        if (shots.empty())
            return;
        std::vector<std::optional<Painter>> painters(m_recordings.size());
        // Painters are made by the worker at its first band, so a worker without bands makes none.
        m_bands.forEach(area, [&](const QRect& band, unsigned worker) {
            if (!painters[worker])
                painters[worker].emplace(shots, m_recordings[worker]);
            painters[worker]->paint(band);
        });
    }

    void play(OpenGLContext& context, const Recording& recording, Textures& unused) {
        if (recording.pieces.empty())
            return;
        context.upload(recording.pieces);
        for (size_t i = 0; i < recording.passes.size(); ++i) {
            const Recording::Pass& pass = recording.passes[i];
            const size_t end =
                i + 1 < recording.passes.size() ? recording.passes[i + 1].first : recording.pieces.size();
            // Passes may be empty, as when a textured fill directly follows setWindow(). With
            // passes starting at 0, 0 and 5 and 8 pieces in all, the first is skipped and the
            // others draw pieces 0 to 4 and 5 to 7.
            if (end > pass.first)
                context.draw(pass.first, end - pass.first, pass.window, textureOf(context, pass.texture, unused),
                             pass.toUnitSquare);
        }
    }

    GLuint textureOf(OpenGLContext& context, const QImage& image, Textures& unused) {
        if (image.isNull())
            return 0;
        // Moves the texture over if the last round had it. Otherwise the node is empty and nothing
        // is inserted, and the lookup below finds this round's texture or makes a new entry of 0.
        m_textures.insert(unused.extract(image.cacheKey()));
        GLuint& texture = m_textures[image.cacheKey()];
        if (!texture)
            texture = context.createTexture(image);
        return texture;
    }

    Bands m_bands;
    BrushImages m_images;
    std::deque<Recording> m_recordings;
    Textures m_textures;
};

} // namespace

struct OpenGLRenderer::Private {
    Private(const OdGsSurface& surface, bool ownFrame) : surface(surface), ownFrame(ownFrame), context(surface) {}

    const OdGsSurface& surface;
    const bool ownFrame;
    OpenGLContext context;
    QRect area;
    RenderTarget drawing, frame;
    // Two streams, because each paint deletes the textures it did not use: in a shared one, every
    // overlay would throw away those of the drawing.
    Stream drawingStream, overlayStream;
    SoftwareRenderer shaded; ///< For drawings with faces, of which each pixel must know its depth.
    QImage image;            ///< The frame, once somebody has asked for it.
};

OpenGLRenderer::OpenGLRenderer(const OdGsSurface& surface, bool ownFrame)
    : m_private(std::make_unique<Private>(surface, ownFrame)) {}

OpenGLRenderer::~OpenGLRenderer() = default;

void OpenGLRenderer::paintDrawing(const QRect& area, OdRgb background, std::vector<Shot> shots) {
    Private& p = *m_private;
    p.area = area;
    p.context.resize(p.drawing, area.size());
    p.context.begin(p.drawing.framebuffer, area, background);
    // A single shaded shot sends all of them to the software renderer, so that they end up in one
    // picture in their proper order.
    if (std::any_of(shots.begin(), shots.end(), [](const Shot& shot) { return shot.shading.has_value(); })) {
        p.shaded.paintDrawing(area, background, std::move(shots));
        // The overlay is left out here, since paintMovedFrame() lays it over the texture later.
        p.shaded.paintFrame({});
        p.drawingStream.paint(p.context, area, p.shaded.frame());
    } else {
        p.drawingStream.paint(p.context, area, shots);
    }
    p.context.end();
}

void OpenGLRenderer::paintMovedFrame(const OdGeMatrix2d& toDrawing, OdRgb background,
                                     const std::vector<Shot>& overlay) {
    Private& p = *m_private;
    const QRect& area = p.area;
    // Makes frame() read the new picture instead of returning the last one.
    p.image = {};
    if (p.ownFrame)
        p.context.resize(p.frame, area.size());
    p.context.begin(p.ownFrame ? p.frame.framebuffer : p.surface.framebuffer(), area, background);

    // A framebuffer's rows run upwards and a picture's downwards, so the unit square starts at the top here.
    const OdGeMatrix2d fromUnitSquare = OdGeMatrix2d::coordSystem(
        extentsOf(area).minPoint(), OdGeVector2d(area.width(), 0), OdGeVector2d(0, area.height()));
    // QRect's right and bottom are the last pixels inside, hence the + 1. Opaque white leaves the
    // texture's colours as they are.
    const Recording::Piece whole{
        {float(area.left()), float(area.top()), float(area.right() + 1), float(area.bottom() + 1)},
        Recording::kTextured,
        0xFFFFFFFF};
    p.context.upload({&whole, 1});
    // A pixel of the frame is first mapped to its place in the drawing, then to the unit square.
    // Where that falls outside the square, the shader gives nothing and the background shows.
    p.context.draw(0, 1, area, p.drawing.texture, fromUnitSquare.inverse() * toDrawing);

    p.overlayStream.paint(p.context, area, overlay);
    p.context.end();
}

// Reading back makes the processor wait for the card, so it happens at the first request after a
// frame and the image is kept.
const QImage& OpenGLRenderer::frame() {
    Private& p = *m_private;
    if (p.image.isNull())
        p.image = p.context.read(p.ownFrame ? p.frame : RenderTarget{p.surface.framebuffer(), 0, p.area.size()});
    return p.image;
}

// Has to be called while the context lives, because the destructor frees nothing in OpenGL.
// Nothing can be painted afterwards, as the program is gone.
void OpenGLRenderer::releaseContext() {
    Private& p = *m_private;
    p.drawingStream.release(p.context);
    p.overlayStream.release(p.context);
    p.context.release(p.drawing);
    p.context.release(p.frame);
    p.context.release();
}

} // namespace gs
