#include "kit/gs/paint/canvas.h"

namespace gs {

void DarkPixels::add(const OdGiRings& rings, Clips clips, bool isDark) {
    m_dark.resize(at(m_window.left(), m_window.bottom() + 1));
    for (const PixelRun& run : m_converter.runs(rings, clips, m_window))
        std::fill_n(m_dark.begin() + ptrdiff_t(at(run.left, run.y)), run.right - run.left, isDark);
}

bool DarkPixels::isNear(const OdGePoint2d& point) const {
    const int x = firstPixelFrom(point.x - 0.5, m_window.left() + 1, m_window.right() - 1),
              y = firstPixelFrom(point.y - 0.5, m_window.top() + 1, m_window.bottom() - 1);
    return m_dark[at(x - 1, y - 1)] || m_dark[at(x + 1, y - 1)] || m_dark[at(x - 1, y + 1)] || m_dark[at(x + 1, y + 1)];
}

} // namespace gs
