/*
 * Draws lines and rectangles in drawing coordinates into a picture that is saved on destruction.
 * An empty path marks an object that is switched off: drawing and saving then do nothing.
 */
#include "core/tables/recognition/debug_images.h"

#include "core/tables/recognition/geometry.h"

#include <QDir>
#include <QPainter>

WfDebugImage::WfDebugImage(const QString& folder, const QString& name, const OdGeExtents2d& area)
    : m_area(grown(area, 10)) {
    constexpr double kLongerSide = 1024;
    if (folder.isEmpty() || !area.isValidExtents() || !QDir().mkpath(folder))
        return;
    m_path = QDir(folder).filePath(name + ".png");
    // The longer side gets 1024 pixels: an area of 2048 by 512 gives a scale of 0.5 and a picture
    // of 1024 by 256. A very thin area still gets one pixel across.
    m_scale = kLongerSide / std::max(widthOf(m_area), heightOf(m_area));
    m_image = QImage(std::max(1, qRound(widthOf(m_area) * m_scale)), std::max(1, qRound(heightOf(m_area) * m_scale)),
                     QImage::Format_ARGB32);
    m_image.fill(Qt::black);
}

WfDebugImage::~WfDebugImage() {
    if (!m_path.isEmpty())
        m_image.save(m_path);
}

void WfDebugImage::drawLines(const WfTableLines& lines, Qt::GlobalColor color) {
    if (m_path.isEmpty())
        return;
    const auto pixelOf = [this](const OdGePoint2d& point) {
        // Pixel rows count downwards, drawing y upwards, so y is measured from the top edge.
        return QPointF(point.x - m_area.minPoint().x, m_area.maxPoint().y - point.y) * m_scale;
    };
    QPainter painter(&m_image);
    painter.setPen(color);
    for (const WfTableLine& line : lines)
        painter.drawLine(pixelOf(line.p1), pixelOf(line.p2));
}

void WfDebugImage::drawRects(const std::vector<OdGeExtents2d>& rects, Qt::GlobalColor color) {
    for (const OdGeExtents2d& rect : rects)
        drawLines(edgesOf(rect), color);
}

void clearDebugImages(const QString& folder) {
    if (folder.isEmpty())
        return;
    QDir images(folder);
    for (const QString& name : images.entryList({"*.png"}, QDir::Files))
        images.remove(name);
}
