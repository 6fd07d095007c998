#pragma once

#include "kit/base/color.h"
#include "kit/base/progress.h"

#include <QImage>
#include <QPainterPath>
#include <vector>

class QPainter;

namespace gs {
class VectorCanvas;
}

/// A picture as strokes and areas, for printers and PDF files; see OdGsDevice::record(). What can fail or be cancelled
/// lies in the recording, so that nothing has reached a printer by then.
class OdGsVectorPicture {
public:
    /// Coordinates are whole units, which Qt writes fastest and shortest. (0, 0) is the upper left corner.
    static constexpr int kUnitsPerInch = 1200;

    bool isEmpty() const { return m_marks.empty(); }
    /// Onto a painter that was scaled to these units, whose state it changes. `meter` may be null; a cancelled one
    /// raises OdEdCancel.
    void paint(QPainter& painter, OdDbHostAppProgressMeter* meter) const;

private:
    friend class gs::VectorCanvas;

    /// Some strokes of one pen, or an area.
    struct Mark {
        enum class Kind : uint8_t { Strokes, Area, Image };
        Kind kind = Kind::Strokes;
        uint8_t alpha = 255;
        OdRgb color = 0;
        float width = 0;
        uint32_t clips = 0; ///< An index.
        uint32_t image = 0; ///< An index.
        uint32_t end = 0;   ///< One behind its last line or ring.
    };
    struct Image {
        QImage pixels;
        QTransform toUnits; ///< From its unit square, with (0, 0) at the upper left.
    };

    QPainterPath pathOf(const Mark& mark, uint32_t firstLine) const;

    std::vector<QPoint> m_points;
    std::vector<uint32_t> m_ends; ///< One behind the last point of each line or ring.
    std::vector<Mark> m_marks;
    std::vector<Image> m_images;
    std::vector<std::vector<QPainterPath>> m_clips; ///< What lies in all paths of an entry shows.
};
