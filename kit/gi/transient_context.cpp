/*
 * Lets a drawable draw through one object that is its world draw, viewport draw, geometry and
 * traits at once. Traits gather in one style, which goes along with each later primitive to the
 * Painter or straight to its sink, so they must be set before the geometry they are for. Nested
 * drawables and entity records go back through the Painter and don't take that style, only a ban
 * on fills. The selection marker and the transforms live in the shared Painter and are put back
 * when the context ends.
 */
#include "kit/gi/transient_context_p.h"

#include "kit/db/drawable.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/image_files_p.h"
#include "kit/gi/entities/text_drawing_p.h"
#include "kit/gi/raster_image.h"
#include "kit/gi/vectorizer_override.h"
#include "kit/text/line_layout.h"

#include <deque>

namespace {

// Without transparency the alpha channel goes, so that see-through pixels come out opaque; the
// image is converted only if it has one.
QImage faded(const QImage& image, bool transparent, double fade) {
    const QImage base = transparent || !image.hasAlphaChannel() ? image : image.convertToFormat(QImage::Format_RGB32);
    return adjustedImage(base, 50, 50, int(fade));
}

class TransientContext final : public OdGiWorldDraw,
                               public OdGiViewportDraw,
                               OdGiViewportGeometry,
                               OdGiSubEntityTraits {
public:
    explicit TransientContext(Painter& painter) : m_painter(painter), m_marker(painter.at.marker, painter.at.marker) {}
    // Transforms left pushed by the drawable are undone newest first, an order that the deque's
    // own destructor doesn't promise.
    ~TransientContext() {
        while (!m_transforms.empty())
            popModelTransform();
    }

    bool run(const OdGiDrawable& drawable) {
        // Comes before enter(), as its flags decide whether anything is shown; traits set in it
        // stay for the drawing.
        const uint32_t flags = drawable.setAttributes(this);
        m_dependsOnView = flags & OdGiDrawable::kDrawableViewDependent;
        // The test for invisible comes first, so enter() isn't called then, and after a return
        // here leave() isn't due.
        if (flags & OdGiDrawable::kDrawableIsInvisible || !m_painter.sink.enter(m_painter.at))
            return m_dependsOnView;
        if (!drawable.worldDraw(this)) {
            // A false from worldDraw() means that the rest depends on the view, which holds even
            // when there is no viewport to draw it for.
            m_dependsOnView = true;
            if (m_painter.options.viewport)
                drawable.viewportDraw(this);
        }
        m_painter.sink.leave(m_painter.at);
        return m_dependsOnView;
    }

    void drawRecord(const EntityData& entity, const OdDbDatabase* database) {
        withWishes([&] { m_painter.drawRecord(entity, database ? database : m_painter.options.database); });
    }

private:
    // The context

    OdGiViewportGeometry& geometry() override { return *this; }
    OdGiSubEntityTraits& subEntityTraits() override { return *this; }
    OdDbDatabase* database() const override { return m_painter.options.database; }
    IWfVectorizerOverride* vectorizerOverride() const override { return m_painter.options.vectorizerOverride; }
    const OdGiViewport& viewport() const override { return *m_painter.options.viewport; }

    // Traits

    OdCmEntityColor trueColor() const override { return m_style.color; }
    void setTrueColor(const OdCmEntityColor& color) override {
        m_style.color = color;
        if (vectorizerOverride())
            vectorizerOverride()->overrideColor(m_style.color);
    }
    int color() const override { return m_style.color.colorIndex(); }
    // By way of setTrueColor(), so that the override sees indexes too.
    void setColor(int index) override { setTrueColor(OdCmEntityColor::fromIndex(index)); }
    OdDbObjectId layer() const override { return m_style.layer; }
    void setLayer(OdDbObjectId layer) override { m_style.layer = layer; }
    void setLineType(OdDbObjectId linetype) override { m_style.linetype = linetype; }
    void setLineTypeScale(double scale) override { m_style.linetypeScale = float(scale); }
    void setLineWeight(int weight) override {
        if (vectorizerOverride())
            vectorizerOverride()->overrideLineWeight(weight);
        m_style.lineWeight = int16_t(weight);
    }
    OdCmTransparency transparency() const override { return m_style.transparency; }
    void setTransparency(const OdCmTransparency& transparency) override { m_style.transparency = transparency; }
    // Unset counts as never for this drawable's own circles and polygons, but m_fillType stays
    // empty, so that withWishes() adds no ban.
    OdGiFillType fillType() const { return m_fillType.value_or(kOdGiFillNever); }
    void setFillType(OdGiFillType type) override { m_fillType = type; }
    void setSelectionMarker(int64_t marker) override { m_painter.at.marker = marker; }

    // Geometry

    void polyline(OdSpan<const OdGePoint3d> points) override { m_painter.polyline(points, m_style); }
    void path(const OdGiPath& path) override { m_painter.path(path, m_style); }

    void polygon(OdSpan<const OdGePoint3d> points) override {
        const OdGiPath loop(points, true);
        if (fillType() == kOdGiFillAlways && points.size() > 2)
            m_painter.fill(loop, m_style);
        else
            polyline(loop.points());
    }

    void circle(const OdGePoint3d& center, double radius, const OdGeVector3d& normal) override {
        const OdGeCircArc3d circle(center, normal, radius);
        if (fillType() == kOdGiFillAlways)
            m_painter.fill(pathOf(circle), m_style);
        else
            m_painter.sink.arc(m_painter.at, circle, m_style);
    }

    void circle(const OdGePoint3d& first, const OdGePoint3d& second, const OdGePoint3d& third) override {
        // Points in a line have no circle: (0, 0), (1, 0), (2, 0) go on to circularArc(), which
        // finds none either and draws a polyline through them.
        if (const auto arc = OdGeCircArc3d::through(first, second, third))
            circle(arc->center(), arc->radius(), arc->normal());
        else
            circularArc(first, second, third);
    }

    void circularArc(const OdGePoint3d& start, const OdGePoint3d& between, const OdGePoint3d& end) override {
        if (const auto arc = OdGeCircArc3d::through(start, between, end))
            m_painter.sink.arc(m_painter.at, *arc, m_style);
        else
            polyline(std::array{start, between, end});
    }

    void text(const OdGePoint3d& position, const OdGeVector3d& normal, const OdGeVector3d& direction,
              const OdString& message, bool raw, const OdGiTextStyle& style) override {
        const OdTextFormat format = formatOf(style);
        drawRun(m_painter, odLayOutLine(message, format, raw), TextPlane::along(position, normal, direction), m_style);
    }

    void rasterImage(const OdGePoint3d& origin, const OdGeVector3d& u, const OdGeVector3d& v,
                     const OdGiRasterImage& image, bool transparent, double fade) override {
        // u and v come as the steps of one pixel, while a picture wants whole sides: a step of 0.5
        // and 200 pixels make 100.
        const OdGiPicture picture{faded(image.image(), transparent, fade), origin, u * image.pixelWidth(),
                                  v * image.pixelHeight()};
        m_painter.sink.picture(m_painter.at, picture, m_style);
    }

    double textWidth(const OdString& message, const OdGiTextStyle& style) override {
        return odLayOutLine(message, formatOf(style), true).advance;
    }

    // Shared by text() and textWidth(), so that raw text is measured in the font and size in which
    // it is drawn.
    OdTextFormat formatOf(const OdGiTextStyle& style) {
        OdTextFormat format{&m_painter.font(style.record), style.size, style.widthFactor, style.obliqueAngle};
        format.wideSize = style.wideSize;
        return format;
    }

    void draw(const OdGiDrawable* drawable) override {
        // A nested drawable that depends on the view makes this one depend on it, too.
        if (drawable)
            withWishes([&] { m_dependsOnView |= m_painter.drawDrawable(*drawable); });
    }

    void pushModelTransform(const OdGeMatrix3d& matrix) override { m_transforms.emplace_back(m_painter.at, matrix); }
    void popModelTransform() override {
        // A pop without a push is ignored.
        if (!m_transforms.empty())
            m_transforms.pop_back();
    }

    void polylineEye(OdSpan<const OdGePoint3d> points) override {
        inEyeCoordinates([&] { polyline(points); });
    }
    void polygonEye(OdSpan<const OdGePoint3d> points) override {
        inEyeCoordinates([&] { polygon(points); });
    }

    template <class Draw> void inEyeCoordinates(Draw drawIt) {
        // Replaces the whole matrix instead of adding to it, so pushed model transforms have no
        // effect on these points. Both values return to what they were once drawIt() is done.
        const ValueScope<OdGeMatrix3d> toWorld(m_painter.at.toWorld, viewport().getEyeToWorldTransform());
        const ValueScope<bool> transformed(m_painter.at.transformed, true);
        drawIt();
    }

    /// Entities keep their own look, but for what the drawable has forbidden.
    template <class Draw> void withWishes(Draw drawIt) {
        // Can only forbid more: an outer drawable's ban stays, whatever fill type an inner one
        // sets.
        const ValueScope<bool> unfilled(m_painter.unfilled, m_painter.unfilled || m_fillType == kOdGiFillNever);
        drawIt();
    }

    Painter& m_painter;
    ValueScope<int64_t> m_marker;
    OdGiStyle m_style;
    std::optional<OdGiFillType> m_fillType;
    // A deque grows and shrinks at its end without moving the other scopes, each of which is tied
    // to m_painter.at.
    std::deque<TransformScope> m_transforms;
    bool m_dependsOnView = false;
};

} // namespace

bool drawTransient(Painter& painter, const OdGiDrawable& drawable) {
    return TransientContext(painter).run(drawable);
}

void drawRecordInContext(const ObjectData& record, OdDbObjectId, const OdDbDatabase* database, OdGiWorldDraw& context) {
    // Other kinds of context, records that aren't entities and invisible entities lead to no
    // drawing.
    auto* ours = dynamic_cast<TransientContext*>(&context);
    const auto* entity = record.as<EntityData>();
    if (ours && entity && !entity->invisible)
        ours->drawRecord(*entity, database);
}
