#pragma once

#include "core/tables/recognition/records.h"

#include <QImage>

/// A picture of what a stage has found, for whoever works on recognition. It is written when the object dies.
class WfDebugImage {
public:
    /// `area` is what it shows, with a margin. Without a folder nothing is written.
    WfDebugImage(const QString& folder, const QString& name, const OdGeExtents2d& area);
    ~WfDebugImage();
    Q_DISABLE_COPY(WfDebugImage)

    void drawLines(const WfTableLines& lines, Qt::GlobalColor color);
    void drawRects(const std::vector<OdGeExtents2d>& rects, Qt::GlobalColor color);

private:
    QString m_path;
    OdGeExtents2d m_area;
    double m_scale = 1;
    QImage m_image;
};

/// Deletes the pictures of the last run. The folder must hold nothing else.
void clearDebugImages(const QString& folder);
