#include "kit/gs/paint/canvas.h"

namespace gs {

void DarkPixels::add(const OdGiRings& rings, Clips clips, const QRect& shown, bool isDark) {
    m_dark.resize(at(m_window.left(), m_window.bottom() + 1));
    const QRect pixels = QRect(m_window.topLeft() * m_cell, m_window.size() * m_cell) & shown;
    for (const PixelRun& run : m_converter.runs(rings, clips, pixels)) {
        const size_t first = at(run.left / m_cell, run.y / m_cell), last = at((run.right - 1) / m_cell, run.y / m_cell);
        std::fill_n(m_dark.begin() + ptrdiff_t(first), last - first + 1, isDark);
    }
}

bool DarkPixels::isNear(const OdGePoint2d& point) const {
    const int x = firstPixelFrom(point.x / m_cell - 0.5, m_window.left() + 1, m_window.right() - 1),
              y = firstPixelFrom(point.y / m_cell - 0.5, m_window.top() + 1, m_window.bottom() - 1);
    return m_dark[at(x - 1, y - 1)] || m_dark[at(x + 1, y - 1)] || m_dark[at(x - 1, y + 1)] || m_dark[at(x + 1, y + 1)];
}

} // namespace gs
