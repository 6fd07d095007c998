#include "core/measure/find/entity_image.h"

#include "core/measure/symbols/symbol_search.h"
#include "kit/gi/vectorizer.h"

#include <QPainter>

namespace {

constexpr double kMargin = 2;
constexpr OdRgb kGround = 0x000000; // That of the frame around it.

class OutlinePainter : public OdGiPrimitiveSink {
public:
    OutlinePainter(QImage& image, const OdGeExtents2d& box) : m_painter(&image) {
        const double width = std::max(1.0, image.width() - 2 * kMargin);
        const double height = std::max(1.0, image.height() - 2 * kMargin);
        const OdGeVector2d size = box.diagonal();
        m_isPoint = size.length() <= 0;
        m_pointSide = m_isPoint ? std::min(width, height) : height / 4;
        if (!m_isPoint)
            m_scale = std::min(width / std::max(size.x, 1e-9), height / std::max(size.y, 1e-9));
        m_painter.setRenderHint(QPainter::Antialiasing);
        m_toImage.translate(image.width() / 2.0, image.height() / 2.0);
        m_toImage.scale(m_scale, -m_scale);
        m_toImage.translate(-box.center().x, -box.center().y);
    }

private:
    /// As in the drawing, where a true black is seen on a black ground.
    static OdRgb penOf(const OdCmEntityColor& color) {
        const OdPalette& palette = odPaletteFor(kGround);
        const OdRgb own = color.rgb(palette);
        return odIsBarelySeen(own, kGround) ? palette[OdCmEntityColor::kACIforeground] : own;
    }

    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override {
        const OdGiAppearance look = at.resolve(style);
        if (look.off || style.role == OdGiRole::WithWeights || style.role == OdGiRole::Mask)
            return;
        QPolygonF line;
        for (const OdGePoint3d& point : points) {
            const OdGePoint3d inWorld = at.transformed ? at.toWorld * point : point;
            line << m_toImage.map(QPointF(inWorld.x, inWorld.y));
        }
        m_painter.setPen(QPen(QColor::fromRgb(penOf(look.color)), 0));
        if (line.size() == 1)
            m_painter.drawPoint(line.first());
        else
            m_painter.drawPolyline(line);
    }

    /// Many points are as large as the view has them, and alone they have no size to fit.
    void point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath> figure, double size,
               const OdGiStyle& style) override {
        const bool isSized = size > 0 && !m_isPoint;
        OdGiPrimitiveSink::point(at, position, figure, isSized ? size : m_pointSide / m_scale, style);
    }

    QPainter m_painter;
    QTransform m_toImage;
    bool m_isPoint;
    double m_scale = 1, m_pointSide;
};

} // namespace

void renderEntitiesToImage(QImage& image, const OdDbObjectIdArray& entities) {
    const OdGeExtents2d box = entitiesExtents(entities);
    if (image.isNull() || !box.isValidExtents())
        return;
    OutlinePainter painter(image, box);
    OdGiVectorizer vectorizer(painter, {kOdGiForExtents});
    for (const OdDbObjectId entity : entities)
        vectorizer.draw(entity);
}
